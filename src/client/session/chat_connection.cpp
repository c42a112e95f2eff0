/*
 * Runs the chat link as a small state machine driven by Update(): without a link it waits for the
 * timer and connects, with one it handles messages until the link closes. A login request goes out
 * with each new link, and only its acknowledgement makes the service count as connected. Start()
 * must come first, as it supplies the surroundings and the handlers.
 */
#include "client/session/chat_connection.h"

#include "client/progress/configuration_manager.h"
#include "client/session/connection_errors.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "net/wire/handshake.h"

namespace morvik {

ChatConnection::ChatConnection() = default;
ChatConnection::~ChatConnection() = default;

void ChatConnection::Start(const SessionSurroundings& surroundings) {
    _surroundings = &surroundings;
    _messageHandler.SetHandler<chat::AckResponse>([this](const chat::AckResponse& response) {
        // Acknowledgements of other messages say nothing about the login.
        if (response.Ref != chat::LoginRequest::Model().TypeName()) return;
        Logging::LogInfo("Connected to chat service");
        _loggedIn = true;
        OnChatServiceConnectionChanged.Fire(true);
    });
    _messageHandler.SetHandler<chat::ErrorResponse>([this](const chat::ErrorResponse& response) {
        // Only closes the link. Update() then finds it closed, logs the code and drops it.
        _link->Close(std::make_exception_ptr(ConnectionException(response.Code)));
    });
    _messageHandler.SetHandler<chat::PingResponse>({});
}

void ChatConnection::Update(bool mainServiceConnected, bool ipVersion6, const std::string& deviceId,
                            const std::string& authToken) {
    if (_link) {
        // A handler may drop the connection.
        while (const auto message = _link ? _link->UpdateAndReceive() : nullptr) _messageHandler.Handle(*message);
        if (_link && _link->Closed()) ReconnectChatService(ExtractErrorCode("chat", "", _link->Error()), false);
        return;
    }
    // The 30 seconds count from the last attempt, not from the loss: a link lost after 10 seconds
    // is replaced 20 seconds later, one lost after 40 at the next chance.
    const bool due = _connectionTimer.ElapsedMillis() >= ChatReconnectTimeMillis;
    if (mainServiceConnected && due && _surroundings->Links.Chat) Connect(ipVersion6, deviceId, authToken);
}

void ChatConnection::Connect(bool ipVersion6, const std::string& deviceId, const std::string& authToken) {
    // Restarted first, so that an attempt that fails below is not repeated every frame.
    _connectionTimer = RealTimer::Start();
    _chatTarget = _surroundings->Configuration->ClientConfiguration()->ChatServer;
    Logging::LogInfo("Connecting to chat service at " + _chatTarget->ToString());
    _loggedIn = false;
    _link = _surroundings->Links.Chat(_chatTarget->Host, _chatTarget->Port, ipVersion6);

    chat::LoginRequest request;
    request.DeviceId = deviceId;
    request.AuthToken = authToken;
    request.ChatRoom = _surroundings->ChatRoom();
    // Sent on the link itself, because SendChatServiceMessage() refuses everything until the login
    // is acknowledged.
    _link->Send(request, true);
}

bool ChatConnection::ChatServiceConnected() const { return _link && !_link->Closed() && _loggedIn; }

void ChatConnection::SendChatServiceMessage(const chat::ClientToServerMessage& message, bool isRequest) {
    if (ChatServiceConnected()) return _link->Send(message, isRequest);
    engine::EngineLog::Write(LogKind::Error, "Not connected to chat service, ignoring " + message.Frame());
}

void ChatConnection::ReconnectChatService(const std::string& cause, bool instant) {
    // Moves the start 30000 ms back, so the next Update() finds the attempt due. Without a link
    // this still cuts the waiting short.
    if (instant) _connectionTimer = RealTimer::StartWithOffset(-ChatReconnectTimeMillis);
    if (!_link) return;
    Logging::LogInfo("Chat service connection closed due to " + cause);
    // Dropped before the event, so that handlers already see the service as not connected.
    _link.reset();
    OnChatServiceConnectionChanged.Fire(false);
}

void ChatConnection::OnConfigurationUpdated() {
    // Before the first attempt there is no target to compare.
    if (_chatTarget && *_chatTarget != _surroundings->Configuration->ClientConfiguration()->ChatServer) {
        ReconnectChatService("address_change", true);
    }
}

void ChatConnection::Close() {
    // The closed link stays until the next Update() removes it.
    if (_link) _link->Close(nullptr);
}

}  // namespace morvik
