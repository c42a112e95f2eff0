#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>

#include "net/connection/tcp_server_connection.h"
#include "net/messages/chat_messages.h"
#include "net/messages/message.h"

namespace morvik {

// One connection as a session uses it; main thread only. In the game it is a TcpServerConnection, in tests the server
// may sit in the same process.
template <class Outgoing, class Incoming>
class ServerLink {
public:
    virtual ~ServerLink() = default;

    virtual void Send(const Outgoing& message, bool isRequest) = 0;
    virtual std::shared_ptr<Incoming> Update() = 0;            // the oldest message, which stays
    virtual std::shared_ptr<Incoming> UpdateAndReceive() = 0;  // the oldest message or none
    virtual TcpServerConnectionState State() const = 0;        // the last that was reached
    virtual bool Closed() const = 0;                           // as of the last update
    virtual std::exception_ptr Error() const = 0;              // none when it was closed without one
    virtual void Close(std::exception_ptr error) = 0;
};

using MainLink = ServerLink<ClientToServerMessage, ServerToClientMessage>;
using ChatLink = ServerLink<chat::ClientToServerMessage, chat::ServerToClientMessage>;

// How links are made. The connection starts at once and tells by its state how far it has come. Chat may be empty:
// there is none then.
struct LinkMakers {
    std::function<std::unique_ptr<MainLink>(const std::string& host, int32_t port, bool ipVersion6)> Main;
    std::function<std::unique_ptr<ChatLink>(const std::string& host, int32_t port, bool ipVersion6)> Chat;

    // Over TLS, with the protocols, frame sizes, time-outs and pings of the two services.
    static LinkMakers Tcp(std::shared_ptr<const VerifyingTlsAuthentication> authentication);
};

}  // namespace morvik
