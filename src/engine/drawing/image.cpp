/*
 * Turns the settings of the picture components into vertices and triangles, and marks what has to
 * be rebuilt when a setting changes. Image works from ShownSprite throughout, so an override
 * counts for texture, layout, mesh and hits alike. Its FillMesh chooses between the sprite's own
 * mesh, a grid of slices and a part cut out by the fill amount; Slice and Sweep do the geometry
 * for the last two. HitTest goes the opposite way, from a point on the screen back into the
 * sprite's mesh. The masks draw nothing themselves and only report to the renderer that they came
 * or went.
 */
#include "engine/drawing/image.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "engine/drawing/figure.h"
#include "engine/drawing/renderer.h"
#include "engine/scene/field_types.h"

namespace morvik::engine {

namespace {

// A stretch of one axis, with the part of the picture that is shown there.
struct Span {
    float Min, Max;
    float UvMin, UvMax;
    bool Middle;
};

// The two borders of a picture that is `native` units long keep their size, or share the room when there is too little.
// The middle is stretched, or repeated.
std::vector<Span> Slice(float min, float max, float uvMin, float uvMax, float native, float low, float high,
                        bool tiled) {
    // With a border at both ends an axis has at most 122 spans, and 122 x 122 quads of four
    // vertices make 59536, which 16-bit indices can still address.
    constexpr float MostTiles = 120;  // so that a mesh holds the tiles of both axes
    // Texture coordinates per native unit: 100 units over a uv range of 0.5 give 0.005, so a
    // border of 20 takes 0.1 of the texture.
    const float uvUnit = (uvMax - uvMin) / native;
    const float uvFrom = uvMin + low * uvUnit, uvTo = uvMax - high * uvUnit;
    // Borders of 30 and 30 in a room of 40 shrink by 2/3 to 20 each, which leaves no middle. The
    // lower limit avoids a division by zero when there are no borders.
    const float fit = std::min(1.0f, (max - min) / std::max(low + high, 1e-6f));
    const float from = min + low * fit, to = max - high * fit;
    std::vector<Span> spans;
    if (low > 0) spans.push_back({min, from, uvMin, uvFrom, false});
    if (to > from) {
        // A tile has the native size of the middle: 100 units with borders of 10 give 80, so a
        // middle of 240 takes three. It grows when more than MostTiles would be needed. Untiled,
        // or with borders that use up the native size, a single tile covers the whole middle.
        const float tile =
            tiled && native > low + high ? std::max(native - low - high, (to - from) / MostTiles) : to - from;
        // The margin of a thousandth of a tile keeps rounding errors in the sum from adding a
        // sliver at the end.
        for (float start = from; start < to - tile * 0.001f; start += tile) {
            // The last tile is cut, not squeezed: a middle of 200 with tiles of 80 ends with a
            // share of 0.5, which shows half of the texture's middle.
            const float share = std::min(1.0f, (to - start) / tile);
            spans.push_back({start, start + tile * share, uvFrom, uvFrom + (uvTo - uvFrom) * share, true});
        }
    }
    if (high > 0) spans.push_back({to, max, uvTo, uvMax, false});
    return spans;
}

// Where the way from `center` in the direction of the angle leaves the unit square.
Vector2 EdgeOfSquare(Vector2 center, float angle) {
    const Vector2 way{std::cos(angle), std::sin(angle)};
    // Distance along the way to the side it heads for on one axis. When it runs nearly parallel to
    // that side the result is huge, so that the other axis decides in the minimum below.
    const auto length = [](float from, float step) {
        return step > 1e-6f ? (1 - from) / step : step < -1e-6f ? -from / step : 1e9f;
    };
    return center + way * std::min(length(center.x, way.x), length(center.y, way.y));
}

// The part of the unit square that a hand sweeps over, as a fan around its first point.
std::vector<Vector2> Sweep(FillMethod method, int32_t origin, bool clockwise, float amount) {
    constexpr float Quarter = std::numbers::pi_v<float> / 2;
    // The mask keeps the origin within 0 to 3, whatever number was set, so it can index the tables
    // below.
    const float quarter = static_cast<float>(origin & 3);
    Vector2 center{0.5f, 0.5f};
    float start = 0, whole = 4 * Quarter;
    if (method == FillMethod::Radial90) {  // from lower left, upper left, upper right, lower right
        constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        center = corners[origin & 3];
        whole = Quarter;
        // Angles grow counterclockwise from the right. The lower left corner covers 0 to 90
        // degrees, and each further origin turns that back by 90. Clockwise starts at the far end
        // of the same range.
        start = -quarter * Quarter + (clockwise ? Quarter : 0);
    } else if (method == FillMethod::Radial180) {  // from the middle of the bottom, left, top, right edge
        constexpr Vector2 middles[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
        center = middles[origin & 3];
        whole = 2 * Quarter;
        start = -quarter * Quarter + (clockwise ? 2 * Quarter : 0);
    } else {  // from the bottom, right, top, left
        start = (quarter - 1) * Quarter;
    }
    // Negative for clockwise. It must not be zero, since it is a divisor below; FillPart returns
    // early for an empty fill.
    const float sweep = (clockwise ? -whole : whole) * amount;

    // Corners on the way are points of the outline too.
    std::vector<std::pair<float, Vector2>> outline{{0, EdgeOfSquare(center, start)},
                                                   {1, EdgeOfSquare(center, start + sweep)}};
    for (const Vector2 corner : {Vector2{0, 0}, Vector2{1, 0}, Vector2{1, 1}, Vector2{0, 1}}) {
        if (corner == center) continue;
        // The corner's position as a fraction of the sweep, 0 at its start and 1 at its end, for
        // both directions.
        float turn = (std::atan2(corner.y - center.y, corner.x - center.x) - start) / sweep;
        const float round = 4 * Quarter / std::abs(sweep);
        // The angle may be a full circle off, so it is brought into the first round. Half a
        // clockwise circle from the bottom has start -90, sweep -180 and round 2: the lower left
        // corner at -135 gets 0.25 and is kept, the lower right one at -45 gets -0.25, then 1.75,
        // and is left out.
        turn -= std::floor(turn / round) * round;
        if (turn > 0 && turn < 1) outline.emplace_back(turn, corner);
    }
    // In the order of the sweep, so that neighbours in the list form the triangles of the fan.
    std::ranges::sort(outline, {}, &std::pair<float, Vector2>::first);
    std::vector<Vector2> fan{center};
    for (const auto& point : outline) fan.push_back(point.second);
    return fan;
}

}  // namespace

COMPONENT_FIELDS(Image) = {
    FIELD(_sprite),     FIELD(_mode),       FIELD(_preserveAspect), FIELD(_fillCenter),  FIELD(_fillAmount),
    FIELD(_fillMethod), FIELD(_fillOrigin), FIELD(_fillClockwise),  FIELD(HitsMeshOnly),
};

void Image::SetSprite(std::shared_ptr<engine::Sprite> sprite) {
    if (_sprite == sprite) return;
    // A copy of the pointer, since ShownSprite returns a reference to the member that is about to
    // change. It also keeps the old sprite alive for the comparison.
    const auto before = ShownSprite();
    _sprite = std::move(sprite);
    SpriteChanged(before.get());
}

void Image::SetOverrideSprite(std::shared_ptr<engine::Sprite> sprite) {
    if (_overrideSprite == sprite) return;
    const auto before = ShownSprite();
    _overrideSprite = std::move(sprite);
    SpriteChanged(before.get());
}

// Marks only what differs between the sprites. A new sprite hidden under an override changes
// nothing, and one from the same texture with the same native size needs just a new mesh.
void Image::SpriteChanged(const engine::Sprite* before) {
    const engine::Sprite* now = ShownSprite().get();
    if (now == before) return;
    MarkMeshDirty();
    if (!now || !before || now->Texture() != before->Texture()) MarkMaterialDirty();
    if (!now || !before || now->NativeSize() != before->NativeSize()) MarkLayoutDirty();
}

void Image::SetMode(ImageMode mode) {
    if (_mode == mode) return;
    _mode = mode;
    MarkMeshDirty();
    // GetSize depends on the mode: sliced and tiled pictures report their borders instead of the
    // full size.
    MarkLayoutDirty();
}

void Image::SetPreserveAspect(bool preserve) {
    if (_preserveAspect == preserve) return;
    _preserveAspect = preserve;
    MarkMeshDirty();
}

void Image::SetFillCenter(bool fill) {
    if (_fillCenter == fill) return;
    _fillCenter = fill;
    MarkMeshDirty();
}

void Image::SetFillAmount(float amount) {
    // Clamped before the comparison, so that 1.5 on a full picture rebuilds nothing.
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (_fillAmount == amount) return;
    _fillAmount = amount;
    MarkMeshDirty();
}

void Image::SetFill(FillMethod method, int32_t origin, bool clockwise) {
    if (_fillMethod == method && _fillOrigin == origin && _fillClockwise == clockwise) return;
    _fillMethod = method;
    _fillOrigin = origin;
    _fillClockwise = clockwise;
    MarkMeshDirty();
}

void Image::SetNativeSize() {
    if (const auto& sprite = ShownSprite()) Transform().SetSize(sprite->NativeSize());
}

std::shared_ptr<Texture> Image::DrawingTexture() const {
    const auto& sprite = ShownSprite();
    return sprite ? sprite->Texture() : nullptr;
}

LayoutSize Image::GetSize(Axis axis) const {
    const auto& sprite = ShownSprite();
    if (!sprite) return {0, 0, -1};
    Vector2 size = sprite->NativeSize();
    if (_mode == ImageMode::Sliced || _mode == ImageMode::Tiled) {
        const Vector4 border = sprite->NativeBorder();
        // Left plus right and bottom plus top: the middle can shrink to nothing, so only the
        // borders need room.
        size = {border.x + border.z, border.y + border.w};
    }
    return {0, axis == Axis::Horizontal ? size.x : size.y, -1};
}

morvik::Rect Image::DrawingRect() const {
    morvik::Rect rect = Transform().Rect();
    const auto& sprite = ShownSprite();
    if (!_preserveAspect || !sprite || rect.Width <= 0 || rect.Height <= 0) return rect;
    // The smaller factor makes the sprite fit both ways: 50 x 50 in 200 x 100 is drawn at 100 x
    // 100. The pivot then shares out the free room, so 0.5 puts 50 on each side.
    const Vector2 size = sprite->Size() * std::min(rect.Width / sprite->Size().x, rect.Height / sprite->Size().y);
    const Vector2 corner = rect.Min() + (rect.Size() - size) * Transform().Pivot();
    return {corner.x, corner.y, size.x, size.y};
}

void Image::FillMesh(Mesh& mesh) {
    const auto& sprite = ShownSprite();
    if (Color().a <= 0) return;  // there to be hit
    const bool whole = _mode == ImageMode::Simple || (_mode == ImageMode::Filled && _fillAmount >= 1);
    if (_mode == ImageMode::Filled && !whole) {
        FillPart(mesh);
    } else if (!sprite) {
        mesh.AddQuad(Transform().Rect(), {0, 0, 1, 1}, Color());
    } else if (whole) {
        const Sprite::Geometry& own = sprite->Mesh();
        const morvik::Rect rect = DrawingRect();
        // Mesh vertices are relative to the pivot, in units. With 100 pixels per unit, a size of
        // 200 and a rectangle of 400 the scale is 200, and a vertex at 0.5 lands 100 to the right
        // of the pivot.
        const Vector2 scale = rect.Size() / sprite->Size() * sprite->PixelsPerUnit();
        const Vector2 pivot = rect.Min() + rect.Size() * sprite->Pivot();
        for (size_t i = 0; i < own.Vertices.size(); i++)
            mesh.AddVertex(pivot + own.Vertices[i] * scale, Color(), own.Uv[i]);
        // The sprite's indices are taken over unchanged, so the mesh has to be empty when FillMesh
        // starts.
        mesh.SetTriangles(own.Triangles);
    } else {
        FillSlices(mesh, *sprite);
    }
}

void Image::FillSlices(Mesh& mesh, const engine::Sprite& sprite) const {
    const morvik::Rect rect = Transform().Rect(), uv = sprite.UvRect();
    const Vector2 native = sprite.NativeSize();
    const Vector4 border = sprite.NativeBorder();
    const bool tiled = _mode == ImageMode::Tiled;
    const auto columns = Slice(rect.XMin(), rect.XMax(), uv.XMin(), uv.XMax(), native.x, border.x, border.z, tiled);
    const auto rows = Slice(rect.YMin(), rect.YMax(), uv.YMin(), uv.YMax(), native.y, border.y, border.w, tiled);
    for (const Span& row : rows) {
        for (const Span& column : columns) {
            // In tiled mode this leaves out all the tiles of the centre, while those along the
            // edges stay.
            if (row.Middle && column.Middle && !_fillCenter) continue;
            mesh.AddQuad(morvik::Rect::FromMinMax({column.Min, row.Min}, {column.Max, row.Max}),
                         morvik::Rect::FromMinMax({column.UvMin, row.UvMin}, {column.UvMax, row.UvMax}), Color());
        }
    }
}

void Image::FillPart(Mesh& mesh) const {
    if (_fillAmount <= 0) return;
    const morvik::Rect rect = DrawingRect();
    const auto& sprite = ShownSprite();
    const morvik::Rect uv = sprite ? sprite->UvRect() : morvik::Rect{0, 0, 1, 1};
    const auto part = [](const morvik::Rect& whole, Vector2 min, Vector2 max) {
        return morvik::Rect::FromMinMax(whole.Min() + whole.Size() * min, whole.Min() + whole.Size() * max);
    };
    if (_fillMethod == FillMethod::Horizontal || _fillMethod == FillMethod::Vertical || _fillAmount >= 1) {
        // Origin 0 is left or bottom, 1 right or top.
        Vector2 min{0, 0}, max{1, 1};
        (_fillMethod == FillMethod::Horizontal ? max.x : max.y) = _fillAmount;
        if (_fillOrigin == 1) {
            // Moves the part to the far end: an amount of 0.3 from the right covers 0.7 to 1.
            const Vector2 shift = Vector2{1, 1} - max;
            min = min + shift;
            max = {1, 1};
        }
        const auto* figure = dynamic_cast<const Figure*>(sprite.get());
        if (!figure) return mesh.AddQuad(part(rect, min, max), part(uv, min, max), Color());
        const Sprite::Geometry& own = figure->Mesh();  // a quad for each limb, from top left to bottom right
        // The corners come in the order of AddQuad, so i + 2 is the lower left and i + 1 the upper
        // right.
        for (size_t i = 0; i + 3 < own.Vertices.size(); i += 4) {
            const auto share = [&](size_t corner) {
                return own.Vertices[corner] * figure->PixelsPerUnit() / figure->Size() + figure->Pivot();
            };
            const morvik::Rect place = morvik::Rect::FromMinMax(share(i + 2), share(i + 1));
            const morvik::Rect look = morvik::Rect::FromMinMax(own.Uv[i + 2], own.Uv[i + 1]);
            const auto within = [&](Vector2 point) {
                return Vector2{std::clamp(point.x, min.x, max.x), std::clamp(point.y, min.y, max.y)};
            };
            const Vector2 from = within(place.Min()), to = within(place.Max());
            // A limb beyond the filled part collapses when clamped. Skipping it also prevents a
            // division by a limb size of zero below.
            if (to.x <= from.x || to.y <= from.y) continue;
            // The texture is cut by the same share as the limb: one from 0.2 to 0.6, filled up to
            // 0.5, shows 0.75 of its picture.
            mesh.AddQuad(part(rect, from, to),
                         part(look, (from - place.Min()) / place.Size(), (to - place.Min()) / place.Size()), Color());
        }
        return;
    }
    const std::vector<Vector2> fan = Sweep(_fillMethod, _fillOrigin, _fillClockwise, _fillAmount);
    for (const Vector2 point : fan) {
        mesh.AddVertex(rect.Min() + rect.Size() * point, Color(), uv.Min() + uv.Size() * point);
    }
    // Every triangle starts at vertex 0, the centre of the fan, which again relies on a mesh that
    // was empty.
    for (int32_t i = 2; i < mesh.VertexCount(); i++) mesh.AddTriangle(0, i - 1, i);
}

bool Image::HitTest(Vector2 screenPoint) const {
    const auto& sprite = ShownSprite();
    if (!HitsMeshOnly || !sprite) return true;
    Vector2 point;
    Transform().ScreenToLocal(screenPoint, point);
    const morvik::Rect rect = DrawingRect();
    // Into the space of the sprite's mesh.
    point = ((point - rect.Min()) / rect.Size() - sprite->Pivot()) * sprite->Size() / sprite->PixelsPerUnit();
    const Sprite::Geometry& mesh = sprite->Mesh();
    // Points on an edge count as inside. The test expects clockwise triangles, the order that
    // AddQuad produces too.
    const auto rightOf = [&](uint16_t from, uint16_t to) {
        return Cross(mesh.Vertices[to] - mesh.Vertices[from], point - mesh.Vertices[from]) <= 0;
    };
    for (size_t i = 0; i + 2 < mesh.Triangles.size(); i += 3) {
        const uint16_t a = mesh.Triangles[i], b = mesh.Triangles[i + 1], c = mesh.Triangles[i + 2];
        if (rightOf(a, b) && rightOf(b, c) && rightOf(c, a)) return true;
    }
    return false;
}

// ---- textures and meshes ----

COMPONENT_FIELDS(TextureImage) = {
    FIELD(_texture),
    FIELD(_uvRect),
};

void TextureImage::SetTexture(std::shared_ptr<engine::Texture> texture) {
    if (_texture == texture) return;
    _texture = std::move(texture);
    // The quad depends on the rectangle and the uv range alone, so the mesh can stay.
    MarkMaterialDirty();
}

void TextureImage::SetUvRect(morvik::Rect rect) {
    if (_uvRect == rect) return;
    _uvRect = rect;
    MarkMeshDirty();
}

void TextureImage::FillMesh(Mesh& mesh) { mesh.AddQuad(Transform().Rect(), _uvRect, Color()); }

COMPONENT_FIELDS(MeshImage) = {
    FIELD(_texture),
};

// Meshes are not compared, so each call causes a rebuild, even with equal content.
void MeshImage::SetMesh(engine::Mesh mesh) {
    _mesh = std::move(mesh);
    MarkMeshDirty();
}

void MeshImage::SetTexture(std::shared_ptr<engine::Texture> texture) {
    if (_texture == texture) return;
    _texture = std::move(texture);
    MarkMaterialDirty();
}

// ---- masks ----

COMPONENT_FIELDS(RectMask) = {};

void RectMask::OnEnabled() { Renderer::Current().MasksChanged(Owner()); }

void RectMask::OnDisabled() { Renderer::Current().MasksChanged(Owner()); }

COMPONENT_FIELDS(SpriteMask) = {
    FIELD(ShowMaskGraphic),
};

void SpriteMask::OnEnabled() { Renderer::Current().MasksChanged(Owner()); }

void SpriteMask::OnDisabled() { Renderer::Current().MasksChanged(Owner()); }

}  // namespace morvik::engine
