#pragma once

#include <atomic>
#include <cstdint>
#include <cstdlib>

#include "core/json/json_node.h"

namespace morvik {

// The storage behind JsonNode: 16 bytes, then the characters, items or fields themselves. Only JsonNode and JsonBuilder
// know it.
struct JsonNode::Header {
    std::atomic<uint32_t> references{1};
    uint32_t count = 0;
    uint32_t capacity : 31 = 0;
    uint32_t isInChunk : 1 = 0;
    union {
        uint32_t modelHash = 0;  // of a block that was allocated alone
        uint32_t offsetInChunk;
    };
};
struct JsonNode::TextBlock : Header {
    char* Data() { return reinterpret_cast<char*>(this + 1); }
};
struct JsonNode::ArrayBlock : Header {
    JsonNode* Data() { return reinterpret_cast<JsonNode*>(this + 1); }
};
struct JsonNode::ObjectBlock : Header {
    Field* Data() { return reinterpret_cast<Field*>(this + 1); }
};

// One allocation for many blocks of a tree that was read. It is freed with the last of them.
struct JsonNode::Chunk {
    static constexpr uint32_t Open = 1u << 31;  // counted as long as blocks are cut from it

    alignas(16) std::atomic<uint32_t> blocks{Open};

    void Release(uint32_t count) {
        if (blocks.fetch_sub(count, std::memory_order_acq_rel) == count) std::free(this);
    }
};

}  // namespace morvik
