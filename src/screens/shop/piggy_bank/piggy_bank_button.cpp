/*
 * Keeps the stash's button in step with its bags, and opens the stash dialog on a press. Refresh
 * reads the state, fills the count, slider and highlights, and tells OnFrame by a flag whether the
 * chest should swell. Fade plays the farewell. Both use one task tag: a Refresh that hides lets a
 * running flight end, one that shows stops it.
 */
#include "screens/shop/piggy_bank/piggy_bank_button.h"

#include <algorithm>
#include <cmath>

#include "client/runtime/engine_tools.h"
#include "client/runtime/task.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/shop/paid/piggy_bank_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(PiggyBankButton) = {
    FIELD(_button), FIELD(_notification),   FIELD(_stateText), FIELD(_chest), FIELD(_chestAnimationCurve),
    FIELD(_slider), FIELD(_highlightItems), FIELD(_fadeGroup)};

void PiggyBankButton::OnEnabled() {
    _button->OnClick = [] { ShowPiggyBankDialog(Storefront::Screens()); };
    _recycled = Storefront::Screens().OnPiggyBankRecycled.Subscribe([this] { _button->SetInteractable(false); });
}

void PiggyBankButton::Refresh(bool hide) {
    const PiggyBankState& piggy = Storefront::Piggy();
    const auto bags = static_cast<int32_t>(piggy.Bags.size());
    const bool shown = !hide && bags > 0 && piggy.Enabled();
    // The flight switches the object off by itself at its end, and hiding it now would cut the
    // flight short.
    if (!shown && TaskManager::IsTaskWithTagRunning(_fadeTag)) return;
    // Comes before the resets, or a later step of the flight would overwrite them.
    TaskManager::KillAllWithTag(_fadeTag);
    _fadeGroup->SetAlpha(1);
    _fadeGroup->Transform().SetAnchoredPosition({});
    _button->SetInteractable(shown);
    Owner().SetActive(shown);
    if (!shown) return;

    const int32_t closed = piggy.PendingBagsToReveal();
    _notification->SetText(std::to_string(closed));
    _notification->Owner().Parent()->SetActive(closed > 0);
    _slider->SetLimits(0, PiggyBankConfiguration::MaxBags);
    _slider->SetValue(static_cast<float>(bags));
    _stateText->SetFormatKey("common.value_and_max", bags, PiggyBankConfiguration::MaxBags);
    _animateChest = piggy.IsStashFull();
    // OnFrame leaves the scale alone once the flag is down, so a half-done swell is undone here.
    _chest->Transform().SetLocalScale(1);
    for (const auto& highlight : _highlightItems) highlight->SetActive(closed > 0 || _animateChest);
}

// It rests for two seconds, and swells in the third.
void PiggyBankButton::OnFrame() {
    constexpr double Cycle = 3, Rest = 2;
    if (!_animateChest) return;
    // At 7.5 seconds the remainder is 1.5 and the phase stays 0; at 8.25 it is 2.25 and the phase
    // 0.25.
    const double phase = std::max(std::fmod(Clock::Current().UnscaledTime(), Cycle) - Rest, 0.0);
    _chest->Transform().SetLocalScale(_chestAnimationCurve.Evaluate(static_cast<float>(phase)));
}

void PiggyBankButton::Fade() {
    constexpr float Seconds = 1;
    constexpr Vector2 Flight{160, 120};
    Owner().SetActive(true);
    _button->SetInteractable(false);
    if (!IsActive()) return Owner().SetActive(false);
    const auto flyOff = [this, Flight](float phase) {
        _fadeGroup->SetAlpha(1 - phase);
        // Squaring makes the start slow: at half time the group is half faded, but only a quarter
        // of the way, at 40, 30.
        _fadeGroup->Transform().SetAnchoredPosition(Flight * (phase * phase));
    };
    BehaviourExtension::StartTask(*this, Task::GenericTween(Seconds, flyOff), {_fadeTag})
        ->AddFinalizer([self = engine::Handle<PiggyBankButton>(this)] {
            if (self) self->Owner().SetActive(false);
        });
}

}  // namespace morvik
