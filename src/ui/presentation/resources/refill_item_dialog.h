#pragma once

#include <optional>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

class ActivityManager;
class ItemCountUi;
class RefillItemConfiguration;
class ResourceBar;
class StyledText;
enum class RefillType : int32_t;

// Shows a refill item beside the bar that it fills.
class RefillItemDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return _trackingId; }
    void ConfigureContent(const RefillItemConfiguration& itemConfig);

private:
    engine::Handle<ItemCountUi> _item;
    engine::Handle<StyledText> _itemDescription;
    engine::Handle<ResourceBar> _resourceBar;
    engine::Handle<ActivityManager> _activityManager;
    std::string _trackingId;

    COMPONENT(RefillItemDialog, AbstractDialog)
};

// For a dialog that says that energy is short: closes it and offers the player's refill item. None without such an
// item.
std::optional<ButtonInfo> RefillButton(ActivityManager& manager, RefillType type);
// Says that a battle's energy is short, and leads to the refill item or else to the shop.
void PromptPveEnergyRefill(ActivityManager& manager, const std::string& trackingId, const std::string& shopContext);

}  // namespace morvik
