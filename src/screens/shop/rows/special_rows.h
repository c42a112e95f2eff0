/*
 * Declares three rows of the shop that need more than a plain product tile. Their handles are
 * filled from templates, and the owner then passes in what a tap should do through Init or
 * Configure. After that it calls the refresh method whenever the shop, the store or the time may
 * have changed.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class Image;
class Slider;
}  // namespace engine

class CustomButton;
class GenericButton;
class ProductDefinition;
class StyledText;

// The deal on gems, with the chest for whoever buys all of its stock.
class DailyGoldButton : public engine::Component {
public:
    void Init(std::function<void()> onBuyButtonClick, std::function<void()> collectChestClick,
              std::function<void(engine::Transform&)> onInfoButtonClick);
    // Also decides whether the row is visible at all, so it has to be called on a hidden row too.
    void UpdateProduct();

private:
    void ShowOffer(const std::string& productId);

    engine::Handle<StyledText> _rotationTimer, _extraValueText, _progressText, _description, _dailyRewardsText,
        _goldAmount;
    engine::Handle<GenericButton> _buyButton;
    engine::Handle<CustomButton> _infoButton, _chestButton;
    engine::Handle<engine::Object> _soldOutText, _indicator, _glow;
    engine::Handle<engine::Slider> _progressSlider;
    engine::Handle<engine::Image> _dailyGoldIcon, _chestIcon;
    std::vector<engine::Handle<engine::Image>> _imagesToGrayscale;
    // The description's colour while the deal runs; it turns white when the deal is over.
    Color _descriptionColor;
    // Kept because the buy button switches between them as the chest becomes ready.
    std::function<void()> _buyButtonClick, _collectChestClick;

    COMPONENT(DailyGoldButton, engine::Component)
};

// The advert for the pass of the running season.
class ShopItemValorPass : public engine::Component {
public:
    void Init(std::function<void()> onBuyClick);
    void Refresh();

private:
    engine::Handle<StyledText> _timer, _priceText;
    engine::Handle<GenericButton> _buyButton;

    COMPONENT(ShopItemValorPass, engine::Component)
};

// A second builder, sold by itself.
class ShopExtraBuilderItem : public engine::Component {
public:
    void Configure(const ProductDefinition& product, std::function<void()> onClick);
    void UpdateProduct();

private:
    engine::Handle<GenericButton> _buyButton, _infoButton;
    engine::Handle<engine::Image> _icon;
    engine::Handle<engine::Object> _unavailableObjects;
    // Empty until Configure; UpdateProduct returns at once while it is.
    std::string _productId;

    COMPONENT(ShopExtraBuilderItem, engine::Component)
};

}  // namespace morvik
