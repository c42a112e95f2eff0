/*
 * Feeds a titan's health to an animated slider and flashes the fill when it changes. The UI flag
 * is stored before the limits and the value, so that anything these set off already sees it.
 */
#include "ui/toolkit/widgets/bars/titan_slider.h"

#include <algorithm>
#include <utility>

#include "client/runtime/engine_tools.h"
#include "engine/drawing/graphic.h"
#include "engine/scene/field_types.h"
#include "rules/social/alliance/titan_state.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(TitanSlider) = {};

void TitanSlider::Configure(int32_t max, int32_t current, bool uiSlider) {
    _uiSlider = uiSlider;
    SetLimits(0, static_cast<float>(max));
    SetValue(static_cast<float>(current));
}

void TitanSlider::ConfigureForUiTitan(const TitanState& titan) {
    Configure(titan.MaxHealth, titan.CurrentHealth(), true);
}

void TitanSlider::InitIfNeeded() {
    if (!_changeFlash) _changeFlash = Fill->Find("Flash")->Get<engine::Graphic>();
    AnimatedSlider::InitIfNeeded();
}

void TitanSlider::AnimateChange(float oldValue, float newValue) {
    constexpr float Seconds = 0.5f;
    // The first change outside the UI only marks the initial value as set and does not flash.
    if (_uiSlider || !std::exchange(_initialValueSet, true)) return;
    if (UiMath::Approximately(oldValue, newValue) || !Owner().ActiveInTree()) return;
    const auto fade = [flash = _changeFlash](float phase) {
        // Full for the first half, then falling: phase 0.75 gives 0.5.
        if (flash) flash->SetAlpha(std::min((1 - phase) * 2, 1.0f));
    };
    // Phase 1 gives alpha 0, so a flash that is cut short does not stay lit.
    BehaviourExtension::StartTask(*this, Task::GenericTween(Seconds, fade))->AddFinalizer([fade] { fade(1); });
}

}  // namespace morvik
