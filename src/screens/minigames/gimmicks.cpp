/*
 * Moves two kinds of scenery in their OnFrame. A flying object alternates between hiding and
 * flying, and one _startTime serves both: it marks the start of the hiding, then that of the
 * flight. A target stands still until a tap leads to Die; OnFrame then lowers and fades it, and it
 * stays gone until Reset.
 */
#include "screens/minigames/gimmicks.h"

#include <algorithm>
#include <cmath>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "screens/base/view/surroundings.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/layout/sizers.h"

namespace morvik {

COMPONENT_FIELDS(FlyingObject) = {FIELD(_flyingSpeed),  FIELD(_hidingDelayMin), FIELD(_hidingDelayMax),
                                  FIELD(_usesParallax), FIELD(_nodeStart),      FIELD(_nodeEnd)};
COMPONENT_FIELDS(DuckHunt) = {FIELD(_fallingSpeed), FIELD(_fallingHeight), FIELD(_deadDuck), FIELD(_isDragonDuck)};

// ---- flying ----

void FlyingObject::HideForAWhile() {
    // A longest delay of zero or less means no hiding: the next flight starts at once.
    if (_hidingDelayMax <= 0) return;
    _hidingDelay = UiMath::RandomRange(_hidingDelayMin, _hidingDelayMax);
    SetHiding(true);
}

void FlyingObject::SetHiding(bool hiding) {
    _isHiding = hiding;
    Get<engine::CanvasGroup>()->SetAlpha(hiding ? 0 : 1);
    Get<engine::CanvasGroup>()->BlocksPointers = !hiding;
    if (_usesParallax) Owner().Parent()->Get<BaseParallax>()->SetEnabled(!hiding);
}

void FlyingObject::OnFrame() {
    if (_isHiding) {
        if (Clock::Current().Time() - _startTime < _hidingDelay) return;
        SetHiding(false);
        _startTime = Clock::Current().Time();
    }
    Move();
}

void FlyingObject::Move() {
    const float pathLength = Distance(_nodeStart, _nodeEnd);
    const float flown = static_cast<float>(Clock::Current().Time() - _startTime) * _flyingSpeed;
    // With nodes 200 apart and a speed of 100, half a second gives 50 flown, a quarter of the way;
    // at two seconds it returns to the start. Nodes in one place never reach the division.
    if (pathLength > 0 && flown < pathLength) {
        return Transform().SetAnchoredPosition(Lerp(_nodeStart, _nodeEnd, std::max(flown / pathLength, 0.0f)));
    }
    _startTime = Clock::Current().Time();
    Transform().SetAnchoredPosition(_nodeStart);
    HideForAWhile();
}

// ---- the target ----

void DuckHunt::OnCreated() { _startPosition = Transform().AnchoredPosition(); }

void DuckHunt::OnPointerClick(engine::PointerEvent&) {
    if (_isFalling) return;
    ZorAudio::PlaySound(ShotSound);
    if (_isDragonDuck && _dragonDuckHitpoints > 1) {
        _dragonDuckHitpoints--;
    } else {
        Die();
    }
}

void DuckHunt::Die() {
    _startFallingTime = Clock::Current().Time();
    SetAlive(false);
    Get<engine::Image>()->SetSprite(_deadDuck);
}

void DuckHunt::SetAlive(bool alive) {
    _isFalling = !alive;
    Get<engine::Image>()->SetPointerTarget(alive);
    Owner().GetInDescendants<HitArea>()->SetPointerTarget(alive);
    Vector3 scale = Transform().LocalScale();
    // Only the sign changes, so the picture is turned upside down at its own size, and repeated
    // calls do not turn it back.
    scale.y = std::copysign(scale.y, alive ? 1.0f : -1.0f);
    Transform().SetLocalScale(scale);
}

void DuckHunt::OnFrame() {
    if (!_isFalling) return;
    _gravityFactor += 0.025f - 0.005f * _gravityFactor;  // climbs towards 5
    const float fallen =
        static_cast<float>(Clock::Current().Time() - _startFallingTime) * _fallingSpeed * _gravityFactor;
    // A height of zero gives phase 1 at once, without a division.
    const float phase = fallen < _fallingHeight ? fallen / _fallingHeight : 1;
    engine::Image& image = *Get<engine::Image>();
    // Opaque for the first half of the fall, then fading: phase 0.75 gives an alpha of 0.5.
    image.SetAlpha(std::min(2 - 2 * phase, 1.0f));
    Transform().SetAnchoredPosition(_startPosition - Vector2{0, _fallingHeight * phase});
    if (phase < 1) return;
    // From here on it is no longer _isFalling that blocks taps but the pointer targets that
    // SetAlive has switched off.
    _isFalling = false;
    image.SetEnabled(false);
}

void DuckHunt::Reset() {
    _dragonDuckHitpoints = DragonDuckMaxHp;
    _gravityFactor = 0;
    Get<engine::Image>()->SetAlpha(1);
    Get<engine::Image>()->SetEnabled(true);
    SetAlive(true);
    Transform().SetAnchoredPosition(_startPosition);
}

}  // namespace morvik
