/*
 * Decodes a document by recursive descent and builds its tree on the way. ReadDocument reads the
 * outermost object, ReadValue chooses by the type byte, and arrays and objects come back to
 * ReadValue for what they hold; the derived format fills in the parts that differ. Nodes are
 * appended to one list, and the end of an array or object folds its own nodes into one.
 */
#pragma once

#include <cstring>
#include <exception>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/json/eva/eva1.h"
#include "core/json/json_builder.h"
#include "core/support/errors.h"
#include "core/support/text.h"

namespace morvik {

bool IsUtf8(std::string_view text);

// A key that another field has too, or none. The nodes are key, value, key, value.
const JsonNode* FindRepeatedKey(std::span<const JsonNode> fields);

// What the decoders of Eva1 and Eva3 share. The format supplies, for the node that comes next:
//     static constexpr uint8_t EndOfArray
//     bool ReadKey(uint8_t& type)        false at the end of the object
//     void ReadShortString()
//     void ReadOtherType(uint8_t type)
template <class Format>
class EvaReader {
public:
    // The outermost object has no type byte before it. Take hands over the tree, so a reader
    // serves one document.
    JsonNode ReadDocument() {
        ReadObject();
        if (_at != _end) Malformed("Unexpected data behind the end of the document");
        return _tree.Take();
    }

protected:
    explicit EvaReader(std::span<const uint8_t> document)
        : _start(document.data()), _at(_start), _end(_start + document.size()), _tree(document.size() * 4) {}

    uint8_t ReadByte() {
        if (_at == _end) Ended();
        return *_at++;
    }
    template <class T>
    T ReadNumber() {
        if (static_cast<size_t>(_end - _at) < sizeof(T)) Ended();
        T value;
        // Copied, since the number may lie at any address. The bytes are taken in the machine's
        // order, which therefore has to be low byte first.
        std::memcpy(&value, _at, sizeof value);
        _at += sizeof value;
        return value;
    }
    // The next bytes, which stay the next.
    std::string_view Peek(size_t length) {
        if (static_cast<size_t>(_end - _at) < length) Ended();
        return {reinterpret_cast<const char*>(_at), length};
    }
    // Checks nothing: the caller must know that the bytes are there, as after Peek.
    void Skip(size_t length) { _at += length; }
    // Adds the text to the tree.
    std::string_view ReadText(size_t length) {
        // Views the document and not the tree, so the result is good for as long as the document's
        // bytes are.
        const std::string_view text(reinterpret_cast<const char*>(_at), length);
        if (length <= JsonBuilder::ShortText && _end - _at >= 16 && _tree.AddShortAscii(_at, length)) {
            Skip(length);
        } else {
            // Takes what is long, near the end of the data or refused by the quick way, and checks
            // its length and UTF-8.
            ReadOtherText(length);
        }
        return text;
    }
    [[noreturn, gnu::cold]] void UnknownType(const char* what, uint8_t type) {
        constexpr char Digits[] = "0123456789ABCDEF";
        Malformed(std::string("Unknown ") + what + " 0x" + Digits[type >> 4] + Digits[type & 15]);
    }

    JsonBuilder& Tree() { return _tree; }

private:
    // Each level uses stack, so the data must not choose the depth. The outermost object is level
    // 1.
    static constexpr int MaxDepth = 256;

    [[gnu::noinline]] void ReadOtherText(size_t length) {
        const std::string_view text = Peek(length);
        if (!IsUtf8(text)) Malformed("Text that is not UTF-8");
        _tree.AddText(text);
        Skip(length);
    }

    void ReadObject() {
        Enter();
        const size_t first = _tree.Nodes().size();
        uint8_t type;
        while (Self().ReadKey(type)) {
            // An index and not a reference, because adding the value can move the nodes.
            const size_t index = _tree.Nodes().size() - 1;
            try {
                ReadValue(type);
            } catch (const InputOutputException&) {
                ValueEnded("for key ", _tree.Nodes()[index].Str());
            }
        }
        // Each value is a single node by now, even an array or object. Keys are therefore at the
        // even places, and half the nodes is the number of fields.
        const auto fields = _tree.Nodes().subspan(first);
        if (const JsonNode* key = FindRepeatedKey(fields)) Malformed("Repeated key ", key->Str());
        _tree.EndObject(fields.size() / 2);
        _depth--;
    }

    void ReadArray() {
        Enter();
        size_t count = 0;
        // The end mark stands where a type would, so no value can have it as its type.
        for (uint8_t type; (type = ReadByte()) != Format::EndOfArray; count++) {
            try {
                ReadValue(type);
            } catch (const InputOutputException&) {
                ValueEnded("at index ", std::to_string(count));
            }
        }
        _tree.EndArray(count);
        _depth--;
    }

    void ReadValue(uint8_t type) {
        switch (type) {
            case Eva1Constants::TypeNull: _tree.Add(JsonNode()); break;
            case Eva1Constants::TypeFalse: _tree.Add(false); break;
            case Eva1Constants::TypeTrue: _tree.Add(true); break;
            // Integers are signed and widened to 64 bits: the byte 255 becomes -1.
            case Eva1Constants::TypeByte: _tree.Add(int64_t{ReadNumber<int8_t>()}); break;
            case Eva1Constants::TypeInt16: _tree.Add(int64_t{ReadNumber<int16_t>()}); break;
            case Eva1Constants::TypeInt32: _tree.Add(int64_t{ReadNumber<int32_t>()}); break;
            case Eva1Constants::TypeInt64: _tree.Add(ReadNumber<int64_t>()); break;
            // Eight bytes are read, but the precision of a float is kept: 16777217 becomes
            // 16777216.
            case Eva1Constants::TypeDouble: _tree.Add(static_cast<float>(ReadNumber<double>())); break;
            case Eva1Constants::TypeShortString: Self().ReadShortString(); break;
            // Does not pass through the format, so Eva3 gives long texts no number.
            case Eva1Constants::TypeLongString: ReadText(ReadNumber<uint16_t>()); break;
            case Eva1Constants::TypeArray: ReadArray(); break;
            case Eva1Constants::TypeObject: ReadObject(); break;
            default: Self().ReadOtherType(type); break;
        }
    }

    Format& Self() { return static_cast<Format&>(*this); }

    void Enter() {
        if (++_depth > MaxDepth) Malformed("Too many nested arrays and objects");
    }

    [[noreturn, gnu::cold]] void Ended() { throw InputOutputException("Unexpected end of data" + Place()); }
    // Inside a handler of the input error.
    [[noreturn, gnu::cold]] void ValueEnded(const char* where, std::string_view place) {
        throw ProtocolException("Unexpected exception reading value " + std::string(where).append(place),
                                std::current_exception());
    }
    // The message tells what is wrong, and the cause, made here because none is in flight, tells
    // where.
    [[noreturn, gnu::cold]] void Malformed(std::string_view message, std::string_view detail = {}) {
        throw ProtocolException(std::string(message).append(detail),
                                std::make_exception_ptr(FormatException("Malformed data" + Place())));
    }
    // Counts the bytes already taken. An unknown type at offset 4 of 10 bytes is reported as byte
    // 5 of 10, because ReadByte has moved past it.
    std::string Place() const {
        return " at byte " + std::to_string(_at - _start) + " of " + std::to_string(_end - _start);
    }

    const uint8_t* _start;
    const uint8_t* _at;
    const uint8_t* _end;
    int _depth = 0;
    JsonBuilder _tree;
};

}  // namespace morvik
