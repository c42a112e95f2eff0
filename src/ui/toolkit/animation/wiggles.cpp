/*
 * Turns Perlin noise into small restless changes of position, scale, rotation or opacity. Start
 * picks a random place in the noise and applies it at once. From then on each frame applies the
 * current values and moves on by unscaled time times Speed, while the subclass's Refresh maps the
 * noise to its own property.
 */
#include "ui/toolkit/animation/wiggles.h"

#include "core/support/clock.h"
#include "core/support/geometry/noise.h"
#include "engine/drawing/graphic.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/scale2.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(AnimationElement) = {FIELD(StartTime)};
COMPONENT_FIELDS(Wiggle) = {FIELD(Speed)};
COMPONENT_FIELDS(PositionWiggle) = {FIELD(Amplitude), FIELD(Axis)};
COMPONENT_FIELDS(ScaleWiggle) = {FIELD(_xRange), FIELD(_yRange), FIELD(_onlyExtremeValues)};
COMPONENT_FIELDS(RotationWiggle) = {FIELD(BaseAngle), FIELD(Deviation)};
COMPONENT_FIELDS(OpacityWiggle) = {FIELD(BaseValue), FIELD(Deviation)};

void Wiggle::Start() {
    _time = UiMath::RandomRange(0, 100);
    RefreshNow();
}

void Wiggle::OnFrame() {
    // Before Start there is no time to read, and RefreshNow would dereference an empty optional.
    if (!_time || UiMath::Approximately(Speed, 0)) return;
    RefreshNow();
    *_time += Clock::Current().UnscaledDeltaTime() * Speed;
}

void Wiggle::RefreshNow() { Refresh({PerlinNoise(*_time, 0), PerlinNoise(0, *_time)}); }

void PositionWiggle::Refresh(Vector2 noise) {
    Vector2 position = Transform().LocalPosition().XY();
    // Amplitude is the full width around 0: 10 gives about -5 to 5. An axis that is left out keeps
    // its present value.
    if (Axis != ActingAxis::Y) position.x = (noise.x - 0.5f) * Amplitude;
    if (Axis != ActingAxis::X) position.y = (noise.y - 0.5f) * Amplitude;
    Transform().SetLocalPosition(position);
}

void ScaleWiggle::Refresh(Vector2 noise) {
    const auto within = [this](Vector2 range, float phase) {
        // Snaps to one end of the range: with (1, 1.2) a noise of 0.4 gives 1 and 0.6 gives 1.2.
        if (_onlyExtremeValues) phase = phase < 0.5f ? 0 : 1;
        return Lerp(range.x, range.y, UiMath::Clamp01(phase));
    };
    Transform().SetLocalScale(Scale2(within(_xRange, noise.x), within(_yRange, noise.y)));
}

void RotationWiggle::Refresh(Vector2 noise) { Transform().SetLocalRotation(BaseAngle + (noise.x - 0.5f) * Deviation); }

void OpacityWiggle::Refresh(Vector2 noise) {
    // Clamped because the base plus the deviation can leave the valid range for alpha: 0.9 + 0.4 *
    // 0.5 would be 1.1.
    Get<engine::Graphic>()->SetAlpha(UiMath::Clamp01(BaseValue + (noise.x - 0.5f) * Deviation));
}

}  // namespace morvik
