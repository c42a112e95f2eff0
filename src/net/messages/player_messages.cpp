/*
 * Lists the fields of the messages about names, invites and other players, and adds each message
 * to the family of its direction. AddPlayerMessages is called from RegisterMessages, before any
 * message is read. A new field has to be listed here as well as declared in the header, or it does
 * not travel.
 */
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
MODEL_MEMBERS(GetPlayerInfoRequest) = {MEMBER(PlayerId), MEMBER(EventDifficulty, Optional)};
// Lists only the field it adds: PlayerId and EventDifficulty come from the model of
// GetPlayerInfoRequest, its parent.
MODEL_MEMBERS(GetPlayerInfoPvpEventRequest) = {MEMBER(PvpEventStartTime)};
// ChatRoom and AllianceId are both optional because a report gives one or the other.
MODEL_MEMBERS(ReportPlayerRequest) = {
    MEMBER(PlayerId), MEMBER(MessageTime), MEMBER(Category), MEMBER(ChatRoom, Optional), MEMBER(AllianceId, Optional),
};
MODEL_MEMBERS(GetPlayerInfoResponse) = {MEMBER(PlayerInfo), MEMBER(SameVersion)};
MODEL_MEMBERS(GetHexMapPlayerInfoResponse) = {MEMBER(PlayerId), MEMBER(TeamData, OrEmpty), MEMBER(SameVersion)};
MODEL_MEMBERS(RecentActivityResponse) = {MEMBER(Entries), MEMBER(PreviousOldestReceivedEntryEpochTs),
                                         MEMBER(ServerError, Optional)};

void AddPlayerMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<CheckNameRequest>()
        .Add<GenerateFriendCodeRequest>()
        .Add<GetInviteSenderUserNameRequest>()
        .Add<RecentActivityRequest>()
        .Add<GetHexMapPlayerInfoRequest>()
        .Add<GetPlayerInfoRequest>()
        .Add<GetPlayerInfoPvpEventRequest>()
        .Add<ReportPlayerRequest>();
    // ReportPlayerResponse carries nothing but is added all the same, as the reader has to find
    // its class by name.
    ModelFamilyOf<ServerToClientMessage>()
        .Add<CheckNameResponse>()
        .Add<ReportPlayerResponse>()
        .Add<GenerateFriendCodeResponse>()
        .Add<GetInviteSenderUserNameResponse>()
        .Add<GetPlayerInfoResponse>()
        .Add<GetHexMapPlayerInfoResponse>()
        .Add<RecentActivityResponse>();
}

}  // namespace morvik
