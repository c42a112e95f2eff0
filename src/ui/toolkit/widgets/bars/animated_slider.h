#pragma once

#include <functional>

#include "engine/layout/slider.h"

namespace morvik {

// A bar that leaves a shrinking trail where it grew or shrank: the children "IncreaseTrail" and "DecreaseTrail" of its
// fill.
class AnimatedSlider : public engine::Slider {
public:
    static constexpr float AnimationSpeed = 1.2f;  // share of a trail that goes in a second of the game's time

    std::function<void()> OnAnimationFinish;  // called once, when a trail ends or is cut

    void SetValue(float value) override;
    void SetTint(Color color);
    virtual void InitIfNeeded();
    void ResetTrails();

    void OnFrame() override;

protected:
    struct Trail {
        engine::Handle<engine::Object> Element;
        float StartWidth = 0;
        float Width = 0;
        bool Active = false;
    };

    void OnEnabled() override;
    virtual void AnimateChange(float oldValue, float newValue);
    void RunTrail(bool increase, float share);  // of the whole bar

    Trail _increaseTrail, _decreaseTrail;

private:
    static void SetWidth(Trail& trail, float width);
    void EndTrail(Trail& trail);

    COMPONENT(AnimatedSlider, engine::Slider)
};

}  // namespace morvik
