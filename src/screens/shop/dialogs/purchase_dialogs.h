#pragma once

#include <string>
#include <vector>

#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

namespace engine {
class GridGroup;
class Image;
}  // namespace engine

class EntityIdWithAmount;
class GenericButton;
class IGameTimer;
class ProductDefinition;
class StyledText;

// What is asked before gems or tokens are spent.

// A refill, more room, a team slot or a shield.
class ShopConfirmationDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ShopConfirmation"; }
    void ConfigureContent(const ProductDefinition& product);
    void OnFrame() override;

private:
    void ShowChange(int32_t previousValue, int32_t gain);

    engine::Handle<engine::Image> _itemIcon;
    engine::Handle<StyledText> _title, _amountText, _itemDescription, _previousValue, _nextValue, _pvpShieldTime;
    engine::Handle<engine::Object> _heroCapObjects;  // the old and the new value
    std::string _refillId;                           // empty for anything else

    COMPONENT(ShopConfirmationDialog, AbstractDialog)
};

// Any number of one battle item.
class BuyBattleItemDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "BuyBattleItem"; }
    void ConfigureContent(const std::string& itemId);

private:
    void SetAmount(int32_t amount);

    engine::Handle<engine::Image> _itemIcon;
    engine::Handle<StyledText> _title, _description, _currentAmount, _counterText;
    engine::Handle<GenericButton> _mainButton, _minusButton, _plusButton;
    std::string _itemId;
    int32_t _purchaseAmount = 1;

    COMPONENT(BuyBattleItemDialog, AbstractDialog)
};

// A bundle or a chest with all that is, or may be, in it. Its button goes when its time is up.
class BuyBundleDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "BuyBundleDialog"; }
    void ConfigureContent(const ProductDefinition& product,
                          std::shared_ptr<const IGameTimer> rotationTimer);  // may be none
    void OnFrame() override;

private:
    void ShowArt(const std::string& productId);
    void ShowContents(const std::vector<EntityIdWithAmount>& contents);

    engine::Handle<GenericButton> _oddsInfoButton;
    engine::Handle<StyledText> _contentsText, _bundleName, _bundleTimer;
    engine::Handle<engine::Object> _artParent;
    engine::Handle<engine::Image> _artSprite;
    engine::Handle<engine::GridGroup> _content;
    TemplateRef _gridItem;
    std::shared_ptr<const IGameTimer> _rotationTimer;

    COMPONENT(BuyBundleDialog, AbstractDialog)
};

// Shows how much the player has of what is about to be spent.
class ConsumeResourceDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ConsumeResource"; }
    void ConfigureContent(int32_t owned, SpriteRef icon, const TextKey& message);
    void SetLoading(bool loading);

private:
    engine::Handle<StyledText> _message, _currentGems;
    engine::Handle<engine::Image> _icon;
    engine::Handle<engine::Object> _loading;

    COMPONENT(ConsumeResourceDialog, AbstractDialog)
};

}  // namespace morvik
