#pragma once

#include <cstdint>

#include "ui/toolkit/widgets/bars/animated_slider.h"

namespace morvik {

namespace engine {
class Graphic;
}
class TitanState;

// A titan's health: "templates/ui/titan_bar". It leaves no trails; a change flashes, unless it is a UI slider.
class TitanSlider : public AnimatedSlider {
public:
    void Configure(int32_t max, int32_t current, bool uiSlider);
    void ConfigureForUiTitan(const TitanState& titan);
    void InitIfNeeded() override;

protected:
    void AnimateChange(float oldValue, float newValue) override;

private:
    engine::Handle<engine::Graphic> _changeFlash;
    bool _uiSlider = false;
    bool _initialValueSet = false;

    COMPONENT(TitanSlider, AnimatedSlider)
};

}  // namespace morvik
