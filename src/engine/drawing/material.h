#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/assets/asset.h"
#include "engine/drawing/texture.h"

namespace morvik::engine {

class Shader;

// The factors of a blend, with the numbers that material parameters use.
MORVIK_ENUM(Blend, Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceColor = 6, OneMinusSourceAlpha = 10)

// A named shader with its parameters: numbers, vectors, colours, textures. Materials are shared; who wants values of
// his own makes a Copy(). The parameters work without a display, so that tests read values in place of pixels.
//
// A shader "NAME" is the file assets/shaders/NAME.glsl, which lists its parameters and their defaults. The element's
// own texture stands in for "_MainTex". The vertex colour is a parameter of the shader, not always a tint.
class Material : public Asset {
public:
    using Value = std::variant<float, Vector4, std::shared_ptr<Texture>>;

    explicit Material(std::string shader);
    std::shared_ptr<Material> Copy() const;

    const std::string& ShaderName() const { return _shaderName; }
    const engine::Shader& Shader() const;

    void SetFloat(std::string_view name, float value) { Set(name, value); }
    void SetVector(std::string_view name, Vector4 value) { Set(name, value); }
    void SetColor(std::string_view name, Color value) { Set(name, Vector4{value.r, value.g, value.b, value.a}); }
    void SetTexture(std::string_view name, std::shared_ptr<Texture> texture) { Set(name, std::move(texture)); }
    bool Has(std::string_view name) const;        // it was set, or the shader declares it
    float GetFloat(std::string_view name) const;  // the shader's default when it was never set, else 0
    Vector4 GetVector(std::string_view name) const;
    Color GetColor(std::string_view name) const;
    const std::shared_ptr<Texture>& GetTexture(std::string_view name) const;  // none when it was never set

    // The source's own alpha is multiplied into it when the source's factor is One: additive looks fade too.
    void SetBlend(Blend source, Blend destination);
    Blend SourceBlend() const { return _sourceBlend; }
    Blend DestinationBlend() const { return _destinationBlend; }

    // Grows with every change.
    uint32_t Version() const { return _version; }

    static const std::shared_ptr<Material>& Default();  // texture x colour

private:
    void Set(std::string_view name, Value value);
    const Value* Find(std::string_view name) const;
    void MarkChanged();

    std::string _shaderName;
    mutable std::shared_ptr<const engine::Shader> _shader;  // read when it is first asked for
    std::map<std::string, Value, std::less<>> _values;
    Blend _sourceBlend = Blend::SourceAlpha;
    Blend _destinationBlend = Blend::OneMinusSourceAlpha;
    uint32_t _version = 0;
};

}  // namespace morvik::engine
