#pragma once

#include "client/runtime/zor_behaviour.h"
#include "client/services/user_settings.h"

namespace morvik {

class ActivityManager;
class CostumeItemGridItemConfig;
class GenericButton;

// Lets the player choose the order of costume items. Last copies always come last.
//
//     : CostumeItemSorter sortButton=Sort
class CostumeItemSorter : public ZorBehaviour {
public:
    Event<> OnSortingChanged;

    static CostumeItemSortingType& CurrentSorting() { return UserSettings::Settings().CostumeItemSortingType; }

    void Init() { EnsureInjection(); }
    void SetSortingButtonAction();
    void ShowSortingOptions();
    // Negative when the first one comes first.
    int CompareCostumeItems(const CostumeItemGridItemConfig& item1, const CostumeItemGridItemConfig& item2) const;

private:
    engine::Handle<GenericButton> _sortButton;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(CostumeItemSorter, ZorBehaviour)
};

}  // namespace morvik
