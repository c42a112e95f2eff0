#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "core/json/json_node.h"

namespace morvik {

// Turns JSON trees into the bytes that travel or are stored. One thread at a time.
class IEncoder {
public:
    virtual ~IEncoder() = default;

    // Writes the object to the start of the buffer and answers the number of bytes. What does not fit or cannot be
    // written is a ProtocolException.
    virtual size_t Encode(std::span<uint8_t> buffer, const JsonNode& json) = 0;
};

// Reads what an encoder wrote. One thread at a time.
class IDecoder {
public:
    virtual ~IDecoder() = default;

    // The object that fills exactly these bytes. Malformed data is a ProtocolException; its innermost cause is an
    // InputOutputException when the data ended too early.
    virtual JsonNode Decode(std::span<const uint8_t> document) = 0;
};

}  // namespace morvik
