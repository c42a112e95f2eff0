/*
 * Draws a slider whose changes leave a trail that shrinks away. SetValue() passes the old and new
 * values to AnimateChange(), which turns the difference into a share of the bar; RunTrail() makes
 * that share a width, and OnFrame() wears it down until EndTrail() clears it. Starting one trail
 * ends the other, so gain and loss don't run together.
 */
#include "ui/toolkit/widgets/bars/animated_slider.h"

#include "core/support/clock.h"
#include "engine/drawing/graphic.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

// Empty because the trail objects are looked up by child name in InitIfNeeded().
COMPONENT_FIELDS(AnimatedSlider) = {};

void AnimatedSlider::InitIfNeeded() {
    if (!_increaseTrail.Element) _increaseTrail.Element = Fill->Find("IncreaseTrail");
    if (!_decreaseTrail.Element) _decreaseTrail.Element = Fill->Find("DecreaseTrail");
}

void AnimatedSlider::OnEnabled() {
    Slider::OnEnabled();
    ResetTrails();
}

void AnimatedSlider::ResetTrails() {
    StopAllRoutines();
    InitIfNeeded();
    SetWidth(_increaseTrail, 0);
    SetWidth(_decreaseTrail, 0);
}

void AnimatedSlider::SetTint(Color color) {
    InitIfNeeded();
    Fill->Get<engine::Graphic>()->SetColor(color);
    for (const Trail* trail : {&_increaseTrail, &_decreaseTrail}) {
        trail->Element->Get<engine::Graphic>()->SetColor(color.WithAlpha(0.3f));
    }
}

void AnimatedSlider::SetValue(float value) {
    // Must be read before the base class stores the new value, or the difference would be lost.
    const float oldValue = Value();
    Slider::SetValue(value);
    AnimateChange(oldValue, value);
}

void AnimatedSlider::AnimateChange(float oldValue, float newValue) {
    if (UiMath::Approximately(oldValue, newValue) || !Owner().ActiveInTree() || Maximum() <= 0) return;
    // With a maximum of 200, going from 50 to 100 gives a share of 0.25.
    RunTrail(oldValue < newValue, std::abs(std::clamp(newValue, 0.0f, Maximum()) - oldValue) / Maximum());
}

void AnimatedSlider::RunTrail(bool increase, float share) {
    InitIfNeeded();
    Trail& trail = increase ? _increaseTrail : _decreaseTrail;
    Trail& other = increase ? _decreaseTrail : _increaseTrail;
    if (other.Active) EndTrail(other);
    // Adds what is left of a running trail, so quick successive gains pile up.
    trail.StartWidth = trail.Width + Transform().Size().x * share;
    trail.Active = true;
    SetWidth(trail, trail.StartWidth);
}

void AnimatedSlider::OnFrame() {
    for (Trail* trail : {&_decreaseTrail, &_increaseTrail}) {
        if (!trail->Active) continue;
        // The step is taken from the starting width, so the trail shrinks evenly, in about 0.83
        // seconds.
        const float width = trail->Width - trail->StartWidth * Clock::Current().DeltaTime() * AnimationSpeed;
        if (width > 0) {
            SetWidth(*trail, width);
        } else {
            EndTrail(*trail);
        }
    }
}

void AnimatedSlider::SetWidth(Trail& trail, float width) {
    trail.Width = width;
    trail.Element->Transform().SetSize(engine::Axis::Horizontal, width);
}

void AnimatedSlider::EndTrail(Trail& trail) {
    SetWidth(trail, 0);
    trail.Active = false;
    // The callback is cleared before it runs, so it can set a new one.
    if (const auto finished = std::exchange(OnAnimationFinish, nullptr)) finished();
}

}  // namespace morvik
