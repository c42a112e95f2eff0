/*
 * Serves one accepted socket on its own thread, from TLS and the first line to the exchange of
 * frames. Run() passes messages through Keep() into _readQueue, where Receive() takes them; both
 * wait on _changed.
 */
#include "net/connection/client_connection.h"

#include <chrono>

namespace morvik {

// The thread is the last member, so all that Run() uses is built before it starts.
ClientConnection::ClientConnection(Descriptor socket, std::shared_ptr<const TlsIdentity> identity, FrameFormat format,
                                   AnswerLine answer)
    : _identity(std::move(identity)),
      _answer(std::move(answer)),
      _link(std::move(format)),
      _thread([this, accepted = std::move(socket)]() mutable { Run(std::move(accepted)); }) {}

ClientConnection::~ClientConnection() {
    Close();
    _thread.join();
}

void ClientConnection::Close() {
    {
        // Frees a Keep() that waits for room; _link.Close() then wakes a thread that waits for the
        // socket. Either alone could leave the destructor's join() hanging.
        const std::lock_guard guard(_lock);
        _closing = true;
        _changed.notify_all();
    }
    _link.Close();
}

std::optional<JsonNode> ClientConnection::Receive(int32_t timeoutMillis) {
    std::unique_lock guard(_lock);
    const auto ready = [this] { return _ended || !_readQueue.empty(); };
    if (timeoutMillis < 0) {
        _changed.wait(guard, ready);
    } else {
        _changed.wait_for(guard, std::chrono::milliseconds(timeoutMillis), ready);
    }
    // The queue decides, not _ended: messages that came before the end can still be received.
    if (_readQueue.empty()) return std::nullopt;
    JsonNode message = std::move(_readQueue.front());
    _readQueue.pop_front();
    _changed.notify_all();
    return message;
}

void ClientConnection::Keep(const JsonNode& message) {
    std::unique_lock guard(_lock);
    // The 100th message is still stored, then the thread reads no more until one is taken.
    _readQueue.push_back(message);
    _changed.notify_all();
    _changed.wait(guard, [this] { return _closing || _readQueue.size() < MostUnread; });
}

bool ClientConnection::Ended() const {
    const std::lock_guard guard(_lock);
    return _ended && _readQueue.empty();
}

std::exception_ptr ClientConnection::Error() const {
    const std::lock_guard guard(_lock);
    return _error;
}

void ClientConnection::Run(Descriptor socket) {
    std::exception_ptr error;
    try {
        SocketStream stream(std::move(socket), _identity.get());
        stream.Negotiate([this](int descriptor, short events) { _link.Wait(descriptor, events); });
        const std::string answer = _answer(_link.ReadLine(stream));
        _link.Write(stream, answer + "\n");
        // Leave() throws Closed, so Exchange() is not reached.
        if (answer != "ok") _link.Leave(stream);  // its frames may be of any protocol
        _link.Exchange(stream, {.OnMessage = [this](const JsonNode& message) { Keep(message); }});
    } catch (const FrameLink::Closed&) {
    } catch (...) {
        error = std::current_exception();
    }
    _link.Close();
    const std::lock_guard guard(_lock);
    // Set together with _ended, so whoever sees the end can see its cause.
    _error = error;
    _ended = true;
    _changed.notify_all();
}

}  // namespace morvik
