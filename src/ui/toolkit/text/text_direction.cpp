#include "ui/toolkit/text/text_direction.h"

#include <utf8proc.h>

#include <algorithm>
#include <utility>

#include "ui/toolkit/text/text_builder.h"

namespace morvik {

namespace {

constexpr std::pair<int32_t, int32_t> RightToLeftRanges[] = {
    {0x05BE, 0x05BE}, {0x05C0, 0x05C0}, {0x05C3, 0x05C3}, {0x05C6, 0x05C6}, {0x05D0, 0x05EA}, {0x05F0, 0x05F4},
    {0x0608, 0x0608}, {0x060B, 0x060B}, {0x060D, 0x060D}, {0x061B, 0x061B}, {0x061E, 0x064A}, {0x066D, 0x066F},
    {0x0671, 0x06D5}, {0x06E5, 0x06E6}, {0x06EE, 0x06EF}, {0x06FA, 0x070D}, {0x0710, 0x0710}, {0x0712, 0x072F},
    {0x074D, 0x07A5}, {0x07B1, 0x07B1}, {0x07C0, 0x07EA}, {0x07F4, 0x07F5}, {0x07FA, 0x07FA}, {0x0800, 0x0815},
    {0x081A, 0x081A}, {0x0824, 0x0824}, {0x0828, 0x0828}, {0x0830, 0x083E}, {0x0840, 0x0858}, {0x085E, 0x085E},
    {0x200F, 0x200F}, {0xFB1D, 0xFB1D}, {0xFB1F, 0xFB28}, {0xFB2A, 0xFB36}, {0xFB38, 0xFB3C}, {0xFB3E, 0xFB3E},
    {0xFB40, 0xFB41}, {0xFB43, 0xFB44}, {0xFB46, 0xFBC1}, {0xFBD3, 0xFD3D}, {0xFD50, 0xFD8F}, {0xFD92, 0xFDC7},
    {0xFDF0, 0xFDFC}, {0xFE70, 0xFE74}, {0xFE76, 0xFEFC},
};

bool IsRightToLeftCode(int32_t code) {
    if (code < RightToLeftRanges[0].first) return false;
    const auto range = std::ranges::lower_bound(RightToLeftRanges, code, {}, &std::pair<int32_t, int32_t>::second);
    return range != std::end(RightToLeftRanges) && code >= range->first;
}

int32_t Mirror(int32_t code) {
    return code == '(' ? ')' : code == ')' ? '(' : code == '[' ? ']' : code == ']' ? '[' : code;
}

void AddRun(std::span<const DisplayCode> run, BidiClass direction, std::vector<DisplayCode>& target) {
    if (direction == BidiClass::Ltr) return void(target.insert(target.end(), run.begin(), run.end()));
    const auto isDigit = [run](size_t i) { return i < run.size() && GetBidi(run[i].Code) == BidiClass::Digit; };
    size_t number = target.size();  // where the digits that were just written begin
    for (size_t i = run.size(); i-- > 0;) {
        target.push_back({run[i].Color, run[i].Size, Mirror(run[i].Code)});
        if (isDigit(i) || (run[i].Code == '.' && isDigit(i - 1) && isDigit(i + 1))) continue;
        std::reverse(target.begin() + number, target.end() - 1);
        number = target.size();
    }
    std::reverse(target.begin() + number, target.end());
}

}  // namespace

BidiClass GetBidi(int32_t code) {
    if (code > 0xFFFF || (code >= 9 && code <= 13) || code == 0x85) return BidiClass::Neutral;
    if (IsRightToLeftCode(code)) return BidiClass::Rtl;
    const utf8proc_category_t category = utf8proc_category(code);
    if (category == UTF8PROC_CATEGORY_ND) return BidiClass::Digit;
    const bool punctuation = category >= UTF8PROC_CATEGORY_PC && category <= UTF8PROC_CATEGORY_PO;
    const bool separator = category >= UTF8PROC_CATEGORY_ZS && category <= UTF8PROC_CATEGORY_ZP;
    return punctuation || separator ? BidiClass::Neutral : BidiClass::Ltr;
}

DisplayOrder::DisplayOrder(bool rightToLeft)
    : _rightToLeft(rightToLeft),
      _color(TextBuilder::GetCommandCode(TextBuilder::CommandResetColor)),
      _size(TextBuilder::GetCommandCode(TextBuilder::CommandResetSize)) {}

void DisplayOrder::AppendLine(std::span<const int32_t> line, std::vector<DisplayCode>& target) {
    const size_t start = target.size();
    bool mixed = _rightToLeft;
    for (const int32_t code : line) {
        switch (TextBuilder::CommandOf(code)) {
            case TextBuilder::CommandSetColor:
            case TextBuilder::CommandResetColor: _color = code; break;
            case TextBuilder::CommandSetSize:
            case TextBuilder::CommandResetSize: _size = code; break;
            default: target.push_back({_color, _size, code}); mixed |= IsRightToLeftCode(code);
        }
    }
    if (!mixed) return;
    const std::vector<DisplayCode> source(target.begin() + start, target.end());
    target.resize(start);
    FixDirection(source, target);
}

BidiClass DisplayOrder::ClassOf(int32_t code) const {
    const TextBuilder::Command command = TextBuilder::CommandOf(code);
    if (command == TextBuilder::CommandForceTextDirection || command == TextBuilder::CommandBulletPointIndent) {
        return _rightToLeft ? BidiClass::Rtl : BidiClass::Ltr;
    }
    return GetBidi(code);
}

// Walks from the code that stands leftmost. What is neutral goes with the paragraph, unless it lies between two letters
// of the other direction.
void DisplayOrder::FixDirection(std::span<const DisplayCode> source, std::vector<DisplayCode>& target) const {
    const size_t count = source.size();
    const BidiClass own = _rightToLeft ? BidiClass::Rtl : BidiClass::Ltr;
    const BidiClass other = _rightToLeft ? BidiClass::Ltr : BidiClass::Rtl;
    BidiClass direction = own;
    size_t begin = 0, end = 0;  // of the run, in steps of the walk
    const auto addRun = [&] {
        AddRun(source.subspan(_rightToLeft ? count - end : begin, end - begin), direction, target);
    };
    for (size_t step = 0; step < count; step++) {
        const BidiClass found = ClassOf(source[_rightToLeft ? count - 1 - step : step].Code);
        if (found != direction && (found == own || found == other)) {
            addRun();
            begin = end;
            direction = found;
        }
        if (found == direction || direction == own) end = step + 1;
    }
    end = count;
    addRun();
}

}  // namespace morvik
