/*
 * Checks drawings written in a narrow form of SVG and joins each with the parts it refers to into
 * one SVG that stands alone. ReadPalette gives the colours, and Add keeps only drawings without a
 * problem, so whatever a drawing refers to has to be added before Compose. Composer walks down the
 * elements with a Context that is copied on the way, puts in the palette's colours and copies what
 * uses, gradients and clips point to. For a figure it also lists the layers in the order of
 * painting, and a second walk may split off a back layer.
 */
#include "tools/art/drawings.h"

#include <algorithm>
#include <charconv>
#include <sstream>
#include <utility>

namespace morvik::art {
namespace {

// The spaces around both keep "x" from being found inside "rx" or "cx".
bool IsAmong(std::string_view word, std::string_view words) {
    return (" " + std::string(words) + " ").find(" " + std::string(word) + " ") != std::string::npos;
}

// ---- what may be written ----

constexpr std::string_view CommonAttributes =
    "id class transform data-colours data-layer data-joint opacity fill fill-opacity fill-rule stroke stroke-width "
    "stroke-opacity "
    "stroke-linecap stroke-linejoin stroke-dasharray stroke-dashoffset paint-order clip-path clip-rule mask filter";
constexpr std::string_view ColourAttributes = "fill stroke stop-color flood-color";
constexpr std::string_view NumberAttributes =
    "x y x1 y1 x2 y2 cx cy fx fy r rx ry width height offset opacity fill-opacity stroke-opacity stroke-width data-lit";
// Drawn only where something refers to them.
constexpr std::string_view Definitions = "defs clipPath mask linearGradient radialGradient pattern filter";

// An element that is missing here is refused. An empty string means that it is known and takes the
// common attributes only.
const std::map<std::string_view, std::string_view> OwnAttributes = {
    {"svg",
     "xmlns viewBox width data-outline data-border data-pivot data-density data-page data-tones data-mesh data-edge "
     "data-moves"},
    {"g", ""},
    {"defs", ""},
    {"use", "href x y"},
    {"path", "d data-lit"},
    {"rect", "x y width height rx ry data-lit"},
    {"circle", "cx cy r data-lit"},
    {"ellipse", "cx cy rx ry data-lit"},
    {"line", "x1 y1 x2 y2"},
    {"polygon", "points"},
    {"polyline", "points"},
    {"clipPath", "clipPathUnits"},
    {"mask", "maskUnits x y width height"},
    {"pattern", "patternUnits patternTransform x y width height"},
    {"linearGradient", "x1 y1 x2 y2 gradientUnits gradientTransform spreadMethod"},
    {"radialGradient", "cx cy r fx fy gradientUnits gradientTransform spreadMethod"},
    {"stop", "offset stop-color stop-opacity"},
    {"filter", "filterUnits x y width height color-interpolation-filters"},
    {"feGaussianBlur", "in result stdDeviation"},
    {"feTurbulence", "result type baseFrequency numOctaves seed stitchTiles"},
    {"feColorMatrix", "in result type values"},
    {"feOffset", "in result dx dy"},
    {"feFlood", "result flood-color flood-opacity"},
    {"feComposite", "in in2 result operator"},
};

// The renderer draws a path up to its first fault and says nothing.
void CheckPath(const Element& path, const std::string& text, Problems& problems) {
    // How many numbers a command takes. Its capital takes as many, so the letter is looked up in
    // lower case.
    static const std::map<char, int> numbers = {{'m', 2}, {'l', 2}, {'h', 1}, {'v', 1}, {'c', 6},
                                                {'s', 4}, {'q', 4}, {'t', 2}, {'a', 7}, {'z', 0}};
    size_t at = 0;
    auto skip = [&] { at = std::min(text.find_first_not_of(" ,\t\r\n", at), text.size()); };
    for (skip(); at < text.size();) {
        size_t command = at;
        auto found = numbers.find(static_cast<char>(std::tolower(static_cast<unsigned char>(text[at++]))));
        int count = 0;
        // Reads numbers until something else comes. A command may repeat its set, so "l 1 2 3 4"
        // passes with 4 % 2 = 0, while "L10" fails with 1 % 2 = 1.
        for (skip(); found != numbers.end(); skip(), ++count) {
            // The fourth and fifth number of an arc are flags of one digit and may stand without a
            // gap. In "a5 5 0 0110 10" they are 0 and 1, followed by 10 and 10; read as one
            // number, 0110 would swallow three of them.
            bool flag = found->first == 'a' && (count % 7 == 3 || count % 7 == 4);
            if (flag && (text[at] == '0' || text[at] == '1')) {
                ++at;
                continue;
            }
            double value;
            // from_chars takes no leading plus, though a path may have one.
            size_t digits = text[at] == '+' ? at + 1 : at;
            auto [end, error] = std::from_chars(text.data() + digits, text.data() + text.size(), value);
            if (error != std::errc()) break;
            at = end - text.data();
        }
        // z has to stand without numbers, and each other command needs at least one whole set.
        if (found == numbers.end() || (found->second ? count == 0 || count % found->second : count != 0)) {
            return path.Report(problems, "fault in a path at \"" + text.substr(command, 12) + "\"");
        }
    }
}

// Three or six digits, with letters in lower case only.
bool IsHexColour(std::string_view text) {
    return (text.size() == 7 || text.size() == 4) && text[0] == '#' &&
           text.find_first_not_of("0123456789abcdef", 1) == text.npos;
}

// A name after $ passes whatever it is, because the palette is not at hand here; Composer::Colour
// reports one that it cannot find.
bool IsColour(std::string_view text) {
    return text.starts_with('$') || text.starts_with("url(") || IsAmong(text, "none white black") || IsHexColour(text);
}

// The whole text must be used up, so "12px" is no number, while "50%" is one.
bool IsNumber(std::string_view text) {
    if (text.ends_with('%')) text.remove_suffix(1);
    double number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

void Check(const Element& element, Problems& problems) {
    const auto own = OwnAttributes.find(element.Name);
    if (own == OwnAttributes.end()) return element.Report(problems, "there is no element <" + element.Name + ">");
    // The tests are tried in turn, so an attribute meets only the first that fits. As data-lit is
    // among the numbers, its fill is looked at only once its own value is sound. That fill must
    // stand on the shape itself, since Lit reads it there and not from a group around it.
    for (const auto& [name, value] : element.Attributes) {
        if (!IsAmong(name, own->second) && !IsAmong(name, CommonAttributes)) {
            element.Report(problems, "<" + element.Name + "> has no attribute \"" + name + "\"");
        } else if (IsAmong(name, ColourAttributes) && !IsColour(value)) {
            element.Report(problems, "\"" + value + "\" is no colour; the palette's begin with $");
        } else if (IsAmong(name, NumberAttributes) && !IsNumber(value)) {
            element.Report(problems, "\"" + value + "\" is no number");
        } else if (name == "class" && !IsAmong(value, "part rod")) {
            element.Report(problems, "there is no class \"" + value + "\"");
        } else if (name == "d") {
            CheckPath(element, value, problems);
        } else if (name == "data-lit" && !element.Get("fill").value_or("").starts_with('$')) {
            element.Report(problems, "a lit shape needs a fill of its own from the palette");
        }
    }
    for (const Element& child : element.Children) Check(child, problems);
}

// ---- putting a picture together ----

// A colour of the palette and its step: -1 dark, 0 middle, 1 light.
struct Shade {
    std::string Name;
    int Step = 0;
};
using Roles = std::map<std::string, Shade>;  // "skin" is "umber"

// With skin standing for umber-dark, "skin-light" gives -1 + 1 = 0, plain umber, and "skin-dark"
// gives -2, held at -1. A name that is no role is taken as a colour. What a role stands for is not
// looked up again, so roles cannot lead in a circle.
Shade ReadShade(std::string_view written, const Roles& roles) {
    const int step = written.ends_with("-dark") ? -1 : written.ends_with("-light") ? 1 : 0;
    const std::string name(step ? written.substr(0, written.rfind('-')) : written);
    const auto role = roles.find(name);
    if (role == roles.end()) return {name, step};
    return {role->second.Name, std::clamp(role->second.Step + step, -1, 1)};
}

// Gives 0 when the attribute is missing or has no number at its front. What follows the number is
// passed over, so "50%" gives 50.
double NumberOf(const Element& element, std::string_view name) {
    const std::string_view text = element.Get(name).value_or("");
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Serves one Compose only, since the definitions, their count and _circular gather here and are
// not set back.
class Composer {
public:
    Composer(const Drawings& drawings, Problems& problems, LayeredDrawing* figure, bool hasBack)
        : _drawings(drawings), _problems(problems), _figure(figure), _hasBack(hasBack) {}

    std::string Compose(const Element& drawing, const Roles& roles) {
        // Taken from the drawing that is composed, so rods from other files get the same outline
        // as its own.
        _outline = NumberOf(drawing, "data-outline");
        Context context{&drawing, WithRoles(drawing, roles)};
        ReadFirstTag(drawing, context);
        // The body is composed first, for that fills _definitions. They can follow it because a
        // reference in SVG may point forward.
        std::string body = Open(drawing, "svg", context) + Children(drawing, context);
        return body + "<defs>" + _definitions + "</defs></svg>";
    }

private:
    struct Context {
        // Where a reference without a path, such as "#id", is looked up.
        const Element* File;
        Roles Colours;
        // Below a clipPath, where Use and Lit have to give bare shapes instead of groups.
        bool InClip = false;
        int Depth = 0;  // of references
        morvik::art::Layer Layer{"body", "", ""};
        const Element* LayerFile = nullptr;  // where its tag stands
        bool IsDefinition = false;
    };
    struct Target {
        const Element* Part = nullptr;
        Context Inside;
    };

    // With those that the element gives; as defaults they yield to those that are there.
    Roles WithRoles(const Element& element, const Roles& outer, bool asDefaults = false) {
        Roles roles = outer;
        std::istringstream words{std::string(element.Get("data-colours").value_or(""))};
        for (std::string word; words >> word;) {
            const size_t equals = word.find('=');
            // Read with the outer roles, so the words of one list do not see each other: with
            // skin=peach outside, "skin=umber hair=skin" gives peach hair.
            const Shade shade = ReadShade(equals == word.npos ? "" : word.substr(equals + 1), outer);
            if (!_drawings.Palette.contains(shade.Name)) {
                element.Report(_problems, "\"" + word + "\" is no role with a colour, such as skin=peach");
            } else if (const std::string role = word.substr(0, equals); !asDefaults || !roles.contains(role)) {
                roles[role] = shade;
            }
        }
        return roles;
    }

    std::string Colour(const Element& element, std::string_view written, const Roles& roles) {
        const Shade shade = ReadShade(written, roles);
        const Palette& palette = _drawings.Palette;
        auto colour = palette.find(shade.Name + (shade.Step < 0 ? "-dark" : shade.Step > 0 ? "-light" : ""));
        // With line standing for ink, "$line-dark" finds no ink-dark and falls back to ink.
        // Written out as "$ink-dark" it is reported, since the missing step was then asked for by
        // name.
        const bool isRole = shade.Name != ReadShade(written, {}).Name;
        if (colour == palette.end() && isRole) colour = palette.find(shade.Name);  // ink has one step only
        if (colour != palette.end()) return colour->second;
        element.Report(_problems, "the palette has no colour \"" + std::string(written) + "\"");
        return "none";
    }

    // "#id" in the same file, "kit/heads#id" in another one, "kit/heads" for all that a file draws.
    Target Follow(const Element& from, std::string_view reference, Context context) {
        const auto fail = [&](const std::string& what) { return from.Report(_problems, what), Target{}; };
        // The context is a copy, so Depth counts how deep references nest and not how many there
        // are; 16 levels are allowed. The first that goes deeper is reported and sets _circular,
        // after which all others fail in silence. Without that, a part that uses itself twice
        // would branch at each level.
        if (_circular || ++context.Depth > 16)
            return std::exchange(_circular, true) ? Target{} : fail("a part uses itself");
        const size_t mark = std::min(reference.find('#'), reference.size());
        if (const std::string path(reference.substr(0, mark)); !path.empty()) {
            const auto file = _drawings.Files.find(path);
            if (file == _drawings.Files.end()) return fail("there is no sound drawing \"" + path + "\"");
            context.File = &file->second;
        }
        // Without a # the mark is the size of the text. The min then keeps substr from starting
        // beyond the end, and the empty id stands for the whole file.
        const std::string id(reference.substr(std::min(mark + 1, reference.size())));
        const Element* part = id.empty() ? context.File : context.File->FindId(id);
        if (!part) return fail("nothing has the id \"" + id + "\"");
        // The colours of the user come first, then those of the part, then those of its file, as
        // each set only fills the roles that are still open.
        context.Colours = WithRoles(*context.File, WithRoles(*part, context.Colours, true), true);
        return {part, std::move(context)};
    }

    // A copy for each use, since its colours may differ.
    std::string Define(const Element& from, std::string_view reference, const Context& context) {
        Target target = Follow(from, reference, context);
        if (!target.Part) return "none";
        // The number is taken before the part is composed, so definitions inside it get others.
        const std::string id = "d" + std::to_string(_definitionCount++);
        target.Inside.InClip = target.Part->Name == "clipPath";
        // Shapes in a definition are not painted where they stand, so they must not be listed in a
        // layer.
        target.Inside.IsDefinition = true;
        const std::string text = Whole(*target.Part, target.Inside, " id=\"" + id + "\"");
        _definitions += text;
        return "url(#" + id + ")";
    }

    std::string Attributes(const Element& element, const Context& context, std::string_view leftOut) {
        std::string text;
        for (const auto& [name, value] : element.Attributes) {
            // A part may be copied in more than once, and its id would then no longer be unique.
            // The data- attributes are for this code and not for the renderer.
            if (name == "id" || name.starts_with("data-") || IsAmong(name, leftOut)) continue;
            // "url(#glow)" has 10 characters, so substr(4, 5) leaves "#glow" for Define.
            const std::string_view written = value;
            text += " " + name + "=\"" +
                    (written.starts_with('$')      ? Colour(element, written.substr(1), context.Colours)
                     : written.starts_with("url(") ? Define(element, written.substr(4, written.size() - 5), context)
                                                   : value) +
                    "\"";
        }
        return text;
    }
    std::string Open(const Element& element, const std::string& name, const Context& context,
                     std::string_view leftOut = "", const std::string& more = "") {
        return "<" + name + Attributes(element, context, leftOut) + more + ">";
    }
    std::string Children(const Element& element, const Context& outer) {
        std::string text;
        for (const Element& child : element.Children) {
            // These come in through Define, once something refers to them.
            if (IsAmong(child.Name, Definitions)) continue;
            Context context = outer;
            // The child's own colours hold for it and what is below it, but not for its siblings.
            context.Colours = WithRoles(child, outer.Colours);
            text += Whole(child, context);
        }
        return text;
    }
    // Decides whether the element opens a layer. If so, its content goes into a group with the
    // class of that layer, and the Context carries the layer down. Without a figure, or inside a
    // definition, there are no layers and the element goes straight on to WholeInLayer.
    std::string Whole(const Element& element, const Context& context, const std::string& more = "") {
        const auto layer = element.Get("data-layer");
        const bool isFile = element.Name == "svg";
        // A shared part's own layers count only in a body or head: a rider's legs are no legs of the figure.
        const std::string& outer = context.Layer.Name;
        const bool counts =
            layer && *layer != outer && (outer == "body" || outer == "head" || context.File == context.LayerFile);
        if (!_figure || context.IsDefinition || (!isFile && !counts)) return WholeInLayer(element, context, more);
        Context inside = context;
        if (isFile) {
            ReadFirstTag(element, inside);
            return WholeInLayer(element, inside, more);
        }
        // The second value names the layer around this one and stays empty when that is the body.
        inside.Layer = {std::string(*layer), context.Layer.Name == "body" ? "" : context.Layer.Name,
                        std::string(element.Get("data-joint").value_or(""))};
        inside.LayerFile = context.File;
        return "<g class=\"layer-" + inside.Layer.Name + "\">" + WholeInLayer(element, inside, more) + "</g>";
    }
    // The moves go to the figure itself, so the file read last decides. The joint goes into the
    // copied context and holds only from that file downwards.
    void ReadFirstTag(const Element& file, Context& inside) {
        if (!_figure) return;
        if (const auto moves = file.Get("data-moves")) _figure->Moves = *moves;
        if (const auto joint = file.Get("data-joint")) inside.Layer.Joint = *joint;
    }
    // False until the first shape of a layer has been met, even when its group is open already.
    bool IsPainted(std::string_view layer) const {
        return std::ranges::find(_figure->Layers, layer, &Layer::Name) != _figure->Layers.end();
    }
    std::string WholeInLayer(const Element& element, const Context& context, const std::string& more) {
        // A layer enters the list with its first element that has no children and is no use, so
        // the list keeps the order of painting.
        if (_figure && !context.IsDefinition && element.Children.empty() && element.Name != "use") {
            // What the body paints before the first shape of the legs belongs behind them. The
            // second call has the layer "back", which fails this test, so it does not call itself
            // again.
            if (_hasBack && context.Layer.Name == "body" && !IsPainted("legs")) {
                Context back = context;
                back.Layer = {"back", "", ""};
                return "<g class=\"layer-back\">" + WholeInLayer(element, back, more) + "</g>";
            }
            if (!IsPainted(context.Layer.Name)) _figure->Layers.push_back(context.Layer);
        }
        if (element.Name == "use") return Use(element, context);
        if (element.Get("data-lit") && !context.InClip) return Lit(element, context);
        if (element.Get("class") == "rod") return Rod(element, context);
        const bool isFile = element.Name == "svg";
        // A file inside a picture becomes a group and loses the attributes that only a root has.
        const std::string name = isFile ? "g" : element.Name;
        const std::string open = Open(element, name, context, isFile ? "xmlns viewBox width" : "", more);
        return open + Children(element, context) + "</" + name + ">";
    }

    // The shape in the three steps of its colour: light along its upper edges, dark along its lower ones.
    std::string Lit(const Element& shape, const Context& context) {
        // With a depth of 4 the dark copy lies at rest. The light one is 4.5 higher and cut to the
        // shape, so dark remains along the lower edge. The middle one is 2.8 lower and also cut to
        // the shape moved up by 4, which leaves 2.8 of light at the top and 4 of dark at the
        // bottom.
        const double depth = NumberOf(shape, "data-lit");
        const std::string_view fill = shape.Get("fill").value_or("$").substr(1);
        // A colour that is missing has been reported by now; going on would report it again for
        // each copy.
        if (Colour(shape, fill, context.Colours) == "none") return "";
        const auto copy = [&](int step, double down, std::string_view leftOut = "class") {
            // A role made for this shape alone, so that Colour can fall back when the palette has
            // one step only. A fill that is light already keeps its colour in the light copy, as 1
            // + 1 is held at 1.
            Roles roles{{"lit", ReadShade(fill, context.Colours)}};
            roles["lit"].Step = std::clamp(roles["lit"].Step + step, -1, 1);
            // The shift stands before the shape's own transform, so it goes straight up or down
            // even when the shape is turned.
            const std::string more = " fill=\"" + Colour(shape, "lit", roles) + "\" transform=\"translate(0 " +
                                     std::to_string(down) + ") " + std::string(shape.Get("transform").value_or("")) +
                                     "\"";
            return Open(shape, shape.Name, context, "fill transform " + std::string(leftOut), more) + "</" +
                   shape.Name + ">";
        };
        // Cuts the content to the shape at that height. The clip takes its id from the same count
        // as Define, so the two cannot clash.
        const auto within = [&](double down, const std::string& content) {
            const std::string id = "d" + std::to_string(_definitionCount++);
            _definitions += "<clipPath id=\"" + id + "\">" + copy(0, down) + "</clipPath>";
            return "<g clip-path=\"url(#" + id + ")\">" + content + "</g>";
        };
        // The light copy ends a little above the middle one, or it would gleam through the soft edge between them.
        return copy(-1, 0, "") + within(0, copy(1, -depth - 0.5) + within(-depth, copy(0, 0.7 * depth)));
    }

    // A thick line, such as an arm, on a line of ink that parts it from what lies below.
    std::string Rod(const Element& line, const Context& context) {
        const std::string end = "</" + line.Name + ">";
        // A width of 10 with an outline of 2 gives ink of 10 + 2 * 2 = 14, which shows by 2 on
        // each side. `at` needs an ink in the palette, and ReadPalette puts one in when the page
        // has none.
        const std::string ink = " fill=\"none\" stroke=\"" + _drawings.Palette.at("ink") + "\" stroke-width=\"" +
                                std::to_string(NumberOf(line, "stroke-width") + 2 * _outline) + "\"";
        return Open(line, line.Name, context, "class fill stroke stroke-width", ink) + end +
               Open(line, line.Name, context, "class fill", " fill=\"none\"") + end;
    }

    std::string Use(const Element& use, const Context& context) {
        // Without an href, "#?" ends in the report of a missing id, while an empty reference would
        // mean the whole file.
        const Target target = Follow(use, use.Get("href").value_or("#?"), context);
        if (!target.Part) return "";
        const auto text = [](const Element& element, const char* name, const char* otherwise) {
            return std::string(element.Get(name).value_or(otherwise));
        };
        // The quote stays open, so that in a clip the shape's own transform can follow this one.
        const std::string place = " transform=\"" + text(use, "transform", "") + " translate(" + text(use, "x", "0") +
                                  " " + text(use, "y", "0") + ") ";
        if (context.InClip) {  // which takes shapes, but no groups
            // The place goes onto the shape itself, before its own transform, and fill and stroke
            // are dropped because only the outline cuts.
            const Element& shape = *target.Part;
            if (!shape.Children.empty() || shape.Name == "use") use.Report(_problems, "a clip uses single shapes only");
            return Open(shape, shape.Name, target.Inside, "transform fill stroke",
                        place + text(shape, "transform", "") + "\"") +
                   "</" + shape.Name + ">";
        }
        const std::string open = Open(use, "g", context, "href x y transform", place + "\"");
        return open + Whole(*target.Part, target.Inside) + "</g>";
    }

    const Drawings& _drawings;
    Problems& _problems;
    LayeredDrawing* _figure;
    bool _hasBack;
    std::string _definitions;
    double _outline = 0;
    int _definitionCount = 0;
    bool _circular = false;
};

}  // namespace

// Takes the colours from the tables of a page. A row such as "| umber | #3a2418 | #5c3a26 |
// #7d5238 |" gives umber-dark, umber and umber-light.
Palette ReadPalette(const std::filesystem::path& stylePage, Problems& problems) {
    Palette palette;
    std::istringstream lines(ReadText(stylePage));
    int number = 0;
    const auto report = [&](const std::string& what) {
        problems.push_back(stylePage.string() + ":" + std::to_string(number) + ": " + what);
    };
    for (std::string line; std::getline(lines, line);) {
        number++;
        // The head of a table and the rule below it have no "| #" and are passed over. This has to
        // be tested before the spaces are taken out.
        if (!line.starts_with('|') || line.find("| #") == line.npos) continue;
        std::erase(line, ' ');
        std::istringstream cells(line.substr(1));
        std::string name;
        std::getline(cells, name, '|');
        for (const char* step : {"-dark", "", "-light"}) {
            std::string colour;
            std::getline(cells, colour, '|');
            // An empty cell is a step that this colour does not have.
            if (colour.empty()) continue;
            // The short form with three digits passes in a drawing, but not here.
            if (colour.size() != 7 || !IsHexColour(colour)) {
                report("\"" + colour + "\" is no colour such as #3b2142");
            } else if (!palette.emplace(name + step, colour).second) {
                report("\"" + name + step + "\" has a colour already");
            }
        }
    }
    // emplace changes nothing when the page has an ink, so only a missing one is reported. The
    // black then lets Rod go on.
    if (palette.emplace("ink", "#000000").second) report("the palette has no \"ink\"");
    return palette;
}

void Drawings::Add(const std::string& path, const std::filesystem::path& file, Problems& problems) {
    // The list may already hold the problems of other drawings, so only new ones keep this one
    // out. Follow later reports each reference to a drawing that was left out.
    const size_t before = problems.size();
    std::optional<Element> drawing = ReadMarkup(file, problems);
    if (drawing && drawing->Name != "svg") drawing->Report(problems, "a drawing begins with <svg>");
    if (drawing) Check(*drawing, problems);
    if (problems.size() == before) Files.emplace(path, std::move(*drawing));
}

// The figure has to come in without layers, since those in its list count as painted.
std::string Drawings::Compose(const Element& drawing, const std::string& tone, Problems& problems,
                              LayeredDrawing* figure) const {
    Roles roles;
    if (!tone.empty()) roles["tone"] = {tone};
    const std::string whole = Composer(*this, problems, figure, false).Compose(drawing, roles);
    if (!figure) return whole;
    // The place of a layer in the order of painting, or the number of layers when it is missing.
    const auto placeOf = [](const LayeredDrawing& of, const char* name) {
        return std::ranges::find(of.Layers, name, &Layer::Name) - of.Layers.begin();
    };
    // A back is needed only if the body starts before the legs. A missing body has the place after
    // the last layer, so it ends here too.
    if (placeOf(*figure, "body") > placeOf(*figure, "legs") || placeOf(*figure, "legs") == std::ssize(figure->Layers))
        return whole;
    LayeredDrawing withBack;
    const std::string parted = Composer(*this, problems, &withBack, true).Compose(drawing, roles);
    // Body, legs, body becomes back, legs, body, and the second walk counts. Body, legs would
    // become back, legs with no body left, so then the first result stays.
    if (placeOf(withBack, "body") == std::ssize(withBack.Layers)) return whole;
    *figure = withBack;
    return parted;
}

}  // namespace morvik::art
