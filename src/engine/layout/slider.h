#pragma once

#include "engine/scene/component.h"

namespace morvik::engine {

// Shows a value between two limits by the width of its fill.
class Slider : public Component {
public:
    Handle<Object> Fill;

    float Minimum() const { return _minimum; }
    float Maximum() const { return _maximum; }
    void SetLimits(float minimum, float maximum);
    float Value() const { return _value; }  // always within the limits
    virtual void SetValue(float value);
    float Phase() const;  // 0 to 1 between the limits

protected:
    void OnEnabled() override { ShowValue(); }
    void OnFieldsChanged() override { ShowValue(); }

private:
    void ShowValue();

    float _minimum = 0;
    float _maximum = 1;
    float _value = 0;

    COMPONENT(Slider, Component)
};

}  // namespace morvik::engine
