/*
 * Describes one entry of an alliance's feed as a type string, a time, up to two players and free
 * parameters, together with the known type strings. The type is both the tail of the text's key
 * and the value that ChangesMembers compares, so changing a constant affects both. RankedName and
 * AllianceRankingText stand apart from the class: they turn names and points into one string,
 * which fits into Params.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/state/player_data.h"

namespace morvik {

// An entry of an alliance's feed. Its text is "alliance.event." and the type, filled with the two players' names and
// then the parameters.
class AllianceEvent {
public:
    int64_t Timestamp = 0;
    // Kept as a string, so an entry can hold a type that has no constant below; ChangesMembers
    // then returns false.
    std::string Type;  // of AllianceEventType
    std::optional<PlayerData> SourcePlayer;
    std::optional<PlayerData> TargetPlayer;
    std::optional<std::vector<std::string>> Params;

    bool ChangesMembers() const;

    MODEL(AllianceEvent)
};

// Type is a std::string, so == with one of these compares the characters. Two of the constants
// compared with each other would compare addresses instead.
class AllianceEventType {
public:
    static constexpr const char* JoinedAlliance = "join";
    static constexpr const char* LeftAlliance = "leave";
    static constexpr const char* KickedFromAlliance = "kick";
    static constexpr const char* DemotedMember = "demote";
    static constexpr const char* PromotedMember = "promote";
    // From here down ChangesMembers answers false, even for an accepted join request.
    static constexpr const char* ChangedAllianceName = "update_name";
    static constexpr const char* ChangedAllianceDescription = "update_description";
    static constexpr const char* ChangedAllianceSymbol = "update_symbol";
    static constexpr const char* ChangedAllianceLanguage = "update_language";
    static constexpr const char* ChangedAllianceRequiredTrophiesToJoin = "update_required_trophies";
    static constexpr const char* ChangedAllianceType = "update_type";
    static constexpr const char* ChangedWarParticipation = "update_war_participation";
    static constexpr const char* LevelUp = "level_up";
    static constexpr const char* TitanAppeared = "titan_created";
    static constexpr const char* TitanAttacked = "titan_attacked";
    static constexpr const char* TitanEscaped = "titan_escaped";
    static constexpr const char* TitanKilled = "titan_killed";
    static constexpr const char* TopAttackers = "top_attackers";
    static constexpr const char* TopWarAttackers = "top_war_attackers";
    static constexpr const char* TopHexMapPlayers = "top_hexmap_players";
    static constexpr const char* WarCreated = "war_created";
    static constexpr const char* JoinRequestReceived = "join_request_received";
    static constexpr const char* JoinRequestAccepted = "join_request_accepted";
    static constexpr const char* JoinRequestRejected = "join_request_rejected";
    static constexpr const char* JoinRequestInvalidated = "join_request_invalidated";
    static constexpr const char* HeroReceivedEpic = "hero_received_epic";
    static constexpr const char* HeroReceivedLegendary = "hero_received_legendary";
    static constexpr const char* AllianceGift = "alliance_gift";
    static constexpr const char* ChangedFeaturedMessage = "update_featured_message";
    static constexpr const char* PrivateMessageSent = "private_message_sent";
};

// Give both fields a value: Points has no default, and the sort reads it.
struct RankedName {
    std::string Name;
    int32_t Points;
};

// The parameter of the feed's rankings: a line of marked-up text for each player, the most points first.
std::string AllianceRankingText(std::vector<RankedName> players);

}  // namespace morvik
