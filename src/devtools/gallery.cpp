#include "devtools/gallery.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/drawing/renderer.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace morvik {

using namespace engine;

std::vector<std::string> Gallery::Names() {
    std::vector<std::string> names;
    for (const auto& page : Assets::LoadFolder<Template>("pages")) {
        if (page->Path() == "pages/" + page->Name()) names.push_back(page->Name());  // the others are parts of pages
    }
    std::sort(names.begin(), names.end());
    return names;
}

namespace {

Object& Show(const std::string& name) {
    const auto page = Assets::Load<Template>("pages/" + name);
    if (!page) {
        std::string message = "There is no page \"" + name + "\", but:";
        for (const std::string& known : Gallery::Names()) message += " " + known;
        throw ArgumentException(message);
    }
    Object& canvas = Object::Create("MainCanvas");
    canvas.SetTag("MainCanvas");
    canvas.Add<Canvas>();
    page->Instantiate(&canvas);
    return canvas;
}

// A third of the size: each pixel the mean of nine.
void PutThumbnail(Picture& sheet, const Picture& page, int32_t left, int32_t bottom) {
    for (int32_t y = 0; y < page.Height / 3; y++) {
        for (int32_t x = 0; x < page.Width / 3; x++) {
            int32_t sums[3] = {};
            for (int32_t i = 0; i < 9; i++) {
                const Color32 pixel = page.Pixels[static_cast<size_t>((y * 3 + i / 3) * page.Width + x * 3 + i % 3)];
                sums[0] += pixel.r, sums[1] += pixel.g, sums[2] += pixel.b;
            }
            const auto mean = [](int32_t sum) { return static_cast<uint8_t>(sum / 9); };
            sheet.Pixels[static_cast<size_t>((bottom + y) * sheet.Width + left + x)] =
                Color32(mean(sums[0]), mean(sums[1]), mean(sums[2]));
        }
    }
}

}  // namespace

void Gallery::Open(const std::string& page) { Show(page); }

void Gallery::DrawSheet(const std::string& file, int frames) {
    constexpr int32_t Columns = 6, Gap = 12;
    const std::vector<std::string> names = Names();
    const Vector2 screen = Device::Current().ScreenSize;
    const auto width = static_cast<int32_t>(screen.x) / 3 + Gap, height = static_cast<int32_t>(screen.y) / 3 + Gap;
    const auto rows = (static_cast<int32_t>(names.size()) + Columns - 1) / Columns;

    Picture sheet{Columns * width + Gap, rows * height + Gap, {}};
    sheet.Pixels.assign(static_cast<size_t>(sheet.Width) * static_cast<size_t>(sheet.Height), Color32(40, 36, 52));
    for (int32_t i = 0; i < static_cast<int32_t>(names.size()); i++) {
        Object& page = Show(names[static_cast<size_t>(i)]);
        for (int frame = 0; frame < frames; frame++) World::Current().RunFrame();
        const Picture picture = Renderer::Current().TakePicture();
        if (picture.Pixels.empty()) throw InvalidOperationException("There is no device to draw with");
        PutThumbnail(sheet, picture, Gap + i % Columns * width, Gap + (rows - 1 - i / Columns) * height);
        page.Destroy();
    }
    if (!WriteFile(file, sheet.EncodePng())) throw InputOutputException("Cannot write " + file);
}

}  // namespace morvik
