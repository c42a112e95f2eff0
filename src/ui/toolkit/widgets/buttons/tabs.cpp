/*
 * Ties a strip to the buttons below it and draws each button by its state. Prepare pairs buttons
 * with tabs and has to succeed before the buttons follow a switch. A tap then runs from the button
 * to Tabs::SwitchTab, which tells every button the new tab so that it redraws, and finally fires
 * the event for the screen. The setters of a button all end in Refresh, which works out the whole
 * look anew.
 */
#include "ui/toolkit/widgets/buttons/tabs.h"

#include <algorithm>

#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/button_highlight.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(Tabs) = {};
COMPONENT_FIELDS(TabButton) = {KEY_FIELD(_textKey), FIELD(_style), FIELD(Disabled)};

void Tabs::Prepare(const std::vector<TabType>& tabs, const std::optional<std::vector<TabType>>& enabledTabs) {
    const std::vector<ITabButton*> buttons = TabButtons();
    // Pairing is by position, so the counts must match, and the tabs must be given in the order in
    // which the buttons are found.
    _bound = buttons.size() == tabs.size();
    if (!_bound) {
        const std::string count = std::to_string(tabs.size());
        engine::EngineLog::Write(LogKind::Error,
                                 "Layout has incorrect amount of buttons, button count should be: " + count);
        return;
    }
    for (size_t i = 0; i < tabs.size(); i++) {
        buttons[i]->Init(*this, tabs[i]);
        // Without a list every tab is enabled; an empty list disables them all.
        buttons[i]->SetIsEnabled(!enabledTabs || std::ranges::count(*enabledTabs, tabs[i]) > 0);
    }
}

void Tabs::SwitchTab(TabType tabType) {
    // Stored before the event, so listeners already read the new tab. An unbound strip skips its
    // buttons but still stores the tab and fires.
    CurrentTab = tabType;
    if (_bound) {
        for (ITabButton* button : TabButtons()) button->OnTabSwitched(tabType);
    }
    OnTabSwitched.Fire(tabType);
}

engine::Transform& Tabs::GetTabRectTransform(TabType tabType) const {
    for (ITabButton* button : TabButtons()) {
        // The check on _bound keeps pairs left from an earlier, successful Prepare from being
        // found after a failed one.
        if (_bound && button->TargetTabType() == tabType) return button->RectTransform();
    }
    throw InvalidOperationException("No button for the tab " + NameOf(tabType));
}

namespace {

const UiTemplateReference TabButtonTemplate("TabButtonTemplate");

struct TabLook {
    ButtonStyle Style;
    ButtonStyle Selected;
    TextColor Label;
};

// Looks a style up by the first column. A style missing from the table, including the plain Tab,
// gets the plain look with a light green label.
TabLook TabLookOf(ButtonStyle style) {
    using enum ButtonStyle;
    constexpr TabLook Looks[] = {
        {FeaturedTab, FeaturedTabSelected, TextColor::LightOrange},
        {EventTab, EventTabSelected, TextColor::HeroCardBlue},
        {TabRed, TabRedSelected, TextColor::HeroCardRed},
        {TabPurple, TabPurpleSelected, TextColor::HeroCardPurple},
        {TabBlue, TabBlueSelected, TextColor::HeroCardBlue},
        {TabGreen, TabGreenSelected, TextColor::HeroCardGreen},
    };
    const auto look = std::ranges::find(Looks, style, &TabLook::Style);
    return look != std::end(Looks) ? *look : TabLook{Tab, TabSelected, TextColor::LightGreen};
}

}  // namespace

PreciseButton* TabButton::Button() {
    // The template is made on first use and the handle kept. Once the owner is gone nothing new is
    // built.
    if (_button || !Owner().Exists()) return _button.Get();
    _button = UiTemplateTools::EnsureTemplate(Owner(), TabButtonTemplate).Get<PreciseButton>();
    ButtonHighlight::Of(*_button).OnHighlightChange = [button = _button](bool pressed) {
        ButtonHighlight::SetPushedIn(*button->Image(), pressed);
    };
    return _button.Get();
}

StyledText& TabButton::Text() { return *engine::Existing(Button()).Owner().Find("Text")->Get<StyledText>(); }

CountIndicator& TabButton::Indicator() {
    return *engine::Existing(Button()).Owner().Find("CountIndicator")->Get<CountIndicator>();
}

void TabButton::OnEnabled() {
    // Comes first because it reaches Button() through Text(), so _button is set by the time its
    // OnClick is used below.
    Refresh();
    CustomButton::OnEnabled();
    ListenUntilDisabled(_button->OnClick.Subscribe([this] {
        // _tabs stays empty until Init, so a tap before Prepare does nothing.
        if (!Disabled && _isEnabled && _tabs) _tabs->SwitchTab(_targetTabType);
    }));
}

// Does not redraw; in Prepare the SetIsEnabled call that follows does.
void TabButton::Init(Tabs& tabs, TabType targetTab) {
    _tabs = tabs;
    _targetTabType = targetTab;
}

void TabButton::OnTabSwitched(TabType tabType) {
    _selected = tabType == _targetTabType;
    Refresh();
}

// Changes only the look: the click handler does not ask for this flag, so the button still
// switches tabs.
void TabButton::SetActive(bool active) {
    _looksActive = active;
    Refresh();
}

void TabButton::SetStyle(ButtonStyle style) {
    _style = style;
    Refresh();
}

void TabButton::SetIsEnabled(bool enabled) {
    _isEnabled = enabled;
    Refresh();
}

void TabButton::SetTextKey(const TextKey& textKey) {
    TextKeyOverride = textKey;
    Refresh();
}

void TabButton::Refresh() {
    const TabLook look = TabLookOf(_style);
    const bool grey = Disabled || !_looksActive || !_isEnabled;
    // Must precede the direct uses of _button below, since Text() creates it if needed.
    StyledText& label = Text();
    label.SetColor(grey ? TextColor::FadedGrey : _selected ? TextColor::Default : look.Label);
    label.SetEffectType(grey ? EffectType::Outline : EffectType::ButtonDefault);
    label.SetKey(TextKeyOverride.value_or(_textKey));

    ButtonHighlightConfig& highlight = ButtonHighlight::Of(*_button).Config;
    highlight.IsInteractable = _looksActive;
    engine::Image& image = *ButtonImage();
    // Selection wins over grey here, while for the label grey wins over selection. A selected but
    // disabled tab thus shows a grey label on the selected background.
    const ButtonStyle style = _selected ? look.Selected : grey ? ButtonStyle::GreyedOut : look.Style;
    image.SetSprite(UiStyles::GetButtonAssets(style).Sprite);
    image.SetColor(highlight.BackgroundColor());
    // Only _isEnabled keeps taps away; a button with Disabled set still receives them, and its
    // click handler ignores them.
    image.SetPointerTarget(_isEnabled);
    if (engine::Shadow* shadow = image.Get<engine::Shadow>()) shadow->SetEnabled(!_selected);
}

}  // namespace morvik
