#pragma once

#include "rules/state/resource_type.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Image;
}

class ActivityManager;
class StyledText;

// A price tag, coloured by whether the player can pay: "templates/ui/resource_cost". A tap explains the resource.
class ResourceCost : public CustomButton {
public:
    void Init(ResourceType resourceType, int32_t amount, bool isGreyedOut = false, bool hideAmountSymbol = true);
    PreciseButton* Button() override { return _button.Get(); }

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _icon;
    engine::Handle<StyledText> _cost;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(ResourceCost, CustomButton)
};

}  // namespace morvik
