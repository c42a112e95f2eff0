/*
 * Decodes PNG and JPEG into pixels, encodes them as PNG and makes half-size copies. Decode first
 * goes through DecodeSize, so a picture with too long a side is refused before memory for its
 * pixels is reserved. PNG data is then read by libpng and the rest by stb, whose writer compresses
 * with zlib through Compress. Pixels are kept with the bottom row first, and both decoders and the
 * encoder have to flip accordingly.
 */
#include <png.h>
#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string>

#include "core/support/errors.h"
#include "engine/drawing/texture.h"

namespace {

// As stb wants it: memory that it frees itself.
unsigned char* Compress(unsigned char* data, int size, int* compressedSize, int) {
    // The upper bound for any input of this size, so the compression cannot run out of room. Null
    // tells stb that it failed.
    uLongf length = compressBound(static_cast<uLong>(size));
    auto* compressed = static_cast<unsigned char*>(std::malloc(length));
    if (!compressed || compress2(compressed, &length, data, static_cast<uLong>(size), Z_BEST_SPEED) != Z_OK) {
        std::free(compressed);
        return nullptr;
    }
    *compressedSize = static_cast<int>(length);
    return compressed;
}

}  // namespace

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STBI_MAX_DIMENSIONS (1 << 24)  // ours is checked first, and says more
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STBI_WRITE_NO_STDIO
// Has to be defined before the writer is included, or stb uses its own compressor.
#define STBIW_ZLIB_COMPRESS Compress
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

namespace morvik::engine {

namespace {

// Row by row into their places: a page of 16 MB is written once, where stb would pass it through four buffers.
Picture DecodePng(std::string_view bytes) {
    // libpng refuses the structure when the version is not filled in.
    png_image image{.version = PNG_IMAGE_VERSION};
    if (png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) {
        image.format = PNG_FORMAT_RGBA;
        Picture picture{static_cast<int32_t>(image.width), static_cast<int32_t>(image.height),
                        std::vector<Color32>(static_cast<size_t>(image.width) * image.height)};
        // A negative stride makes libpng store the bottom row first. It counts components, not
        // pixels: a width of 100 gives -400.
        const int32_t upwards = -4 * picture.Width;
        if (png_image_finish_read(&image, nullptr, picture.Pixels.data(), upwards, nullptr)) return picture;
    }
    // Reached when either the header or the pixels fail; libpng leaves the reason in the message.
    throw FormatException(std::string("Damaged picture: ") + image.message);
}

}  // namespace

// Reads only the header and returns a picture without pixels.
Picture Picture::DecodeSize(std::string_view bytes) {
    const auto* data = reinterpret_cast<const stbi_uc*>(bytes.data());
    const int size = static_cast<int>(bytes.size());
    int width = 0, height = 0, channels = 0;
    if (!stbi_info_from_memory(data, size, &width, &height, &channels)) {
        throw FormatException("Not a PNG or JPEG picture, or one that is far too large");
    }
    if (width < 1 || height < 1 || width > MaxSide || height > MaxSide) {
        throw FormatException("A picture of " + std::to_string(width) + " x " + std::to_string(height) +
                              " pixels; at most " + std::to_string(MaxSide) + " a side");
    }
    return {width, height, {}};
}

Picture Picture::Decode(std::string_view bytes) {
    DecodeSize(bytes);
    if (bytes.starts_with("\x89PNG")) return DecodePng(bytes);
    const auto* data = reinterpret_cast<const stbi_uc*>(bytes.data());
    const int size = static_cast<int>(bytes.size());
    int width = 0, height = 0, channels = 0;
    // Set for this thread only, and on each call, since the flip is a state of stb and not an
    // argument.
    stbi_set_flip_vertically_on_load_thread(true);
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> pixels(
        stbi_load_from_memory(data, size, &width, &height, &channels, 4), stbi_image_free);
    if (!pixels) throw FormatException(std::string("Damaged picture: ") + stbi_failure_reason());

    // Four channels were requested, so even a JPEG arrives as red, green, blue, alpha, the layout
    // that Color32 must have for this cast.
    const auto* colors = reinterpret_cast<const Color32*>(pixels.get());
    return {width, height, {colors, colors + static_cast<size_t>(width) * height}};
}

std::string Picture::EncodePng() const {
    std::string png;
    const auto write = [](void* context, void* data, int size) {
        static_cast<std::string*>(context)->append(static_cast<const char*>(data), static_cast<size_t>(size));
    };
    stbi_write_force_png_filter = 2;  // by the row above; else every row is tried in five ways
    stbi_flip_vertically_on_write(true);
    if (!stbi_write_png_to_func(write, &png, Width, Height, 4, Pixels.data(), Width * 4)) {
        throw InputOutputException("A picture could not be written as PNG");
    }
    return png;
}

// Each new pixel is the mean of a block of 2 x 2. With an odd side the last column or row is
// dropped: 5 pixels become 2.
Picture Picture::Halved() const {
    Picture half{std::max(Width / 2, 1), std::max(Height / 2, 1), {}};
    half.Pixels.reserve(static_cast<size_t>(half.Width) * static_cast<size_t>(half.Height));
    // A side of one pixel has no neighbour, so the step of 0 counts the same pixel twice instead
    // of reading past the end.
    const int32_t right = Width > 1 ? 1 : 0, above = Height > 1 ? Width : 0;
    for (int32_t y = 0; y < half.Height; y++) {
        const Color32* from = &Pixels[static_cast<size_t>(2 * y) * static_cast<size_t>(Width)];
        for (int32_t x = 0; x < half.Width; x++, from += 2) {
            const Color32 a = from[0], b = from[right], c = from[above], d = from[above + right];
            const int32_t opacity = a.a + b.a + c.a + d.a;
            const auto mix = [&](uint8_t Color32::*part) {
                // Colours are weighted by opacity, so that invisible pixels do not darken the
                // edges: one opaque red among three transparent black ones stays 255 red, with an
                // opacity of 63. The plain mean avoids dividing by zero when all are transparent,
                // and gives the same result faster when all are opaque.
                const int32_t sum = opacity == 4 * 255 || opacity == 0
                                        ? (a.*part + b.*part + c.*part + d.*part) / 4
                                        : (a.*part * a.a + b.*part * b.a + c.*part * c.a + d.*part * d.a) / opacity;
                return static_cast<uint8_t>(sum);
            };
            half.Pixels.emplace_back(mix(&Color32::r), mix(&Color32::g), mix(&Color32::b),
                                     static_cast<uint8_t>(opacity / 4));
        }
    }
    return half;
}

}  // namespace morvik::engine
