// A picture of the game as a person writes it: an SVG file assets/art/FOLDER/NAME.svg whose colours are names of the
// palette in STYLE.md ("$red-dark") and whose root tag carries its settings:
//   viewBox       the drawing's own grid
//   width         width on the 1080 x 1920 screen; the height follows from the grid
//   data-outline  width of the ink line around the whole picture, in grid units: the packer draws it. A shape of the
//                 class "part" is parted by the same line from what lies below it
//   data-border   the parts that a sliced picture does not stretch: left, bottom, right, top, in grid units
//   data-pivot    x and y in shares of the size, from the lower left; the middle when not given
//   data-density  pixels per screen unit, below 1 for large and soft pictures, above 1 for what some screen enlarges; 1
//                 when not given
//   data-page     "own" for a large background; "repeat" for a texture, "art/NAME", that goes on beyond its edges
//   data-mesh     "tight": the sprite's mesh follows what is painted, for figures that are hit or measured by it
//   data-edge     "cut": the picture is a detail, and may run over its edges; "bust": over all but the upper one, for
//                 portraits, whose hats and hair are whole
//   data-moves    which set of clips a figure plays, assets/templates/figures/SET.states; "people" when not given
//   data-tones    "red blue" makes two pictures, NAME_red and NAME_blue; "$tone" and "$tone-dark" in the drawing stand
//                 for "$red" and "$red-dark" in the first
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "tools/art/markup.h"

namespace morvik::art {

// A part of a figure that turns around a joint of its own. It has a picture of its own too.
struct Limb {
    std::string Name;
    std::string On;                              // the limb that it moves with; empty: it stands on the ground
    std::optional<std::array<double, 2>> Joint;  // from the figure's upper left corner, in pixels; none: in its middle
};

struct Picture {
    std::string Name;
    std::string Folder;
    std::string Bundle;   // empty for what is packaged with the app
    bool IsTwin = false;  // the low-resolution copy of another one
    std::string File;     // with the line of its first tag
    std::string Svg;      // parts put in, colours resolved
    std::string Style;    // CSS that holds for every picture
    uint32_t Ink = 0;     // the outline's colour
    int Width = 0;        // in pixels, as the height and the border
    int Height = 0;
    double Outline = 0;
    std::array<int, 4> Border{};
    std::array<double, 2> Pivot{0.5, 0.5};
    double Density = 1;
    bool OwnPage = false;
    bool Repeats = false;
    bool TightMesh = false;
    bool MayBeCut = false;
    bool MayBeCutAbove = false;
    std::vector<Limb> Limbs;  // of a figure that moves, in the order of drawing. It is put together of them
    std::string Moves;
    double Grid = 1;       // pixels in a unit of the drawing's grid
    std::string FigureOf;  // of a limb's picture: the figure's name. It is as large, and cut to what is painted later

    bool IsSliced() const { return Border != std::array<int, 4>{}; }
};

// Rows from the top. Colours are premultiplied by alpha, one native 32-bit ARGB value a pixel.
struct Bitmap {
    int Width = 0;
    int Height = 0;
    std::vector<uint32_t> Pixels;
};

// All sound pictures below `source`, and below the folder "bundles" beside it, ordered by bundle and name.
std::vector<Picture> ReadPictures(const std::filesystem::path& source, Problems& problems);

// Safe to call from several threads at once, each with problems of its own.
Bitmap Draw(const Picture& picture, Problems& problems);

}  // namespace morvik::art
