/*
 * Runs a client's connection on a thread of its own and hands messages between it and the main
 * thread. The thread connects, negotiates and then stays in the link's exchange, putting what
 * arrives into a queue under _lock. The main thread takes messages out with Receive, which also
 * does the timekeeping: it sends the ping and detects the timeout, so neither happens unless
 * updates are called.
 */
#include "net/connection/tcp_server_connection.h"

#include "core/support/clock.h"
#include "core/support/errors.h"

namespace morvik {

namespace {

int64_t Now() { return Clock::Current().MonotonicMillis(); }

std::string_view FrameName(const JsonNode& message) { return message.GetField("frame").Str(); }

}  // namespace

// The buffer sizes in _settings.Format survive the move into the link, since moving an integer
// copies it, and Run() reads them later. The thread is the last member, so all that it uses exists
// when it starts.
ServerConnection::ServerConnection(ServerConnectionSettings settings, ReadMessage readMessage)
    : _settings(std::move(settings)),
      _readMessage(readMessage),
      _link(std::move(_settings.Format)),
      _lastRequestMillis(Now()),
      _thread([this] { Run(); }) {}

ServerConnection::~ServerConnection() {
    _link.Close();
    _thread.join();
}

std::exception_ptr ServerConnection::Error() const {
    const std::lock_guard guard(_lock);
    return _error;
}

bool ServerConnection::IsResponsePending() const {
    const std::lock_guard guard(_lock);
    return _responsePending;
}

// Widened before multiplying: 3,000,000 seconds are 3,000,000,000 milliseconds, too many for 32
// bits. A timeout of 0 turns the check off.
void ServerConnection::SetResponseTimeout(int32_t seconds) { _responseTimeoutMillis = int64_t{seconds} * 1000; }

void ServerConnection::SetKeepAliveTree(int32_t idleSeconds, JsonNode pingRequest) {
    _idleTimeoutMillis = int64_t{idleSeconds} * 1000;
    _pingRequest = std::move(pingRequest);
}

void ServerConnection::SendTree(JsonNode message, bool isRequest) {
    const std::lock_guard guard(_lock);
    if (!_closed) Queue(std::move(message), isRequest, Now());
}

// The caller holds _lock. Only the first unanswered request sets the time: with requests at 1000
// and 4000 and a timeout of 5000 milliseconds, the limit is 6000, not 9000.
void ServerConnection::Queue(JsonNode message, bool isRequest, int64_t now) {
    if (isRequest && !_responsePending) {
        _responsePending = true;
        _lastRequestMillis = now;
    }
    if (FrameName(message) == "RegistrationRequest") _registrationStartMillis = now;
    _link.Send(std::move(message));
}

std::shared_ptr<void> ServerConnection::Receive(bool remove) {
    const int64_t now = Now();
    const std::lock_guard guard(_lock);
    // Copied before the checks, so a timeout found below shows in Closed() only at the next
    // update.
    _closedAtUpdate = _closed;
    const bool connecting = _state == TcpServerConnectionState::Connecting;
    if (!_closed) {
        const bool idle = _idleTimeoutMillis > 0 && _lastRequestMillis + _idleTimeoutMillis < now;
        // Queue() sets _lastRequestMillis to now, so the timeout check that follows cannot strike
        // the new ping.
        if (idle && !_responsePending && !connecting) Queue(_pingRequest, true, now);
        if (_responsePending && _responseTimeoutMillis > 0 && _lastRequestMillis + _responseTimeoutMillis < now) {
            CloseLocked(std::make_exception_ptr(InputOutputException("Network timeout")));
        }
    }
    // Messages that arrived before the connection closed are still handed out.
    if (connecting || _readQueue.empty()) return nullptr;
    std::shared_ptr<void> oldest = _readQueue.front();
    if (remove) _readQueue.pop_front();
    return oldest;
}

void ServerConnection::ReportRegistration() {
    std::optional<int64_t> millis;
    {
        const std::lock_guard guard(_lock);
        std::swap(millis, _registrationMillis);
    }
    // Called without the lock, so the callback may use this connection.
    if (millis && _settings.LogRegistrationRequest) {
        _settings.LogRegistrationRequest(static_cast<double>(*millis) / 1000);
    }
}

void ServerConnection::Close(std::exception_ptr error) {
    const std::lock_guard guard(_lock);
    CloseLocked(std::move(error));
}

void ServerConnection::CloseLocked(std::exception_ptr error) {
    _error = std::move(error);
    _closed = true;
    _link.Close();
}

// ---- the connection's thread ----

void ServerConnection::Run() {
    using enum TcpServerConnectionState;
    try {
        // Waiting through the link lets Close() interrupt connecting and the TLS handshake too.
        const WaitFor wait = [this](int descriptor, short events) { _link.Wait(descriptor, events); };
        Descriptor socket = ConnectTcp(_settings.Host, _settings.Port, _settings.IpVersion6,
                                       _settings.Format.SendBufferSize, _settings.Format.ReceiveBufferSize, wait);
        if (_settings.TlsAuthentication) _state = TlsNegotiation;
        SocketStream stream(std::move(socket), _settings.TlsAuthentication.get());
        stream.Negotiate(wait);
        OnRead();  // the server has shown that it is there

        FrameLink::Handler handler;
        handler.OnRead = [this] { OnRead(); };
        handler.OnMessage = [this](const JsonNode& json) { OnMessage(json); };
        if (_settings.Negotiator) {
            _state = ProtocolNegotiation;
            _link.Write(stream, _settings.Negotiator->HandshakeRequest());
            handler.OnLine = [this](const std::string& line) {
                ProtocolNegotiator::CheckHandshakeResponse(line);
                _state = Connected;
            };
        } else {
            _state = Connected;
        }
        _link.Exchange(stream, std::move(handler));
    } catch (const FrameLink::Closed&) {
    } catch (...) {
        const std::lock_guard guard(_lock);
        // An error that follows a close does not replace the reason already stored.
        if (!_closed) CloseLocked(std::current_exception());
    }
}

void ServerConnection::OnRead() {
    const std::lock_guard guard(_lock);
    // Any bytes count as a response, even part of a frame; requests and responses are not matched.
    _responsePending = false;
}

void ServerConnection::OnMessage(const JsonNode& json) {
    // Converted before locking, so that a large message does not hold up the main thread.
    std::shared_ptr<void> message = _readMessage(json);
    const std::lock_guard guard(_lock);
    if (FrameName(json) == "RegistrationResponse") _registrationMillis = Now() - _registrationStartMillis;
    _readQueue.push_back(std::move(message));
}

}  // namespace morvik
