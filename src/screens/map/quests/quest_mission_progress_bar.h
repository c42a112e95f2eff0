#pragma once

#include <functional>

#include "engine/motion/curve.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class Slider;
}
class ActiveMissionState;
class StyledText;
struct QuestlineClientData;

// How far the open line's mission has come. Its chest pulses once it can be collected.
class QuestMissionProgressBar : public SimpleButton {
public:
    static constexpr float AnimationCycleDuration = 3;  // seconds; it pulses in the last one

    void Init(const ActiveMissionState& mission, const QuestlineClientData& questClientData,
              std::function<void()> onClick);
    void OnFrame() override;

private:
    engine::Handle<StyledText> _name, _value;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<engine::Object> _glow, _icon;
    engine::Handle<engine::Image> _frame;
    engine::Curve _animationCurve;
    bool _animateChest = false;

    COMPONENT(QuestMissionProgressBar, SimpleButton)
};

}  // namespace morvik
