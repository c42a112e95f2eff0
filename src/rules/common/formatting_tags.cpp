/*
 * Strips formatting tags from text, or makes tags and emoji names inert by putting a zero-width
 * space into them.
 */
#include "rules/common/formatting_tags.h"

#include <algorithm>

#include "core/support/text.h"

namespace morvik {

std::string RemoveFormattingTags(std::string_view text) {
    std::string plain;
    size_t done = 0;
    for (size_t close; (close = text.find(']', done)) != text.npos; done = close + 1) {
        const std::string_view part = text.substr(done, close + 1 - done);
        // Cuts at the earliest tag opening before this bracket; without one, min() gives npos and
        // the whole part stays.
        plain += part.substr(0, std::min(part.find("[#"), part.find("[%")));
    }
    plain += text.substr(done);
    // "[[#a]#b]" first becomes "[#b]", then nothing. Each further pass works on a shorter text, so
    // this ends.
    return plain.size() == text.size() ? plain
                                       : RemoveFormattingTags(plain);  // what a tag has parted may be one itself
}

std::string DisableMarkup(std::string_view text) {
    std::string inert;
    for (size_t position = 0; position < text.size();) {
        const char32_t c = NextCharacter(text, position);
        if (TurnsDirection(c)) continue;
        AppendCharacter(inert, c);
        // Parts the bracket from a following '#' or '%', so no tag opens.
        if (c == '[') inert += EmojiBreaker;
    }
    return inert;
}

bool TurnsDirection(char32_t c) {
    return c == 0x200E || c == 0x200F || (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
}

std::string DisableEmoji(std::string_view text) {
    std::string inert;
    for (const char character : text) {
        // A colon that already follows a breaker gets no second one.
        if (character == ':' && !inert.empty() && !inert.ends_with(EmojiBreaker)) inert += EmojiBreaker;
        inert += character;
    }
    return inert;
}

}  // namespace morvik
