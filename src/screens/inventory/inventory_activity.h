#pragma once

#include <string>

#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class BuildingState;
class GameProgress;
class InventoryViewController;
class ItemData;

// All of the player's items. Summon tokens and refills can be used from here.
class InventoryActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "Inventory"; }
    bool IsFullScreen() const override { return true; }

    void Enter() override;
    void Resume() override;
    void CheckTutorials() override;

    void SwitchTab(TabType tab);
    void ExplainItem(const std::string& itemId, engine::Transform& target);
    void UseItem(const ItemData& item);

    const GameProgress& Progress() const;
    const BuildingState* GetHighestIdleForge() const;  // or none

private:
    engine::Handle<InventoryViewController> _view;

    COMPONENT(InventoryActivity, Activity)
};

void RegisterInventoryTypes();

}  // namespace morvik
