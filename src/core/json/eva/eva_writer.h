/*
 * Writes a JSON tree as bytes into a buffer of fixed size that the caller owns. WriteDocument
 * hands the root to WriteFields, which recurses with WriteItems through WriteValue, so the nesting
 * of the tree becomes the nesting of the calls. Format derives from this class and encodes keys,
 * types and short strings; the other parts are laid out here. Writing moves _at forward through
 * Take, which throws before a write could pass _end.
 */
#pragma once

#include <cstring>
#include <exception>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "core/json/eva/eva1.h"
#include "core/json/json_node.h"
#include "core/support/errors.h"
#include "core/support/short_copy.h"

namespace morvik {

// What the encoders of Eva1 and Eva3 share. The format supplies:
//     static constexpr uint8_t EndOfObject, EndOfArray
//     void WriteKey(std::string_view key)
//     void WriteType(uint8_t type)
//     void WriteShortString(std::string_view text)    with its type
template <class Format>
class EvaWriter {
public:
    size_t WriteDocument(const JsonNode& json) {
        if (!json.IsObject()) throw ArgumentException("Only an object can be a document");
        WriteFields(json);
        // Counted from the start of the buffer, so bytes written before this call are included.
        return static_cast<size_t>(_at - _start);
    }

protected:
    explicit EvaWriter(std::span<uint8_t> buffer) : _start(buffer.data()), _at(_start), _end(_start + buffer.size()) {}

    template <class T>
    void WriteNumber(T value) {
        std::memcpy(Take(sizeof value), &value, sizeof value);
    }
    void WriteText(std::string_view text) { CopyShort(Take(text.size()), text.data(), text.size()); }

private:
    static constexpr size_t MaxShortString = 254;
    static constexpr size_t MaxLongString = 65535;

    void WriteFields(const JsonNode& json) {
        for (const JsonNode::Field& field : json.Fields()) {
            const std::string_view key = field.Key.Str();
            if (key.size() > Eva1Constants::MaxKeyLength) {
                throw ProtocolException("Too long key (" + std::to_string(key.size()) + " bytes)");
            }
            Self().WriteKey(key);
            WriteValue(field.Value);
        }
        // One byte, as the constant is a uint8_t. The end is marked and no count goes ahead, so an
        // object without fields adds just this byte here.
        WriteNumber(Format::EndOfObject);
    }

    void WriteItems(const JsonNode& json) {
        for (const JsonNode& item : json.Items()) WriteValue(item);
        WriteNumber(Format::EndOfArray);
    }

    void WriteValue(const JsonNode& json) {
        switch (json.Kind()) {
            case JsonKind::Null: return Self().WriteType(Eva1Constants::TypeNull);
            case JsonKind::Bool:
                return Self().WriteType(json.Bool() ? Eva1Constants::TypeTrue : Eva1Constants::TypeFalse);
            case JsonKind::Integer: return WriteInteger(json.Long());
            case JsonKind::Number:
                Self().WriteType(Eva1Constants::TypeDouble);
                return WriteNumber(double{json.Number()});
            case JsonKind::String: return WriteString(json.Str());
            case JsonKind::Array: Self().WriteType(Eva1Constants::TypeArray); return WriteItems(json);
            case JsonKind::Object: Self().WriteType(Eva1Constants::TypeObject); return WriteFields(json);
        }
    }

    void WriteInteger(int64_t value) {
        // The smallest type that gives the value back is chosen: 127 survives the cast to int8_t
        // and takes one byte, 128 turns into -128 and goes on to int16_t.
        if (value == static_cast<int8_t>(value)) {
            Self().WriteType(Eva1Constants::TypeByte);
            WriteNumber(static_cast<int8_t>(value));
        } else if (value == static_cast<int16_t>(value)) {
            Self().WriteType(Eva1Constants::TypeInt16);
            WriteNumber(static_cast<int16_t>(value));
        } else if (value == static_cast<int32_t>(value)) {
            Self().WriteType(Eva1Constants::TypeInt32);
            WriteNumber(static_cast<int32_t>(value));
        } else {
            Self().WriteType(Eva1Constants::TypeInt64);
            WriteNumber(value);
        }
    }

    void WriteString(std::string_view text) {
        // 254 bytes still go the short way and 255 the long one, whose length must fit a uint16_t:
        // 65536 bytes throw before the type is written.
        if (text.size() <= MaxShortString) return Self().WriteShortString(text);
        if (text.size() > MaxLongString) {
            throw ProtocolException("Encoded string is too long (" + std::to_string(text.size()) + ") bytes");
        }
        Self().WriteType(Eva1Constants::TypeLongString);
        WriteNumber(static_cast<uint16_t>(text.size()));
        WriteText(text);
    }

    // Room for the next bytes.
    uint8_t* Take(size_t count) {
        // Compares the room left, since merely forming a pointer beyond the buffer's end would be
        // undefined. A count equal to the room still fits.
        if (static_cast<size_t>(_end - _at) < count) Overflow();
        // Returns the old position and leaves _at behind the reserved bytes, so the caller must
        // fill all of them.
        return std::exchange(_at, _at + count);
    }
    [[noreturn]] void Overflow() {
        throw ProtocolException("Data exceeds max frame size (" + std::to_string(_end - _start) + " bytes)",
                                std::make_exception_ptr(NotSupportedException("The buffer cannot grow")));
    }

    // Valid only while Format derives from the EvaWriter made for it; calls are then bound without
    // virtual methods.
    Format& Self() { return static_cast<Format&>(*this); }

    uint8_t* _start;
    uint8_t* _at;
    uint8_t* _end;
};

}  // namespace morvik
