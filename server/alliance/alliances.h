#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_event.h"
#include "rules/social/alliance/alliance_member.h"

namespace morvik {

class ServerPlayer;
class ServerToClientMessage;
class World;

class MemberRecord {
public:
    std::string PlayerId;
    AllianceRank Rank = AllianceRank::Member;
    int64_t JoinedAt = 0;
    int32_t WarChestPoints = 0;

    MODEL(MemberRecord)
};

class JoinRequestRecord {
public:
    std::string PlayerId;
    int64_t Time = 0;

    MODEL(JoinRequestRecord)
};

// What the server keeps of an alliance. Titans, wars and hex maps keep records of their own, by its id.
class AllianceRecord : public AllianceSummary {
public:
    std::string Description;
    LanguageType Language = LanguageType::English;
    int32_t TrophyRequirement = 0;
    AllianceType Type = AllianceType::Open;
    bool WarsEnabled = true;
    std::optional<std::string> FeaturedMessage;
    int32_t TitanScore = 0;
    int32_t WarScore = 0;
    int32_t WarChestPoints = 0;
    std::vector<MemberRecord> Members;                        // in the order in which they came
    IndexedDictionary<std::string, int32_t> LeftChestPoints;  // by player id, for whoever is back before it is full
    std::vector<JoinRequestRecord> JoinRequests;
    std::vector<AllianceEvent> Feed;  // the latest events, the oldest first
    int64_t NextVisitTime = 0;        // when a made-up player wants in; 0: never

    MemberRecord* FindMember(std::string_view playerId);
    const MemberRecord* FindMember(std::string_view playerId) const;
    bool HasRequestOf(std::string_view playerId) const;

    MODEL(AllianceRecord, AllianceSummary)
};

// For ServerTables::OnAllianceChange. After Disbanded, which follows the last Left, the record is gone.
struct AllianceChange {
    enum class Kind { Joined, Left, RankChanged, SettingsChanged, Disbanded };

    Kind What;
    AllianceRecord& Alliance;
    ServerPlayer* Player = nullptr;  // of the first three
};

bool SeemsOnline(const ServerPlayer& player, int64_t now);  // a made-up one does for one hour in three

// The alliances of a world, and the steps that change them. The steps ask nobody's right: requests do that
// (alliance_answers.cpp). Cheap to make; make one for the request, tick or command at hand, so that changes are stored.
//
//     Alliances alliances(world);
//     if (AllianceRecord* alliance = alliances.Of(player)) alliances.Announce(*alliance, "titan_attacked", &player);
class Alliances {
public:
    using Records = std::vector<std::shared_ptr<AllianceRecord>>;
    static constexpr size_t FeedLength = 50;

    explicit Alliances(World& world);

    // The first call founds those of the made-up players, and with them these players: see World::MadeUpPlayers.
    const Records& All();
    // Without founding any: empty until somebody has looked for an alliance. For what happens at every tick.
    const Records& Existing() const;
    AllianceRecord* Find(int32_t allianceId) const;
    AllianceRecord* Of(const ServerPlayer& player) const;

    // ---- as clients are shown them ----

    std::vector<ServerPlayer*> PlayersOf(const AllianceRecord& alliance) const;
    AllianceData DataOf(const AllianceRecord& alliance, ServerPlayer* viewer = nullptr) const;
    AllianceMember MemberOf(const AllianceRecord& alliance, ServerPlayer& player) const;
    std::vector<AllianceMember> MembersOf(const AllianceRecord& alliance) const;
    std::optional<AllianceMembershipSummary> MembershipOf(const ServerPlayer& player) const;

    // ---- telling the members who are online ----

    void Notify(const AllianceRecord& alliance, const ServerToClientMessage& message) const;
    void PushData(const AllianceRecord& alliance) const;  // after anything in DataOf has changed
    void PushDataAndFeed(ServerPlayer& player) const;     // all that a client needs to begin with
    // Adds an event of AllianceEventType to the feed.
    void Announce(AllianceRecord& alliance, const std::string& type, ServerPlayer* source = nullptr,
                  ServerPlayer* target = nullptr, std::vector<std::string> params = {});

    // ---- changes ----

    AllianceRecord& Found(AllianceRecord draft, ServerPlayer& leader);
    void Admit(AllianceRecord& alliance, ServerPlayer& player, AllianceRank rank = AllianceRank::Member);
    // Whom the server had lost goes on from his device under a new id: the one member of whom nothing else is left.
    void TakeBack(ServerPlayer& player);
    // A leader is followed by the highest member; the last one to go takes the alliance with him.
    void Dismiss(AllianceRecord& alliance, ServerPlayer& player, ServerPlayer* kickedBy = nullptr);
    // A new leader makes the old one co-leader.
    void SetRank(AllianceRecord& alliance, ServerPlayer& player, AllianceRank rank, ServerPlayer& by);
    void AddJoinRequest(AllianceRecord& alliance, ServerPlayer& applicant, const std::string& note);
    void AnswerJoinRequest(AllianceRecord& alliance, ServerPlayer& applicant, ServerPlayer& by, bool accept);
    void Tell(const AllianceChange& change) const;  // the other features

private:
    void WithdrawJoinRequests(ServerPlayer& player);
    void FoundMadeUpAlliances();                                                                // made_up_alliances.cpp
    void FoundMadeUpAlliance(AllianceRecord draft, const std::vector<ServerPlayer*>& members);  // the leader first

    World& _world;
    class AllianceDirectory& _directory;
};

}  // namespace morvik
