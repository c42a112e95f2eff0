/*
 * Converts between UTF-8 bytes, code points and UTF-16 units. Reading goes through NextCharacter()
 * and encoding through AppendCharacter(), and both put U+FFFD for what is no character instead of
 * failing. Positions count bytes while limits and lengths count units, so the two must not be
 * mixed.
 */
#include "core/support/text.h"

namespace morvik {

char32_t NextCharacter(std::string_view text, size_t& position) {
    const auto byte = [&](size_t at) { return static_cast<unsigned char>(text[at]); };
    // The position passes the first byte at once. Each later return of U+FFFD has thus consumed
    // one byte, and a loop over the text cannot stand still.
    const unsigned char first = byte(position++);
    if (first < 0x80) return first;

    // Continuation bytes cannot start a character, and 0xC0 and 0xC1 could start only overlong
    // forms, so all of them give 0.
    const int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    if (more == 0 || first >= 0xF5 || position + static_cast<size_t>(more) > text.size()) return 0xFFFD;
    // The mask leaves the payload of the first byte: 5, 4 or 3 bits. For "€", E2 82 AC, the value
    // goes from 2 to 0x82 to 0x20AC.
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; i++) {
        const unsigned char next = byte(position + static_cast<size_t>(i));
        if ((next & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (next & 0x3F);
    }
    // Two-byte forms need no check here, since 0xC2 already starts at 0x80.
    const bool overlong = (more == 2 && character < 0x800) || (more == 3 && character < 0x10000);
    if (overlong || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) return 0xFFFD;
    position += static_cast<size_t>(more);
    return character;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) character = 0xFFFD;
    const auto put = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (character < 0x80) {
        put(character);
    } else if (character < 0x800) {
        put(0xC0 | character >> 6);
        put(0x80 | (character & 0x3F));
    } else if (character < 0x10000) {
        put(0xE0 | character >> 12);
        put(0x80 | (character >> 6 & 0x3F));
        put(0x80 | (character & 0x3F));
    } else {
        put(0xF0 | character >> 18);
        put(0x80 | (character >> 12 & 0x3F));
        put(0x80 | (character >> 6 & 0x3F));
        put(0x80 | (character & 0x3F));
    }
}

size_t Utf16Length(std::string_view text) {
    size_t units = 0;
    ForEachUtf16Unit(text, [&](char16_t) { units++; });
    return units;
}

std::string Utf16Cut(std::string_view text, size_t units) {
    // No character has more units than bytes, so a text this short fits without being decoded.
    if (text.size() <= units) return std::string(text);
    size_t position = 0;
    while (position < text.size() && units > 0) {
        const size_t start = position;
        const char32_t character = NextCharacter(text, position);
        // One unit is left but two are needed: "a😀" cut to 2 units becomes "a" and U+FFFD, which
        // fills the last unit.
        if (character >= 0x10000 && units == 1) {
            std::string cut(text.substr(0, start));
            AppendCharacter(cut, 0xFFFD);
            return cut;
        }
        units -= character >= 0x10000 ? 2 : 1;
    }
    return std::string(text.substr(0, position));
}

int Utf16Compare(std::string_view a, std::string_view b) {
    size_t inA = 0, inB = 0;
    while (inA < a.size() && inB < b.size()) {
        const char32_t x = NextCharacter(a, inA), y = NextCharacter(b, inB);
        if (x == y) continue;
        // Surrogates sort below the end of the basic plane.
        const auto unit = [](char32_t c) { return c >= 0x10000 ? 0xD7C0 + (c >> 10) : c; };
        // U+1F600 starts with the unit 0xD83D and so comes before U+FF5E. Equal units mean two
        // characters with the same high surrogate, whose low ones sort as the code points do.
        if (unit(x) != unit(y)) return unit(x) < unit(y) ? -1 : 1;
        return x < y ? -1 : 1;
    }
    // One text is the start of the other here, and the shorter comes first.
    return inA < a.size() ? 1 : inB < b.size() ? -1 : 0;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    ForEachUtf16Unit(text, [&](char16_t unit) { units += unit; });
    return units;
}

std::string FromUtf16(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t i = 0; i < text.size(); i++) {
        char32_t character = text[i];
        // A surrogate without its partner is no pair and becomes U+FFFD in AppendCharacter().
        const bool pair = character >= 0xD800 && character < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 &&
                          text[i + 1] < 0xE000;
        // D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600. The increment skips the low half.
        if (pair) character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00u);
        AppendCharacter(bytes, character);
    }
    return bytes;
}

}  // namespace morvik
