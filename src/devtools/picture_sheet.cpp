/*
 * Collects pictures as thumbnails and lays them out on one sheet, and also takes pictures of the
 * screen and writes them as PNG files. Add shrinks at once and keeps just the small copy, so the
 * original may go afterwards. Draw changes nothing and can be repeated as more pictures come in.
 */
#include "devtools/picture_sheet.h"

#include <algorithm>

#include "engine/device/device.h"
#include "engine/drawing/renderer.h"

namespace morvik {

// Each pixel the mean of nine.
void PictureSheet::Add(const engine::Picture& picture) {
    // The division drops the rest: 100 by 50 becomes 33 by 16, and the last column and the last
    // two rows are left out.
    engine::Picture small{picture.Width / 3, picture.Height / 3, {}};
    small.Pixels.resize(static_cast<size_t>(small.Width) * small.Height);
    Color32* out = small.Pixels.data();
    for (int32_t y = 0; y < small.Height; y++) {
        const Color32* row = picture.Pixels.data() + y * 3 * picture.Width;
        for (int32_t x = 0; x < small.Width; x++, out++) {
            int32_t red = 0, green = 0, blue = 0;
            for (int32_t i = 0; i < 9; i++) {
                // Here i walks through a block of three by three: i = 5 is its row 1 and column 2.
                const Color32& pixel = row[i / 3 * picture.Width + x * 3 + i % 3];
                red += pixel.r, green += pixel.g, blue += pixel.b;
            }
            *out =
                Color32(static_cast<uint8_t>(red / 9), static_cast<uint8_t>(green / 9), static_cast<uint8_t>(blue / 9));
        }
    }
    _thumbnails.push_back(std::move(small));
}

engine::Picture PictureSheet::Draw() const {
    constexpr int32_t Gap = 12;
    const auto count = static_cast<int32_t>(_thumbnails.size());
    // Eight pictures give 6 columns and (8 + 5) / 6 = 2 rows. The lower bound of 1 avoids a
    // division by zero; without pictures there are 0 rows and the sheet is just the gap, 12 by 12.
    const int32_t columns = std::clamp(count, 1, 6), rows = (count + columns - 1) / columns;
    int32_t width = 0, height = 0;
    for (const engine::Picture& small : _thumbnails) {
        width = std::max(width, small.Width + Gap);
        height = std::max(height, small.Height + Gap);
    }
    engine::Picture sheet{columns * width + Gap, rows * height + Gap, {}};
    sheet.Pixels.assign(static_cast<size_t>(sheet.Width) * sheet.Height, Color32(40, 36, 52));
    for (int32_t i = 0; i < count; i++) {
        const engine::Picture& small = _thumbnails[i];
        // The rows of pictures are placed from the far end of the pixel rows: with two rows, the
        // first picture starts at Gap + height and the seventh at Gap.
        const int32_t left = Gap + i % columns * width, bottom = Gap + (rows - 1 - i / columns) * height;
        for (int32_t y = 0; y < small.Height; y++) {
            std::copy_n(&small.Pixels[y * small.Width], small.Width, &sheet.Pixels[(bottom + y) * sheet.Width + left]);
        }
    }
    return sheet;
}

engine::Picture TakeScreenPicture() {
    engine::Picture picture = engine::Renderer::Current().TakePicture();
    if (picture.Pixels.empty()) throw InvalidOperationException("There is no device to draw the picture with");
    return picture;
}

void WritePng(const std::string& file, const engine::Picture& picture) {
    if (!engine::WriteFile(file, picture.EncodePng())) throw InputOutputException("Cannot write " + file);
}

}  // namespace morvik
