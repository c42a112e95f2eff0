#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/data_file.h"
#include "engine/drawing/graphic.h"

namespace morvik {

enum class ElementType : int32_t;

// Four colours at four grey levels, from dark to light. Effect art is drawn in greys and gets its colours from one.
struct GradientDefinition {
    std::string Id;
    std::vector<Color> Colors;
    std::vector<float> Positions;
    FIELD_STRUCT(GradientDefinition)
};

// The gradients by name, and the materials that apply them: "assets/styles/GradientDefinitions.data".
class GradientDefinitions : public engine::DataFile {
public:
    using MaterialPointer = std::shared_ptr<engine::Material>;

    // Shared: Copy() one before writing a gradient into it.
    static const MaterialPointer& TintableMaterial() { return Instance()._additiveTintableMaterial; }
    static const MaterialPointer& BattleFieldSpriteMaterial() { return Instance()._battleFieldSpriteMaterial; }
    static const std::string& RemappedGradientShader() { return Instance()._remappedGradientShader; }

    static std::vector<std::string> Ids();
    static const GradientDefinition* GetGradient(const std::string& gradientId);  // or none
    static std::string GetElementGradient(ElementType element);

    // The additive one, shared by all who ask for this gradient; grey for an unknown one.
    static const MaterialPointer& GetTintedMaterial(const std::string& gradientId);
    // Nothing happens for an unknown gradient, or without a material.
    static void UpdateTintedMaterial(const std::string& gradientId, const MaterialPointer& material);
    static void UpdateTintedMaterial(const GradientDefinition& gradient, const MaterialPointer& material);

protected:
    void OnLoaded() override;

private:
    static GradientDefinitions& Instance();

    MaterialPointer _additiveTintableMaterial, _battleFieldSpriteMaterial;
    std::string _remappedGradientShader;
    std::map<std::string, GradientDefinition> _definitions;
    std::map<std::string, MaterialPointer> _tintedMaterials;

    DATA_FILE(GradientDefinitions)
};

// On a part of an effect: this gradient in place of the effect's.
class GradientOverride : public engine::Component {
public:
    std::string Gradient;

    COMPONENT(GradientOverride, engine::Component)
};

// On a part of an effect: a colour between its own (phase 0) and the effect's tint (phase 1), with its own opacity.
class ColorOverride : public engine::Component {
public:
    morvik::Color Tint = morvik::Color::White;

    morvik::Color Color() const;

private:
    float _phase = 0;
    morvik::Color _color = morvik::Color::White;

    COMPONENT(ColorOverride, engine::Component)
};

MORVIK_ENUM(RemappedGradientMode, Spike, RisingEdge)

// Lights up only some grey levels of its object's graphic: those around `spike`, or those above it. Keyframes that move
// it make light run through the picture.
class RemappedGradient : public engine::Component {
public:
    const std::string& Gradient() const { return _gradient; }  // empty: that of the effect around it
    float Spike() const { return _spike; }
    void SetSpike(float spike) { Set(_spike, spike); }
    RemappedGradientMode Mode() const { return _mode; }
    void SetMode(RemappedGradientMode mode) { Set(_mode, mode); }
    bool Additive() const { return _additive; }

    void Refresh();  // gives the graphic a new material

protected:
    void OnEnabled() override { Refresh(); }
    void OnFieldsChanged() override { WriteLevels(); }

private:
    template <class T>
    void Set(T& field, T value) {
        field = std::move(value);
        Refresh();
    }
    void WriteLevels();

    std::string _gradient;
    bool _additive = true;
    float _spike = 0.5f;
    float _fuzziness = 0.5f;
    RemappedGradientMode _mode = RemappedGradientMode::Spike;
    std::shared_ptr<engine::Material> _material;

    COMPONENT(RemappedGradient, engine::Component)
};

MORVIK_ENUM(GradientType, Radial, RadialTranslucent, Linear)

// Two colours that run into each other: the first in the middle, or at the top.
class GradientBackground : public engine::Graphic {
public:
    void SetColor1(morvik::Color color);
    void SetColor2(morvik::Color color);

    std::shared_ptr<engine::Material> DrawingMaterial() const override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    morvik::Color _color1 = morvik::Color::White;
    morvik::Color _color2 = morvik::Color::Black;
    Vector2 _scale{1, 1};
    Vector2 _offset;
    GradientType _type = GradientType::Radial;
    mutable std::shared_ptr<engine::Material> _gradientMaterial;

    COMPONENT(GradientBackground, engine::Graphic)
};

}  // namespace morvik
