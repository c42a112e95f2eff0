/*
 * Collects received bytes in one fixed buffer and cuts lines and frames from its front. The bytes
 * from _begin to _end are still untaken: Received() moves _end, while NextLine() and NextFrame()
 * move _begin. The caller asks for Room(), fills it, reports the count and then takes frames until
 * none is complete. WriteFrame() produces the same layout for sending.
 */
#include "net/wire/frame_reader.h"

#include <algorithm>
#include <cstring>

#include "core/support/errors.h"

namespace morvik {

namespace {
constexpr size_t MaxLineLength = 127;
}

FrameReader::FrameReader(size_t maxFrameSize)
    : _maxFrameSize(maxFrameSize),
      _capacity(std::max(maxFrameSize + FrameHeaderSize, MaxLineLength + 1)),
      _buffer(std::make_unique_for_overwrite<uint8_t[]>(_capacity)) {}

std::span<uint8_t> FrameReader::Room() {
    if (_begin != 0) {
        std::memmove(_buffer.get(), _buffer.get() + _begin, _end - _begin);
        _end -= _begin;
        _begin = 0;
    }
    return {_buffer.get() + _end, _capacity - _end};
}

std::optional<std::string> FrameReader::NextLine() {
    const uint8_t* const first = _buffer.get() + _begin;
    // One byte beyond the limit is searched, so that a line feed after exactly 127 characters is
    // still found.
    const uint8_t* const last = first + std::min(_end - _begin, MaxLineLength + 1);
    const uint8_t* const lineFeed = std::find(first, last, '\n');
    if (lineFeed == last) {
        if (last - first > static_cast<ptrdiff_t>(MaxLineLength)) {
            throw ProtocolException("Too long protocol handshake response");
        }
        return std::nullopt;
    }
    _begin += static_cast<size_t>(lineFeed - first) + 1;
    std::string line(first, lineFeed);
    if (line.ends_with('\r')) line.pop_back();
    std::replace_if(
        line.begin(), line.end(), [](char c) { return static_cast<unsigned char>(c) > 127; }, '?');
    return line;
}

std::optional<std::span<const uint8_t>> FrameReader::NextFrame() {
    if (_end - _begin < FrameHeaderSize) return std::nullopt;
    int32_t size;
    std::memcpy(&size, _buffer.get() + _begin, sizeof size);
    // Checked before waiting for the payload, since a larger frame might never fit the buffer.
    if (size < 0 || static_cast<size_t>(size) > _maxFrameSize) {
        throw ProtocolException("Invalid frame size " + std::to_string(size) + " (" + std::to_string(_maxFrameSize) +
                                " max)");
    }
    const size_t whole = FrameHeaderSize + static_cast<size_t>(size);
    // Nothing is taken yet, so the next call reads the same length again.
    if (_end - _begin < whole) return std::nullopt;
    const uint8_t* const payload = _buffer.get() + _begin + FrameHeaderSize;
    _begin += whole;
    return std::span(payload, static_cast<size_t>(size));
}

size_t WriteFrame(std::span<uint8_t> buffer, IEncoder& encoder, const JsonNode& message) {
    // The length is known only after encoding, so its four bytes are left free first and filled in
    // last.
    const size_t size = encoder.Encode(buffer.subspan(FrameHeaderSize), message);
    const auto length = static_cast<uint32_t>(size);
    std::memcpy(buffer.data(), &length, sizeof length);
    return FrameHeaderSize + size;
}

}  // namespace morvik
