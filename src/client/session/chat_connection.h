#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/session/message_handler.h"
#include "client/session/session_surroundings.h"
#include "core/support/event.h"
#include "core/time/real_timer.h"
#include "rules/configuration/client_config.h"

namespace morvik {

// The second connection, to the chat server that the configuration names. It is made only while the main service is
// logged in, tried again every 30 seconds, and never ends a session.
class ChatConnection {
public:
    static constexpr int64_t ChatReconnectTimeMillis = 30000;

    ChatConnection();
    ~ChatConnection();

    // The surroundings outlive this object.
    void Start(const SessionSurroundings& surroundings);

    // Once a frame, after the main service.
    void Update(bool mainServiceConnected, bool ipVersion6, const std::string& deviceId, const std::string& authToken);

    bool ChatServiceConnected() const;
    void SendChatServiceMessage(const chat::ClientToServerMessage& message, bool isRequest);
    template <class T>
    void HandleChatServiceMessage(std::function<void(const T&)> handler) {
        _messageHandler.SetHandler<T>(std::move(handler));
    }
    // Drops the connection; with `instant` the next one may be made at once.
    void ReconnectChatService(const std::string& cause, bool instant);
    void OnConfigurationUpdated();
    void Close();

    Event<bool> OnChatServiceConnectionChanged;

private:
    void Connect(bool ipVersion6, const std::string& deviceId, const std::string& authToken);

    const SessionSurroundings* _surroundings = nullptr;
    std::unique_ptr<ChatLink> _link;
    MessageHandler<chat::ServerToClientMessage> _messageHandler;
    std::optional<HostAndPort> _chatTarget;
    RealTimer _connectionTimer;
    bool _loggedIn = false;
};

}  // namespace morvik
