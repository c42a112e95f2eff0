#include "net/messages/chat_messages.h"

namespace morvik {


namespace chat {

MODEL_MEMBERS(ClientToServerMessage) = {TYPE_TAG(Frame)};
MODEL_MEMBERS(LoginRequest) = {MEMBER(DeviceId), MEMBER(AuthToken), MEMBER(ChatRoom)};
MODEL_MEMBERS(PingRequest) = {};
MODEL_MEMBERS(ServerToClientMessage) = {TYPE_TAG(Frame)};
MODEL_MEMBERS(AckResponse) = {MEMBER(Ref)};
MODEL_MEMBERS(ErrorResponse) = {MEMBER(Code)};
MODEL_MEMBERS(PingResponse) = {};

}  // namespace chat

void AddChatMessages() {
    ModelFamilyOf<chat::ClientToServerMessage>().Add<chat::LoginRequest>().Add<chat::PingRequest>();
    ModelFamilyOf<chat::ServerToClientMessage>()
        .Add<chat::AckResponse>()
        .Add<chat::ErrorResponse>()
        .Add<chat::PingResponse>();
}

}  // namespace morvik
