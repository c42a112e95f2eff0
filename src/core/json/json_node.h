#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>

#include "core/support/short_copy.h"

namespace morvik {

enum class JsonKind : uint8_t { Null, Bool, Integer, Number, String, Array, Object };

// A value of the JSON tree: 16 bytes that are cheap to copy. Long texts, arrays and objects are counted and shared, so
// a copy of a whole state costs one increment. Changing a node never changes its copies. Different threads may use
// copies of one tree at the same time.
class JsonNode {
public:
    struct Field;

    JsonNode() noexcept = default;
    explicit JsonNode(bool value) noexcept : JsonNode(JsonKind::Bool, 0, value, 0) {}
    explicit JsonNode(int32_t value) noexcept : JsonNode(int64_t{value}) {}
    explicit JsonNode(int64_t value) noexcept : JsonNode(JsonKind::Integer, 0, static_cast<uint64_t>(value), 0) {}
    explicit JsonNode(float value) noexcept : JsonNode(JsonKind::Number, 0, std::bit_cast<uint32_t>(value), 0) {}
    explicit JsonNode(std::string_view text) : _kind(JsonKind::String) {
        if (text.size() <= ShortTextLimit) {
            _length = static_cast<uint8_t>(text.size());
            CopyShort(_payload, text.data(), text.size());
        } else {
            PutLong(text);
        }
    }
    explicit JsonNode(const char* text) : JsonNode(std::string_view(text)) {}
    explicit JsonNode(const std::string& text) : JsonNode(std::string_view(text)) {}

    static JsonNode Array(size_t capacity = 0);
    static JsonNode Object(size_t capacity = 0);

    // Take the nodes over: the given ones are null afterwards. For readers that gather an array or an object first.
    static JsonNode ArrayOf(std::span<JsonNode> items);
    static JsonNode ObjectOf(std::span<Field> fields);

    JsonNode(const JsonNode& other) noexcept {
        std::memcpy(static_cast<void*>(this), &other, sizeof *this);
        if (IsShared()) Retain();
    }
    JsonNode(JsonNode&& other) noexcept {
        std::memcpy(static_cast<void*>(this), &other, sizeof *this);
        other._kind = JsonKind::Null;
        other._length = 0;
    }
    JsonNode& operator=(JsonNode other) noexcept {
        Swap(other);
        return *this;
    }
    ~JsonNode() {
        if (IsShared()) Release();
    }
    void Swap(JsonNode& other) noexcept {
        alignas(8) char bytes[sizeof(JsonNode)];
        std::memcpy(bytes, static_cast<const void*>(this), sizeof bytes);
        std::memcpy(static_cast<void*>(this), &other, sizeof bytes);
        std::memcpy(static_cast<void*>(&other), bytes, sizeof bytes);
    }

    JsonKind Kind() const { return _kind; }
    bool IsNull() const { return _kind == JsonKind::Null; }
    bool IsArray() const { return _kind == JsonKind::Array; }
    bool IsObject() const { return _kind == JsonKind::Object; }
    bool IsString() const { return _kind == JsonKind::String; }

    // The readers answer 0, false or the empty text for a node of another kind; Long and Number convert between the
    // two kinds of numbers.
    int64_t Long() const { return _kind == JsonKind::Integer ? Get<int64_t>() : LongOfNumber(); }
    float Number() const;
    bool Bool() const { return _kind == JsonKind::Bool && Get<int64_t>() != 0; }
    std::string_view Str() const {  // valid as long as this node
        if (_kind != JsonKind::String) return {};
        return _length == SharedLength ? LongStr() : std::string_view(_payload, _length);
    }

    // Array and object; empty for every other kind. Valid until the node changes.
    std::span<const JsonNode> Items() const;
    std::span<const Field> Fields() const;
    size_t Count() const;

    // The first field of the key, or a null node.
    const JsonNode& GetField(std::string_view key) const;
    const JsonNode* FindField(std::string_view key) const;  // none when there is no such field

    // Append; a null node becomes an array or an object first. A key that is there already is not looked for.
    void Add(JsonNode item);
    void AddField(JsonNode key, JsonNode value);
    void AddField(std::string_view key, JsonNode value) { AddField(JsonNode(key), std::move(value)); }
    // Replaces the field's value, or appends the field.
    void SetField(std::string_view key, JsonNode value);

    // Equal kinds and values, fields in the same order.
    bool operator==(const JsonNode& other) const;

    // For two texts what == says, but quicker.
    bool HasText(const JsonNode& other) const {
        return IsSame(other) || (IsLongText() && other.IsLongText() && LongStr() == other.LongStr());
    }
    // The same number to the last bit, the same short text or one shared block. Equal trees may differ in this.
    bool IsSame(const JsonNode& other) const { return std::memcmp(this, &other, sizeof *this) == 0; }

    // Equal texts have equal fingerprints, others mostly have others.
    uint64_t TextFingerprint() const {
        uint64_t words[2];
        if (IsShared()) {
            const std::string_view text = Str();
            std::memcpy(&words[0], text.data(), sizeof words[0]);
            std::memcpy(&words[1], text.data() + text.size() - sizeof words[1], sizeof words[1]);
            words[0] += text.size();
        } else {
            std::memcpy(words, this, sizeof words);
        }
        const uint64_t mixed = words[0] * 0x9E3779B97F4A7C15 ^ words[1] * 0xC2B2AE3D27D4EB4F;
        return (mixed ^ mixed >> 32) * 0xBF58476D1CE4E5B9;
    }

    // The mapper notes the hash of the data in the arrays and objects that it writes; 0 when it is not known. Changing
    // the node takes it away.
    uint32_t ModelHash() const;
    void SetModelHash(uint32_t hash);  // of a new array or object that nobody shares yet

    // True when both are one shared array, object or long text: a quick "nothing changed".
    bool SharesWith(const JsonNode& other) const {
        return IsShared() && _kind == other._kind && _length == other._length && Shared() == other.Shared();
    }

private:
    friend class JsonBuilder;
    struct Header;
    struct TextBlock;
    struct ArrayBlock;
    struct ObjectBlock;
    struct Chunk;
    class Disposal;

    static constexpr uint8_t SharedLength = 0xFF;  // of long texts, arrays and objects
    static constexpr size_t ShortTextLimit = 14;

    // Two whole words: a node that is written in pieces and copied at once makes the processor wait.
    JsonNode(JsonKind kind, size_t length, uint64_t first, uint64_t last) noexcept {
        last |= uint64_t{length} << 48 | uint64_t{static_cast<uint8_t>(kind)} << 56;
        std::memcpy(static_cast<void*>(this), &first, sizeof first);
        std::memcpy(reinterpret_cast<char*>(this) + sizeof first, &last, sizeof last);
    }
    JsonNode(JsonKind kind, Header* block) noexcept
        : JsonNode(kind, SharedLength, reinterpret_cast<uintptr_t>(block), 0) {}

    bool IsShared() const { return _length == SharedLength; }
    bool IsLongText() const { return IsShared() && _kind == JsonKind::String; }
    std::string_view LongStr() const;
    int64_t LongOfNumber() const;
    void Retain() const noexcept;
    void Release() noexcept;
    template <class Block, class Item>
    Block* Writable(JsonKind kind, size_t more);
    void PutLong(std::string_view text);

    // The payload is a number, the pointer to a shared block or the bytes of a short text.
    template <class T>
    T Get() const {
        T value;
        std::memcpy(&value, _payload, sizeof value);
        return value;
    }
    template <class T>
    void Put(T value) {
        std::memcpy(_payload, &value, sizeof value);
    }
    Header* Shared() const { return Get<Header*>(); }

    alignas(8) char _payload[ShortTextLimit] = {};
    uint8_t _length = 0;  // of a short text, or SharedLength
    JsonKind _kind = JsonKind::Null;
};

static_assert(sizeof(JsonNode) == 16);

struct JsonNode::Field {
    JsonNode Key;  // always a text
    JsonNode Value;
};

}  // namespace morvik
