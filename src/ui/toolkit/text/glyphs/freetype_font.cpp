/*
 * Turns a character into an advance or a picture, using the first font in the fallback list that
 * can supply it. FontWith makes and remembers that choice, and TryGetGlyph loads the outline from
 * the chosen face. RenderCharacter then adds the weight as a stroked second glyph, paints both
 * into a CoverageGrid and derives a distance ramp around the ink. Faces are opened on first use
 * and share one FreeType library, which closes with the last of them.
 */
#include "ui/toolkit/text/glyphs/freetype_font.h"

#include <freetype/freetype.h>
#include <freetype/ftglyph.h>
#include <freetype/ftstroke.h>

#include <cmath>

#include "client/content/localisation/language.h"
#include "engine/scene/field_types.h"

namespace morvik {

DATA_FILE_FIELDS(FreetypeFont) = {
    FIELD(TtfAsset),         FIELD(Scale),     FIELD(BaselineOffset), FIELD(Weight),
    FIELD(InitialAtlasSize), FIELD(Fallbacks), FIELD(OnlyFor),
};

namespace {

// Open while any face is.
std::shared_ptr<FT_LibraryRec_> FontLibrary() {
    // A weak pointer, so that this function does not keep the library open itself; after the last
    // face has gone, the next call starts it again.
    static std::weak_ptr<FT_LibraryRec_> shared;
    if (auto open = shared.lock()) return open;
    FT_Library library;
    if (FT_Init_FreeType(&library)) throw InvalidOperationException("Could not init font renderer!");
    std::shared_ptr<FT_LibraryRec_> open(library, FT_Done_FreeType);
    shared = open;
    return open;
}

// How much of each pixel a glyph covers, top row first, with room around it.
struct CoverageGrid {
    // Left and Top place the grid's upper left corner relative to the pen, with y pointing up as
    // in FreeType.
    int32_t Left, Top, Width, Height;
    std::vector<uint8_t> Cells;

    void Paint(const FT_BitmapGlyphRec& glyph) {
        const FT_Bitmap& bitmap = glyph.bitmap;
        for (int32_t row = 0; row < static_cast<int32_t>(bitmap.rows); row++) {
            for (int32_t column = 0; column < static_cast<int32_t>(bitmap.width); column++) {
                // Rows count downwards while Top counts upwards: with a Top of 20 and a glyph.top
                // of 17, the glyph's first row lands in row 3.
                const int32_t x = glyph.left - Left + column, y = Top - glyph.top + row;
                if (x < 0 || y < 0 || x >= Width || y >= Height) continue;
                uint8_t& cell = Cells[y * Width + x];
                // Body and trace overlap, so their coverage is added and capped: 200 and 100 give
                // 255, where a plain uint8_t would wrap to 44. Rows in the buffer are `pitch`
                // bytes apart, which may be more than the width.
                cell = static_cast<uint8_t>(std::min(cell + bitmap.buffer[row * bitmap.pitch + column], 255));
            }
        }
    }
};

// The way from a cell to the nearest covered one, and how much of that is covered.
struct NearestInk {
    // Steps are counted without direction, since only the length matters.
    int32_t Dx, Dy;
    uint8_t Coverage;

    int32_t Squared() const { return Dx * Dx + Dy * Dy; }
    void Offer(NearestInk neighbour, int32_t dx, int32_t dy) {
        neighbour.Dx += dx;
        neighbour.Dy += dy;
        // The shorter way wins; between equally long ones, the better covered pixel does.
        if (std::pair(neighbour.Squared(), Coverage) < std::pair(Squared(), neighbour.Coverage)) *this = neighbour;
    }
    // A pixel that is barely touched counts as nearly one further away: outlines come out smooth.
    float Distance() const { return std::sqrt(static_cast<float>(Squared())) + (255 - Coverage) / 255.0f; }
};

// Passes the nearest ink from cell to cell, first down the grid and then up, with a run to the
// right and one to the left in each row. A row relies on the one before it in the sweep being
// finished. `far` exceeds any distance within the grid, so a grid without ink keeps it everywhere.
std::vector<NearestInk> FindNearestInk(const CoverageGrid& grid) {
    const int32_t width = grid.Width, far = grid.Width + grid.Height;
    std::vector<NearestInk> cells;
    cells.reserve(grid.Cells.size());
    for (const uint8_t coverage : grid.Cells) cells.push_back({coverage ? 0 : far, coverage ? 0 : far, coverage});
    const auto sweep = [&](int32_t y, int32_t fromY) {
        NearestInk* row = &cells[y * width];
        for (int32_t x = 0; x < width; x++) row[x].Offer(cells[fromY * width + x], 0, 1);
        for (int32_t x = 1; x < width; x++) row[x].Offer(row[x - 1], 1, 0);
        for (int32_t x = width - 2; x >= 0; x--) row[x].Offer(row[x + 1], 1, 0);
    };
    for (int32_t y = 1; y < grid.Height; y++) sweep(y, y - 1);
    for (int32_t y = grid.Height - 2; y >= 0; y--) sweep(y, y + 1);
    return cells;
}

engine::Picture ToGlyphPicture(const CoverageGrid& grid, int32_t padding) {
    const std::vector<NearestInk> nearest = FindNearestInk(grid);
    engine::Picture picture{grid.Width, grid.Height, {}};
    picture.Pixels.reserve(nearest.size());
    // The grid has its top row first, the picture its bottom row.
    for (int32_t y = grid.Height - 1; y >= 0; y--) {
        for (int32_t cell = y * grid.Width; cell < (y + 1) * grid.Width; cell++) {
            const uint8_t ramp = FreetypeFont::MapPadding(nearest[cell].Distance(), static_cast<float>(padding));
            picture.Pixels.emplace_back(grid.Cells[cell], ramp, 0, 0);
        }
    }
    return picture;
}

// FreeType replaces a glyph that it converts.
template <class Glyph>
bool ConvertGlyph(Glyph& glyph, const auto& convert) {
    // Ownership is given up during the call, because a successful conversion destroys the old
    // glyph. Afterwards `raw` is the new glyph, or still the old one on failure, and is owned
    // again either way.
    FT_Glyph raw = glyph.release();
    const bool converted = convert(&raw) == 0;
    glyph.reset(raw);
    return converted;
}

template <class Glyph>
const FT_BitmapGlyphRec* ToBitmap(Glyph& glyph, float shift) {
    // FreeType takes 64ths of a pixel here: a shift of 0.75 becomes 48. The returned bitmap
    // belongs to `glyph` and must not outlive it.
    FT_Vector origin{std::lrint(shift * 64), 0};
    const auto render = [&](FT_Glyph* raw) { return FT_Glyph_To_Bitmap(raw, FT_RENDER_MODE_NORMAL, &origin, true); };
    return glyph && ConvertGlyph(glyph, render) ? reinterpret_cast<FT_BitmapGlyph>(glyph.get()) : nullptr;
}

}  // namespace

class FreetypeFont::OpenFace {
public:
    explicit OpenFace(const engine::TextAsset& file) {
        // FreeType reads from these bytes for as long as the face is open and does not copy them,
        // so the asset has to outlive the face.
        const auto* bytes = reinterpret_cast<const FT_Byte*>(file.Text.data());
        if (const FT_Error error = FT_New_Memory_Face(_library.get(), bytes, std::ssize(file.Text), 0, &Handle)) {
            throw InvalidOperationException("Could not create font " + file.Name() + " due to " +
                                            std::to_string(error) + "!");
        }
    }
    ~OpenFace() { FT_Done_Face(Handle); }

    // Leaves of the glyph the trace of a round pen along its edges.
    void Trace(Glyph& glyph, float radius) const {
        FT_Stroker pen;
        // Without a stroker the glyph stays the plain outline, and the letter comes out without
        // its extra weight.
        if (FT_Stroker_New(_library.get(), &pen)) return;
        FT_Stroker_Set(pen, std::lrint(radius * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        ConvertGlyph(glyph, [pen](FT_Glyph* raw) { return FT_Glyph_Stroke(raw, pen, true); });
        FT_Stroker_Done(pen);
    }

    FT_Face Handle = nullptr;

private:
    // Set before the constructor's body needs it, and released after the destructor's body has
    // closed the face.
    std::shared_ptr<FT_LibraryRec_> _library = FontLibrary();
};

FreetypeFont::FreetypeFont() = default;
FreetypeFont::~FreetypeFont() = default;

FreetypeFont::OpenFace& FreetypeFont::Face() {
    if (!_face) _face = std::make_unique<OpenFace>(engine::Existing(TtfAsset.get()));
    return *_face;
}

std::shared_ptr<FreetypeFont> FreetypeFont::GetFallbackFont(const std::string& fontName) {
    return engine::Assets::Load<FreetypeFont>("Fonts/" + fontName);
}

float FreetypeFont::VerticalOffset() {
    const FT_Face face = Face().Handle;
    // The descender is negative: 800 and -200 at 1000 units per em give 0.6 * 0.25 = 0.15, plus
    // the font's own offset.
    return BaselineOffset + static_cast<float>(face->ascender + face->descender) / face->units_per_EM * 0.25f;
}

// A fallback is read only when the fonts before it have failed: some are large.
FreetypeFont* FreetypeFont::FontWith(int32_t characterCode) {
    // A null entry is an answer too: no font has the character, and the search is not repeated.
    if (const auto known = _included.find(characterCode); known != _included.end()) return known->second;
    const auto maps = [&](FreetypeFont* font) {
        return font && (font->OnlyFor == LanguageType::Undefined || font->OnlyFor == Language::Current()) &&
               FT_Get_Char_Index(font->Face().Handle, characterCode);
    };
    FreetypeFont* font = this;
    for (size_t i = 0; !maps(font); i++) {
        if (i == Fallbacks.size()) return _included[characterCode] = nullptr;
        // _loadedFallbacks always holds the first entries of Fallbacks in the same order, so each
        // is loaded once, when the search first gets there. It also keeps alive the fonts that
        // _included points to.
        if (i == _loadedFallbacks.size()) _loadedFallbacks.push_back(GetFallbackFont(Fallbacks[i]));
        font = _loadedFallbacks[i].get();
    }
    return _included[characterCode] = font;
}

// Both tables depend on the current language through OnlyFor. The opened faces and loaded
// fallbacks do not, and stay.
void FreetypeFont::ForgetCharacters() {
    _included.clear();
    _advances.Clear();
}

bool FreetypeFont::HasCharacter(int32_t characterCode) { return FontWith(characterCode) != nullptr; }

FreetypeFont::Glyph FreetypeFont::TryGetGlyph(int32_t characterCode, int32_t size) {
    const FT_Face face = Face().Handle;
    const Vector2 pixels = Scale * static_cast<float>(size);
    FT_Glyph glyph = nullptr;
    // The size must be set before the character is loaded, as loading uses the face's current
    // size. Embedded bitmaps are refused because the stroker needs outlines. Any failure gives an
    // empty glyph.
    if (size < 1 || size > MaxSize || FT_Set_Pixel_Sizes(face, std::lrint(pixels.x), std::lrint(pixels.y)) ||
        FT_Load_Char(face, characterCode, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
        FT_Get_Glyph(face->glyph, &glyph)) {
        glyph = nullptr;
    }
    return {glyph, FT_Done_Glyph};
}

// A heavier letter takes part of its weight from the gap to its neighbours.
int32_t FreetypeFont::AdvanceOf(const Glyph& glyph, int32_t size) const {
    // A character that does not move the pen, such as a combining mark, must not start to do so
    // through the weight.
    if (glyph->advance.x == 0) return 0;
    // Glyph advances are in 65536ths of a pixel. The pen widens a letter by 2 radii but only 1.5
    // are added: with a Weight of 0.02 at size 50, an advance of 25.2 becomes 26.7, rounded to 27.
    return static_cast<int32_t>(std::lrint(static_cast<double>(glyph->advance.x) / 65536 + 1.5 * Weight * size));
}

int32_t FreetypeFont::MeasureCharacter(int32_t characterCode, int32_t size) {
    if (size < 1 || size > MaxSize) return 0;
    FreetypeFont* font = FontWith(characterCode);
    if (!font) return 0;
    const Glyph glyph = font->TryGetGlyph(characterCode, size);
    // Stored in the table of the font that was asked, though computed with the Weight and Scale of
    // the one that has the character.
    return glyph ? _advances.Add(characterCode, size, font->AdvanceOf(glyph, size)) : 0;
}

uint8_t FreetypeFont::MapPadding(float value, float padding) {
    // With a padding of 3, a distance of 1 gives 191, 3 gives 63, and anything beyond 3 gives 0.
    return value <= 0 ? 255 : value > padding ? 0 : static_cast<uint8_t>((1 - value / (padding + 1)) * 255);
}

FreetypeFont::RenderedCharacter FreetypeFont::RenderCharacter(int32_t characterCode, int32_t size) {
    FreetypeFont* font = FontWith(characterCode);
    if (!font) return {};
    Glyph body = font->TryGetGlyph(characterCode, size), trace(nullptr, FT_Done_Glyph);
    if (!body) return {};
    const int32_t advance = font->AdvanceOf(body, size);
    const float radius = font->Weight * static_cast<float>(size);
    // The outline is loaded a second time because tracing replaces it, and the body is still
    // needed to fill the inside.
    if (radius > 0 && (trace = font->TryGetGlyph(characterCode, size))) font->Face().Trace(trace, radius);
    // A shift of 0.75 radii is half of what AdvanceOf adds, so the extra room is the same on both
    // sides of the letter.
    const FT_BitmapGlyphRec* inner = ToBitmap(body, 0.75f * radius);
    const FT_BitmapGlyphRec* outer = ToBitmap(trace, 0.75f * radius);
    if (!inner) return {};

    const FT_BitmapGlyphRec& bounds = outer ? *outer : *inner;
    // At size 30 this is 4.5, rounded up to 5 pixels on each side.
    const auto padding = static_cast<int32_t>(std::ceil(static_cast<float>(size) * 0.15f));
    // An empty bitmap, as of a space, counts as one pixel, so the picture has pixels and is not
    // taken for a missing character.
    CoverageGrid grid{bounds.left - padding, bounds.top + padding,
                      std::max<int32_t>(bounds.bitmap.width, 1) + 2 * padding,
                      std::max<int32_t>(bounds.bitmap.rows, 1) + 2 * padding};
    grid.Cells.resize(grid.Width * grid.Height);
    grid.Paint(*inner);
    if (outer) grid.Paint(*outer);
    const Rect rectangle{static_cast<float>(grid.Left), static_cast<float>(grid.Top), static_cast<float>(grid.Width),
                         static_cast<float>(-grid.Height)};
    return {ToGlyphPicture(grid, padding), rectangle, padding, advance};
}

}  // namespace morvik
