/*
 * Shows an icon with an amount beside it and works out its own size from the two. The Configure
 * overloads and ConfigureAsItem choose icon, text and colour and pass the first two through Show,
 * which also asks for a new layout. The child parts are looked up on first use through Image(),
 * Count() and Button(), so an instance can be configured before it was ever enabled. The public
 * Custom fields hold the styling, and SetCustomization applies them again on each enabling.
 */
#include "ui/presentation/resources/resource_count.h"

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/registry.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ResourceCount) = {
    FIELD(CustomTextSize),      FIELD(CustomTextColor),    FIELD(CustomTextEffect),
    OPTIONAL_FIELD(CustomFont), FIELD(CustomHeight),       FIELD(CustomWidth),
    FIELD(_useCustomShadow),    FIELD(_customShadowColor), FIELD(_customShadowPosition),
};

namespace {

const UiTemplateReference ResourceCountTemplate("ResourceCountTemplate");
const std::string TimesPrefix = "[#!]x[#] ";

// Picks what stands before an unsigned amount: a single space for the five types listed,
// TimesPrefix for the others.
std::string PrefixOfType(ResourceType type) {
    using enum ResourceType;
    const bool plain =
        type == Gold || type == Trophies || type == BattleChests || type == BattleResources || type == PvpEventBounty;
    return plain ? " " : TimesPrefix;
}

// Fetched anew for each cost, so a colour reflects the progress at the time of the call and does
// not follow it afterwards.
const GameProgress& PayersProgress() { return Registry::GetOnlyIfNoOtherWay<GameProgressManager>().CurrentProgress(); }

TextColor ColorOfCost(bool affordable) {
    return affordable ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable;
}

}  // namespace

// _image doubles as the mark that the lookup is done. SetCustomization goes last because it calls
// Count(), which comes back here: with _image already set that call returns at once, otherwise the
// two would call each other without end.
void ResourceCount::SetReferencesIfNeeded() {
    if (_image) return;
    engine::Object& parts = UiTemplateTools::EnsureTemplate(Owner(), ResourceCountTemplate);
    _image = &*parts.Find("Image")->Get<engine::Image>();
    _count = &*parts.Find("Count")->Get<StyledText>();
    _button = &*parts.Find("Button")->Get<PreciseButton>();
    SetCustomization();
}

engine::Image& ResourceCount::Image() {
    SetReferencesIfNeeded();
    return *_image;
}

StyledText& ResourceCount::Count() {
    SetReferencesIfNeeded();
    return *_count;
}

PreciseButton* ResourceCount::Button() {
    SetReferencesIfNeeded();
    return _button.Get();
}

// Applies fields that were changed directly while it was disabled, and asks for the layout that
// MarkLayoutDirty skips on an inactive object.
void ResourceCount::OnEnabled() {
    SetCustomization();
    MarkLayoutDirty();
    CustomButton::OnEnabled();
}

void ResourceCount::SetCustomization() {
    SetTextSize(CustomTextSize);
    SetTextColor(CustomTextColor);
    SetTextEffect(CustomTextEffect);
    SetFont(CustomFont);
    // A fixed width cannot grow with the text, so the text is fitted into one line instead. With
    // CustomWidth at 0 the element takes its width from the text.
    Count().SetFittingMode(CustomWidth > 0 ? TextFittingMode::SingleLineBestFit : TextFittingMode::NormalWrapped);
    if (!_useCustomShadow) return;
    // With _useCustomShadow set, the image's object must carry a Shadow, as the result is used
    // without a test.
    engine::Shadow& shadow = *Image().Get<engine::Shadow>();
    shadow.SetColor(_customShadowColor);
    shadow.SetDistance(_customShadowPosition);
}

// These setters write the value back into its Custom field as well, so that the next
// SetCustomization repeats it instead of restoring the old one.
void ResourceCount::SetTextSize(TextSize size) { Count().SetSize(CustomTextSize = size); }
void ResourceCount::SetTextColor(TextColor color) { Count().SetColor(CustomTextColor = color); }
void ResourceCount::SetTextEffect(EffectType effect) { Count().SetEffectType(CustomTextEffect = effect); }
void ResourceCount::SetFont(std::shared_ptr<FreetypeFont> font) { Count().SetFont(CustomFont = std::move(font)); }

void ResourceCount::Show(std::shared_ptr<engine::Sprite> icon, const TextKey& text) {
    Image().SetSprite(std::move(icon));
    Count().SetKey(text);
    MarkLayoutDirty();
}

void ResourceCount::Configure(ResourceType resourceType, int32_t amount, bool isCost, bool showSign, bool disableButton,
                              bool unshortenedNumber) {
    // With showSign the type's prefix is dropped: a positive amount gets "+", zero and negative
    // amounts get nothing.
    const std::string prefix = !showSign ? PrefixOfType(resourceType) : amount > 0 ? "+" : "";
    const auto shorten = unshortenedNumber ? Language::ShortenedNumberLonger : Language::ShortenedNumber;
    Show(CommonIcons::GetResourceIcon(resourceType), TextKey::Literal(prefix + shorten(amount)));
    Button()->Owner().SetActive(!disableButton);
    // Without isCost the colour that was set last stays, which matters when one instance is
    // configured repeatedly.
    if (!isCost) return;
    // A cost of 0 takes the default colour, being neither affordable nor out of reach.
    SetTextColor(amount == 0 ? TextColor::Default
                             : ColorOfCost(CommonUtils::HasEnough(resourceType, amount, PayersProgress())));
}

// Leaves the button's active state and the text colour as they were.
void ResourceCount::Configure(std::shared_ptr<engine::Sprite> resourceSprite, int32_t amount) {
    Show(std::move(resourceSprite), TextKey::Literal(TimesPrefix + Language::ShortenedNumber(amount)));
}

void ResourceCount::Configure(ResourceType resourceType, const TextKey& customText) {
    Show(CommonIcons::GetResourceIcon(resourceType), customText);
}

void ResourceCount::ConfigureAsItem(const std::string& itemId, int32_t amount, bool isCost, bool disableButton,
                                    bool disablePrefix) {
    Show(Registry::GetOnlyIfNoOtherWay<ConfigurationManager>().ItemsConfiguration().GetImage(itemId),
         TextKey::Literal((disablePrefix ? "" : TimesPrefix) + Language::ShortenedNumber(amount)));
    Button()->Owner().SetActive(!disableButton);
    // Owning exactly the amount is enough: 5 owned for a cost of 5 counts as affordable. Zero has
    // no special colour here, unlike in Configure.
    if (isCost) SetTextColor(ColorOfCost(PayersProgress().Inventory->GetItemAmount(itemId) >= amount));
}

// The icon's share is as wide as the element is tall. At height 100 and Size40, a text that
// prefers 80 gives 80 + 100 + 6 = 186. Before the parts are looked up the text counts as 0.
float ResourceCount::GetWidth() const {
    if (CustomWidth > 0) return CustomWidth;
    return (_count ? _count->PreferredWidth() : 0) + GetHeight() + DistanceBetweenElements();
}

engine::LayoutSize ResourceCount::GetSize(engine::Axis axis) const {
    const float size = axis == engine::Axis::Horizontal ? GetWidth() : GetHeight();
    return {size, size, -1};
}

// The vertical pass sets just the element's own height. The horizontal one also divides the width
// between icon and text, and the gap is what remains.
void ResourceCount::SetLayout(engine::Axis axis) {
    Transform().SetSize(axis, GetSize(axis).Preferred);
    if (axis != engine::Axis::Horizontal) return;
    Image().Transform().SetSize(axis, GetHeight());
    Count().Transform().SetSize(axis, GetTextWidth());
}

void ResourceCount::MarkLayoutDirty() {
    if (IsActive()) engine::Layout::MarkForRebuild(Transform());
}

}  // namespace morvik
