/*
 * Gives the nodes their shared blocks on the heap: allocation, release, lookup and change. Add,
 * AddField and SetField first ask Writable for a block, which is the present one if this node
 * alone holds it and it has room, and otherwise a new one, so copies of the node keep what they
 * had. When the last reference to a block goes, Disposal walks through the items below it and
 * gives back each block that has become free, either to malloc's heap or to the chunk it lies in.
 */
#include "core/json/json_node.h"

#include <algorithm>
#include <limits>
#include <new>
#include <utility>

#include "core/json/json_blocks.h"

namespace morvik {

namespace {

template <class Block>
Block* Allocate(size_t capacity, size_t itemSize) {
    // Keeps the cast to 32 bits below lossless.
    if (capacity > std::numeric_limits<int32_t>::max()) throw std::bad_alloc();
    // 16 bytes for the block's own fields, then the items: an object for 3 fields takes 16 + 3 *
    // 32 = 112 bytes. Disposal returns this memory with std::free.
    void* memory = std::malloc(16 + capacity * itemSize);
    if (!memory) throw std::bad_alloc();
    Block* block = new (memory) Block;
    block->capacity = static_cast<uint32_t>(capacity);
    return block;
}

// GetField answers with this for a missing key, so lookups can be chained: a null node has no
// fields either and leads here again.
const JsonNode NullNode;

}  // namespace

void JsonNode::PutLong(std::string_view text) {
    auto* const block = Allocate<TextBlock>(text.size(), 1);
    std::memcpy(block->Data(), text.data(), text.size());
    block->count = block->capacity;
    Put<Header*>(block);
    // From here on the destructor releases the block. If Allocate throws, the node is not marked
    // as shared yet.
    _length = SharedLength;
}

JsonNode JsonNode::Array(size_t capacity) {
    return JsonNode(JsonKind::Array, Allocate<ArrayBlock>(capacity, sizeof(JsonNode)));
}

JsonNode JsonNode::Object(size_t capacity) {
    return JsonNode(JsonKind::Object, Allocate<ObjectBlock>(capacity, sizeof(Field)));
}

// Nodes may be moved as bytes: the old place is made null, so that nobody releases twice.
JsonNode JsonNode::ArrayOf(std::span<JsonNode> items) {
    JsonNode node = Array(items.size());
    auto* block = static_cast<ArrayBlock*>(node.Shared());
    // An empty span may hold a null pointer, which memcpy must not get even for 0 bytes.
    if (!items.empty()) {
        std::memcpy(static_cast<void*>(block->Data()), items.data(), items.size_bytes());
        // Sixteen zero bytes are a null node, because JsonKind::Null is 0 and the length 0 is not
        // SharedLength. The destructors of the given nodes then release nothing.
        std::memset(static_cast<void*>(items.data()), 0, items.size_bytes());
    }
    block->count = block->capacity;
    return node;
}

JsonNode JsonNode::ObjectOf(std::span<Field> fields) {
    JsonNode node = Object(fields.size());
    auto* block = static_cast<ObjectBlock*>(node.Shared());
    if (!fields.empty()) {
        std::memcpy(static_cast<void*>(block->Data()), fields.data(), fields.size_bytes());
        std::memset(static_cast<void*>(fields.data()), 0, fields.size_bytes());
    }
    block->count = block->capacity;
    return node;
}

// Relaxed order is enough: the caller already holds a reference, so the block cannot go away
// meanwhile.
void JsonNode::Retain() const noexcept { Shared()->references.fetch_add(1, std::memory_order_relaxed); }

// Frees blocks. Those of one chunk mostly come in a row and are counted off together.
class JsonNode::Disposal {
public:
    ~Disposal() {
        if (_chunk) _chunk->Release(_blocks);
    }

    void Drop(JsonNode& node) {
        if (node.IsShared()) Drop(node._kind, node.Shared());
    }
    void Drop(JsonKind kind, Header* shared) {
        // A count of 1 means that nobody else can add or drop a reference, which spares the atomic
        // write. Otherwise fetch_sub gives the count from before, so 1 tells that the others have
        // let go since the load.
        if (shared->references.load(std::memory_order_acquire) != 1 &&
            shared->references.fetch_sub(1, std::memory_order_acq_rel) != 1) {
            return;
        }
        if (kind == JsonKind::Array) {
            JsonNode* const items = static_cast<ArrayBlock*>(shared)->Data();
            // The destructors of the items never run, so their references are dropped here by
            // hand, through the same Disposal, which lets a run of blocks continue across levels.
            for (uint32_t i = 0; i < shared->count; i++) Drop(items[i]);
        } else if (kind == JsonKind::Object) {
            Field* const fields = static_cast<ObjectBlock*>(shared)->Data();
            for (uint32_t i = 0; i < shared->count; i++) {
                Drop(fields[i].Key);
                Drop(fields[i].Value);
            }
        }
        if (!shared->isInChunk) {
            std::free(static_cast<void*>(shared));
            return;
        }
        auto* const chunk = reinterpret_cast<Chunk*>(reinterpret_cast<char*>(shared) - shared->offsetInChunk);
        // Blocks from the chunks A, A, B lead to A->Release(2) when B turns up and to
        // B->Release(1) in the destructor.
        if (chunk != _chunk) {
            if (_chunk) _chunk->Release(_blocks);
            _chunk = chunk;
            _blocks = 0;
        }
        _blocks++;
    }

private:
    Chunk* _chunk = nullptr;
    uint32_t _blocks = 0;
};

// The temporary dies at the end of the statement, and its destructor reports the last run of
// blocks.
void JsonNode::Release() noexcept { Disposal().Drop(_kind, Shared()); }

int64_t JsonNode::LongOfNumber() const {
    // A NaN fails both comparisons and gives 0. The bounds lie just inside the range of int64_t,
    // about 9.22e18, beyond which the cast is undefined. It cuts off the fraction: -2.7 becomes
    // -2.
    if (_kind != JsonKind::Number || !(Get<float>() > -9.2e18f && Get<float>() < 9.2e18f)) return 0;
    return static_cast<int64_t>(Get<float>());
}

float JsonNode::Number() const {
    if (_kind == JsonKind::Number) return Get<float>();
    return _kind == JsonKind::Integer ? static_cast<float>(Get<int64_t>()) : 0.0f;
}

std::string_view JsonNode::LongStr() const { return {static_cast<TextBlock*>(Shared())->Data(), Shared()->count}; }

std::span<const JsonNode> JsonNode::Items() const {
    if (_kind != JsonKind::Array) return {};
    return {static_cast<ArrayBlock*>(Shared())->Data(), Shared()->count};
}

std::span<const JsonNode::Field> JsonNode::Fields() const {
    if (_kind != JsonKind::Object) return {};
    return {static_cast<ObjectBlock*>(Shared())->Data(), Shared()->count};
}

// Rests on the order of JsonKind, where Array and Object come last.
size_t JsonNode::Count() const { return _kind >= JsonKind::Array ? Shared()->count : 0; }

uint32_t JsonNode::ModelHash() const {
    return _kind >= JsonKind::Array && !Shared()->isInChunk ? Shared()->modelHash : 0;
}

void JsonNode::SetModelHash(uint32_t hash) { Shared()->modelHash = hash; }

const JsonNode* JsonNode::FindField(std::string_view key) const {
    for (const Field& field : Fields()) {
        if (field.Key.Str() == key) return &field.Value;
    }
    return nullptr;
}

const JsonNode& JsonNode::GetField(std::string_view key) const {
    const JsonNode* value = FindField(key);
    return value ? *value : NullNode;
}

// The node's own block with room for more items: the present one when nobody shares it, else a copy.
template <class Block, class Item>
Block* JsonNode::Writable(JsonKind kind, size_t more) {
    // A node of another kind loses its value here, whatever it was.
    if (_kind != kind) *this = kind == JsonKind::Array ? Array(more) : Object(more);
    auto* block = static_cast<Block*>(Shared());
    const uint32_t count = block->count;
    const bool alone = block->references.load(std::memory_order_acquire) == 1;
    if (alone && count + more <= block->capacity) {
        // The caller is about to change the content, so the noted hash no longer fits. Blocks in a
        // chunk carry none, see ModelHash.
        if (!block->isInChunk) block->modelHash = 0;
        return block;
    }

    // A shared block with enough room is copied at its own capacity. A full one grows by half: 4
    // items and 1 more give 5 * 3 / 2 + 2 = 9.
    const size_t capacity = count + more <= block->capacity ? block->capacity : (count + more) * 3 / 2 + 2;
    Block* grown = Allocate<Block>(capacity, sizeof(Item));
    if (alone) {
        std::memcpy(static_cast<void*>(grown->Data()), block->Data(), count * sizeof(Item));
        // The items now belong to the new block. With a count of 0, the release of the old one
        // leaves them alone.
        block->count = 0;
    } else {
        for (uint32_t i = 0; i < count; i++) new (grown->Data() + i) Item(block->Data()[i]);
    }
    grown->count = count;
    // Takes over this node's reference without counting it up, since Put overwrites the pointer
    // without a release.
    const JsonNode old(kind, Shared());  // releases it
    Put<Header*>(grown);
    return grown;
}

void JsonNode::Add(JsonNode item) {
    auto* block = Writable<ArrayBlock, JsonNode>(JsonKind::Array, 1);
    // The place behind the last item is raw memory, so the item is constructed, not assigned. A
    // node added to itself makes no cycle: the argument is a copy, so Writable sees a shared block
    // and copies it.
    new (block->Data() + block->count) JsonNode(std::move(item));
    block->count++;
}

void JsonNode::AddField(JsonNode key, JsonNode value) {
    auto* block = Writable<ObjectBlock, Field>(JsonKind::Object, 1);
    new (block->Data() + block->count) Field{std::move(key), std::move(value)};
    block->count++;
}

void JsonNode::SetField(std::string_view key, JsonNode value) {
    const std::span<const Field> fields = Fields();
    for (size_t i = 0; i < fields.size(); i++) {
        if (fields[i].Key.Str() == key) {
            // Writable may change to another block, which makes the span stale, but the index
            // stays right.
            Writable<ObjectBlock, Field>(JsonKind::Object, 0)->Data()[i].Value = std::move(value);
            return;
        }
    }
    AddField(key, std::move(value));
}

bool JsonNode::operator==(const JsonNode& other) const {
    if (_kind != other._kind) return false;
    if (SharesWith(other)) return true;
    switch (_kind) {
        case JsonKind::Null: return true;
        case JsonKind::Bool:
        case JsonKind::Integer:
        // Compares the bits, so 0.0 and -0.0 differ and a NaN equals one with the same bits. An
        // integer 1 and a number 1.0 have already differed by kind.
        case JsonKind::Number: return Get<int64_t>() == other.Get<int64_t>();
        case JsonKind::String: return Str() == other.Str();
        case JsonKind::Array: {
            const auto a = Items(), b = other.Items();
            return std::equal(a.begin(), a.end(), b.begin(), b.end());
        }
        case JsonKind::Object: {
            const auto a = Fields(), b = other.Fields();
            return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                              [](const Field& x, const Field& y) { return x.Key == y.Key && x.Value == y.Value; });
        }
    }
    return false;
}

}  // namespace morvik
