#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/asset.h"

namespace morvik::engine {

enum class TextureFilter : uint8_t { Point, Bilinear, Mipmapped };  // the last for pictures that are shown much reduced
enum class TextureWrap : uint8_t { Clamp, Repeat };

// A picture in memory: rows of RGBA pixels, the lowest row first.
struct Picture {
    static constexpr int32_t MaxSide = 8192;  // no phone holds more

    int32_t Width = 0;
    int32_t Height = 0;
    std::vector<Color32> Pixels;

    Color32 At(int32_t x, int32_t y) const { return Pixels[static_cast<size_t>(y) * Width + x]; }

    // PNG or JPEG bytes. Throws with what is wrong; sizes that no device can hold are refused before memory is taken.
    static Picture Decode(std::string_view bytes);
    static Picture DecodeSize(std::string_view bytes);  // without pixels
    std::string EncodePng() const;
    Picture Halved() const;  // each pixel from four, weighted by their opacity: clear ones lend no colour
};

// A picture for drawing. It is kept in memory too, as pixels or as its PNG, and uploaded when it is first drawn or was
// changed, so that textures work without a display and come back after the device has lost them.
class Texture : public Asset {
public:
    explicit Texture(Picture picture, TextureFilter filter = TextureFilter::Bilinear,
                     TextureWrap wrap = TextureWrap::Clamp);
    // Of a PNG that is decoded when its pixels are first needed: what is never drawn costs no time.
    Texture(std::string png, TextureFilter filter, TextureWrap wrap);
    ~Texture() override;

    int32_t Width() const { return _picture.Width; }
    int32_t Height() const { return _picture.Height; }
    Vector2 Size() const { return {static_cast<float>(Width()), static_cast<float>(Height())}; }
    const Picture& Pixels() const;
    TextureWrap Wrap() const { return _wrap; }
    // Beside the frames, so that the first drawing need not. `done` is called at once when there is nothing to do.
    static void Decode(const std::shared_ptr<Texture>& texture, std::function<void()> done);

    // Row 0 is the bottom row. Only the changed rows are uploaded again.
    void Write(int32_t x, int32_t y, int32_t width, int32_t height, std::span<const Color32> pixels);

    static const std::shared_ptr<Texture>& White();  // 1 x 1

private:
    friend class GlDevice;
    mutable Picture _picture;
    mutable std::shared_ptr<const std::string> _png;  // until it is written to
    TextureFilter _filter;
    TextureWrap _wrap;
    uint32_t _device = 0;  // the device's number for it
    int32_t _dirtyMinY = 0;
    int32_t _dirtyMaxY = 0;
};

// A part of a texture, drawn at a size of its own.
class Sprite : public Asset {
public:
    // At this density a pixel of the picture is a unit of the canvas.
    static constexpr float NativePixelsPerUnit = 100;

    // Mesh vertices in sprite units: pixels / PixelsPerUnit around the pivot. A plain rectangle has four: top left, top
    // right, bottom left, bottom right.
    struct Geometry {
        std::vector<Vector2> Vertices;
        std::vector<Vector2> Uv;
        std::vector<uint16_t> Triangles;  // clockwise
    };

    Sprite(std::shared_ptr<engine::Texture> texture, morvik::Rect pixels, Vector2 pivot = {0.5f, 0.5f},
           Vector4 border = {}, float pixelsPerUnit = NativePixelsPerUnit);

    const std::shared_ptr<engine::Texture>& Texture() const { return _texture; }
    float PixelsPerUnit() const { return _pixelsPerUnit; }
    Vector2 Pivot() const { return _pivot; }  // share of the rectangle
    morvik::Rect UvRect() const;

    // In pixels. The rectangle counts from the texture's lower left corner; the border tells what a sliced image does
    // not stretch: left, bottom, right, top.
    const morvik::Rect& Pixels() const { return _pixels; }
    Vector2 Size() const { return _pixels.Size(); }
    Vector4 Border() const { return _border; }

    // In units of the canvas.
    Vector2 NativeSize() const { return Size() * (NativePixelsPerUnit / _pixelsPerUnit); }
    Vector4 NativeBorder() const { return _border * (NativePixelsPerUnit / _pixelsPerUnit); }

    const Geometry& Mesh() const { return _mesh; }
    void SetMesh(Geometry mesh) { _mesh = std::move(mesh); }

private:
    std::shared_ptr<engine::Texture> _texture;
    morvik::Rect _pixels;
    Vector2 _pivot;
    Vector4 _border;
    float _pixelsPerUnit;
    Geometry _mesh;
};

void RegisterPictureKinds();  // as kinds of assets

}  // namespace morvik::engine
