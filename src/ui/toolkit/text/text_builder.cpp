/*
 * Turns text into codes in one pass from left to right. At each colon or opening bracket the
 * matching reader tries to take a piece of markup and answers its length; on 0 the character is
 * stored as it stands and reading goes on behind it. For this to work, a reader that refuses must
 * not have stored anything. Colours and emoji are looked up in the shared vocabulary, which has to
 * be filled before texts that name them are read.
 */
#include "ui/toolkit/text/text_builder.h"

#include <algorithm>
#include <charconv>

#include "client/content/localisation/arabic_support.h"
#include "client/content/localisation/language.h"
#include "core/support/string_utils.h"
#include "ui/toolkit/text/text_direction.h"

namespace morvik {

namespace {

constexpr size_t LongestMarkup = 64;  // so that a text full of brackets is read in linear time

// Blanks around it and a sign are accepted.
std::optional<int32_t> ReadTagNumber(std::string_view text, int base = 10) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    // std::from_chars reads a minus but no plus.
    if (base == 10 && text.starts_with('+')) text.remove_prefix(1);
    // Otherwise a six-character value such as "-FF880" would pass as a negative colour.
    if (base == 16 && text.starts_with('-')) return std::nullopt;
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    // The number must fill the whole text: "12" reads, while "12px", an empty text and a value
    // beyond 32 bits do not.
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Accepts the colour's number or its name in upper or lower case; a matching name takes
// precedence. Without a lookup function no colour is found.
std::optional<Color> FindNamedColor(std::string_view name) {
    std::optional<int32_t> value = ReadTagNumber(name);
    const std::string lowerName = StringUtils::ToLowerInvariant(name);
    for (const EnumTable::Entry& entry : EnumTableOf(TextColor{}).Entries()) {
        if (entry.Name.size() == name.size() && StringUtils::ToLowerInvariant(entry.Name) == lowerName) {
            value = entry.Value;
        }
    }
    const auto& find = TextBuilder::Names().FindColor;
    return value && find ? find(static_cast<TextColor>(*value)) : std::nullopt;
}

}  // namespace

TextBuilder::Vocabulary& TextBuilder::Names() {
    static Vocabulary names;
    return names;
}

void TextBuilder::Append(std::string_view text, Color32 highlightColor, bool ignoreSizeTags, bool ignoreEmoji) {
    for (size_t position = 0; position < text.size() && _characterCodes.size() < MaxCodes;) {
        const char first = text[position];
        size_t read = 0;
        // The reader sees at most 64 bytes, so markup whose closing sign lies further on is shown
        // as written.
        if (first == ':' && !ignoreEmoji) read = AppendEmoji(text.substr(position, LongestMarkup));
        if (first == '[') read = AppendTag(text.substr(position, LongestMarkup), highlightColor, ignoreSizeTags);
        position += read;
        // NextCharacter moves position past the character it returns, which keeps the loop going
        // when no markup was read.
        if (read == 0) _characterCodes.push_back(static_cast<int32_t>(NextCharacter(text, position)));
    }
}

void TextBuilder::Append(std::string_view characters) {
    for (size_t position = 0; position < characters.size() && _characterCodes.size() < MaxCodes;) {
        _characterCodes.push_back(static_cast<int32_t>(NextCharacter(characters, position)));
    }
}

void TextBuilder::AppendFriendlyTime(int64_t totalSeconds, int32_t maxUnits) {
    Append(Language::FriendlyTimeText(totalSeconds, maxUnits));
}

// Takes ":gems:" as 6 bytes. In "1:20:30" the name would be "20"; if no emoji is called that, the
// answer is 0 and the colons stay visible.
size_t TextBuilder::AppendEmoji(std::string_view text) {
    const size_t end = text.find(':', 1);
    if (end == std::string_view::npos) return 0;
    const std::vector<std::string>& names = Names().EmojiNames;
    const auto name = std::ranges::find(names, StringUtils::ToLowerInvariant(text.substr(1, end - 1)));
    if (name == names.end()) return 0;
    _characterCodes.push_back(Space);
    // The place in EmojiNames becomes the parameter, and GetEmojiRect uses it as an index into
    // EmojiRects, so both lists must have the same order.
    _characterCodes.push_back(GetCommandCode(CommandEmoji, static_cast<int32_t>(name - names.begin())));
    return end + 1;
}

size_t TextBuilder::AppendTag(std::string_view text, Color32 highlightColor, bool ignoreSizeTags) {
    if (text.size() < 3) return 0;
    const char kind = text[1];
    // Bullets and soft breaks carry no value, so they are read without a search for the closing
    // bracket.
    if (kind == '*' || kind == '-') {
        _characterCodes.push_back(GetCommandCode(kind == '*' ? CommandBulletPoint : CommandSoftBreak));
        size_t length = 2;
        NextCharacter(text, length);  // whatever stands for the closing bracket
        return length;
    }
    const size_t end = text.find(']', 2);
    if (end == std::string_view::npos) return 0;
    // For "[%150]" the bracket is at 5, the value is "150" and the answer is 6. For "[#]" the
    // value is empty, which stands for a reset.
    const std::string_view value = text.substr(2, end - 2);
    const bool read = (kind == '#' && AppendColorTag(value, highlightColor)) ||
                      (kind == '%' && AppendSizeTag(value, ignoreSizeTags)) || (kind == '~' && AppendTimeTag(value));
    return read ? end + 1 : 0;
}

// Tries the fixed forms first, then a name after a second '#', then six hexadecimal digits.
// "FF8800" becomes 0xFF8800, the same order of red, green and blue that GetCommandCode packs from
// a Color32; there is no room for alpha.
bool TextBuilder::AppendColorTag(std::string_view name, Color32 highlightColor) {
    if (name.empty()) {
        _characterCodes.push_back(GetCommandCode(CommandResetColor));
    } else if (name == "!") {
        _characterCodes.push_back(GetCommandCode(CommandSetColor, highlightColor));
    } else if (const auto color = name.starts_with('#') ? FindNamedColor(name.substr(1)) : std::nullopt) {
        _characterCodes.push_back(GetCommandCode(CommandSetColor, Color32(*color)));
    } else if (const auto number = name.size() == 6 ? ReadTagNumber(name, 16) : std::nullopt) {
        _characterCodes.push_back(GetCommandCode(CommandSetColor, *number));
    } else {
        return false;
    }
    return true;
}

bool TextBuilder::AppendSizeTag(std::string_view value, bool ignoreSizeTags) {
    if (value.starts_with('%')) {
        _characterCodes.push_back(GetCommandCode(CommandForceTextDirection));
        return true;
    }
    const std::optional<int32_t> percent = ReadTagNumber(value);
    if (!percent && !value.empty()) return false;
    // An ignored tag still counts as read, so it vanishes from the text. One that is no number was
    // refused above and stays visible.
    if (ignoreSizeTags) return true;
    // The parameter is a percentage of the base size: 150 on a base of 40 gives 60.
    _characterCodes.push_back(percent ? GetCommandCode(CommandSetSize, *percent) : GetCommandCode(CommandResetSize));
    return true;
}

bool TextBuilder::AppendTimeTag(std::string_view value) {
    // The units are a single digit: "2:3725" splits into 2 units and 3725 seconds.
    if (value.size() < 3 || value[1] != ':') return false;
    const std::optional<int32_t> maxUnits = ReadTagNumber(value.substr(0, 1)), seconds = ReadTagNumber(value.substr(2));
    if (maxUnits && seconds) AppendFriendlyTime(*seconds, *maxUnits);
    return maxUnits && seconds;
}

// Call it after the last Append, since the shape of an Arabic letter depends on its neighbours.
void TextBuilder::FinaliseForDisplay() { ArabicSupport::Fix(_characterCodes); }

bool TextBuilder::RightToLeft() const {
    for (const int32_t code : _characterCodes) {
        // Digits, spaces and commands give no answer and are passed over; a text without letters
        // counts as left to right.
        if (const std::optional<bool> rightToLeft = IsRightToLeftLetter(code)) return *rightToLeft;
    }
    return false;
}

}  // namespace morvik
