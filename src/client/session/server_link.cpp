/*
 * Makes the connections that a session talks through. TcpLink puts a TcpServerConnection behind
 * the ServerLink interface, and LinkMakers::Tcp returns one function for the main service and one
 * for chat. Both begin with the same address and TLS settings, then add their own API version,
 * message format, buffer sizes and ping. No connection is made until one of these functions is
 * called.
 */
#include "client/session/server_link.h"

#include "core/json/eva/eva3.h"
#include "core/support/telemetry.h"
#include "net/messages/session_messages.h"
#include "net/wire/handshake.h"

namespace morvik {

namespace {

constexpr int32_t RequestTimeoutInSeconds = 30;
constexpr int32_t MaxIdleTimeInSeconds = 15;

template <class Outgoing, class Incoming>
class TcpLink final : public ServerLink<Outgoing, Incoming> {
public:
    // Time-out and keep-alive are set here, so both services get the same limits and differ only
    // in the ping they pass. That ping is a temporary of the caller, and the link itself keeps no
    // reference to it.
    TcpLink(ServerConnectionSettings settings, const Outgoing& pingRequest) : _connection(std::move(settings)) {
        _connection.SetResponseTimeout(RequestTimeoutInSeconds);
        _connection.SetKeepAlive(MaxIdleTimeInSeconds, pingRequest);
    }

    void Send(const Outgoing& message, bool isRequest) override { _connection.Send(message, isRequest); }
    std::shared_ptr<Incoming> Update() override { return _connection.Update(); }
    std::shared_ptr<Incoming> UpdateAndReceive() override { return _connection.UpdateAndReceive(); }
    TcpServerConnectionState State() const override { return _connection.State(); }
    bool Closed() const override { return _connection.Closed(); }
    std::exception_ptr Error() const override { return _connection.Error(); }
    void Close(std::exception_ptr error) override { _connection.Close(std::move(error)); }

private:
    TcpServerConnection<Outgoing, Incoming> _connection;
};

}  // namespace

LinkMakers LinkMakers::Tcp(std::shared_ptr<const VerifyingTlsAuthentication> authentication) {
    // Captured by value, so the makers can outlive this call, and all their connections share one
    // authentication object.
    const auto settings = [authentication](const std::string& host, int32_t port, bool ipVersion6, const char* api) {
        ServerConnectionSettings common;
        common.Host = host;
        common.Port = port;
        common.IpVersion6 = ipVersion6;
        common.TlsAuthentication = authentication;
        common.Negotiator = ProtocolNegotiator(api);
        return common;
    };
    LinkMakers makers;
    makers.Main = [settings](const std::string& host, int32_t port, bool ipVersion6) {
        // Built anew for each connection, because the format holds converters in unique pointers,
        // which move into the link and cannot be used twice.
        ServerConnectionSettings main = settings(host, port, ipVersion6, MainProtocol::ApiVersion);
        main.Format = {std::make_unique<JsonToEva1>(), std::make_unique<Eva3ToJson>(), MainProtocol::SendBufferSize,
                       MainProtocol::ReceiveBufferSize};
        // The sink is looked up when a time is reported, not when the link is made. Chat sets no
        // such callback.
        main.LogRegistrationRequest = [](double seconds) { Telemetry::Sink().LogRegistrationRequest(seconds); };
        return std::make_unique<TcpLink<ClientToServerMessage, ServerToClientMessage>>(std::move(main), PingRequest());
    };
    makers.Chat = [settings](const std::string& host, int32_t port, bool ipVersion6) {
        ServerConnectionSettings chat = settings(host, port, ipVersion6, ChatProtocol::ApiVersion);
        // Chat uses Eva1 in both directions, while the main service sends Eva1 and reads Eva3.
        chat.Format = {std::make_unique<JsonToEva1>(), std::make_unique<Eva1ToJson>(), ChatProtocol::SendBufferSize,
                       ChatProtocol::ReceiveBufferSize};
        return std::make_unique<TcpLink<chat::ClientToServerMessage, chat::ServerToClientMessage>>(std::move(chat),
                                                                                                   chat::PingRequest());
    };
    return makers;
}

}  // namespace morvik
