/*
 * Checks a builder that makes a tree from the leaves up: values are added first, then an End call
 * with a count gathers the latest ones into an array or object. One test keeps parts of a finished
 * tree after the tree is gone and changes copies of them from several threads; the other destroys
 * a builder that still holds ungathered values.
 */
#include "core/json/json_builder.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

#include "core/json/json_text.h"

namespace morvik {
namespace {

// [{"name": ..., "items": [n, ...]}, ...] with texts and lists of every size.
JsonNode Build(int count) {
    JsonBuilder builder(1000);
    for (int i = 0; i < count; i++) {
        builder.AddText("name");
        builder.AddText(std::string(static_cast<size_t>(i), 'x'));
        builder.AddText("items");
        for (int item = 0; item < i; item++) builder.Add(int64_t{item});
        // Folds the last i values into one, which leaves exactly two key and value pairs for
        // EndObject(2).
        builder.EndArray(static_cast<size_t>(i));
        builder.EndObject(2);
    }
    builder.EndArray(static_cast<size_t>(count));
    return builder.Take();
}

TEST(JsonBuilder, PartsOutliveTheTreeAndChangeAlone) {
    std::vector<JsonNode> parts;
    {
        const JsonNode tree = Build(700);
        ASSERT_EQ(tree.Count(), 700u);
        for (size_t i = 0; i < 700; i += 7) parts.push_back(tree.Items()[i]);
    }
    std::vector<std::thread> threads;
    for (size_t first = 0; first < 4; first++) {
        threads.emplace_back([copies = parts, first]() mutable {
            // Threads 0 and 2 both take parts 2, 4, 6 and so on, so two threads change and release
            // the same shared part at once, each through its own copied vector. Part i was item 7
            // * i of the tree.
            for (size_t i = first; i < copies.size(); i += 2) {
                JsonNode& part = copies[i];
                EXPECT_EQ(part.GetField("name").Str(), std::string(i * 7, 'x'));
                EXPECT_EQ(part.GetField("items").Count(), i * 7);
                part.AddField("new", JsonNode(std::string(40, 'y')));
                part = JsonNode();
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    // The threads added fields to their copies only, so item 7 must still read as it was built.
    EXPECT_EQ(ToJsonText(parts[1]), R"({"name":"xxxxxxx","items":[0,1,2,3,4,5,6]})");
}

TEST(JsonBuilder, DropsWhatWasNeverFinished) {
    JsonBuilder builder(0);
    builder.AddText(std::string(100, 'x'));
    builder.Add(int64_t{1});
    builder.EndArray(2);
    builder.AddText("left over");
}

}  // namespace
}  // namespace morvik
