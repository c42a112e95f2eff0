#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <string>

#include "core/json/eva/codec.h"
#include "core/json/json_node.h"
#include "net/connection/socket.h"
#include "net/connection/socket_stream.h"
#include "net/wire/frame_reader.h"

namespace morvik {

// How messages travel on a connection.
struct FrameFormat {
    std::unique_ptr<IEncoder> Encoder;
    std::unique_ptr<IDecoder> Decoder;
    int32_t SendBufferSize = 0;     // the largest frame that can be sent
    int32_t ReceiveBufferSize = 0;  // the largest frame that is accepted
};

// What both ends of a connection share. One thread owns the socket and does all that can take time; other threads only
// queue messages and close.
class FrameLink {
public:
    struct Closed {};  // thrown on the connection's thread after Close()

    explicit FrameLink(FrameFormat format);

    // ---- any thread ----

    void Send(JsonNode message);  // dropped once the link is closed or finished
    void Close();
    void Finish();  // closes when all messages are sent
    size_t Unsent() const;
    int64_t SecondsStuck() const;  // that the other side has not read while messages wait; 0 when none does

    // ---- the connection's thread ----

    void Wait(int descriptor, short events);
    std::string ReadLine(SocketStream& stream);
    void Write(SocketStream& stream, std::string_view text);

    struct Handler {
        std::function<void()> OnRead;                    // some bytes arrived
        std::function<void(const std::string&)> OnLine;  // before the first frame; none: there is no line
        std::function<void(const JsonNode&)> OnMessage;
    };
    // Moves frames both ways until the connection ends, by Closed or by an error.
    [[noreturn]] void Exchange(SocketStream& stream, Handler handler);
    // Ends the connection by Closed. Closing at once could destroy what the other side has not read yet: it closes
    // first, or a second passes.
    [[noreturn]] void Leave(SocketStream& stream);

private:
    bool Poll(int descriptor, short events, int timeoutMillis = -1);
    void Deliver(Handler& handler);
    std::span<const uint8_t> NextFrame(SocketStream& stream);

    FrameFormat _format;
    FrameReader _reader;
    std::unique_ptr<uint8_t[]> _writeBuffer;
    WakeUp _wakeUp;

    mutable std::mutex _lock;  // guards what follows
    std::deque<JsonNode> _writeQueue;
    std::chrono::steady_clock::time_point _movedAt;  // when the queue began, or a message left it
    bool _closed = false;
    bool _finished = false;
};

}  // namespace morvik
