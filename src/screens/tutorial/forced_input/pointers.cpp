/*
 * Animates the arrow and the hand that guide the player, working out position and opacity afresh
 * in each late frame from the unscaled clock. Starting either one stores its points and the start
 * time and then calls OnLateFrame at once, so that it does not appear for a frame in its old
 * place. MoveTo changes the points alone and leaves the clock running, so a moving target can be
 * followed without a restart.
 */
#include "screens/tutorial/forced_input/pointers.h"

#include <algorithm>
#include <cmath>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"

namespace morvik {

COMPONENT_FIELDS(TutorialArrow) = {FIELD(_animationSpeed), FIELD(_animationDistance), FIELD(_image), FIELD(_shadow)};
COMPONENT_FIELDS(TutorialHand) = {FIELD(_image)};

namespace {

struct ArrowPose {
    Vector2 Away;
    float Rotation;
    Vector2 Shadow;
};

// Away is the direction from the target in which the arrow swings, and the rotation turns the
// picture back towards the target. The shadow's offset makes up for that rotation, so that it
// falls downwards in each pose: turned by 270 degrees, {15, 0} becomes {0, -15}.
ArrowPose PoseAt(ArrowPosition position) {
    switch (position) {
        case ArrowPosition::Left: return {{-1, 0}, 0, {0, -15}};
        case ArrowPosition::Right: return {{1, 0}, 180, {0, 15}};
        case ArrowPosition::Up: return {{0, 1}, 270, {15, 0}};
        case ArrowPosition::Down: return {{0, -1}, 90, {-15, 0}};
        default: return {{0.5f, 0.5f}, 225, {10, 10}};  // at the upper right
    }
}

constexpr float ArrowFadeIn = 0.3f;

// The hand's round, in seconds.
constexpr float HandFade = 0.2f, HandRest = 0.1f, HandMove = 0.6f, HandPause = 1.2f;
constexpr float HandMoveStart = HandFade + HandRest;
constexpr float HandFadeOutStart = HandMoveStart + HandMove + HandRest;
// With these values the move runs from 0.3 to 0.9, the fade out from 1.0 to 1.2, and a round lasts
// 2.4 seconds.
constexpr float HandRound = HandFadeOutStart + HandFade + HandPause;

// Gives 0 before the start, 1 after the end and a straight line between them.
float PhaseOf(double time, float start, float duration) {
    return std::clamp(static_cast<float>(time - start) / duration, 0.0f, 1.0f);
}

}  // namespace

void TutorialArrow::SetArrowTarget(Vector2 point, ArrowPosition position) {
    Owner().SetActive(position != ArrowPosition::None);
    if (position == ArrowPosition::None) return;
    const ArrowPose pose = PoseAt(position);
    _targetPoint = point;
    _bounce = pose.Away * _animationDistance;
    _image->Transform().SetLocalRotation(pose.Rotation);
    _shadow->SetDistance(pose.Shadow);
    _shownAt = Clock::Current().UnscaledTime();
    OnLateFrame();
}

void TutorialArrow::OnLateFrame() {
    const double time = Clock::Current().UnscaledTime();
    // The sine is brought into the range 0 to 1, so the arrow never passes beyond its target. At a
    // speed of 6 one bounce takes about 1.05 seconds.
    const float away = static_cast<float>(std::sin(time * _animationSpeed) + 1) / 2;
    Transform().SetLocalPosition(_targetPoint + _bounce * away);
    _image->SetAlpha(PhaseOf(time - _shownAt, 0, ArrowFadeIn));
}

void TutorialHand::StartAnimation(Vector2 origin, Vector2 target, HandOrientation orientation) {
    Owner().SetActive(true);
    Transform().SetLocalScale({orientation == HandOrientation::Right ? -1.0f : 1.0f, 1, 1});
    MoveTo(origin, target);
    _startedAt = Clock::Current().UnscaledTime();
    OnLateFrame();
}

void TutorialHand::MoveTo(Vector2 origin, Vector2 target) {
    _origin = origin;
    _target = target;
}

void TutorialHand::OnLateFrame() {
    const double time = std::fmod(Clock::Current().UnscaledTime() - _startedAt, HandRound);
    Transform().SetLocalPosition(_origin + (_target - _origin) * PhaseOf(time, HandMoveStart, HandMove));
    // Fade in less fade out: 0.5 at 0.1 seconds, 1 from 0.2 to 1.0, 0.5 at 1.1 and 0 from 1.2 on.
    // The jump back to the origin at the end of a round is therefore unseen.
    _image->SetAlpha(PhaseOf(time, 0, HandFade) - PhaseOf(time, HandFadeOutStart, HandFade));
}

}  // namespace morvik
