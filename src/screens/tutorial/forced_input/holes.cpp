/*
 * Turns rectangles into the small texture that keeps parts of a dimmed screen bright. Merge can
 * join overlapping rectangles beforehand; Draw then renders one nine-slice mesh for each hole into
 * a render target that it keeps between calls. BuildMaterial has to run before a hole is drawn,
 * because Draw dereferences the material without a check. Release drops just the texture, and the
 * next Draw creates it again.
 */
#include "screens/tutorial/forced_input/holes.h"

#include <algorithm>

#include "engine/drawing/material.h"
#include "engine/drawing/render_target.h"

namespace morvik {

// A union takes the place of the entry it grew from, so the result keeps the order in which the
// groups first appeared.
std::vector<Rect> HoleMask::Merge(const std::vector<Rect>& rects) {
    std::vector<Rect> merged;
    for (const Rect& rect : rects) {
        const auto met =
            std::find_if(merged.begin(), merged.end(), [&](const Rect& other) { return other.Overlaps(rect); });
        if (met == merged.end())
            merged.push_back(rect);
        else
            *met = Union(*met, rect);
    }
    return merged;
}

Rect HoleMask::Union(Rect a, Rect b) {
    return Rect::FromMinMax({std::min(a.X, b.X), std::min(a.Y, b.Y)},
                            {std::max(a.XMax(), b.XMax()), std::max(a.YMax(), b.YMax())});
}

void HoleMask::BuildMaterial() { _material = std::make_shared<engine::Material>("hole_falloff"); }

const std::shared_ptr<engine::RenderTarget>& HoleMask::Draw(const std::vector<Rect>& holes, Rect area, float padding,
                                                            Vector2 screenSize) {
    // A sixteenth of the screen is enough for soft edges: 1080 by 1920 gives 67 by 120. The lower
    // limit of 1 keeps the target from having no pixels.
    const int32_t width = std::max(1, static_cast<int32_t>(screenSize.x) / 16),
                  height = std::max(1, static_cast<int32_t>(screenSize.y) / 16);
    if (!_texture || _texture->Width() != width || _texture->Height() != height)
        _texture = std::make_shared<engine::RenderTarget>(width, height);
    _texture->Clear({0, 0, 0, 0});
    for (const Rect& hole : holes) {
        FillMesh(hole, area, padding);
        _texture->Draw(_mesh, *_material);
    }
    return _texture;
}

// Nine slices. The texture coordinates tell how far a point lies outside the middle one, in paddings.
void HoleMask::FillMesh(Rect hole, Rect area, float padding) {
    // An edge takes at most half of the hole, or the slices would cross. A hole 40 wide with a
    // padding of 30 gets edges of 20 and a middle of no width.
    const float edgeX = std::min(padding, hole.Width / 2), edgeY = std::min(padding, hole.Height / 2);
    const float columns[] = {hole.XMin(), hole.XMin() + edgeX, hole.XMax() - edgeX, hole.XMax()};
    const float rows[] = {hole.YMax(), hole.YMax() - edgeY, hole.YMin() + edgeY, hole.YMin()};
    constexpr float outside[] = {1, 0, 0, 1};

    _mesh.Clear();
    for (int32_t row = 0; row < 4; row++) {
        for (int32_t column = 0; column < 4; column++) {
            // Positions become fractions of the area, from 0 at its lower end to 1 at its upper,
            // so the area must have a size.
            const Vector2 place{(columns[column] - area.X) / area.Width, (rows[row] - area.Y) / area.Height};
            _mesh.AddVertex(place, {255, 255, 255}, {outside[column], outside[row]});
        }
    }
    // Vertices are numbered row * 4 + column, and these are the first corners of the nine cells;
    // 3, 7 and 11 end a row and start none. Corner 5 gives the triangles 5, 6, 10 and 10, 9, 5.
    for (const int32_t corner : {0, 1, 2, 4, 5, 6, 8, 9, 10}) {
        _mesh.AddTriangle(corner, corner + 1, corner + 5);
        _mesh.AddTriangle(corner + 5, corner + 4, corner);
    }
}

}  // namespace morvik
