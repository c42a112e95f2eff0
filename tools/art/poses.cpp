/*
 * Paints a PNG sheet on which a figure's whole drawing can be compared with the same figure put
 * together from its limbs. DrawPoses first gathers the pictures that have limbs, then hands each
 * limb's bitmap to its figure, lays out the cells and only then creates the sheet, whose height
 * depends on the rows. PaintCell fills one cell with four views, and its two checks meet in
 * PaintPose, which turns each limb along with the limbs that carry it. Figures hold only pointers
 * into the caller's vectors, which have to stay unchanged until the sheet is written.
 */
#include "tools/art/poses.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <stdexcept>

namespace morvik::art {
namespace {

constexpr double CellHeight = 230, Gap = 10, SheetWidth = 2000;

using Turns = std::map<std::string, double>;  // degrees, clockwise, by name without its number
// AtRest stays empty, and a limb that a set does not name turns by 0. Turns add up along the limbs
// that carry each other: a head on a body is thrown back by -9 - 17 = -26 degrees in all.
const Turns AtRest, ThrownBack{{"body", -9},      {"head", -17},       {"left", 45},       {"right", -32},
                               {"both", -14},     {"behind", 16},      {"tail", 20},       {"wingleft", -20},
                               {"wingright", 20}, {"raisedleft", -22}, {"raisedright", 22}},
    Striking{{"body", 9},   {"head", -9},     {"left", -30},      {"right", 70},     {"both", 14},       {"behind", -8},
             {"tail", -20}, {"wingleft", 20}, {"wingright", -20}, {"raisedleft", 8}, {"raisedright", 70}};

struct Figure {
    const Picture* Whole;
    const Bitmap* Drawn;
    std::map<std::string, const Bitmap*> Limbs;
};

// The surface borrows the pixels, so the bitmap must outlive it. Cairo wants them writable, hence
// the cast; MarkDifferences does draw through it, into a bitmap of its own.
cairo_surface_t* SurfaceOf(const Bitmap& bitmap) {
    return cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(bitmap.Pixels.data())), CAIRO_FORMAT_ARGB32,
        bitmap.Width, bitmap.Height, bitmap.Width * 4);
}

void Paint(cairo_t* context, const Bitmap& bitmap) {
    cairo_surface_t* surface = SurfaceOf(bitmap);
    cairo_set_source_surface(context, surface, 0, 0);
    cairo_paint(context);
    cairo_surface_destroy(surface);
}

// A limb without a joint turns about the middle of the figure's lower edge: (100, 300) in a figure
// of 200 x 300.
std::array<double, 2> JointOf(const Picture& figure, const Limb& limb) {
    return limb.Joint.value_or(std::array<double, 2>{figure.Width / 2.0, double(figure.Height)});
}

void TurnWithLimb(cairo_t* context, const Picture& figure, const std::string& name, const Turns& turns) {
    const auto limb = std::ranges::find(figure.Limbs, name, &Limb::Name);
    if (limb == figure.Limbs.end()) return;
    // The carrying limb turns first, so this limb's joint, given in the unturned figure, moves
    // along with it. The recursion ends at a name that is no limb, such as an empty one; the chain
    // must not run in a circle.
    TurnWithLimb(context, figure, limb->On, turns);
    const auto [x, y] = JointOf(figure, *limb);
    // Numbered limbs share one entry: "left12" is looked up as "left".
    const auto turn = turns.find(name.substr(0, name.find_last_not_of("0123456789") + 1));
    const double degrees = turn == turns.end() ? 0 : turn->second;
    // Cairo applies the last of these three to the points first: the joint goes to the origin, the
    // limb turns there, and it goes back. As y points down, positive degrees turn clockwise.
    cairo_translate(context, x, y);
    cairo_rotate(context, degrees * std::numbers::pi / 180);
    cairo_translate(context, -x, -y);
}

void PaintPose(cairo_t* context, const Figure& figure, const Turns& turns) {
    for (const Limb& limb : figure.Whole->Limbs) {
        cairo_save(context);
        TurnWithLimb(context, *figure.Whole, limb.Name, turns);
        // A limb without a picture of its own makes at() throw.
        Paint(context, *figure.Limbs.at(limb.Name));
        cairo_restore(context);
    }
}

// How many pixels look another way when the limbs are put together; red is painted over them.
int MarkDifferences(cairo_t* context, const Figure& figure) {
    const Bitmap& whole = *figure.Drawn;
    Bitmap together{whole.Width, whole.Height, std::vector<uint32_t>(whole.Pixels.size())};
    cairo_surface_t* surface = SurfaceOf(together);
    cairo_t* drawing = cairo_create(surface);
    PaintPose(drawing, figure, AtRest);
    cairo_destroy(drawing);
    // Releasing context and surface completes the drawing, so that the loop below reads finished
    // pixels.
    cairo_surface_destroy(surface);
    int count = 0;
    for (size_t i = 0; i < whole.Pixels.size(); ++i) {
        int difference = 0;
        // The channel that differs most decides, alpha included: 0xff804020 against 0xff204020
        // gives 0x60 = 96, which is above 90 and counts.
        for (int shift = 0; shift < 32; shift += 8) {
            difference = std::max(
                difference, std::abs(int(whole.Pixels[i] >> shift & 255) - int(together.Pixels[i] >> shift & 255)));
        }
        count += difference > 90;
        // The bitmap is used again as the overlay, opaque red or fully transparent. It is painted
        // under the caller's shift and scale, and so lands on the second view.
        together.Pixels[i] = difference > 90 ? 0xffff0000 : 0;
    }
    Paint(context, together);
    return count;
}

void PaintCell(cairo_t* context, const Figure& figure, double x, double y, double scale) {
    int differences = 0;
    for (int i = 0; i < 4; ++i) {
        cairo_save(context);
        cairo_translate(context, x + i * (figure.Whole->Width * scale + Gap), y);
        cairo_scale(context, scale, scale);
        if (i == 0) Paint(context, *figure.Drawn);
        if (i > 0) PaintPose(context, figure, i == 1 ? AtRest : i == 2 ? ThrownBack : Striking);
        if (i == 1) differences = MarkDifferences(context, figure);
        cairo_restore(context);
    }
    std::string text = figure.Whole->Name + ": ";
    for (const Limb& limb : figure.Whole->Limbs) text += limb.Name + " ";
    // Up to 60 differing pixels go unmentioned in the text, though they are still red in the
    // picture.
    if (differences > 60) text += "/ " + std::to_string(differences) + " pixels differ";
    cairo_set_source_rgb(context, 0.1, 0.1, 0.1);
    cairo_move_to(context, x, y + CellHeight + 12);
    cairo_show_text(context, text.c_str());
}

}  // namespace

void DrawPoses(const std::vector<Picture>& pictures, const std::vector<Bitmap>& bitmaps, const std::string& file) {
    std::vector<Figure> figures;
    for (size_t i = 0; i < pictures.size(); ++i) {
        if (!pictures[i].Limbs.empty()) figures.push_back({&pictures[i], &bitmaps[i], {}});
    }
    // A second pass, so that a limb's picture may stand before its figure in the list. The bundle
    // is compared too, as a name alone may occur in several.
    for (size_t i = 0; i < pictures.size(); ++i) {
        const auto figure = std::ranges::find_if(figures, [&](const Figure& f) {
            return f.Whole->Name == pictures[i].FigureOf && f.Whole->Bundle == pictures[i].Bundle;
        });
        // A limb's picture is named after the figure, one separator and the limb: with the figure
        // "knight", "knight_left" becomes "left".
        if (figure != figures.end())
            figure->Limbs[pictures[i].Name.substr(pictures[i].FigureOf.size() + 1)] = &bitmaps[i];
    }
    struct Cell {
        double X, Y, Scale;
    };
    std::vector<Cell> cells;
    double x = Gap, y = 2 * Gap;
    for (const Figure& figure : figures) {
        const double scale = CellHeight / figure.Whole->Height;
        const double width = 4 * (figure.Whole->Width * scale + Gap) + 3 * Gap;
        // A figure of 460 x 460 is halved and takes 4 * 240 + 30 = 990, so two fit in a row. One
        // too wide for any row stays at the row's start instead of leaving an empty row above it.
        if (x + width > SheetWidth && x > Gap) x = Gap, y += CellHeight + 4 * Gap;
        cells.push_back({x, y, scale});
        x += width;
    }
    cairo_surface_t* sheet =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, int(SheetWidth), int(y + CellHeight + 3 * Gap));
    cairo_t* context = cairo_create(sheet);
    cairo_set_source_rgb(context, 0.62, 0.92, 0.86);
    cairo_paint(context);
    cairo_set_font_size(context, 11);
    for (size_t i = 0; i < figures.size(); ++i) PaintCell(context, figures[i], cells[i].X, cells[i].Y, cells[i].Scale);
    // The status is kept until everything is released, and only then thrown.
    const cairo_status_t status = cairo_surface_write_to_png(sheet, file.c_str());
    cairo_destroy(context);
    cairo_surface_destroy(sheet);
    if (status != CAIRO_STATUS_SUCCESS) throw std::runtime_error("cannot write " + file);
}

}  // namespace morvik::art
