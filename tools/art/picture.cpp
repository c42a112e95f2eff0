#include "tools/art/picture.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <fstream>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <string_view>

namespace morvik::art {
namespace {

namespace fs = std::filesystem;

struct Source {
    std::string File;
    std::string Text;

    std::string At(size_t position, const std::string& what) const {
        auto end = Text.begin() + std::min(position, Text.size());
        return File + ":" + std::to_string(1 + std::count(Text.begin(), end, '\n')) + ": " + what;
    }
};

Source ReadSource(const fs::path& path) {
    std::ifstream stream(path, std::ios::binary);
    return {path.string(), std::string(std::istreambuf_iterator<char>(stream), {})};
}

}  // namespace

Palette ReadPalette(const fs::path& path, Problems& problems) {
    Palette palette;
    Source source = ReadSource(path);
    for (size_t start = 0, end; start < source.Text.size(); start = end + 1) {
        end = std::min(source.Text.find('\n', start), source.Text.size());
        std::string line = source.Text.substr(start, end - start);
        if (line[0] != '|' || line.find("| #") == line.npos) continue;
        std::istringstream cells(line.substr(1));
        std::string name;
        std::getline(cells, name, '|');
        std::erase(name, ' ');
        for (const char* step : {"-dark", "", "-light"}) {
            std::string colour;
            std::getline(cells, colour, '|');
            std::erase(colour, ' ');
            if (colour.empty()) continue;
            if (colour.size() != 7 || colour[0] != '#' ||
                colour.find_first_not_of("0123456789abcdef", 1) != colour.npos) {
                problems.push_back(source.At(start, "\"" + colour + "\" is no colour such as #3b2142"));
            } else if (!palette.emplace(name + step, colour).second) {
                problems.push_back(source.At(start, "\"" + name + step + "\" has a colour already"));
            }
        }
    }
    if (palette.emplace("ink", "#000000").second) problems.push_back(source.At(0, "the palette has no \"ink\""));
    return palette;
}

namespace {

bool IsNameCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '_'; }

std::string_view NameAt(std::string_view text, size_t start) {
    size_t end = start;
    while (end < text.size() && IsNameCharacter(text[end])) ++end;
    return text.substr(start, end - start);
}

std::string ResolveColours(const Source& source, const Palette& palette, std::string_view tone, Problems& problems) {
    std::string_view text = source.Text;
    std::string resolved;
    size_t done = 0;
    for (size_t at; (at = text.find('$', done)) != text.npos;) {
        std::string_view written = NameAt(text, at + 1);
        std::string name(written);
        if (!tone.empty() && written.substr(0, written.find('-')) == "tone") name.replace(0, 4, tone);
        resolved += text.substr(done, at - done);
        done = at + 1 + written.size();
        if (auto colour = palette.find(name); colour != palette.end()) {
            resolved += colour->second;
        } else {
            problems.push_back(source.At(at, "the palette has no colour \"" + name + "\""));
        }
    }
    return resolved.append(text.substr(done));
}

// The renderer passes over a reference to nothing in silence.
void CheckReferences(const Source& source, Problems& problems) {
    std::string_view text = source.Text;
    std::set<std::string_view> ids;
    for (size_t at = 0; (at = text.find(" id=\"", at)) != text.npos; ++at) ids.insert(NameAt(text, at + 5));
    for (std::string_view start : {"url(#", "href=\"#"}) {
        for (size_t at = 0; (at = text.find(start, at)) != text.npos; ++at) {
            std::string_view id = NameAt(text, at + start.size());
            if (!ids.count(id)) problems.push_back(source.At(at, "nothing has the id \"" + std::string(id) + "\""));
        }
    }
}

// The renderer draws a path up to its first fault and says nothing.
void CheckPaths(const Source& source, Problems& problems) {
    static const std::map<char, int> numbers = {{'m', 2}, {'l', 2}, {'h', 1}, {'v', 1}, {'c', 6},
                                                {'s', 4}, {'q', 4}, {'t', 2}, {'a', 7}, {'z', 0}};
    const std::string& text = source.Text;
    for (size_t start = 0; (start = text.find(" d=\"", start)) != text.npos;) {
        size_t at = start += 4;
        auto skip = [&] { at = std::min(text.find_first_not_of(" ,\t\r\n", at), text.size()); };
        for (skip(); at < text.size() && text[at] != '"';) {
            size_t command = at;
            auto found = numbers.find(static_cast<char>(std::tolower(static_cast<unsigned char>(text[at++]))));
            int count = 0;
            for (skip(); found != numbers.end(); skip(), ++count) {
                bool flag = found->first == 'a' && (count % 7 == 3 || count % 7 == 4);
                if (flag && (text[at] == '0' || text[at] == '1')) {
                    ++at;
                    continue;
                }
                double value;
                size_t digits = text[at] == '+' ? at + 1 : at;
                auto [end, error] = std::from_chars(text.data() + digits, text.data() + text.size(), value);
                if (error != std::errc()) break;
                at = end - text.data();
            }
            if (found == numbers.end() || (found->second ? count == 0 || count % found->second : count != 0)) {
                problems.push_back(source.At(
                    command, "fault in a path at \"" +
                                 text.substr(command, std::min<size_t>(12, text.find('"', at) - command)) + "\""));
                break;
            }
        }
    }
}

class Settings {
public:
    Settings(const Source& source, Problems& problems) : _source(source), _problems(problems) {
        _start = std::min(source.Text.find("<svg"), source.Text.size());
        _tag = std::string_view(source.Text).substr(_start, source.Text.find('>', _start) - _start);
    }

    std::optional<std::string_view> Text(std::string_view name) const {
        for (size_t at = 0; (at = _tag.find(name, at)) != _tag.npos; at += name.size()) {
            size_t value = at + name.size() + 2;
            if (at == 0 || !std::isspace(static_cast<unsigned char>(_tag[at - 1])) ||
                _tag.substr(value - 2, 2) != "=\"")
                continue;
            return _tag.substr(value, _tag.find('"', value) - value);
        }
        return std::nullopt;
    }

    // `standard` stands for a setting that may be left out.
    template <size_t N>
    std::array<double, N> Numbers(std::string_view name, std::optional<std::array<double, N>> standard = {}) const {
        std::array<double, N> numbers{};
        auto text = Text(name);
        if (!text && standard) return *standard;
        if (!text) {
            Report("the setting \"" + std::string(name) + "\" is missing");
            return numbers;
        }
        std::istringstream stream{std::string(*text)};
        for (double& number : numbers) stream >> number;
        if (!stream || !(stream >> std::ws).eof()) {
            Report("\"" + std::string(name) + "\" needs " + std::to_string(N) + (N == 1 ? " number" : " numbers"));
        }
        return numbers;
    }

    void Report(const std::string& what) const { _problems.push_back(_source.At(_start, what)); }

private:
    const Source& _source;
    Problems& _problems;
    size_t _start;
    std::string_view _tag;
};

void ReadPicture(const fs::path& path, const Palette& palette, std::vector<Picture>& pictures, Problems& problems) {
    Source source = ReadSource(path);
    size_t problemsBefore = problems.size();
    CheckReferences(source, problems);
    CheckPaths(source, problems);

    Settings settings(source, problems);
    auto box = settings.Numbers<4>("viewBox");
    auto [width] = settings.Numbers<1>("width");
    auto [outline] = settings.Numbers<1>("data-outline", {{0}});
    auto border = settings.Numbers<4>("data-border", {{0, 0, 0, 0}});
    Picture picture;
    picture.File = source.File;
    picture.Folder = path.parent_path().filename().string();
    picture.Pivot = settings.Numbers<2>("data-pivot", picture.Pivot);
    picture.Density = settings.Numbers<1>("data-density", {{1}})[0];
    picture.OwnPage = settings.Text("data-page") == "own";
    std::string name = path.stem().string();
    if (!std::all_of(name.begin(), name.end(), IsNameCharacter)) settings.Report("a name has letters, digits and _");
    if (problems.size() != problemsBefore) return;

    double scale = width * picture.Density / box[2];
    if (!(scale > 0 && box[3] > 0 && std::max(box[2], box[3]) * scale < 10000)) {
        return settings.Report("width, density and grid give no usable size");
    }
    picture.Width = static_cast<int>(std::lround(box[2] * scale));
    picture.Height = static_cast<int>(std::lround(box[3] * scale));
    picture.Outline = outline * scale;
    picture.Ink = static_cast<uint32_t>(std::stoul(palette.at("ink").substr(1), nullptr, 16));
    picture.Style =
        "svg{stroke-linejoin:round;stroke-linecap:round}.part{paint-order:stroke;stroke:" + palette.at("ink") +
        ";stroke-width:" + std::to_string(2 * outline) + "}";
    for (size_t i = 0; i < border.size(); ++i) picture.Border[i] = static_cast<int>(std::lround(border[i] * scale));
    if (*std::min_element(picture.Border.begin(), picture.Border.end()) < 0 ||
        picture.Border[0] + picture.Border[2] > picture.Width ||
        picture.Border[1] + picture.Border[3] > picture.Height) {
        return settings.Report("the border does not fit into the picture");
    }

    std::istringstream tones{std::string(settings.Text("data-tones").value_or(""))};
    std::string tone;
    tones >> tone;
    do {
        picture.Name = name + (tone.empty() ? "" : "_" + tone);
        picture.Svg = ResolveColours(source, palette, tone, problems);
        pictures.push_back(picture);
    } while (tones >> tone);
}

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
    int alpha = static_cast<int>(pixel >> 24), difference = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        int expected = static_cast<int>(ink >> shift & 255) * alpha / 255;
        difference = std::max(difference, std::abs(static_cast<int>(pixel >> shift & 255) - expected));
    }
    return static_cast<uint8_t>(std::min(alpha, std::max(0, difference - 8) * 2));
}

// Puts ink behind the picture wherever its edge is nearer than the outline is wide. Ink lines of the drawing itself get
// no outline: those between two parts run into the outer one. Returns false when the line is cut off at the border.
bool DrawOutline(Bitmap& bitmap, double width, uint32_t ink) {
    std::vector<uint8_t> bodies(bitmap.Pixels.size());
    std::transform(bitmap.Pixels.begin(), bitmap.Pixels.end(), bodies.begin(),
                   [&](uint32_t pixel) { return Body(pixel, ink); });
    auto body = [&](int x, int y) {
        bool inside = x >= 0 && y >= 0 && x < bitmap.Width && y < bitmap.Height;
        return inside ? bodies[size_t(y) * bitmap.Width + x] : uint8_t(0);
    };
    // The number of pixels above and to the left of each that ink could show through.
    size_t stride = bitmap.Width + 1;
    std::vector<int> open(stride * (bitmap.Height + 1));
    for (int y = 0; y < bitmap.Height; ++y) {
        for (int x = 0, row = 0; x < bitmap.Width; ++x) {
            row += bitmap.Pixels[size_t(y) * bitmap.Width + x] >> 24 < 255;
            open[(y + 1) * stride + x + 1] = open[y * stride + x + 1] + row;
        }
    }
    int reach = static_cast<int>(std::ceil(width + 1));
    std::vector<float> distances;
    for (int y = -reach; y <= reach; ++y) {
        for (int x = -reach; x <= reach; ++x) distances.push_back(static_cast<float>(std::hypot(x, y)));
    }

    std::vector<float> coverage(bitmap.Pixels.size());
    bool whole = true;
    for (int y = 0; y < bitmap.Height; ++y) {
        for (int x = 0; x < bitmap.Width; ++x) {
            int own = body(x, y);
            if (own < 8 || std::min({body(x - 1, y), body(x + 1, y), body(x, y - 1), body(x, y + 1)}) == 255) continue;
            whole = whole && std::min(x, y) + 1 >= width && std::min(bitmap.Width - x, bitmap.Height - y) >= width;
            int left = std::max(0, x - reach), right = std::min(bitmap.Width, x + reach + 1);
            int top = std::max(0, y - reach), bottom = std::min(bitmap.Height, y + reach + 1);
            if (open[bottom * stride + right] - open[bottom * stride + left] ==
                open[top * stride + right] - open[top * stride + left])
                continue;
            float radius = static_cast<float>(width + own / 255.0);  // half a pixel of its own, half for the soft edge
            for (int row = top; row < bottom; ++row) {
                const float* distance = &distances[(row - y + reach) * (2 * reach + 1) + left - x + reach];
                float* here = &coverage[size_t(row) * bitmap.Width + left];
                for (int i = 0; i < right - left; ++i) here[i] = std::max(here[i], radius - distance[i]);
            }
        }
    }
    for (size_t i = 0; i < coverage.size(); ++i) {
        if (coverage[i] > 0) bitmap.Pixels[i] = Blend(bitmap.Pixels[i], ink, std::min(1.0f, coverage[i]));
    }
    return whole;
}

}  // namespace

std::vector<Picture> ReadPictures(const fs::path& source, Problems& problems) {
    Palette palette = ReadPalette(source / "STYLE.md", problems);
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(source)) {
        if (entry.path().extension() == ".svg") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    std::vector<Picture> pictures;
    for (const fs::path& file : files) ReadPicture(file, palette, pictures, problems);

    std::stable_sort(pictures.begin(), pictures.end(),
                     [](const Picture& a, const Picture& b) { return a.Name < b.Name; });
    for (size_t i = 1; i < pictures.size(); ++i) {
        if (pictures[i].Name != pictures[i - 1].Name) continue;
        problems.push_back(pictures[i].File + ":1: a picture named \"" + pictures[i].Name + "\" is already in " +
                           pictures[i - 1].File);
    }
    return pictures;
}

Bitmap Draw(const Picture& picture, Problems& problems) {
    Bitmap bitmap{picture.Width, picture.Height, std::vector<uint32_t>(size_t(picture.Width) * picture.Height)};
    auto release = [](auto* object) { g_object_unref(object); };
    GError* error = nullptr;
    std::unique_ptr<RsvgHandle, decltype(release)> handle(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(picture.Svg.data()), picture.Svg.size(), &error));
    if (handle && rsvg_handle_set_stylesheet(handle.get(), reinterpret_cast<const guint8*>(picture.Style.data()),
                                             picture.Style.size(), &error)) {
        cairo_surface_t* surface =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(bitmap.Pixels.data()),
                                                CAIRO_FORMAT_ARGB32, bitmap.Width, bitmap.Height, bitmap.Width * 4);
        cairo_t* context = cairo_create(surface);
        RsvgRectangle all{0, 0, double(bitmap.Width), double(bitmap.Height)};
        rsvg_handle_render_document(handle.get(), context, &all, &error);
        cairo_destroy(context);
        cairo_surface_destroy(surface);
    }
    if (error) {
        std::string text = error->message;
        g_error_free(error);
        size_t at = text.find(" on line ");
        int line = at == text.npos ? 1 : std::atoi(text.c_str() + at + 9);
        size_t detail = text.find(" of data: ");
        if (detail != text.npos) text.erase(0, detail + 10);
        while (text.ends_with('\n')) text.pop_back();
        problems.push_back(picture.File + ":" + std::to_string(line) + ": " + text);
    } else if (std::all_of(bitmap.Pixels.begin(), bitmap.Pixels.end(), [](uint32_t pixel) { return pixel == 0; })) {
        problems.push_back(picture.File + ":1: the picture is empty");
    } else if (picture.Outline > 0 && !DrawOutline(bitmap, picture.Outline, picture.Ink)) {
        problems.push_back(picture.File + ":1: the outline is cut off at the edge");
    }
    return bitmap;
}

}  // namespace morvik::art
