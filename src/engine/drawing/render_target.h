#pragma once

#include <cstdint>
#include <memory>

#include "engine/drawing/material.h"
#include "engine/drawing/mesh.h"

namespace morvik::engine {

// A texture that is drawn into: fog and dimming masks, blurred copies. RGBA, without depth. It has no pixels in memory,
// and what was drawn is gone after the device was lost. Without a device the calls do nothing.
class RenderTarget : public Texture {
public:
    RenderTarget(int32_t width, int32_t height);

    void Clear(Color color);
    // In the target's own space: (0, 0) lower left to (1, 1) upper right.
    void Draw(const Mesh& mesh, const Material& material);
    // Covers the target with the texture, drawn with the material: one pass of a blur. It replaces what was there,
    // alpha too, unless the material has a blend of its own.
    void Copy(const std::shared_ptr<Texture>& source, const Material& material);
    Picture ReadBack() const;  // waits for the device; empty without one
};

}  // namespace morvik::engine
