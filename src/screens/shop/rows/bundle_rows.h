#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "screens/hud/overlay_parts.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class Image;
}

class BundleProductDefinition;
class CustomButton;
class EntityIdWithAmount;
class GenericButton;
class IProductRotationState;
class LogicConfiguration;
class ProductDefinition;
class StyledText;
enum class ProductRotationSlot : int32_t;

struct ShopBundleItemClientData;

// The look of a product of a rotating slot; that of an event's bundle takes the event's colours and icon.
ShopBundleItemClientData GetBundleLooks(const std::string& productId, std::optional<int64_t> saleStart = {});

// A product and the rules that it was shown under: new ones may change its price and all that is in it.
using ShownProduct = std::pair<std::string, std::shared_ptr<const LogicConfiguration>>;

// The row of one rotating slot: its bundle or chest with art, contents, time and stock. It hides itself while the slot
// has nothing on sale.
class ShopItemWide : public engine::Component {
public:
    void ConfigureRotatingProduct(ProductRotationSlot slot, std::function<void()> onClick);
    void UpdateProduct();
    static TextKey GetExtraValueKey(const BundleProductDefinition& bundle);  // empty for one that costs no gems

    void OnFrame() override;

private:
    bool IsEventSlot() const;
    std::optional<int64_t> StartOfEvent() const;  // whose slot it is, if any
    bool IsOnSale(const IProductRotationState& state) const;
    void ShowProduct(const ProductDefinition& product);
    void ShowLooks(const ProductDefinition& product);
    void ShowContents(const std::vector<EntityIdWithAmount>& contents);
    void ShowStock(const IProductRotationState& state);

    engine::Handle<StyledText> _title, _titleItem, _guaranteedText, _chanceText, _rotationTimer;
    engine::Handle<StyledText> _limitText, _extraValueNumber, _eventTitle;  // each on a plate, its parent
    engine::Handle<GenericButton> _buyButton;
    engine::Handle<CustomButton> _infoButton, _gridButton;
    engine::Handle<engine::Object> _artParent, _soldOutText, _warBanner, _indicator;
    engine::Handle<engine::Object> _itemsGrid, _itemsGridBig, _itemsGridSemiBig;
    engine::Handle<engine::Image> _artGlow, _andMoreImage, _contentsBackground, _stickerItem, _eventBanner, _titleBar,
        _backgroundImage, _frame;
    TemplateRef _gridItem;
    SpriteRef _defaultFrameSprite;

    ProductRotationSlot _rotationSlot{};
    int64_t _shownSince = 0;  // the start of its sale
    ShownProduct _shown;
    Color _glowColor;

    COMPONENT(ShopItemWide, engine::Component)
};

// The HUD's advert for a bundle.
class ShopBundleButton : public SimpleButton, public IShopBundleButton {
public:
    void UpdateProductIfNeeded(const ProductDefinition& product) override;

private:
    engine::Handle<engine::Image> _artParent;  // shows a picture itself, or holds the art
    engine::Handle<StyledText> _mainText;
    ShownProduct _shown;

    COMPONENT(ShopBundleButton, SimpleButton)
};

}  // namespace morvik
