/*
 * Writes and reads the form in which each key has a byte for its length and each value a byte for
 * its type. Encode and Decode make a new writer or reader for each document; the shared base
 * classes walk through it and call back for keys, types and short texts. Nothing is kept between
 * documents.
 */
#include "core/json/eva/eva1.h"

#include <array>

#include "core/json/eva/eva_reader.h"
#include "core/json/eva/eva_writer.h"

namespace morvik {

namespace {

class Eva1Writer : public EvaWriter<Eva1Writer> {
public:
    static constexpr uint8_t EndOfObject = Eva1Constants::TypeEndOfData;
    static constexpr uint8_t EndOfArray = Eva1Constants::TypeEndOfData;

    explicit Eva1Writer(std::span<uint8_t> buffer) : EvaWriter(buffer) {}

    void WriteKey(std::string_view key) {
        WriteNumber(static_cast<uint8_t>(key.size()));
        WriteText(key);
    }
    void WriteType(uint8_t type) { WriteNumber(type); }
    void WriteShortString(std::string_view text) {
        WriteType(Eva1Constants::TypeShortString);
        WriteNumber(static_cast<uint8_t>(text.size()));
        WriteText(text);
    }
};

class Eva1Reader : public EvaReader<Eva1Reader> {
public:
    static constexpr uint8_t EndOfArray = Eva1Constants::TypeEndOfData;

    explicit Eva1Reader(std::span<const uint8_t> document) : EvaReader(document) {}

    bool ReadKey(uint8_t& type) {
        const uint8_t length = ReadByte();
        // Has to come before the check of the length, since the end mark of 255 also exceeds the
        // longest key.
        if (length == Eva1Constants::TypeEndOfData) return false;
        if (length > Eva1Constants::MaxKeyLength) UnknownType("field type", length);
        length <= JsonBuilder::ShortText ? ReadText(length) : ReadLongKey(length);
        type = ReadByte();
        return true;
    }
    void ReadShortString() { ReadText(ReadByte()); }
    [[noreturn]] void ReadOtherType(uint8_t type) { UnknownType("type", type); }

private:
    // Long keys come again and again: one block serves them all.
    std::string_view ReadLongKey(size_t length) {
        const std::string_view key = Peek(length);
        uint64_t last;
        // Needs a key of at least eight bytes; ReadKey sends only those longer than
        // JsonBuilder::ShortText.
        std::memcpy(&last, key.data() + key.size() - sizeof last, sizeof last);
        // The top eight bits of the product choose one of the 256 slots.
        JsonNode& recent = _recentKeys[(last * 0x9E3779B97F4A7C15) >> 56];
        // Different keys can share a slot, so the whole text decides. A match needs no new UTF-8
        // check, but Skip has to pass the bytes that Peek left in place.
        if (recent.Str() == key) {
            Tree().Add(recent);
            Skip(length);
        } else {
            ReadText(length);
            recent = Tree().Nodes().back();
        }
        return key;
    }

    std::array<JsonNode, 256> _recentKeys;
};

}  // namespace

size_t JsonToEva1::Encode(std::span<uint8_t> buffer, const JsonNode& json) {
    return Eva1Writer(buffer).WriteDocument(json);
}

JsonNode Eva1ToJson::Decode(std::span<const uint8_t> document) { return Eva1Reader(document).ReadDocument(); }

}  // namespace morvik
