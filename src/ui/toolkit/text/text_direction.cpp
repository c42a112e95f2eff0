/*
 * Brings each line from logical order into the order of display, with FriBidi doing the
 * bidirectional part. AppendLine first gives every code its colour and size, so that codes can
 * move without losing their style, and then calls Reorder if the line needs it. Colour and size
 * carry over from line to line, so one DisplayOrder must receive a text's lines in sequence.
 */
#include "ui/toolkit/text/text_direction.h"

#include <fribidi/fribidi.h>

#include <numeric>

#include "ui/toolkit/text/text_builder.h"

namespace morvik {

namespace {

// These get a strong mark of the paragraph's direction. A line end after Hebrew in a left-to-right
// paragraph therefore stays last and is not drawn into the Hebrew run.
bool IsMark(int32_t code) {
    const TextBuilder::Command command = TextBuilder::CommandOf(code);
    return command == TextBuilder::CommandForceTextDirection || command == TextBuilder::CommandBulletPointIndent ||
           command == TextBuilder::CommandLineEnd;
}

// What stands for a code in the eyes of the algorithm: marks go with the paragraph, an emoji is any other sign.
FriBidiChar StandInFor(int32_t code, bool rightToLeft) {
    if (TextBuilder::CommandOf(code) == TextBuilder::Character) return static_cast<FriBidiChar>(code);
    return IsMark(code) ? (rightToLeft ? FRIBIDI_CHAR_RLM : FRIBIDI_CHAR_LRM) : 0xFFFC;
}

}  // namespace

std::optional<bool> IsRightToLeftLetter(int32_t code) {
    if (TextBuilder::CommandOf(code) != TextBuilder::Character) return std::nullopt;
    const FriBidiCharType type = fribidi_get_bidi_type(static_cast<FriBidiChar>(code));
    // Digits, spaces and punctuation have no direction of their own to report.
    if (!FRIBIDI_IS_LETTER(type)) return std::nullopt;
    return FRIBIDI_IS_RTL(type) != 0;
}

DisplayOrder::DisplayOrder(bool rightToLeft)
    : _rightToLeft(rightToLeft),
      _color(TextBuilder::GetCommandCode(TextBuilder::CommandResetColor)),
      _size(TextBuilder::GetCommandCode(TextBuilder::CommandResetSize)) {}

void DisplayOrder::AppendLine(std::span<const int32_t> line, std::vector<DisplayCode>& target) {
    // The target may already hold earlier lines; only what is added from here on is reordered.
    const size_t start = target.size();
    bool mixed = _rightToLeft;
    for (const int32_t code : line) {
        switch (TextBuilder::CommandOf(code)) {
            case TextBuilder::CommandSetColor:
            case TextBuilder::CommandResetColor: _color = code; break;
            case TextBuilder::CommandSetSize:
            case TextBuilder::CommandResetSize: _size = code; break;
            default:
                target.push_back({_color, _size, code});
                mixed = mixed || (code > 0x500 && IsRightToLeftLetter(code).value_or(false));  // Latin is most of all
        }
    }
    // The span is taken after the last push_back, which may have moved the memory. A left-to-right
    // line without right-to-left letters is already in display order.
    if (mixed) Reorder(std::span(target).subspan(start));
}

void DisplayOrder::Reorder(std::span<DisplayCode> line) const {
    const auto count = static_cast<FriBidiStrIndex>(line.size());
    std::vector<FriBidiChar> text;
    for (const DisplayCode& item : line) text.push_back(StandInFor(item.Code, _rightToLeft));
    std::vector<FriBidiCharType> types(count);
    std::vector<FriBidiBracketType> brackets(count);
    std::vector<FriBidiLevel> levels(count);
    std::vector<FriBidiStrIndex> order(count);
    // FriBidi permutes this list along with the line, so it must start as 0, 1, 2 and so on. For a
    // Latin letter, a space and two Hebrew letters it ends as 0, 1, 3, 2: entry i names the
    // logical place of what is shown at i.
    std::iota(order.begin(), order.end(), 0);

    FriBidiParType paragraph = _rightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
    fribidi_get_bidi_types(text.data(), count, types.data());
    fribidi_get_bracket_types(text.data(), count, types.data(), brackets.data());
    const bool done =
        fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &paragraph, levels.data()) &&
        fribidi_reorder_line(FRIBIDI_FLAGS_DEFAULT, types.data(), count, 0, paragraph, levels.data(), nullptr,
                             order.data());
    if (!done) return;  // out of memory, or an empty line

    // The line is overwritten while it is read in another order, hence the copy.
    const std::vector<DisplayCode> source(line.begin(), line.end());
    for (FriBidiStrIndex i = 0; i < count; i++) {
        line[i] = source[order[i]];
        FriBidiChar mirrored;
        const bool isLetter = TextBuilder::CommandOf(line[i].Code) == TextBuilder::Character;
        // Levels stay in logical order, so they are looked up through order[i]. An odd level runs
        // right to left, where "(" has to be drawn as ")".
        if (isLetter && levels[order[i]] % 2 == 1 && fribidi_get_mirror_char(text[order[i]], &mirrored))
            line[i].Code = static_cast<int32_t>(mirrored);
    }
}

}  // namespace morvik
