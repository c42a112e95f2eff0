/*
 * Checks that the switches of a command line end up in the fields of Options, and that a wrong one
 * throws an ArgumentException that quotes it. The second test goes through a table of command
 * lines, each with the exact message it has to give.
 */
#include "app/options.h"

#include <gtest/gtest.h>

#include "core/support/errors.h"

namespace morvik {
namespace {

// Puts a program name in front, as main() gets it, so that the first switch stands at index 1.
Options Parse(std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "morvik");
    return Options::Parse(static_cast<int>(arguments.size()), arguments.data());
}

TEST(Options, ReadTheCommandLine) {
    const Options options =
        Parse({"--off-screen", "--size", "720x1280", "--tap", "10.5,20@3", "--tap", "1,2@9", "--frames", "60"});
    EXPECT_TRUE(options.OffScreen);
    EXPECT_EQ(options.Width, 720);
    EXPECT_EQ(options.Height, 1280);
    EXPECT_EQ(options.Frames, 60);
    // A repeated --tap adds a tap and does not replace the one before. Asserted, since the first
    // is read next.
    ASSERT_EQ(options.Taps.size(), 2u);
    EXPECT_EQ(options.Taps[0].X, 10.5f);
    EXPECT_EQ(options.Taps[0].Frame, 3);
}

TEST(Options, SayWhatIsWrong) {
    // "6O" ends in the letter O, so a number with something after it has to be refused whole and
    // not read as 6. The width 99999999999 is more than 32 bits hold.
    const std::vector<std::pair<std::vector<const char*>, std::string>> cases = {
        {{"--offscreen"}, "Unknown switch --offscreen"},
        {{"--frames"}, "--frames needs N"},
        {{"--frames", "6O"}, "\"6O\" is no number"},
        {{"--frames", "-5"}, "\"-5\" is no number of frames"},
        {{"--size", "99999999999x1"}, "\"99999999999x1\" is no size, such as 1080x1920"},
        {{"--size", "0x1920"}, "\"0x1920\" is no size, such as 1080x1920"},
        {{"--language", "french"}, "\"french\" is no language, such as Japanese"},
        {{"--tap", "1,2@3s"}, "\"1,2@3s\" is no tap, such as 540,960@30"},
    };
    for (const auto& [arguments, message] : cases) {
        try {
            Parse(arguments);
            // Reached only when Parse() has thrown nothing; it names the case by the message that
            // did not come.
            ADD_FAILURE() << message;
        } catch (const ArgumentException& error) {
            EXPECT_EQ(error.what(), message);
        }
    }
}

}  // namespace
}  // namespace morvik
