#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "core/json/json_node.h"
#include "net/connection/frame_link.h"
#include "net/connection/tls.h"

namespace morvik {

// The server's end of a connection to one client. It accepts TLS, answers the client's first line and moves messages on
// a thread of its own. Any thread may use it. Nobody can fill its memory: it reads on when its messages were received.
class ClientConnection {
public:
    // The answer to the client's line: "ok"; or another line, which ends the connection.
    using AnswerLine = std::function<std::string(const std::string& line)>;

    // No identity: plain TCP. `answer` runs on the connection's thread.
    ClientConnection(Descriptor socket, std::shared_ptr<const TlsIdentity> identity, FrameFormat format,
                     AnswerLine answer);
    ~ClientConnection();

    void Send(JsonNode message) { _link.Send(std::move(message)); }

    // Waits for the next message; none when the time is over or the connection has ended. Negative: no limit.
    std::optional<JsonNode> Receive(int32_t timeoutMillis = -1);

    // The connection has ended and every message was received.
    bool Ended() const;
    std::exception_ptr Error() const;  // why it ended; none when this end closed it

    void Finish() { _link.Finish(); }  // closes when all messages are sent
    void Close();

    size_t Unsent() const { return _link.Unsent(); }
    int64_t SecondsStuck() const { return _link.SecondsStuck(); }

private:
    static constexpr size_t MostUnread = 100;

    void Run(Descriptor socket);
    void Keep(const JsonNode& message);

    std::shared_ptr<const TlsIdentity> _identity;
    AnswerLine _answer;
    FrameLink _link;

    mutable std::mutex _lock;  // guards what follows
    std::condition_variable _changed;
    std::deque<JsonNode> _readQueue;
    bool _closing = false, _ended = false;
    std::exception_ptr _error;

    std::thread _thread;
};

}  // namespace morvik
