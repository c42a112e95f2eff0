#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/vectors.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

// Reads marked-up text into one flat list of codes: characters, and commands with their number in the top byte.
//
//     [#FF8800]orange[#]   [##Hot]a named colour[#]   [#!]highlighted[#]   [%150]larger[%]   [*] a bullet
//     soft[-]break   [~2:3725] a duration of two units   [%%] a mark of the paragraph's direction   :gems: an emoji
//
// Markup never fails: what does not read is shown as it is written.
class TextBuilder {
public:
    enum Command : int32_t {
        Character,
        CommandSetColor,
        CommandResetColor,
        CommandSoftBreak,
        CommandSetSize,
        CommandResetSize,
        CommandForceTextDirection,
        CommandBulletPoint,
        CommandBulletPointIndent,  // this and the last are made by line breaking
        CommandEmoji,
        CommandLineEnd,
    };
    static constexpr int32_t ParamMask = 0xFFFFFF;
    static constexpr int32_t Space = ' ', NewLine = '\n', Hyphen = '-', BulletPoint = 0x2022;
    static constexpr int32_t EmojiPlaceholder = 'M';  // an emoji is as wide
    static constexpr size_t MaxCodes = 16000;         // the rest of a text is cut: no mesh holds more

    static constexpr int32_t GetCommandCode(Command command, int32_t param = 0) {
        return command << 24 | (param & ParamMask);
    }
    static constexpr int32_t GetCommandCode(Command command, Color32 color) {
        return GetCommandCode(command, color.r << 16 | color.g << 8 | color.b);
    }
    static constexpr Command CommandOf(int32_t code) { return static_cast<Command>(code >> 24); }

    // What the markup's names stand for; the style table fills it in.
    struct Vocabulary {
        std::function<std::optional<Color>(TextColor)> FindColor;
        std::vector<std::string> EmojiNames;  // lower case
        std::vector<Rect> EmojiRects;         // texture coordinates
        float EmojiScale = 1;
    };
    static Vocabulary& Names();
    static const Rect& GetEmojiRect(int32_t command) { return Names().EmojiRects.at(command & ParamMask); }

    void Append(std::string_view text, Color32 highlightColor, bool ignoreSizeTags, bool ignoreEmoji);
    void Append(std::string_view characters);  // without markup
    void AppendInteger(int64_t value) { Append(std::to_string(value)); }
    void AppendFriendlyTime(int64_t totalSeconds, int32_t maxUnits);
    void FinaliseForDisplay();  // joins Arabic letters
    void Clear() { _characterCodes.clear(); }

    const std::vector<int32_t>& Codes() const { return _characterCodes; }
    bool RightToLeft() const;  // by its first letter

    // A size command changes `size`; other codes do not.
    static void ApplyFontSizeCommand(int32_t command, float baseSize, int32_t& size) {
        if (CommandOf(command) == CommandResetSize) size = static_cast<int32_t>(std::lrint(baseSize));
        if (CommandOf(command) != CommandSetSize) return;
        size = static_cast<int32_t>(std::lrint(std::min((command & ParamMask) * baseSize / 100, 1e6f)));
    }

private:
    // Each answers the length of what it has read at the start of the text, or 0.
    size_t AppendEmoji(std::string_view text);
    size_t AppendTag(std::string_view text, Color32 highlightColor, bool ignoreSizeTags);
    bool AppendColorTag(std::string_view name, Color32 highlightColor);
    bool AppendSizeTag(std::string_view value, bool ignoreSizeTags);
    bool AppendTimeTag(std::string_view value);

    std::vector<int32_t> _characterCodes;
};

}  // namespace morvik
