#pragma once

#include <cstddef>
#include <cstring>
#include <new>
#include <span>
#include <string_view>
#include <utility>

#include "core/json/json_node.h"

namespace morvik {

// Builds a tree from its leaves, for readers of documents: nodes are added one behind the other, and the end of an
// array or an object replaces its content by one node. The tree gets few, large allocations.
class JsonBuilder {
public:
    // A guess of the tree's size in bytes.
    explicit JsonBuilder(size_t expectedSize) : _expectedSize(expectedSize) {}
    JsonBuilder(const JsonBuilder&) = delete;
    ~JsonBuilder();

    // Takes the arguments of JsonNode's constructors.
    template <class... Values>
    void Add(Values&&... values) {
        if (_end == _limit) Grow();
        new (_end) JsonNode(std::forward<Values>(values)...);
        _end++;
    }
    void AddText(std::string_view text) { text.size() <= JsonNode::ShortTextLimit ? Add(text) : AddLongText(text); }

    // The quick way for ASCII texts of at most ShortText bytes when 16 can be read from there. False, and nothing
    // added, when there are other characters.
    static constexpr size_t ShortText = JsonNode::ShortTextLimit;
    bool AddShortAscii(const void* text, size_t size) {
        uint64_t words[2];
        std::memcpy(words, text, sizeof words);
        const uint64_t all = ~uint64_t{0};
        words[0] &= size >= 8 ? all : ~(all << size * 8);
        words[1] &= size > 8 ? ~(all << (size - 8) * 8) : 0;
        if (((words[0] | words[1]) & 0x8080808080808080) != 0) return false;
        Add(JsonKind::String, size, words[0], words[1]);
        return true;
    }

    // The last `count` nodes become one array, the last 2 * `count` one object: key, value, key, value.
    void EndArray(size_t count);
    void EndObject(size_t count);

    // The nodes that stand alone so far.
    std::span<const JsonNode> Nodes() const { return {_nodes, _end}; }

    // The last node, which is the tree when all has ended.
    JsonNode Take() { return std::move(*--_end); }

private:
    template <class Block>
    Block* Allocate(size_t count, size_t itemSize);
    template <class Block, class Item>
    void End(JsonKind kind, size_t count);
    void AddLongText(std::string_view text);
    void Grow();

    size_t _expectedSize;
    JsonNode* _nodes = nullptr;
    JsonNode* _end = nullptr;
    JsonNode* _limit = nullptr;
    JsonNode::Chunk* _chunk = nullptr;
    uint32_t _chunkUsed = 0;
    uint32_t _chunkSize = 0;
    uint32_t _chunkBlocks = 0;
};

}  // namespace morvik
