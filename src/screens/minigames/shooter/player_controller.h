#pragma once

#include <memory>
#include <vector>

#include "core/support/routine.h"
#include "screens/minigames/shooter/enemy_unit.h"
#include "screens/minigames/shooter/level_data.h"
#include "screens/minigames/shooter/listener.h"

namespace morvik::engine {
class Camera;
}

namespace morvik::MathShooter {

class PlayerUnit;

// The squad. Its own position is the anchor around which the units run, and which the finger moves sideways.
class PlayerController : public Listener {
public:
    using Units = std::vector<engine::Handle<PlayerUnit>>;

    // Gates fill the units up to this strength and then add new ones; only a full squad grows beyond it.
    static constexpr int32_t FullPower = 5, FullSquad = 10;

    static inline Event<Enemies> LevelLoaded;
    static inline Event<> Reset;
    static inline Event<const LevelData::Gate&> GateHit;
    static inline Event<Vector3> BossReached;  // where the barrier stands
    static inline Event<engine::Handle<PlayerUnit>> PlayerUnitDied;
    static inline Event<engine::Handle<EnemyUnit>> EnemyUnitDied;

    float Speed = 5;

    bool Touched() const { return _touched; }  // the run has begun
    bool AtBoss() const { return _atBoss; }
    const Units& AliveUnits() const { return _aliveUnits; }
    int32_t Strength() const;
    float Middle() const;         // of those who live, across the track
    float UnitsPerPixel() const;  // how far a finger's move takes the squad

    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    void OnLevelLoaded(Enemies enemies);
    void OnReset();
    void OnBossReached(Vector3 barrier);
    void OnUnitDied(engine::Handle<PlayerUnit> unit);
    PlayerUnit& AddUnit(bool initial, int32_t power);
    Routine DropTheDead();

    float ReadSteering();
    void Run(float sideways);
    void KeepFormation();
    void LineUpAtBarrier();

    void OnGateHit(const LevelData::Gate& gate);
    void Gain(int32_t gain, int32_t total);
    void SpreadEvenly(int32_t gain, int32_t total);
    void Lose(int32_t loss);

    engine::Handle<engine::Camera> _mainCamera;
    std::shared_ptr<engine::Template> _unitTemplate;
    engine::Handle<engine::Object> _unitsParent;
    std::vector<Color> _uniforms;  // worn in turn

    Units _formationUnits;  // the dead keep their places for a moment
    Units _aliveUnits;
    Units _unitsToBeRemoved;
    Enemies _enemyUnits;
    engine::RoutineHandle _dropping;
    bool _levelLoaded = false;
    bool _touched = false;
    bool _atBoss = false;
    Vector3 _barbedWirePosition;
    float _bossReachedTime = 0;
    int32_t _lastFinger = -1;
    Vector2 _lastMousePosition;

    COMPONENT(PlayerController, Listener)
};

}  // namespace morvik::MathShooter
