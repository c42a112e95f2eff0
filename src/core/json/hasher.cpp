#include "core/json/hasher.h"

#include <cstring>

#include "core/support/text.h"

namespace morvik {

uint32_t Hasher::StringHash(std::string_view text) {
    uint32_t hash = StringSeed;
    // Plain ASCII, nearly every text of the game, needs no decoding: two characters a step.
    size_t i = 0;
    for (; i + 2 <= text.size(); i += 2) {
        const auto first = static_cast<unsigned char>(text[i]), second = static_cast<unsigned char>(text[i + 1]);
        if ((first | second) >= 0x80) break;
        hash = Mix(hash, static_cast<uint32_t>(first) << 16 | second);
    }
    uint32_t units = static_cast<uint32_t>(i);
    uint32_t pending = 0;
    ForEachUtf16Unit(text.substr(i), [&](char16_t unit) {
        if (units++ % 2 == 0) {
            pending = unit;
        } else {
            hash = Mix(hash, pending << 16 | unit);
        }
    });
    if (units % 2 != 0) hash = MixLast(hash, pending);
    return FinalizeHash(hash, units);
}

}  // namespace morvik
