#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "core/json/eva/codec.h"

namespace morvik {

// Cuts the bytes that a connection receives into frames: a length of four bytes, the low one first, and that many
// bytes. Before the first frame there may be one line of text.
class FrameReader {
public:
    explicit FrameReader(size_t maxFrameSize);

    // Where the next received bytes belong; there is room whenever no complete frame is left. Tell with Received() how
    // many bytes came.
    std::span<uint8_t> Room();
    void Received(size_t count) { _end += count; }

    // None while the line or the frame is incomplete. A frame is valid until the next call of Room(). An impossible
    // length and a line of more than 127 characters are ProtocolExceptions.
    std::optional<std::string> NextLine();
    std::optional<std::span<const uint8_t>> NextFrame();

private:
    size_t _maxFrameSize;
    size_t _capacity;
    std::unique_ptr<uint8_t[]> _buffer;
    size_t _begin = 0;  // of the bytes that were not taken yet
    size_t _end = 0;
};

// Bytes in front of a frame.
constexpr size_t FrameHeaderSize = 4;

// Writes the message as one frame to the start of the buffer and answers the frame's size.
size_t WriteFrame(std::span<uint8_t> buffer, IEncoder& encoder, const JsonNode& message);

}  // namespace morvik
