#pragma once

#include <string>

#include "core/support/routine.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class Image;
class Slider;
}  // namespace engine
class ItemCountUi;

// What was won of one resource, over the bar of how much of it the player has.
class ResourceGauge : public engine::Component {
public:
    struct Level {
        int32_t Value = 0, MaxValue = 0;
    };

    ItemCountUi& Item() const;
    void ShowLevel(Level level);  // a storage that is full turns red and grey
    // Run it as a task: however that ends, it leaves the final numbers. A bar whose maximum has changed fills up first
    // and starts again.
    Routine CountUp(float delay, int32_t amount, std::string sound, Level before, Level after);

private:
    engine::Handle<ItemCountUi> _item;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<engine::Image> _fill;
    engine::Handle<engine::Object> _dimmer;  // storages only
    Color _fillColor, _fullColor;
    std::string _incrementDing;

    COMPONENT(ResourceGauge, engine::Component)
};

}  // namespace morvik
