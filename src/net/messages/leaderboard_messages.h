/*
 * Declares the client's questions about top lists and ranks, and the server's answers. Every
 * request here is a RepeatableRequest, so it may be sent again after a lost connection, and
 * handling it twice must do no more than handling it once. Answers with a top list also derive
 * from ILeaderboardResponse and may be shown again up to their expiry second; those that bring
 * ranks without a list have no such time. LeaderboardResponse brings the list and the player's own
 * position together.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/messages/leaderboard_response.h"
#include "net/messages/message.h"
#include "rules/events/event_scoring.h"
#include "rules/events/leaderboard_alliance_data.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/pvp/raids_history.h"

// The best of all, and the player's own rank.

namespace morvik {

class GetLeaderboardRequest : public RepeatableRequest {
public:
    bool Local = false;

    // Names ClientToServerMessage as the parent, not RepeatableRequest: that class has no model of
    // its own, so the chain of models passes over it. The other requests here do the same.
    POLYMORPHIC_MODEL(GetLeaderboardRequest, ClientToServerMessage)
};

class GetTopAlliancesRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GetTopAlliancesRequest, ClientToServerMessage)
};

class GetEventRankingRequest : public RepeatableRequest {
public:
    std::string EventId;

    POLYMORPHIC_MODEL(GetEventRankingRequest, ClientToServerMessage)
};

class GetAllianceEventRankingRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GetAllianceEventRankingRequest, ClientToServerMessage)
};

class GetHexMapRankingRequest : public RepeatableRequest {
public:
    // A plain number, unlike the QuestLineDifficulty that GetEventLeaderboardRequest takes; the
    // two must not be mixed up.
    int32_t Difficulty = 0;

    POLYMORPHIC_MODEL(GetHexMapRankingRequest, ClientToServerMessage)
};

class GetAllianceEventLeaderboardRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GetAllianceEventLeaderboardRequest, ClientToServerMessage)
};

class GetHexMapLeaderboardRequest : public RepeatableRequest {
public:
    int32_t Difficulty = 0;

    POLYMORPHIC_MODEL(GetHexMapLeaderboardRequest, ClientToServerMessage)
};

class GetPvpEventLeaderboardRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GetPvpEventLeaderboardRequest, ClientToServerMessage)
};

class GetPvpEventRankingRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GetPvpEventRankingRequest, ClientToServerMessage)
};

class GetEventLeaderboardRequest : public RepeatableRequest {
public:
    std::string EventId;
    // Not marked optional in the model, so it is a regular part of the request even while it is
    // None.
    QuestLineDifficulty Difficulty = QuestLineDifficulty::None;

    POLYMORPHIC_MODEL(GetEventLeaderboardRequest, ClientToServerMessage)
};

// The player's standing at one difficulty. It has a plain model and no class name on the wire, as
// the response that holds it already fixes its type.
class EventRanking {
public:
    QuestLineDifficulty Difficulty = QuestLineDifficulty::None;
    int32_t Rank = 0;
    int32_t Score = 0;

    MODEL(EventRanking)
};

// Both a message and an answer that can be kept. ILeaderboardResponse has no virtual destructor,
// so the object must not be deleted through a pointer to that base; own it as a message.
class LeaderboardResponse : public ServerToClientMessage, public ILeaderboardResponse {
public:
    std::vector<LeaderboardPlayerData> TopPlayers;
    int32_t MyRankingPosition = 0;
    std::string Country;

    POLYMORPHIC_MODEL(LeaderboardResponse, ServerToClientMessage)
};

class EventLeaderboardResponse : public ServerToClientMessage, public ILeaderboardResponse {
public:
    std::vector<EventLeaderboardPlayerData> TopPlayers;

    POLYMORPHIC_MODEL(EventLeaderboardResponse, ServerToClientMessage)
};

class AllianceEventLeaderboardResponse : public ServerToClientMessage, public ILeaderboardResponse {
public:
    std::vector<EventLeaderboardAllianceData> TopAlliances;
    std::vector<EventLeaderboardAllianceMember> TopMembers;  // of the player's own alliance
    std::vector<EventLeaderboardPlayerData> TopPlayers;

    POLYMORPHIC_MODEL(AllianceEventLeaderboardResponse, ServerToClientMessage)
};

class TopAlliancesLeaderboardResponse : public ServerToClientMessage, public ILeaderboardResponse {
public:
    std::vector<EventLeaderboardAllianceData> TopAlliances;

    POLYMORPHIC_MODEL(TopAlliancesLeaderboardResponse, ServerToClientMessage)
};

class PvpEventLeaderboardResponse : public ServerToClientMessage, public ILeaderboardResponse {
public:
    std::vector<EventLeaderboardPlayerData> CurrentTopPlayers;
    std::vector<EventLeaderboardPlayerData> PreviousTopPlayers;

    POLYMORPHIC_MODEL(PvpEventLeaderboardResponse, ServerToClientMessage)
};

class EventRankingResponse : public ServerToClientMessage {
public:
    // The key repeats the Difficulty inside the entry, so whoever fills this must keep the two
    // equal.
    IndexedDictionary<QuestLineDifficulty, EventRanking> DifficultyToMyRanking;

    POLYMORPHIC_MODEL(EventRankingResponse, ServerToClientMessage)
};

class PvpEventRankingResponse : public ServerToClientMessage {
public:
    // The namespace is spelled out because the field bears the name of its type; with a bare
    // Ranking the name would change its meaning within the class, which C++ forbids.
    morvik::Ranking Ranking;
    int32_t PlayerCount = 0;
    std::vector<PvpEventRaidResult> LatestDefenseResults;
    int32_t DefenseVictories = 0;
    int32_t DefenseDefeats = 0;

    POLYMORPHIC_MODEL(PvpEventRankingResponse, ServerToClientMessage)
};

class AllianceEventRankingResponse : public ServerToClientMessage {
public:
    // Rank goes with CombinedScore, and PlayerRank with PersonalScore; AllianceRankingResponse has
    // the first pair alone.
    int32_t Rank = 0;
    int32_t PlayerRank = 0;
    int32_t CombinedScore = 0;
    int32_t PersonalScore = 0;

    POLYMORPHIC_MODEL(AllianceEventRankingResponse, ServerToClientMessage)
};

class AllianceRankingResponse : public ServerToClientMessage {
public:
    int32_t Rank = 0;
    int32_t CombinedScore = 0;

    POLYMORPHIC_MODEL(AllianceRankingResponse, ServerToClientMessage)
};

void AddLeaderboardMessages();

}  // namespace morvik
