#pragma once

#include <memory>
#include <optional>

#include "core/support/routine.h"
#include "engine/solid/solid.h"
#include "screens/minigames/shooter/level_data.h"

namespace morvik {
class StyledText;
}

namespace morvik::MathShooter {

class GateGroup;
class PlayerController;

class Gate : public engine::Component, public engine::ContactHandler {
public:
    void Init(GateGroup& gateGroup, const LevelData::Gate& gateData);  // one without an equation stays hidden
    void Hide();                                                       // sinks into the ground
    const LevelData::Gate& Data() const { return _data; }

    void OnContactEnter(engine::Collider& other) override;

private:
    engine::Handle<StyledText> _gateText;
    engine::Handle<engine::SolidImage> _gate;
    engine::Handle<engine::SolidModel> _frame;
    Color _positiveColor, _negativeColor;

    engine::Handle<GateGroup> _gateGroup;
    LevelData::Gate _data;

    COMPONENT(Gate, engine::Component)
};

// Two gates across the track; only the one that is touched first counts. Figures who run side by side touch both at
// once: then it is the one that the squad's middle stands before.
class GateGroup : public engine::Component {
public:
    engine::Handle<Gate> LeftGate, RightGate;

    void Init(const LevelData::GateGroup& gateGroupData, const PlayerController& squad);
    void GateHit(const Gate& touched);
    bool Hit() const { return _hit; }

private:
    engine::Handle<const PlayerController> _squad;
    bool _hit = false;

    COMPONENT(GateGroup, engine::Component)
};

class Saw : public engine::Component, public engine::ContactHandler {
public:
    void Init(const LevelData::Saw& saw);

    void OnFrame() override;
    void OnContactEnter(engine::Collider& other) override;

private:
    Vector3 PointOfPath(size_t index, float height) const;
    void LayTrack(Vector3 from, Vector3 to);
    Routine Patrol();

    int32_t _damage = 1;
    std::shared_ptr<engine::Template> _trackPiece;  // 1 long, from its origin along its y
    engine::Handle<engine::Object> _blade;          // turns; the hit box does not

    LevelData::Saw _saw;
    Vector3 _origin;

    COMPONENT(Saw, engine::Component)
};

// The barrier that closes a track.
class LevelEnd : public engine::Component, public engine::ContactHandler {
public:
    void OnContactEnter(engine::Collider& other) override;

private:
    bool _hit = false;

    COMPONENT(LevelEnd, engine::Component)
};

}  // namespace morvik::MathShooter
