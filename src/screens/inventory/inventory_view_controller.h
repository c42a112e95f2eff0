#pragma once

#include <memory>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "screens/inventory/inventory_item_view.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class ActivityLayout;
class EntityHighlightManager;
class InventoryActivity;
class Tabs;

// The tabs and the grid. It remembers its tabs from visit to visit; once it is hidden, no item is new any more.
class InventoryViewController : public ZorBehaviour {
public:
    void Prepare(InventoryActivity& screen);
    void SwitchTab(TabType tab);  // of any row; the main row follows
    void Refresh() { SwitchTab(_currentTab); }
    void UpdateNewLabelIndicators();

    TabType CurrentTab() const { return _currentTab; }
    engine::Transform& GeneralTab() const;

    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    TabType CurrentPage() const;
    void ShowTabs();
    void Fill(bool keepPosition);
    void ShowBottomButtons(bool shown);
    InventoryItemConfig GenerateInventoryItemConfig(const std::shared_ptr<const ItemData>& item);
    int32_t CountNew(TabType page) const;

    engine::Handle<ActivityLayout> _layout;
    engine::Handle<Tabs> _tabs, _lootTabs, _generalTabs;
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::Object> _noItems, _bottomButtons;
    engine::Handle<GenericButton> _craftButton, _getMoreButton;
    TemplateRef _cellTemplate;
    engine::Handle<EntityHighlightManager> _entityHighlightManager;

    engine::Handle<InventoryActivity> _screen;
    std::unique_ptr<PooledGridScroll<InventoryItemConfig, InventoryItemView>> _grid;
    std::vector<Subscription> _listeners;  // while it is shown
    TabType _currentTab = TabType::InventoryBattleItems;
    TabType _currentLootTab = TabType::InventoryPromotionMaterials;
    TabType _currentGeneralTab = TabType::InventoryUtility;
    bool _itemsChanged = false;
    bool _showingTabs = false;  // the rows report these switches too

    COMPONENT(InventoryViewController, ZorBehaviour)
};

}  // namespace morvik
