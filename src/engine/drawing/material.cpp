/*
 * Keeps the values set for a shader's parameters and answers reads from them first, then from the
 * shader's defaults. The shader is loaded only when a default or the shader itself is needed, so
 * values that were set can be read without it. Changes to values and blend raise the version, by
 * which a user can tell that derived state is stale.
 */
#include "engine/drawing/material.h"

#include "engine/drawing/shader.h"

namespace morvik::engine {

Material::Material(std::string shader) : _shaderName(std::move(shader)) {}

// Textures and the loaded shader are shared with the copy, the table of values is its own. Its
// version starts again at 0.
std::shared_ptr<Material> Material::Copy() const {
    auto copy = std::make_shared<Material>(_shaderName);
    copy->SetName(Name());
    copy->_shader = _shader;
    copy->_values = _values;
    copy->_sourceBlend = _sourceBlend;
    copy->_destinationBlend = _destinationBlend;
    return copy;
}

const Shader& Material::Shader() const {
    if (!_shader) _shader = Shader::Load(_shaderName);
    return *_shader;
}

void Material::MarkChanged() { _version++; }

void Material::Set(std::string_view name, Value value) {
    const auto found = _values.find(name);
    if (found == _values.end()) {
        _values.emplace(name, std::move(value));
    } else {
        // An equal value leaves the version alone. Textures are equal when they are the same
        // object.
        if (found->second == value) return;
        found->second = std::move(value);
    }
    MarkChanged();
}

const Material::Value* Material::Find(std::string_view name) const {
    const auto found = _values.find(name);
    return found == _values.end() ? nullptr : &found->second;
}

bool Material::Has(std::string_view name) const { return Find(name) || Shader().Find(name); }

float Material::GetFloat(std::string_view name) const {
    const Value* value = Find(name);
    if (const float* number = value ? std::get_if<float>(value) : nullptr) return *number;
    // Yields the x of a value set as a vector, or of the shader's default.
    return GetVector(name).x;
}

Vector4 Material::GetVector(std::string_view name) const {
    const Value* value = Find(name);
    // A value set as a float does not match here, and the shader's default is returned.
    if (const Vector4* vector = value ? std::get_if<Vector4>(value) : nullptr) return *vector;
    const Shader::Parameter* parameter = Shader().Find(name);
    return parameter ? parameter->Default : Vector4();
}

Color Material::GetColor(std::string_view name) const {
    const Vector4 value = GetVector(name);
    return {value.x, value.y, value.z, value.w};
}

const std::shared_ptr<Texture>& Material::GetTexture(std::string_view name) const {
    // Gives the returned reference something lasting to refer to.
    static const std::shared_ptr<Texture> none;
    const Value* value = Find(name);
    const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    return texture ? *texture : none;
}

void Material::SetBlend(Blend source, Blend destination) {
    if (_sourceBlend == source && _destinationBlend == destination) return;
    _sourceBlend = source;
    _destinationBlend = destination;
    MarkChanged();
}

const std::shared_ptr<Material>& Material::Default() {
    static const auto material = std::make_shared<Material>("default");
    return material;
}

}  // namespace morvik::engine
