// pack_atlas SOURCE OUTPUT [BUNDLES]         packs all pictures of SOURCE into pages; those of each bundle in the same
//                                            way into a folder of its name below BUNDLES
// pack_atlas --sheet FILE SOURCE [WORD...]   draws the pictures whose names hold one of the words onto one sheet
// pack_atlas --poses FILE SOURCE [WORD...]   draws such heroes and enemies in hard poses
//
// OUTPUT/index.json tells where each picture is:
//
//   {"pages": [{"file": "ui-0.png", "width": 1024, "height": 612, "repeats": false}, ...],
//    "sprites": {
//     "button_green": {"page": 3, "rect": [4, 4, 96, 116], "border": [36, 44, 36, 36], "pivot": [0.5, 0.5],
//                      "pixelsPerUnit": 100}, ...}}
//
//   rect           left, top, width, height in pixels; the top row of a page is row 0
//   border         left, bottom, right, top in pixels; all 0 when the picture is not sliced
//   pivot          x and y in shares of the size, from the lower left corner
//   pixelsPerUnit  100: a pixel is a unit of the 1080 x 1920 canvas; 50: a pixel is two units wide
//   outline        only for a tight mesh: rows from the top as y, left, right in pixels; between two lies a trapezoid
//   limbs          only for a figure that moves, which is drawn as these, one above the other: {"name", "on": the limb
//                  that it moves with, or "", "joint": [x, y], "at": [left, top], "rect"}; all but the last count from
//                  the figure's upper left corner, and its own rect tells its size only
//   moves, grid    then too: its set of clips, and the pixels in a unit of its drawing
//
// Pages are RGBA PNGs of at most 2048 x 2048 with straight alpha. Each folder of pictures has pages of its own, so that
// the boot scene loads only "boot-0.png". Around each picture its edge is repeated for 4 pixels: neither linear filters
// nor two mipmap levels reach a neighbour. A picture with a `data-page` is a page without that edge: "noise.png".
//
// Only pictures and pages that are in no cache are made. A broken picture is left out; all others are packed.

#include <stdlib.h>
#include <zlib.h>
#include <algorithm>
#include <map>

#include <atomic>
#include <filesystem>
#include <iostream>
#include <mutex>
#include <set>
#include <sstream>
#include <thread>
#include <utility>

#include "tools/art/cache.h"
#include "tools/art/drawings.h"
#include "tools/art/picture.h"
#include "tools/art/poses.h"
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
// A screen needs few pictures of a folder, and loads whole pages: small ones hold neighbours by name. Left whole are
// the folders that every screen or a battle draws from, where many pages would mean many draw calls, and emoji, which
// have to share a page.
constexpr int SmallPageSize = 512;
constexpr std::string_view FoldersInWholePages[] = {"ui",   "icons", "effects", "board",    "battle",
                                                    "boot", "hud",   "emoji",   "portraits"};
constexpr int Padding = 4;

struct Page {
    std::string File;
    int Width = 0;
    int Height = 0;
    std::vector<stbrp_rect> Rects;  // the padding is within; the id is the picture's number
    bool Repeats = false;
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
Page FillPage(std::vector<stbrp_rect>& rects, int size = PageSize) {
    Page best;
    for (int width = 256; width <= size; width += 256) {
        stbrp_context context;
        std::vector<stbrp_node> nodes(width);
        stbrp_init_target(&context, width, size, nodes.data(), width);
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

// The longest run of neighbours that fits onto a small page. A larger picture gets a page for itself.
Page FillSmallPage(std::vector<stbrp_rect>& rects) {
    const bool large = std::max(rects[0].w, rects[0].h) > SmallPageSize;
    Page best;
    for (size_t count = 1; count <= (large ? 1 : rects.size()); ++count) {
        std::vector<stbrp_rect> run(rects.begin(), rects.begin() + count);
        Page page = FillPage(run, large ? PageSize : SmallPageSize);
        if (!run.empty()) break;
        best = page;
    }
    rects.erase(rects.begin(), rects.begin() + best.Rects.size());
    return best;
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

// What is painted of a picture: left, top, width, height.
using Extent = std::array<int, 4>;

Extent FindExtent(const Bitmap& bitmap) {
    int left = bitmap.Width, top = bitmap.Height, right = 0, bottom = 0;
    for (int y = 0; y < bitmap.Height; ++y) {
        for (int x = 0; x < bitmap.Width; ++x) {
            if (bitmap.Pixels[size_t(y) * bitmap.Width + x] >> 24 == 0) continue;
            left = std::min(left, x), right = std::max(right, x + 1);
            top = std::min(top, y), bottom = y + 1;
        }
    }
    if (right <= left) return {};
    constexpr int Clear = 2;  // so that a turned edge is as soft as a painted one
    left = std::max(0, left - Clear), top = std::max(0, top - Clear);
    return {left, top, std::min(bitmap.Width, right + Clear) - left, std::min(bitmap.Height, bottom + Clear) - top};
}

Bitmap Cut(const Bitmap& whole, const Extent& extent) {
    const auto [left, top, width, height] = extent;
    Bitmap part{width, height, {}};
    for (int y = top; y < top + height; ++y) {
        const auto row = whole.Pixels.begin() + size_t(y) * whole.Width + left;
        part.Pixels.insert(part.Pixels.end(), row, row + width);
    }
    return part;
}

// The pictures as they lie on pages, from the cache or else drawn. Any thread may ask.
class Easel {
public:
    explicit Easel(const std::vector<Picture>& pictures) : _pictures(pictures), _fresh(pictures.size()) {
        for (const Picture& picture : pictures) {
            std::ostringstream all;
            all << picture.Width << ' ' << picture.Height << ' ' << picture.Outline << picture.Style << picture.Svg;
            _keys.push_back(Cache::Key(all.str()));
        }
    }

    const art::Cache& Cache() const { return _cache; }
    const std::string& Key(size_t number) const { return _keys[number]; }

    // Draws it unless that was done before.
    void Prepare(size_t number, Problems& problems) {
        if (!_cache.Holds(_keys[number])) _fresh[number] = DrawAnew(number, problems);
    }

    Extent ExtentOf(size_t number) const {
        const Picture& picture = _pictures[number];
        if (picture.FigureOf.empty()) return {0, 0, picture.Width, picture.Height};
        const std::string key = Cache::Key("extent with edge " + _keys[number]);
        Extent extent{};
        std::istringstream stored(_cache.Read(key));
        for (int& side : extent) stored >> side;
        if (stored) return extent;
        extent = FindExtent(Whole(number));
        std::ostringstream text;
        for (const int side : extent) text << side << ' ';
        _cache.Write(key, text.str());
        return extent;
    }

    Bitmap Get(size_t number) const {
        return _pictures[number].FigureOf.empty() ? Whole(number) : Cut(Whole(number), ExtentOf(number));
    }

private:
    Bitmap Whole(size_t number) const {
        const Picture& picture = _pictures[number];
        const std::string stored = _fresh[number].empty() ? _cache.Read(_keys[number]) : _fresh[number];
        Problems none;  // it was sound before
        const std::string packed = stored.empty() ? DrawAnew(number, none) : stored;
        Bitmap bitmap{picture.Width, picture.Height, std::vector<uint32_t>(size_t(picture.Width) * picture.Height)};
        uLongf length = bitmap.Pixels.size() * 4;
        uncompress(reinterpret_cast<Bytef*>(bitmap.Pixels.data()), &length,
                   reinterpret_cast<const Bytef*>(packed.data()), packed.size());
        return bitmap;
    }

    std::string DrawAnew(size_t number, Problems& problems) const {
        Bitmap bitmap = Draw(_pictures[number], problems);
        for (uint32_t& pixel : bitmap.Pixels) pixel = Straight(pixel);
        SpreadColours(bitmap);
        uLongf length = compressBound(bitmap.Pixels.size() * 4);
        std::string packed(length, 0);
        compress2(reinterpret_cast<Bytef*>(packed.data()), &length,
                  reinterpret_cast<const Bytef*>(bitmap.Pixels.data()), bitmap.Pixels.size() * 4, 1);
        packed = packed.substr(0, length);
        if (problems.empty()) _cache.Write(_keys[number], packed);
        return packed;
    }

    art::Cache _cache;
    const std::vector<Picture>& _pictures;
    std::vector<std::string> _keys;
    std::vector<std::string> _fresh;  // deflated
};

std::vector<Page> Arrange(const std::vector<Picture>& pictures, const std::vector<size_t>& chosen, const Easel& easel) {
    std::vector<Page> pages;
    std::map<std::string, std::vector<stbrp_rect>> folders;
    for (const size_t i : chosen) {
        const Picture& picture = pictures[i];
        stbrp_rect rect{};
        rect.id = static_cast<int>(i);
        if (!picture.Limbs.empty()) continue;
        if (picture.OwnPage) {
            rect.w = picture.Width;
            rect.h = picture.Height;
            pages.push_back({picture.Name + ".png", rect.w, rect.h, {rect}, picture.Repeats});
        } else {
            const Extent extent = easel.ExtentOf(i);
            rect.w = extent[2] + 2 * Padding;
            rect.h = extent[3] + 2 * Padding;
            folders[picture.FigureOf.empty() ? picture.Folder : picture.FigureOf].push_back(rect);
        }
    }
    for (auto& [folder, rects] : folders) {
        const bool whole = !pictures[rects[0].id].FigureOf.empty() ||  // its limbs share a page
                           std::ranges::find(FoldersInWholePages, folder) != std::end(FoldersInWholePages);
        if (!whole) std::ranges::sort(rects, {}, [&](const stbrp_rect& rect) { return pictures[rect.id].Name; });
        for (int number = 0; !rects.empty(); ++number) {
            pages.push_back(whole ? FillPage(rects) : FillSmallPage(rects));
            pages.back().File = folder + "-" + std::to_string(number) + ".png";
        }
    }
    return pages;
}

std::string EncodePage(const Page& page, const Easel& easel) {
    std::vector<uint32_t> pixels(size_t(page.Width) * page.Height);
    for (const stbrp_rect& rect : page.Rects) {
        const Bitmap bitmap = easel.Get(rect.id);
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
    const std::string bytes(reinterpret_cast<char*>(png), size);
    free(png);
    return bytes;
}

std::string PageBytes(const Page& page, const Easel& easel) {
    std::ostringstream all;
    for (const stbrp_rect& rect : page.Rects)
        all << easel.Key(rect.id) << rect.x << ' ' << rect.y << ' ' << rect.w << ' ';
    const std::string key = Cache::Key(all.str());
    std::string bytes = easel.Cache().Read(key);
    if (bytes.empty()) easel.Cache().Write(key, bytes = EncodePage(page, easel));
    return bytes;
}

// Cuts what is painted into bands. The line between two is as wide as the wider of them, so that nothing is cut off.
std::string TraceOutline(const Bitmap& bitmap) {
    constexpr int Bands = 12;
    const auto painted = [&](int x, int y) { return bitmap.Pixels[size_t(y) * bitmap.Width + x] >> 24 != 0; };
    const auto extent = [&](int top, int bottom) {
        std::pair<int, int> found{bitmap.Width, 0};
        for (int y = top; y < bottom; ++y) {
            for (int x = 0; x < bitmap.Width; ++x) {
                if (painted(x, y)) found = {std::min(found.first, x), std::max(found.second, x + 1)};
            }
        }
        return found;
    };
    int top = 0, bottom = bitmap.Height;
    while (top + 1 < bottom && extent(top, top + 1).second == 0) ++top;
    while (top + 1 < bottom && extent(bottom - 1, bottom).second == 0) --bottom;
    const auto line = [&](int i) { return top + (bottom - top) * std::clamp(i, 0, Bands) / Bands; };
    std::ostringstream text;
    for (int i = 0; i <= Bands; ++i) {
        const auto [left, right] = extent(line(i - 1), line(i + 1));
        text << (i ? ", " : "") << line(i) << ", " << std::min(left, right) << ", " << right;
    }
    return text.str();
}

std::string OutlineOf(size_t number, const Easel& easel) {
    const std::string key = Cache::Key("outline " + easel.Key(number));
    std::string outline = easel.Cache().Read(key);
    if (outline.empty()) easel.Cache().Write(key, outline = TraceOutline(easel.Get(number)));
    return outline;
}

struct Place {
    size_t Page;
    std::array<int, 4> Rect;
};

// A figure's limbs, which lie on one page.
std::string LimbsText(const Picture& figure, const std::map<std::string, std::pair<Place, Extent>>& limbs) {
    std::ostringstream text;
    text << ", \"moves\": \"" << figure.Moves << "\", \"grid\": " << figure.Grid << ", \"limbs\": [";
    const char* separator = "\n    ";
    for (const Limb& limb : figure.Limbs) {
        const auto& [place, extent] = limbs.at(figure.Name + "/" + limb.Name);
        const auto [left, top, width, height] = extent;
        const bool stands = limb.Name == "legs";
        const std::array<double, 2> middle{left + width / 2.0, stands ? top + height : top + height / 2.0};
        const std::array<double, 2> joint = limb.Joint.value_or(middle);
        text << std::exchange(separator, ",\n    ") << "{\"name\": \"" << limb.Name << "\", \"on\": \"" << limb.On
             << "\", \"joint\": [" << joint[0] << ", " << joint[1] << "], \"at\": [" << left << ", " << top
             << "], \"rect\": [" << place.Rect[0] << ", " << place.Rect[1] << ", " << width << ", " << height << "]}";
    }
    return text.str() + "]";
}

std::string MakeIndex(const std::vector<Page>& pages, const std::vector<Picture>& pictures,
                      const std::vector<size_t>& chosen, const Easel& easel) {
    std::map<size_t, Place> places;
    std::map<std::string, std::pair<Place, Extent>> limbs;
    std::ostringstream index;
    index << "{\"pages\": [";
    for (size_t i = 0; i < pages.size(); ++i) {
        index << (i ? ",\n" : "\n") << "  {\"file\": \"" << pages[i].File << "\", \"width\": " << pages[i].Width
              << ", \"height\": " << pages[i].Height << ", \"repeats\": " << std::boolalpha << pages[i].Repeats << "}";
        for (const stbrp_rect& rect : pages[i].Rects) {
            const Picture& picture = pictures[rect.id];
            const Extent extent = easel.ExtentOf(rect.id);
            const int padding = (rect.w - extent[2]) / 2;
            const Place place{i, {rect.x + padding, rect.y + padding, extent[2], extent[3]}};
            if (picture.FigureOf.empty()) {
                places[rect.id] = place;
            } else {
                limbs[picture.Name] = {place, extent};
            }
        }
    }
    for (const size_t i : chosen) {
        const Picture& picture = pictures[i];
        if (picture.Limbs.empty()) continue;
        places[i] = {limbs.at(picture.Name + "/" + picture.Limbs[0].Name).first.Page,
                     {0, 0, picture.Width, picture.Height}};
    }
    index << "],\n \"sprites\": {";
    const char* separator = "\n";
    for (const auto& [number, place] : places) {
        const Picture& picture = pictures[number];
        const auto& [page, rect] = place;
        const auto& border = picture.Border;
        index << std::exchange(separator, ",\n") << "  \"" << picture.Name << "\": {\"page\": " << page
              << ", \"rect\": [" << rect[0] << ", " << rect[1] << ", " << rect[2] << ", " << rect[3]
              << "], \"border\": [" << border[0] << ", " << border[1] << ", " << border[2] << ", " << border[3]
              << "], \"pivot\": [" << picture.Pivot[0] << ", " << picture.Pivot[1]
              << "], \"pixelsPerUnit\": " << 100 * picture.Density;
        if (!picture.Limbs.empty()) {
            index << LimbsText(picture, limbs);
        } else if (picture.TightMesh) {
            index << ", \"outline\": [" << OutlineOf(number, easel) << "]";
        }
        index << "}";
    }
    index << "}}\n";
    return index.str();
}

// The files that a run makes. Those of earlier runs that it does not make go.
class Output {
public:
    void Write(const fs::path& file, const std::string& content) {
        const bool written = WriteIfChanged(file, content);
        const std::lock_guard lock(_lock);
        _files.insert(file);
        if (!written) Failures.push_back("cannot write " + file.string());
    }
    void RemoveOthers(const fs::path& folder) const {
        if (!fs::is_directory(folder)) return;
        for (const fs::path& path : std::vector<fs::path>(fs::directory_iterator(folder), {})) {
            RemoveOthers(path);
            const bool ours = path.extension() == ".png" || path.filename() == "index.json";
            if (fs::is_directory(path) ? fs::is_empty(path) : ours && !_files.contains(path)) fs::remove(path);
        }
    }
    Problems Failures;

private:
    std::mutex _lock;
    std::set<fs::path> _files;
};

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

std::string PaletteText(const fs::path& source) {
    Problems toldAlready;
    std::string text;
    for (const auto& [name, colour] : ReadPalette(source / "STYLE.md", toldAlready)) {
        text += '\n' + name + ' ' + colour.substr(1);
    }
    return text;
}

int Pack(const fs::path& source, const fs::path& packaged, const fs::path& bundles) {
    Problems problems;
    std::vector<Picture> pictures = ReadPictures(source, problems);
    if (bundles.empty()) std::erase_if(pictures, [](const Picture& picture) { return !picture.Bundle.empty(); });
    Easel easel(pictures);
    std::vector<Problems> found(pictures.size());
    InParallel(pictures.size(), [&](size_t i) {
        if (pictures[i].Limbs.empty()) easel.Prepare(i, found[i]);
    });

    // A figure is left out whole.
    const auto wholeOf = [&](size_t i) {
        const Picture& picture = pictures[i];
        return picture.Bundle + "/" + (picture.FigureOf.empty() ? picture.Name : picture.FigureOf);
    };
    std::set<std::string> broken;
    for (size_t i = 0; i < pictures.size(); ++i) {
        problems.insert(problems.end(), found[i].begin(), found[i].end());
        if (!found[i].empty()) broken.insert(wholeOf(i));
    }
    std::map<fs::path, std::vector<size_t>> sound{{packaged, {}}};
    for (size_t i = 0; i < pictures.size(); ++i) {
        if (!broken.contains(wholeOf(i)))
            sound[pictures[i].Bundle.empty() ? packaged : bundles / pictures[i].Bundle].push_back(i);
    }
    Output output;
    std::vector<std::pair<fs::path, Page>> pages;
    for (const auto& [folder, numbers] : sound) {
        const std::vector<Page> own = Arrange(pictures, numbers, easel);
        output.Write(folder / "index.json", MakeIndex(own, pictures, numbers, easel));
        for (const Page& page : own) pages.emplace_back(folder / page.File, page);
    }
    InParallel(pages.size(), [&](size_t i) { output.Write(pages[i].first, PageBytes(pages[i].second, easel)); });
    output.Write(packaged / "palette.txt", PaletteText(source));
    output.RemoveOthers(packaged);
    output.RemoveOthers(bundles);
    problems.insert(problems.end(), output.Failures.begin(), output.Failures.end());
    return Report(problems);
}

int WriteSheet(const fs::path& file, const fs::path& source, const std::vector<std::string>& words, bool inPoses) {
    Problems problems;
    std::vector<Picture> pictures = ReadPictures(source, problems);
    std::erase_if(pictures, [&](const Picture& picture) {
        if (picture.IsTwin || (inPoses ? picture.FigureOf.empty() && picture.Limbs.empty() : !picture.FigureOf.empty()))
            return true;
        return !words.empty() && std::none_of(words.begin(), words.end(), [&](const std::string& word) {
            return picture.Name.find(word) != std::string::npos || picture.Folder == word;
        });
    });
    std::vector<Bitmap> bitmaps = DrawAll(pictures, problems);
    (inPoses ? DrawPoses : DrawSheet)(pictures, bitmaps, file.string());
    return Report(problems);
}

}  // namespace
}  // namespace morvik::art

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    try {
        const bool inPoses = !arguments.empty() && arguments[0] == "--poses";
        if (arguments.size() >= 3 && (inPoses || arguments[0] == "--sheet")) {
            return morvik::art::WriteSheet(arguments[1], arguments[2], {arguments.begin() + 3, arguments.end()},
                                           inPoses);
        }
        if (arguments.size() == 2) arguments.emplace_back();
        if (arguments.size() == 3) return morvik::art::Pack(arguments[0], arguments[1], arguments[2]);
    } catch (const std::exception& exception) {
        std::cerr << exception.what() << '\n';
        return 1;
    }
    std::cerr << "usage: pack_atlas SOURCE OUTPUT [BUNDLES]\n       pack_atlas --sheet|--poses FILE SOURCE [WORD...]\n";
    return 2;
}
