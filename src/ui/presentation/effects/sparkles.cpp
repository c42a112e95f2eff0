/*
 * Makes images flash at random moments by changing their alpha. Both components go through one
 * timing helper, which reads a stored start time, sets the alpha and, once a flash has ended,
 * writes the next start time back. The mover keeps one record per image, matched by index, so its
 * image list must keep its size and order after creation.
 */
#include "ui/presentation/effects/sparkles.h"

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

namespace {

double NextTwinkle(float earliest = 1) { return Clock::Current().UnscaledTime() + UiMath::RandomRange(earliest, 3); }

// Rises and falls within a second, and then draws its next time. True while it shines.
bool Twinkle(engine::Image& image, double& startTime) {
    const float age = static_cast<float>(Clock::Current().UnscaledTime() - startTime);
    if (age >= 1) startTime = NextTwinkle();
    const bool shines = age >= 0 && age < 1;
    // A triangle over the flash: age 0.25 gives alpha 0.5, age 0.5 gives 1, age 0.75 gives 0.5
    // again.
    image.SetAlpha(shines ? 1 - std::abs(2 * age - 1) : 0);
    return shines;
}

}  // namespace

COMPONENT_FIELDS(Sparkle) = {};

void Sparkle::OnEnabled() {
    // An earliest wait of 0 lets the first flash come at once; later ones wait at least a second.
    _nextShowTime = NextTwinkle(0);
    Get<engine::Image>()->SetAlpha(0);
}

void Sparkle::OnFrame() {
    if (Twinkle(*Get<engine::Image>(), _nextShowTime))
        Transform().SetLocalRotation(static_cast<float>(-2 * (Clock::Current().FrameNumber() % 180)));
}

COMPONENT_FIELDS(SparkleMover) = {FIELD(_animatedElements), FIELD(_enableRotation), FIELD(_rotateSpeed),
                                  FIELD(_enableMovement),   FIELD(_minMoveSpeed),   FIELD(_maxMoveSpeed),
                                  FIELD(_moveDirection)};

void SparkleMover::OnCreated() {
    for (const auto& image : _animatedElements) {
        _states.push_back(
            {image->Transform().LocalPosition(), NextTwinkle(), UiMath::RandomRange(_minMoveSpeed, _maxMoveSpeed)});
    }
}

void SparkleMover::OnEnabled() {
    for (const auto& image : _animatedElements) image->SetAlpha(0);
}

void SparkleMover::OnFrame() {
    for (size_t i = 0; i < _states.size(); i++) {
        engine::Transform& place = _animatedElements[i]->Transform();
        const bool shines = Twinkle(*_animatedElements[i], _states[i].StartTime);
        if (_enableRotation && shines)
            place.SetLocalRotation(place.LocalRotation().z - _rotateSpeed * Clock::Current().DeltaTime());
        // Back to the start while dark, so the jump is not seen and the drift does not add up over
        // many flashes.
        if (_enableMovement)
            place.SetLocalPosition(shines ? place.LocalPosition() + _moveDirection * _states[i].MoveSpeed
                                          : _states[i].StartPosition);
    }
}

}  // namespace morvik
