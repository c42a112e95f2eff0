/*
 * Keeps the pixels of textures, given ready or as a PNG that is decoded only when needed, and cuts
 * sprites out of them. At first only the size is read from a PNG; Pixels() decodes it on the spot,
 * Decode() does so in the background, and Write() gives it up for good. A PNG beside empty pixels
 * means that nothing is decoded here, and a _device other than 0 that the GlDevice knows the
 * texture. Sprites work out their mesh once, when they are made.
 */
#include "engine/drawing/texture.h"

#include <algorithm>

#include "core/support/errors.h"
#include "engine/assets/background.h"
#include "engine/drawing/gl_device.h"
#include "engine/drawing/late_decoding.h"
#include "engine/scene/world.h"

namespace morvik::engine {

Texture::Texture(Picture picture, TextureFilter filter, TextureWrap wrap)
    : _picture(std::move(picture)), _filter(filter), _wrap(wrap) {}

Texture::Texture(std::string png, TextureFilter filter, TextureWrap wrap)
    : Texture(Picture::DecodeSize(png), filter, wrap) {
    // The PNG is shared so that a background task can go on reading it after the texture has
    // dropped it or is gone.
    _png = std::make_shared<const std::string>(std::move(png));
}

namespace {

// A broken PNG becomes a clear picture of the same size, so whatever relies on the size still
// holds and the pixels are there as for any other.
Picture DecodeOrClear(const std::string& png) {
    try {
        return Picture::Decode(png);
    } catch (const FormatException& error) {
        EngineLog::Write(LogKind::Error, error.what());
        Picture clear = Picture::DecodeSize(png);
        clear.Pixels.assign(static_cast<size_t>(clear.Width) * clear.Height, Color32(0, 0, 0, 0));
        return clear;
    }
}

}  // namespace

const Picture& Texture::Pixels() const {
    if (_png && _picture.Pixels.empty()) {
        _picture = DecodeOrClear(*_png);
        DecodedLate.Fire(*this);
    }
    return _picture;
}

// May call done at once, before returning, or later, so callers must be ready for both.
void Texture::Decode(const std::shared_ptr<Texture>& texture, std::function<void()> done) {
    if (!texture->_png || !texture->_picture.Pixels.empty() || GlDevice::Keep(*texture)) return done();
    if (!GlDevice::Current()) return World::Post(std::move(done));  // nobody will draw it
    RunInBackground([waiting = std::weak_ptr(texture), png = texture->_png, done]() mutable -> std::function<void()> {
        // The decoding happens while this inner function is being made, thus still in the
        // background; the texture itself is touched only when the function is run. The picture
        // sits behind a shared_ptr so that copying the function does not copy the pixels.
        return [waiting, done = std::move(done), picture = std::make_shared<Picture>(DecodeOrClear(*png))] {
            const auto same = waiting.lock();
            // Meanwhile the texture may have gone, been written to, which clears _png, or reached
            // the device; the result is then dropped, but done is called all the same.
            if (same && same->_png && same->_device == 0) same->_picture = std::move(*picture);
            done();
        };
    });
}

Texture::~Texture() {
    if (_device != 0) GlDevice::Forget(*this);
}

void Texture::Write(int32_t x, int32_t y, int32_t width, int32_t height, std::span<const Color32> pixels) {
    // A part is written over the whole picture, so that must be decoded first.
    Pixels();
    // Subtracting the width instead of adding it to x avoids an overflow. In a texture 64 wide, a
    // part of 16 may start at 48 at most.
    if (x < 0 || y < 0 || width < 0 || height < 0 || x > Width() - width || y > Height() - height ||
        pixels.size() != static_cast<size_t>(width) * static_cast<size_t>(height) ||
        pixels.size() > _picture.Pixels.size()) {  // a render target keeps none
        throw ArgumentException("Pixels for a part that the texture " + Name() + " does not have");
    }
    if (pixels.empty()) return;
    if (_png && _device != 0) GlDevice::Forget(*this);  // which may have it at another size
    _png = nullptr;
    for (int32_t row = 0; row < height; row++) {
        // Rows lie one after another: in a texture 64 wide, x = 3 and y = 2 is pixel 131.
        std::copy_n(&pixels[static_cast<size_t>(row) * width], width,
                    &_picture.Pixels[static_cast<size_t>(y + row) * Width() + x]);
    }
    // Equal limits mean that no rows are waiting. Otherwise the range grows to cover both writes:
    // rows 10 to 12 and then 40 to 44 give 10 to 44, with the untouched ones between.
    const bool clean = _dirtyMinY == _dirtyMaxY;
    _dirtyMinY = clean ? y : std::min(_dirtyMinY, y);
    _dirtyMaxY = clean ? y + height : std::max(_dirtyMaxY, y + height);
    GlDevice::MarkChanged();
}

const std::shared_ptr<Texture>& Texture::White() {
    static const auto white = std::make_shared<Texture>(Picture{1, 1, {{255, 255, 255}}});
    return white;
}

Sprite::Sprite(std::shared_ptr<engine::Texture> texture, morvik::Rect pixels, Vector2 pivot, Vector4 border,
               float pixelsPerUnit)
    : _texture(std::move(texture)), _pixels(pixels), _pivot(pivot), _border(border), _pixelsPerUnit(pixelsPerUnit) {
    const Vector2 size = Size() / _pixelsPerUnit;
    const morvik::Rect uv = UvRect();
    // The pivot is a share of the size and becomes the origin. With a size of 2 by 1 and a pivot
    // of (0.5, 0.5), the corner (0, 1) lands at (-1, 0.5). The triangles below rely on this
    // sequence of corners.
    for (const Vector2 corner : {Vector2{0, 1}, Vector2{1, 1}, Vector2{0, 0}, Vector2{1, 0}}) {
        _mesh.Vertices.push_back((corner - pivot) * size);
        _mesh.Uv.push_back(uv.Min() + corner * uv.Size());
    }
    _mesh.Triangles = {0, 1, 2, 2, 1, 3};
}

// Pixels 64 to 128 of a texture 256 wide give 0.25 to 0.5; without a texture the whole range is
// used.
morvik::Rect Sprite::UvRect() const {
    if (!_texture) return {0, 0, 1, 1};
    const Vector2 size = _texture->Size();
    return morvik::Rect::FromMinMax(_pixels.Min() / size, _pixels.Max() / size);
}

}  // namespace morvik::engine
