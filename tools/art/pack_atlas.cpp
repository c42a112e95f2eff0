// pack_atlas SOURCE OUTPUT            packs all pictures of SOURCE into pages
// pack_atlas --sheet FILE SOURCE [WORD...]   draws the pictures whose names hold one of the words onto one sheet
//
// OUTPUT/index.json tells where each picture is:
//
//   {"pages": [{"file": "ui-0.png", "width": 1024, "height": 612}, ...],
//    "sprites": {
//     "button_green": {"page": 3, "rect": [4, 4, 96, 116], "border": [36, 44, 36, 36], "pivot": [0.5, 0.5],
//                      "pixelsPerUnit": 100}, ...}}
//
//   rect           left, top, width, height in pixels; the top row of a page is row 0
//   border         left, bottom, right, top in pixels; all 0 when the picture is not sliced
//   pivot          x and y in shares of the size, from the lower left corner
//   pixelsPerUnit  100: a pixel is a unit of the 1080 x 1920 canvas; 50: a pixel is two units wide
//
// Pages are RGBA PNGs of at most 2048 x 2048 with straight alpha. Each folder of pictures has pages of its own, so that
// the boot scene loads only "boot-0.png". Around each picture its edge is repeated for 4 pixels: neither linear filters
// nor two mipmap levels reach a neighbour. A picture of `data-page="own"` is a page without that edge, so that a shader
// can repeat it: "noise.png".

#include <stdlib.h>
#include <zlib.h>
#include <algorithm>
#include <map>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <thread>

#include "tools/art/picture.h"
#include "tools/art/sheet.h"

static unsigned char* Compress(unsigned char* data, int size, int* compressedSize, int) {
    uLongf length = compressBound(size);
    auto* compressed = static_cast<unsigned char*>(malloc(length));
    compress2(compressed, &length, data, size, 6);
    *compressedSize = static_cast<int>(length);
    return compressed;
}

#define STBIW_ZLIB_COMPRESS Compress
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include <stb/stb_rect_pack.h>

namespace morvik::art {
namespace {

namespace fs = std::filesystem;

constexpr int PageSize = 2048;
constexpr int Padding = 4;

struct Page {
    std::string File;
    int Width = 0;
    int Height = 0;
    std::vector<stbrp_rect> Rects;  // the padding is within; the id is the picture's number
};

template <class Work>
void InParallel(size_t count, Work work) {
    std::atomic<size_t> next = 0;
    std::vector<std::jthread> threads(std::min<size_t>(count, std::max(1u, std::thread::hardware_concurrency())));
    for (std::jthread& thread : threads) {
        thread = std::jthread([&] {
            for (size_t i; (i = next++) < count;) work(i);
        });
    }
}

// Takes those `rects` onto the page that fit, and leaves the others.
Page FillPage(std::vector<stbrp_rect>& rects) {
    Page best;
    for (int width = 256; width <= PageSize; width += 256) {
        stbrp_context context;
        std::vector<stbrp_node> nodes(width);
        stbrp_init_target(&context, width, PageSize, nodes.data(), width);
        Page page;
        page.Rects = rects;
        stbrp_pack_rects(&context, page.Rects.data(), static_cast<int>(page.Rects.size()));
        std::erase_if(page.Rects, [](const stbrp_rect& rect) { return !rect.was_packed; });
        for (const stbrp_rect& rect : page.Rects) {
            page.Width = std::max(page.Width, rect.x + rect.w);
            page.Height = std::max(page.Height, rect.y + rect.h);
        }
        bool more = page.Rects.size() > best.Rects.size();
        bool smaller = page.Width * page.Height < best.Width * best.Height;
        if (more || (smaller && page.Rects.size() == best.Rects.size())) best = page;
    }
    std::erase_if(rects, [&](const stbrp_rect& rect) {
        return std::any_of(best.Rects.begin(), best.Rects.end(), [&](auto& taken) { return taken.id == rect.id; });
    });
    return best;
}

std::vector<Page> Arrange(const std::vector<Picture>& pictures) {
    std::vector<Page> pages;
    std::map<std::string, std::vector<stbrp_rect>> folders;
    for (size_t i = 0; i < pictures.size(); ++i) {
        const Picture& picture = pictures[i];
        stbrp_rect rect{};
        rect.id = static_cast<int>(i);
        if (picture.OwnPage) {
            rect.w = picture.Width;
            rect.h = picture.Height;
            pages.push_back({picture.Name + ".png", rect.w, rect.h, {rect}});
        } else {
            rect.w = picture.Width + 2 * Padding;
            rect.h = picture.Height + 2 * Padding;
            folders[picture.Folder].push_back(rect);
        }
    }
    for (auto& [folder, rects] : folders) {
        for (int number = 0; !rects.empty(); ++number) {
            pages.push_back(FillPage(rects));
            pages.back().File = folder + "-" + std::to_string(number) + ".png";
        }
    }
    return pages;
}

uint32_t Straight(uint32_t pixel) {
    uint32_t alpha = pixel >> 24;
    auto channel = [&](int shift) {
        return alpha ? std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha) : 0;
    };
    return alpha << 24 | channel(0) << 16 | channel(8) << 8 | channel(16);  // red is the lowest byte of a PNG's pixel
}

// Gives clear pixels beside the picture its colour, so that a linear filter does not draw a dark rim there.
void SpreadColours(Bitmap& bitmap) {
    std::vector<uint32_t> old = bitmap.Pixels;
    for (int y = 0; y < bitmap.Height; ++y) {
        for (int x = 0; x < bitmap.Width; ++x) {
            uint32_t& pixel = bitmap.Pixels[size_t(y) * bitmap.Width + x];
            if (pixel != 0) continue;
            uint32_t sum[3]{}, count = 0;
            for (int row = std::max(0, y - 1); row <= std::min(bitmap.Height - 1, y + 1); ++row) {
                for (int column = std::max(0, x - 1); column <= std::min(bitmap.Width - 1, x + 1); ++column) {
                    uint32_t near = old[size_t(row) * bitmap.Width + column];
                    if (near == 0) continue;
                    ++count;
                    for (int i = 0; i < 3; ++i) sum[i] += near >> 8 * i & 255;
                }
            }
            if (count) pixel = sum[0] / count | sum[1] / count << 8 | sum[2] / count << 16;
        }
    }
}

// False when the disk does not take it.
bool WritePage(const Page& page, const std::vector<Bitmap>& bitmaps, const fs::path& file) {
    std::vector<uint32_t> pixels(size_t(page.Width) * page.Height);
    for (const stbrp_rect& rect : page.Rects) {
        const Bitmap& bitmap = bitmaps[rect.id];
        int padding = (rect.w - bitmap.Width) / 2;
        for (int y = 0; y < rect.h; ++y) {
            const uint32_t* from = &bitmap.Pixels[size_t(std::clamp(y - padding, 0, bitmap.Height - 1)) * bitmap.Width];
            uint32_t* to = &pixels[size_t(rect.y + y) * page.Width + rect.x];
            std::fill_n(to, padding, from[0]);
            std::copy_n(from, bitmap.Width, to + padding);
            std::fill_n(to + padding + bitmap.Width, padding, from[bitmap.Width - 1]);
        }
    }
    stbi_write_force_png_filter = 0;  // flat colours pack best as they are, and load twice as fast
    int size = 0;
    unsigned char* png = stbi_write_png_to_mem(reinterpret_cast<unsigned char*>(pixels.data()), page.Width * 4,
                                               page.Width, page.Height, 4, &size);
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<char*>(png), size);
    free(png);
    return !stream.flush().fail();
}

void WriteIndex(const std::vector<Page>& pages, const std::vector<Picture>& pictures, const fs::path& file) {
    std::vector<std::pair<size_t, stbrp_rect>> places(pictures.size());
    std::ofstream index(file);
    index << "{\"pages\": [";
    for (size_t i = 0; i < pages.size(); ++i) {
        index << (i ? ",\n" : "\n") << "  {\"file\": \"" << pages[i].File << "\", \"width\": " << pages[i].Width
              << ", \"height\": " << pages[i].Height << "}";
        for (const stbrp_rect& rect : pages[i].Rects) places[rect.id] = {i, rect};
    }
    index << "],\n \"sprites\": {";
    for (size_t i = 0; i < pictures.size(); ++i) {
        const Picture& picture = pictures[i];
        const auto& [page, rect] = places[i];
        const auto& border = picture.Border;
        int padding = (rect.w - picture.Width) / 2;
        index << (i ? ",\n" : "\n") << "  \"" << picture.Name << "\": {\"page\": " << page << ", \"rect\": ["
              << rect.x + padding << ", " << rect.y + padding << ", " << picture.Width << ", " << picture.Height
              << "], \"border\": [" << border[0] << ", " << border[1] << ", " << border[2] << ", " << border[3]
              << "], \"pivot\": [" << picture.Pivot[0] << ", " << picture.Pivot[1]
              << "], \"pixelsPerUnit\": " << 100 * picture.Density << "}";
    }
    index << "}}\n";
    if (!index.flush()) throw std::runtime_error("cannot write " + file.string());
}

std::vector<Bitmap> DrawAll(const std::vector<Picture>& pictures, Problems& problems) {
    std::vector<Bitmap> bitmaps(pictures.size());
    std::vector<Problems> found(pictures.size());
    InParallel(pictures.size(), [&](size_t i) { bitmaps[i] = Draw(pictures[i], found[i]); });
    for (Problems& more : found) problems.insert(problems.end(), more.begin(), more.end());
    return bitmaps;
}

// Two tones of one drawing share its faults.
bool Report(Problems& problems) {
    std::sort(problems.begin(), problems.end());
    problems.erase(std::unique(problems.begin(), problems.end()), problems.end());
    for (const std::string& problem : problems) std::cerr << problem << '\n';
    return !problems.empty();
}

int Pack(const fs::path& source, const fs::path& output) {
    Problems problems;
    std::vector<Picture> pictures = ReadPictures(source, problems);
    for (const Picture& picture : pictures) {
        if (std::max(picture.Width, picture.Height) + 2 * Padding <= PageSize) continue;
        problems.push_back(picture.File + ":1: the picture is larger than a page");
    }
    std::vector<Bitmap> bitmaps = DrawAll(pictures, problems);
    if (Report(problems)) return 1;

    std::vector<Page> pages = Arrange(pictures);
    InParallel(bitmaps.size(), [&](size_t i) {
        for (uint32_t& pixel : bitmaps[i].Pixels) pixel = Straight(pixel);
        SpreadColours(bitmaps[i]);
    });
    fs::create_directories(output);
    std::atomic<bool> written = true;
    InParallel(pages.size(), [&](size_t i) {
        if (!WritePage(pages[i], bitmaps, output / pages[i].File)) written = false;
    });
    if (!written) throw std::runtime_error("cannot write to " + output.string());
    std::ofstream palette(output / "palette.txt");
    for (const auto& [name, colour] : ReadPalette(source / "STYLE.md", problems))
        palette << '\n' << name << ' ' << colour.substr(1);
    WriteIndex(pages, pictures, output / "index.json");
    return 0;
}

int WriteSheet(const fs::path& file, const fs::path& source, const std::vector<std::string>& words) {
    Problems problems;
    std::vector<Picture> pictures = ReadPictures(source, problems);
    std::erase_if(pictures, [&](const Picture& picture) {
        return !words.empty() && std::none_of(words.begin(), words.end(), [&](const std::string& word) {
            return picture.Name.find(word) != std::string::npos || picture.Folder == word;
        });
    });
    std::vector<Bitmap> bitmaps = DrawAll(pictures, problems);
    DrawSheet(pictures, bitmaps, file.string());
    return Report(problems);
}

}  // namespace
}  // namespace morvik::art

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    try {
        if (arguments.size() >= 3 && arguments[0] == "--sheet") {
            return morvik::art::WriteSheet(arguments[1], arguments[2], {arguments.begin() + 3, arguments.end()});
        }
        if (arguments.size() == 2) return morvik::art::Pack(arguments[0], arguments[1]);
    } catch (const std::exception& exception) {
        std::cerr << exception.what() << '\n';
        return 1;
    }
    std::cerr << "usage: pack_atlas SOURCE OUTPUT\n       pack_atlas --sheet FILE SOURCE [WORD...]\n";
    return 2;
}
