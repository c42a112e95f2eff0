#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace morvik {

enum class BidiClass : uint8_t { Neutral, Digit, Ltr, Rtl };
BidiClass GetBidi(int32_t code);  // commands and characters beyond U+FFFF are neutral

// Something to draw, with the colour and size commands that hold for it: reordering cannot part them.
struct DisplayCode {
    int32_t Color;
    int32_t Size;
    int32_t Code;
};

// Turns lines, one after the other, into what is drawn from left to right: right-to-left runs are reversed but for
// their numbers, their brackets mirrored.
class DisplayOrder {
public:
    explicit DisplayOrder(bool rightToLeft);
    void AppendLine(std::span<const int32_t> line, std::vector<DisplayCode>& target);

private:
    BidiClass ClassOf(int32_t code) const;
    void FixDirection(std::span<const DisplayCode> source, std::vector<DisplayCode>& target) const;

    bool _rightToLeft;
    int32_t _color;
    int32_t _size;
};

}  // namespace morvik
