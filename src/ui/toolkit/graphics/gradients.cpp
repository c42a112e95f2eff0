/*
 * Looks up named four-colour gradients and writes them into materials, for effects drawn in greys
 * and for two-colour backgrounds. The table is loaded on first use and checked once, and it keeps
 * one tinted material per gradient for all who ask. RemappedGradient makes a material of its own
 * from the table's shader and colours, then rewrites just its levels when fields change.
 * GradientBackground does without the table and feeds its own fields to a shader chosen by type.
 */
#include "ui/toolkit/graphics/gradients.h"

#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "rules/battle/board/records/element_type.h"
#include "ui/toolkit/animation/animation_element.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

FIELD_STRUCT_FIELDS(GradientDefinition) = {FIELD(Colors), FIELD(Positions)};
DATA_FILE_FIELDS(GradientDefinitions) = {
    FIELD(_additiveTintableMaterial),
    FIELD(_battleFieldSpriteMaterial),
    FIELD(_remappedGradientShader),
    FIELD(_definitions),
};
COMPONENT_FIELDS(GradientOverride) = {FIELD(Gradient)};
COMPONENT_FIELDS(ColorOverride) = {FIELD(_phase), FIELD(_color), FIELD(Tint)};
COMPONENT_FIELDS(RemappedGradient) = {FIELD(_gradient), FIELD(_additive), FIELD(_spike), FIELD(_fuzziness),
                                      FIELD(_mode)};
COMPONENT_FIELDS(GradientBackground) = {FIELD(_color1), FIELD(_color2), FIELD(_scale), FIELD(_offset), FIELD(_type)};

// ---- the table ----

GradientDefinitions& GradientDefinitions::Instance() {
    static auto& instance = *new std::shared_ptr<GradientDefinitions>;  // stays until the process ends
    if (!instance) instance = engine::Assets::Load<GradientDefinitions>("styles/GradientDefinitions");
    return engine::Existing(instance.get());
}

void GradientDefinitions::OnLoaded() {
    for (auto& [id, gradient] : _definitions) {
        // The name is only the key in the data, so it is copied in for code that gets the gradient
        // alone.
        gradient.Id = id;
        // The material takes exactly four stops. Entries beyond the fourth pass this check and are
        // ignored later.
        if (gradient.Colors.size() < 4 || gradient.Positions.size() < 4) {
            throw FormatException("The gradient " + id + " needs four colours and four positions");
        }
    }
}

std::vector<std::string> GradientDefinitions::Ids() {
    std::vector<std::string> ids;
    for (const auto& [id, gradient] : Instance()._definitions) ids.push_back(id);
    return ids;
}

const GradientDefinition* GradientDefinitions::GetGradient(const std::string& gradientId) {
    const auto& definitions = Instance()._definitions;
    const auto found = definitions.find(gradientId);
    return found == definitions.end() ? nullptr : &found->second;
}

// The table has to use these names as ids, or GetGradient finds nothing for the element.
std::string GradientDefinitions::GetElementGradient(ElementType element) { return "Element" + NameOf(element); }

const GradientDefinitions::MaterialPointer& GradientDefinitions::GetTintedMaterial(const std::string& gradientId) {
    // The entry is made empty and filled in below. References to map entries survive later
    // insertions, so the one returned stays valid while the table grows.
    MaterialPointer& material = Instance()._tintedMaterials[gradientId];
    if (!material) {
        material = TintableMaterial()->Copy();
        UpdateTintedMaterial(gradientId, material);
    }
    return material;
}

void GradientDefinitions::UpdateTintedMaterial(const std::string& gradientId, const MaterialPointer& material) {
    if (const GradientDefinition* gradient = GetGradient(gradientId)) UpdateTintedMaterial(*gradient, material);
}

void GradientDefinitions::UpdateTintedMaterial(const GradientDefinition& gradient, const MaterialPointer& material) {
    if (!material) return;
    // A gradient handed in directly need not have gone through OnLoaded, so its stops are read
    // with at(), which throws if one is missing.
    size_t stop = 0;
    for (const char* name : {"_Color1", "_Color2", "_Color3", "_Color4"})
        material->SetColor(name, gradient.Colors.at(stop++));
    const std::vector<float>& at = gradient.Positions;
    material->SetVector("_Points", {at.at(0), at.at(1), at.at(2), at.at(3)});
}

// ---- components ----

Color ColorOverride::Color() const { return Lerp(_color, Tint, UiMath::Clamp01(_phase)).WithAlpha(_color.a); }

void RemappedGradient::Refresh() {
    // Never shared, because the levels written into it belong to this one component.
    _material = std::make_shared<engine::Material>(GradientDefinitions::RemappedGradientShader());
    const ITintSource* effect = Owner().GetInAncestors<ITintSource>();
    // The component's own gradient comes first, then that of the nearest effect above it. If the
    // table doesn't know the name, the material keeps its shader's colours.
    GradientDefinitions::UpdateTintedMaterial(_gradient.empty() && effect ? effect->TintGradient() : _gradient,
                                              _material);
    using engine::Blend;
    // Additive light can't pass full brightness: 0.5 over 0.6 gives 0.5 + 0.6 * 0.5 = 0.8. The
    // other blend adds the source as it is, so it expects colours already multiplied by their
    // opacity.
    _material->SetBlend(Blend::One, _additive ? Blend::OneMinusSourceColor : Blend::OneMinusSourceAlpha);
    _material->SetFloat("_Mode", _mode == RemappedGradientMode::RisingEdge ? 1 : 0);
    WriteLevels();
    Get<engine::Graphic>()->SetMaterial(_material);
}

void RemappedGradient::WriteLevels() {
    // Fields can change before the first Refresh has made a material. Only these two levels are
    // cheap to update here; gradient, blend and mode take effect through Refresh.
    if (!_material) return;
    _material->SetFloat("_Spike", _spike);
    _material->SetFloat("_Fuzziness", _fuzziness);
}

void GradientBackground::SetColor1(morvik::Color color) {
    // Stores the colour and compares it with the old one in a single step, so setting the same
    // colour again costs no redraw.
    if (std::exchange(_color1, color) != color) MarkMaterialDirty();
}

void GradientBackground::SetColor2(morvik::Color color) {
    if (std::exchange(_color2, color) != color) MarkMaterialDirty();
}

std::shared_ptr<engine::Material> GradientBackground::DrawingMaterial() const {
    // Indexed by the gradient type, so the order here must follow the enum's.
    static constexpr const char* Shaders[] = {"Custom/Gradient Background Radial",
                                              "Custom/Gradient Background Radial Translucent",
                                              "Custom/Gradient Background Linear"};
    // The type is read only when the material is made, while colours, scale and offset are written
    // on each call.
    if (!_gradientMaterial) _gradientMaterial = std::make_shared<engine::Material>(Shaders[static_cast<int>(_type)]);
    _gradientMaterial->SetColor("_Color1", _color1);
    _gradientMaterial->SetColor("_Color2", _color2);
    _gradientMaterial->SetVector("_Scale", {_scale.x, _scale.y, 0, 0});
    _gradientMaterial->SetVector("_Offset", {_offset.x, _offset.y, 0, 0});
    return _gradientMaterial;
}

void GradientBackground::FillMesh(engine::Mesh& mesh) { mesh.AddQuad(Transform().Rect(), {0, 0, 1, 1}, Color()); }

}  // namespace morvik
