/*
 * Shows how much of one resource the player has on a bar, at once or as a count-up, by handing its
 * fields to the shared slider and animation helpers.
 */
#include "screens/battle/results/resource_gauge.h"

#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/rewards/item_count_ui.h"

namespace morvik {

COMPONENT_FIELDS(ResourceGauge) = {FIELD(_item), FIELD(_slider), OPTIONAL_FIELD(_dimmer)};

ItemCountUi& ResourceGauge::Item() const { return *_item; }

void ResourceGauge::ShowLevel(Level level) {
    SetSliderValue(*_slider, static_cast<float>(level.Value), static_cast<float>(level.MaxValue), _item.Get(),
                   _dimmer.Get());
}

Routine ResourceGauge::CountUp(float delay, int32_t amount, std::string sound, Level before, Level after) {
    // The last argument is true only for a gauge without a dimmer, which is an optional field.
    return AnimateResourceTask(_item, delay, amount, std::move(sound),
                               {_slider, before.Value, before.MaxValue, after.Value, after.MaxValue, _item, _dimmer},
                               !_dimmer);
}

}  // namespace morvik
