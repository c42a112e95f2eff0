#pragma once

#include <cstdint>
#include <vector>

#include "engine/drawing/mesh.h"
#include "engine/layout/layout.h"
#include "ui/toolkit/text/line_breaker.h"

namespace morvik {

class DynamicFont;

// How a text lies in its rectangle and what its letters look like. Lengths are canvas units.
struct TextLook {
    int32_t FontSize = 70;
    engine::Alignment Alignment = engine::Alignment::MiddleCenter;
    bool EnforceAlignment = false;  // not mirrored in right-to-left text
    TextFittingMode FittingMode = TextFittingMode::NormalWrapped;
    HorizontalWrapMode HorizontalWrap = HorizontalWrapMode::Overflow;
    VerticalWrapMode VerticalWrap = VerticalWrapMode::Overflow;
    int32_t LineSpacing = 20;
    int32_t CharacterSpacing = 0;
    Color OutlineColor = Color::Black;
    float OutlineWidth = 0;  // share of the glyphs' padding
    float OutlineSlope = 2;  // sharpness of the edge
    bool UseShadow = false;
    Color ShadowColor = Color::Black;
    float ShadowWidth = 0;
    float ShadowSlope = 2;
    Vector2 ShadowOffset;
    float EmojiScale = 1;
    float Flash = 0;  // 1 is white
};

// Fits a text into its rectangle and writes its quads: all shadows, then for Arabic all outlines, then the letters.
// What the vertices mean stands in assets/shaders/text.glsl.
struct TextMesh {
    const TextBuilder& Text;
    DynamicFont& Font;
    const TextLook& Look;
    Rect Box;
    float ScaleFactor = 1;  // of the canvas
    Color Tint = Color::White;
    bool RightToLeft = false;

    // The mesh belongs to the font's atlas as it is after the call. `lineEnds` gets the pen at each paragraph's end.
    void Fill(engine::Mesh& mesh, std::vector<Vector3>& lineEnds) const;
};

}  // namespace morvik
