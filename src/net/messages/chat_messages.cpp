/*
 * Lists the fields of the chat's messages and adds them to two families that are separate from
 * those of the main service. Both base classes use Frame as the tag by which the concrete types
 * are told apart.
 */
#include "net/messages/chat_messages.h"

namespace morvik {

namespace chat {

MODEL_MEMBERS(ClientToServerMessage) = {TYPE_TAG(Frame)};
MODEL_MEMBERS(LoginRequest) = {MEMBER(DeviceId), MEMBER(AuthToken), MEMBER(ChatRoom)};
// IsAlliance starts as false, so a request that does not set it goes to the global room.
MODEL_MEMBERS(ClientChatRequest) = {MEMBER(Text), MEMBER(IsAlliance, Optional)};
MODEL_MEMBERS(PingRequest) = {};
MODEL_MEMBERS(ServerToClientMessage) = {TYPE_TAG(Frame)};
MODEL_MEMBERS(AckResponse) = {MEMBER(Ref)};
MODEL_MEMBERS(ErrorResponse) = {MEMBER(Code)};
// The optional fields are details of the sender, except AllianceId, whose initial value of 0
// stands for the global room.
MODEL_MEMBERS(ServerChatRequest) = {
    MEMBER(Time),
    MEMBER(Name),
    MEMBER(Alliance, Optional),
    MEMBER(PlayerId),
    MEMBER(AvatarId),
    MEMBER(AvatarBackgroundId, Optional),
    MEMBER(AvatarPinId, Optional),
    MEMBER(SeasonBundleFrameActive, Optional),
    MEMBER(Trophies, Optional),
    MEMBER(XpLevel, Optional),
    MEMBER(Text),
    MEMBER(AllianceId, Optional),
    MEMBER(Developer, Optional),
};
MODEL_MEMBERS(MuteStatusChangedNotification) = {MEMBER(MutedUntil), MEMBER(GlobalOnly), MEMBER(Reason, Optional)};
MODEL_MEMBERS(PingResponse) = {};

}  // namespace chat

void AddChatMessages() {
    // Outside the namespace chat the bare names would mean the main service's families, so the
    // prefix must stay.
    ModelFamilyOf<chat::ClientToServerMessage>()
        .Add<chat::LoginRequest>()
        .Add<chat::ClientChatRequest>()
        .Add<chat::PingRequest>();
    ModelFamilyOf<chat::ServerToClientMessage>()
        .Add<chat::AckResponse>()
        .Add<chat::ErrorResponse>()
        .Add<chat::ServerChatRequest>()
        .Add<chat::MuteStatusChangedNotification>()
        .Add<chat::PingResponse>();
}

}  // namespace morvik
