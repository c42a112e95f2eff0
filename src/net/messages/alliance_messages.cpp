/*
 * Lists the fields of the alliance messages, fills an alliance's settings into the request that
 * sends them, and adds the messages to the families of the two directions. Founding an alliance
 * reuses the types for changing one, so the lists of the derived classes are empty and their
 * fields come from the parent. AddAllianceMessages has to run before the families are used to read
 * messages.
 */
#include "net/messages/alliance_messages.h"

namespace morvik {

MODEL_MEMBERS(GetRecommendedAlliancesRequest) = {MEMBER(Language)};
// Its Language is inherited from GetRecommendedAlliancesRequest and listed there. Naming it here
// again would list one field twice.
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
// CreateAllianceRequest shares these fields through its parent, so a field added or made optional
// here changes the founding of alliances too.
MODEL_MEMBERS(UpdateAllianceRequest) = {
    MEMBER(Name),
    MEMBER(Description),
    MEMBER(SymbolId),
    MEMBER(FlagId),
    MEMBER(ColorPrimaryIndex),
    MEMBER(ColorSecondaryIndex),
    MEMBER(RequiredTrophiesToJoin),
    MEMBER(Type),
    MEMBER(Language),
    MEMBER(WarsEnabled),
    MEMBER(LanguageCode),
    MEMBER(FeaturedMessage, Optional),
};
MODEL_MEMBERS(CreateAllianceRequest) = {};
// The rank goes with the member, here and in the promotion, so the request tells from which rank
// the sender started.
MODEL_MEMBERS(DemoteAllianceMemberRequest) = {MEMBER(MemberId), MEMBER(CurrentRank)};
MODEL_MEMBERS(PromoteAllianceMemberRequest) = {MEMBER(MemberId), MEMBER(CurrentRank)};
// CacheExpirationTimestamp is not declared in the class itself but inherited, and is listed here
// along with the class's own fields.
MODEL_MEMBERS(GetAlliancesResponse) = {MEMBER(Alliances), MEMBER(MyAllianceRanking, Optional),
                                       MEMBER(CacheExpirationTimestamp, Optional)};
MODEL_MEMBERS(GetAllianceMembersResponse) = {MEMBER(AllianceData), MEMBER(Members), MEMBER(WarChestPoints)};
MODEL_MEMBERS(GetTitanTopDamageListResponse) = {MEMBER(TitanId), MEMBER(TopPlayers)};
MODEL_MEMBERS(UpdateAllianceResponse) = {MEMBER(Alliance)};
// The founded alliance is in the field inherited from UpdateAllianceResponse.
MODEL_MEMBERS(CreateAllianceResponse) = {};
MODEL_MEMBERS(UpdateAllianceDataNotification) = {MEMBER(Alliance, Optional)};
MODEL_MEMBERS(UpdateAllianceEventsNotification) = {MEMBER(Events)};

// Copies the settings as they are in the alliance, not just those that changed, so a caller starts
// from the current data, alters a copy and passes that. TrophyRequirement goes into the field
// RequiredTrophiesToJoin. The language code is a separate argument because it describes the
// sender's device, not the alliance.
UpdateAllianceRequest::UpdateAllianceRequest(const AllianceData& alliance, std::string languageCode)
    : Name(alliance.Name),
      Description(alliance.Description),
      SymbolId(alliance.SymbolId),
      FlagId(alliance.FlagId),
      ColorPrimaryIndex(alliance.ColorPrimaryIndex),
      ColorSecondaryIndex(alliance.ColorSecondaryIndex),
      RequiredTrophiesToJoin(alliance.TrophyRequirement),
      Type(alliance.Type),
      Language(alliance.Language),
      WarsEnabled(alliance.WarsEnabled),
      LanguageCode(std::move(languageCode)),
      FeaturedMessage(alliance.FeaturedMessage) {}

// Derived requests need a line of their own: adding UpdateAllianceRequest does not add
// CreateAllianceRequest.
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
        .Add<SendPrivateMessageRequest>()
        .Add<UpdateAllianceRequest>()
        .Add<CreateAllianceRequest>()
        .Add<DemoteAllianceMemberRequest>()
        .Add<PromoteAllianceMemberRequest>();
    // Answers and notifications share one family, as both come from the server; whether a request
    // preceded them makes no difference here.
    ModelFamilyOf<ServerToClientMessage>()
        .Add<AllianceAckResponse>()
        .Add<AlliancePlayerOnlineNotification>()
        .Add<AllianceDisconnectedNotification>()
        .Add<GetAlliancesResponse>()
        .Add<GetAllianceMembersResponse>()
        .Add<GetTitanTopDamageListResponse>()
        .Add<UpdateAllianceResponse>()
        .Add<CreateAllianceResponse>()
        .Add<UpdateAllianceDataNotification>()
        .Add<UpdateAllianceEventsNotification>();
}

}  // namespace morvik
