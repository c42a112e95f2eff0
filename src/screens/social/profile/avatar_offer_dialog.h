/*
 * Declares the avatar shop dialog, its tiles and the button that leads to it. The dialog owns the
 * timers and the purchase logic, while a tile holds one product id and hands clicks back through
 * the callbacks given to Configure. ConfigureContent must run before OnFrame, which reads the
 * timers that it creates.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/transform.h"
#include "rules/common/text_key.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Image;
}
class ActivityManager;
class ClientTimer;
class ConfigurationManager;
class GameProgressManager;
class GenericButton;
class PreciseButton;
class StyledText;

// A picture, background or pin with its price.
class AvatarShopItem : public ZorBehaviour {
public:
    // It hides itself for a product that the shop does not have.
    void Configure(const std::string& productId, const TextKey& titleKey, std::function<void()> onBuy,
                   std::function<void(engine::Transform&)> onPreview);
    // Sets the buy button to the price or to "owned"; it does nothing on a hidden tile, so it may
    // be called for every tile after a purchase.
    void UpdateState();

private:
    engine::Handle<engine::Object> _frame;
    engine::Handle<engine::Image> _background, _image;
    engine::Handle<StyledText> _title, _type, _label;
    engine::Handle<GenericButton> _buyButton;
    engine::Handle<CustomButton> _previewButton;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _progressManager;
    // Kept from Configure so that UpdateState can ask the shop again later.
    std::string _productId;

    COMPONENT(AvatarShopItem, ZorBehaviour)
};

// The avatar shop: one featured part and a few daily ones, for gems.
class AvatarOfferDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "AvatarProducts"; }
    bool AllowsPopups() const override { return true; }

    // In an order that depends on nothing but the ids.
    static std::vector<std::string> Shuffle(const std::vector<std::string>& productIds);

    void ConfigureContent();
    void OnFrame() override;

private:
    void ConfigureFeaturedItem();
    void ConfigureDailyItems();
    // Joins a tile to StartPurchase and ShowPreview for the given product.
    void ConfigureItem(AvatarShopItem& item, const std::string& productId, const TextKey& titleKey);
    void StartPurchase(const std::string& productId);
    // Runs only after the player has confirmed, and checks again whether the purchase is possible.
    void Purchase(const std::string& productId);
    void ShowPreview(const std::string& productId, engine::Transform& rect);

    engine::Handle<CustomButton> _closeButton, _decorativeButton;
    engine::Handle<engine::Object> _decorativeAnimation;
    engine::Handle<StyledText> _featuredCountdown, _dailyCountdown;
    engine::Handle<AvatarShopItem> _featuredItem;
    // Its length must equal the number of active daily products, as ConfigureDailyItems asserts.
    std::vector<engine::Handle<AvatarShopItem>> _dailyItems;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ActivityManager> _activityManager;
    // Shared with the countdown texts, which are given the same timers; replaced whenever a group
    // is filled anew.
    std::shared_ptr<ClientTimer> _featuredTimer, _dailyTimer;
    // Holds the subscription to purchases that ConfigureContent makes.
    Subscription _purchases;

    COMPONENT(AvatarOfferDialog, AbstractDialog)
};

// The shop's row that leads there.
class AvatarShopButton : public CustomButton {
public:
    PreciseButton* Button() override { return _button.Get(); }

protected:
    void OnEnabled() override;

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _featuredAvatar;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _progressManager;

    COMPONENT(AvatarShopButton, CustomButton)
};

}  // namespace morvik
