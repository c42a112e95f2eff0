#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace morvik {

// Whether a letter is written from right to left. None for what takes its direction from its neighbours: signs, digits,
// spaces, commands.
std::optional<bool> IsRightToLeftLetter(int32_t code);

// Something to draw, with the colour and size commands that hold for it: reordering cannot part them.
struct DisplayCode {
    int32_t Color;
    int32_t Size;
    int32_t Code;
};

// Turns lines, one after the other, into what is drawn from left to right, by Unicode's rules for mixed directions.
class DisplayOrder {
public:
    explicit DisplayOrder(bool rightToLeft);
    void AppendLine(std::span<const int32_t> line, std::vector<DisplayCode>& target);

private:
    void Reorder(std::span<DisplayCode> line) const;

    bool _rightToLeft;
    int32_t _color;
    int32_t _size;
};

}  // namespace morvik
