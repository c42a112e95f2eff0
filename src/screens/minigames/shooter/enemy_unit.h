#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "core/support/routine.h"
#include "engine/solid/solid.h"

namespace morvik {
class StyledText;
enum class TextColor : int32_t;
}  // namespace morvik

namespace morvik::engine {
class AnimationController;
class CanvasGroup;
}  // namespace morvik::engine

namespace morvik::MathShooter {

class EnemyUnit;
class PlayerController;

// The living enemies of a level: one list, which the squad and all its units share.
using Enemies = std::shared_ptr<std::vector<engine::Handle<EnemyUnit>>>;

class HealthBarController : public engine::Component {
public:
    void SetValue(int32_t current, int32_t max);  // at 0 it fades away

private:
    float _healthBarMaxScale = 1;
    engine::Handle<engine::Object> _bar;
    engine::Handle<StyledText> _text;  // may be none

    COMPONENT(HealthBarController, engine::Component)
};

// An enemy or the boss. It runs at the squad once that is near, and hurts every unit that it touches.
class EnemyUnit : public engine::Component, public engine::ContactHandler {
public:
    float Speed = 4;

    // It runs while it is within `agroDistance` of the squad, before or behind it.
    void Init(PlayerController& playerController, float agroDistance, std::optional<int32_t> health = {});
    int32_t Health() const { return _currentHealth; }
    void Damage(int32_t damage);

    void OnFrame() override;
    void OnContactEnter(engine::Collider& other) override;

protected:
    void OnCreated() override;

private:
    void Die();
    Routine Remove();

    int32_t _health = 1;
    int32_t _damage = 1;
    bool _isBoss = false;
    engine::Handle<HealthBarController> _healthBar;  // may be none
    engine::Handle<engine::Object> _body, _deathParticles;
    engine::Handle<engine::Collider> _hitBox;
    engine::Handle<engine::AnimationController> _animator;

    engine::Handle<PlayerController> _playerController;
    int32_t _currentHealth = 0;
    float _agroDistance = 0;
    bool _running = false;

    COMPONENT(EnemyUnit, engine::Component)
};

// What the boss smashes on its way.
class Exploder : public engine::Component {
public:
    void Explode();

private:
    engine::Handle<engine::Object> _deathParticles;
    std::vector<engine::Handle<engine::SolidModel>> _renderers;
    bool _exploded = false;

    COMPONENT(Exploder, engine::Component)
};

// A mark that a scene can have fade away; its object carries the picture.
class EnemyCircle : public engine::Component {
public:
    void Hide();

private:
    bool _hiding = false;

    COMPONENT(EnemyCircle, engine::Component)
};

}  // namespace morvik::MathShooter
