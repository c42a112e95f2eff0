/*
 * Checks Difference and ApplyDifference as a pair: the difference between two trees, applied to
 * the first, must give the text of the second. Fixed cases pin down the form of a difference,
 * random trees try many shapes, and ill-fitting differences must be refused with a
 * ProtocolException. The last test asks that untouched subtrees stay shared instead of being
 * copied.
 */
#include "core/json/json_difference.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <utility>
#include <vector>

#include "core/json/json_text.h"
#include "core/support/errors.h"

namespace morvik {
namespace {

// In these cases null means no change and [v] replaces a value. An object leads to nested
// differences by key or index. For a field, [] removes it and [v, p] puts it at position p, also
// when it only moves. For an array, [start, count, items] swaps a run: [1,2,[7,8,9]] on [1,2,3,4]
// drops 2 and 3 and gives [1,7,8,9,4].
TEST(JsonDifference, SaysOnlyWhatChanged) {
    const struct {
        const char *From, *To, *Difference;
    } cases[] = {
        {R"({"a":1,"b":[1,2]})", R"({"a":1,"b":[1,2]})", "null"},
        {"1", "1.0", "[1.0]"},
        {"{}", "[]", "[[]]"},
        {R"({"a":1,"b":{"c":2,"d":3}})", R"({"a":1,"b":{"c":null,"d":3}})", R"({"b":{"c":[null]}})"},
        {R"({"a":1,"b":2,"c":3})", R"({"b":2,"x":7,"c":4})", R"({"a":[],"x":[7,1],"c":[4]})"},
        {R"({"a":1,"b":2,"c":3})", R"({"a":1,"c":3,"b":2})", R"({"b":[2,2]})"},
        {R"([{"l":1},{"l":2},{"l":3}])", R"([{"l":1},{"l":5},{"l":3}])", R"({"1":{"l":[5]}})"},
        {"[1,2,3,4]", "[1,7,8,9,4]", "[1,2,[7,8,9]]"},
        {"[1,1]", "[1]", "[1,1,[]]"},
        {"[0.0,1]", "[-0.0,1]", "[0,1,[-0.0]]"},
        {"[]", "[[]]", "[0,0,[[]]]"},
    };
    for (const auto& [from, to, difference] : cases) {
        const JsonNode found = Difference(ParseJson(from), ParseJson(to));
        EXPECT_EQ(ToJsonText(found), difference) << from << " -> " << to;
        // Comparing texts instead of nodes makes the order of fields, 1 against 1.0 and the sign
        // of zero count.
        EXPECT_EQ(ToJsonText(ApplyDifference(ParseJson(from), found)), to) << ToJsonText(found);
    }
}

class RandomTrees {
public:
    explicit RandomTrees(uint32_t seed) : _random(seed) {}

    size_t Below(size_t limit) { return _random() % limit; }

    JsonNode Tree(size_t depth) {
        // At depth 0 only the five leaf cases can be drawn, which ends the recursion. The leaves
        // come from few values, so equal ones, and 1 beside 1.0, turn up often.
        switch (Below(depth == 0 ? 5 : 9)) {
            case 0: return {};
            case 1: return JsonNode(Below(2) == 0);
            case 2: return JsonNode(static_cast<float>(Below(4)) / 2);
            case 3: return JsonNode(static_cast<int64_t>(Below(3)));
            case 4: return JsonNode(std::string(Below(3) * 10, 'x'));
            case 5:
            case 6: return List(depth);
            default: return Changed(JsonNode::Object(), depth);
        }
    }

    // Another tree that has much in common with the given one, part of it shared.
    JsonNode Changed(const JsonNode& tree, size_t depth) {
        if (depth == 0 || Below(8) == 0 || tree.Kind() < JsonKind::Array) return Tree(depth);
        std::vector<JsonNode::Field> children(tree.Fields().begin(), tree.Fields().end());
        // Items join the list with an empty key, so the same edits serve arrays and objects; the
        // keys are dropped again when an array is rebuilt.
        for (const JsonNode& item : tree.Items()) children.push_back({{}, item});
        for (size_t edits = Below(4); edits > 0; edits--) {
            // One past the last child is a valid draw: it means insert at the end, the only choice
            // when there are no children.
            const size_t at = Below(children.size() + 1);
            const auto place = children.begin() + static_cast<ptrdiff_t>(at);
            if (at == children.size() || Below(4) == 0) {
                JsonNode key(std::to_string(Below(12)) + std::string(Below(2) * 20, 'k'));
                // A key already present uses up the edit without effect, so that no object gets
                // the same key twice.
                if (std::any_of(children.begin(), children.end(), [&](auto& child) { return child.Key == key; }))
                    continue;
                children.insert(place, {std::move(key), Tree(depth - 1)});
            } else if (Below(3) == 0) {
                // Half of the children moved to the end are then popped, so this branch covers
                // both moves and removals.
                std::rotate(place, place + 1, children.end());  // to the end
                if (Below(2) == 0) children.pop_back();
            } else {
                place->Value = Changed(place->Value, depth - 1);
            }
        }
        JsonNode changed = tree.IsArray() ? JsonNode::Array() : JsonNode::Object();
        for (const auto& [key, value] : children) tree.IsArray() ? changed.Add(value) : changed.AddField(key, value);
        return changed;
    }

private:
    JsonNode List(size_t depth) {
        JsonNode list = JsonNode::Array();
        for (size_t count = Below(5); count > 0; count--) list.Add(Tree(depth - 1));
        return list;
    }

    std::mt19937 _random;
};

TEST(JsonDifference, LeadsFromAnyTreeToAnyOther) {
    RandomTrees trees(1);
    JsonNode tree;
    for (int i = 0; i < 20'000; i++) {
        // The argument is computed before the exchange, so Changed still sees the old tree. Each
        // round thus starts from the result of the one before.
        const JsonNode from = std::exchange(tree, trees.Changed(tree, 5));
        // Goes through text, so the difference must also survive being stored.
        const JsonNode stored = ParseJson(ToJsonText(Difference(from, tree)));
        ASSERT_EQ(ToJsonText(ApplyDifference(from, stored)), ToJsonText(tree))
            << i << ": " << ToJsonText(from) << " + " << ToJsonText(stored);
    }
}

TEST(JsonDifference, OneOfAnotherTreeIsRefusedOrApplied) {
    RandomTrees trees(2);
    int refused = 0;
    for (int i = 0; i < 20'000; i++) {
        try {
            // The two trees are unrelated. Success is fine and so is a ProtocolException; any
            // other exception fails the test.
            ApplyDifference(trees.Tree(3), trees.Tree(4));
        } catch (const ProtocolException&) {
            refused++;
        }
    }
    EXPECT_GT(refused, 1000);

    // For the two items of [1,2], these are too short, run past the end, start below 0, lack a
    // list of new items, name no existing index, or try to remove an item by its index.
    for (const char* difference : {"[]", "[1,2]", "[0,5,[]]", "[9,0,[]]", "[-1,1,[]]", "[0,1,7]", R"({"2":[1]})",
                                   R"({"-1":[1]})", R"({"":[1]})", R"({"0":[]})"}) {
        EXPECT_THROW(ApplyDifference(ParseJson("[1,2]"), ParseJson(difference)), ProtocolException) << difference;
    }
    // The object has no b, so b can be neither replaced nor removed, and an insertion needs a
    // position from 0 up to the one existing field.
    for (const char* difference : {R"({"b":[1]})", R"({"b":[]})", R"({"b":[1,5]})", R"({"b":[1,-1]})"}) {
        EXPECT_THROW(ApplyDifference(ParseJson(R"({"a":1})"), ParseJson(difference)), ProtocolException) << difference;
    }
}

TEST(JsonDifference, KeepsWhatIsShared) {
    JsonNode from = ParseJson(R"({"heroes":[{"level":1}],"gold":5})");
    JsonNode to = from;
    to.SetField("gold", JsonNode(int64_t{6}));
    const JsonNode made = ApplyDifference(from, Difference(from, to));
    EXPECT_TRUE(made.GetField("heroes").SharesWith(from.GetField("heroes")));
}

}  // namespace
}  // namespace morvik
