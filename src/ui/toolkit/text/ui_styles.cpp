/*
 * Loads the one table of styles and answers lookups in it. Most getters go through StyleRow(),
 * which falls back to a plain row when the wanted one is missing. Once the data is read,
 * OnLoaded() hands colours and emojis to TextBuilder, which needs them to understand markup.
 * Gradient materials are not in the data but made on demand from FontMaterial.
 */
#include "ui/toolkit/text/ui_styles.h"

#include "core/support/logging.h"
#include "engine/drawing/material.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"
#include "ui/toolkit/text/text_builder.h"

namespace morvik {

FIELD_STRUCT_FIELDS(StyleColor) = {FIELD(Color), FIELD(EffectColor)};
FIELD_STRUCT_FIELDS(ButtonStyleAssets) = {FIELD(Sprite)};
FIELD_STRUCT_FIELDS(BackgroundColors) = {FIELD(Color1), FIELD(Color2)};

// What is read from the data. The gradient materials are left out, since they are made while
// running.
DATA_FILE_FIELDS(UiStyles) = {
    FIELD(DefaultFont),         FIELD(FontMaterial),       FIELD(EmojiScale),        FIELD(EmojiMapping),
    FIELD(StandardTitleBar),    FIELD(SummonTitleBar),     FIELD(GrayscaleMaterial), FIELD(OpaqueMaterial),
    FIELD(UiSimpleMaterial),    FIELD(BaseSpriteMaterial), FIELD(DeathMaterial),     FIELD(BattlefieldMaterial),
    FIELD(_textColors),         FIELD(_buttonAssets),      FIELD(_backgroundStyles), FIELD(_backgroundColors),
    FIELD(_resourceTypeStyles),
};

namespace {

// Throws only when the fallback row is missing too. The answer refers into the map and lives as
// long as the row.
template <class Key, class Row>
const Row& StyleRow(const std::map<Key, Row>& rows, Key key, Key fallback, const char* kind) {
    if (const auto row = rows.find(key); row != rows.end()) return row->second;
    Logging::LogWarning(std::string(kind) + " " + NameOf(key) + " missing!");
    if (!rows.contains(fallback)) throw KeyNotFoundException(std::string(kind) + " " + NameOf(fallback) + " missing!");
    return rows.at(fallback);
}

}  // namespace

UiStyles& UiStyles::Instance() {
    static engine::Handle<UiStyles> instance;  // the assets keep it, at least as long as the world
    if (!instance) instance = engine::Assets::Load<UiStyles>("styles/UiStyles").get();
    return *instance;
}

void UiStyles::OnLoaded() {
    TextBuilder::Vocabulary names{.EmojiScale = EmojiScale};
    // Answers none for an unknown colour, where GetTextColor() would warn and give the default.
    // The table is asked at each lookup, not copied.
    names.FindColor = [](TextColor color) -> std::optional<Color> {
        const auto& rows = Instance()._textColors;
        return rows.contains(color) ? std::optional(rows.at(color).Color) : std::nullopt;
    };
    for (const auto& [name, sprite] : EmojiMapping) {
        // The font material has a single emoji texture, so every sprite is compared with the first
        // one's.
        if (sprite->Texture() != EmojiMapping.begin()->second->Texture()) {
            throw FormatException("The emoji " + name + " lies on another page than the others");
        }
        // Names and rectangles are added in pairs: the same index means the same emoji in both.
        names.EmojiNames.push_back(name);
        names.EmojiRects.push_back(sprite->UvRect());
        FontMaterial->SetTexture("_EmojiTex", sprite->Texture());
    }
    // Replaced only at the end, so that a failed check leaves the former vocabulary whole.
    TextBuilder::Names() = std::move(names);
}

Color UiStyles::GetTextColor(TextColor color) {
    return StyleRow(Instance()._textColors, color, TextColor::Default, "Style color").Color;
}

Color UiStyles::GetTextEffectColor(TextColor color) {
    return StyleRow(Instance()._textColors, color, TextColor::Default, "Style color").EffectColor;
}

int32_t UiStyles::GetTextSize(TextSize size) {
    switch (size) {
        case TextSize::Size30: return 30;
        case TextSize::Size35: return 35;
        case TextSize::Size45: return 45;
        case TextSize::Size50: return 50;
        case TextSize::Size60: return 60;
        case TextSize::Size70: return 70;
        case TextSize::Size80: return 80;
        // Size40 comes here, and so does any value without a case.
        default: return 40;
    }
}

const ButtonStyleAssets& UiStyles::GetButtonAssets(ButtonStyle style) {
    return StyleRow(Instance()._buttonAssets, style, ButtonStyle::Normal, "Button style");
}

std::shared_ptr<engine::Template> UiStyles::GetBackgroundTemplate(BackgroundStyle style) {
    return StyleRow(Instance()._backgroundStyles, style, BackgroundStyle::Empty, "Background template");
}

const BackgroundColors& UiStyles::GetBackgroundColors(BackgroundType type) {
    return StyleRow(Instance()._backgroundColors, type, BackgroundType::Light, "Background color");
}

// A missing frame is an ordinary answer here, without a warning or a fallback.
std::shared_ptr<engine::Sprite> UiStyles::GetResourceBarFrame(ResourceType type) {
    const auto& frames = Instance()._resourceTypeStyles;
    return frames.contains(type) ? frames.at(type) : nullptr;
}

const std::shared_ptr<engine::Material>& UiStyles::GetGradientMaterial(Color topColor) {
    // The key has eight bits for a channel, so colours that round to the same bytes share the
    // material of whichever came first. A new key starts with an empty pointer, which is filled
    // below.
    auto& material = _gradientMaterials[TextBuilder::GetCommandCode(TextBuilder::CommandSetColor, Color32(topColor))];
    if (!material) {
        material = FontMaterial->Copy();
        material->SetFloat("_UseGradient", 1);
        material->SetColor("_GradientTopColor", topColor);
    }
    return material;
}

}  // namespace morvik
