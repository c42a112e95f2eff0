#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "core/json/enum_names.h"
#include "core/json/json_handler.h"
#include "net/connection/frame_link.h"
#include "net/connection/tls.h"
#include "net/wire/handshake.h"

namespace morvik {

MORVIK_ENUM(TcpServerConnectionState, Connecting, TlsNegotiation, ProtocolNegotiation, Connected)

struct ServerConnectionSettings {
    std::string Host;
    int32_t Port = 0;
    bool IpVersion6 = false;
    std::shared_ptr<const VerifyingTlsAuthentication> TlsAuthentication;  // none: plain TCP
    std::optional<ProtocolNegotiator> Negotiator;                         // none: frames from the start
    FrameFormat Format;
    std::function<void(double seconds)> LogRegistrationRequest;  // how long the server took; called by Update()
};

// What TcpServerConnection does without knowing the classes of its messages.
class ServerConnection {
public:
    ~ServerConnection();

    // The last state that was reached, also when the connection is closed.
    TcpServerConnectionState State() const { return _state; }
    bool Closed() const { return _closedAtUpdate; }  // as of the last update
    // Why it closed; none when it was closed without an error.
    std::exception_ptr Error() const;

    // A request was sent and nothing has arrived since.
    bool IsResponsePending() const;

    // Closes with "Network timeout" when a request stays unanswered for so long.
    void SetResponseTimeout(int32_t seconds);

    // Any thread. Replaces the error of a connection that is closed already.
    void Close(std::exception_ptr error = nullptr);

protected:
    using ReadMessage = std::shared_ptr<void> (*)(const JsonNode& json);

    ServerConnection(ServerConnectionSettings settings, ReadMessage readMessage);

    void SendTree(JsonNode message, bool isRequest);
    void SetKeepAliveTree(int32_t idleSeconds, JsonNode pingRequest);
    std::shared_ptr<void> Receive(bool remove);
    void ReportRegistration();

private:
    void Run();
    void OnRead();
    void OnMessage(const JsonNode& json);
    void Queue(JsonNode message, bool isRequest, int64_t now);
    void CloseLocked(std::exception_ptr error);

    ServerConnectionSettings _settings;
    ReadMessage _readMessage;
    FrameLink _link;
    std::atomic<TcpServerConnectionState> _state = TcpServerConnectionState::Connecting;

    // Only the main thread uses these.
    bool _closedAtUpdate = false;
    JsonNode _pingRequest;
    int64_t _idleTimeoutMillis = 0;
    int64_t _responseTimeoutMillis = 0;

    mutable std::mutex _lock;  // guards what follows
    bool _closed = false;
    std::exception_ptr _error;
    std::deque<std::shared_ptr<void>> _readQueue;
    bool _responsePending = false;
    int64_t _lastRequestMillis;
    int64_t _registrationStartMillis = 0;
    std::optional<int64_t> _registrationMillis;

    std::thread _thread;
};

// A client's connection to a game server. It connects, proves the server and moves messages on a thread of its own; the
// main thread sends, and calls one of the two updates in every frame. A closed connection is never opened again.
template <class Outgoing, class Incoming>
class TcpServerConnection : public ServerConnection {
public:
    explicit TcpServerConnection(ServerConnectionSettings settings)
        : ServerConnection(std::move(settings), [](const JsonNode& json) -> std::shared_ptr<void> {
              return JsonHandler::Read<std::shared_ptr<Incoming>>(json);
          }) {}

    // The message may change afterwards. One that cannot be written closes the connection.
    void Send(const Outgoing& message, bool isRequest) {
        try {
            SendTree(JsonHandler::Write(message), isRequest);
        } catch (...) {
            Close(std::current_exception());
        }
    }

    // Sends the ping whenever no request was sent for so long.
    void SetKeepAlive(int32_t idleSeconds, const Outgoing& pingRequest) {
        SetKeepAliveTree(idleSeconds, JsonHandler::Write(pingRequest));
    }

    // The oldest message, which stays in the queue. For the time before the game can handle messages.
    std::shared_ptr<Incoming> Update() {
        ReportRegistration();
        return std::static_pointer_cast<Incoming>(Receive(false));
    }
    // The oldest message or none.
    std::shared_ptr<Incoming> UpdateAndReceive() { return std::static_pointer_cast<Incoming>(Receive(true)); }
};

}  // namespace morvik
