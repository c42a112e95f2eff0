/*
 * Declares the component behind the shop's tabs, together with the state it keeps between calls.
 * Two pages take turns: new content belongs on the one TargetReferences() returns, while
 * _currentScrollReferenceIndex names the other. The maps and the single handles below remember the
 * widgets that later updates have to find again. They are handles to scene objects, so they need
 * looking after whenever a tab is rebuilt.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "core/support/event.h"
#include "engine/scene/object.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class ActivityLayout;
class ProductDefinition;
class StyledText;
class TabButton;
class Tabs;
// The fixed underlying type makes the enum complete here, so it can be a map key without its
// header. It has to match the type in the definition.
enum class ProductRotationSlot : int32_t;

class DailyGoldButton;
class ShopActivity;
class ShopItemValorPass;
class ShopItemView;
class ShopItemWide;
class VipTimerButton;

// One of the two scrolling pages: while one slides out, the other slides in with the next tab.
struct ShopScrollReferences {
    engine::Handle<engine::Object> Parent, Content;
    engine::Handle<engine::Object> VerticalLayoutContent;  // rows
    engine::Handle<engine::Object> GridContent;            // tiles, below them
    FIELD_STRUCT(ShopScrollReferences)
};

// The shop's tabs with their rows and tiles. A tab is built whenever it is shown, and refreshed in place after that.
class ShopViewController : public engine::Component {
public:
    void Prepare(ShopActivity& activity, TabType initialTab, bool hideOtherTabs);
    void SwitchToTab(TabType tab);
    void UpdateProductViews();
    void UpdateDailyGoldButton();
    // Stores the flag and leaves _inProgressIndicator untouched, so nothing changes on screen
    // within this call.
    void ShowProgressIndicator(bool shown) { _showProgressIndicator = shown; }  // a chest waits for the server

    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // Turns the index around: 0 gives page 1, and 1 gives page 0. With fewer than two pages at()
    // can throw, and an index of 2 wraps around in size_t and throws too.
    const ShopScrollReferences& TargetReferences() const {
        return _scrollReferences.at(1 - _currentScrollReferenceIndex);
    }
    void OnTabSwitched(TabType tab);
    void FillFeatured();
    void FillGems();
    void FillResources();
    void FillBattleItems();
    void InstantiateRotatingItem(ProductRotationSlot slot);
    void InstantiateItems(const std::vector<const ProductDefinition*>& products);
    Routine SlideInNewProducts(bool animate, bool fromLeftSide);

    void OnTick();
    void UpdateRotatingProduct(ProductRotationSlot slot);
    void UpdateSeasonPassShopItem();
    void UpdateBattleItemsBadge();
    void ShowInitErrorPopupIfNeeded();

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<Tabs> _tabs;
    engine::Handle<TabButton> _featuredTabButton, _goldTabButton, _battleItemsTabButton;
    TemplateRef _tile, _bundleRow, _bundleRowWithoutArt, _battleItemBundleRow, _vipRow, _dailyGoldRow, _seasonPassRow;
    TemplateRef _avatarShopButton;  // may be none
    // Needs two entries, because TargetReferences() reaches both index 0 and index 1.
    std::vector<ShopScrollReferences> _scrollReferences;
    engine::Handle<engine::Object> _inProgressIndicator;
    engine::Handle<StyledText> _progressIndicatorText;

    engine::Handle<ShopActivity> _activity;
    std::vector<Subscription> _subscriptions;
    bool _hideOtherTabs = false;
    bool _showProgressIndicator = false;
    bool _initErrorPopupShown = false;
    // Has to stay 0 or 1 for the subtraction in TargetReferences().
    size_t _currentScrollReferenceIndex = 0;
    TabType _previousTab{};  // the one that is shown
    const TaskTag _slideInAnimationTag{"shop_slide_in_animation"};

    engine::Handle<VipTimerButton> _vipButton;
    engine::Handle<DailyGoldButton> _dailyGoldButton;
    engine::Handle<ShopItemValorPass> _shopItemValorPass;
    // A key has room for one view, so two views of the same product could not both be reached
    // here.
    std::map<std::string, engine::Handle<ShopItemView>> _shopItems;
    std::map<ProductRotationSlot, engine::Handle<ShopItemWide>> _shopRotatingItems;

    COMPONENT(ShopViewController, engine::Component)
};

}  // namespace morvik
