#pragma once

#include <string>

#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class ActivityManager;
class StyledText;

// An item of a price, as "owned/needed"; a tap tells where it is found. "templates/ui/item_cost", whose Title may go.
class ItemCost : public CustomButton {
public:
    void Init(const std::string& itemId, int32_t cost);
    void SetRarity(int32_t rarity);  // below 0 hides the stars

    PreciseButton* Button() override { return _button.Get(); }

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _icon, _stars;
    engine::Handle<StyledText> _costText, _title;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(ItemCost, CustomButton)
};

}  // namespace morvik
