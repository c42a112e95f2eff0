/*
 * Turns presses into scaling, repeated clicks, long clicks and tap positions. For the buttons that
 * react to holding, the pointer handlers only record the state of the press, and OnFrame decides
 * what is due. The timed ones measure against an unscaled clock, so slowing or pausing game time
 * does not stretch a hold.
 */
#include "ui/toolkit/widgets/buttons/press_buttons.h"

#include "client/runtime/engine_tools.h"
#include "client/runtime/time_provider.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/widgets/buttons/button_highlight.h"

namespace morvik {

COMPONENT_FIELDS(SimpleButton) = {
    FIELD(_button),
    FIELD(_animated),
    FIELD(_highlightAnimation),
    FIELD(_buttonPressedScale),
};
COMPONENT_FIELDS(SilentButton) = {FIELD(_button)};
COMPONENT_FIELDS(ContinuousClickButton) = {FIELD(_button)};
COMPONENT_FIELDS(LongClickButton) = {FIELD(Interactable)};
COMPONENT_FIELDS(NormalizedCoordinatesButton) = {FIELD(_rectTransform)};

namespace {
double PressClock() { return TimeProvider::Instance().UnscaledTimeSinceStartup(); }
}  // namespace

void SimpleButton::OnPointerDown(engine::PointerEvent&) {
    if (_button->IsInteractable()) ShowHeld(true);
}

void SimpleButton::ShowHeld(bool held) {
    // The state is recorded even when the highlight is off, because OnFrame scales by it. A
    // repeated call with the same state stops here.
    if (std::exchange(_held, held) == held || !_highlightAnimation || !_button) return;
    if (engine::Image* image = _button->Image()) SetBrightened(*image, held);
}

void SimpleButton::OnDisabled() {
    // Ends the hold here, so a button disabled while pressed does not stay lit.
    ShowHeld(false);
    CustomButton::OnDisabled();
}

void SimpleButton::OnFrame() {
    if (!_animated) return;
    constexpr float Step = 0.08f;  // a frame
    const float now = _button->Transform().LocalScale().x;
    // Moves towards the target by at most one step: with a pressed scale of 0.9 it goes from 1 to
    // 0.92 and then to 0.9.
    const float next = std::clamp(_held ? _buttonPressedScale : 1, now - Step, now + Step);
    if (next != now) _button->Transform().SetLocalScale({next, next, 1});
}

void ContinuousClickButton::OnPointerDown(engine::PointerEvent&) {
    _isPointerDown = true;
    _isLongPress = false;
    _pointerDownTime = PressClock();
}

void ContinuousClickButton::OnDisabled() {
    _isPointerDown = false;
    CustomButton::OnDisabled();
}

void ContinuousClickButton::OnFrame() {
    if (!_isPointerDown || !OnClick) return;
    constexpr double LongPressStartDuration = 0.4, MinDelayBetweenClicks = 0.1;
    const double now = PressClock(), held = now - _pointerDownTime;
    // The frame that passes the threshold only sets the flag; the first repeat comes on a later
    // frame.
    if (!_isLongPress) {
        _isLongPress = held > LongPressStartDuration;
        return;
    }
    // The wait shrinks evenly with the hold: 0.25 seconds after half a second, and 0.1 from one
    // second on, where the minimum stops it.
    const double delay = std::lerp(LongPressStartDuration, MinDelayBetweenClicks, std::min(held, 1.0));
    if (!IsInteractable() || now - _lastClickTime <= delay) return;
    _lastClickTime = now;
    Fire(OnClick);
}

void LongClickButton::OnPointerDown(engine::PointerEvent&) {
    _isPointerDown = true;
    // A block set by BlockLongPress lasts until this reset at the next press.
    _isLongPress = _isClickDiscarded = _isLongPressBlocked = false;
    _pointerDownTime = PressClock();
}

void LongClickButton::OnFrame() {
    if (!_isPointerDown || _isClickDiscarded || !OnLongClick) return;
    constexpr double LongPressDuration = 0.8, ClickDurationLimit = 1.0;
    const double held = PressClock() - _pointerDownTime;
    // Set before the return below, so a hold of more than a second drops the click even if the
    // long press was blocked or already reported.
    _isClickDiscarded = held > ClickDurationLimit;
    if (_isLongPress || _isLongPressBlocked || held <= LongPressDuration) return;
    // Marked even when not interactable, so a press is judged once and cannot fire late if the
    // button becomes interactable during the hold.
    _isLongPress = true;
    if (Interactable) Fire(OnLongClick);
}

void LongClickButton::OnPointerClick(engine::PointerEvent&) {
    _isPointerDown = _isLongPress = false;
    if (!std::exchange(_isClickDiscarded, false) && Interactable) Fire(OnClick);
}

void NormalizedCoordinatesButton::OnPointerClick(engine::PointerEvent& event) {
    // Each axis is divided by its own size: a tap 50 units right of the pivot in a rectangle 200
    // wide gives x = 0.25.
    const engine::Transform& place = _rectTransform->Transform();
    Fire(OnClick, place.ToLocal(event.Position).XY() / place.Size());
}

}  // namespace morvik
