/*
 * Draws panels with decorated corners, curved strips, triangles, tiled images and a line between
 * two objects. Most shapes either build their own mesh or pass sizes to a shader through a
 * material copied for that object, so that others using the same material are not affected. Values
 * that depend on the rectangle are worked out again on resize, refresh or each frame, depending on
 * the component.
 */
#include "ui/toolkit/graphics/shapes.h"

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/movers.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(BackgroundWithCorners) = {FIELD(_cornerImage), FIELD(_cornerScale)};
COMPONENT_FIELDS(CurvedGraphic) = {FIELD(CurveAmplitude), FIELD(CurveSubdivisions)};
COMPONENT_FIELDS(TriangleGraphic) = {FIELD(BottomGradient), FIELD(BottomGradientColor)};
COMPONENT_FIELDS(TilingHelper) = {FIELD(_tilingMode), FIELD(_tilingMaterial), FIELD(_flip)};
COMPONENT_FIELDS(ConnectTwoPoints) = {FIELD(_source), FIELD(_target)};

namespace {

// Lower left and upper right, on the sprite's page.
Vector4 UvCorners(const engine::Sprite& sprite) {
    const Rect uv = sprite.UvRect();
    return {uv.XMin(), uv.YMin(), uv.XMax(), uv.YMax()};
}

}  // namespace

std::shared_ptr<engine::Material> BackgroundWithCorners::DrawingMaterial() const {
    const std::shared_ptr<engine::Material> own = Graphic::DrawingMaterial();
    // The copy is renewed only when the graphic's own material has been replaced by another;
    // otherwise the existing copy is written to again.
    if (std::exchange(_copied, own) != own) _copy = own->Copy();
    if (_cornerImage) {
        // How many corner images would fit along each side: a panel of 200 by 100 with a 20 by 20
        // image at scale 0.5 gives 20 and 10.
        const Vector2 scale = Transform().Size() / (_cornerImage->NativeSize() * _cornerScale);
        _copy->SetVector("_OverlayScale", {scale.x, scale.y, 0, 0});
        _copy->SetVector("_OverlayRect", UvCorners(*_cornerImage));
    }
    return _copy;
}

std::shared_ptr<engine::Texture> BackgroundWithCorners::DrawingTexture() const {
    return _cornerImage ? _cornerImage->Texture() : engine::Texture::White();
}

void BackgroundWithCorners::OnRectResized() {
    Graphic::OnRectResized();
    // The overlay scale in DrawingMaterial comes from the panel's size, so a new size needs the
    // material written again.
    MarkMaterialDirty();
}

void BackgroundWithCorners::FillMesh(engine::Mesh& mesh) { mesh.AddQuad(Transform().Rect(), {0, 0, 1, 1}, Color()); }

void CurvedGraphic::AddQuad(engine::Mesh& mesh, const Corners& coords, const Corners& uv,
                            const VertexOrder& vertexOrder, const CornerColors& colors) {
    const int32_t first = mesh.VertexCount();
    for (size_t i = 0; i < coords.size(); i++) mesh.AddVertex(coords[i], colors[i], uv[i]);
    // The order holds indices into the four corners, and is shifted by the vertices already in the
    // mesh.
    mesh.AddTriangle(first + vertexOrder[0], first + vertexOrder[1], first + vertexOrder[2]);
    mesh.AddTriangle(first + vertexOrder[3], first + vertexOrder[4], first + vertexOrder[5]);
}

void CurvedGraphic::AddCurvedQuad(engine::Mesh& mesh, const Corners& coords, const Corners& uv,
                                  const VertexOrder& vertexOrder, const CornerColors& colors, SubdivisionEdge edge1,
                                  SubdivisionEdge edge2) const {
    // A subdivision count of zero or less draws nothing, and so never reaches the division below.
    for (int32_t strip = 0; strip < CurveSubdivisions; strip++) {
        Corners stripCoords{}, stripUv{};
        const auto cut = [&](const SubdivisionEdge& edge, int32_t corner, int32_t step) {
            const float phase = static_cast<float>(step) / static_cast<float>(CurveSubdivisions);
            stripCoords.at(corner) = Lerp(coords.at(edge.From), coords.at(edge.To), phase);
            stripUv[corner] = Lerp(uv[edge.From], uv[edge.To], phase);
            // A parabola that leaves the middle of the edge in place and shifts its ends by a
            // quarter of the amplitude: 40 in four strips shifts the cuts by 10, 2.5, 0, 2.5 and
            // 10.
            if (edge.Curved) stripCoords[corner].y += CurveAmplitude * (phase - 0.5f) * (phase - 0.5f);
        };
        for (const SubdivisionEdge& edge : {edge1, edge2}) {
            // A strip ends at the same step where the next begins, so no gap opens between them.
            // The two edges have to name all four corners between them, as a corner left out stays
            // at zero.
            cut(edge, edge.From, strip);
            cut(edge, edge.To, strip + 1);
        }
        AddQuad(mesh, stripCoords, stripUv, vertexOrder, colors);
    }
}

void TriangleGraphic::FillMesh(engine::Mesh& mesh) {
    const Rect rect = Transform().Rect();
    const morvik::Color bottom = BottomGradient ? BottomGradientColor : Color();
    mesh.AddVertex(rect.Min(), bottom, {});
    mesh.AddVertex({rect.Center().x, rect.YMax()}, Color(), {});
    mesh.AddVertex({rect.XMax(), rect.YMin()}, bottom, {});
    // Fixed indices: the three vertices above must be the first in the mesh.
    mesh.AddTriangle(0, 1, 2);
}

void TilingHelper::Refresh() {
    engine::Image& image = *Get<engine::Image>();
    const Vector2 size = Transform().Size();
    image.SetEnabled(size.x >= 1);
    // Both sides of the size are divisors below, and the sprite gives the size of a tile.
    if (size.x < 1 || size.y <= 0 || !image.Sprite()) return;
    // Copied once per object, since the repeats written below fit only this rectangle.
    if (!_material) _material = engine::Existing(_tilingMaterial.get()).Copy();
    image.SetMaterial(_material);

    const Vector2 stretch = size / image.Sprite()->Size();
    const bool horizontal = _tilingMode == TilingMode::Horizontal;
    const float across = _flip ? -1 : 1;
    // Tiles keep their shape: a 10 by 10 sprite on 100 by 20 is stretched 10 and 2 times, so it
    // repeats 5 times along the row. Across the row there is one tile, mirrored when the value is
    // -1.
    _material->SetFloat("_RepeatX", horizontal ? stretch.x / stretch.y : across);
    _material->SetFloat("_RepeatY", horizontal ? across : stretch.y / stretch.x);
    _material->SetVector("_TileRect", UvCorners(*image.Sprite()));
}

void ConnectTwoPoints::OnFrame() {
    if (!_source || !_target) return;
    const Vector3 from = _source->Transform().Position(), to = _target->Transform().Position(), way = to - from;
    const engine::Canvas* canvas = engine::Canvas::Of(Owner());
    engine::Transform& line = Transform();
    // With a size of one unit, the y scale set below is the line's length itself.
    line.SetSizeDelta({1, 1});
    line.SetPosition((from + to) / 2);
    // The line's own y axis is turned to point from source to target.
    SetWorldRotation(line, -UiMath::AngleFromUp(way.x, way.y));
    // Positions include the canvas's scale, so it is taken out again: 300 apart at a factor of 2
    // needs a length of 150. The x scale, which is the line's thickness, is left alone.
    line.SetLocalScale({line.LocalScale().x, Length(way) / (canvas ? canvas->ScaleFactor() : 1), line.LocalScale().z});
}

}  // namespace morvik
