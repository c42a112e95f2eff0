/*
 * Keeps the value within its limits and shows it by the right anchor of the fill; setters and
 * hooks all end in ShowValue(), which does both.
 */
#include "engine/layout/slider.h"

#include <algorithm>

#include "engine/scene/field_types.h"
#include "engine/scene/object.h"

namespace morvik::engine {

COMPONENT_FIELDS(Slider) = {FIELD(Fill), FIELD(_minimum), FIELD(_maximum), FIELD(_value)};

void Slider::SetLimits(float minimum, float maximum) {
    _minimum = minimum;
    _maximum = std::max(minimum, maximum);
    ShowValue();
}

void Slider::SetValue(float value) {
    _value = value;
    ShowValue();
}

float Slider::Phase() const { return _maximum > _minimum ? (_value - _minimum) / (_maximum - _minimum) : 0; }

void Slider::ShowValue() {
    // The minimum goes last and wins if the fields hold a maximum below it.
    _value = std::max(std::min(_value, _maximum), _minimum);
    if (!Fill) return;
    engine::Transform& fill = Fill->Transform();
    fill.SetAnchors({0, fill.AnchorMin().y}, {Phase(), fill.AnchorMax().y});
}

}  // namespace morvik::engine
