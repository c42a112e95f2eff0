/*
 * Checks the binary Eva1 and Eva3 encodings of JSON in both directions, byte by byte for small
 * documents and by round trip for large and random ones. Eva1 documents stand alone, so its tests
 * use a new encoder and decoder each time. Eva3 replaces repeated keys and texts by indexes into
 * tables, and its keys stay known between documents. An encoder and decoder pair therefore has to
 * see the same documents in the same order. Helpers at the top build documents and turn failures
 * into short texts that can be compared.
 */
#include <gtest/gtest.h>

#include <random>
#include <string>
#include <vector>

#include "core/json/eva/eva3.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"

namespace morvik {
namespace {

using Bytes = std::vector<uint8_t>;

// The size of the buffer is the limit for the document, and the result is cut to the count the
// encoder returns. The encoder is taken by reference so that a kept JsonToEva3 carries its tables
// from call to call.
template <class Encoder>
Bytes Encode(Encoder&& encoder, const JsonNode& json, size_t size = 1 << 20) {
    Bytes bytes(size);
    bytes.resize(encoder.Encode(bytes, json));
    return bytes;
}

// The encodings write the outermost object without a type tag, so a single value has to be wrapped
// in a field to be tested.
JsonNode Holding(JsonNode value) {
    JsonNode json;
    json.AddField("a", std::move(value));
    return json;
}

// The text goes in as bare bytes; a caller has to put tag and length in front itself.
Bytes Concat(Bytes bytes, const std::string& text, const Bytes& more = {}) {
    bytes.insert(bytes.end(), text.begin(), text.end());
    bytes.insert(bytes.end(), more.begin(), more.end());
    return bytes;
}

// The message of the error, and behind it "input" when the data ended too early.
template <class Action>
std::string ErrorOf(const Action& action) {
    std::string message;
    try {
        action();
        return "no error";
    } catch (const ProtocolException& error) {
        message = error.Message();
        // The cause is only held as an exception pointer, so it has to be thrown again to learn
        // its type.
        if (!error.Inner()) return message;
        try {
            std::rethrow_exception(error.Inner());
        } catch (const InputOutputException&) {
            return message + " | input";
        } catch (...) {
            return message;
        }
    } catch (const InputOutputException&) {
        // Data that ends between values, where a key should follow, arrives here without a
        // wrapping ProtocolException.
        return "input";
    }
}

struct Form {
    const char* Name;
    JsonNode Value;
    Bytes Expected;  // of the value with its tag
};

TEST(Eva1, WritesEachValueInItsSmallestForm) {
    const std::string longText(255, 'x');
    // Numbers are stored with the lowest byte first: 128 no longer fits a signed byte and becomes
    // 128, 0 behind tag 4. The float is widened to eight bytes, keeping its own rounding. Texts of
    // up to 254 bytes have a one-byte length, and 255 needs the two-byte form 255, 0.
    const Form forms[] = {
        {"null", JsonNode(), {0}},
        {"false", JsonNode(false), {1}},
        {"true", JsonNode(true), {2}},
        {"-1", JsonNode(-1), {3, 255}},
        {"127", JsonNode(127), {3, 127}},
        {"-128", JsonNode(-128), {3, 128}},
        {"128", JsonNode(128), {4, 128, 0}},
        {"-129", JsonNode(-129), {4, 127, 255}},
        {"32768", JsonNode(32768), {5, 0, 128, 0, 0}},
        {"2^31", JsonNode(int64_t{1} << 31), {6, 0, 0, 0, 128, 0, 0, 0, 0}},
        {"0.1 as a float", JsonNode(0.1f), {7, 0, 0, 0, 160, 153, 153, 185, 63}},
        {"254 bytes", JsonNode(longText.substr(1)), Concat({8, 254}, longText.substr(1))},
        {"255 bytes", JsonNode(longText), Concat({9, 255, 0}, longText)},
        {"empty array", JsonNode::Array(), {10, 255}},
        {"nested", ParseJson(R"([true,"x",{"b":null}])"), {10, 2, 8, 1, 'x', 11, 1, 'b', 0, 255, 255}},
    };
    for (const Form& form : forms) {
        SCOPED_TRACE(form.Name);
        const Bytes bytes = Encode(JsonToEva1(), Holding(form.Value));
        // The key is written as length 1 and "a", and the final 255 closes the outermost object.
        EXPECT_EQ(bytes, Concat({1, 'a'}, "", Concat(form.Expected, "", {255})));
        EXPECT_EQ(Eva1ToJson().Decode(bytes), Holding(form.Value));
    }
}

TEST(Eva1, RefusesWhatDoesNotFit) {
    const JsonNode json = Holding(JsonNode("12345"));  // 2 + 2 + 5 + 1 bytes
    EXPECT_EQ(Encode(JsonToEva1(), json, 10).size(), 10u);
    const auto error = [](const JsonNode& tree, size_t size) {
        return ErrorOf([&] { Encode(JsonToEva1(), tree, size); });
    };
    EXPECT_EQ(error(json, 9), "Data exceeds max frame size (9 bytes)");
    // A two-byte length reaches 65,535, so this text is one byte too long.
    EXPECT_EQ(error(Holding(JsonNode(std::string(65536, 'x'))), 1 << 20), "Encoded string is too long (65536) bytes");

    JsonNode keys;
    // A key of 127 bytes is the longest accepted; one more byte is refused.
    keys.AddField(std::string(127, 'k'), JsonNode(1));
    EXPECT_EQ(Eva1ToJson().Decode(Encode(JsonToEva1(), keys)), keys);
    keys.AddField(std::string(128, 'k'), JsonNode(1));
    EXPECT_EQ(error(keys, 1 << 20), "Too long key (128 bytes)");
}

struct Malformed {
    Bytes Document;
    const char* Error;
};

TEST(Eva1, NamesWhatIsMalformed) {
    // The wrapped message names the innermost key or index, as with "b" inside "a". A lone 0xC3
    // would need a second byte to be valid UTF-8, and a 0 behind the closing 255 is surplus.
    const Malformed cases[] = {
        {{}, "input"},
        {{200}, "Unknown field type 0xC8"},
        {{1, 'a', 12, 255}, "Unknown type 0x0C"},
        {{1, 'a', 4, 1}, "Unexpected exception reading value for key a | input"},
        {{1, 'a', 10, 0, 8, 9, 'x'}, "Unexpected exception reading value at index 1 | input"},
        {{1, 'a', 11, 1, 'b', 8, 200, 'x'}, "Unexpected exception reading value for key b | input"},
        {{1, 'a', 8, 1, 0xC3, 255}, "Text that is not UTF-8"},
        {{1, 'a', 0, 1, 'b', 0, 1, 'a', 0, 255}, "Repeated key a"},
        {{1, 'a', 0, 255, 0}, "Unexpected data behind the end of the document"},
    };
    for (const Malformed& malformed : cases) {
        EXPECT_EQ(ErrorOf([&] { Eva1ToJson().Decode(malformed.Document); }), malformed.Error);
    }
}

TEST(Eva1, FindsARepeatedKeyAmongMany) {
    JsonNode json;
    for (int i = 0; i < 3000; i++) json.AddField("hero_of_the_north_" + std::to_string(i), JsonNode(i));
    EXPECT_EQ(Eva1ToJson().Decode(Encode(JsonToEva1(), json)), json);
    // AddField accepts the second field of the same name, so the refusal has to come later.
    json.AddField("hero_of_the_north_1234", JsonNode(1));
    EXPECT_EQ(ErrorOf([&] { Eva1ToJson().Decode(Encode(JsonToEva1(), json)); }), "Repeated key hero_of_the_north_1234");
}

TEST(Eva1, LimitsTheDepth) {
    // Byte 10 opens an array, and nothing here closes one. At depth 200 the data runs out first,
    // while at 390,000 the depth limit stops the decoder before that.
    const auto nested = [](size_t depth) {
        Bytes bytes = {1, 'a'};
        bytes.resize(2 + depth, 10);
        return bytes;
    };
    EXPECT_EQ(ErrorOf([&] { Eva1ToJson().Decode(nested(200)); }),
              "Unexpected exception reading value at index 0 | input");
    EXPECT_EQ(ErrorOf([&] { Eva1ToJson().Decode(nested(390'000)); }), "Too many nested arrays and objects");
}

TEST(Eva3, ReadsKnownKeysAndTexts) {
    Eva3ToJson decoder;
    // A new key starts with twice its length, a known one with twice its index plus 1. Tag 12
    // refers to a text by a two-byte index, here "hi" at 0. Byte 15 ends the array and 0 the
    // object.
    const Bytes first = {
        2 << 1, 'i', 'd', 8,  2, 'h', 'i',              // "id": "hi", both new
        1 << 1, 't', 10,  12, 0, 0,   8,   1, 'x', 15,  // "t": ["hi", "x"]
        0,
    };
    EXPECT_EQ(decoder.Decode(first), ParseJson(R"({"id":"hi","t":["hi","x"]})"));

    // Keys stay known, texts do not.
    EXPECT_EQ(decoder.Decode(Bytes{1, 3, 5, 1 << 1 | 1, 2, 0}), ParseJson(R"({"id":5,"t":true})"));
    EXPECT_EQ(ErrorOf([&] { decoder.Decode(Bytes{1, 12, 0, 0, 0}); }), "No string for index 0");
}

TEST(Eva3, NamesWhatIsMalformed) {
    // Unlike in Eva1, 255 closes nothing here and counts as an unknown type. Tag 12 with a single
    // byte behind it lacks half of its index.
    const Malformed cases[] = {
        {{1, 0, 0}, "No key for index 0"},
        {{255, 240, 0}, "No key for index 2047"},
        {{1 << 1, 'a', 255}, "Unknown type 0xFF"},
        {{1 << 1, 'a', 10, 255}, "Unknown type 0xFF"},
        {{1 << 1, 'a', 12, 1}, "Unexpected exception reading value for key a | input"},
        {{1 << 1, 'a', 0}, "input"},
    };
    for (const Malformed& malformed : cases) {
        EXPECT_EQ(ErrorOf([&] { Eva3ToJson().Decode(malformed.Document); }), malformed.Error);
    }
}

// Both ends empty their full tables at the same key or text.
TEST(Eva3, StaysInStepWhenTheTablesAreFull) {
    JsonToEva3 encoder;
    Eva3ToJson decoder;
    for (int round = 0; round < 3; round++) {
        JsonNode json, texts;
        // Neighbouring rounds share 800 of their 1,500 keys, so known and new keys mix, and 2,500
        // different ones occur in total.
        for (int i = 0; i < 1500; i++) json.AddField("k" + std::to_string((round * 700 + i) % 2500), JsonNode(i));
        // A two-byte index can name 65,536 texts, so 66,000 different ones cannot be known at
        // once. The last 4,000 repeat the first.
        for (int i = 0; i < 70'000; i++) texts.Add(JsonNode("t" + std::to_string(i % 66'000)));
        json.AddField("texts", std::move(texts));
        ASSERT_EQ(decoder.Decode(Encode(encoder, json)), json);
    }
}

JsonNode RandomTree(std::mt19937& random, int depth) {
    const auto below = [&](uint32_t limit) { return random() % limit; };
    // About one text in fifteen may be up to 399 bytes long, which also reaches the two-byte
    // length. A text repeats one letter, so short ones recur often.
    const auto text = [&] { return std::string(below(300) < 20 ? below(400) : below(20), 'a' + below(26)); };
    // Below depth 1 only the first six cases remain, which hold no children, so the recursion
    // ends.
    switch (below(depth > 0 ? 9 : 6)) {
        case 0: return JsonNode();
        case 1: return JsonNode(below(2) == 0);
        case 2: return JsonNode(static_cast<float>(random()) / 7);
        case 3: return JsonNode(text());
        // The random shift spreads the numbers over all sizes, and shifting a signed value keeps
        // negative ones negative.
        case 4: return JsonNode(static_cast<int64_t>(uint64_t{random()} << 32 | random()) >> below(64));
        case 5: return JsonNode("grün \xF0\x9F\x90\x89" + text());
        case 6: {
            JsonNode array = JsonNode::Array();
            for (uint32_t i = below(12); i > 0; i--) array.Add(RandomTree(random, depth - 1));
            return array;
        }
        default: {
            JsonNode object = JsonNode::Object();
            for (uint32_t i = below(90); i > 0; i--) {
                // SetField is used because the random keys often coincide, and a repeated key
                // would be refused when read.
                object.SetField(std::string(1 + below(40), 'a' + below(26)), RandomTree(random, depth - 2));
            }
            return object;
        }
    }
}

TEST(Eva, RandomTreesSurviveAndCutOnesAreInputErrors) {
    std::mt19937 random(7);
    JsonToEva3 encoder;
    Eva3ToJson decoder;
    for (int i = 0; i < 300; i++) {
        const JsonNode json = Holding(RandomTree(random, 5));
        ASSERT_EQ(decoder.Decode(Encode(encoder, json)), json);
        Bytes bytes = Encode(JsonToEva1(), json);
        ASSERT_EQ(Eva1ToJson().Decode(bytes), json);
        // The new length is at least one byte short, so the closing 255 is always lost. The cut
        // may fall inside a value or between two, hence the check of the ending only.
        bytes.resize(random() % bytes.size());
        EXPECT_TRUE(ErrorOf([&] { Eva1ToJson().Decode(bytes); }).ends_with("input"));
    }
}

}  // namespace
}  // namespace morvik
