/*
 * Runs sample player names through FindNameError and compares the error word; an empty word stands
 * for an accepted name.
 */
#include "server/social/names.h"

#include <gtest/gtest.h>

namespace morvik {
namespace {

TEST(NamesTest, OnlyNamesThatOthersMaySeeAreAccepted) {
    const std::pair<const char*, const char*> cases[] = {
        {"Jo Bloggs", ""},
        {"Badminton", ""},
        {"Командир", ""},
        {"さくら", ""},
        {"Agent 007", ""},
        {" Jo ", "too_short"},
        {"[#ff0000]Jo[#]", "too_short"},
        {"A name that is far too long", "too_long"},
        {"?!...", "invalid"},
        {"Two\nlines", "invalid"},
        {"ㅤㅤㅤㅤ", "invalid"},
        {"สมชาย", "invalid"},  // no font has it
        {"The Admin", "reserved"},
        {"a.d.m.1.n", "reserved"},
        {"Moderator42", "reserved"},
        {"Big 1diot", "offensive"},
    };
    // A missing error becomes an empty string here, so accepted and refused names share one
    // comparison. The name is printed on failure.
    for (const auto& [name, error] : cases) EXPECT_EQ(FindNameError(name).value_or(""), error) << name;
}

}  // namespace
}  // namespace morvik
