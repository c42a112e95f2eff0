#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/eva/eva1.h"

namespace morvik {

// Eva3 is Eva1 with a memory: a key that was sent on this connection, or a short text that was sent in this document,
// is sent again as its number. The main service answers in this form.
struct Eva3Constants : Eva1Constants {
    static constexpr uint8_t TypeKnownShortString = 12;
    static constexpr uint8_t TypeEndOfData = 15;  // ends arrays
    static constexpr uint8_t TypeMask = 15;
    static constexpr uint8_t KeyEndOfData = 0;  // ends objects
    static constexpr uint8_t KnownKeyFlag = 1;
    static constexpr size_t MaxKnownKeyIndex = 2047;
    static constexpr size_t MaxKnownShortStringIndex = 65535;
};

// The texts that were received, by number. When the table is full the next text empties it and becomes number 0.
class BackReferenceResolver {
public:
    BackReferenceResolver(const char* kind, size_t maxIndex) : _kind(kind), _maxIndex(maxIndex) {}

    void Store(JsonNode text) { NextEntry().Node = std::move(text); }
    // The caller keeps the text until the table is emptied. Most are never asked for and need no node.
    void Store(std::string_view text) { NextEntry().Text = text; }

    // A ProtocolException when there is none. Valid until the next text is stored.
    const JsonNode& Get(size_t index) {
        if (index >= _backReferences.size()) Missing(index);
        Entry& entry = _backReferences[index];
        if (entry.Node.IsNull()) entry.Node = JsonNode(entry.Text);
        return entry.Node;
    }
    void Clear() { _backReferences.clear(); }

private:
    struct Entry {
        std::string_view Text;
        JsonNode Node;
    };
    Entry& NextEntry() {
        if (_backReferences.size() > _maxIndex) Clear();
        return _backReferences.emplace_back();
    }
    [[noreturn]] void Missing(size_t index) const;

    const char* _kind;
    size_t _maxIndex;
    std::vector<Entry> _backReferences;
};

// One for each connection. After an error the connection has to end.
class Eva3ToJson : public IDecoder {
public:
    JsonNode Decode(std::span<const uint8_t> document) override;

private:
    BackReferenceResolver _keysBackReferences{"key", Eva3Constants::MaxKnownKeyIndex};
    BackReferenceResolver _stringsBackReferences{"string", Eva3Constants::MaxKnownShortStringIndex};
};

// The numbers of the texts that were sent: the same as the receiver's BackReferenceResolver gives them.
class BackReferenceNumbers {
public:
    explicit BackReferenceNumbers(size_t maxIndex) : _maxIndex(maxIndex) {}

    void Store(std::string_view text);
    const uint32_t* Find(std::string_view text) const { return _numbers.TryGetValue(text); }
    void Clear();

private:
    size_t _maxIndex;
    IndexedDictionary<std::string, uint32_t> _numbers;
    uint32_t _next = 0;
};

// The server's side. One for each connection, which has to end after an error.
class JsonToEva3 : public IEncoder {
public:
    size_t Encode(std::span<uint8_t> buffer, const JsonNode& json) override;

private:
    BackReferenceNumbers _keys{Eva3Constants::MaxKnownKeyIndex};
    BackReferenceNumbers _strings{Eva3Constants::MaxKnownShortStringIndex};
};

}  // namespace morvik
