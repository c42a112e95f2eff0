#pragma once

#include <functional>
#include <string>

#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

namespace engine {
class Image;
}

class CustomButton;
class GenericButton;
class GoldProductDefinition;
class ProductDefinition;
class StyledText;

enum class ProductType : int32_t;

// The tile of one product in the shop's grid: "templates/shop/tile". It may be configured again and again, but keeps
// the first pile of gems that it was given.
class ShopItemView : public engine::Component {
public:
    void Configure(const ProductDefinition& product, std::function<void()> onClick);
    void UpdateProduct(const ProductDefinition& product);
    // A pack of gems as an offer shows it, with no product behind it.
    void ConfigureFakeForOffer(ProductType type, const std::string& productId, const std::string& formattedPrice,
                               int32_t amount);

    // How many per cent more gems it gives for its price than the reference pack; 0 while a price is unknown.
    static int32_t CalculateExtraValuePercentage(const GoldProductDefinition& pack);

private:
    void Reset();
    void ShowGemPack(const GoldProductDefinition& pack);
    void ShowGems(const std::string& productId, int32_t amount);
    void UpdateStandardProduct(const ProductDefinition& product, SpriteRef sprite, const TextKey& name);

    engine::Handle<engine::Image> _itemIcon;
    engine::Handle<engine::Object> _gemItemParent, _refillPlus;
    engine::Handle<GenericButton> _buyButton;
    engine::Handle<CustomButton> _infoButton;  // the whole tile
    engine::Handle<StyledText> _itemName, _pvpShieldTime;
    // Each of these lies on a plate of its own, its parent.
    engine::Handle<StyledText> _unavailableItemText, _labelText, _labelFirstTimePurchaseText, _extraValueNumber;
    float _itemIconPosY = 153;
    float _itemIconFirstTimePurchasePosY = 140;

    COMPONENT(ShopItemView, engine::Component)
};

}  // namespace morvik
