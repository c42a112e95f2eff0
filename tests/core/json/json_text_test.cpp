/*
 * Checks ParseJson and ToJsonText against each other: compact text must come back unchanged, and
 * finite floats must keep their bits. The tree between them has to keep integers and floats apart,
 * since 2 and 2.0 are different kinds. The remaining tests fix the layout of the pretty form and
 * the message, line and column of each error.
 */
#include "core/json/json_text.h"

#include <gtest/gtest.h>

#include <bit>
#include <limits>

#include "core/support/errors.h"

namespace morvik {
namespace {

TEST(JsonText, GivesBackWhatItWrote) {
    for (const char* text : {
             "null",
             "true",
             "[]",
             "{}",
             "-9223372036854775808",
             "9223372036854775807",
             "\"\"",
             "[1.0,-0.0,1e-45]",
             R"(["a \"text\"\\\n\u0001",{"é😀":[[],{}]}])",
             R"({"a":1,"a":2})",
         }) {
        EXPECT_EQ(ToJsonText(ParseJson(text)), text);
    }
    // The length is given because the text ends in a zero byte: 2 bytes for é, 4 for the emoji and
    // 1 for the zero.
    EXPECT_EQ(ParseJson(R"("\u00e9\ud83d\ude00\u0000")").Str(), std::string_view("é😀\0", 7));
    EXPECT_EQ(ParseJson(" 2 ").Kind(), JsonKind::Integer);
    EXPECT_EQ(ParseJson("2.0").Kind(), JsonKind::Number);
}

TEST(JsonText, KeepsEveryBitOfAFloat) {
    uint32_t bits = 1;
    for (int i = 0; i < 20000; i++) {
        // Wraps around at 32 bits and so scatters over bit patterns of all sizes, the same ones in
        // each run.
        bits = bits * 1664525 + 1013904223;
        const auto value = std::bit_cast<float>(bits);
        // Infinity and NaN give NaN here, which is not equal to 0. They are skipped because JSON
        // has no number for them.
        if (value - value != 0) continue;
        const JsonNode read = ParseJson(ToJsonText(JsonNode(value)));
        ASSERT_EQ(read.Kind(), JsonKind::Number) << value;
        ASSERT_EQ(std::bit_cast<uint32_t>(read.Number()), bits) << value;
    }
    // A number too small for a float becomes 0, whereas one that is too large, like 1e39, is an
    // error.
    EXPECT_EQ(ParseJson("1e-60").Number(), 0.0f);
    EXPECT_EQ(ToJsonText(JsonNode(std::numeric_limits<float>::quiet_NaN())), "null");
}

TEST(JsonText, PrettyFormIsMadeForPeople) {
    EXPECT_EQ(ToJsonText(ParseJson(R"({"name":"A","ids":[1,2],"heroes":[{"id":"x","empty":[]}]})"), JsonStyle::Pretty),
              R"({
    "name": "A",
    "ids": [1, 2],
    "heroes": [
        {
            "id": "x",
            "empty": []
        }
    ]
}
)");
}

TEST(JsonText, TellsWhereItIsWrong) {
    const std::string deep(300, '[');
    // An overlong UTF-8 form of the slash, which a strict decoder must refuse.
    const std::string overlong = "[\n \"\xC0\xAF\"]";
    struct Case {
        std::string Text;
        std::string Error;
    };
    for (const auto& [text, error] : {
             Case{"", "line 1, column 1: The document is empty."},
             Case{"{\n  \"a\": 1,\n  \"b\" 2\n}", "line 3, column 7: Missing a colon after a name of object member."},
             Case{"[1, 2", "line 1, column 6: Missing a comma or ']' after an array element."},
             Case{"[1] 2", "line 1, column 5: The document root must not be followed by other values."},
             Case{"[9223372036854775808]", "line 1, column 2: Number out of range"},
             Case{"[1e39]", "line 1, column 2: Number out of range"},
             Case{deep, "line 1, column 258: Nested too deeply"},
             Case{overlong, "line 2, column 3: Invalid encoding in string."},
             Case{std::string("[1]\0[", 5), "line 1, column 4: A character with the code 0"},
         }) {
        try {
            ParseJson(text);
            ADD_FAILURE() << text;
        } catch (const FormatException& exception) {
            EXPECT_EQ(exception.Message(), error) << text;
        }
    }
}

}  // namespace
}  // namespace morvik
