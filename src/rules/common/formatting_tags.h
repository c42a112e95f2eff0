#pragma once

#include <string>
#include <string_view>

namespace morvik {

// A zero-width space before a colon keeps the text renderer from reading an emoji name there.
inline constexpr std::string_view EmojiBreaker = "\u200B";

// The text without its colour and size tags, "[#...]" and "[%...]".
std::string RemoveFormattingTags(std::string_view text);

// What a player has typed, made to show as it stands: no tag is read in it, and no mark in it turns the direction of
// what follows. Emoji stay.
std::string DisableMarkup(std::string_view text);
bool TurnsDirection(char32_t character);

// The text with every emoji name between colons made to show as plain text.
std::string DisableEmoji(std::string_view text);

}  // namespace morvik
