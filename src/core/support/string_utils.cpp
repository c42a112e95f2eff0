/*
 * Writes per-mil numbers as signed percent texts and changes the case of UTF-8 texts. The percent
 * methods share one rounding and one way to put the sign, and differ in whether 1000 or 0 means no
 * change. Case mapping goes character by character, while ForSearching() gives the whole text to
 * utf8proc, as one character may become several there.
 */
#include "core/support/string_utils.h"

#include <utf8proc.h>

#include <cmath>
#include <cstdlib>

namespace morvik {

namespace {

// The sign follows `rise` and not `value`, so a rise that rounds to nothing still reads "+0", as
// 1004 per mil does. With int64_t the magnitude of the lowest int32_t fits too.
std::string SignedMagnitude(bool rise, int64_t value) {
    return (rise ? "+" : StringUtils::NonBreakingHyphen) + std::to_string(std::abs(value));
}

// Maps one code point to one code point. Bytes that are no UTF-8 come out as U+FFFD.
std::string MapCharacters(std::string_view text, utf8proc_int32_t (*map)(utf8proc_int32_t)) {
    std::string mapped;
    mapped.reserve(text.size());
    for (size_t position = 0; position < text.size();) {
        const auto character = static_cast<utf8proc_int32_t>(NextCharacter(text, position));
        AppendCharacter(mapped, static_cast<char32_t>(map(character)));
    }
    return mapped;
}

}  // namespace

int32_t StringUtils::RoundPerMilToPercent(int32_t perMil) {
    // In the default rounding mode 13.5 becomes 14 and 12.5 becomes 12.
    return static_cast<int32_t>(std::nearbyint(static_cast<float>(perMil) / 10));
}

std::string StringUtils::FormatPerMilAsPercent(int32_t perMil) { return std::to_string(RoundPerMilToPercent(perMil)); }

std::string StringUtils::FormatPerMilAsPercentChange(int32_t perMil) {
    // The number is a factor: 800 less 1000 is -200, written as the hyphen and "20".
    return SignedMagnitude(perMil > 1000, RoundPerMilToPercent(perMil - 1000));
}

std::string StringUtils::FormatPerMilAsPercentIncrementChange(int32_t perMil) {
    return SignedMagnitude(perMil > 0, RoundPerMilToPercent(perMil));
}

std::string StringUtils::FormatAsIncrement(int32_t increment) { return SignedMagnitude(increment >= 0, increment); }

std::string StringUtils::ToLowerInvariant(std::string_view text) { return MapCharacters(text, utf8proc_tolower); }

std::string StringUtils::ForSearching(std::string_view text) {
    // Decomposing parts a letter from its accent, which STRIPMARK then drops. CASEFOLD also turns
    // "ß" into "ss", so the result can be longer than the text.
    constexpr auto Options =
        static_cast<utf8proc_option_t>(UTF8PROC_DECOMPOSE | UTF8PROC_COMPAT | UTF8PROC_STRIPMARK | UTF8PROC_CASEFOLD);
    const auto withoutStroke = [](utf8proc_int32_t c, void*) -> utf8proc_int32_t {  // to Unicode it is no accent
        // A letter and its replacement stand at the same place. utf8proc calls this before its own
        // steps, so the capitals are still folded.
        constexpr std::u32string_view Letters = U"łŁøØđĐı", Plain = U"lLoOdDi";
        const size_t place = Letters.find(static_cast<char32_t>(c));
        return place == Letters.npos ? c : static_cast<utf8proc_int32_t>(Plain[place]);
    };
    utf8proc_uint8_t* plain = nullptr;
    const auto length =
        utf8proc_map_custom(reinterpret_cast<const utf8proc_uint8_t*>(text.data()),
                            static_cast<utf8proc_ssize_t>(text.size()), &plain, Options, withoutStroke, nullptr);
    if (length < 0) return std::string(text);  // no valid text
    const std::string found(reinterpret_cast<const char*>(plain), static_cast<size_t>(length));
    std::free(plain);
    return found;
}

std::string StringUtils::ToUpperInvariant(std::string_view text) {
    // The capital sharp s is in few fonts.
    return MapCharacters(text, [](utf8proc_int32_t c) { return c == U'ß' ? c : utf8proc_toupper(c); });
}

}  // namespace morvik
