/*
 * Runs what the squad meets on the track: gates, saws and the barrier at the end. Each reacts in
 * OnContactEnter, and only when PlayerUnit::Of finds a unit behind the collider. A Gate passes the
 * touch to its GateGroup, which picks one gate and fires its data once for the whole squad;
 * LevelEnd likewise reports only the first touch, while a Saw damages at every contact. Saws move
 * by a routine that goes round their path leg by leg.
 */
#include "screens/minigames/shooter/obstacles.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/minigames/shooter/audio_manager.h"
#include "screens/minigames/shooter/helper.h"
#include "screens/minigames/shooter/player_controller.h"
#include "screens/minigames/shooter/player_unit.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(Gate) = {FIELD(_gateText), FIELD(_gate), FIELD(_frame), FIELD(_positiveColor), FIELD(_negativeColor)};
COMPONENT_FIELDS(GateGroup) = {FIELD(LeftGate), FIELD(RightGate)};
COMPONENT_FIELDS(Saw) = {FIELD(_damage), FIELD(_trackPiece), FIELD(_blade)};
COMPONENT_FIELDS(LevelEnd) = {};

namespace {

constexpr float BladeHeight = 0.125f, TrackHeight = 0.05f;

}  // namespace

// ---- gates ----

void Gate::Init(GateGroup& gateGroup, const LevelData::Gate& gateData) {
    // Returns before _gateGroup is set. GateGroup later tells from the inactive state that there
    // is no pair to choose from.
    if (gateData.Equation == Equation::None) return Owner().SetActive(false);
    _gateGroup = gateGroup;
    _data = gateData;
    const bool takes = gateData.Equation == Equation::Subtract || gateData.Equation == Equation::Divide;
    _frame->Tint = takes ? _negativeColor : _positiveColor;
    _gate->Material = _gate->Material->Copy();
    _gate->Material->SetColor("_EmisColor", _frame->Tint);
    _gateText->SetText(gateData.ToString());
}

void Gate::Hide() {
    // The height turns negative and a tenth larger: a gate at 2 sinks to -2.2. Squaring the phase
    // makes it start slowly and speed up.
    const Vector3 from = Transform().LocalPosition(), to = from * Vector3{1, -1.1f, 1};
    StartRoutine(
        Helper::Tween(0.2f, [=, this](float phase) { Transform().SetLocalPosition(Lerp(from, to, phase * phase)); }));
}

void Gate::OnContactEnter(engine::Collider& other) {
    if (_gateGroup && PlayerUnit::Of(other)) _gateGroup->GateHit(*this);
}

void GateGroup::Init(const LevelData::GateGroup& gateGroupData, const PlayerController& squad) {
    _squad = squad;
    LeftGate->Init(*this, gateGroupData.LeftGate);
    RightGate->Init(*this, gateGroupData.RightGate);
    _hit = false;
}

void GateGroup::GateHit(const Gate& touched) {
    // Every unit that runs through causes a contact, so only the first may go on; otherwise the
    // equation would be applied once per unit.
    if (std::exchange(_hit, true)) return;
    const bool pair = LeftGate->IsActive() && RightGate->IsActive();
    // A lone gate counts as touched. With two, the side of the squad's middle decides: 0.4 against
    // a group at 0 takes the right one, an exact tie the left one.
    const Gate& chosen = !pair ? touched : _squad->Middle() > Transform().Position().x ? *RightGate : *LeftGate;
    for (const auto& gate : {LeftGate, RightGate}) {
        if (gate->IsActive()) gate->Hide();
    }
    AudioManager::PassGate.Fire();
    PlayerController::GateHit.Fire(chosen.Data());
}

// ---- saws ----

void Saw::Init(const LevelData::Saw& saw) {
    _saw = saw;
    // PointOfPath measures from here, so the origin is kept before the saw moves to the first
    // point of its path.
    _origin = Transform().LocalPosition();
    Transform().SetLocalScale(Transform().LocalScale() * saw.Size);
    // Such a saw stays where it was placed. PointOfPath must not be called for it, as it takes the
    // index modulo the number of points.
    if (saw.Path.empty()) return;
    Transform().SetLocalPosition(PointOfPath(0, BladeHeight));
    for (size_t i = 1; i < saw.Path.size(); i++) LayTrack(PointOfPath(i - 1, TrackHeight), PointOfPath(i, TrackHeight));
    if (saw.Path.size() > 1 && saw.Speed > 0) StartRoutine(Patrol());
}

Vector3 Saw::PointOfPath(size_t index, float height) const {
    const Vector2 point = _saw.Path[index % _saw.Path.size()];
    return _origin + Vector3{point.x, height, point.y};
}

void Saw::LayTrack(Vector3 from, Vector3 to) {
    constexpr float Overhang = 0.25f;
    const Vector3 way = to - from;
    // A sibling of the saw, not a child, so that it neither moves along nor takes on the saw's
    // scale.
    engine::Transform& piece = _trackPiece->Instantiate(Owner().Parent()).Transform();
    // The 90 degrees lay the piece's y along the ground, and the second angle turns it to the leg:
    // a way of 3 right and 3 ahead gives 45.
    piece.SetLocalRotation({90, std::atan2(way.x, way.z) * 180 / std::numbers::pi_v<float>, 0});
    // A quarter unit sticks out at both ends, so a leg of 4 gets a piece of 4.5 that starts 0.25
    // before `from`.
    piece.SetLocalScale({1, Length(way) + 2 * Overhang, 1});
    piece.SetLocalPosition(from - Normalized(way) * Overhang);
}

Routine Saw::Patrol() {
    for (size_t leg = 0;; leg++) {
        // The index wraps in PointOfPath: three points give the legs 0 to 1, 1 to 2, 2 to 0 and so
        // on, until the routine is stopped.
        const Vector3 from = PointOfPath(leg, BladeHeight), to = PointOfPath(leg + 1, BladeHeight);
        const std::function<void(float)> move = [=, this](float phase) {
            Transform().SetLocalPosition(Lerp(from, to, phase));
        };
        co_yield Helper::Tween(Distance(from, to) / _saw.Speed, move);
        if (from == to) co_yield NextFrame{};  // a path without a length must not run for ever within one frame
    }
}

void Saw::OnFrame() {
    // One turn a second whatever the frame rate. The remainder keeps the angle small: 350 plus 18
    // becomes 8.
    const float angle = _blade->Transform().LocalRotation().y + 360 * Clock::Current().DeltaTime();
    _blade->Transform().SetLocalRotation({0, std::fmod(angle, 360.0f), 0});
}

void Saw::OnContactEnter(engine::Collider& other) {
    if (PlayerUnit* unit = PlayerUnit::Of(other)) unit->Damage(_damage);
}

// ---- the barrier ----

void LevelEnd::OnContactEnter(engine::Collider& other) {
    // The unit is checked first, so that another collider can't use up the one report.
    if (!PlayerUnit::Of(other) || std::exchange(_hit, true)) return;
    AudioManager::EnemyAppear.Fire(true);
    PlayerController::BossReached.Fire(Transform().Position());
}

}  // namespace morvik::MathShooter
