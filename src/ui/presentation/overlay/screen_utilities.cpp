/*
 * Measures the screen against the canvas's reference size and helps with finding views, placing
 * lists and shrinking pictures. No state is kept here: the ratios are worked out anew from the
 * device or the main canvas at each call, so they should not be held across a change of screen
 * size. CreateLowResCopy walks a texture in square blocks of LowResDivisor pixels a side, and
 * MeanOfBlock turns each block into one pixel of the copy.
 */
#include "ui/presentation/overlay/screen_utilities.h"

#include <algorithm>

#include "client/runtime/device_info.h"
#include "engine/device/device.h"
#include "engine/drawing/texture.h"
#include "engine/layout/canvas.h"
#include "engine/scene/object.h"

namespace morvik::CommonUtils {

namespace {

constexpr int32_t LowResDivisor = 4;

// Colours count by their opacity, so that edges take on nothing of what is not seen.
Color32 MeanOfBlock(const engine::Picture& picture, int32_t left, int32_t bottom) {
    int32_t red = 0, green = 0, blue = 0, alpha = 0;
    for (int32_t i = 0; i < LowResDivisor * LowResDivisor; i++) {
        // Positions past the edge repeat the last column or row, so a picture 3 pixels high still
        // gives 16 samples, with its row 2 counted twice.
        const Color32 pixel = picture.At(std::min(left + i % LowResDivisor, picture.Width - 1),
                                         std::min(bottom + i / LowResDivisor, picture.Height - 1));
        red += pixel.r * pixel.a;
        green += pixel.g * pixel.a;
        blue += pixel.b * pixel.a;
        alpha += pixel.a;
    }
    // A fully transparent block has an alpha sum of 0; it becomes clear black instead of a
    // division by zero.
    const auto mean = [](int32_t sum, int32_t count) { return static_cast<uint8_t>(count > 0 ? sum / count : 0); };
    return {mean(red, alpha), mean(green, alpha), mean(blue, alpha), mean(alpha, LowResDivisor * LowResDivisor)};
}

}  // namespace

float ScreenReferenceHorizontalRatio() {
    return engine::Canvas::ReferenceSize.x / engine::Device::Current().ScreenSize.x;
}

float ScreenWidthScaleFactor() { return MainCanvasRectTransform().Size().x / engine::Canvas::ReferenceSize.x; }

engine::Transform& MainCanvasRectTransform() {
    return engine::Found<engine::Object>(DeviceInfo::MainCanvas())->Transform();
}

engine::Object* FindActivityViewTransform(engine::Object* source) {
    for (; source && source->Parent(); source = source->Parent()) {
        if (source->Parent()->Tag() == "MainCanvas") return source;
    }
    return nullptr;
}

float GetScrollItemNormalizedPosition(int32_t index, float itemHeight, float scrollAreaHeight, float contentHeight) {
    const float hidden = contentHeight - scrollAreaHeight;
    // A list that fits has nothing to scroll, and leaving here keeps the division below from a
    // divisor of zero.
    if (hidden <= 0) return 1;
    const float above = (index + 0.5f) * itemHeight - (scrollAreaHeight - itemHeight) / 2;
    return 1 - std::clamp(above / hidden, 0.0f, 1.0f);
}

std::shared_ptr<engine::Sprite> CreateLowResCopy(const engine::Sprite& sprite) {
    const engine::Picture& full = sprite.Texture()->Pixels();
    // Only whole blocks count: a width of 10 gives 2, and columns 8 and 9 are left out. A side
    // shorter than 4 still gives 1 pixel.
    engine::Picture small{std::max(1, full.Width / LowResDivisor), std::max(1, full.Height / LowResDivisor), {}};
    for (int32_t y = 0; y < small.Height; y++) {
        for (int32_t x = 0; x < small.Width; x++) {
            small.Pixels.push_back(MeanOfBlock(full, x * LowResDivisor, y * LowResDivisor));
        }
    }
    const auto texture = std::make_shared<engine::Texture>(std::move(small));
    return std::make_shared<engine::Sprite>(texture, Rect{0, 0, texture->Size().x, texture->Size().y});
}

}  // namespace morvik::CommonUtils
