/*
 * Runs one squad member: it counts down a shooting timer each frame, picks the nearest living
 * enemy ahead and fires a bullet event at it, while the badge over its head shows its power and
 * animates gains and losses. Power is both health and rate of fire; after Init it changes only
 * through SetPower or Die, which keep the badge in step. The events for the start, the boss and
 * the end switch the running animation and two flags, which decide whether the unit may shoot and
 * how far it may turn. Init has to hand over the enemy list before the first shot.
 */
#include "screens/minigames/shooter/player_unit.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/support/clock.h"
#include "engine/device/engine_log.h"
#include "engine/layout/canvas.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/solid/solid.h"
#include "screens/minigames/shooter/audio_manager.h"
#include "screens/minigames/shooter/bullets.h"
#include "screens/minigames/shooter/helper.h"
#include "screens/minigames/shooter/player_controller.h"
#include "screens/minigames/shooter/world_label.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(StrengthBadge) = {FIELD(_badge),      FIELD(_change),        FIELD(_powerText),
                                   FIELD(_changeText), FIELD(_increaseColor), FIELD(_decreaseColor)};
COMPONENT_FIELDS(PlayerUnit) = {FIELD(_shootingDistance), FIELD(_maxShootingAngle), FIELD(_badge),  FIELD(_body),
                                FIELD(_deathParticles),   FIELD(_uniform),          FIELD(_hitBox), FIELD(_animator)};

// ---- the badge ----

void StrengthBadge::ShowPower(int32_t power) { _powerText->SetText(std::to_string(power)); }

void StrengthBadge::ShowChange(int32_t change, bool dead) {
    // Two routines at once would both set the scale and the alpha, so the old one has to go first.
    StopRoutine(_animation);
    if (change == 0) return;
    // A negative number brings its own sign, so only a gain needs one: 3 gives "+3", -3 gives
    // "-3".
    _changeText->SetText((change > 0 ? "+" : "") + std::to_string(change));
    _changeText->SetColor(change > 0 ? _increaseColor : _decreaseColor);
    _animation = StartRoutine(AnimateChange(change > 0 ? 2 : 0.5f, dead ? 0 : 1));
}

// Four steps of equal length. The badge swells or shrinks in the first and comes back in the second; the change rises
// through the last three, fading in and out.
Routine StrengthBadge::AnimateChange(float peakScale, float endScale) {
    // 0.8 seconds in all. The rise is 40 canvas units a step, which WorldLabel's scale turns into
    // 0.4 world units.
    constexpr float Steps = 4, StepDuration = 0.2f, RisePerStep = 0.4f * WorldLabel::UnitsPerWorldUnit;
    return Helper::Tween(Steps * StepDuration, [=, this](float phase) {
        const float step = phase * Steps;
        // With a gain, step 0.5 and step 1.5 both give a scale of 1.5; from step 2 on it stays at
        // endScale, which is 0 for a dead unit.
        _badge->Transform().SetLocalScale(step < 1 ? Lerp(1.0f, peakScale, step)
                                                   : Lerp(peakScale, endScale, std::min(step - 1, 1.0f)));
        _change->Transform().SetAnchoredPosition({0, RisePerStep * std::max(step, 1.0f)});
        // 0 until step 1, full from 2 to 3, 0.5 at 3.5 and 0 again at 4.
        _change->SetAlpha(std::clamp(std::min(step - 1, Steps - step), 0.0f, 1.0f));
    });
}

void StrengthBadge::FadeOut() {
    StopRoutine(_animation);
    _changeText->SetText("");
    StartRoutine(Helper::FadeTo(_badge, 0, 0.2f));
}

// ---- strength ----

PlayerUnit* PlayerUnit::Of(engine::Collider& hitBox) {
    if (hitBox.Owner().Tag() != "Player") return nullptr;
    return hitBox.Get<PlayerUnit>();
}

void PlayerUnit::OnEnabled() {
    Listen(Start, [this] { _animator->SetFlag("run", true); });
    Listen(BossReached, [this] {
        // Taken before the unit walks to its place at the boss; PositionBeforeBoss() answers it
        // later.
        _positionBeforeBoss = Transform().Position();
        _takingPosition = true;
    });
    Listen(FormationTaken, [this] {
        _animator->SetFlag("run", false);
        _takingPosition = false;
        _atBoss = true;
    });
    Listen(GameEnd, [this] { _badge->FadeOut(); });
}

void PlayerUnit::Init(Enemies enemies, bool initial, int32_t power) {
    if (!initial) _animator->SetFlag("run", true);
    _power = power;
    if (power > 0) _badge->ShowPower(power);
    _enemyUnits = std::move(enemies);
}

void PlayerUnit::Wear(Color uniform) { _uniform->Tint = uniform; }

void PlayerUnit::SetPower(int32_t power) {
    // The difference has to be taken before _power is overwritten: from 5 to 8 the badge shows
    // "+3".
    _badge->ShowChange(power - _power, false);
    _power = power;
    _badge->ShowPower(power);
}

int32_t PlayerUnit::GrowTowards(int32_t power, int32_t atMost) {
    // At power 4, towards 10 and with 3 at most, it gains 3. A unit already at or above the goal
    // gains 0 and is never lowered.
    const int32_t gain = std::min(power - _power, atMost);
    if (gain <= 0) return 0;
    SetPower(_power + gain);
    return gain;
}

void PlayerUnit::Damage(int32_t damage) {
    // A dead unit takes no more hits, so a late bullet can't fire PlayerUnitDied a second time.
    if (_power < 1) return;
    damage < _power ? SetPower(_power - damage) : Die();
}

void PlayerUnit::Die() {
    // Has to come before _power is cleared, as the loss shown is all that was left.
    _badge->ShowChange(-_power, true);
    _power = 0;
    _deathParticles->SetActive(true);
    _body->SetActive(false);
    _hitBox->SetEnabled(false);
    // Listeners find Power() at 0 and the hit box off. The unit is only disabled here, not
    // destroyed.
    PlayerController::PlayerUnitDied.Fire(this);
    SetEnabled(false);
}

// ---- shooting ----

void PlayerUnit::OnFrame() {
    // The timer also runs down while there is nothing to shoot at, so the first shot at a new
    // target comes at once.
    _shootingTimer -= Clock::Current().DeltaTime();
    if (_shootingTimer > 0 || _takingPosition || _power < 1) return;
    if (!_enemyUnits) return engine::EngineLog::Write(LogKind::Warning, "Mini Game: enemyUnits is null!");
    if (const EnemyUnit* target = FindTarget()) ShootAt(*target);
}

// Behind the barrier it may turn to any side.
const EnemyUnit* PlayerUnit::FindTarget() const {
    const Vector3 own = Transform().Position();
    const float cone = _maxShootingAngle * std::numbers::pi_v<float> / 180;
    const EnemyUnit* target = nullptr;
    // Starting from the full range lets one comparison check both the range and whether an enemy
    // is nearer than the last one found.
    auto nearest = static_cast<float>(_shootingDistance);
    for (const auto& enemy : *_enemyUnits) {
        if (!enemy || enemy->Health() < 1) continue;
        const Vector3 way = enemy->Transform().Position() - own;
        // Distance counts along the track only, not sideways. Of two enemies equally far ahead,
        // the first in the list stays the target.
        if (way.z <= 0 || way.z >= nearest) continue;
        // An enemy 10 ahead and 2 to the side stands at about 11 degrees and passes a cone of 15;
        // at 3 to the side it is about 17 and is skipped.
        if (!_atBoss && std::abs(std::atan2(way.x, way.z)) > cone) continue;
        target = enemy.Get();
        nearest = way.z;
    }
    return target;
}

void PlayerUnit::ShootAt(const EnemyUnit& target) {
    const Vector3 muzzle = Transform().Position() + Vector3{0, 1, 0.5f};
    const Vector3 chest = target.Transform().Position() + Vector3{0, target.Transform().LocalScale().y, 0};
    BulletManager::Shoot.Fire(muzzle, chest, 1);
    // Power 5 waits 0.1 seconds. OnFrame turns back any power below 1, so this never divides by 0.
    _shootingTimer = 0.5f / _power;
    if (_atBoss) _animator->SetTrigger("shoot");
    AudioManager::StartShooting.Fire();
}

}  // namespace morvik::MathShooter
