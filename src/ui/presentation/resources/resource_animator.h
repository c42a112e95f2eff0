#pragma once

#include <cstdint>
#include <string>

#include "core/support/routine.h"
#include "engine/motion/curve.h"
#include "engine/scene/object.h"

namespace morvik {

class ItemCountUi;
namespace engine {
class Slider;
}

struct ResourceAnimationData {
    engine::Handle<engine::Slider> Slider;
    int32_t PreviousValue = 0, PreviousMaxValue = 0;
    int32_t CurrentValue = 0, CurrentMaxValue = 0;
    engine::Handle<ItemCountUi> Image;
    engine::Handle<engine::Object> Dimmer;  // over a full storage; without one nothing turns red or grey
};

// Base of what counts won resources into the player's storage, on the screens of results and level-ups.
class ResourceAnimator : public engine::Component {
public:
    static void SetSliderValue(engine::Slider& slider, float value, float maxValue, ItemCountUi* image,
                               engine::Object* dimmer);
    // Run it as a task: however that ends, it leaves the final numbers. A bar whose maximum has changed fills up first
    // and starts again. An amount of 0 changes nothing.
    Routine AnimateResourceTask(engine::Handle<ItemCountUi> item, float delay, int32_t amount, std::string sound,
                                ResourceAnimationData animData, bool maxExplosion);
    static void FinalizeResourceAnimation(ItemCountUi& item, int32_t finalAmount,
                                          const ResourceAnimationData& animData);

private:
    void Pulse(engine::Handle<ItemCountUi> image);

    std::string _incrementDing;
    engine::Curve _resourceMaxReachedAnim;  // what the pulse adds to the scale

    COMPONENT(ResourceAnimator, engine::Component)
};

}  // namespace morvik
