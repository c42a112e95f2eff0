#pragma once

#include <string>

#include "net/messages/message.h"
#include "rules/social/alliance/alliance_summary.h"
#include "rules/social/chat_room.h"

// The chat has a connection and messages of its own; some share their names with those of the main service.

namespace morvik {

MORVIK_ENUM(MuteReason, None, Spam, Inappropriate, Harassment, HateSpeech)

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

class ClientChatRequest : public ClientToServerMessage {
public:
    std::string Text;
    bool IsAlliance = false;  // else for the global room

    POLYMORPHIC_MODEL(ClientChatRequest, ClientToServerMessage)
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

    std::string ToString() const override { return Frame() + ", Ref: " + Ref; }

    POLYMORPHIC_MODEL(AckResponse, ServerToClientMessage)
};

class ErrorResponse : public ServerToClientMessage {
public:
    std::string Code;

    std::string ToString() const override { return Frame() + ", Code: " + Code; }

    POLYMORPHIC_MODEL(ErrorResponse, ServerToClientMessage)
};

// A player's line.
class ServerChatRequest : public ServerToClientMessage {
public:
    int64_t Time = 0;
    std::string Name;
    std::optional<AllianceSummary> Alliance;  // the sender's
    std::string PlayerId;
    std::string AvatarId;
    std::optional<std::string> AvatarBackgroundId;
    std::optional<std::string> AvatarPinId;
    bool SeasonBundleFrameActive = false;
    int32_t Trophies = 0;
    int32_t XpLevel = 0;
    std::string Text;        // as it was typed
    int32_t AllianceId = 0;  // of the chat that it belongs to; 0: the global room
    bool Developer = false;

    POLYMORPHIC_MODEL(ServerChatRequest, ServerToClientMessage)
};

class MuteStatusChangedNotification : public ServerToClientMessage {
public:
    int64_t MutedUntil = 0;  // in the past: not muted
    bool GlobalOnly = false;
    MuteReason Reason = MuteReason::None;

    POLYMORPHIC_MODEL(MuteStatusChangedNotification, ServerToClientMessage)
};

class PingResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(PingResponse, ServerToClientMessage)
};

}  // namespace chat

void AddChatMessages();

}  // namespace morvik
