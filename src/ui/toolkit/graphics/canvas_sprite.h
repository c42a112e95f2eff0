#pragma once

#include <vector>

#include "engine/drawing/image.h"

namespace morvik {

// The image for art: a simple one draws the sprite's own tight mesh around the sprite's pivot, and can be bent into a
// ring (`polarTransformation`): the sprite's width becomes the radius, its height the angle.
class CanvasSprite : public engine::Image {
public:
    bool MeshOnlyRaycast = false;  // taps count only where it is drawn

    void Populate(engine::Mesh& mesh, const engine::Sprite& sprite);
    std::vector<Vector2> Vertices() const;  // of its outline, in its own space

    bool HitTest(Vector2 screenPoint) const override;

protected:
    void FillMesh(engine::Mesh& mesh) override { Populate(mesh, DrawnSprite()); }

private:
    struct Fit;

    const engine::Sprite& DrawnSprite() const;  // white when it has none
    void FillOutline(engine::Mesh& mesh, const engine::Sprite& sprite) const;
    void FillPolar(engine::Mesh& mesh, const engine::Sprite& sprite, const Fit& fit) const;

    bool _polarTransformation = false;
    float _polarOffset = 0;        // 1: a ring without width; 0: from the middle out
    float _polarFillRatio = 0.5f;  // share of the circle
    int32_t _polarReplicas = 1;

    COMPONENT(CanvasSprite, engine::Image)
};

class CanvasSpriteGroup : public engine::Component {
public:
    void SetColor(Color color);

private:
    std::vector<engine::Handle<CanvasSprite>> _sprites;

    COMPONENT(CanvasSpriteGroup, engine::Component)
};

}  // namespace morvik
