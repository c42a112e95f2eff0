/*
 * Builds an icon button from a shared template and keeps its parts in step with its fields.
 * Setters that change a value, SetContents and enabling all lead to SetCustomization, which pushes
 * size, icon, label, indicator and visibility to the parts. Pointer events take a shorter path:
 * they change the highlight, fire the stored actions and play sounds. The swapping variant changes
 * its icon first and then hands each event to the base handler.
 */
#include "ui/toolkit/widgets/buttons/icon_button.h"

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/button_highlight.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(IconButton) = {
    FIELD(_iconType),
    KEY_FIELD(_staticTextKey),
    FIELD(_textSize),
    FIELD(_textDistance),
    FIELD(_textColor),
    FIELD(_textFittingMode),
    FIELD(_textHorizontalWrap),
    FIELD(_buttonSize),
    FIELD(_effectType),
    FIELD(_indicatorPosition),
    FIELD(_visible),
    FIELD(_textBackgroundPosition),
    FIELD(_shadow),
    FIELD(_tinySize),
    FIELD(_smallSize),
    FIELD(_mediumSize),
    FIELD(_bigSize),
    FIELD(_greyedOut),
    FIELD(HighlightDisabled),
};
COMPONENT_FIELDS(MenuSwapButton) = {FIELD(_defaultIcon), FIELD(_swappedIcon)};

namespace {

const UiTemplateReference IconButtonTemplate("IconButtonTemplate");

// Two labels that are known to need another width than their button's.
float ExtraLabelWidth(IconType icon) {
    // The value becomes the label's horizontal size delta. The -20 below needs both of its
    // conditions, so every other pair of icon and language gets 10.
    if (icon == IconType::ButtonLeaderboard && Language::Current() == LanguageType::English) return 40;
    return icon == IconType::ButtonShop && Language::Current() == LanguageType::French ? -20 : 10;
}

}  // namespace

// The result of Find is dereferenced directly, so the name must be that of a part in the template.
engine::Object& IconButton::Part(std::string_view name) {
    return *UiTemplateTools::EnsureTemplate(Owner(), IconButtonTemplate).Find(name);
}

void IconButton::OnEnabled() {
    // Cleared first because SetCustomization ends by applying this flag again; a button disabled
    // while held would otherwise come back lit.
    _highlighted = false;
    SetCustomization();
    MarkLayoutDirty();
}

// Writes the fields directly instead of through Set, so the look is rebuilt once after all of
// them, even when no value changed.
void IconButton::SetContents(IconType iconType, std::string textKey, std::function<void()> buttonAction) {
    _iconType = iconType;
    _staticTextKey = std::move(textKey);
    OnClick = std::move(buttonAction);
    SetCustomization();
}

void IconButton::SetIndicatorCount(int32_t count) { Part("CountIndicator").Get<CountIndicator>()->SetCount(count); }

void IconButton::SetCustomization() {
    // Compared before the size is set, since afterwards both would be equal and the layout would
    // not hear of the change.
    if (Transform().Size() != SizeOfClass()) MarkLayoutDirty();
    Transform().SetSize(SizeOfClass());
    ShowIcon();
    ShowLabel();
    PlaceIndicator();
    // Only the parts are switched off, not the button's own object, which therefore keeps its size
    // in the layout. The plate behind the label is left to ShowLabel, as it depends on more than
    // visibility.
    for (const char* part : {"Image", "Text", "CountIndicator", "HitArea"}) Part(part).SetActive(_visible);
    // ShowIcon has just reset the icon's colour, so a held button needs its highlight applied
    // again.
    SetHighlighted(_highlighted);
}

void IconButton::ShowIcon() {
    engine::Image& icon = *Part("Image").Get<engine::Image>();
    icon.SetSprite(CommonIcons::GetIcon(_iconType));
    icon.SetEnabled(_iconType != IconType::None);
    icon.Get<engine::Shadow>()->SetEnabled(_shadow);
    // Darker lowers only the blue share, from 0.45 to 0.4, and has no effect unless the button is
    // greyed out.
    icon.SetColor(_greyedOut ? Color{0, 0.5f, _darker ? 0.4f : 0.45f, 1} : NeutralButtonColor);
}

void IconButton::ShowLabel() {
    StyledText& label = *Part("Text").Get<StyledText>();
    label.SetValues(_textSize, _greyedOut ? TextColor::FadedGrey : _textColor, _effectType, LineSpacingSize::None,
                    _textFittingMode, _textHorizontalWrap);
    label.Refresh();
    label.SetKey(_staticTextKey);
    engine::Transform& place = label.Transform();
    // Only the width is replaced; the height stays as it was.
    place.SetSizeDelta({ExtraLabelWidth(_iconType), place.SizeDelta().y});
    constexpr float Insets[] = {11, 8, 20, 30, 45};
    // The table follows the order of TextDistance, so Closer gives 11, Further 8 and
    // MuchOverlapping 45. Reordering the enum means reordering the table; a value beyond it leaves
    // the inset untouched.
    if (const auto index = static_cast<size_t>(_textDistance); index < std::size(Insets)) {
        place.SetInset(engine::Edge::Bottom, Insets[index], 75);
    }

    engine::Object& plate = Part("TextBackground");
    plate.SetActive(_visible && _textBackgroundPosition != Vector2{});
    plate.Transform().SetAnchoredPosition({0, _textBackgroundPosition.y});
    plate.Transform().SetSize(engine::Axis::Horizontal, _textBackgroundPosition.x);
}

void IconButton::PlaceIndicator() {
    const bool topRight = _indicatorPosition == IndicatorPosition::TopRight;
    // The pivot and both anchors share this top corner, so the offset below is measured from it:
    // 20 down on the right, or 70 down on the left.
    const Vector2 corner{topRight ? 1.0f : 0, 1};
    engine::Transform& badge = Part("CountIndicator").Transform();
    badge.SetPivot(corner);
    badge.SetAnchors(corner, corner);
    badge.SetAnchoredPosition({0, topRight ? -20.0f : -70});
}

void IconButton::SetHighlighted(bool highlighted) {
    const bool plain = _greyedOut || HighlightDisabled;
    // A greyed-out button does not remember a highlight, so a later SetCustomization cannot bring
    // one back.
    _highlighted = highlighted && !plain;
    if (!plain) SetBrightened(*Part("Image").Get<engine::Image>(), highlighted);
}

// There is one slot for each direction, so a later action replaces the earlier one. The up action
// also runs when the pointer leaves.
void IconButton::AttachAction(bool down, std::function<void()> action) {
    (down ? _downAction : _upAction) = std::move(action);
}

// The highlight, the down action and the sound do not depend on TakesClicks; only the click action
// does.
void IconButton::OnPointerDown(engine::PointerEvent&) {
    SetHighlighted(true);
    Fire(_downAction);
    PlaySound(ClickDownSound());
}

void IconButton::OnPointerUp(engine::PointerEvent&) {
    SetHighlighted(false);
    Fire(_upAction);
    PlaySound(ClickUpSound());
}

void IconButton::OnPointerExit(engine::PointerEvent&) {
    SetHighlighted(false);
    Fire(_upAction);
}

void IconButton::OnPointerClick(engine::PointerEvent&) {
    if (TakesClicks()) Fire(OnClick);
}

Vector2 IconButton::SizeOfClass() const {
    switch (_buttonSize) {
        case ButtonSize::Small: return _smallSize;
        case ButtonSize::Big: return _bigSize;
        case ButtonSize::Tiny: return _tinySize;
        default: return _mediumSize;
    }
}

// The size comes from the size class alone; the icon and the label's text do not affect it.
engine::LayoutSize IconButton::GetSize(engine::Axis axis) const {
    return {0, axis == engine::Axis::Horizontal ? SizeOfClass().x : SizeOfClass().y, -1};
}

void IconButton::MarkLayoutDirty() {
    // An inactive button is skipped here; OnEnabled marks the layout when it comes back.
    if (IsActive()) engine::Layout::MarkForRebuild(Transform());
}

void MenuSwapButton::OnPointerDown(engine::PointerEvent& event) {
    // Previews the other icon without touching _isSwapped, so a press that ends without a click
    // can be undone by RefreshIcon.
    if (TakesClicks()) SetIcon(_isSwapped ? _defaultIcon : _swappedIcon);
    IconButton::OnPointerDown(event);
}

void MenuSwapButton::OnPointerUp(engine::PointerEvent& event) {
    RefreshIcon();
    IconButton::OnPointerUp(event);
}

void MenuSwapButton::OnPointerExit(engine::PointerEvent& event) {
    RefreshIcon();
    IconButton::OnPointerExit(event);
}

void MenuSwapButton::OnPointerClick(engine::PointerEvent& event) {
    // Flipped before the base handler fires OnClick, so the action already sees the new icon.
    if (TakesClicks()) _isSwapped = !_isSwapped;
    RefreshIcon();
    IconButton::OnPointerClick(event);
}

}  // namespace morvik
