/*
 * Moves messages both ways over one socket on the thread that runs Exchange(). Other threads only
 * change the queue or flags under _lock and signal _wakeUp, which ends the wait in Poll(). There
 * Close() takes effect, as a Closed thrown through whatever was running. ReadLine() shares _reader
 * with Exchange(), so frames that arrive right behind a line are not lost.
 */
#include "net/connection/frame_link.h"

#include <poll.h>

#include <cerrno>
#include <chrono>
#include <optional>

namespace morvik {

FrameLink::FrameLink(FrameFormat format)
    : _format(std::move(format)),
      _reader(static_cast<size_t>(_format.ReceiveBufferSize)),
      _writeBuffer(
          std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(_format.SendBufferSize) + FrameHeaderSize)) {}

void FrameLink::Send(JsonNode message) {
    {
        const std::lock_guard guard(_lock);
        if (_closed || _finished) return;
        // The time starts anew when the queue was empty, or idle time would count as stuck.
        if (_writeQueue.empty()) _movedAt = std::chrono::steady_clock::now();
        _writeQueue.push_back(std::move(message));
    }
    _wakeUp.Signal();
}

void FrameLink::Close() {
    {
        const std::lock_guard guard(_lock);
        _closed = true;
        _writeQueue.clear();
    }
    _wakeUp.Signal();
}

void FrameLink::Finish() {
    {
        const std::lock_guard guard(_lock);
        // The queue stays, unlike in Close(): NextFrame() leaves once it is empty.
        _finished = true;
    }
    _wakeUp.Signal();
}

size_t FrameLink::Unsent() const {
    const std::lock_guard guard(_lock);
    return _writeQueue.size();
}

int64_t FrameLink::SecondsStuck() const {
    const std::lock_guard guard(_lock);
    if (_writeQueue.empty()) return 0;
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now() - _movedAt).count();
}

void FrameLink::Wait(int descriptor, short events) {
    // A Send() wakes Poll() as well, which is no reason to stop waiting for the socket.
    while (!Poll(descriptor, events)) {
    }
}

// False when the time is over or another thread called.
bool FrameLink::Poll(int descriptor, short events, int timeoutMillis) {
    pollfd waited[] = {{descriptor, events, 0}, {_wakeUp.Value(), POLLIN, 0}};
    // After an interruption revents is still 0 for both, so it counts as nothing having happened.
    if (poll(waited, 2, timeoutMillis) < 0 && errno != EINTR) throw SocketException("No waiting", errno);
    if (waited[1].revents != 0) {
        // Cleared before _closed is read: a Close() that comes in between signals again, while the
        // other order could wipe out its signal.
        _wakeUp.Clear();
        const std::lock_guard guard(_lock);
        if (_closed) throw Closed();
    }
    return waited[0].revents != 0;
}

std::string FrameLink::ReadLine(SocketStream& stream) {
    while (true) {
        if (const auto line = _reader.NextLine()) return *line;
        const size_t received = stream.Read(_reader.Room());
        _reader.Received(received);
        if (received == 0) Wait(stream.Socket(), stream.Events());
    }
}

void FrameLink::Write(SocketStream& stream, std::string_view text) {
    std::span unsent(reinterpret_cast<const uint8_t*>(text.data()), text.size());
    while (!unsent.empty()) {
        const size_t sent = stream.Write(unsent);
        // The stream may take only a part; the rest goes in the next round.
        unsent = unsent.subspan(sent);
        if (sent == 0) Wait(stream.Socket(), stream.Events());
    }
}

void FrameLink::Exchange(SocketStream& stream, Handler handler) {
    std::span<const uint8_t> unsent;
    Deliver(handler);  // what came with the other side's line
    while (true) {
        // Reading comes first: a server that refuses the connection answers and closes while frames are on their way.
        const size_t received = stream.Read(_reader.Room());
        if (received != 0) {
            _reader.Received(received);
            if (handler.OnRead) handler.OnRead();
            Deliver(handler);
        }
        // The span points into _writeBuffer, which NextFrame() fills anew, so a frame has to be
        // sent whole before the next is made.
        if (unsent.empty()) unsent = NextFrame(stream);
        const size_t sent = unsent.empty() ? 0 : stream.Write(unsent);
        unsent = unsent.subspan(sent);
        // Without a wait too: Close() has to be heard while the other side talks on and on.
        Poll(stream.Socket(), stream.Events(), received == 0 && sent == 0 ? -1 : 0);
    }
}

void FrameLink::Deliver(Handler& handler) {
    // Until the line is complete nothing is read as a frame. The handler is dropped after its one
    // call, and all later bytes are frames.
    if (handler.OnLine) {
        const auto line = _reader.NextLine();
        if (!line) return;
        handler.OnLine(*line);
        handler.OnLine = nullptr;
    }
    while (const auto frame = _reader.NextFrame()) handler.OnMessage(_format.Decoder->Decode(*frame));
}

// The oldest message as a frame; nothing when there is none.
std::span<const uint8_t> FrameLink::NextFrame(SocketStream& stream) {
    std::optional<JsonNode> message;
    {
        // Held only to take the message out, so that encoding does not hold up Send().
        const std::lock_guard guard(_lock);
        if (!_writeQueue.empty()) {
            message = std::move(_writeQueue.front());
            _writeQueue.pop_front();
            _movedAt = std::chrono::steady_clock::now();
        } else if (!_finished) {
            return {};
        }
    }
    // Finished and nothing left to send: Leave() throws, so the message below is there.
    if (!message) Leave(stream);
    const std::span buffer(_writeBuffer.get(), static_cast<size_t>(_format.SendBufferSize) + FrameHeaderSize);
    return buffer.first(WriteFrame(buffer, *_format.Encoder, *message));
}

// Never returns normally. It ends its own direction, then reads and drops what still comes,
// because closing a TCP socket with unread data can reset the connection and cost the other side
// the last answer.
void FrameLink::Leave(SocketStream& stream) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    try {
        stream.FinishWriting();
        while (std::chrono::steady_clock::now() < end) {
            // The bytes are not reported to _reader, so each read may use the same room again. A
            // wait begun just before the end can add another second.
            if (Poll(stream.Socket(), POLLIN, 1000)) stream.Read(_reader.Room());
        }
    } catch (const InputOutputException&) {
        // The other side has closed.
    }
    throw Closed();
}

}  // namespace morvik
