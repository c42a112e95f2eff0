/*
 * Holds two checks on decoded data: whether text is UTF-8, and whether an object has a key twice.
 * Both settle ordinary input in a quick way and turn to a slower, exact one where that leaves a
 * doubt.
 */
#include "core/json/eva/eva_reader.h"

#include <algorithm>
#include <bit>

namespace morvik {

bool IsUtf8(std::string_view text) {
    const auto isAscii = [&](size_t at) {
        uint64_t eight;
        std::memcpy(&eight, text.data() + at, sizeof eight);
        return (eight & 0x8080808080808080) == 0;
    };
    size_t position = 0;
    while (position + 8 <= text.size() && isAscii(position)) position += 8;
    // Fewer than eight bytes are left and those before them are ASCII, so the last eight, which
    // overlap, settle it: of 13 bytes, 0 to 7 are tested and then 5 to 12.
    if (position + 8 > text.size() && text.size() >= 8 && isAscii(text.size() - 8)) return true;
    while (position < text.size()) {
        const size_t start = position;
        if (static_cast<unsigned char>(text[position]) < 0x80) {
            position++;
        } else if (NextCharacter(text, position) == 0xFFFD && position - start != 3) {
            // The character U+FFFD itself takes three bytes and is valid; the same result after
            // another step means broken text.
            return false;
        }
    }
    return true;
}

namespace {

// Sorting puts equal keys side by side, at a cost that does not depend on their fingerprints.
const JsonNode* FindRepeatedKeyInOrder(std::span<const JsonNode> fields) {
    std::vector<const JsonNode*> keys;
    keys.reserve(fields.size() / 2);
    for (size_t i = 0; i < fields.size(); i += 2) keys.push_back(&fields[i]);
    std::sort(keys.begin(), keys.end(), [](const JsonNode* a, const JsonNode* b) { return a->Str() < b->Str(); });
    const auto found = std::adjacent_find(keys.begin(), keys.end(),
                                          [](const JsonNode* a, const JsonNode* b) { return a->Str() == b->Str(); });
    return found == keys.end() ? nullptr : *found;
}

}  // namespace

const JsonNode* FindRepeatedKey(std::span<const JsonNode> fields) {
    constexpr size_t FewNodes = 64;
    constexpr int LongestSearch = 64;
    if (fields.size() <= FewNodes) {
        uint64_t seen = 0;
        for (size_t i = 0; i < fields.size(); i += 2) {
            // A clear bit proves that the key is new. A set one may come from a different key, so
            // the texts are compared.
            const uint64_t bit = uint64_t{1} << (fields[i].TextFingerprint() >> 58);
            for (size_t other = 0; (seen & bit) != 0 && other < i; other += 2) {
                if (fields[other].HasText(fields[i])) return &fields[i];
            }
            seen |= bit;
        }
        return nullptr;
    }
    // At least two slots for each key, so a search can always reach a free one; a power of two, so
    // the mask can wrap it around.
    std::vector<uint64_t> table(std::bit_ceil(fields.size()));
    for (size_t i = 0; i < fields.size(); i += 2) {
        const uint64_t fingerprint = fields[i].TextFingerprint() | 1;  // 0 is a free slot
        size_t slot = fingerprint >> 32 & (table.size() - 1);
        for (int steps = 0; table[slot] != 0; slot = (slot + 1) & (table.size() - 1), steps++) {
            // Perhaps the same key, or keys that were chosen to make this slow.
            if (table[slot] == fingerprint || steps == LongestSearch) return FindRepeatedKeyInOrder(fields);
        }
        table[slot] = fingerprint;
    }
    return nullptr;
}

}  // namespace morvik
