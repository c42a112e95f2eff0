#pragma once

#include <vector>

#include "engine/motion/curve.h"
#include "screens/battle/board/shake_target.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {

// The part of an effect that shakes a layer of the battle's screen. Shakes of one layer add up to the strongest, and
// the layer is put back when the one that started last ends.
class FullscreenShake : public AnimationElement {
public:
    engine::Curve Direction = engine::Curve::Linear(0, 0, 1, 1);  // over its cycles
    float Amplitude = 0;                                          // driven by the effect's clip
    float Frequency = 0;                                          // cycles a second
    ShakeLayer Layer = ShakeLayer::Battle;

    void Init(const AnimationProperties& properties, float timeOffset) override;
    void OnFrame() override;
    void OnLateFrame() override;

protected:
    void OnDisabled() override;

private:
    void Refresh();

    float _time = 0;
    int32_t _currentId = 0;
    Vector2 _previousMotion;

    COMPONENT(FullscreenShake, AnimationElement)
};

// A match's effect that hides those of its parts that would spill over the board's edge.
class MatchSpreadAnimation : public AnimationRoot {
public:
    void Init(bool isRoot, const Properties& properties, float startTime) override;

private:
    using Parts = std::vector<engine::Handle<engine::Object>>;
    Parts _hideIfTop, _hideIfNearTop, _hideIfVerticalCenter, _hideIfNearBottom, _hideIfBottom;
    Parts _hideIfLeft, _hideIfNearLeft, _hideIfNearRight, _hideIfRight;

    COMPONENT(MatchSpreadAnimation, AnimationRoot)
};

}  // namespace morvik
