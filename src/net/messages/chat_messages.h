#pragma once

#include <string>

#include "net/messages/message.h"
#include "rules/social/chat_room.h"

// The chat has a connection and messages of its own; some share their names with those of the main service.

namespace morvik {


namespace chat {

class ClientToServerMessage : public Message {
    POLYMORPHIC_MODEL(ClientToServerMessage)
};

class LoginRequest : public ClientToServerMessage {
public:
    std::string DeviceId;
    std::string AuthToken;
    ChatRoomDefinition ChatRoom;

    POLYMORPHIC_MODEL(LoginRequest, ClientToServerMessage)
};

class PingRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(PingRequest, ClientToServerMessage)
};

class ServerToClientMessage : public Message {
    POLYMORPHIC_MODEL(ServerToClientMessage)
};

class AckResponse : public ServerToClientMessage {
public:
    std::string Ref;  // the frame that it answers

    POLYMORPHIC_MODEL(AckResponse, ServerToClientMessage)
};

class ErrorResponse : public ServerToClientMessage {
public:
    std::string Code;

    POLYMORPHIC_MODEL(ErrorResponse, ServerToClientMessage)
};

class PingResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(PingResponse, ServerToClientMessage)
};

}  // namespace chat

void AddChatMessages();

}  // namespace morvik
