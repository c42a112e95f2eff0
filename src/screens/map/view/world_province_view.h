#pragma once

#include <string>
#include <vector>

#include "engine/drawing/graphic.h"
#include "engine/drawing/mesh.h"
#include "engine/input/pointer.h"

namespace morvik {

class MapClientConfiguration;
class MapViewController;
class ProvinceInfo;
struct ProvinceData;

// The shape of a province in the map's own units: it draws the border, takes the taps inside it, and holds the pins
// while it is open.
class WorldProvinceView : public engine::Graphic,
                          public engine::PointerDownHandler,
                          public engine::PointerUpHandler,
                          public engine::PointerClickHandler {
public:
    std::string ProvinceId;
    engine::Handle<ProvinceInfo> Info;

    // Fails for a polygon that crosses itself.
    void Init(const MapClientConfiguration& mapConfiguration, const std::string& provinceId, bool unlocked,
              MapViewController& mapView);
    bool Unlocked() const { return _unlocked; }
    void SetUnlocked(bool unlocked) { _unlocked = unlocked; }
    const Rect& Bounds() const { return _bounds; }

    // For the mask: in that colour, and `scale` times the map's units.
    engine::Mesh GetFillMesh(Color32 color, float scale) const;
    engine::Mesh GetGlowMesh(Color32 color, float scale) const;
    static engine::Mesh FillMeshOf(const MapClientConfiguration& map, const ProvinceData& province, Color32 color,
                                   float scale);  // for one that has no view

    bool HitTest(Vector2 screenPoint) const override;
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override { _isPointerDownSound = false; }
    void OnPointerClick(engine::PointerEvent&) override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    void TriangulateProvince(float borderWidth, float glowWidth);

    engine::Handle<MapViewController> _mapView;
    std::vector<Vector2> _fillVertices, _outlineVertices, _glowVertices;
    std::vector<int32_t> _fillTriangles, _outlineTriangles;
    Rect _bounds;
    bool _unlocked = false;
    bool _isPointerDownSound = false;

    COMPONENT(WorldProvinceView, engine::Graphic)
};

}  // namespace morvik
