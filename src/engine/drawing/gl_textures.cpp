// The textures that the device holds.

#include <algorithm>
#include <future>

#include <GLES3/gl3.h>

#include "core/support/errors.h"
#include "engine/drawing/gl_program.h"
#include "engine/drawing/late_decoding.h"

namespace morvik::engine {

namespace {

constexpr int32_t ArtWidth = 1080;   // of the screens that it is drawn for
constexpr int32_t MipmapLevels = 2;  // the packed pages keep neighbours that far apart

}  // namespace

// Expects a texture that has a place on the device, since place 0 stands for none and must not
// reach the free list. The emptied entry stays in the array, so the numbers of the other textures
// remain valid.
void GlDevice::Forget(Texture& texture) {
    if (!_current) return;
    DeviceTexture& held = _current->_textures[texture._device];
    glDeleteTextures(1, &held.Id);
    if (held.Framebuffer != 0) glDeleteFramebuffers(1, &held.Framebuffer);
    held = {};
    _current->_freeTextures.push_back(texture._device);
    texture._device = 0;
}

// Does nothing for a texture that is there and has no changed rows, sends only the changed rows of
// one that is there, and makes a new one otherwise. The reference may be lost at the next Upload,
// which can grow _textures.
GlDevice::DeviceTexture& GlDevice::Upload(Texture& texture) {
    if (Keep(texture) && texture._dirtyMinY == texture._dirtyMaxY) return _textures[texture._device];
    const Picture& whole = texture.Pixels();
    const bool halved = _halvesArt && texture._png && texture._filter != TextureFilter::Point;
    const Picture smaller = halved ? whole.Halved() : Picture();
    const Picture& picture = halved ? smaller : whole;
    const bool mipmapped = texture._filter == TextureFilter::Mipmapped;
    if (texture._device == 0) {
        if (_freeTextures.empty()) {
            // The array starts with one unused entry, so the first texture gets 1.
            texture._device = static_cast<uint32_t>(_textures.size());
            _textures.emplace_back();
        } else {
            texture._device = _freeTextures.back();
            _freeTextures.pop_back();
        }
        DeviceTexture& held = _textures[texture._device];
        held.Owner = &texture;
        held.LastUse = _drawings;
        held.Halved = halved;
        glGenTextures(1, &held.Id);
        glBindTexture(GL_TEXTURE_2D, held.Id);
        const int32_t near = texture._filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
        const int32_t wrap = texture._wrap == TextureWrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmapped ? GL_LINEAR_MIPMAP_LINEAR : near);
        // With a mipmap filter OpenGL samples a texture properly only when all levels up to this
        // one exist, and the loop below makes no more.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, mipmapped ? MipmapLevels : 0);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        // Without pixels this only reserves the room, and the content is undefined until something
        // is drawn.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.Width, picture.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     picture.Pixels.empty() ? nullptr : picture.Pixels.data());
    } else {
        glBindTexture(GL_TEXTURE_2D, _textures[texture._device].Id);
        // The end row is not included: rows 10 to 14 of a picture 256 wide start at pixel 2560 and
        // are 4 rows.
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture._dirtyMinY, picture.Width, texture._dirtyMaxY - texture._dirtyMinY,
                        GL_RGBA, GL_UNSIGNED_BYTE,
                        &picture.Pixels[static_cast<size_t>(texture._dirtyMinY) * picture.Width]);
    }
    texture._dirtyMinY = texture._dirtyMaxY = 0;
    Picture half;
    // Each level is made from the one before, 1024 to 512 to 256, and whole even when few rows
    // changed.
    for (int32_t level = 1; level <= MipmapLevels && mipmapped; level++) {
        half = (level == 1 ? picture : half).Halved();
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, half.Width, half.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     half.Pixels.data());
    }
    // A new vector gives the memory back, where clear() would keep it. It must come after the last
    // use of the pixels above.
    if (texture._png) texture._picture.Pixels = std::vector<Color32>();  // they can be decoded again
    return _textures[texture._device];
}

// A new screen brings several pages at once. They are decoded side by side while the device takes those before them.
void GlDevice::UploadMissing(std::span<const Batch> batches) {
    std::vector<Texture*> missing;
    for (const Batch& batch : batches) {
        for (const std::shared_ptr<Texture>& texture : batch.Pictures) {
            if (!texture || texture->_device != 0 || !texture->_png || !texture->_picture.Pixels.empty()) continue;
            // Several batches can share a page, which is to be decoded once.
            if (std::ranges::find(missing, texture.get()) == missing.end()) missing.push_back(texture.get());
        }
    }
    // A single one gains nothing here and is left to Bind.
    if (missing.size() < 2) return;

    constexpr size_t AtOnce = 4;  // each takes up to 16 MB meanwhile
    std::vector<std::future<Picture>> decoded;
    // Upload binds to the active unit, so this keeps it from replacing the textures of elements,
    // clips or mask.
    glActiveTexture(GL_TEXTURE0 + MainUnit);
    for (size_t i = 0; i < missing.size(); i++) {
        // The size of decoded is also the number of the next page to start. Pages 0 to 3 start at
        // once, and page 4 only when page 0 has been taken.
        while (decoded.size() < std::min(i + AtOnce, missing.size())) {
            decoded.push_back(
                std::async(std::launch::async, Picture::Decode, std::string_view(*missing[decoded.size()]->_png)));
        }
        try {
            // An exception from the decoding thread comes out here. OpenGL is called from this
            // thread only.
            missing[i]->_picture = decoded[i].get();
            DecodedLate.Fire(*missing[i]);
        } catch (const FormatException&) {
            // The upload meets the damage again, and tells of it.
        }
        Upload(*missing[i]);
    }
}

bool GlDevice::Keep(Texture& texture) {
    if (texture._device != 0) _current->_textures[texture._device].LastUse = _current->_drawings;
    return texture._device != 0;
}

// Pictures that can be decoded again leave the device, those first that were not drawn for longest.
void GlDevice::MakeRoom() {
    constexpr int64_t MostPixels = 24'000'000;
    while (true) {
        // Counted anew after each removal. Pages of 2048 x 2048 have 4,194,304 pixels: five fit,
        // and a sixth makes 25,165,824, which is too many. Mipmaps are not counted.
        int64_t pixels = 0;
        const DeviceTexture* oldest = nullptr;
        for (const DeviceTexture& held : _textures) {
            if (!held.Owner || !held.Owner->_png) continue;
            pixels += static_cast<int64_t>(held.Owner->Width()) * held.Owner->Height() / (held.Halved ? 4 : 1);
            if (!oldest || held.LastUse < oldest->LastUse) oldest = &held;
        }
        // When even the oldest belongs to the current drawing, all are needed and the limit is
        // exceeded. Without any such picture pixels is 0, so oldest is not read.
        if (pixels <= MostPixels || oldest->LastUse == _drawings) return;
        Forget(*oldest->Owner);
    }
}

// A screen half as wide shows no more than every other pixel of the art. It comes whole again when a window grows.
void GlDevice::HalveArtFor(int32_t screenWidth) {
    const bool isNarrow = screenWidth <= ArtWidth / 2;
    // Goes on only when the width crosses 540, in either direction. The forgotten pictures come
    // back in the other size at their next Upload.
    if (std::exchange(_halvesArt, isNarrow) == isNarrow) return;
    for (const DeviceTexture& held : _textures) {
        if (held.Owner && held.Owner->_png) Forget(*held.Owner);
    }
}

void GlDevice::Bind(uint32_t unit, Texture& texture) {
    glActiveTexture(GL_TEXTURE0 + unit);
    // The unit is chosen first because Upload may bind too. Binding here is still needed, as
    // Upload returns early for an unchanged texture.
    glBindTexture(GL_TEXTURE_2D, Upload(texture).Id);
}

void GlDevice::BindPicture(uint32_t unit, const Material& material, Texture* picture) {
    if (!picture) picture = material.GetTexture("_MainTex").get();
    Bind(unit, picture ? *picture : *Texture::White());
}

}  // namespace morvik::engine
