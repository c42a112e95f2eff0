/*
 * Checks whether text is well-formed UTF-8 and whether an object's fields repeat a key. Both
 * checks start with a cheap test and do the exact work only where it leaves doubt. For keys, that
 * test compares fingerprints, which may raise a false alarm but cannot miss a repetition; sorting
 * then decides.
 */
#include "net/wire/eva_reader.h"

#include <algorithm>
#include <bit>

#include "core/support/short_copy.h"

namespace morvik {

bool IsUtf8(std::string_view text) {
    const auto isAscii = [&](size_t at) {
        uint64_t eight;
        std::memcpy(&eight, text.data() + at, sizeof eight);
        return (eight & 0x8080808080808080) == 0;
    };
    size_t position = 0;
    while (position + 8 <= text.size() && isAscii(position)) position += 8;
    // These eight bytes may overlap checked ones: of 13 bytes, 0 to 7 and then 5 to 12 are tested.
    if (position + 8 > text.size() && text.size() >= 8 && isAscii(text.size() - 8)) return true;
    while (position < text.size()) {
        const size_t start = position;
        // A genuine U+FFFD takes three bytes, so it passes.
        if (NextCharacter(text, position) == 0xFFFD && position - start != 3) return false;
    }
    return true;
}

namespace {

uint64_t Fingerprint(std::string_view text) {
    uint64_t first = 0, last = 0;
    const size_t size = std::min(text.size(), sizeof first);
    CopyShort(&first, text.data(), size);
    CopyShort(&last, text.data() + text.size() - size, size);
    const uint64_t mixed = (first ^ text.size()) * 0x9E3779B97F4A7C15 ^ last * 0xC2B2AE3D27D4EB4F;
    return (mixed ^ mixed >> 29) * 0xBF58476D1CE4E5B9 | 1;  // never 0
}

// True unless all fingerprints differ; also true when the keys make the search slow.
bool MayHaveRepeatedKey(std::span<const JsonNode> fields) {
    constexpr int LongestSearch = 64;
    // Only every second node is a key, so at least half the slots stay free and each search can
    // end: 6 nodes put 3 keys in 8 slots.
    std::vector<uint64_t> table(std::bit_ceil(fields.size()));
    for (size_t i = 0; i < fields.size(); i += 2) {
        const uint64_t fingerprint = Fingerprint(fields[i].Str());
        size_t slot = fingerprint >> 32;
        for (int steps = 0; table[slot & (table.size() - 1)] != 0; slot++, steps++) {
            if (table[slot & (table.size() - 1)] == fingerprint || steps == LongestSearch) return true;
        }
        table[slot & (table.size() - 1)] = fingerprint;
    }
    return false;
}

}  // namespace

bool HasRepeatedKey(std::span<const JsonNode> fields) {
    if (!MayHaveRepeatedKey(fields)) return false;
    std::vector<std::string_view> keys;
    keys.reserve(fields.size() / 2);
    for (size_t i = 0; i < fields.size(); i += 2) keys.push_back(fields[i].Str());
    std::sort(keys.begin(), keys.end());
    return std::adjacent_find(keys.begin(), keys.end()) != keys.end();
}

}  // namespace morvik
