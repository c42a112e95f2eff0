/*
 * Replaces repeated keys and short texts by numbers when writing and puts them back when reading.
 * The tables themselves are not sent: both sides store the same texts in the same order and empty
 * their tables by the same rule, so a store on one side needs its counterpart on the other.
 * Numbers of keys last from one document to the next, those of short texts for one document.
 */
#include "core/json/eva/eva3.h"

#include "core/json/eva/eva_reader.h"
#include "core/json/eva/eva_writer.h"

namespace morvik {

void BackReferenceResolver::Missing(size_t index) const {
    const std::string kind = _kind;
    const std::string number = std::to_string(index);
    throw ProtocolException(index > _maxIndex ? "Invalid " + kind + " index value " + number
                                              : "No " + kind + " for index " + number);
}

// Has to count as BackReferenceResolver does: with a greatest index of 2047, the text after number
// 2047 empties the table and becomes 0. A text that is stored again still uses up a number.
void BackReferenceNumbers::Store(std::string_view text) {
    if (_next > _maxIndex) Clear();
    _numbers.SetItem(text, _next++);
}

void BackReferenceNumbers::Clear() {
    _numbers.Clear();
    _next = 0;
}

namespace {

class Eva3Reader : public EvaReader<Eva3Reader> {
public:
    static constexpr uint8_t EndOfArray = Eva3Constants::TypeEndOfData;

    Eva3Reader(std::span<const uint8_t> document, BackReferenceResolver& keys, BackReferenceResolver& strings)
        : EvaReader(document), _keys(keys), _strings(strings) {}

    bool ReadKey(uint8_t& type) {
        const uint8_t first = ReadByte();
        if (first == Eva3Constants::KeyEndOfData) return false;
        if ((first & Eva3Constants::KnownKeyFlag) != 0) {
            const uint8_t second = ReadByte();
            // Key number 300 with an Int32 comes as the bytes 89 and 37: 89 >> 1 is 44, 37 >> 4 is
            // 2, and 44 + 128 * 2 is 300. The low four bits of 37 are the type, 5.
            Tree().Add(_keys.Get((first >> 1) + 128u * (second >> 4)));
            type = second & Eva3Constants::TypeMask;
        } else {
            _keys.Store(JsonNode(ReadText(first >> 1)));  // not the tree's own text, which would keep the tree's memory
            type = ReadByte();
        }
        return true;
    }
    void ReadShortString() { _strings.Store(ReadText(ReadByte())); }
    void ReadOtherType(uint8_t type) {
        if (type != Eva3Constants::TypeKnownShortString) UnknownType("type", type);
        Tree().Add(_strings.Get(ReadNumber<uint16_t>()));
    }

private:
    BackReferenceResolver& _keys;
    BackReferenceResolver& _strings;
};

class Eva3Writer : public EvaWriter<Eva3Writer> {
public:
    static constexpr uint8_t EndOfObject = Eva3Constants::KeyEndOfData;
    static constexpr uint8_t EndOfArray = Eva3Constants::TypeEndOfData;

    Eva3Writer(std::span<uint8_t> buffer, BackReferenceNumbers& keys, BackReferenceNumbers& strings)
        : EvaWriter(buffer), _keys(keys), _strings(strings) {}

    void WriteKey(std::string_view key) {
        if (const uint32_t* number = _keys.Find(key)) {
            WriteNumber(static_cast<uint8_t>((*number & 127) << 1 | Eva3Constants::KnownKeyFlag));
            // Kept for the type of the key's value, which has to be the next thing written.
            _highKeyBits = static_cast<uint8_t>((*number >> 7) << 4);
            return;
        }
        if (key.empty()) throw ProtocolException("An empty key would end the object");
        _keys.Store(key);
        // The lowest bit stays clear, which tells a new key from a known one. A length of 127
        // becomes 254 and still fits.
        WriteNumber(static_cast<uint8_t>(key.size() << 1));
        WriteText(key);
    }
    // The bits are used once and cleared, so that types without a key before them, as in arrays,
    // do not inherit them.
    void WriteType(uint8_t type) { WriteNumber(static_cast<uint8_t>(std::exchange(_highKeyBits, 0) | type)); }
    void WriteShortString(std::string_view text) {
        // A number takes as much room as a text of one byte.
        if (const uint32_t* number = text.size() > 1 ? _strings.Find(text) : nullptr) {
            WriteType(Eva3Constants::TypeKnownShortString);
            WriteNumber(static_cast<uint16_t>(*number));
            return;
        }
        // Texts of one byte or none are stored too, though they are not looked up: the reader
        // stores every short text it gets, and the numbers would drift apart.
        _strings.Store(text);
        WriteType(Eva3Constants::TypeShortString);
        WriteNumber(static_cast<uint8_t>(text.size()));
        WriteText(text);
    }

private:
    BackReferenceNumbers& _keys;
    BackReferenceNumbers& _strings;
    uint8_t _highKeyBits = 0;  // of a known key's number: they share a byte with the type
};

}  // namespace

JsonNode Eva3ToJson::Decode(std::span<const uint8_t> document) {
    _stringsBackReferences.Clear();  // they are numbered anew, and point into the document before
    return Eva3Reader(document, _keysBackReferences, _stringsBackReferences).ReadDocument();
}

size_t JsonToEva3::Encode(std::span<uint8_t> buffer, const JsonNode& json) {
    const size_t size = Eva3Writer(buffer, _keys, _strings).WriteDocument(json);
    _strings.Clear();
    return size;
}

}  // namespace morvik
