/*
 * Keeps a world's alliances in one shared directory and carries out the steps that change them,
 * from founding and admitting to ranks, requests to join and dismissal. A step typically changes
 * the record, announces an event, sends fresh data to the members and then tells the listeners in
 * ServerTables; the order decides who hears of what. Events pass through Announce, which holds the
 * feed to its length. A request to join exists both as a record and as a feed event, tied by
 * player id and time. Membership is looked up by searching the records, so there is no index to
 * keep in step.
 */
#include "server/alliance/alliances.h"

#include <algorithm>

#include "core/support/integers.h"
#include "net/messages/alliance_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/state/root_pending_operations.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

class AllianceDirectory {
public:
    // Held by pointer, so a reference to one alliance stays good while others are founded and the
    // list grows.
    Alliances::Records Records;
    // Only counts up, so the id of a disbanded alliance does not come back for a new one. The
    // first is 1.
    int32_t LastId = 0;
    // Set by the first call of All, even when there were no made-up players and nothing was
    // founded.
    bool HasMadeUpOnes = false;

    MODEL(AllianceDirectory)
};

MODEL_MEMBERS(AllianceDirectory) = {MEMBER(Records), MEMBER(LastId), MEMBER(HasMadeUpOnes)};
MODEL_MEMBERS(MemberRecord) = {MEMBER(PlayerId), MEMBER(Rank), MEMBER(JoinedAt), MEMBER(WarChestPoints, Optional)};
MODEL_MEMBERS(JoinRequestRecord) = {MEMBER(PlayerId), MEMBER(Time)};
MODEL_MEMBERS(AllianceRecord) = {
    MEMBER(Description),
    MEMBER(Language),
    MEMBER(TrophyRequirement),
    MEMBER(Type),
    MEMBER(WarsEnabled),
    MEMBER(FeaturedMessage, Optional),
    MEMBER(TitanScore),
    MEMBER(WarScore),
    MEMBER(WarChestPoints),
    MEMBER(Members),
    MEMBER(LeftChestPoints, OrEmpty),
    MEMBER(JoinRequests),
    MEMBER(Feed),
    MEMBER(NextVisitTime, Optional),
};

// The pointer leads into Members: it is good only until somebody joins or leaves.
MemberRecord* AllianceRecord::FindMember(std::string_view playerId) {
    const auto found = std::ranges::find(Members, playerId, &MemberRecord::PlayerId);
    return found == Members.end() ? nullptr : &*found;
}

const MemberRecord* AllianceRecord::FindMember(std::string_view playerId) const {
    // The other overload only searches, so it can serve a const record as well.
    return const_cast<AllianceRecord*>(this)->FindMember(playerId);
}

bool AllianceRecord::HasRequestOf(std::string_view playerId) const {
    return std::ranges::count(JoinRequests, playerId, &JoinRequestRecord::PlayerId) > 0;
}

bool SeemsOnline(const ServerPlayer& player, int64_t now) {
    // The last character of the id shifts the hour: an id ending in '0' (code 48) is on in hour 0,
    // since 48 % 3 is 0, off in hours 1 and 2, and on again in hour 3. The id must not be empty.
    return player.IsMadeUp() ? (player.PlayerId.back() + now / 3600) % 3 == 0 : player.Online;
}

namespace {

// Made-up players read nothing.
void PushToReal(World& world, ServerPlayer& player, std::shared_ptr<PendingOperation> pending) {
    if (!player.IsMadeUp()) world.Push(player, std::move(pending));
}

void ShowAllianceNews(World& world, ServerPlayer& player, const char* key, const AllianceRecord& alliance) {
    PushToReal(world, player,
               std::make_shared<ShowPopupPendingOperation>("", key, std::vector{DisableMarkup(alliance.Name)}));
}

void TellTurnedDown(World& world, ServerPlayer& applicant, const AllianceRecord& alliance) {
    ShowAllianceNews(world, applicant, "alliance.info.request_rejected", alliance);
}

// The request that an event announced, as long as it is unanswered. Comparing the time as well
// keeps an old event from passing for a later request of the same player.
JoinRequestRecord* OpenRequestOf(AllianceRecord& alliance, const AllianceEvent& event) {
    if (event.Type != AllianceEventType::JoinRequestReceived || !event.SourcePlayer) return nullptr;
    const auto found = std::ranges::find_if(alliance.JoinRequests, [&](const JoinRequestRecord& request) {
        return request.PlayerId == event.SourcePlayer->Id && request.Time == event.Timestamp;
    });
    return found == alliance.JoinRequests.end() ? nullptr : &*found;
}

// A request to join that nobody has answered comes anew, as the latest event: chats forget what is older than their
// lines. Only where there is nothing else left, the first one is turned down.
void MakeRoomInFeed(World& world, AllianceRecord& alliance) {
    // The feed must not be empty; Announce calls this only when it is full.
    std::vector<AllianceEvent>& feed = alliance.Feed;
    // At most one turn for each event, or a feed of nothing but open requests would go round
    // forever.
    for (size_t left = feed.size(); left > 0; left--) {
        JoinRequestRecord* const open = OpenRequestOf(alliance, feed.front());
        if (!open) break;
        // Record and event get the same new time, otherwise OpenRequestOf would no longer match
        // them.
        open->Time = feed.front().Timestamp = world.Now();
        // Moves the first event to the end: A B C becomes B C A.
        std::ranges::rotate(feed, feed.begin() + 1);
    }
    // Still an open request after the loop: then all of them are, and a full round has brought
    // back the old order.
    if (OpenRequestOf(alliance, feed.front())) {
        const std::string playerId = feed.front().SourcePlayer->Id;
        std::erase_if(alliance.JoinRequests, [&](const auto& request) { return request.PlayerId == playerId; });
        if (ServerPlayer* applicant = world.FindPlayer(playerId)) TellTurnedDown(world, *applicant, alliance);
    }
    feed.erase(feed.begin());
}

}  // namespace

Alliances::Alliances(World& world) : _world(world), _directory(world.Shared<AllianceDirectory>()) {}

const Alliances::Records& Alliances::All() {
    // The flag is set before the founding starts, so a listener that calls All meanwhile does not
    // start it again.
    if (!std::exchange(_directory.HasMadeUpOnes, true)) FoundMadeUpAlliances();
    return _directory.Records;
}

const Alliances::Records& Alliances::Existing() const { return _directory.Records; }

AllianceRecord* Alliances::Find(int32_t allianceId) const {
    const auto found = std::ranges::find(_directory.Records, allianceId, &AllianceRecord::Id);
    return found == _directory.Records.end() ? nullptr : found->get();
}

// Goes through the members of every alliance; the first that lists the player counts.
AllianceRecord* Alliances::Of(const ServerPlayer& player) const {
    for (const auto& alliance : _directory.Records) {
        if (alliance->FindMember(player.PlayerId)) return alliance.get();
    }
    return nullptr;
}

// ---- as clients are shown them ----

std::vector<ServerPlayer*> Alliances::PlayersOf(const AllianceRecord& alliance) const {
    // Members whom the world cannot find are left out, so this may be shorter than Members. The
    // order stays the same.
    std::vector<ServerPlayer*> players;
    for (const MemberRecord& member : alliance.Members) {
        if (ServerPlayer* player = _world.FindPlayer(member.PlayerId)) players.push_back(player);
    }
    return players;
}

AllianceData Alliances::DataOf(const AllianceRecord& alliance, ServerPlayer* viewer) const {
    AllianceData data;
    static_cast<AllianceSummary&>(data) = alliance;
    data.Description = alliance.Description;
    data.Language = alliance.Language;
    data.TrophyRequirement = alliance.TrophyRequirement;
    data.Type = alliance.Type;
    data.WarsEnabled = alliance.WarsEnabled;
    data.InfoEditingEnabled = true;
    data.TitanScore = alliance.TitanScore;
    data.WarScore = alliance.WarScore;
    // Count, trophies and leader come from the members who can be found. Trophies below zero count
    // as none: 500, -10 and 300 make 800, and with 420 for titans and 180 for wars the score is
    // 1400.
    for (const AllianceMember& member : MembersOf(alliance)) {
        data.MembersCount++;
        data.Trophies += std::max(0, member.Trophies);
        if (member.Rank == AllianceRank::Leader) data.LeaderName = member.Name;
    }
    data.Score = data.Trophies + data.TitanScore + data.WarScore;

    const MemberRecord* own = viewer ? alliance.FindMember(viewer->PlayerId) : nullptr;
    // Strangers get only the public part. Rank, featured message, chest points and what the
    // listeners add are for members.
    if (!own) return data;
    data.Rank = own->Rank;
    data.FeaturedMessage = alliance.FeaturedMessage;
    data.WarChestPoints = alliance.WarChestPoints;
    for (const auto& describe : ServerTables::Instance().DescribeOwnAlliance) describe(_world, alliance, *viewer, data);
    return data;
}

AllianceMember Alliances::MemberOf(const AllianceRecord& alliance, ServerPlayer& player) const {
    // The player must be a member of this very alliance.
    const MemberRecord& member = Present(alliance.FindMember(player.PlayerId));
    return {PlayerDataOf(_world, player), member.Rank, member.JoinedAt, SeemsOnline(player, _world.Now())};
}

std::vector<AllianceMember> Alliances::MembersOf(const AllianceRecord& alliance) const {
    std::vector<AllianceMember> members;
    for (ServerPlayer* player : PlayersOf(alliance)) members.push_back(MemberOf(alliance, *player));
    return members;
}

std::optional<AllianceMembershipSummary> Alliances::MembershipOf(const ServerPlayer& player) const {
    const AllianceRecord* alliance = Of(player);
    if (!alliance) return std::nullopt;
    const MemberRecord& member = *alliance->FindMember(player.PlayerId);
    return AllianceMembershipSummary{*alliance, member.Rank, member.JoinedAt};
}

// ---- telling the members ----

void Alliances::Notify(const AllianceRecord& alliance, const ServerToClientMessage& message) const {
    for (const ServerPlayer* player : PlayersOf(alliance)) _world.Notify(*player, message);
}

void Alliances::PushData(const AllianceRecord& alliance) const {
    for (ServerPlayer* player : PlayersOf(alliance)) {
        if (!player->Online) continue;
        UpdateAllianceDataNotification push;
        // Made anew for each member, because the data holds the viewer's own rank.
        push.Alliance = DataOf(alliance, player);
        _world.Notify(*player, push);
    }
}

void Alliances::PushDataAndFeed(ServerPlayer& player) const {
    if (!player.Online) return;
    const AllianceRecord* alliance = Of(player);
    UpdateAllianceDataNotification data;
    // A player without an alliance is sent data with none in it. Dismiss relies on this to clear
    // the client of somebody who has left.
    if (alliance) data.Alliance = DataOf(*alliance, &player);
    _world.Notify(player, data);
    if (!alliance) return;
    UpdateAllianceEventsNotification feed;
    feed.Events = alliance->Feed;
    _world.Notify(player, feed);
}

void Alliances::Announce(AllianceRecord& alliance, const std::string& type, ServerPlayer* source, ServerPlayer* target,
                         std::vector<std::string> params) {
    AllianceEvent event{.Timestamp = _world.Now(), .Type = type};
    if (source) event.SourcePlayer = PlayerDataOf(_world, *source);
    if (target) event.TargetPlayer = PlayerDataOf(_world, *target);
    if (!params.empty()) event.Params = std::move(params);
    // Room is made before the new event goes in, so the feed does not grow beyond FeedLength and
    // the new event cannot be the one dropped.
    if (alliance.Feed.size() >= FeedLength) MakeRoomInFeed(_world, alliance);
    alliance.Feed.push_back(event);
    UpdateAllianceEventsNotification push;
    push.Events = {std::move(event)};
    // Goes to those who are members at this moment, so callers choose by their order whether a
    // newcomer or leaver is told.
    Notify(alliance, push);
}

void Alliances::Tell(const AllianceChange& change) const {
    for (const auto& listen : ServerTables::Instance().OnAllianceChange) listen(_world, change);
}

// ---- changes ----

AllianceRecord& Alliances::Found(AllianceRecord draft, ServerPlayer& leader) {
    // Whatever id the draft has is replaced.
    draft.Id = ++_directory.LastId;
    AllianceRecord& alliance = *_directory.Records.emplace_back(std::make_shared<AllianceRecord>(std::move(draft)));
    Admit(alliance, leader, AllianceRank::Leader);
    return alliance;
}

void Alliances::Admit(AllianceRecord& alliance, ServerPlayer& player, AllianceRank rank) {
    // Ends the player's requests everywhere, this alliance included. Room and earlier membership
    // are for the caller to check.
    WithdrawJoinRequests(player);
    Announce(alliance, AllianceEventType::JoinedAlliance, &player);  // the newcomer finds it in the feed
    const int32_t chestPoints = GLH::Lookup(alliance.LeftChestPoints, player.PlayerId);
    // The points move into the new member record, so they must not stay here to be handed out
    // twice.
    alliance.LeftChestPoints.Remove(player.PlayerId);
    alliance.Members.push_back({player.PlayerId, rank, _world.Now(), chestPoints});
    // Comes after the member is added, since it looks up the alliance by membership.
    PushDataAndFeed(player);
    PushData(alliance);
    Tell({AllianceChange::Kind::Joined, alliance, &player});
}

void Alliances::TakeBack(ServerPlayer& player) {
    // Collects the members of all alliances whose players the world no longer finds. Only a single
    // one can be matched with the player who returns.
    std::vector<std::pair<AllianceRecord*, MemberRecord*>> lost;
    for (const auto& alliance : _directory.Records) {
        for (MemberRecord& member : alliance->Members) {
            if (!_world.FindPlayer(member.PlayerId)) lost.emplace_back(alliance.get(), &member);
        }
    }
    if (lost.size() != 1) return;  // nobody can tell which was his
    // Only the id changes: rank, time of joining and chest points carry over.
    lost[0].second->PlayerId = player.PlayerId;
    Tell({AllianceChange::Kind::Joined, *lost[0].first, &player});
}

void Alliances::Dismiss(AllianceRecord& alliance, ServerPlayer& player, ServerPlayer* kickedBy) {
    const MemberRecord& leaver = Present(alliance.FindMember(player.PlayerId));
    // Rank and chest points are read before the erasure, which leaves leaver without a record to
    // refer to.
    const bool wasLeader = leaver.Rank == AllianceRank::Leader;
    if (leaver.WarChestPoints > 0) alliance.LeftChestPoints.SetItem(player.PlayerId, leaver.WarChestPoints);
    std::erase_if(alliance.Members, [&](const MemberRecord& member) { return member.PlayerId == player.PlayerId; });
    // Sent once the member is gone, so that the client is told it has no alliance.
    PushDataAndFeed(player);
    PushToReal(_world, player, std::make_shared<AllianceLeftPendingOperation>());
    if (kickedBy) {
        ShowAllianceNews(_world, player, "alliance.info.kicked", alliance);
        Announce(alliance, AllianceEventType::KickedFromAlliance, kickedBy, &player);
    } else {
        Announce(alliance, AllianceEventType::LeftAlliance, &player);
    }
    PushData(alliance);
    Tell({AllianceChange::Kind::Left, alliance, &player});

    const std::vector<ServerPlayer*> rest = PlayersOf(alliance);
    // Also true if the only members left are ones the world cannot find.
    if (rest.empty()) {
        // Listeners are told while the record is still in the directory.
        Tell({AllianceChange::Kind::Disbanded, alliance});
        for (const JoinRequestRecord& request : alliance.JoinRequests) {
            if (ServerPlayer* applicant = _world.FindPlayer(request.PlayerId))
                TellTurnedDown(_world, *applicant, alliance);
        }
        // The directory lets go of the record here, so callers must not use alliance after the
        // last player has been dismissed.
        std::erase_if(_directory.Records, [&](const auto& record) { return record.get() == &alliance; });
    } else if (wasLeader) {
        // A smaller rank value is a higher rank, and false sorts before true. Of a made-up
        // co-leader, a real co-leader and a real elder, the real co-leader follows; among equals,
        // the one who came first.
        ServerPlayer* heir = std::ranges::min(rest, {}, [&](const ServerPlayer* member) {
            return std::pair(alliance.FindMember(member->PlayerId)->Rank, member->IsMadeUp());  // these lead nobody
        });
        SetRank(alliance, *heir, AllianceRank::Leader, player);
    }
}

void Alliances::SetRank(AllianceRecord& alliance, ServerPlayer& player, AllianceRank rank, ServerPlayer& by) {
    std::vector<ServerPlayer*> changed = {&player};
    for (ServerPlayer* other : PlayersOf(alliance)) {
        AllianceRank& otherRank = alliance.FindMember(other->PlayerId)->Rank;
        // Only the naming of a new leader touches others, and of these only whoever leads now.
        if (rank != AllianceRank::Leader || otherRank != AllianceRank::Leader || other == &player) continue;
        otherRank = AllianceRank::Coleader;
        changed.push_back(other);
    }
    const AllianceRank oldRank = std::exchange(Present(alliance.FindMember(player.PlayerId)).Rank, rank);
    Announce(alliance, rank < oldRank ? AllianceEventType::PromotedMember : AllianceEventType::DemotedMember, &by,
             &player);
    PushData(alliance);
    // Told after all ranks are set, so listeners do not meet two leaders or none halfway through.
    for (ServerPlayer* member : changed) Tell({AllianceChange::Kind::RankChanged, alliance, member});
}

void Alliances::AddJoinRequest(AllianceRecord& alliance, ServerPlayer& applicant, const std::string& note) {
    // The event below takes its time from the same clock; OpenRequestOf needs the two to be equal.
    alliance.JoinRequests.push_back({applicant.PlayerId, _world.Now()});
    Announce(alliance, AllianceEventType::JoinRequestReceived, &applicant, nullptr, {note});
}

void Alliances::AnswerJoinRequest(AllianceRecord& alliance, ServerPlayer& applicant, ServerPlayer& by, bool accept) {
    // Removed first, so that Admit finds no request here to announce as invalidated.
    std::erase_if(alliance.JoinRequests, [&](const auto& request) { return request.PlayerId == applicant.PlayerId; });
    Announce(alliance, accept ? AllianceEventType::JoinRequestAccepted : AllianceEventType::JoinRequestRejected, &by,
             &applicant);
    if (accept) Admit(alliance, applicant);
    ShowAllianceNews(_world, applicant, accept ? "alliance.info.request_accepted" : "alliance.info.request_rejected",
                     alliance);
}

void Alliances::WithdrawJoinRequests(ServerPlayer& player) {
    for (const auto& alliance : _directory.Records) {
        // The number erased decides: only alliances that had a request from him get the event.
        if (std::erase_if(alliance->JoinRequests,
                          [&](const auto& request) { return request.PlayerId == player.PlayerId; })) {
            Announce(*alliance, AllianceEventType::JoinRequestInvalidated, nullptr, &player);
        }
    }
}

}  // namespace morvik
