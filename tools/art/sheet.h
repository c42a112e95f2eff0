// One sheet of many pictures, for the eye: each at 60 pixels on a light and on a dark ground, and at full size. Sliced
// pictures are shown stretched.
#pragma once

#include "tools/art/picture.h"

namespace morvik::art {

void DrawSheet(const std::vector<Picture>& pictures, const std::vector<Bitmap>& bitmaps, const std::string& file);

}  // namespace morvik::art
