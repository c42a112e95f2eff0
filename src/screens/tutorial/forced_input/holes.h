#pragma once

#include <memory>
#include <vector>

#include "core/support/vectors.h"
#include "engine/drawing/mesh.h"

namespace morvik {

namespace engine {
class Material;
class RenderTarget;
}  // namespace engine

// The soft holes in the dimming: a small texture that is white where the screen stays bright.
class HoleMask {
public:
    // Each rectangle joins the first earlier one that it overlaps.
    static std::vector<Rect> Merge(const std::vector<Rect>& rects);
    static Rect Union(Rect a, Rect b);

    void BuildMaterial();
    // The holes lie in `area`, which covers the screen; each fades out over the outermost `padding`.
    const std::shared_ptr<engine::RenderTarget>& Draw(const std::vector<Rect>& holes, Rect area, float padding,
                                                      Vector2 screenSize);
    void Release() { _texture = nullptr; }

private:
    void FillMesh(Rect hole, Rect area, float padding);

    std::shared_ptr<engine::Material> _material;
    std::shared_ptr<engine::RenderTarget> _texture;
    engine::Mesh _mesh;
};

}  // namespace morvik
