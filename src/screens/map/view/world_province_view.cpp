/*
 * Turns a province's corner points into meshes and answers pointer events on its shape. Init
 * collects the corners in map units, and TriangulateProvince derives from them the triangles that
 * drawing, the mask meshes and HitTest share. The fill triangles decide what counts as inside,
 * while the graphic itself draws only the border strip. A click on an unlocked province is handed
 * to the MapViewController.
 */
#include "screens/map/view/world_province_view.h"

#include "core/support/geometry/screen_math.h"
#include "engine/scene/field_types.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/view/map_view_controller.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

namespace {

engine::Mesh MeshOf(const std::vector<Vector2>& vertices, const std::vector<int32_t>& triangles, Color32 color,
                    float scale) {
    engine::Mesh mesh;
    for (const Vector2 vertex : vertices) mesh.AddVertex(vertex * scale, color, {});
    // Indices count the vertices in the order they were added and must come in threes, or the last
    // step reads past the end.
    for (size_t i = 0; i < triangles.size(); i += 3) mesh.AddTriangle(triangles[i], triangles[i + 1], triangles[i + 2]);
    return mesh;
}

}  // namespace

COMPONENT_FIELDS(WorldProvinceView) = {};

engine::Mesh WorldProvinceView::FillMeshOf(const MapClientConfiguration& map, const ProvinceData& province,
                                           Color32 color, float scale) {
    std::vector<Vector2> corners;
    for (const int32_t index : province.Points) corners.push_back(map.Points.at(index));
    std::vector<int32_t> triangles;
    ScreenMath::TriangulatePolygon(corners, triangles);
    return MeshOf(corners, triangles, color, scale);
}

void WorldProvinceView::Init(const MapClientConfiguration& mapConfiguration, const std::string& provinceId,
                             bool unlocked, MapViewController& mapView) {
    ProvinceId = provinceId;
    _unlocked = unlocked;
    _mapView = mapView;
    Transform().SetPivot({0, 0});
    Transform().StretchToParent();

    const ProvinceData& province = engine::Existing(mapConfiguration.FindProvince(provinceId));
    // Appends to the polygon, so Init may run only once for a view.
    for (const int32_t index : province.Points) _fillVertices.push_back(mapConfiguration.Points.at(index));
    _bounds = province.GetBounds(mapConfiguration.Points);
    TriangulateProvince(mapView.ProvinceBorderWidth, mapView.ProvinceGlowWidth);
    MarkMeshDirty();
}

void WorldProvinceView::TriangulateProvince(float borderWidth, float glowWidth) {
    if (!ScreenMath::TriangulatePolygon(_fillVertices, _fillTriangles)) {
        throw InvalidOperationException("Couldn't triangulate province " + Name() + "!");
    }
    const int32_t count = static_cast<int32_t>(_fillVertices.size());
    for (int32_t i = 0; i < count; i++) {
        const int32_t next = (i + 1) % count;
        const Vector2 corner = _fillVertices[i];
        const Vector2 before = Normalized(_fillVertices[(i + count - 1) % count] - corner);
        // Both terms point backwards along the outline, which keeps the mitre on the same side at
        // each corner. For a right angle at (0, 0) between (0, 10) and (10, 0), the dot product is
        // about 0.71 and the mitre about 1.41 long. A border width of 8 then puts the two points
        // about 11.3 from the corner, but 8 from either edge.
        const Vector2 along = Normalized(before + Normalized(corner - _fillVertices[next]));
        // A mitre: one unit away from both edges.
        const Vector2 mitre = ScreenMath::MakeNormalFromDirection(along) / Dot(before, along);
        _outlineVertices.insert(_outlineVertices.end(), {corner + mitre * borderWidth, corner - mitre * borderWidth});
        _glowVertices.insert(_glowVertices.end(), {corner + mitre * glowWidth, corner - mitre * glowWidth});
        // Corner i owns vertices 2i and 2i + 1, one on each side. With four corners, i = 3 joins
        // next = 0 as (6, 7, 1) and (1, 0, 6), which closes the strip.
        _outlineTriangles.insert(_outlineTriangles.end(),
                                 {2 * i, 2 * i + 1, 2 * next + 1, 2 * next + 1, 2 * next, 2 * i});
    }
}

engine::Mesh WorldProvinceView::GetFillMesh(Color32 color, float scale) const {
    return MeshOf(_fillVertices, _fillTriangles, color, scale);
}
// Borrows the outline's triangles: both strips store two vertices per corner in the same order.
engine::Mesh WorldProvinceView::GetGlowMesh(Color32 color, float scale) const {
    return MeshOf(_glowVertices, _outlineTriangles, color, scale);
}
void WorldProvinceView::FillMesh(engine::Mesh& mesh) {
    mesh = MeshOf(_outlineVertices, _outlineTriangles, Color32(Color()), 1);
}

bool WorldProvinceView::HitTest(Vector2 screenPoint) const {
    // Once a province is open, its shape no longer matters and any point counts as a hit.
    if (_mapView && !_mapView->ShowingWorld()) return true;
    Vector2 point;
    Transform().ScreenToLocal(screenPoint, point);
    const auto corner = [&](size_t i) { return _fillVertices[_fillTriangles[i]]; };
    for (size_t i = 0; i < _fillTriangles.size(); i += 3) {
        if (ScreenMath::TriangleInclusionChecker(corner(i), corner(i + 1), corner(i + 2)).IsInsideTriangle(point))
            return true;
    }
    return false;
}

void WorldProvinceView::OnPointerDown(engine::PointerEvent&) {
    // The exchange comes first, so a locked province sets the flag too. Further presses stay
    // silent until OnPointerUp clears it.
    if (!std::exchange(_isPointerDownSound, true) && _unlocked) ZorAudio::PlaySound("ui_tap");
}

void WorldProvinceView::OnPointerClick(engine::PointerEvent&) {
    if (_unlocked) _mapView->OpenProvince(*this);
}

}  // namespace morvik
