/*
 * Steers the squad from the first touch to the barrier and keeps count of who belongs to it.
 * Events drive the changes: LevelLoaded adds the first unit, GateHit adds or takes strength,
 * PlayerUnitDied starts the removal of the dead, and Reset clears it all for the next try. Between
 * them OnFrame moves the anchor by finger and speed and draws the units after it, or lines them up
 * once the barrier is reached. _aliveUnits counts for strength, while _formationUnits also holds
 * the newly dead, so that the others don't close up at once.
 */
#include "screens/minigames/shooter/player_controller.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/input/pointer.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/solid/solid.h"
#include "screens/minigames/shooter/end_screen.h"
#include "screens/minigames/shooter/game_manager.h"
#include "screens/minigames/shooter/helper.h"
#include "screens/minigames/shooter/player_unit.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(PlayerController) = {FIELD(Speed), FIELD(_mainCamera), FIELD(_unitTemplate), FIELD(_unitsParent),
                                      FIELD(_uniforms)};

namespace {

// How far from the middle the anchor may be, so that a squad of this size stays on the track.
float LateralLimit(size_t units) {
    // Ordered from large to small, since the first match wins: 7 units fall to the entry for 5 and
    // get 2.75, a single one gets the 3.75 below.
    constexpr std::pair<size_t, float> Limits[] = {{10, 2.25f}, {5, 2.75f}, {4, 3}, {2, 3.25f}};
    for (const auto& [from, limit] : Limits) {
        if (units >= from) return limit;
    }
    return 3.75f;
}

void MoveTowards(engine::Transform& place, Vector3 target, float share) {
    // A share of the way that is left, so the movement slows as it nears the target. The cap keeps
    // a long frame from overshooting.
    place.SetPosition(Lerp(place.Position(), target, std::min(share, 1.0f)));
}

}  // namespace

void PlayerController::OnEnabled() {
    Listen(LevelLoaded, [this](Enemies enemies) { OnLevelLoaded(std::move(enemies)); });
    Listen(Reset, [this] { OnReset(); });
    Listen(GateHit, [this](const LevelData::Gate& gate) { OnGateHit(gate); });
    Listen(BossReached, [this](Vector3 barrier) { OnBossReached(barrier); });
    Listen(PlayerUnitDied, [this](engine::Handle<PlayerUnit> unit) { OnUnitDied(unit); });
    Listen(EnemyUnitDied, [this](engine::Handle<EnemyUnit> enemy) { std::erase(*_enemyUnits, enemy); });
}

// ---- who is in the squad ----

void PlayerController::OnLevelLoaded(Enemies enemies) {
    // Has to come before AddUnit, which hands the list to the new unit.
    _enemyUnits = std::move(enemies);
    _levelLoaded = true;
    AddUnit(true, 1);
}

void PlayerController::OnReset() {
    _levelLoaded = _touched = _atBoss = false;
    // Stopped before the lists are emptied: if it ran on, it could find the formation empty and
    // report a lost game after the reset.
    StopRoutine(_dropping);
    _unitsParent->DestroyChildren();
    Transform().SetPosition({});
    _formationUnits.clear();
    _aliveUnits.clear();
    _unitsToBeRemoved.clear();
}

PlayerUnit& PlayerController::AddUnit(bool initial, int32_t power) {
    PlayerUnit& unit = _unitTemplate->Instantiate<PlayerUnit>(_unitsParent.Get());
    if (!initial) unit.Transform().SetPosition(Transform().Position());
    unit.Init(_enemyUnits, initial, power);
    // The unit isn't in _aliveUnits yet, so the size is its index: with three uniforms the fourth
    // unit wears the first again.
    if (!_uniforms.empty()) unit.Wear(_uniforms[_aliveUnits.size() % _uniforms.size()]);
    _formationUnits.push_back(unit);
    _aliveUnits.push_back(unit);
    return unit;
}

void PlayerController::OnUnitDied(engine::Handle<PlayerUnit> unit) {
    std::erase(_aliveUnits, unit);
    _unitsToBeRemoved.push_back(unit);
    // Each death restarts the wait for all who are still listed, so deaths in quick succession are
    // cleared away together.
    StopRoutine(_dropping);
    _dropping = StartRoutine(DropTheDead());
}

// The dead hold their places for half a second, then the rest close up, and another half second
// later their objects go. The list is emptied only at the end, so a restart in between still finds
// everyone to destroy. The game is lost when the formation, not just the list of the living, is
// empty.
Routine PlayerController::DropTheDead() {
    co_yield WaitForScaledSeconds{0.5};
    for (const auto& unit : _unitsToBeRemoved) std::erase(_formationUnits, unit);
    co_yield WaitForScaledSeconds{0.5};
    for (const auto& unit : _unitsToBeRemoved) unit->Owner().Destroy();
    _unitsToBeRemoved.clear();
    if (_formationUnits.empty()) GameManager::EndGame.Fire(false);
}

// ---- running ----

void PlayerController::OnFrame() {
    if (!_levelLoaded || _aliveUnits.empty()) return;
    if (_atBoss) return LineUpAtBarrier();
    // Read before _touched is tested, because it is what sets it: the run begins in the very frame
    // of the first touch.
    const float sideways = ReadSteering();
    if (_touched) Run(sideways);
    KeepFormation();
}

float PlayerController::UnitsPerPixel() const {
    // The width of the view at the squad's distance, divided by the pixels across. With a field of
    // 60 and an aspect of 0.5 the angle is 30 degrees; from 10 units away that shows about 5.36
    // units, or 0.00536 per pixel on a screen 1000 wide.
    const float angle = _mainCamera->FieldOfView * _mainCamera->Aspect() * std::numbers::pi_v<float> / 180;
    const float distance = Distance(_mainCamera->Transform().Position(), Vector3{0, 0, Transform().Position().z});
    return 2 * std::tan(angle / 2) * distance / engine::Device::Current().ScreenSize.x;
}

// A pressed mouse button is a finger too.
float PlayerController::ReadSteering() {
    const std::vector<engine::Touch>& touches = engine::Input::Current().Touches();
    if (touches.empty()) return 0;
    const engine::Touch touch = touches.front();
    // Position and finger are stored on every call with a touch, even when the result is 0. A
    // change of finger then gives no sideways jump, and the next frame measures from the new one.
    const Vector2 before = std::exchange(_lastMousePosition, touch.Position);
    const bool sameFinger = std::exchange(_lastFinger, touch.Finger) == touch.Finger;
    if (touch.State != engine::Touch::Phase::Began)
        return sameFinger ? (touch.Position.x - before.x) * UnitsPerPixel() : 0;
    if (!std::exchange(_touched, true)) {
        PlayerUnit::Start.Fire();
        TutorialController::Hide.Fire();
    }
    return 0;
}

void PlayerController::Run(float sideways) {
    // Counts the dead who still hold a place, so the limit widens only when they leave the
    // formation.
    const float limit = LateralLimit(_formationUnits.size());
    Vector3 anchor = Transform().Position() + Vector3{sideways, 0, Speed * Clock::Current().DeltaTime()};
    anchor.x = std::clamp(anchor.x, -limit, limit);
    Transform().SetPosition(anchor);
}

void PlayerController::KeepFormation() {
    const auto count = static_cast<int32_t>(_formationUnits.size());
    for (int32_t index = 0; index < count; index++) {
        PlayerUnit& unit = *_formationUnits[index];
        if (unit.Power() < 1) continue;
        const Vector3 place =
            Helper::GroupFormation(index, count, Transform().Position(), std::numbers::pi_v<float> / 2);
        // At a speed of 5 and a frame of 0.02 seconds, a unit covers a fifth of the way to its
        // place.
        MoveTowards(unit.Transform(), place, 2 * Speed * Clock::Current().DeltaTime());
    }
}

void PlayerController::OnBossReached(Vector3 barrier) {
    PlayerUnit::BossReached.Fire();
    _barbedWirePosition = barrier;
    _bossReachedTime = 0;
    _atBoss = true;
}

void PlayerController::LineUpAtBarrier() {
    constexpr float Duration = 0.25f, RowDistance = 1.75f;
    constexpr int32_t PerRow = 5;
    const float frameTime = Clock::Current().DeltaTime();
    // Stands before the return below, so the anchor goes on drifting to the barrier after the
    // units have lined up.
    MoveTowards(Transform(), _barbedWirePosition + Vector3{0, 2, 0}, frameTime);
    if (_bossReachedTime >= Duration) return;

    _bossReachedTime += frameTime;
    const auto count = static_cast<int32_t>(_formationUnits.size());
    const int32_t furtherRows = (count - 1) / PerRow;
    // The centre moves back by half a row distance for each row after the first: 5 units centre
    // 1.75 before the barrier, 6 to 10 units 2.625.
    const Vector3 center = _barbedWirePosition - Vector3{0, 0, RowDistance * (1 + furtherRows / 2.0f)};
    for (int32_t index = 0; index < count; index++) {
        PlayerUnit& unit = *_formationUnits[index];
        if (unit.Power() < 1) continue;  // the dead have not heard of the barrier
        const Vector3 place = Helper::StraightRowsFormation(index, count, center, PerRow);
        unit.Transform().SetPosition(
            Lerp(unit.PositionBeforeBoss(), place, std::min(_bossReachedTime / Duration, 1.0f)));
    }
    // Reached once per barrier: the frame that completes the time puts the units exactly on their
    // places, and later frames return above.
    if (_bossReachedTime >= Duration) PlayerUnit::FormationTaken.Fire();
}

// ---- gates ----

int32_t PlayerController::Strength() const {
    int32_t strength = 0;
    for (const auto& unit : _aliveUnits) strength += unit->Power();
    return strength;
}

// Needs at least one living unit, as the sum is divided by their number.
float PlayerController::Middle() const {
    float sum = 0;
    for (const auto& unit : _aliveUnits) sum += unit->Transform().Position().x;
    return sum / static_cast<float>(_aliveUnits.size());
}

void PlayerController::OnGateHit(const LevelData::Gate& gate) {
    // Capped at 0 because a gate may answer less. With 12 and a gate of ×3 the total is 36 and
    // Gain gets 24; an unchanged total goes to Lose with 0, which does nothing.
    const int32_t strength = Strength(), total = std::max(gate.Apply(strength), 0);
    total > strength ? Gain(total - strength, total) : Lose(strength - total);
}

void PlayerController::Gain(int32_t gain, int32_t total) {
    // What GrowTowards returns is taken off the gain, so each step works with the rest. Units of 5
    // and 3 with a gain of 12 use 2 to fill up, and the remaining 10 make two new units of 5. Only
    // a gain that outlasts a full squad is left to spread.
    for (const auto& unit : _aliveUnits) gain -= unit->GrowTowards(FullPower, gain);
    while (gain > 0 && std::ssize(_aliveUnits) < FullSquad) gain -= AddUnit(false, 0).GrowTowards(FullPower, gain);
    SpreadEvenly(gain, total);
}

void PlayerController::SpreadEvenly(int32_t gain, int32_t total) {
    const auto count = static_cast<int32_t>(_aliveUnits.size());
    for (int32_t index = 0; index < count; index++) {
        // The remainder goes to the first units: a total of 53 for ten gives three of them a
        // target of 6 and the others 5. With nobody alive the division isn't reached.
        gain -= _aliveUnits[index]->GrowTowards(total / count + (index < total % count ? 1 : 0), gain);
    }
}

void PlayerController::Lose(int32_t loss) {
    while (loss > 0 && !_aliveUnits.empty()) {
        // The unit added last pays first: from 5, 5 and 2 a loss of 4 takes the 2 and leaves 5 and
        // 3.
        PlayerUnit& last = *_aliveUnits.back();
        const int32_t taken = std::min(loss, last.Power());
        loss -= taken;
        // The loop relies on a unit at 0 leaving _aliveUnits within this call, through
        // PlayerUnitDied and OnUnitDied. If that came later, the same unit would be found again
        // with nothing to take, and the loop would not end.
        last.Damage(taken);
    }
}

}  // namespace morvik::MathShooter
