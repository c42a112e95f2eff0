#pragma once

#include <string>

#include "engine/motion/curve.h"
#include "engine/scene/object.h"

namespace morvik {

class IGameTimer;
class StyledText;
namespace engine {
class Slider;
}

// The bar over a building that works: how far the running unit is, the time left for all, and the busy builders.
class ProgressBar : public engine::Component {
public:
    void Init(bool isBuilder, int32_t activeBuilders, int32_t maxBuilders);
    void UpdateProgress(const IGameTimer* timer);  // may be called every frame

private:
    void ShowPassed(int64_t passed, int64_t unit);

    engine::Handle<StyledText> _label;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<engine::Object> _builderObjects;
    engine::Handle<StyledText> _builderText;
    int64_t _previousValue = -1;

    COMPONENT(ProgressBar, engine::Component)
};

// Big digits that pop and tick at every second; the last three are larger.
class CountdownTimer : public engine::Component {
public:
    void UpdateCount(int32_t value);  // may be called every frame
    void Reset();

private:
    engine::Handle<StyledText> _countText;
    engine::Handle<engine::Object> _scaleController;
    engine::Curve _animationCurve;
    std::string _timerSound;
    int32_t _currentValue = -1;

    COMPONENT(CountdownTimer, engine::Component)
};

}  // namespace morvik
