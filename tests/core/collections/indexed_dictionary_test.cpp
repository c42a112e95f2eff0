/*
 * Checks a dictionary that keeps its entries in order and answers by key as well as by position.
 * The tests cover changes that keep or move that order, the messages of refused calls and the
 * effect of changes during a loop. The last test compares it with a plain vector through thousands
 * of random steps, so that key lookup cannot drift from the entries unnoticed.
 */
#include "core/collections/indexed_dictionary.h"

#include <gmock/gmock.h>

#include <random>

#include "core/json/json_handler.h"

namespace morvik {
namespace {

using testing::ElementsAre;

// The names given here reach the error messages, as the "Copper" case below shows.
MORVIK_ENUM(Metal, Tin, Copper)

using Amounts = IndexedDictionary<std::string, int32_t>;

// Failure has to be named by the caller. An exception of an unrelated type passes through and
// fails the test.
template <class Failure, class Action>
std::string MessageOf(const Action& action) {
    try {
        action();
    } catch (const Failure& failure) {
        return failure.Message();
    }
    return "nothing failed";
}

TEST(IndexedDictionary, KeepsTheOrderOfItsEntriesThroughEveryChange) {
    Amounts amounts;
    amounts.Add("b", 1);
    amounts.Add("a", 2);
    amounts.Add("c", 3);
    amounts.SetItem("a", 20);
    amounts.SetItem("d", 4);
    EXPECT_THAT(amounts.Keys().ToList(), ElementsAre("b", "a", "c", "d"));
    EXPECT_THAT(amounts.Values().ToList(), ElementsAre(1, 20, 3, 4));

    EXPECT_TRUE(amounts.Remove("a"));
    EXPECT_FALSE(amounts.Remove("a"));
    amounts.InsertAt(0, "x", 9);
    // Inserting at Count() is allowed and appends.
    amounts.InsertAt(amounts.Count(), "y", 8);
    // The renamed entry keeps its place and value, and an unknown old key is ignored. The order is
    // then x, z, c, d, y, so position 3 is "d".
    amounts.ChangeKey("b", "z");
    amounts.ChangeKey("nobody", "n");
    amounts.RemoveAt(3);
    EXPECT_THAT(amounts.Keys().ToList(), ElementsAre("x", "z", "c", "y"));
    EXPECT_EQ(amounts.Item("z"), 1);
    EXPECT_EQ(amounts.GetIndex("c"), 2);
    EXPECT_EQ(amounts.GetIndex("b"), -1);

    // The comparison receives values, not keys: 1, 3, 8, 9 gives z, c, y, x.
    amounts.Sort([](int32_t a, int32_t b) { return a - b; });
    EXPECT_THAT(amounts.Keys().ToList(), ElementsAre("z", "c", "y", "x"));
    EXPECT_EQ(amounts.Item("x"), 9);
}

TEST(IndexedDictionary, NamesTheKeyOfEveryFailureAndChangesNothing) {
    Amounts amounts = {{"b", 1}, {"a", 2}};
    const std::string held = "Trying to insert duplicate key in ordered dictionary: ";
    EXPECT_EQ(MessageOf<KeyNotFoundException>([&] { amounts.Item("q"); }), "Missing key: q");
    EXPECT_EQ(MessageOf<ArgumentException>([&] { amounts.Add("b", 5); }), held + "b");
    EXPECT_EQ(MessageOf<ArgumentException>([&] { amounts.InsertAt(0, "b", 5); }), held + "b");
    EXPECT_EQ(MessageOf<ArgumentException>([&] { amounts.ChangeKey("b", "a"); }), held + "a");
    EXPECT_THROW(amounts.GetAt(2), OutOfRangeException);
    EXPECT_THROW(amounts.RemoveAt(-1), OutOfRangeException);
    EXPECT_THROW(amounts.InsertAt(3, "c", 5), OutOfRangeException);
    EXPECT_FALSE(amounts.ContainsKey("B"));
    EXPECT_THAT(amounts.Keys().ToList(), ElementsAre("b", "a"));
    EXPECT_EQ(amounts.Item("b"), 1);

    IndexedDictionary<Metal, int32_t> byMetal = {{Metal::Copper, 1}};
    EXPECT_EQ(MessageOf<ArgumentException>([&] { byMetal.Add(Metal::Copper, 2); }), held + "Copper");
    EXPECT_EQ(MessageOf<KeyNotFoundException>([] { IndexedDictionary<int32_t, int32_t>().Item(7); }), "Missing key: 7");
}

TEST(IndexedDictionary, ChangesEndLoopsOverPairsButNotOverValues) {
    Amounts amounts = {{"a", 1}, {"b", 2}, {"c", 3}};
    // The change comes at the last pair, yet the loop still throws when it tries to step on.
    EXPECT_THROW(
        for (const auto& pair
             : amounts) {
            if (pair.Key == "c") amounts.Add("d", 4);
        },
        InvalidOperationException);

    // The loop above has already added "d", so the values are 1, 2, 3, 4. Removing "a" while at
    // position 1 shifts the rest down, and position 2 then holds 4: the 3 is skipped.
    std::vector<int32_t> met;
    for (const int32_t amount : amounts.Values()) {
        met.push_back(amount);
        if (amount == 2) amounts.Remove("a");
    }
    EXPECT_THAT(met, ElementsAre(1, 2, 4));
}

// Long dictionaries find their keys by a hash table that follows every change.
TEST(IndexedDictionary, FindsTheSameAsAPlainListAfterManyChanges) {
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(7);
    for (const int32_t keyCount : {12, 60, 400}) {
        IndexedDictionary<std::string, int32_t> dictionary;
        std::vector<std::string> expected;
        const auto anyKey = [&] { return std::to_string(random() % static_cast<uint32_t>(keyCount)); };
        for (int32_t step = 0; step < 4000; step++) {
            const std::string key = anyKey(), other = anyKey();
            const auto found = std::find(expected.begin(), expected.end(), key);
            const auto position = static_cast<int32_t>(found - expected.begin());
            ASSERT_EQ(dictionary.GetIndex(key), found == expected.end() ? -1 : position);
            if (found == expected.end()) {
                // The position may equal the size, which appends.
                const auto at = random() % (expected.size() + 1);
                dictionary.InsertAt(static_cast<int32_t>(at), key, step);
                expected.insert(expected.begin() + static_cast<std::ptrdiff_t>(at), key);
            } else if (random() % 3 > 0) {
                dictionary.Remove(key);
                expected.erase(found);
            } else if (!dictionary.ContainsKey(other)) {
                // Only an unused key is tried, since ChangeKey refuses one that is taken.
                dictionary.ChangeKey(key, other);
                *found = other;
            }
            // Values are step numbers and therefore distinct, so the sort has no ties. The vector
            // then copies the sorted order, and later steps check that lookups agree with it.
            if (step % 1000 == 999) dictionary.Sort([](int32_t a, int32_t b) { return b - a; });
            if (step % 1000 == 999) expected = dictionary.Keys().ToList();
        }
        for (int32_t i = 0; i < dictionary.Count(); i++) ASSERT_EQ(dictionary.GetIndex(expected[size_t(i)]), i);
    }
}

}  // namespace
}  // namespace morvik
