/*
 * Declares the icon-and-amount element together with the arithmetic of its layout. Callers style
 * it through the Custom fields or the setters and fill it with one of the configuring methods. The
 * layout system then asks GetSize and calls SetLayout, which both rest on GetWidth and GetHeight,
 * so an override of GetHeight changes the icon's width too.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/layout/layout.h"
#include "rules/state/resource_type.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class FreetypeFont;
class StyledText;
class TextKey;
namespace engine {
class Image;
class Sprite;
}  // namespace engine

// An icon with an amount, which may be tapped. A cost is coloured by whether the player can pay it. It sizes itself.
//
//     : ResourceCount customHeight=64 customTextSize=Size35
class ResourceCount : public CustomButton, public engine::LayoutElement, public engine::LayoutController {
public:
    static constexpr float DefaultHeight = 100;

    // Assigning one of these fields directly shows after the next SetCustomization; the setters
    // below apply at once.
    TextSize CustomTextSize = TextSize::Size40;
    TextColor CustomTextColor = TextColor::Default;
    EffectType CustomTextEffect = EffectType::OutlineStronger;
    std::shared_ptr<FreetypeFont> CustomFont;
    float CustomHeight = 0;  // these two: 0 is automatic
    // Above 0 it is the whole width, icon and gap included, and the text is fitted into what is
    // left.
    float CustomWidth = 0;

    void Configure(ResourceType resourceType, int32_t amount, bool isCost = false, bool showSign = false,
                   bool disableButton = false, bool unshortenedNumber = false);
    void Configure(std::shared_ptr<engine::Sprite> resourceSprite, int32_t amount);
    void Configure(ResourceType resourceType, const TextKey& customText);
    void ConfigureAsItem(const std::string& itemId, int32_t amount, bool isCost = false, bool disableButton = false,
                         bool disablePrefix = false);

    void SetTextSize(TextSize size);
    void SetTextColor(TextColor color);
    void SetTextEffect(EffectType effect);
    void SetFont(std::shared_ptr<FreetypeFont> font);

    engine::Image& Image();
    StyledText& Count();
    PreciseButton* Button() override;

    float GetWidth() const;
    // Inverts the sum in GetWidth: a CustomWidth of 150 at height 100 with a gap of 6 leaves 44
    // for the text. The custom width must therefore exceed height plus gap.
    float GetTextWidth() const { return GetWidth() - GetHeight() - DistanceBetweenElements(); }
    virtual float GetHeight() const { return CustomHeight > 0 ? CustomHeight : DefaultHeight; }
    float DistanceBetweenElements() const { return CustomTextSize == TextSize::Size30 ? 3 : 6; }
    void MarkLayoutDirty();

    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void SetLayout(engine::Axis axis) override;
    bool SizesItself() const override { return true; }

protected:
    void OnEnabled() override;
    void SetReferencesIfNeeded();
    // Runs from the first lookup of the parts and again on each enabling, so an override has to
    // bear repetition.
    virtual void SetCustomization();

private:
    void Show(std::shared_ptr<engine::Sprite> icon, const TextKey& text);

    bool _useCustomShadow = false;
    Color _customShadowColor;
    Vector2 _customShadowPosition;

    engine::Handle<engine::Image> _image;
    engine::Handle<StyledText> _count;
    engine::Handle<PreciseButton> _button;

    COMPONENT(ResourceCount, CustomButton)
};

}  // namespace morvik
