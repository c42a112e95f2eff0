/*
 * Paints an overview PNG of many pictures, each with two small views and a large one. LayOut gives
 * every picture a cell, in the order of the list, and reports the height that the sheet needs;
 * only then can DrawSheet create the surface and let DrawCell fill the cells. Both the small views
 * and the large one end in DrawPart, which scales one rectangle into another, and a sliced picture
 * goes through it nine times. Pictures, bitmaps and cells belong together by index.
 */
#include "tools/art/sheet.h"

#include <cairo.h>

#include <algorithm>
#include <stdexcept>

namespace morvik::art {
namespace {

constexpr double SheetWidth = 1560;
constexpr double Small = 60;
constexpr double Gap = 12;
// Limits the longer side of a picture that is not sliced; sliced ones have limits of their own in
// CellFor.
constexpr double LargestShown = 400;

struct Cell {
    double X, Y, Width, Height;  // of the picture at full size; the small ones stand to its left
};

void DrawPart(cairo_t* context, cairo_surface_t* picture, const double (&from)[4], const double (&to)[4]) {
    // Both rectangles are x, y, width and height. A border of 0 leaves a slice without area, which
    // would otherwise mean a division by zero below.
    if (from[2] <= 0 || from[3] <= 0 || to[2] <= 0 || to[3] <= 0) return;
    // A surface of just this rectangle keeps the neighbouring slices out when scaling blends
    // pixels, and the padding set below repeats its edge pixels instead of fading into
    // transparency.
    cairo_surface_t* part = cairo_surface_create_for_rectangle(picture, from[0], from[1], from[2], from[3]);
    cairo_save(context);
    cairo_translate(context, to[0], to[1]);
    cairo_scale(context, to[2] / from[2], to[3] / from[3]);
    cairo_set_source_surface(context, part, 0, 0);
    cairo_pattern_set_extend(cairo_get_source(context), CAIRO_EXTEND_PAD);
    cairo_rectangle(context, 0, 0, from[2], from[3]);
    cairo_fill(context);
    cairo_restore(context);
    cairo_surface_destroy(part);
}

void DrawSliced(cairo_t* context, cairo_surface_t* surface, const Picture& picture, const Cell& to) {
    // Corners keep their size and the rest takes up the stretch. A picture 100 wide with borders
    // 20 and 30, shown 200 wide, has source columns of 20, 50 and 30 and target columns of 20, 150
    // and 30.
    auto [left, bottom, right, top] = picture.Border;
    double fromX[] = {0, double(left), double(picture.Width - right), double(picture.Width)};
    double fromY[] = {0, double(top), double(picture.Height - bottom), double(picture.Height)};
    double toX[] = {to.X, to.X + left, to.X + to.Width - right, to.X + to.Width};
    double toY[] = {to.Y, to.Y + top, to.Y + to.Height - bottom, to.Y + to.Height};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            DrawPart(context, surface,
                     {fromX[column], fromY[row], fromX[column + 1] - fromX[column], fromY[row + 1] - fromY[row]},
                     {toX[column], toY[row], toX[column + 1] - toX[column], toY[row + 1] - toY[row]});
        }
    }
}

void FillGround(cairo_t* context, double x, double y, double width, double height, double red, double green,
                double blue) {
    cairo_set_source_rgb(context, red, green, blue);
    cairo_rectangle(context, x, y, width, height);
    cairo_fill(context);
}

// A sliced picture is shown stretched, a large one shrunk.
Cell CellFor(const Picture& picture) {
    Cell cell{0, 0, double(picture.Width), double(picture.Height)};
    if (picture.IsSliced()) {
        // Only a direction with a border is stretched, to twice its size but at most 300: 100
        // becomes 200, 200 becomes 300, and 400 stays as it is.
        if (picture.Border[0] + picture.Border[2]) cell.Width = std::max(cell.Width, std::min(cell.Width * 2, 300.0));
        if (picture.Border[1] + picture.Border[3])
            cell.Height = std::max(cell.Height, std::min(cell.Height * 2, 180.0));
    } else {
        // 800 x 200 shrinks by half to 400 x 100; a smaller picture is never enlarged here.
        double shrink = std::min(1.0, LargestShown / std::max(cell.Width, cell.Height));
        cell.Width *= shrink;
        cell.Height *= shrink;
    }
    return cell;
}

// Row by row.
std::vector<Cell> LayOut(const std::vector<Picture>& pictures, double& height) {
    std::vector<Cell> cells;
    double x = Gap, y = Gap, rowHeight = 0;
    for (const Picture& picture : pictures) {
        Cell cell = CellFor(picture);
        double width = Small + 3 * Gap + cell.Width;
        // The second condition keeps a picture that is too wide for any row at the start of its
        // row, without an empty row before it.
        if (x + width > SheetWidth && x > Gap) {
            x = Gap;
            y += rowHeight + 2 * Gap;
            rowHeight = 0;
        }
        cell.X = x + Small + Gap;
        cell.Y = y;
        cells.push_back(cell);
        x += width;
        // The two small views stand one above the other, so a row is at least 120 high, however
        // low its pictures are.
        rowHeight = std::max({rowHeight, cell.Height, 2 * Small});
    }
    height = y + rowHeight + 2 * Gap;
    return cells;
}

// The picture, small on a light and on a dark ground beside it, and its name.
void DrawCell(cairo_t* context, const Picture& picture, const Bitmap& bitmap, const Cell& cell) {
    // The size comes from the picture and the pixels from the bitmap, so the two must agree. The
    // surface only borrows the pixels.
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(bitmap.Pixels.data())), CAIRO_FORMAT_ARGB32,
        picture.Width, picture.Height, picture.Width * 4);
    double left = cell.X - Small - Gap;
    FillGround(context, left, cell.Y, Small, Small, 0.98, 0.93, 0.82);
    FillGround(context, left, cell.Y + Small, Small, Small, 0.20, 0.16, 0.27);
    // The longer side always becomes 60, so tiny pictures grow here: 120 x 60 is drawn as 60 x 30
    // with 15 free above and below, 20 x 20 as 60 x 60.
    double shrink = Small / std::max(picture.Width, picture.Height);
    double width = picture.Width * shrink, height = picture.Height * shrink;
    for (double top : {cell.Y, cell.Y + Small}) {
        // The small views show a sliced picture as a whole, unstretched; only the large view goes
        // through the slices.
        DrawPart(context, surface, {0, 0, double(picture.Width), double(picture.Height)},
                 {left + (Small - width) / 2, top + (Small - height) / 2, width, height});
    }
    if (picture.IsSliced()) {
        DrawSliced(context, surface, picture, cell);
    } else {
        DrawPart(context, surface, {0, 0, double(picture.Width), double(picture.Height)},
                 {cell.X, cell.Y, cell.Width, cell.Height});
    }
    cairo_set_source_rgb(context, 0.1, 0.1, 0.1);
    // The name goes below whichever reaches lower, the large view or the two small ones, in the
    // gap that LayOut leaves between rows.
    cairo_move_to(context, left, cell.Y + std::max(cell.Height, 2 * Small) + 10);
    cairo_show_text(context, picture.Name.c_str());
    cairo_surface_destroy(surface);
}

}  // namespace

void DrawSheet(const std::vector<Picture>& pictures, const std::vector<Bitmap>& bitmaps, const std::string& file) {
    double height = 0;
    const std::vector<Cell> cells = LayOut(pictures, height);
    cairo_surface_t* sheet =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, static_cast<int>(SheetWidth), static_cast<int>(height));
    cairo_t* context = cairo_create(sheet);
    cairo_set_source_rgb(context, 0.72, 0.70, 0.68);
    cairo_paint(context);
    cairo_set_font_size(context, 10);
    for (size_t i = 0; i < pictures.size(); ++i) DrawCell(context, pictures[i], bitmaps[i], cells[i]);
    cairo_status_t status = cairo_surface_write_to_png(sheet, file.c_str());
    cairo_destroy(context);
    cairo_surface_destroy(sheet);
    // Thrown only after the context and the sheet are released.
    if (status != CAIRO_STATUS_SUCCESS) throw std::runtime_error("cannot write " + file);
}

}  // namespace morvik::art
