#include "net/messages/player_messages.h"

namespace morvik {

MODEL_MEMBERS(CheckNameRequest) = {MEMBER(Name), MEMBER(LanguageCode)};
MODEL_MEMBERS(GenerateFriendCodeRequest) = {};
MODEL_MEMBERS(GetInviteSenderUserNameRequest) = {};
MODEL_MEMBERS(RecentActivityRequest) = {MEMBER(OldestReceivedEntryEpochTs)};
MODEL_MEMBERS(CheckNameResponse) = {MEMBER(Name), MEMBER(Error, Optional)};
MODEL_MEMBERS(ReportPlayerResponse) = {};
MODEL_MEMBERS(GenerateFriendCodeResponse) = {MEMBER(Code)};
MODEL_MEMBERS(GetInviteSenderUserNameResponse) = {MEMBER(UserName)};
MODEL_MEMBERS(GetHexMapPlayerInfoRequest) = {MEMBER(PlayerId)};
MODEL_MEMBERS(GetLeaderboardRequest) = {MEMBER(Local, Optional)};
MODEL_MEMBERS(GetTopAlliancesRequest) = {};
MODEL_MEMBERS(GetEventRankingRequest) = {MEMBER(EventId)};
MODEL_MEMBERS(GetAllianceEventRankingRequest) = {};
MODEL_MEMBERS(GetHexMapRankingRequest) = {MEMBER(Difficulty)};
MODEL_MEMBERS(GetAllianceEventLeaderboardRequest) = {};
MODEL_MEMBERS(GetHexMapLeaderboardRequest) = {MEMBER(Difficulty)};
MODEL_MEMBERS(GetPvpEventLeaderboardRequest) = {};
MODEL_MEMBERS(GetPvpEventRankingRequest) = {};
MODEL_MEMBERS(AllianceEventRankingResponse) = {
    MEMBER(Rank),
    MEMBER(PlayerRank),
    MEMBER(CombinedScore),
    MEMBER(PersonalScore),
};
MODEL_MEMBERS(AllianceRankingResponse) = {MEMBER(Rank), MEMBER(CombinedScore)};

void AddPlayerMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<CheckNameRequest>()
        .Add<GenerateFriendCodeRequest>()
        .Add<GetInviteSenderUserNameRequest>()
        .Add<RecentActivityRequest>()
        .Add<GetHexMapPlayerInfoRequest>()
        .Add<GetLeaderboardRequest>()
        .Add<GetTopAlliancesRequest>()
        .Add<GetEventRankingRequest>()
        .Add<GetAllianceEventRankingRequest>()
        .Add<GetHexMapRankingRequest>()
        .Add<GetAllianceEventLeaderboardRequest>()
        .Add<GetHexMapLeaderboardRequest>()
        .Add<GetPvpEventLeaderboardRequest>()
        .Add<GetPvpEventRankingRequest>();
    ModelFamilyOf<ServerToClientMessage>()
        .Add<CheckNameResponse>()
        .Add<ReportPlayerResponse>()
        .Add<GenerateFriendCodeResponse>()
        .Add<GetInviteSenderUserNameResponse>()
        .Add<AllianceEventRankingResponse>()
        .Add<AllianceRankingResponse>();
}

}  // namespace morvik
