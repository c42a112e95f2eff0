/*
 * Turns arbitrary text into a JSON tree, the tree into a Record and back, and aborts when two ways
 * to the same result differ. Record has a member of each kind the handler is tried with, all
 * optional, so that small inputs already reach the reading code.
 */
#include <cstdint>
#include <cstdlib>

#include "core/collections/bounded_queue.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"

namespace morvik {

MORVIK_ENUM(FuzzColour, None, Red, Green = 7)

namespace {

class Item {
public:
    virtual ~Item() = default;
    virtual FuzzColour Kind() const { return FuzzColour::Red; }
    int32_t Level = 0;
    POLYMORPHIC_MODEL(Item)
};
MODEL_MEMBERS(Item) = {MEMBER(Level), TYPE_TAG(Kind)};

class Chest : public Item {
public:
    FuzzColour Kind() const override { return FuzzColour::Green; }
    // Chests are Items too, so they can hold each other to any depth.
    std::vector<std::shared_ptr<Item>> Items;
    POLYMORPHIC_MODEL(Chest, Item)
};
MODEL_MEMBERS(Chest) = {MEMBER(Items)};

// One short key for every form that a member can take.
struct Record {
    int32_t A = 0;
    int64_t B = 0;
    float C = 0;
    bool D = false;
    std::optional<std::string> E;
    FuzzColour F = FuzzColour::None;
    std::vector<std::string> G;
    OrderedSet<int32_t> H;
    IndexedDictionary<std::string, int32_t> I;
    IndexedDictionary<FuzzColour, std::shared_ptr<Item>> J;
    BoundedQueue<int32_t> K;
    std::vector<Record> L;
    MODEL(Record)
};
MODEL_MEMBERS(Record) = {
    MEMBER(A, Optional), MEMBER(B, Optional),
    MEMBER(C, Optional), MEMBER(D, Optional),
    MEMBER(E, Optional), MEMBER(F, Optional),
    MEMBER(G, Optional), MEMBER(H, Optional),
    MEMBER(I, Optional), MEMBER(J, MappedBy("kind"), Optional),
    MEMBER(K, Optional), MEMBER(L, Optional),
};

void Require(bool condition) {
    // Aborts instead of throwing, since the catch around the checks would take an exception of
    // ours for a refused text.
    if (!condition) std::abort();
}

}  // namespace

}  // namespace morvik

// Any text is either refused with an error of our own, or it is a document that comes back the same from then on.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace morvik;
    // Runs once per process, before the first Read() that may meet an Item or a Chest.
    static const bool isReady = [] {
        ModelFamilyOf<Item>().Add<Item>().Add<Chest>();
        return true;
    }();
    try {
        const JsonNode tree = ParseJson({reinterpret_cast<const char*>(data), size});
        Require(ParseJson(ToJsonText(tree)) == tree);
        Require(ParseJson(ToJsonText(tree, JsonStyle::Pretty)) == tree);

        // Throws when the tree does not fit a Record, which is one of the accepted refusals.
        const auto record = JsonHandler::Read<Record>(tree);
        uint32_t hash = 0;
        const JsonNode written = JsonHandler::WriteSharing(record, tree, &hash);
        // The hash gathered while writing must equal the one computed from the record alone.
        Require(hash == JsonHandler::Hash(record));
        // Nothing has changed since written was made, so writing against it must reuse its nodes.
        Require(JsonHandler::WriteSharing(record, written).SharesWith(written));
        Require(JsonHandler::Write(JsonHandler::Read<Record>(written)) == written);
    } catch (const Exception&) {
    }
    return isReady ? 0 : -1;
}
