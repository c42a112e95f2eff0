/*
 * Declares the shop screen and the questions about its products that other code may ask without an
 * instance. The screen owns a handle to its view and its event subscriptions; the view calls back
 * into it with taps and requests for the chest.
 */
#pragma once

#include <string>
#include <vector>

#include "core/support/event.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class EntityIdWithAmount;
class ProductDefinition;
enum class ProductRotationSlot : int32_t;

class ShopViewController;
enum class ProductType : int32_t;

// The storefront. It turns a tap on a product into the way that its type is bought; what arrives is shown by popups.
class ShopActivity : public Activity {
public:
    std::string Name() const override { return "Shop"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }

    void Prepare(TabType initialTab, bool hideOtherTabs);
    void Enter() override;
    void Resume() override;
    void Leave() override;
    void SwitchToGemsTab();

    static bool ShowAvatarShop();
    static std::vector<const ProductDefinition*> GetShopProducts(
        const std::vector<ProductType>& types);  // as configured
    static void MarkProductsAsSeen();

    // The slot is given for a rotating product; it supplies the countdown and sets the battle item
    // bundle apart.
    void OnShopItemClicked(const std::string& productId, std::optional<ProductRotationSlot> slot = {});
    void OnShopItemClicked(ProductRotationSlot slot);
    void ShowDailyGoldInfo(engine::Transform& target);
    void CollectDailyGoldChest(const std::vector<EntityIdWithAmount>& rewards);

private:
    void BuyResource(const std::string& productId);
    void BuyChest(const std::string& productId);

    // Created by Prepare, and needed from Enter on.
    engine::Handle<ShopViewController> _view;
    // Filled by Enter and emptied by Leave, so events reach the shop only between the two.
    std::vector<Subscription> _subscriptions;

    COMPONENT(ShopActivity, Activity)
};

}  // namespace morvik
