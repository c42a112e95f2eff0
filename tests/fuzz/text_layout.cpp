/*
 * Turns arbitrary bytes into a look, a box and markup, lays the text out into a mesh, and aborts
 * when a vertex position is not finite or a triangle index points past the vertices. The font is
 * built once, on the first input of five bytes or more, and serves later inputs too.
 */
#include <cmath>
#include <cstdlib>

#include "core/support/files.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/text/text_mesh.h"

using namespace morvik;

// The first five bytes choose the box and the look, the rest is markup. Every text gives a mesh that can be drawn.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 5) return 0;
    static DynamicFont* font = [] {
        TextBuilder::Names().EmojiNames = {"gem"};
        TextBuilder::Names().EmojiRects = {{0, 0, 1, 1}};
        const auto outlines = std::make_shared<FreetypeFont>();
        outlines->TtfAsset = std::make_shared<engine::TextAsset>();
        outlines->TtfAsset->Text = ReadFile("build/assets/faces/DejaVuSans-Bold.bytes").value();
        outlines->Weight = 0.02f;
        return new DynamicFont(outlines);
    }();
    TextBuilder text;
    text.Append({reinterpret_cast<const char*>(data + 5), size - 5}, {}, false, false);
    text.FinaliseForDisplay();
    // The remainders and masks keep the casts within 0 to 2 and 0 to 1, and the font size within 0
    // to 15, so zero is tried too. Byte 1 feeds two settings: 200 gives fitting mode 2 and line
    // spacing 200 / 16 - 8 = 4.
    const TextLook look{.FontSize = data[0] % 16,
                        .FittingMode = static_cast<TextFittingMode>(data[1] % 3),
                        .HorizontalWrap = static_cast<HorizontalWrapMode>(data[2] & 1),
                        .VerticalWrap = static_cast<VerticalWrapMode>(data[2] >> 1 & 1),
                        .LineSpacing = data[1] / 16 - 8,
                        .CharacterSpacing = data[0] / 32 - 4,
                        .UseShadow = true};
    // The last two values run from -5 to 250, so negative and zero extents are tried as well.
    const Rect box{0, 0, data[3] - 5.0f, data[4] - 5.0f};
    engine::Mesh mesh;
    std::vector<Vector3> lineEnds;
    TextMesh{text, *font, look, box, 1, Color::White, text.RightToLeft()}.Fill(mesh, lineEnds);
    for (const engine::Vertex& vertex : mesh.Vertices()) {
        if (!std::isfinite(vertex.Position.x) || !std::isfinite(vertex.Position.y)) std::abort();
    }
    for (const uint16_t corner : mesh.Triangles()) {
        if (corner >= mesh.VertexCount()) std::abort();
    }
    return 0;
}
