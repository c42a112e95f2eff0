#include "core/json/hasher.h"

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

}  // namespace

uint32_t Hasher::StringHash(std::string_view text) {
    // Plain ASCII, nearly every text of the game, needs no decoding: two characters a step, four steps a word.
    uint32_t hash = StringSeed;
    const auto mixPair = [&](uint32_t pair) { hash = Mix(hash, (pair << 16 | pair >> 8) & 0x00FF00FF); };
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
