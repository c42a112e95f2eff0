/*
 * Holds the looks behind the style names: colours, sprites, materials and templates, read from one
 * data file. Callers reach the table through Instance() or through static getters that call it
 * themselves, so the first lookup loads the file. The maps are private because a lookup must also
 * handle missing rows, while the plain assets are public fields.
 */
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "rules/state/resource_type.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

class FreetypeFont;
namespace engine {
class Material;
class Sprite;
}  // namespace engine

struct StyleColor {
    // The type is qualified because the field of the same name hides it inside the struct.
    morvik::Color Color = morvik::Color::White;
    morvik::Color EffectColor{0, 0, 0, 0.5f};  // of highlighted spans
    FIELD_STRUCT(StyleColor)
};

struct ButtonStyleAssets {
    std::shared_ptr<engine::Sprite> Sprite;
    FIELD_STRUCT(ButtonStyleAssets)
};

struct BackgroundColors {
    Color Color1;
    Color Color2;
    FIELD_STRUCT(BackgroundColors)
};

// What the names of styles look like: "assets/styles/UiStyles.data". A missing row is a warning, and the plain one.
class UiStyles : public engine::DataFile {
public:
    // Loads the table on the first call and answers the same one from then on.
    static UiStyles& Instance();

    static Color GetTextColor(TextColor color);
    static Color GetTextEffectColor(TextColor color);
    // Another name for the effect colour; both read the same row.
    static Color GetHighlightedTextColor(TextColor color) { return GetTextEffectColor(color); }
    // A fixed list in code, not a row of the data file.
    static int32_t GetTextSize(TextSize size);
    // The references answered by this and GetBackgroundColors() point into the table, not to
    // copies.
    static const ButtonStyleAssets& GetButtonAssets(ButtonStyle style);
    static std::shared_ptr<engine::Template> GetBackgroundTemplate(BackgroundStyle style);
    static const BackgroundColors& GetBackgroundColors(BackgroundType type);
    static std::shared_ptr<engine::Sprite> GetResourceBarFrame(ResourceType type);  // or none

    // Texts with the same top colour share one.
    const std::shared_ptr<engine::Material>& GetGradientMaterial(Color topColor);

    std::shared_ptr<FreetypeFont> DefaultFont;
    // Gets the emoji texture while loading and is the pattern for the gradient materials, which
    // are copies: a later change to it does not reach those already made.
    std::shared_ptr<engine::Material> FontMaterial;
    // Applies to all texts, on top of the scale in each TextLook.
    float EmojiScale = 1;
    // Sorted by name, which also sets the order in which TextBuilder gets the emojis. Loading
    // fails if one lies on another page.
    std::map<std::string, std::shared_ptr<engine::Sprite>> EmojiMapping;  // all on one page
    std::shared_ptr<engine::Sprite> StandardTitleBar, SummonTitleBar;
    std::shared_ptr<engine::Material> GrayscaleMaterial, OpaqueMaterial, UiSimpleMaterial, BaseSpriteMaterial,
        DeathMaterial, BattlefieldMaterial;

    // Each is read from "assets/templates/" when it is first used, and comes with the feature that shows it.
    const UiTemplateReference StyledTextTemplate{"StyledTextTemplate"}, ButtonTextTemplate{"ButtonTextTemplate"},
        ButtonImageTemplate{"ButtonImageTemplate"}, GridItem{"GridItem"}, RarityStars{"RarityStars"},
        ResourceBarAsset{"ResourceBarTemplate"}, StoryCharacterTemplate{"StoryCharacterTemplate"},
        CharacterPart{"CharacterPart"};
    const UiTemplateReference SmallOfferDialog{"offers/SmallOfferDialog"}, LargeOfferDialog{"offers/LargeOfferDialog"},
        LargeOfferDialogNew{"offers/LargeOfferDialogNew"}, TripleOfferDialog{"offers/TripleOfferDialog"},
        QuintupleOfferCyberMondayDialog{"offers/QuintupleOfferCyberMondayDialog"},
        DoubleOfferDialog{"offers/DoubleOfferDialog"}, DoubleOfferBigDialog{"offers/DoubleOfferBigDialog"},
        CalendarOffer{"offers/CalendarOffer"}, AllianceGiftOfferDialog{"offers/AllianceGiftOfferDialog"},
        GridOfferBigDialog{"offers/GridOfferBigDialog"}, ChooseYourItemOfferDialog{"offers/ChooseYourItemOfferDialog"},
        QuintupleOfferDialog{"offers/QuintupleOfferDialog"}, DoubleValueOfferDialog{"offers/DoubleValueOfferDialog"},
        TripleOfferStarterpackDialog{"offers/TripleOfferStarterpackDialog"},
        LargeTripleOfferDialog{"offers/LargeTripleOfferDialog"},
        TripleOfferItemPromoDialog{"offers/TripleOfferItemPromoDialog"},
        MultipleSmallOfferDialog{"offers/MultipleSmallOfferDialog"};

protected:
    // Needs FontMaterial and the emoji sprites to be set already, as it passes them on.
    void OnLoaded() override;

private:
    // Should hold a row for TextColor::Default, or a lookup of a missing colour throws. The same
    // goes for Normal buttons, Empty backgrounds and Light background colours.
    std::map<TextColor, StyleColor> _textColors;
    std::map<ButtonStyle, ButtonStyleAssets> _buttonAssets;
    std::map<BackgroundStyle, std::shared_ptr<engine::Template>> _backgroundStyles;
    std::map<BackgroundType, BackgroundColors> _backgroundColors;
    std::map<ResourceType, std::shared_ptr<engine::Sprite>> _resourceTypeStyles;
    // Keyed by the colour packed into a command code. Nothing is removed, so it grows with each
    // new top colour and keeps those materials alive.
    std::map<int32_t, std::shared_ptr<engine::Material>> _gradientMaterials;

    DATA_FILE(UiStyles)
};

}  // namespace morvik
