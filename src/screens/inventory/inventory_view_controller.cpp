/*
 * Shows the owned items in a scrolling grid, chosen by one main row of tabs and two lower rows
 * that open under two of its tabs. Tab changes of any row run through SwitchTab, which updates the
 * remembered tabs, lays out the screen, refills the grid from InventoryPages and recounts the
 * badges. Changes of item counts only raise a flag, which OnFrame turns into one refill. Prepare
 * has to run before the view is enabled, because OnEnabled already uses _screen, and its Refresh
 * creates the grid that OnFrame updates.
 */
#include "screens/inventory/inventory_view_controller.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/entity_highlight_manager.h"
#include "engine/input/scroll_view.h"
#include "rules/model/base/building_state.h"
#include "rules/model/items/items_inventory.h"
#include "screens/crafting/openers.h"
#include "screens/hud/overlay_rules.h"
#include "screens/inventory/inventory_activity.h"
#include "screens/inventory/inventory_pages.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(InventoryViewController) = {FIELD(_layout),
                                             FIELD(_tabs),
                                             FIELD(_lootTabs),
                                             FIELD(_generalTabs),
                                             FIELD(_scroll),
                                             FIELD(_noItems),
                                             FIELD(_bottomButtons),
                                             FIELD(_craftButton),
                                             FIELD(_getMoreButton),
                                             FIELD(_cellTemplate),
                                             INJECT(_entityHighlightManager)};

namespace {

const std::vector<TabType> MainTabs = {TabType::InventoryBattleItems, TabType::InventoryLoot,
                                       TabType::InventoryGeneral};
const std::vector<TabType> LootPages = {TabType::InventoryPromotionMaterials, TabType::WeaponParts,
                                        TabType::InventoryIngredients};
const std::vector<TabType> GeneralPages = {TabType::InventoryUtility, TabType::InventoryEmblems};

// Space taken from the scroll area; ShowBottomButtons applies one or the other, never both.
constexpr float ExtraTabsHeight = 125, BottomButtonsHeight = 184;

bool HasTab(const std::vector<TabType>& row, TabType tab) { return std::ranges::count(row, tab) > 0; }

// Hands the count back so that the caller can add up a lower row while it fills in the badges.
int32_t ShowCount(Tabs& row, TabType tab, int32_t count) {
    row.GetTabRectTransform(tab).Owner().Get<TabButton>()->Indicator().SetCount(count);
    return count;
}

}  // namespace

// EnsureInjection comes first, since filling the grid and counting new items both use the injected
// highlight manager.
void InventoryViewController::Prepare(InventoryActivity& screen) {
    EnsureInjection();
    _screen = screen;
    _tabs->Prepare(MainTabs);
    _lootTabs->Prepare(LootPages);
    _generalTabs->Prepare(GeneralPages);
    _layout->SetCloseButtonAction([this] { _screen->Close(); });
    _getMoreButton->OnClick = [this] { _screen->Manager().StartShopActivity(TabType::ShopBattleItems); };
}

void InventoryViewController::OnEnabled() {
    for (const auto& row : {_tabs, _lootTabs, _generalTabs}) {
        _listeners.push_back(row->OnTabSwitched.Subscribe([this](TabType tab) {
            // ShowTabs switches all three rows, and each reports it. Without this check the lower
            // rows' reports would come back here as choices and move _currentTab to their own main
            // tab.
            if (!_showingTabs) SwitchTab(tab);
        }));
    }
    // Only a flag is set, so several changes within one frame cost a single refill.
    _listeners.push_back(_screen->Manager().ProgressManager().OnItemCountChanged.Subscribe(
        [this](const ItemCountChangedEvent&) { _itemsChanged = true; }));
    // Also creates _grid on the first showing, before OnFrame needs it.
    Refresh();
}

void InventoryViewController::OnDisabled() {
    // Dropping the subscriptions ends the callbacks while the view is hidden; the Refresh in
    // OnEnabled catches up on what was missed.
    _listeners.clear();
    if (_entityHighlightManager) _entityHighlightManager->Clear(EntityType::Item);
}

void InventoryViewController::OnFrame() {
    // The flag is cleared before the refill, so a change reported during the refill is kept for
    // the next frame.
    if (std::exchange(_itemsChanged, false)) {  // a refill is used only after its dialog has closed
        Fill(true);
        UpdateNewLabelIndicators();
    }
    _grid->Update();
}

// ---- tabs ----

engine::Transform& InventoryViewController::GeneralTab() const {
    return _tabs->GetTabRectTransform(TabType::InventoryGeneral);
}

// The battle items have no lower row, so that main tab is itself a page; the other two stand for
// the page last chosen below them.
TabType InventoryViewController::CurrentPage() const {
    if (_currentTab == TabType::InventoryLoot) return _currentLootTab;
    return _currentTab == TabType::InventoryGeneral ? _currentGeneralTab : _currentTab;
}

void InventoryViewController::SwitchTab(TabType tab) {
    // Taken before the members change, so that Fill can tell a refresh of the same page from a
    // real switch.
    const TabType before = CurrentPage();
    if (HasTab(LootPages, tab)) {
        _currentLootTab = tab;
        _currentTab = TabType::InventoryLoot;
    } else if (HasTab(GeneralPages, tab)) {
        _currentGeneralTab = tab;
        _currentTab = TabType::InventoryGeneral;
    } else if (HasTab(MainTabs, tab)) {
        // A main tab leaves the lower choices alone: going back to InventoryLoot after WeaponParts
        // shows WeaponParts again. _currentTab only ever holds a main tab, which is why Refresh
        // can pass it in here.
        _currentTab = tab;
    } else {
        return;
    }
    ShowTabs();
    ShowBottomButtons(_currentTab == TabType::InventoryBattleItems);
    Fill(before == TabType::InventoryUtility && CurrentPage() == before);  // whoever uses items stays where they are
    UpdateNewLabelIndicators();
}

void InventoryViewController::ShowTabs() {
    _showingTabs = true;
    _tabs->SwitchTab(_currentTab);
    _lootTabs->SwitchTab(_currentLootTab);
    _generalTabs->SwitchTab(_currentGeneralTab);
    _showingTabs = false;
    _lootTabs->Owner().SetActive(_currentTab == TabType::InventoryLoot);
    _generalTabs->Owner().SetActive(_currentTab == TabType::InventoryGeneral);
}

// Without the buttons there is a second row of tabs.
void InventoryViewController::ShowBottomButtons(bool shown) {
    // The height gives up the whole strip and the centre moves by half of it. With the buttons
    // that is 184 less and 92 up, with the second row 125 less and 62.5 down.
    const float top = shown ? 0 : ExtraTabsHeight, bottom = shown ? BottomButtonsHeight : 0;
    _scroll->Transform().SetSizeDelta({_scroll->Transform().SizeDelta().x, -top - bottom});
    _scroll->Transform().SetAnchoredPosition({0, (bottom - top) / 2});

    _bottomButtons->SetActive(shown);
    const BuildingState* const forge = _screen->GetHighestIdleForge();
    _craftButton->Owner().SetActive(forge != nullptr);
    // The slot is copied into the action, so the click does not depend on the forge pointer.
    // Without an idle forge the button is hidden and its old action stays unused.
    if (forge) _craftButton->OnClick = [this, slot = forge->Slot] { StartForgeActivity(_screen->Manager(), slot); };
}

// ---- items ----

void InventoryViewController::Fill(bool keepPosition) {
    std::vector<std::pair<std::string, InventoryItemConfig>> cells;
    // The order of GetItems is kept, and the item's id serves as the key of its cell.
    for (const auto& item : InventoryPages::GetItems(_screen->Progress(), CurrentPage()))
        cells.emplace_back(item->Id, GenerateInventoryItemConfig(item));
    _noItems->SetActive(cells.empty());
    if (!keepPosition) {
        // Stopped before the jump to the start, or a scroll still under way could carry the new
        // page along.
        _scroll->StopMovement();
        _scroll->Content->Transform().SetAnchoredPosition({});
    }
    PooledGridScroll<InventoryItemConfig, InventoryItemView>::CreateOrUpdate(_grid, cells, _scroll->Owner(),
                                                                             *_scroll->Content);
}

InventoryItemConfig InventoryViewController::GenerateInventoryItemConfig(const std::shared_ptr<const ItemData>& item) {
    InventoryItemConfig config;
    config.Item = item;
    config.Sprite = _screen->Manager().Configurations().ItemsConfiguration().GetImage(item->Id);
    config.CanBeUsed = InventoryPages::CanBeUsed(*item, _screen->Progress());
    config.IsNew = _entityHighlightManager->IsNew(EntityType::Item, item->Id);
    // Both actions hold the shared pointer itself, so the item lives as long as its cell's
    // configuration.
    config.OnClick = [this, item](engine::Transform& target) { _screen->ExplainItem(item->Id, target); };
    config.ButtonOnClick = [this, item] { _screen->UseItem(*item); };
    config.CellTemplate = _cellTemplate;
    return config;
}

int32_t InventoryViewController::CountNew(TabType page) const {
    // The utility page starts from the number of tradable badge kinds, so its badge can be above
    // zero with no new item on it.
    int32_t count = page == TabType::InventoryUtility ? OverlayRules::TradableBadgeKinds(_screen->Progress()) : 0;
    for (const auto& item : InventoryPages::GetItems(_screen->Progress(), page))
        count += _entityHighlightManager->Contains(EntityType::Item, item->Id);
    return count;
}

void InventoryViewController::UpdateNewLabelIndicators() {
    // A main tab shows the sum of its pages: new items of 2, 0 and 1 on the loot pages give 3 on
    // InventoryLoot.
    int32_t loot = 0, general = 0;
    for (const TabType page : LootPages) loot += ShowCount(*_lootTabs, page, CountNew(page));
    for (const TabType page : GeneralPages) general += ShowCount(*_generalTabs, page, CountNew(page));
    ShowCount(*_tabs, TabType::InventoryBattleItems, CountNew(TabType::InventoryBattleItems));
    ShowCount(*_tabs, TabType::InventoryLoot, loot);
    ShowCount(*_tabs, TabType::InventoryGeneral, general);
}

}  // namespace morvik
