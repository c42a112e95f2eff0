#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace morvik {

// Texts are UTF-8. Lengths, limits, hashes and order count UTF-16 units, as the server does: a character beyond the
// basic plane counts as two. Bytes that are no UTF-8 read as U+FFFD, one for each byte.

// The next character of a non-empty text; `position` moves behind it.
char32_t NextCharacter(std::string_view text, size_t& position);

void AppendCharacter(std::string& text, char32_t character);

template <class Use>
void ForEachUtf16Unit(std::string_view text, const Use& use) {
    for (size_t position = 0; position < text.size();) {
        const char32_t character = NextCharacter(text, position);
        if (character >= 0x10000) {
            use(static_cast<char16_t>(0xD7C0 + (character >> 10)));
            use(static_cast<char16_t>(0xDC00 + (character & 0x3FF)));
        } else {
            use(static_cast<char16_t>(character));
        }
    }
}

size_t Utf16Length(std::string_view text);

// At most that many units from the start. A character that the cut would halve becomes U+FFFD.
std::string Utf16Cut(std::string_view text, size_t units);

// Negative, 0 or positive: the order of the UTF-16 units, which is not the order of the bytes.
int Utf16Compare(std::string_view a, std::string_view b);

std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text);

}  // namespace morvik
