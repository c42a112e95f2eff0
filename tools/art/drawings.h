// All drawings as they are written, and the plain SVG that one of them comes to: shared parts put in, colours resolved.
#pragma once

#include <map>

#include "tools/art/markup.h"

namespace morvik::art {

// The table of the style page whose rows hold colours, | name | dark | middle | light | use |: "red-dark" -> "#ad2a52".
using Palette = std::map<std::string, std::string, std::less<>>;
Palette ReadPalette(const std::filesystem::path& stylePage, Problems& problems);

struct Drawings {
    art::Palette Palette;
    std::map<std::string, Element, std::less<>> Files;  // by their path as references name it: "kit/heads"

    // Keeps a file that is well formed, and tells of elements, attributes and paths that a renderer would pass over.
    void Add(const std::string& path, const std::filesystem::path& file, Problems& problems);

    // It holds no more than what is drawn, so that it changes only when the picture does. `tone` may be empty.
    std::string Compose(const Element& drawing, const std::string& tone, Problems& problems) const;
};

}  // namespace morvik::art
