#pragma once

#include <cstdint>
#include <memory>

#include "core/support/vectors.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"

// Scenery to play with. Nothing calls it: templates place it.

namespace morvik {

namespace engine {
class Sprite;
}

// Flies from one point to another, again and again, and may hide for a while before each flight. Its object has a
// CanvasGroup.
class FlyingObject : public engine::Component {
public:
    void OnFrame() override;

protected:
    void OnCreated() override { HideForAWhile(); }

private:
    void HideForAWhile();
    void SetHiding(bool hiding);
    void Move();

    float _flyingSpeed = 100;
    float _hidingDelayMin = 0, _hidingDelayMax = 0;
    bool _usesParallax = false;  // its parent's, which rests while it hides
    Vector2 _nodeStart, _nodeEnd;

    double _startTime = 0;
    float _hidingDelay = 0;
    bool _isHiding = false;

    COMPONENT(FlyingObject, engine::Component)
};

// A target that a tap knocks down. Its object has an Image, and a HitArea below it.
class DuckHunt : public engine::Component, public engine::PointerClickHandler {
public:
    static constexpr int32_t DragonDuckMaxHp = 100;
    static constexpr const char* ShotSound = "crossbow-arrow-shot";

    void Reset();  // puts it back, with the picture that it has by now

    void OnPointerClick(engine::PointerEvent&) override;
    void OnFrame() override;

protected:
    void OnCreated() override;

private:
    void Die();
    void SetAlive(bool alive);

    float _fallingSpeed = 100;
    float _fallingHeight = 100;
    std::shared_ptr<engine::Sprite> _deadDuck;
    bool _isDragonDuck = false;  // it takes a hundred taps

    Vector2 _startPosition;
    double _startFallingTime = 0;
    bool _isFalling = false;
    float _gravityFactor = 0;
    int32_t _dragonDuckHitpoints = DragonDuckMaxHp;

    COMPONENT(DuckHunt, engine::Component)
};

}  // namespace morvik
