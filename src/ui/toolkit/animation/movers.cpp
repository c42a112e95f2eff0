/*
 * Moves, scales and turns interface objects over time. UIElementTweener runs a task between two
 * states fixed at creation, Rotate and RotatingIndicator turn a little each frame, and
 * RowIndicator recolours its images when told. SourceTargetPositionController puts its object on
 * the line between two ends: Init() must come first, as it chooses the ends and fallbacks that
 * UpdatePosition() then reads together with Phase.
 */
#include "ui/toolkit/animation/movers.h"

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/animation_element.h"
#include "ui/toolkit/animation/scale2.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(UIElementTweener) = {
    FIELD(_elementToBeAnimated), FIELD(_playOnEnable), FIELD(_animationLengthInSeconds), FIELD(_timeBetweenAnimations),
    FIELD(_animationCount),      FIELD(_pingPong),     FIELD(_positionOffset),           FIELD(_scaleOffset),
};
COMPONENT_FIELDS(Rotate) = {FIELD(_speed)};
COMPONENT_FIELDS(RotatingIndicator) = {FIELD(_rotatingContainer), OPTIONAL_FIELD(_rotatingContainerShadow),
                                       FIELD(_rotationSpeed)};
COMPONENT_FIELDS(RowIndicator) = {FIELD(_indicatorImages)};
COMPONENT_FIELDS(SourceTargetPositionController) = {
    FIELD(Phase),
    FIELD(MatchDirection),
    FIELD(FlipDirection),
    OPTIONAL_FIELD(_sourceOverride),
    FIELD(_sourceChildOverride),
    FIELD(_sourceFallbackDisplacement),
    OPTIONAL_FIELD(_targetOverride),
    OPTIONAL_FIELD(_targetTeamOverride),
    FIELD(_targetChildOverride),
    FIELD(_targetFallbackDisplacement),
    FIELD(_canReverseTarget),
};

namespace {

void Turn(engine::Transform& transform, float degrees) {
    Vector3 rotation = transform.LocalRotation();
    // Keeps the angle from growing without end, which would cost precision: 350 and 20 more give
    // 10.
    rotation.z = std::fmod(rotation.z + degrees, 360.0f);
    transform.SetLocalRotation(rotation);
}

// Puts the named part of a view on the battlefield in the end's place. True when the view lacks it.
bool TakePart(engine::Handle<engine::Object>& end, const std::string& name, ITargetColorController* view) {
    if (name.empty() || !view || !view->IsOnBattlefield()) return false;
    engine::Object* part = view->GetDescendant(name);
    // A missing part leaves the end as it was chosen, and the answer tells the caller to add the
    // fallback displacement.
    if (part) end = part;
    return !part;
}

}  // namespace

// Takes the turns of all parents off the wanted angle: for 90 under parents turned by 30 and 20
// the local angle becomes 40. Only the turn about z is counted.
void SetWorldRotation(engine::Transform& transform, float degrees) {
    for (engine::Object* above = transform.Owner().Parent(); above; above = above->Parent()) {
        degrees -= above->Transform().LocalRotation().z;
    }
    transform.SetLocalRotation(degrees);
}

// The state at creation is what phase 0 means from then on. _positionOffset is added to it, while
// _scaleOffset gives the target scale itself.
void UIElementTweener::OnCreated() {
    const engine::Transform& element = _elementToBeAnimated->Transform();
    _originalPosition = element.LocalPosition();
    _originalScale = element.LocalScale();
    _targetTweenPosition = _originalPosition + _positionOffset;
    _targetTweenScale = Scale2(_scaleOffset);
}

void UIElementTweener::OnEnabled() {
    if (_playOnEnable) RunTween(0);
}

void UIElementTweener::RunTween(float startDelay) { BehaviourExtension::StartTask(*this, Tween(startDelay)); }

Routine UIElementTweener::Tween(float startDelay) {
    co_yield WaitForUnscaledSeconds(startDelay);
    for (int32_t round = 1; round != _animationCount && Enabled(); round++) {
        co_yield Task::SoftTween(_animationLengthInSeconds, [this](float phase) { SetPhase(phase); });
        // Without the way back the element waits out the pause at its target and jumps to the
        // start with the next round.
        if (_pingPong) {
            co_yield Task::SoftTween(_animationLengthInSeconds, [this](float phase) { SetPhase(1 - phase); });
        }
        co_yield Task::WaitForSeconds(_timeBetweenAnimations);
    }
    SetPhase(0);
}

// Both ends are stored values, so no error adds up over the rounds, but whatever else moves the
// element meanwhile is overwritten.
void UIElementTweener::SetPhase(float phase) {
    engine::Transform& element = _elementToBeAnimated->Transform();
    element.SetLocalPosition(Lerp(_originalPosition, _targetTweenPosition, phase));
    element.SetLocalScale(Lerp(_originalScale, _targetTweenScale, phase));
}

void Rotate::OnFrame() { Turn(Transform(), _speed * Clock::Current().DeltaTime()); }

void RotatingIndicator::OnFrame() {
    // Unscaled, unlike in Rotate, so the indicator goes on turning while game time stands still.
    const float degrees = _rotationSpeed * Clock::Current().UnscaledDeltaTime();
    Turn(_rotatingContainer->Transform(), degrees);
    if (_rotatingContainerShadow) Turn(_rotatingContainerShadow->Transform(), degrees);
}

// A row outside the images, such as -1, greys them all.
void RowIndicator::Highlight(int32_t row) {
    for (int32_t i = 0; i < std::ssize(_indicatorImages); i++) {
        _indicatorImages[i]->SetColor(i == row ? Color::White : Color{0.5f, 0.5f, 0.5f, 1});
    }
}

void SourceTargetPositionController::Init(engine::Object* source, engine::Object* target,
                                          ITargetColorController* sourceController,
                                          ITargetColorController* targetController, bool reverseTarget) {
    _source = _sourceOverride ? _sourceOverride.Get() : source;
    _target = ChooseTarget(target, sourceController && sourceController->IsOnBattlefield(), reverseTarget);
    _useSourceFallback = TakePart(_source, _sourceChildOverride, sourceController);
    _useTargetFallback = TakePart(_target, _targetChildOverride, targetController);
    // Taken once, from the target handed in and not from an override; later changes of its scale
    // do not reach the displacement.
    if (_useTargetFallback && target) _cachedTargetScale = target->Transform().WorldScale();
    UpdatePosition();
}

// With both overrides set, a source on the battlefield picks the team's and any other source the
// plain one, and reversing swaps the two. Without _targetOverride the choice starts from the
// target handed in.
engine::Handle<engine::Object> SourceTargetPositionController::ChooseTarget(engine::Object* target,
                                                                            bool sourceOnBattlefield,
                                                                            bool reverse) const {
    engine::Handle<engine::Object> chosen = target;
    if (_targetOverride) chosen = _targetTeamOverride && sourceOnBattlefield ? _targetTeamOverride : _targetOverride;
    if (!reverse || !_canReverseTarget) return chosen;
    if (chosen == _targetOverride && _targetTeamOverride) return _targetTeamOverride;
    if (chosen == _targetTeamOverride && _targetOverride) return _targetOverride;
    return chosen;
}

void SourceTargetPositionController::UpdatePosition() {
    // A missing end is replaced by this object's own position.
    Vector3 from = (_source ? _source->Transform() : Transform()).Position();
    Vector3 to = (_target ? _target->Transform() : Transform()).Position();
    if (_useSourceFallback) from += _sourceFallbackDisplacement;
    if (_useTargetFallback) to += Vector3((_targetFallbackDisplacement * _cachedTargetScale).XY());
    Transform().SetPosition(Lerp(from, to, Phase));

    // Measured after the displacements, so that the object is aligned with the line it really
    // travels.
    const float angle = UiMath::AngleFromUp(to.x - from.x, to.y - from.y);
    if (MatchDirection) SetWorldRotation(Transform(), -(FlipDirection ? std::abs(angle) : angle));
    // Replaces the scale outright: -1 across for a negative angle, otherwise 1.
    if (FlipDirection) Transform().SetLocalScale(Scale2(angle < 0 ? -1 : 1, 1));
}

}  // namespace morvik
