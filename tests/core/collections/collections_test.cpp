/*
 * Pins down how the small collection types and list helpers behave: the order after a change, what
 * a full or empty container does, and which exception refuses a bad call. Several tests drive one
 * object through a chain of calls, so a later expectation rests on the state left by the earlier
 * ones. The queue and the swappable dictionary also pass through JsonHandler, because their layout
 * shows in the saved form.
 */
#include <gmock/gmock.h>

#include "core/collections/bounded_queue.h"
#include "core/collections/cyclic_list.h"
#include "core/collections/hot_swappable_dictionary.h"
#include "core/collections/list_utils.h"
#include "core/collections/ordered_set.h"
#include "core/json/json_handler.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

TEST(OrderedSet, HoldsEachElementOnceInItsFirstPlace) {
    OrderedSet<std::string> ids = {"b", "a", "b", "c"};
    EXPECT_THAT(ids.Items(), ElementsAre("b", "a", "c"));
    // Removing and adding again moves "b" from the front to the end, while the repeated "b" in the
    // initializer changed nothing.
    EXPECT_TRUE(ids.Remove("b"));
    EXPECT_TRUE(ids.Add("b"));
    EXPECT_THAT(ids.Items(), ElementsAre("a", "c", "b"));
    // Equality ignores order: the set holds a, c, b at this point.
    EXPECT_EQ(ids, (OrderedSet<std::string>{"b", "c", "a"}));
    // The loop notices the change when it steps on. The argument is a copy because id refers to
    // the element being removed.
    EXPECT_THROW(for (const std::string& id : ids) ids.Remove(std::string(id)), InvalidOperationException);
}

// The positions are part of the saved state and of its hash.
TEST(BoundedQueue, LeavesThePositionsThatTheServerComputes) {
    const auto expectStored = [](const BoundedQueue<std::string>& queue, std::vector<std::string> stored,
                                 int32_t oldestIndex, std::vector<std::string> visible) {
        EXPECT_EQ(queue.StoredItems(), stored);
        EXPECT_EQ(queue.OldestIndex(), oldestIndex);
        EXPECT_EQ(queue.VisibleItems(), visible);
    };
    BoundedQueue<std::string> queue;
    queue.UpdateLimit(3);
    for (const char* item : {"a", "b", "c", "d"}) queue.Add(item);
    // With three slots taken, "d" overwrites "a" in slot 0 and the oldest position moves on to 1.
    // Reading starts there and wraps round to slot 0.
    expectStored(queue, {"d", "b", "c"}, 1, {"b", "c", "d"});

    BoundedQueue<std::string> lowered = queue;
    lowered.UpdateLimit(2);
    // Lowering the limit only narrows the view to the two oldest items. "d" stays stored and
    // becomes visible with the next Add, when "b" and "c" are gone.
    EXPECT_THAT(lowered.VisibleItems(), ElementsAre("b", "c"));
    lowered.Add("e");
    expectStored(lowered, {"e", "d"}, 1, {"d", "e"});

    queue.Remove("b");
    queue.Remove("nobody");
    // Taking "b" out of slot 1 lets "c" slide into it, so index 1 still marks the oldest. The
    // unknown name changes nothing.
    expectStored(queue, {"d", "c"}, 1, {"c", "d"});
    queue.Add("e");
    expectStored(queue, {"c", "d", "e"}, 0, {"c", "d", "e"});
}

TEST(BoundedQueue, SurvivesTheLossOfAnOldestItemAtTheEndOfItsStorage) {
    BoundedQueue<std::string> queue;
    queue.UpdateLimit(3);
    for (const char* item : {"a", "b", "c", "d", "e"}) queue.Add(item);
    // Storage is d, e, c with the oldest at 2. Losing "c" leaves two items and an index one past
    // the end, which reading has to take as slot 0.
    queue.Remove("c");
    EXPECT_EQ(queue.OldestIndex(), 2);  // the server leaves it there too

    auto loaded = JsonHandler::Read<BoundedQueue<std::string>>(JsonHandler::Write(queue));
    EXPECT_EQ(JsonHandler::Hash(loaded), JsonHandler::Hash(queue));
    loaded.UpdateLimit(2);
    EXPECT_THAT(loaded.VisibleItems(), ElementsAre("d", "e"));
    loaded.Add("f");
    EXPECT_THAT(loaded.VisibleItems(), ElementsAre("e", "f"));
}

TEST(CyclicList, RefusesOrDropsWhenItIsFull) {
    CyclicList<int32_t> refusing(5);
    CyclicList<int32_t> cleaning(5, true);
    // Asking for 5 gives room for 8, so the ninth item is the first that does not fit: one list
    // throws, the other drops 1.
    EXPECT_EQ(refusing.Capacity(), 8);
    for (int32_t i = 1; i <= 8; i++) refusing.AddLast(i);
    for (int32_t i = 1; i <= 9; i++) cleaning.AddLast(i);
    EXPECT_TRUE(refusing.Full());
    EXPECT_THROW(refusing.AddLast(9), InvalidOperationException);
    EXPECT_EQ(refusing.Last(), 8);
    EXPECT_EQ(cleaning.First(), 2);
    refusing.RemoveLast();
    EXPECT_EQ(refusing.First(), 1);
    EXPECT_EQ(refusing.Last(), 7);
    // Seven items remain, so the last valid index is 6 although the storage has an eighth slot.
    EXPECT_THROW(refusing[7], OutOfRangeException);
}

TEST(CyclicList, CopiesAndPrintsAcrossTheEndOfItsStorage) {
    CyclicList<std::string> list(2, true);
    EXPECT_EQ(list.ToString(), "CyclicList(0..-1)[]");
    for (const char* item : {"a", "b", "c"}) list.AddLast(item);
    // The range counts on past the capacity and includes both ends: "c", the third item added,
    // shows as 2 though the list holds two. An empty list therefore shows 0..-1.
    EXPECT_EQ(list.ToString(), "CyclicList(1..2)[b, c]");
    std::vector<std::string> copy(2);
    list.CopyToArray(copy, 0, 2);
    EXPECT_THAT(copy, ElementsAre("b", "c"));
    EXPECT_THROW(list.CopyToArray(copy, 0, 3), InvalidOperationException);
    // A refused removal takes nothing away, so the two items can still be removed after it.
    EXPECT_THROW(list.RemoveFromBeginning(3), InvalidOperationException);
    list.RemoveFromBeginning(2);
    EXPECT_THROW(list.RemoveFirst(), InvalidOperationException);
}

TEST(HotSwappableDictionary, TravelsAsTwoArrays) {
    using Table = HotSwappableDictionary<std::string, int32_t>;
    const auto document = [](std::initializer_list<const char*> keys, std::initializer_list<int32_t> values) {
        JsonNode node;
        JsonNode keyArray = JsonNode::Array(), valueArray = JsonNode::Array();
        for (const char* key : keys) keyArray.Add(JsonNode(key));
        for (const int32_t value : values) valueArray.Add(JsonNode(value));
        node.AddField("keys", keyArray);
        node.AddField("values", valueArray);
        return node;
    };
    // A repeated key keeps its first place but takes the last value, so "a" holds 3 and is written
    // before "b".
    Table table = JsonHandler::Read<Table>(document({"a", "b", "a"}, {1, 2, 3}));
    EXPECT_EQ(table.Item("a"), 3);
    table.SetItem("c", 4);
    EXPECT_EQ(JsonHandler::Write(table), document({"a", "b", "c"}, {3, 2, 4}));
    EXPECT_ANY_THROW(JsonHandler::Read<Table>(document({"a", "b"}, {1})));
}

TEST(ListUtils, ExtractsInOrderUpToALimit) {
    const auto even = [](int32_t number) { return number % 2 == 0; };
    std::vector<int32_t> numbers = {1, 2, 3, 4, 5, 6};
    EXPECT_THAT(ListUtils::Extract(numbers, even, 2), ElementsAre(2, 4));
    EXPECT_THAT(numbers, ElementsAre(1, 3, 5, 6));
    EXPECT_EQ(ListUtils::ExtractFirst(numbers, even), 6);
    // Without a match the result is 0, which a caller cannot tell from a 0 that was found.
    EXPECT_EQ(ListUtils::ExtractFirst(numbers, even), 0);
    EXPECT_THAT(numbers, ElementsAre(1, 3, 5));
}

TEST(ListUtils, PrintsForLogs) {
    using Texts = std::vector<std::string>;
    EXPECT_EQ(ListUtils::Print(Texts{}), "[]");
    EXPECT_EQ(ListUtils::Print(Texts{"a", "b"}), "[a,b]");
    EXPECT_EQ(ListUtils::Print(Texts{"", "b"}), "[b]");
    EXPECT_EQ(ListUtils::Print(IndexedDictionary<std::string, int32_t>{{"a", 1}, {"b", 2}}), "[[a, 1],[b, 2]]");
}

TEST(ListUtils, TakePassesOverTheItemBehindTheLast) {
    const std::vector<std::string> list = {"a", "b", "c", "d"};
    Enumeration<std::string> running(list);
    // Both calls share one position. The first Take moves on to "c" before it stops, so the next
    // begins at "d".
    EXPECT_THAT(ListUtils::Take(running, 2), ElementsAre("a", "b"));
    EXPECT_THAT(ListUtils::Take(running, 2), ElementsAre("d"));
    EXPECT_THAT(ListUtils::Take(running, 2), IsEmpty());
}

TEST(ListUtils, TurnsWeightsIntoPercentages) {
    const auto percentages = [](std::vector<int32_t> weights) { return ListUtils::WeightsToPercentages(weights); };
    EXPECT_THAT(percentages({1, 3}), ElementsAre(25, 75));
    // A sum of 0 gives zeros instead of a division by zero.
    EXPECT_THAT(percentages({0, 0}), ElementsAre(0, 0));
    EXPECT_THAT(percentages({1, 2}), ElementsAre(FloatNear(33.33f, 0.01f), FloatNear(66.67f, 0.01f)));
    // The sum, 4,000,000,000, is beyond int32_t and has to raise an error rather than wrap around.
    EXPECT_ANY_THROW(percentages({2'000'000'000, 2'000'000'000}));
}

TEST(ListExtension, IsAStackWithItsTopAtTheEnd) {
    std::vector<std::string> stack = {"x", "y"};
    EXPECT_EQ(ListExtension::Pop(stack), "y");
    EXPECT_EQ(ListExtension::Peek(stack), "x");
    ListExtension::Pop(stack);
    EXPECT_THROW(ListExtension::Pop(stack), InvalidOperationException);
    EXPECT_THAT(ListHelper::SubListCopy(std::vector<int32_t>{1, 2, 3}, 1, 2), ElementsAre(2, 3));
    // The arguments are start and count: two items from index 2 would reach past the end.
    EXPECT_THROW(ListHelper::SubListCopy(std::vector<int32_t>{1, 2, 3}, 2, 2), ArgumentException);
}

}  // namespace
}  // namespace morvik
