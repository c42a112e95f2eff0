/*
 * Draws sprites by their own outline in place of a plain quad, either fitted flat into the
 * rectangle or bent around a circle. Populate sends simple images through FillOutline, which works
 * out the fit and hands over to FillPolar when bending is on; other modes go to the base class.
 * Vertices and the mesh-only hit test run the same outline code on a mesh of their own, so they
 * agree with what a simple image shows.
 */
#include "ui/toolkit/graphics/canvas_sprite.h"

#include <numbers>

#include "client/runtime/engine_tools.h"
#include "core/support/geometry/screen_math.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(CanvasSprite) = {
    FIELD(_polarTransformation), FIELD(_polarOffset),    FIELD(_polarFillRatio),
    FIELD(_polarReplicas),       FIELD(MeshOnlyRaycast),
};
COMPONENT_FIELDS(CanvasSpriteGroup) = {FIELD(_sprites)};

// From sprite units to the rectangle's.
struct CanvasSprite::Fit {
    Vector2 Scale;
    Vector2 Size;
    Vector2 Offset;

    Vector2 Place(Vector2 vertex) const { return vertex * Scale + Offset; }
};

namespace {

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

// No piece of the chain is higher than the step.
std::vector<Vector2> Subdivide(const std::vector<Vector2>& chain, float step) {
    std::vector<Vector2> points{chain.front()};
    for (size_t i = 1; i < chain.size(); i++) {
        const float height = chain[i - 1].y - chain[i].y;
        // A height of 1 with a step of 0.3 gives 4 pieces of 0.25 each. A step of zero or less
        // leaves the piece whole.
        const float parts = step > 0 && height >= step ? std::ceil(height / step) : 1;
        for (float part = 1; part < parts; part++) points.push_back(Lerp(chain[i - 1], chain[i], part / parts));
        points.push_back(chain[i]);
    }
    return points;
}

struct HullStrip {
    std::vector<Vector2> Points;
    std::vector<int32_t> Triangles;
};

// Triangles between two chains that run down from the same point.
HullStrip Zip(const std::vector<Vector2>& left, const std::vector<Vector2>& right) {
    // The shared top point goes in once, so both chains start at index 0 and are read from their
    // second point on.
    HullStrip strip{{left.front()}, {}};
    size_t nextLeft = 1, nextRight = 1;
    int32_t lastLeft = 0, lastRight = 0;
    while (nextLeft < left.size() && nextRight < right.size()) {
        // The higher of the two next points is taken, which keeps the strip running downwards.
        // With heights 1, 0.5, 0 on the left and 1, 0 on the right, 0.5 comes first, then the tie
        // at 0 goes to the right and ends the loop. A lowest point that both chains share is thus
        // added once.
        const bool takeLeft = left[nextLeft].y > right[nextRight].y;
        const auto added = static_cast<int32_t>(strip.Points.size());
        strip.Points.push_back(takeLeft ? left[nextLeft++] : right[nextRight++]);
        // The first point added makes only an edge with the top. From the second on, each point
        // closes a triangle with the last one of either side.
        if (added > 1) strip.Triangles.insert(strip.Triangles.end(), {added, lastLeft, lastRight});
        (takeLeft ? lastLeft : lastRight) = added;
    }
    return strip;
}

}  // namespace

const engine::Sprite& CanvasSprite::DrawnSprite() const {
    // Made on first use and never destroyed, so the reference handed out stays good.
    static const auto& white = *new engine::Sprite(engine::Texture::White(), {0, 0, 1, 1});
    return ShownSprite() ? *ShownSprite() : white;
}

void CanvasSprite::Populate(engine::Mesh& mesh, const engine::Sprite& sprite) {
    if (Mode() != engine::ImageMode::Simple) return Image::FillMesh(mesh);
    // The flat outline's triangles count vertices from zero, so vertices left over from before
    // would make them point at the wrong ones.
    mesh.Clear();
    FillOutline(mesh, sprite);
}

void CanvasSprite::FillOutline(engine::Mesh& mesh, const engine::Sprite& sprite) const {
    const Vector2 units = sprite.Size() / sprite.PixelsPerUnit();
    Fit fit{.Scale = Transform().Size() / units};
    // A sprite of 2 by 1 units in a rectangle of 100 by 100 has scales of 50 and 100; with the
    // aspect kept both become 50, and the size 100 by 50.
    if (PreserveAspect()) fit.Scale.x = fit.Scale.y = std::min(fit.Scale.x, fit.Scale.y);
    fit.Size = units * fit.Scale;
    const Vector2 pivot = Transform().Pivot();
    // Moves the picture from the rectangle's pivot to its middle: a width of 100 with pivot 0
    // gives 50, with pivot 0.5 nothing. Pivots outside 0 to 1 count as the nearest edge.
    fit.Offset = fit.Size * Vector2{0.5f - UiMath::Clamp01(pivot.x), 0.5f - UiMath::Clamp01(pivot.y)};
    if (_polarTransformation) return FillPolar(mesh, sprite, fit);

    const engine::Sprite::Geometry& geometry = sprite.Mesh();
    const Color32 color = Color();
    for (size_t i = 0; i < geometry.Vertices.size(); i++) {
        mesh.AddVertex(fit.Place(geometry.Vertices[i]), color, geometry.Uv[i]);
    }
    mesh.SetTriangles(geometry.Triangles);
}

void CanvasSprite::FillPolar(engine::Mesh& mesh, const engine::Sprite& sprite, const Fit& fit) const {
    const EngineTools::SpriteData& data = EngineTools::GetSpriteData(sprite);
    const std::vector<Vector2>&left = data.ConvexHullLeft(), &right = data.ConvexHullRight();
    // Zip needs a second point in each chain to make anything, and the size is a divisor below.
    if (left.size() < 2 || right.size() < 2 || fit.Size.x == 0 || fit.Size.y == 0) return;

    // The inner edge is shorter and needs fewer steps.
    const float step = (left.front().y - left.back().y) / 20 / _polarFillRatio;
    // The right chain becomes the outer edge. Its step is a twentieth of the height for a full
    // circle and a tenth for half of one, so the pieces span about the same angle. An offset of
    // 0.5 doubles the step of the inner edge; the floor of 0.01 keeps an offset of 0 from dividing
    // by zero.
    const HullStrip strip = Zip(Subdivide(left, step / std::max(_polarOffset, 0.01f)), Subdivide(right, step));

    // For a centred sprite, share runs from -0.5 to 0.5. Offset 0 then gives radii from 0 to 0.5,
    // offset 0.5 from 0.25 to 0.5, and offset 1 gives 0.5 throughout: the outer edge stays where
    // it is and only the hole grows.
    const float inner = _polarOffset * 0.5f + 0.5f;
    for (int32_t replica = 0; replica < _polarReplicas; replica++) {
        const float turn = static_cast<float>(replica) * FullTurn / static_cast<float>(_polarReplicas);
        const float cos = std::cos(turn), sin = std::sin(turn);
        const int32_t first = mesh.VertexCount();
        for (const Vector2 point : strip.Points) {
            const Vector2 share = fit.Place(point) / fit.Size;
            const float radius = inner / 2 + (1 - inner) * share.x;
            // A fill ratio of 0.5 spreads a centred sprite from -90 to 90 degrees, so the arc is
            // centred on the x axis.
            const float angle = _polarFillRatio * FullTurn * share.y;
            const Vector2 bent = Vector2{std::cos(angle), std::sin(angle)} * radius * fit.Size;
            // Turns the bent point clockwise by the replica's share of the circle: three replicas
            // stand 120 degrees apart. The texture position comes from the point before bending,
            // so the picture bends along with the shape.
            mesh.AddVertex({cos * bent.x + sin * bent.y, cos * bent.y - sin * bent.x}, Color(),
                           data.UVOffset + data.UVScale * point);
        }
        for (size_t i = 0; i < strip.Triangles.size(); i += 3) {
            mesh.AddTriangle(first + strip.Triangles[i], first + strip.Triangles[i + 1],
                             first + strip.Triangles[i + 2]);
        }
    }
}

std::vector<Vector2> CanvasSprite::Vertices() const {
    engine::Mesh mesh;
    FillOutline(mesh, DrawnSprite());
    std::vector<Vector2> points;
    for (const engine::Vertex& vertex : mesh.Vertices()) points.push_back(vertex.Position.XY());
    return points;
}

bool CanvasSprite::HitTest(Vector2 screenPoint) const {
    if (!MeshOnlyRaycast) return Image::HitTest(screenPoint);
    Vector2 point;
    Transform().ScreenToLocal(screenPoint, point);
    engine::Mesh mesh;
    // Built anew for each test and with the bend applied, so a tap in the hole of a ring misses.
    FillOutline(mesh, DrawnSprite());
    const auto corner = [&](size_t i) { return mesh.Vertices()[mesh.Triangles()[i]].Position.XY(); };
    for (size_t i = 0; i < mesh.Triangles().size(); i += 3) {
        if (ScreenMath::TriangleInclusionChecker(corner(i), corner(i + 1), corner(i + 2)).IsInsideTriangle(point)) {
            return true;
        }
    }
    return false;
}

void CanvasSpriteGroup::SetColor(Color color) {
    for (const auto& sprite : _sprites) sprite->SetColor(color);
}

}  // namespace morvik
