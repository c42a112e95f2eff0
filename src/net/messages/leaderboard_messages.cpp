/*
 * Lists what each leaderboard message carries and adds the messages to two families, one for what
 * the client sends and one for what the server sends. The class name under "frame" comes from the
 * models of the two roots, so the lists here name only a class's own fields. A new message needs
 * both its list and an Add in the family of its direction. AddLeaderboardMessages is called from
 * RegisterMessages, before any message is read.
 */
#include "net/messages/leaderboard_messages.h"

namespace morvik {

MODEL_MEMBERS(GetLeaderboardRequest) = {MEMBER(Local, Optional)};
// A message without fields still needs its empty list; it travels as its class name alone.
MODEL_MEMBERS(GetTopAlliancesRequest) = {};
MODEL_MEMBERS(GetEventRankingRequest) = {MEMBER(EventId)};
MODEL_MEMBERS(GetAllianceEventRankingRequest) = {};
MODEL_MEMBERS(GetHexMapRankingRequest) = {MEMBER(Difficulty)};
MODEL_MEMBERS(GetAllianceEventLeaderboardRequest) = {};
MODEL_MEMBERS(GetHexMapLeaderboardRequest) = {MEMBER(Difficulty)};
MODEL_MEMBERS(GetPvpEventLeaderboardRequest) = {};
MODEL_MEMBERS(GetPvpEventRankingRequest) = {};
MODEL_MEMBERS(GetEventLeaderboardRequest) = {MEMBER(EventId), MEMBER(Difficulty)};
// In neither family below: it is no message, and travels as a part of EventRankingResponse.
MODEL_MEMBERS(EventRanking) = {MEMBER(Difficulty), MEMBER(Rank), MEMBER(Score)};
// CacheExpirationTimestamp comes from ILeaderboardResponse, which has no model to inherit from, so
// each response built on it has to list the field again.
MODEL_MEMBERS(LeaderboardResponse) = {
    MEMBER(TopPlayers),
    MEMBER(MyRankingPosition),
    MEMBER(Country),
    MEMBER(CacheExpirationTimestamp),
};
MODEL_MEMBERS(EventLeaderboardResponse) = {MEMBER(TopPlayers), MEMBER(CacheExpirationTimestamp)};
MODEL_MEMBERS(AllianceEventLeaderboardResponse) = {
    MEMBER(TopAlliances),
    MEMBER(TopMembers),
    MEMBER(TopPlayers),
    MEMBER(CacheExpirationTimestamp),
};
MODEL_MEMBERS(TopAlliancesLeaderboardResponse) = {MEMBER(TopAlliances), MEMBER(CacheExpirationTimestamp)};
MODEL_MEMBERS(PvpEventLeaderboardResponse) = {MEMBER(CurrentTopPlayers), MEMBER(PreviousTopPlayers),
                                              MEMBER(CacheExpirationTimestamp)};
// The key is the ranking's own difficulty, named here as text: whoever renames that field of
// EventRanking must change this too.
MODEL_MEMBERS(EventRankingResponse) = {MEMBER(DifficultyToMyRanking, MappedBy("difficulty"))};
MODEL_MEMBERS(PvpEventRankingResponse) = {
    MEMBER(Ranking),          MEMBER(PlayerCount),    MEMBER(LatestDefenseResults),
    MEMBER(DefenseVictories), MEMBER(DefenseDefeats),
};
MODEL_MEMBERS(AllianceEventRankingResponse) = {
    MEMBER(Rank),
    MEMBER(PlayerRank),
    MEMBER(CombinedScore),
    MEMBER(PersonalScore),
};
MODEL_MEMBERS(AllianceRankingResponse) = {MEMBER(Rank), MEMBER(CombinedScore)};

void AddLeaderboardMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<GetLeaderboardRequest>()
        .Add<GetTopAlliancesRequest>()
        .Add<GetEventRankingRequest>()
        .Add<GetAllianceEventRankingRequest>()
        .Add<GetHexMapRankingRequest>()
        .Add<GetAllianceEventLeaderboardRequest>()
        .Add<GetHexMapLeaderboardRequest>()
        .Add<GetPvpEventLeaderboardRequest>()
        .Add<GetPvpEventRankingRequest>()
        .Add<GetEventLeaderboardRequest>();
    ModelFamilyOf<ServerToClientMessage>()
        .Add<LeaderboardResponse>()
        .Add<EventLeaderboardResponse>()
        .Add<AllianceEventLeaderboardResponse>()
        .Add<TopAlliancesLeaderboardResponse>()
        .Add<PvpEventLeaderboardResponse>()
        .Add<EventRankingResponse>()
        .Add<PvpEventRankingResponse>()
        .Add<AllianceEventRankingResponse>()
        .Add<AllianceRankingResponse>();
}

}  // namespace morvik
