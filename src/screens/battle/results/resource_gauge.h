#pragma once

#include <string>

#include "ui/presentation/resources/resource_animator.h"

namespace morvik {

// What was won of one resource, over the bar of how much of it the player has.
class ResourceGauge : public ResourceAnimator {
public:
    struct Level {
        int32_t Value = 0, MaxValue = 0;
    };

    ItemCountUi& Item() const;
    void ShowLevel(Level level);  // a storage that is full turns red and grey
    Routine CountUp(float delay, int32_t amount, std::string sound, Level before, Level after);

private:
    engine::Handle<ItemCountUi> _item;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<engine::Object> _dimmer;  // storages only

    COMPONENT(ResourceGauge, ResourceAnimator)
};

}  // namespace morvik
