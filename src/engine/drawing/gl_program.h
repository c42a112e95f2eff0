#pragma once

#include <optional>

#include "engine/drawing/gl_device.h"
#include "engine/drawing/shader.h"

// What the device's files share; nobody else includes it.

namespace morvik::engine {

enum TextureUnit : uint32_t { MainUnit, SecondPictureUnit, ElementsUnit, ClipsUnit, MaskUnit, FirstFreeUnit };

struct GlDevice::Program {
    struct Uniform {
        const Shader::Parameter* Parameter;
        int32_t Location;
        uint32_t Unit;  // of textures
    };
    uint32_t Id = 0;
    int32_t View = -1;  // where the world lies in what is drawn into
    int32_t MultipliesAlpha = -1;
    std::optional<Shader> Source;
    std::vector<Uniform> Uniforms;
    std::pair<int32_t, uint32_t> Material;  // whose parameters it holds: number and version

    void FindUniforms();
};

}  // namespace morvik::engine
