#pragma once

#include <cstdint>

#include "core/support/routine.h"
#include "screens/minigames/shooter/enemy_unit.h"
#include "screens/minigames/shooter/listener.h"

namespace morvik::engine {
class SolidModel;
}

namespace morvik::MathShooter {

// A unit's strength over its head, and what it has just gained or lost. It goes on moving when the unit is dead.
class StrengthBadge : public engine::Component {
public:
    void ShowPower(int32_t power);
    void ShowChange(int32_t change, bool dead);
    void FadeOut();

private:
    Routine AnimateChange(float peakScale, float endScale);

    engine::Handle<engine::CanvasGroup> _badge, _change;
    engine::Handle<StyledText> _powerText, _changeText;
    TextColor _increaseColor{}, _decreaseColor{};
    engine::RoutineHandle _animation;

    COMPONENT(StrengthBadge, engine::Component)
};

// One of the squad. It shoots by itself at the nearest enemy ahead, twice a second for each point of its power.
class PlayerUnit : public Listener {
public:
    static inline Event<> Start, BossReached, FormationTaken, GameEnd;

    static PlayerUnit* Of(engine::Collider& hitBox);  // none unless it is tagged "Player"

    void Init(Enemies enemies, bool initial, int32_t power);  // all but the initial one run at once
    void Wear(Color uniform);

    int32_t Power() const { return _power; }  // below 1 it is dead
    void SetPower(int32_t power);
    int32_t GrowTowards(int32_t power, int32_t atMost);  // answers what it has gained
    void Damage(int32_t damage);
    Vector3 PositionBeforeBoss() const { return _positionBeforeBoss; }

    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    void Die();
    const EnemyUnit* FindTarget() const;
    void ShootAt(const EnemyUnit& target);

    int32_t _shootingDistance = 15;
    int32_t _maxShootingAngle = 15;  // degrees to either side
    engine::Handle<StrengthBadge> _badge;
    engine::Handle<engine::Object> _body, _deathParticles;
    engine::Handle<engine::SolidModel> _uniform;
    engine::Handle<engine::Collider> _hitBox;
    engine::Handle<engine::AnimationController> _animator;

    int32_t _power = 0;
    float _shootingTimer = 0;
    Vector3 _positionBeforeBoss;
    bool _takingPosition = false;
    bool _atBoss = false;
    Enemies _enemyUnits;

    COMPONENT(PlayerUnit, Listener)
};

}  // namespace morvik::MathShooter
