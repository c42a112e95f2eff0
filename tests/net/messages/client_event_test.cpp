/*
 * Checks that a ClientEvent stays within 2048 by shortening its message and dropping its details,
 * and that reading it back from JSON gives the same size.
 */
#include "net/messages/client_event.h"

#include <gtest/gtest.h>

#include "core/json/json_handler.h"

namespace morvik {
namespace {

TEST(ClientEvent, StaysBelowItsLimit) {
    const std::string ten(10, 'c');
    using Details = ClientEvent::Details;
    const Details small = {{"key", "value"}};
    const Details large = {{"key", std::string(2000, 'v')}};
    struct Case {
        const char* Name;
        std::string Category;
        std::optional<std::string> Message;
        std::optional<Details> Given;
        // A message counts two per character, so 100 characters add 200. Once something is cut,
        // 2048 is expected even if the rest is smaller: 978 characters give 91 + 1956 = 2047.
        int32_t Size;
        size_t MessageLength;
        // Details are kept whole or left out: a value of 2000 characters does not fit, so "dt" is
        // missing while the message keeps its 100 characters.
        bool KeepsDetails;
    };
    // Category and type of ten units with the build "916" take 91.
    const Case cases[] = {
        {"nothing more", ten, {}, {}, 91, 0, false},
        {"all that was given", ten, std::string(100, 'm'), small, 91 + 200 + 24, 100, true},
        {"a long message", ten, std::string(1000, 'm'), {}, 2048, 978, false},
        {"long details", ten, std::string(100, 'm'), large, 2048, 100, false},
        {"a category that fills it", std::string(3000, 'c'), "message", {}, 2048, 0, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        const ClientEvent event(c.Category, ten, 5, c.Message, c.Given);
        EXPECT_EQ(event.Size(), c.Size);
        const JsonNode json = JsonHandler::Write(event);
        EXPECT_EQ(json.GetField("msg").Str().size(), c.MessageLength);
        EXPECT_EQ(json.FindField("dt") != nullptr, c.KeepsDetails);
    }
}

TEST(ClientEvent, KnowsItsSizeAfterReading) {
    const ClientEvent event("category", "type", 5, "message", ClientEvent::Details{{"key", "value"}});
    EXPECT_EQ(JsonHandler::Read<ClientEvent>(JsonHandler::Write(event)).Size(), event.Size());
}

}  // namespace
}  // namespace morvik
