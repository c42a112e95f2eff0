#pragma once

#include <string>
#include <string_view>

namespace morvik {

// A zero-width space before a colon keeps the text renderer from reading an emoji name there.
inline constexpr std::string_view EmojiBreaker = "\u200B";

// The text without its colour and size tags, "[#...]" and "[%...]".
std::string RemoveFormattingTags(std::string_view text);

// The text with every emoji name between colons made to show as plain text.
std::string DisableEmoji(std::string_view text);

}  // namespace morvik
