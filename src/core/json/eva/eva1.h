#pragma once

#include "core/json/eva/codec.h"

namespace morvik {

// Eva1 is the compact form of a JSON object: every value is one tag byte and its bytes, numbers have their low byte
// first. All that the client sends has this form, and the files of the configuration.
struct Eva1Constants {
    static constexpr uint8_t TypeNull = 0;
    static constexpr uint8_t TypeFalse = 1;
    static constexpr uint8_t TypeTrue = 2;
    static constexpr uint8_t TypeByte = 3;
    static constexpr uint8_t TypeInt16 = 4;
    static constexpr uint8_t TypeInt32 = 5;
    static constexpr uint8_t TypeInt64 = 6;
    static constexpr uint8_t TypeDouble = 7;
    static constexpr uint8_t TypeShortString = 8;  // one byte of length
    static constexpr uint8_t TypeLongString = 9;   // two bytes of length
    static constexpr uint8_t TypeArray = 10;
    static constexpr uint8_t TypeObject = 11;
    static constexpr uint8_t TypeEndOfData = 255;  // ends arrays and objects
    static constexpr size_t MaxKeyLength = 127;
};

class JsonToEva1 : public IEncoder {
public:
    size_t Encode(std::span<uint8_t> buffer, const JsonNode& json) override;
};

class Eva1ToJson : public IDecoder {
public:
    JsonNode Decode(std::span<const uint8_t> document) override;
};

}  // namespace morvik
