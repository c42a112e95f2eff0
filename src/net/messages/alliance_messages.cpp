#include "net/messages/alliance_messages.h"

namespace morvik {

MODEL_MEMBERS(GetRecommendedAlliancesRequest) = {MEMBER(Language)};
MODEL_MEMBERS(GetRecommendedAlliancesForAdvertRequest) = {};
MODEL_MEMBERS(SearchAlliancesRequest) = {MEMBER(SearchString)};
MODEL_MEMBERS(GetAllianceMembersRequest) = {MEMBER(AllianceId)};
MODEL_MEMBERS(GetTitanTopDamageListRequest) = {MEMBER(TitanId)};
MODEL_MEMBERS(JoinAllianceRequest) = {MEMBER(AllianceId)};
MODEL_MEMBERS(LeaveAllianceRequest) = {};
MODEL_MEMBERS(RequestJoinAllianceRequest) = {MEMBER(AllianceId), MEMBER(Message)};
MODEL_MEMBERS(AcceptJoinAllianceRequest) = {MEMBER(PlayerId)};
MODEL_MEMBERS(RejectJoinAllianceRequest) = {MEMBER(PlayerId)};
MODEL_MEMBERS(SendPrivateMessageRequest) = {MEMBER(PlayerId), MEMBER(TemplateMessageId)};
MODEL_MEMBERS(AllianceAckResponse) = {};
MODEL_MEMBERS(AlliancePlayerOnlineNotification) = {MEMBER(PlayerId), MEMBER(Online)};
MODEL_MEMBERS(AllianceDisconnectedNotification) = {};

void AddAllianceMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<GetRecommendedAlliancesRequest>()
        .Add<GetRecommendedAlliancesForAdvertRequest>()
        .Add<SearchAlliancesRequest>()
        .Add<GetAllianceMembersRequest>()
        .Add<GetTitanTopDamageListRequest>()
        .Add<JoinAllianceRequest>()
        .Add<LeaveAllianceRequest>()
        .Add<RequestJoinAllianceRequest>()
        .Add<AcceptJoinAllianceRequest>()
        .Add<RejectJoinAllianceRequest>()
        .Add<SendPrivateMessageRequest>();
    ModelFamilyOf<ServerToClientMessage>()
        .Add<AllianceAckResponse>()
        .Add<AlliancePlayerOnlineNotification>()
        .Add<AllianceDisconnectedNotification>();
}

}  // namespace morvik
