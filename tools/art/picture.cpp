/*
 * Turns SVG drawings into named pictures and renders those pictures to pixels with an ink outline.
 * ReadPictures loads the drawings, has ReadPicture check each one's settings and fix its size and
 * stylesheet, and lets AddLimbs add a picture per layer of a figure; Draw later rasterises a
 * finished picture. Failures are gathered in one shared list of problems, and comparing its length
 * before and after a step tells whether that step failed. Lengths in a drawing are in its own
 * units until they are multiplied by the picture's scale, called Grid, which gives pixels.
 */
#include "tools/art/picture.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <string_view>

#include "tools/art/drawings.h"
#include "tools/bundle_names.h"

namespace morvik::art {
namespace {

namespace fs = std::filesystem;

constexpr int LargestSide = 2040;  // a page less its edges

// The settings in a drawing's first tag.
class Settings {
public:
    // Keeps references only, so it must not outlive the drawing or the list of problems.
    Settings(const Element& drawing, Problems& problems) : _drawing(drawing), _problems(problems) {}

    // `standard` stands for a setting that may be left out.
    template <size_t N>
    std::array<double, N> Numbers(std::string_view name, std::optional<std::array<double, N>> standard = {}) const {
        // Zeros are what a caller gets for a missing setting, so the numbers mean nothing until
        // the list of problems has been checked.
        std::array<double, N> numbers{};
        auto text = _drawing.Get(name);
        if (!text && standard) return *standard;
        if (!text) {
            Report("the setting \"" + std::string(name) + "\" is missing");
            return numbers;
        }
        std::istringstream stream{std::string(*text)};
        for (double& number : numbers) stream >> number;
        // The first test catches too few numbers or text that is none, the second anything left
        // over. For two numbers "10 20 " passes, while "10", "10,20" and "10 20 5" are reported.
        if (!stream || !(stream >> std::ws).eof()) {
            Report("\"" + std::string(name) + "\" needs " + std::to_string(N) + (N == 1 ? " number" : " numbers"));
        }
        return numbers;
    }

    // Empty when it is left out.
    std::string_view OneOf(std::string_view name, const std::set<std::string_view>& words) const {
        const auto text = _drawing.Get(name);
        // A word that is not allowed is reported but still returned; ReadPicture stops on the new
        // problem before the picture is used.
        if (text && !words.contains(*text)) Report(std::string(name) + " cannot be \"" + std::string(*text) + "\"");
        return text.value_or("");
    }

    void Report(const std::string& what) const { _drawing.Report(_problems, what); }

private:
    const Element& _drawing;
    Problems& _problems;
};

// The cast matters because isalnum is undefined for negative values, which a plain char holds for
// non-ASCII bytes on many platforms.
bool IsNameCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '_'; }

constexpr std::string_view FigureKinds[] = {"heroes", "enemies", "speakers"};

// Where the usual layers turn, on the grid of the kit's bodies.
struct UsualLayer {
    // The layer that this one hangs on, empty for one that hangs on nothing.
    const char* On;
    std::optional<std::array<double, 2>> Joint;
};
const std::map<std::string_view, UsualLayer> UsualLayers = {
    {"legs", {"", {}}},
    {"body", {"", {{0, 112}}}},
    {"left", {"body", {{-34, 54}}}},
    {"right", {"body", {{34, 54}}}},
    {"both", {"body", {{0, 60}}}},
    {"head", {"body", {{0, 36}}}},
    {"behind", {"head", {{0, 36}}}},
    {"back", {"body", {{0, 112}}}},
    {"ground", {"", {}}},
    {"raisedleft", {"body", {{-34, 54}}}},
    {"raisedright", {"body", {{34, 54}}}},
};

// Makes a figure of the picture when its drawing has layers, and adds a picture for each of them.
void AddLimbs(Picture& figure, const std::vector<Layer>& layers, const Element& drawing,
              const std::array<double, 4>& box, std::vector<Picture>& pictures, Problems& problems) {
    // A single layer would only repeat the whole picture, so such a figure keeps an empty list of
    // limbs.
    if (layers.size() < 2) return;
    for (const Layer& layer : layers) {
        const auto usual = UsualLayers.find(layer.Name);
        // A layer within another one hangs on that one, and the usual table is ignored even if it
        // lists the name. Other layers missing from the table hang on the body and have no joint
        // unless the drawing gives one.
        const bool isNested = !layer.Within.empty();
        Limb limb{layer.Name, layer.Within, {}};
        if (!isNested) limb.On = usual == UsualLayers.end() ? "body" : usual->second.On;
        std::optional<std::array<double, 2>> joint;
        if (!isNested && usual != UsualLayers.end()) joint = usual->second.Joint;
        // A joint written in the drawing replaces the usual one.
        if (std::istringstream stream(layer.Joint); !layer.Joint.empty()) {
            joint.emplace();
            if (!(stream >> (*joint)[0] >> (*joint)[1]) || !(stream >> std::ws).eof())
                drawing.Report(problems, "the layer \"" + layer.Name + "\" needs data-joint=\"X Y\"");
        }
        // Moves the joint from drawing units to pixels counted from the picture's top left corner.
        // With a box starting at -60 -20 and a grid of 2, the joint 0 36 becomes 120 112.
        if (joint) limb.Joint = {((*joint)[0] - box[0]) * figure.Grid, ((*joint)[1] - box[1]) * figure.Grid};
        figure.Limbs.push_back(limb);

        // The copy keeps the size, scale and SVG of the whole figure, so the layers' pictures line
        // up when laid over each other. Its name, such as "medic/head", cannot clash with a
        // drawing's own, in which a slash is refused.
        Picture picture = figure;
        picture.Limbs.clear();
        picture.FigureOf = figure.Name;
        picture.Name += "/" + layer.Name;
        // Draw skips the outline at zero, so these layers get no ink around them on top of the
        // figure.
        if (isNested || layer.Name == "eyes") picture.Outline = 0;
        // A layer may lie within another one, so each tells what it shows.
        if (layer.Name != "body") picture.Style += "svg{visibility:hidden}defs,defs *{visibility:visible}";
        // In CSS a visible child shows even inside a hidden parent, so naming every layer isolates
        // one at any depth. Only the body's picture leaves out the rule that hides everything, and
        // so it also shows what lies outside of the layers.
        for (const Layer& other : layers) {
            picture.Style +=
                ".layer-" + other.Name + "{visibility:" + (other.Name == layer.Name ? "visible" : "hidden") + "}";
        }
        pictures.push_back(std::move(picture));
    }
}

// Completes a picture of which name and place are known, once for each of its tones.
void ReadPicture(Picture picture, const Element& drawing, const Drawings& drawings, std::vector<Picture>& pictures,
                 Problems& problems) {
    // The list may already hold problems of other drawings, so only its growth counts. All
    // settings are read before the first return, to report their mistakes together.
    size_t problemsBefore = problems.size();
    Settings settings(drawing, problems);
    auto box = settings.Numbers<4>("viewBox");
    auto [width] = settings.Numbers<1>("width");
    auto [outline] = settings.Numbers<1>("data-outline", {{0}});
    auto border = settings.Numbers<4>("data-border", {{0, 0, 0, 0}});
    picture.Pivot = settings.Numbers<2>("data-pivot", picture.Pivot);
    // The twin has half the density, which halves its width and height, its outline and its
    // border.
    picture.Density = settings.Numbers<1>("data-density", {{1}})[0] / (picture.IsTwin ? 2 : 1);
    const std::string_view page = settings.OneOf("data-page", {"own", "repeat"});
    picture.OwnPage = !page.empty();
    picture.Repeats = page == "repeat";
    picture.TightMesh = !settings.OneOf("data-mesh", {"tight"}).empty();
    // "cut" lets the outline be cut off at any side, "bust" at any side but the top.
    const std::string_view edge = settings.OneOf("data-edge", {"cut", "bust"});
    picture.MayBeCut = !edge.empty();
    picture.MayBeCutAbove = edge == "cut";
    const std::string name = picture.Name;
    if (!std::all_of(name.begin(), name.end(), IsNameCharacter)) settings.Report("a name has letters, digits and _");
    if (problems.size() != problemsBefore) return;

    // Pixels per drawing unit. A width of 100 at density 2 with a viewBox of 0 0 50 80 gives 200 /
    // 50 = 4, and so a picture of 200 by 320 pixels.
    double scale = width * picture.Density / box[2];
    // Written as a negation so that NaN, as from a box and width of zero, is refused too. Half a
    // pixel is the least that still rounds to a side of 1.
    if (!(scale > 0 && std::min(box[2], box[3]) * scale >= 0.5)) {
        return settings.Report("width, density and grid give no usable size");
    }
    if (std::max(box[2], box[3]) * scale > LargestSide) return settings.Report("the picture is larger than a page");
    picture.Width = static_cast<int>(std::lround(box[2] * scale));
    picture.Height = static_cast<int>(std::lround(box[3] * scale));
    picture.Outline = outline * scale;
    picture.Grid = scale;
    const std::string& ink = drawings.Palette.at("ink");
    // Six hex digits leave the top byte zero; Blend takes the colour as opaque regardless.
    picture.Ink = static_cast<uint32_t>(std::stoul(ink.substr(1), nullptr, 16));
    // A stroke is centred on its path and here painted before the fill, which covers the inner
    // half. Doubling the width leaves the full outline visible outside. It stays in drawing units,
    // as rendering scales it.
    picture.Style = "svg{stroke-linejoin:round;stroke-linecap:round}.part{paint-order:stroke;stroke:" + ink +
                    ";stroke-width:" + std::to_string(2 * outline) + "}";
    // Each side is rounded on its own, so the fit is tested on the rounded pixels.
    for (size_t i = 0; i < border.size(); ++i) picture.Border[i] = static_cast<int>(std::lround(border[i] * scale));
    if (*std::min_element(picture.Border.begin(), picture.Border.end()) < 0 ||
        picture.Border[0] + picture.Border[2] > picture.Width ||
        picture.Border[1] + picture.Border[3] > picture.Height) {
        return settings.Report("the border does not fit into the picture");
    }

    std::istringstream tones{std::string(drawing.Get("data-tones").value_or(""))};
    std::string tone;
    tones >> tone;
    // Runs once with an empty tone when none is listed, which keeps the plain name. The tones "red
    // blue" give two pictures ending in "_red" and "_blue", and none with the plain name.
    do {
        picture.Name = name + (tone.empty() ? "" : "_" + tone);
        LayeredDrawing figure;
        const bool isOfKind =
            !picture.Bundle.empty() && std::ranges::find(FigureKinds, picture.Folder) != std::end(FigureKinds);
        // A twin is composed without layers, so AddLimbs adds nothing for it.
        const bool isFigure = !picture.IsTwin && (isOfKind || drawing.Get("data-moves"));
        picture.Svg = drawings.Compose(drawing, tone, problems, isFigure ? &figure : nullptr);
        // The count never returns to its old value, so after a failure no later tone is added,
        // though each is still composed to report its own problems.
        if (problems.size() != problemsBefore) continue;
        // The same object serves every tone, so limbs of the previous one must go. AddLimbs needs
        // the SVG and moves set already, and fills in the limbs before the figure itself is
        // stored.
        picture.Limbs.clear();
        picture.Moves = figure.Moves;
        AddLimbs(picture, figure.Layers, drawing, box, pictures, problems);
        pictures.push_back(picture);
    } while (tones >> tone);
}

// Their paths as references name them: "icons/icon_star", "bundles/heroes/medic".
Drawings ReadDrawings(const fs::path& source, Problems& problems) {
    Drawings drawings{ReadPalette(source / "STYLE.md", problems)};
    // The path is normalised as text, without following links, so this is the folder beside the
    // source as it was named.
    const fs::path bundles = (source / "../bundles").lexically_normal();
    for (const auto& [folder, prefix] : {std::pair{source, ""}, {bundles, "bundles/"}}) {
        if (!fs::exists(folder)) continue;
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (entry.path().extension() != ".svg") continue;
            const std::string path = entry.path().lexically_relative(folder).replace_extension();
            drawings.Add(prefix + path, entry.path(), problems);
        }
    }
    return drawings;
}

// Puts a colour beneath a premultiplied pixel, filling only what the pixel leaves transparent. For
// 0x80000000 over white at coverage 0.5, alpha is 127 * 0.5 = 63.5, each channel gains 64, and the
// result is 0xC0404040. The cap at 255 keeps a rounded sum from spilling into the next channel.
uint32_t Blend(uint32_t above, uint32_t colour, double coverage) {
    double alpha = (255 - (above >> 24)) * coverage;
    uint32_t blended = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        double below = (shift == 24 ? 255 : colour >> shift & 255) * alpha / 255;
        blended |= std::min(255u, (above >> shift & 255) + static_cast<uint32_t>(below + 0.5)) << shift;
    }
    return blended;
}

// How much of a pixel, 0 to 255, is drawn in something else than ink.
uint8_t Body(uint32_t pixel, uint32_t ink) {
    // Colours are premultiplied, so pure ink at this alpha has channels of ink * alpha / 255. The
    // largest deviation from that tells how far the pixel is from ink.
    int alpha = static_cast<int>(pixel >> 24), difference = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        int expected = static_cast<int>(ink >> shift & 255) * alpha / 255;
        difference = std::max(difference, std::abs(static_cast<int>(pixel >> shift & 255) - expected));
    }
    // Deviations up to 8 pass as ink, which absorbs rounding. An opaque pixel deviating by 64
    // gives (64 - 8) * 2 = 112.
    return static_cast<uint8_t>(std::min(alpha, std::max(0, difference - 8) * 2));
}

struct Cuts {
    bool Above = false, Elsewhere = false;
};

// Puts ink behind the picture wherever its edge is nearer than the outline is wide. Ink lines of the drawing itself get
// no outline: those between two parts run into the outer one. Tells where the line is cut off at the border.
Cuts DrawOutline(Bitmap& bitmap, double width, uint32_t ink) {
    // Worked out once per pixel, as each value is read again for its neighbours.
    std::vector<uint8_t> bodies(bitmap.Pixels.size());
    std::transform(bitmap.Pixels.begin(), bitmap.Pixels.end(), bodies.begin(),
                   [&](uint32_t pixel) { return Body(pixel, ink); });
    auto body = [&](int x, int y) {
        bool inside = x >= 0 && y >= 0 && x < bitmap.Width && y < bitmap.Height;
        // Outside counts as empty, so a body touching the border has an edge there.
        return inside ? bodies[size_t(y) * bitmap.Width + x] : uint8_t(0);
    };
    // The number of pixels above and to the left of each that ink could show through.
    size_t stride = bitmap.Width + 1;
    // A summed-area table with an extra row and column of zeros, so four lookups count the pixels
    // that are not opaque in any rectangle.
    std::vector<int> open(stride * (bitmap.Height + 1));
    for (int y = 0; y < bitmap.Height; ++y) {
        for (int x = 0, row = 0; x < bitmap.Width; ++x) {
            row += bitmap.Pixels[size_t(y) * bitmap.Width + x] >> 24 < 255;
            open[(y + 1) * stride + x + 1] = open[y * stride + x + 1] + row;
        }
    }
    // The radius below is at most width + 1, so this square holds the whole disc. A width of 2.5
    // gives a reach of 4 and a table of 9 by 9 distances.
    int reach = static_cast<int>(std::ceil(width + 1));
    std::vector<float> distances;
    for (int y = -reach; y <= reach; ++y) {
        for (int x = -reach; x <= reach; ++x) distances.push_back(static_cast<float>(std::hypot(x, y)));
    }

    // Collected apart from the pixels and joined by maximum, so overlapping discs do not darken
    // the soft edge by blending repeatedly.
    std::vector<float> coverage(bitmap.Pixels.size());
    Cuts cuts;
    for (int y = 0; y < bitmap.Height; ++y) {
        for (int x = 0; x < bitmap.Width; ++x) {
            int own = body(x, y);
            // Skips pixels with next to no body and those enclosed by full body on four sides;
            // only the edge spreads ink.
            if (own < 8 || std::min({body(x - 1, y), body(x + 1, y), body(x, y - 1), body(x, y + 1)}) == 255) continue;
            // Noted before the skip below, which would otherwise hide a cut in an opaque area. At
            // a width of 3 a body edge in row 0 or 1 counts as cut, in row 2 not.
            cuts.Above = cuts.Above || y + 1 < width;
            cuts.Elsewhere = cuts.Elsewhere || std::min({x + 1, bitmap.Width - x, bitmap.Height - y}) < width;
            int left = std::max(0, x - reach), right = std::min(bitmap.Width, x + reach + 1);
            int top = std::max(0, y - reach), bottom = std::min(bitmap.Height, y + reach + 1);
            // Equal differences mean that the square is fully opaque, where ink behind it could
            // not show.
            if (open[bottom * stride + right] - open[bottom * stride + left] ==
                open[top * stride + right] - open[top * stride + left])
                continue;
            float radius = static_cast<float>(width + own / 255.0);  // half a pixel of its own, half for the soft edge
            for (int row = top; row < bottom; ++row) {
                const float* distance = &distances[(row - y + reach) * (2 * reach + 1) + left - x + reach];
                float* here = &coverage[size_t(row) * bitmap.Width + left];
                // At width 2 a full body pixel has radius 3: ink is solid up to distance 2 and
                // fades to nothing at 3.
                for (int i = 0; i < right - left; ++i) here[i] = std::max(here[i], radius - distance[i]);
            }
        }
    }
    for (size_t i = 0; i < coverage.size(); ++i) {
        if (coverage[i] > 0) bitmap.Pixels[i] = Blend(bitmap.Pixels[i], ink, std::min(1.0f, coverage[i]));
    }
    return cuts;
}

}  // namespace

// Names need to be unique only within a bundle, which is why a twin can share its original's name.
std::vector<Picture> ReadPictures(const fs::path& source, Problems& problems) {
    const Drawings drawings = ReadDrawings(source, problems);
    std::vector<Picture> pictures;
    for (const auto& [path, drawing] : drawings.Files) {
        // Kit drawings make no pictures themselves but stay among the drawings handed to Compose.
        if (path.starts_with("kit/")) continue;
        Picture picture{.Name = fs::path(path).filename(), .Folder = fs::path(path).parent_path().filename()};
        picture.File = drawing.Place;
        if (path.starts_with("bundles/")) {
            const BundlePlace place = PlaceInBundle(path.substr(path.find('/') + 1));
            picture.Folder = place.Kind;
            picture.Bundle = place.Bundle;
        }
        // Passed by value, so the name and place are still untouched when the twin is made from
        // them.
        ReadPicture(picture, drawing, drawings, pictures, problems);
        if (picture.Bundle.empty() || !HasLowResolutionTwin(picture.Folder)) continue;
        picture.Bundle = "lowres" + picture.Bundle;
        picture.IsTwin = true;
        ReadPicture(picture, drawing, drawings, pictures, problems);
    }

    const auto key = [](const Picture& picture) { return std::tie(picture.Bundle, picture.Name); };
    // Brings equal names together and, being stable, keeps the one read first in front.
    std::ranges::stable_sort(pictures, {}, key);
    for (size_t i = 1; i < pictures.size(); ++i) {
        if (key(pictures[i]) != key(pictures[i - 1])) continue;
        problems.push_back(pictures[i].File + ": a picture named \"" + pictures[i].Name + "\" is already in " +
                           pictures[i - 1].File);
        // Stepping back makes the next picture, now at this index, compare with the one kept, so a
        // third of the same name goes as well.
        pictures.erase(pictures.begin() + i--);
    }
    return pictures;
}

// Returns a bitmap even after a failure, possibly blank or partly drawn, so callers must look at
// the problems. The pixels start out transparent.
Bitmap Draw(const Picture& picture, Problems& problems) {
    Bitmap bitmap{picture.Width, picture.Height, std::vector<uint32_t>(size_t(picture.Width) * picture.Height)};
    auto release = [](auto* object) { g_object_unref(object); };
    GError* error = nullptr;
    std::unique_ptr<RsvgHandle, decltype(release)> handle(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(picture.Svg.data()), picture.Svg.size(), &error));
    if (handle && rsvg_handle_set_stylesheet(handle.get(), reinterpret_cast<const guint8*>(picture.Style.data()),
                                             picture.Style.size(), &error)) {
        // Cairo draws straight into the bitmap's memory, as premultiplied ARGB in native 32-bit
        // words, the form that Blend and Body take apart. The surface is destroyed before the
        // pixels are read, which completes pending drawing.
        cairo_surface_t* surface =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(bitmap.Pixels.data()),
                                                CAIRO_FORMAT_ARGB32, bitmap.Width, bitmap.Height, bitmap.Width * 4);
        cairo_t* context = cairo_create(surface);
        RsvgRectangle all{0, 0, double(bitmap.Width), double(bitmap.Height)};
        rsvg_handle_render_document(handle.get(), context, &all, &error);
        cairo_destroy(context);
        cairo_surface_destroy(surface);
    }
    // One variable serves all three calls, as each runs only if the one before succeeded.
    if (error) {
        problems.push_back(picture.File + ": " + error->message);
        g_error_free(error);
    } else if (picture.FigureOf.empty() &&
               std::all_of(bitmap.Pixels.begin(), bitmap.Pixels.end(), [](uint32_t pixel) { return pixel == 0; })) {
        // Only a whole picture must show something; a layer's may be blank, for instance in a tone
        // that leaves it out.
        problems.push_back(picture.File + ": the picture is empty");
    } else if (picture.Outline > 0) {
        const Cuts cuts = DrawOutline(bitmap, picture.Outline, picture.Ink);
        if ((cuts.Above && !picture.MayBeCutAbove) || (cuts.Elsewhere && !picture.MayBeCut))
            problems.push_back(picture.File + ": the outline is cut off at the edge");
    }
    return bitmap;
}

}  // namespace morvik::art
