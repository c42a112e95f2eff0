// All drawings as they are written, and the plain SVG that one of them comes to: shared parts put in, colours resolved.
#pragma once

#include <map>

#include "tools/art/markup.h"

namespace morvik::art {

// The table of the style page whose rows hold colours, | name | dark | middle | light | use |: "red-dark" -> "#ad2a52".
using Palette = std::map<std::string, std::string, std::less<>>;
Palette ReadPalette(const std::filesystem::path& stylePage, Problems& problems);

// A part of a figure that moves by itself: whatever carries `data-layer="NAME"`, and the body, which is all the rest.
// What of the body is painted before the legs is the layer "back".
struct Layer {
    std::string Name;
    std::string Within;  // the layer whose drawing it is a part of; empty at the top
    std::string Joint;   // its `data-joint`
};

struct LayeredDrawing {
    std::vector<Layer> Layers;     // in the order of drawing
    std::string Moves = "people";  // `data-moves` of the drawing or of one that it uses
};

struct Drawings {
    art::Palette Palette;
    std::map<std::string, Element, std::less<>> Files;  // by their path as references name it: "kit/heads"

    // Keeps a file that is well formed, and tells of elements, attributes and paths that a renderer would pass over.
    void Add(const std::string& path, const std::filesystem::path& file, Problems& problems);

    // It holds no more than what is drawn, so that it changes only when the picture does. `tone` may be empty.
    // With `figure` each of its layers is put into groups of the class "layer-NAME".
    std::string Compose(const Element& drawing, const std::string& tone, Problems& problems,
                        LayeredDrawing* figure = nullptr) const;
};

}  // namespace morvik::art
