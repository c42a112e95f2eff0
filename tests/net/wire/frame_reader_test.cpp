/*
 * Plays the socket for a FrameReader: Feed writes bytes into the reader's own room and reports
 * their number, and Frame builds what a sender would. The tests check that a line and the frames
 * after it come out the same however they are cut, and that oversized frames and lines throw.
 */
#include "net/wire/frame_reader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "core/support/errors.h"

namespace morvik {
namespace {

void Feed(FrameReader& reader, std::string_view bytes) {
    const std::span<uint8_t> room = reader.Room();
    ASSERT_GE(room.size(), bytes.size());
    std::copy(bytes.begin(), bytes.end(), room.begin());
    reader.Received(bytes.size());
}

// Puts the size in front as four bytes in the machine's own order; on a little-endian one "one"
// becomes 03 00 00 00 and the three letters.
std::string Frame(const std::string& payload) {
    const auto size = static_cast<uint32_t>(payload.size());
    return std::string(reinterpret_cast<const char*>(&size), sizeof size) + payload;
}

std::string Text(std::span<const uint8_t> frame) { return {frame.begin(), frame.end()}; }

TEST(FrameReader, CutsTheSameFramesHoweverTheBytesArrive) {
    const std::string stream = "ok\r\n" + Frame("one") + Frame("") + Frame(std::string(20, 'x'));
    // The largest frame takes 4 + 20 = 24 bytes. Small pieces cut through sizes and payloads,
    // while a piece of 24 brings the line, two whole frames and the start of the third at once.
    for (size_t piece = 1; piece <= 24; piece++) {
        FrameReader reader(20);
        std::vector<std::string> received;
        for (size_t at = 0; at < stream.size(); at += piece) {
            Feed(reader, std::string_view(stream).substr(at, piece));
            // The line must be taken first. Once it is complete, the same pass goes on to the
            // frames that came with it.
            if (received.empty()) {
                const auto line = reader.NextLine();
                if (!line) continue;
                received.push_back(*line);
            }
            while (const auto frame = reader.NextFrame()) received.push_back(Text(*frame));
        }
        EXPECT_EQ(received, (std::vector<std::string>{"ok", "one", "", std::string(20, 'x')})) << piece;
    }
}

TEST(FrameReader, RefusesImpossibleSizes) {
    // One above the limit, a negative size and the largest positive one. Only the size is fed, so
    // the refusal must not wait for a payload.
    for (const int32_t size : {21, -1, 0x7FFFFFFF}) {
        FrameReader reader(20);
        Feed(reader, {reinterpret_cast<const char*>(&size), sizeof size});
        try {
            reader.NextFrame();
            FAIL() << size;
        } catch (const ProtocolException& error) {
            EXPECT_EQ(error.Message(), "Invalid frame size " + std::to_string(size) + " (20 max)");
        }
    }
}

TEST(FrameReader, LimitsTheLine) {
    FrameReader accepted(20);
    // A line of 127 characters passes with its newline. Without one it is merely incomplete, and
    // the 128th character makes it too long. The frame limit of 20 plays no part here.
    const std::string longest(127, 'x');
    Feed(accepted, longest);
    Feed(accepted, "\n");
    EXPECT_EQ(accepted.NextLine(), longest);

    FrameReader refused(20);
    Feed(refused, longest);
    EXPECT_EQ(refused.NextLine(), std::nullopt);
    Feed(refused, "x");
    EXPECT_THROW(refused.NextLine(), ProtocolException);
}

}  // namespace
}  // namespace morvik
