#pragma once

#include "tools/art/picture.h"

namespace morvik::art {

// Draws each figure of `pictures` four times side by side: as its drawing is, put together of its limbs, and in two
// hard poses in which a limb that was cut wrongly shows. Red marks where the second differs from the first.
void DrawPoses(const std::vector<Picture>& pictures, const std::vector<Bitmap>& bitmaps, const std::string& file);

}  // namespace morvik::art
