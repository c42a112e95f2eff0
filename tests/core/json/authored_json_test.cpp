/*
 * Checks how authored documents are merged and how their "$" short forms are written out into
 * plain JSON. Add takes a name and a text, Tree gives the combined result, and PlaceOf tells which
 * document and line a value came from. Faults surface as FormatException, in the tests here
 * already from Add.
 */
#include "core/json/authored_json.h"

#include <gtest/gtest.h>

#include "core/json/json_text.h"
#include "core/support/errors.h"

namespace morvik {
namespace {

TEST(AuthoredJson, MergesFilesAndWritesOutShortForms) {
    AuthoredJson json;
    // For n = 1, 2, 3 the formula gives 9, 39, 89 before rounding to a multiple of 5, then 10, 40,
    // 90, and the remainder by 50 makes the last one 40.
    json.Add("a", R"x({"o": {"x": 1}, "list": [0, {"$rows": 3, "$each": "=round(10 * n ^ 2 - 1, 5) % 50"}]})x");
    // In nested rows n counts the inner ones and m the outer, so the second row yields 21 and 22.
    // "$like" copies the earlier item with that id, merges objects field by field and drops what
    // is set to null. The "=n" outside any "$rows" stays text.
    json.Add("b", R"x({"o": {"y": {"$rows": 2, "$each": {"id": "r{=n}", "c": {"$rows": "=n", "$each": "=10 * m + n"}}}},
                      "list": [{"id": "p", "a": {"b": 1, "c": 2}, "d": 3},
                               {"$like": "p", "id": "q", "a": {"c": 5}, "d": null, "e": "=n"}]})x");
    EXPECT_EQ(json.Tree(), ParseJson(R"({"o": {"x": 1, "y": [{"id": "r1", "c": [11]}, {"id": "r2", "c": [21, 22]}]},
        "list": [0, 10, 40, 40, {"id": "p", "a": {"b": 1, "c": 2}, "d": 3},
                 {"id": "q", "a": {"b": 1, "c": 5}, "e": "=n"}]})"));
    EXPECT_EQ(json.PlaceOf("list[3]"), "a, line 1");
    EXPECT_EQ(json.PlaceOf("list[4].a.b"), "b, line 2");
    // The value of b was copied from "p", but its place is that of the item with "$like".
    EXPECT_EQ(json.PlaceOf("list[5].a.b"), "b, line 3");
}

TEST(AuthoredJson, NamedValuesAreWrittenOutWithTheNamesOfThePlaceWhereTheyAreUsed) {
    AuthoredJson json;
    // A used list is spliced into the list around it, so "pair" becomes two foes with levels 1 and
    // 3. Halves are kept: level 7 gives 10 * 3.5 = 35.
    json.Add("a",
             R"x({"$names": {"level": 1, "half": "=$level / 2", "foe": {"id": "{$kind}_{$level}", "hp": "=10 * $half"},
                                  "pair": [{"$use": "foe"}, {"$use": "foe", "level": "=$level + 2"}]},
                       "foes": [{"$use": "pair", "kind": "thug"},
                                {"$use": "foe", "level": 7, "kind": "rank{$level}"}],
                       "level": "$level"})x");
    EXPECT_EQ(json.Tree(), ParseJson(R"({"foes": [{"id": "thug_1", "hp": 5}, {"id": "thug_3", "hp": 15},
                                                  {"id": "rank7_7", "hp": 35}], "level": 1})"));
    EXPECT_EQ(json.PlaceOf("foes[1].hp"), "a, line 3");
    EXPECT_EQ(json.PlaceOf("foes[2].hp"), "a, line 4");
}

TEST(AuthoredJson, CalendarsFollowTheDay) {
    constexpr int64_t year = 365 * 86'400;
    // The time lies five seconds into period 50, and the list covers that period with two on
    // either side.
    AuthoredJson json(50 * year + 5);
    json.Add("a", R"({"years": {"$every": 31536000, "$each": "=n"}})");
    EXPECT_EQ(json.Tree(), ParseJson(R"({"years": [48, 49, 50, 51, 52]})"));
}

TEST(AuthoredJson, FaultsInNamedValuesTellWhereThoseAreUsed) {
    AuthoredJson json;
    try {
        json.Add("a", "{\"$names\": {\"foe\": {\"hp\": \"$health\"}},\n \"foes\": [1,\n {\"$use\": \"foe\"}]}");
        FAIL();
    } catch (const FormatException& error) {
        EXPECT_EQ(error.Message(), "a, line 3: Nothing has the name health");
    }
}

// What uses another thing may give it another value of the same name, if that is made of the first or comes after it.
TEST(AuthoredJson, NamesMayHideThoseThatSomebodyHasSeen) {
    AuthoredJson json;
    json.Add("a", R"({"$names": {"foe": {"hp": "$level"}, "strong": {"$use": "foe", "level": "$twice"},
                                 "twice": "=2 * $level", "pair": [{"$use": "foe"}, {"$use": "strong"}],
                                 "named": {"$use": "foe", "old": "$level", "level": "=$old + 5"}},
                      "foes": [{"$use": "strong", "level": 3}, {"$use": "pair", "level": 4},
                               {"$use": "named", "level": 1}]})");
    // Level 3 reaches "foe" through "strong" as 2 * 3 = 6, level 4 gives 4 and 8 through "pair",
    // and "named" turns 1 into 1 + 5 = 6.
    EXPECT_EQ(json.Tree(), ParseJson(R"({"foes": [{"hp": 6}, {"hp": 4}, {"hp": 8}, {"hp": 6}]})"));
}

TEST(AuthoredJson, RefusesWhatMakesNoSense) {
    for (const char* text :
         {R"({"x": 2})", R"({"l": [{"$like": "nobody"}]})", R"({"l": {"$rows": 2}})", R"({"l": {"$use": "nothing"}})",
          R"({"$names": {"a": "=$a"}, "l": "$a"})",
          R"({"$names": {"a": {}, "b": {"$use": "a", "n": 1}, "c": {"$use": "b"}}, "l": {"$use": "c", "n": 2}})",
          R"({"$names": {"a": {}, "b": {"$use": "a", "n": "$nn"}, "nn": 1}, "l": {"$use": "b", "n": 2}})",
          R"({"$names": {"a": {}, "b": {"$use": "a", "n": 1, "n": 2}}, "l": {"$use": "b"}})",
          R"({"l": {"$rows": 1, "$each": "=n +"}})", R"({"l": {"$rows": 1, "$each": "=1 / 0"}})"}) {
        // A new object for each text keeps the cases apart. Its "x" gives the first case a value
        // to clash with.
        AuthoredJson json;
        json.Add("a", R"({"x": 1})");
        EXPECT_THROW(json.Add("b", text), FormatException) << text;
    }
}

}  // namespace
}  // namespace morvik
