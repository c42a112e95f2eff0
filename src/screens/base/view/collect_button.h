#pragma once

#include "client/runtime/task.h"
#include "engine/motion/curve.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class BaseActivity;
class BuildingState;
class StyledText;

// The bubble over a building that has something to collect: "templates/base/collect_button".
class CollectButton : public CustomButton {
public:
    void Init(const BuildingState& state, BaseActivity& activity, std::function<void()> onClick);
    void UpdateBackground(const BuildingState& state);  // it changes when the building is full

    bool Shown() const { return Owner().Active() && IsInteractable(); }
    void Show();
    void Hide(bool instant);
    void StartCollectAnimation(int32_t amount);  // the amount rises while the bubble fades

    PreciseButton* Button() override { return _collectButton.Get(); }

private:
    void FadeAway(float duration, std::function<void(float)> step);
    void SetOpacity(float bubble, float text);

    engine::Handle<PreciseButton> _collectButton;
    engine::Handle<engine::Image> _image, _icon;
    engine::Handle<StyledText> _collectedText;
    SpriteRef _resourceReadyBackground, _resourceMaxBackground, _itemBackground;
    engine::Curve _animationCurve;
    const TaskTag _fadeTag{"collect_button_fade"};

    COMPONENT(CollectButton, CustomButton)
};

}  // namespace morvik
