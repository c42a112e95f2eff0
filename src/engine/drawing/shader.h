#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/asset.h"

namespace morvik::engine {

// The text of a shader "assets/shaders/NAME.glsl", with the parameters that it declares, a line each:
//
//     uniform vec4 _Color1;  // = 1 0.5 0 1
//
// Parameters are floats, vec4s and textures; what is not given is 0, and white for textures. What a shader is given and
// has to define stands in "assets/shaders/frame.glsl", which is put before every one.
class Shader : public Asset {
public:
    enum class Type : uint8_t { Float, Vector, Texture };
    struct Parameter {
        std::string Name;
        Type Kind;
        Vector4 Default;
    };

    explicit Shader(std::string text);

    const std::string& Text() const { return _text; }
    const std::vector<Parameter>& Parameters() const { return _parameters; }
    const Parameter* Find(std::string_view name) const;
    // It may draw far from its mesh: it has a Place(), and does not say "#define STAYS_CLOSE".
    bool Roams() const { return _roams; }
    // It reads its picture by Texel() alone, so that elements with different pictures can be drawn together.
    bool TakesTwoPictures() const { return _takesTwoPictures; }

    // "Custom/Soft Glow" and "soft_glow" are one. A missing one is a line in the log, and the default shader in its
    // place.
    static std::shared_ptr<const Shader> Load(std::string_view name);

private:
    std::string _text;
    std::vector<Parameter> _parameters;
    bool _roams;
    bool _takesTwoPictures;
};

}  // namespace morvik::engine
