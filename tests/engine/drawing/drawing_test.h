/*
 * Gives drawing tests a running engine, a clock that they control, a small renderer off screen and
 * a canvas to put objects on. A test adds images through the helpers, changes them, and calls
 * Draw, which runs one frame and returns its pixels. Points count from the lower left corner, both
 * for placing objects and for reading pixels.
 */
#pragma once

#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "engine/drawing/renderer.h"
#include "engine/engine.h"

namespace morvik {

// GoogleTest calls this to show a colour in a failed expectation. Without the int, a channel of
// one byte would be printed as a character.
inline void PrintTo(Color32 color, std::ostream* out) {
    *out << int{color.r} << ' ' << int{color.g} << ' ' << int{color.b} << ' ' << int{color.a};
}

}  // namespace morvik

namespace morvik::engine {

constexpr Color32 Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255}, Black{0, 0, 0};

// Draws off screen. The picture is the lower left corner of a screen whose units are pixels.
class DrawingTest : public testing::Test {
protected:
    static constexpr int32_t Side = 64;

    DrawingTest() {
        InitializeEngine();
        Clock::Use(std::make_shared<ManualClock>());
        Renderer::Open(Renderer::Target::OffScreen, Side, Side);
        Device::Current().ScreenSize = {1080, 1920};
        _canvas = &Object::Create("Canvas");
        _canvas->Add<Canvas>();
    }
    // Takes the manual clock away again, so it does not reach later tests in this process.
    ~DrawingTest() override { Clock::Use(nullptr); }

    static void Place(Object& object, const Rect& rect) {
        Transform& transform = object.Transform();
        // With both anchors in one point the size delta is the whole size, and with the pivot at
        // the lower left the position is that of this corner. Rect{4, 4, 4, 4} thus covers pixels
        // 4 to 7 both ways.
        transform.SetAnchors({0, 0}, {0, 0});
        transform.SetPivot({0, 0});
        transform.SetSizeDelta(rect.Size());
        transform.SetAnchoredPosition(rect.Min());
    }
    Object& AddObject(const Rect& rect, Object* parent = nullptr) {
        Object& object = Object::Create("object", parent ? parent : _canvas);
        Place(object, rect);
        return object;
    }
    Image& AddImage(const Rect& rect, Color color, Object* parent = nullptr) {
        Image& image = AddObject(rect, parent).Add<Image>();
        image.SetColor(color);
        return image;
    }
    // Of one colour, or of rows of colours, the lowest first.
    static std::shared_ptr<Texture> MakeTexture(int32_t width, std::vector<Color32> pixels) {
        // 6 pixels of width 3 make 2 rows. The number of pixels has to be a multiple of the width.
        const auto height = static_cast<int32_t>(pixels.size()) / width;
        // Point filtering does not mix neighbours, so tests can compare exact colours.
        return std::make_shared<Texture>(Picture{width, height, std::move(pixels)}, TextureFilter::Point);
    }
    static std::shared_ptr<Sprite> MakeSprite(int32_t width, std::vector<Color32> pixels, Vector4 border = {}) {
        auto texture = MakeTexture(width, std::move(pixels));
        // Read before the texture is moved into the sprite, after which the pointer is empty.
        const Vector2 size = texture->Size();
        return std::make_shared<Sprite>(std::move(texture), Rect{0, 0, size.x, size.y}, Vector2{0.5f, 0.5f}, border);
    }

    Picture Draw() {
        _world.RunFrame();
        return Renderer::Current().TakePicture();
    }

    // Members are built before the constructor's body runs, so a world exists when the canvas is
    // created.
    World _world;
    Object* _canvas;
};

}  // namespace morvik::engine
