/*
 * Runs the enemies from their first step to their removal, with their health bars and the
 * obstacles that a boss breaks. Init gives an enemy its target and health; after that OnFrame
 * moves it, contacts hurt the squad, and Damage counts its health down. At zero Die tells the
 * other parts by events and leaves the rest to a delayed routine.
 */
#include "screens/minigames/shooter/enemy_unit.h"

#include <algorithm>
#include <utility>

#include "core/support/clock.h"
#include "engine/drawing/graphic.h"
#include "engine/layout/canvas.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "screens/minigames/shooter/audio_manager.h"
#include "screens/minigames/shooter/game_manager.h"
#include "screens/minigames/shooter/helper.h"
#include "screens/minigames/shooter/player_controller.h"
#include "screens/minigames/shooter/player_unit.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(HealthBarController) = {FIELD(_healthBarMaxScale), FIELD(_bar), OPTIONAL_FIELD(_text)};
COMPONENT_FIELDS(EnemyUnit) = {
    FIELD(Speed), FIELD(_health),         FIELD(_damage), FIELD(_isBoss),  OPTIONAL_FIELD(_healthBar),
    FIELD(_body), FIELD(_deathParticles), FIELD(_hitBox), FIELD(_animator)};
COMPONENT_FIELDS(Exploder) = {FIELD(_deathParticles), FIELD(_renderers)};
COMPONENT_FIELDS(EnemyCircle) = {};

void HealthBarController::SetValue(int32_t current, int32_t max) {
    // Kept between 0 and 1, so a hit beyond the last point gives no negative scale: 3 of 12 gives
    // 0.25, -2 of 12 gives 0. A maximum of 0 counts as empty instead of dividing by it.
    const float share = max > 0 ? std::clamp(static_cast<float>(current) / max, 0.0f, 1.0f) : 0;
    _bar->Transform().SetLocalScale({_healthBarMaxScale * share, 1, 1});
    if (_text) _text->SetText(std::to_string(current) + "/" + std::to_string(max));
    if (current <= 0 && IsActive()) StartRoutine(Helper::FadeTo(*Get<engine::CanvasGroup>(), 0, 0.2f));
}

// The animation keeps pace with the movement: the default speed of 4 plays it at 0.8.
void EnemyUnit::OnCreated() { _animator->Speed = Speed * 0.2f; }

void EnemyUnit::Init(PlayerController& playerController, float agroDistance, std::optional<int32_t> health) {
    _playerController = playerController;
    _agroDistance = agroDistance;
    // A given health replaces the maximum as well, so the bar starts full; without one the value
    // from the template stays.
    _currentHealth = _health = health.value_or(_health);
    if (_healthBar) _healthBar->SetValue(_currentHealth, _health);
}

void EnemyUnit::OnFrame() {
    // Before Init there is no controller, so the enemy stands still.
    if (!_playerController || !_playerController->Touched() || _currentHealth < 1) return;
    const Vector3 position = Transform().Position();
    // Positive while the enemy is in front of the squad, negative once the squad has passed it.
    const float ahead = position.z - _playerController->Transform().Position().z;
    if (!_running && ahead <= _agroDistance) {
        _running = true;
        _animator->SetFlag("run", true);
    }
    // The flag stays set, but an enemy left behind by more than the distance no longer moves: with
    // 12, it halts at -13.
    if (!_running || -ahead > _agroDistance) return;
    const Vector3 facing = Normalized(Transform().VectorToWorld({0, 0, 1}));
    Transform().SetLocalPosition(Transform().LocalPosition() + facing * (Speed * Clock::Current().DeltaTime()));
}

void EnemyUnit::OnContactEnter(engine::Collider& other) {
    if (PlayerUnit* unit = PlayerUnit::Of(other)) return unit->Damage(_damage);
    if (Exploder* obstacle = other.Get<Exploder>(); obstacle && _isBoss) obstacle->Explode();
}

void EnemyUnit::Damage(int32_t damage) {
    // Several bullets can hit in a row; those after the deadly one must not make it die twice.
    if (_currentHealth < 1) return;
    _currentHealth -= damage;
    if (_healthBar) {
        // Activated before the value is set, since the bar fades out at zero only if it is active.
        _healthBar->Owner().SetActive(true);
        _healthBar->SetValue(_currentHealth, _health);
    }
    if (_currentHealth < 1) Die();
}

void EnemyUnit::Die() {
    AudioManager::EnemyDeath.Fire(_isBoss);
    _deathParticles->SetActive(true);
    // Hides the body but not the enemy's own object, which still has to run Remove.
    _body->SetActive(false);
    if (!_isBoss) _hitBox->SetEnabled(false);
    PlayerController::EnemyUnitDied.Fire(this);
    StartRoutine(Remove());
}

Routine EnemyUnit::Remove() {
    // A second for the death effect, then a boss reports the victory, and a second later the
    // object goes. The game manager ignores that report if the squad has lost in the meantime.
    co_yield WaitForScaledSeconds{1};
    if (_isBoss) GameManager::EndGame.Fire(true);
    co_yield WaitForScaledSeconds{1};
    Owner().Destroy();
}

void Exploder::Explode() {
    // The exchange returns the old value, so a second contact does nothing.
    if (std::exchange(_exploded, true)) return;
    _deathParticles->SetActive(true);
    for (const auto& renderer : _renderers) renderer->SetEnabled(false);
}

void EnemyCircle::Hide() {
    if (!std::exchange(_hiding, true)) StartRoutine(Helper::FadeTo(*Get<engine::Graphic>(), 0, 0.5f));
}

}  // namespace morvik::MathShooter
