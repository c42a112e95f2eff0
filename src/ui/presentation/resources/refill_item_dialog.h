#pragma once

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class ItemCountUi;
class RefillItemConfiguration;
class ResourceBar;
class StyledText;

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

}  // namespace morvik
