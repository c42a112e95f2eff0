#include "rules/common/formatting_tags.h"

#include <algorithm>

namespace morvik {

std::string RemoveFormattingTags(std::string_view text) {
    std::string plain;
    size_t done = 0;
    for (size_t close; (close = text.find(']', done)) != text.npos; done = close + 1) {
        const std::string_view part = text.substr(done, close + 1 - done);
        plain += part.substr(0, std::min(part.find("[#"), part.find("[%")));
    }
    return plain.append(text.substr(done));
}

std::string DisableEmoji(std::string_view text) {
    std::string inert;
    for (const char character : text) {
        if (character == ':' && !inert.empty() && !inert.ends_with(EmojiBreaker)) inert += EmojiBreaker;
        inert += character;
    }
    return inert;
}

}  // namespace morvik
