/*
 * Fills, shows and hides a menu of buttons. ShowDropDown clears the previous content, makes one
 * button for each entry, activates the menu, fits the highlight to the number of buttons and, if
 * asked, plays a staggered reveal. A tap runs the entry's own action and then a default action
 * that hides the menu. Listeners learn of both changes through OnShown, fired as the menu is
 * enabled and disabled.
 */
#include "ui/toolkit/widgets/entry/drop_down_menu.h"

#include "client/runtime/engine_tools.h"
#include "client/runtime/ui_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/animation/scale2.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/button_highlight.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(DropDownButton) = {FIELD(_label), FIELD(_button), FIELD(_icon), FIELD(_counter)};
COMPONENT_FIELDS(DropDownMenu) = {FIELD(_buttonTemplate), FIELD(_buttonsParent), FIELD(_highlight), FIELD(_label),
                                  FIELD(_secondLabel)};

void DropDownButton::Init(const BaseButtonInfo& buttonInfo, std::function<void()> defaultAction) {
    // Only the first call counts. The subscriptions below are permanent, so a second pass would
    // run each action twice.
    if (std::exchange(_initialized, true)) return;
    ButtonHighlight& highlight = ButtonHighlight::Of(*_button);
    highlight.Config.IsInteractable = _button->IsInteractable();
    highlight.OnHighlightChange = [this, &highlight](bool pressed) {
        if (_icon) _icon->SetColor(highlight.Config.BackgroundColor());
        if (_button) ButtonHighlight::SetPushedIn(*_button->Image(), pressed);
    };
    _icon->SetSprite(buttonInfo.Icon);
    _label->SetKey(buttonInfo.Text);

    _button->OnClick.SubscribeForever([action = buttonInfo.Action, defaultAction] {
        // A refused click runs neither action, leaves the menu open and makes no release sound.
        if (!CustomButton::IsClickingAllowed()) return;
        Fire(action);
        Fire(defaultAction);
        ZorAudio::PlaySound("ui_tap_up");
    });
    _button->OnPointerDownEvent.SubscribeForever([] { ZorAudio::PlaySound("ui_tap"); });

    _count = buttonInfo.Count;
    // An entry without a count function hides the counter together with its parent.
    _counter->Owner().Parent()->SetActive(_count != nullptr);
    // Fills in the count at once instead of leaving the old text until the next frame.
    OnFrame();
}

void DropDownButton::OnFrame() {
    if (_count) _counter->SetText("x " + std::to_string(_count()));
}

void DropDownButton::ShowAsFree() {
    // Without this, OnFrame would overwrite the text with the count again. The counter's parent
    // keeps the visibility that Init gave it.
    _count = {};
    _counter->SetForceUpperCase(true);
    _counter->SetKey("common.free");
}

void DropDownMenu::ShowDropDown(Vector3 worldPosition, const TextKey& mainLabel, const TextKey& secondLabel,
                                bool animated, const std::vector<BaseButtonInfo>& buttonInfos) {
    // Read before Reset, which deactivates the menu; afterwards an open menu would look closed and
    // replay its reveal.
    const bool wasShown = Owner().ActiveInTree();
    Reset();
    Transform().SetPosition(worldPosition);
    for (const BaseButtonInfo& info : buttonInfos) CreateButton(info);
    _label->SetKey(mainLabel);
    _secondLabel->SetKey(secondLabel);
    _secondLabel->Owner().SetActive(!secondLabel.Id.empty());
    Owner().SetActive(true);
    // Comes before Reveal: Reset has stopped any fade, so this sets full alpha, and the new fade
    // then takes over.
    Resize();
    if (animated && !wasShown) Reveal();
}

void DropDownMenu::CreateButton(const BaseButtonInfo& info) {
    auto& button = _buttonTemplate->Instantiate<DropDownButton>(_buttonsParent.Get());
    button.Transform().SetLocalScale(Scale2::One);
    // The action holds a handle and checks it, so a tap after the menu is gone does nothing.
    button.Init(info, [menu = engine::Handle(this)] {
        if (menu) menu->Owner().SetActive(false);
    });
    _dropDownButtons.emplace_back(button);
}

void DropDownMenu::Reveal() {
    constexpr float Stagger = 0.07f;
    const UiAnimations& animations = UiAnimations::Instance();
    const auto fade = [this](float phase) { _highlight->SetAlpha(phase); };
    // The tag lets Reset stop the fade and lets Resize see that it is running.
    BehaviourExtension::StartTask(*this, Task::GenericTween(animations.DropDownFadeDuration, fade), {_fadeTag});
    float delay = 0;
    for (const auto& button : _dropDownButtons) {
        // Hidden up front, since a button would otherwise stand at full size until its delay is
        // over. The delays grow by 0.07, so the third button waits 0.14.
        button->Transform().SetLocalScale(Scale2::Zero);
        BehaviourExtension::StartTask(
            *button, CommonUtils::RevealAnimationTask(button->Transform(), animations.DropDownAnimation, delay));
        delay += Stagger;
    }
}

void DropDownMenu::OnEnabled() { Fire(OnShown, true); }
void DropDownMenu::OnDisabled() { Fire(OnShown, false); }

void DropDownMenu::Reset() {
    TaskManager::KillAllWithTag(_fadeTag);
    UiTools::DestroyViews(_dropDownButtons);
    Owner().SetActive(false);
}

// An index outside the list gives an empty result instead of failing.
engine::Found<DropDownButton> DropDownMenu::GetButton(int32_t index) const {
    if (index < 0 || index >= std::ssize(_dropDownButtons)) return nullptr;
    return engine::Found<DropDownButton>(_dropDownButtons[index].Get());
}

void DropDownMenu::Resize() {
    // The width grows with the number of buttons, so three of them take three base lengths.
    _highlight->Transform().SetSize(engine::Axis::Horizontal,
                                    static_cast<float>(_dropDownButtons.size()) * HighlightBaseLength);
    // A running fade owns the alpha; setting it here would make the highlight flash.
    if (!TaskManager::IsTaskWithTagRunning(_fadeTag)) _highlight->SetAlpha(1);
}

}  // namespace morvik
