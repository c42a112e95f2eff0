#pragma once

#include "core/support/vectors.h"
#include "engine/scene/component.h"

namespace morvik::MathShooter {

// Flat graphics that hover over a thing on the track. A label is written as that thing's child, with a scale of 0; once
// shown it moves to the object tagged "WorldLabels" of the canvas, follows the thing from there, and ends with it.
class WorldLabel : public engine::Component {
public:
    static constexpr float UnitsPerWorldUnit = 100;

    void OnLateFrame() override;

private:
    float _height = 0;      // above the thing, in world units
    bool _inFront = false;  // of all other labels
    engine::Handle<engine::Object> _thing;
    bool _onCanvas = false;

    COMPONENT(WorldLabel, engine::Component)
};

}  // namespace morvik::MathShooter
