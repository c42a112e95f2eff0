/*
 * Checks that a stream gives the same line, frames and error however it is cut into pieces. Read()
 * plays the connection: it copies a piece into the reader's room, reports it, and takes out
 * whatever is complete.
 */
#include "net/wire/frame_reader.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "core/support/errors.h"

using namespace morvik;

namespace {

// The line, the frames and the error that come out of a stream that arrives in pieces.
std::vector<std::string> Read(const uint8_t* data, size_t size, size_t piece) {
    std::vector<std::string> received;
    FrameReader reader(300);
    try {
        for (size_t at = 0; at < size;) {
            const std::span<uint8_t> room = reader.Room();
            const size_t count = std::min({piece, size - at, room.size()});
            // Without room the loop would never advance.
            if (count == 0) std::abort();
            std::memcpy(room.data(), data + at, count);
            reader.Received(count);
            at += count;
            // An empty list means that the line has not come yet; frames are read only after it.
            if (received.empty()) {
                const auto line = reader.NextLine();
                if (!line) continue;
                received.push_back(*line);
            }
            while (const auto frame = reader.NextFrame()) received.emplace_back(frame->begin(), frame->end());
        }
    } catch (const ProtocolException& error) {
        received.push_back(error.Message());
    }
    return received;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    // The first byte sets the piece size, from 1 to 256; the other reading is limited by the room
    // alone.
    if (Read(data + 1, size - 1, size) != Read(data + 1, size - 1, size_t{data[0]} + 1)) std::abort();
    return 0;
}
