#include "core/json/hasher.h"

#include <array>
#include <cstring>

#include "core/support/text.h"

namespace morvik {

namespace {

// The end of a text from its first character on that is not ASCII; an even count of units stands before it.
[[gnu::noinline]] uint32_t HashUnits(uint32_t hash, uint32_t units, std::string_view rest) {
    uint32_t pending = 0;
    ForEachUtf16Unit(rest, [&](char16_t unit) {
        if (units++ % 2 == 0) {
            pending = unit;
        } else {
            hash = Hasher::Mix(hash, pending << 16 | unit);
        }
    });
    if (units % 2 != 0) hash = Hasher::MixLast(hash, pending);
    return Hasher::FinalizeHash(hash, units);
}

// What Hasher::MixLast makes of two ASCII characters, by their two bytes as they lie in memory. Ids use few of its
// lines.
constexpr std::array<uint32_t, 0x8000> MixedPairs = [] {
    std::array<uint32_t, 0x8000> mixed{};
    for (uint32_t second = 0; second < 0x80; second++) {
        for (uint32_t first = 0; first < 0x80; first++)
            mixed[second << 8 | first] = Hasher::MixLast(0, first << 16 | second);
    }
    return mixed;
}();

}  // namespace

uint32_t Hasher::StringHash(std::string_view text) {
    // Plain ASCII, nearly every text of the game, needs no decoding: two characters a step, four steps a word.
    uint32_t hash = StringSeed;
    const auto mixPair = [&](uint16_t pair) { hash = Mix(hash ^ MixedPairs[pair], 0); };
    const size_t size = text.size();
    size_t at = 0;
    for (; at + 8 <= size; at += 8) {
        uint64_t word;
        std::memcpy(&word, text.data() + at, 8);
        if ((word & 0x8080808080808080) != 0) return HashUnits(hash, static_cast<uint32_t>(at), text.substr(at));
        mixPair(static_cast<uint16_t>(word));
        mixPair(static_cast<uint16_t>(word >> 16));
        mixPair(static_cast<uint16_t>(word >> 32));
        mixPair(static_cast<uint16_t>(word >> 48));
    }
    for (; at + 2 <= size; at += 2) {
        uint16_t pair;
        std::memcpy(&pair, text.data() + at, 2);
        if ((pair & 0x8080) != 0) return HashUnits(hash, static_cast<uint32_t>(at), text.substr(at));
        mixPair(pair);
    }
    if (at < size) {
        const auto last = static_cast<unsigned char>(text[at]);
        if (last >= 0x80) return HashUnits(hash, static_cast<uint32_t>(at), text.substr(at));
        hash = MixLast(hash, last);
    }
    return FinalizeHash(hash, static_cast<uint32_t>(size));
}

}  // namespace morvik
