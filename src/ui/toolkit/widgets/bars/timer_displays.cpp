/*
 * Shows running time in two ways: a bar that fills once in each unit of a timer, and a number that
 * pops and sounds when it changes. Both are polled. Each remembers the last value it showed and
 * returns early while that is unchanged, so the tween begun at a change can run on between calls.
 */
#include "ui/toolkit/widgets/bars/timer_displays.h"

#include "client/runtime/engine_tools.h"
#include "core/time/game_time.h"
#include "core/time/game_timer_interface.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/scale2.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(ProgressBar) = {FIELD(_label), FIELD(_slider), FIELD(_builderObjects), FIELD(_builderText)};
COMPONENT_FIELDS(CountdownTimer) = {FIELD(_countText), FIELD(_scaleController), FIELD(_animationCurve),
                                    FIELD(_timerSound)};

void ProgressBar::Init(bool isBuilder, int32_t activeBuilders, int32_t maxBuilders) {
    _builderObjects->SetActive(isBuilder && maxBuilders > 1);
    _builderText->SetText(std::to_string(activeBuilders) + "/" + std::to_string(maxBuilders));
}

void ProgressBar::UpdateProgress(const IGameTimer* timer) {
    if (!timer || !timer->Active() || timer->SecondsLeft() == _previousValue) return;
    // The glide of the second before would otherwise go on writing to the slider.
    StopAllRoutines();
    _previousValue = timer->SecondsLeft();
    const int64_t unit = std::max<int64_t>(timer->UnitDuration(), 1);
    // With units of 60 and 130 seconds left, 130 % 60 is 10, so 50 have passed. The outer
    // remainder turns a full 60 into 0, the start of a unit.
    ShowPassed((unit - _previousValue % unit) % unit, unit);
    _label->SetFriendlyTime(_previousValue, 2);
}

void ProgressBar::ShowPassed(int64_t passed, int64_t unit) {
    constexpr int64_t LongestGlidingUnit = 120;
    const auto at = static_cast<float>(passed), whole = static_cast<float>(unit);
    _slider->SetLimits(0, whole);
    // Runs from 3% to 98% of the bar, in steps without a glide.
    if (unit > LongestGlidingUnit) return _slider->SetValue(0.03f * whole + 0.95f * at);  // never quite empty or full

    // The first second of a unit starts at the server clock's fraction, and the tween shortens by
    // as much, so it still ends at the next whole second.
    const float begun = passed == 0 ? GameTime::ServerTimePartialSecond() : 0;
    _slider->SetValue(at + begun);
    if (!IsActive()) return;
    StartRoutine(
        Task::GenericTween(1 - begun, [=, this](float phase) { _slider->SetValue(Lerp(at + begun, at + 1, phase)); }));
}

void CountdownTimer::UpdateCount(int32_t value) {
    if (value == _currentValue) return;
    if (value < 1) return Reset();
    _currentValue = value;
    _countText->SetText(std::to_string(value));
    ZorAudio::PlaySound(_timerSound);
    const auto pop = [this, size = value <= 3 ? 1.6f : 1.0f](float phase) {
        _scaleController->Transform().SetLocalScale(Scale2(_animationCurve.Evaluate(phase) * size));
    };
    BehaviourExtension::StartTask(*this, Task::GenericTween(1, pop));
}

void CountdownTimer::Reset() {
    _countText->SetText("");
    // No count shown equals -1, so the same number can appear again after a reset.
    _currentValue = -1;
}

}  // namespace morvik
