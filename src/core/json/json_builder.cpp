/*
 * Turns a stack of nodes into a tree, from the leaves up. End moves the topmost nodes into a new
 * block and puts one node for it in their place; Allocate cuts small blocks from a shared chunk
 * and gives large ones an allocation of their own. A chunk's counter starts at Open, which keeps
 * it alive until the builder closes it.
 */
#include "core/json/json_builder.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "core/json/json_blocks.h"

namespace morvik {

namespace {
constexpr size_t SmallestChunk = 512;
constexpr size_t LargestChunk = 64 * 1024;
}  // namespace

JsonBuilder::~JsonBuilder() {
    while (_end != _nodes) (--_end)->~JsonNode();
    std::free(static_cast<void*>(_nodes));
    // Leaves the blocks still in use on the counter: with 3 cut and 1 already released, Open - 1
    // less Open - 3 is 2.
    if (_chunk) _chunk->Release(JsonNode::Chunk::Open - _chunkBlocks);
}

void JsonBuilder::Grow() {
    const size_t count = static_cast<size_t>(_end - _nodes);
    const size_t capacity = std::max<size_t>(64, count * 2);
    void* const nodes = std::realloc(static_cast<void*>(_nodes), capacity * sizeof(JsonNode));
    // A failed realloc keeps the old array, and the members still describe it.
    if (!nodes) throw std::bad_alloc();
    _nodes = static_cast<JsonNode*>(nodes);
    _end = _nodes + count;
    _limit = _nodes + capacity;
}

template <class Block>
Block* JsonBuilder::Allocate(size_t count, size_t itemSize) {
    if (count > std::numeric_limits<int32_t>::max()) throw std::bad_alloc();
    const size_t size = (sizeof(Block) + count * itemSize + 15) & ~size_t{15};
    void* memory;
    uint32_t offset = 0;
    if (size > LargestChunk / 4) {
        memory = std::malloc(size);
        if (!memory) throw std::bad_alloc();
    } else {
        if (_chunkSize - _chunkUsed < size) {
            // At least twice the block's size, so the chunk's own header fits too.
            const size_t chunkSize = std::clamp(_expectedSize, std::max(SmallestChunk, size * 2), LargestChunk);
            void* const chunk = std::malloc(chunkSize);
            if (!chunk) throw std::bad_alloc();
            if (_chunk) _chunk->Release(JsonNode::Chunk::Open - _chunkBlocks);
            _chunk = new (chunk) JsonNode::Chunk;
            // Blocks start behind the header, so an offset of 0 can mean a block outside a chunk.
            _chunkUsed = sizeof(JsonNode::Chunk);
            _chunkSize = static_cast<uint32_t>(chunkSize);
            _chunkBlocks = 0;
        }
        offset = _chunkUsed;
        memory = reinterpret_cast<char*>(_chunk) + offset;
        _chunkUsed += static_cast<uint32_t>(size);
        _chunkBlocks++;
    }
    auto* const block = new (memory) Block;
    block->count = block->capacity = static_cast<uint32_t>(count);
    block->isInChunk = offset != 0;
    block->offsetInChunk = offset;
    return block;
}

void JsonBuilder::AddLongText(std::string_view text) {
    auto* const block = Allocate<JsonNode::TextBlock>(text.size(), 1);
    std::memcpy(block->Data(), text.data(), text.size());
    Add(JsonKind::String, block);
}

// Nodes may be moved as bytes.
template <class Block, class Item>
void JsonBuilder::End(JsonKind kind, size_t count) {
    // Comes before _end moves: if this throws, the nodes are still on the stack and are destroyed
    // with it.
    auto* const block = Allocate<Block>(count, sizeof(Item));
    _end -= count * sizeof(Item) / sizeof(JsonNode);
    // The bytes carry the ownership over, so the old places must not be destroyed.
    if (count != 0) std::memcpy(static_cast<void*>(block->Data()), _end, count * sizeof(Item));
    Add(kind, block);
}

void JsonBuilder::EndArray(size_t count) { End<JsonNode::ArrayBlock, JsonNode>(JsonKind::Array, count); }

void JsonBuilder::EndObject(size_t count) { End<JsonNode::ObjectBlock, JsonNode::Field>(JsonKind::Object, count); }

}  // namespace morvik
