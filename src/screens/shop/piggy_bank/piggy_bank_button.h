#pragma once

#include <vector>

#include "client/runtime/task.h"
#include "core/support/event.h"
#include "engine/motion/curve.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Slider;
}  // namespace engine

class CustomButton;
class StyledText;

// The airship by the island, which carries the piggy bank. It is there while the stash holds a bag.
class PiggyBankButton : public engine::Component {
public:
    void Refresh(bool hide);
    void Fade();  // it flies off
    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override { _recycled.Cancel(); }

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<StyledText> _notification, _stateText;
    engine::Handle<engine::Object> _chest;
    engine::Curve _chestAnimationCurve;
    engine::Handle<engine::Slider> _slider;
    std::vector<engine::Handle<engine::Object>> _highlightItems;
    engine::Handle<engine::CanvasGroup> _fadeGroup;
    bool _animateChest = false;
    Subscription _recycled;
    const TaskTag _fadeTag{"piggy_bank_fade"};

    COMPONENT(PiggyBankButton, engine::Component)
};

}  // namespace morvik
