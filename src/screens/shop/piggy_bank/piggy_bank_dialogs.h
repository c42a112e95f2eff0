#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Image;
}

class EntityIdWithAmount;
class GenericButton;
class GridItem;
class StyledText;

class PiggyBankBag;

// A cell of both dialogs: a thing, a closed bag or an empty place.
class PiggyBankItemUi : public CustomButton {
public:
    void InitItem(const EntityIdWithAmount& entity, std::function<void()> onClick, bool changeable);
    void InitBag(SpriteRef sprite, std::function<void()> onClick);
    void SetEmpty() { Show(*_bagEmpty, {}); }
    void SetSelected(bool selected) { _selected->SetActive(selected); }
    void HighlightBag();
    PreciseButton* Button() override { return _button.Get(); }

private:
    void Show(const engine::Object& face, std::function<void()> onClick);

    engine::Handle<PreciseButton> _button;
    engine::Handle<GridItem> _item;
    engine::Handle<engine::Image> _bagImage;
    engine::Handle<engine::Object> _bagEmpty, _selected, _changeText;

    COMPONENT(PiggyBankItemUi, CustomButton)
};

// The stash: its bags are opened one by one, and then bought or recycled together.
class PiggyBankDialog : public AbstractDialog, public ITutorialHandler {
public:
    std::string TrackingId() const override { return "PiggyBank"; }
    bool AllowsPopups() const override { return true; }
    void ConfigureContent();
    void Resume() override;
    void CheckTutorials() override;

    // The chances of what comes with a full stash, the likeliest first.
    static std::vector<TextKey> GetOddsLines(const std::vector<EntityIdWithAmount>& entries);

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }

private:
    void UpdateUiState();
    void UpdateCells();
    void UpdateBuyButton();
    void PurchaseStash();

    engine::Handle<GenericButton> _infoButton, _oddsInfoButton, _trashButton, _buyButton;
    engine::Handle<StyledText> _description, _buyText, _bonusBagProgressText;
    std::vector<engine::Handle<PiggyBankItemUi>> _items;
    engine::Handle<engine::Object> _purchaseInProgress, _purchasesDisabledDisclaimer, _loadingIndicator;
    bool _showingBagContents = false;
    std::vector<Subscription> _subscriptions;

    COMPONENT(PiggyBankDialog, AbstractDialog)
};

// One bag. Of a rare or epic one the player picks a thing, and may change his mind later.
class PiggyBankItemRevealDialog : public AbstractDialog, public ITutorialHandler {
public:
    std::string TrackingId() const override { return "PiggyBankItemReveal"; }
    bool AllowsPopups() const override { return true; }
    void ConfigureContent(int32_t bagIndex);
    void Enter() override;
    void CheckTutorials() override;

private:
    void ChooseItemInUi(int32_t itemIndex);
    void ChooseBagItem();

    engine::Handle<GenericButton> _infoButton, _okButton;
    engine::Handle<CustomButton> _itemButton;
    engine::Handle<engine::Image> _titleImage;
    engine::Handle<StyledText> _description;
    std::vector<engine::Handle<PiggyBankItemUi>> _items;
    std::shared_ptr<const PiggyBankBag> _bag;  // as it was when it was opened
    int32_t _bagIndex = 0;
    int32_t _chosenItemIndex = -1;

    COMPONENT(PiggyBankItemRevealDialog, AbstractDialog)
};

}  // namespace morvik
