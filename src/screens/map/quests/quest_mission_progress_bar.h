#pragma once

#include <functional>

#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class Slider;
}
class ActiveMissionState;
class ReadyChest;
class StyledText;
struct QuestlineClientData;

// How far the open line's mission has come. Its chest pulses once it can be collected.
class QuestMissionProgressBar : public SimpleButton {
public:
    void Init(const ActiveMissionState& mission, const QuestlineClientData& questClientData,
              std::function<void()> onClick);

private:
    engine::Handle<StyledText> _name, _value;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<ReadyChest> _chest;
    engine::Handle<engine::Image> _frame;

    COMPONENT(QuestMissionProgressBar, SimpleButton)
};

}  // namespace morvik
