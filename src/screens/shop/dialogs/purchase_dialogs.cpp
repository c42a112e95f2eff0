/*
 * Builds and opens the dialogs that ask the player before gems or tokens are spent, a shield is
 * given up or the piggy bank's trash is recycled. Where a dialog has its own content, the opening
 * function makes it, fills it through ConfigureContent and then hands it to the ActivityManager,
 * mostly with its buttons. The handlers for shop products look at prices and at what may be bought
 * again when the button is pressed, since both can change while the dialog is open. Gold in the
 * code is what the player sees beside the gem icon.
 */
#include "screens/shop/dialogs/purchase_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "screens/shop/rows/bundle_rows.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/presentation/entities/odds.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// Only the handles and the tile template are listed in these tables. The plain state, such as
// _refillId, _itemId or _rotationTimer, is set by ConfigureContent.
COMPONENT_FIELDS(ShopConfirmationDialog) = {FIELD(_itemIcon),        FIELD(_title),         FIELD(_amountText),
                                            FIELD(_itemDescription), FIELD(_previousValue), FIELD(_nextValue),
                                            FIELD(_pvpShieldTime),   FIELD(_heroCapObjects)};
COMPONENT_FIELDS(BuyBattleItemDialog) = {FIELD(_itemIcon),      FIELD(_title),       FIELD(_description),
                                         FIELD(_currentAmount), FIELD(_counterText), FIELD(_mainButton),
                                         FIELD(_minusButton),   FIELD(_plusButton)};
COMPONENT_FIELDS(BuyBundleDialog) = {FIELD(_oddsInfoButton), FIELD(_contentsText), FIELD(_bundleName),
                                     FIELD(_bundleTimer),    FIELD(_artParent),    FIELD(_artSprite),
                                     FIELD(_content),        FIELD(_gridItem)};
COMPONENT_FIELDS(ConsumeResourceDialog) = {FIELD(_message), FIELD(_currentGems), FIELD(_icon), FIELD(_loading)};

namespace {

constexpr const char* ConfirmationTitle = "shop.bundledialog.title";

// Each unit is a purchase of its own, and is checked on its own.
void BuyBattleItems(const std::string& itemId, int32_t amount) {
    Storefront::BuyIfPossible(itemId, [&] {
        int32_t bought = 0;
        // The check runs again before each unit because the unit before it has changed the
        // progress. With 5 asked for and only 3 allowed, the loop ends with bought at 3, and the
        // receipt shows 3 rather than 5.
        for (; bought < amount && Storefront::Shop().CanPurchaseProduct(itemId, true, false) == OperationResult::Ok;
             bought++) {
            Storefront::Game().PurchaseProduct(itemId);
        }
        ShowBattleItemPurchaseCompleteDialog(Storefront::Screens(), itemId, bought);
    });
}

// Expects that the caller has already checked the trade. The dialog stays open in its loading
// state until the callback closes it, so the player has something to look at while the result is
// on its way.
void TradeTokens(engine::Handle<ConsumeResourceDialog> dialog, const std::string& productId) {
    dialog->SetLoading(true);
    Storefront::Game().PurchaseProductWithRandom(
        productId, true, [dialog, productId](const PurchaseProductWithRandomOperation& trade) {
            ActivityManager& screens = Storefront::Screens();
            // The handle is tested because the dialog may be gone by the time the result arrives.
            // The received items are shown in either case.
            if (dialog) dialog->Close();
            ShowCollectBundleItemsDialog(
                screens, Language::GetShopItemKey(productId),
                CommonUtils::MergeAndRankRewards(trade.EntitiesReceived, Storefront::Rules(), true));
        });
}

}  // namespace

// ---- a product of the resources' tab ----

void ShopConfirmationDialog::ConfigureContent(const ProductDefinition& product) {
    // Icon and title are set for every product, the rest depends on the kind. The value change,
    // the shield time and the live amount are each switched on only by the branch that needs them,
    // so a product of another kind shows just its icon and title.
    const GameProgress& progress = Storefront::Progress();
    const std::string description = Language::GetShopItemDescriptionKey(product.Id);
    _itemIcon->SetSprite(Storefront::ProductImage(product.Id));
    _title->SetKey(Language::GetShopItemKey(product.Id));
    if (product.TryAs<RefillProductDefinition>()) {
        // Has to be set before the call to OnFrame below, which returns at once while the id is
        // empty. It also keeps the amount up to date on later frames.
        _refillId = product.Id;
        _itemDescription->SetKey(description);
        _amountText->Owner().SetActive(true);
        // Fills in the amount right away instead of leaving the label without it until the next
        // frame.
        OnFrame();
    } else if (const auto* const places = product.TryAs<CapIncreaseProductDefinition>()) {
        _itemDescription->SetKey(description, places->Amount);
        // The gain is the product's own amount: a roster cap of 100 and an amount of 10 show 100
        // and 110. Any cap product that isn't for heroes is taken as one for weapons.
        ShowChange(product.ProductType() == ProductType::HeroCapIncrease ? progress.Progression->HeroRosterCap()
                                                                         : progress.Progression->WeaponRosterCap(),
                   places->Amount);
    } else if (const auto* const shield = product.TryAs<PvpShieldProductDefinition>()) {
        constexpr float TallDescription = 360;
        // The shield's description gets a fixed height and the frame a size of its own; the other
        // kinds keep the sizes of the template.
        Frame().SetSize(DialogSize::MediumThin);
        _itemDescription->Transform().SetSize(engine::Axis::Vertical, TallDescription);
        _itemDescription->SetKey(Language::GetPvpShieldItemDescriptionKey(shield->Duration));
        _pvpShieldTime->Owner().SetActive(true);
        _pvpShieldTime->SetFriendlyTime(shield->Duration, 1);
    } else if (product.ProductType() == ProductType::TeamSlot) {
        _itemDescription->SetKey(description);
        // A team slot adds exactly one, so 3 teams show as 3 and 4.
        ShowChange(progress.Heroes->MainTeamsCount, 1);
    }
}

// There may be more or less room by now.
void ShopConfirmationDialog::OnFrame() {
    // The product is looked up by its id on each frame rather than kept as a pointer, so nothing
    // dangles if the catalogue is replaced. If the shop isn't ready or the product is gone, the
    // last text stays.
    if (_refillId.empty() || !Storefront::Ready()) return;
    const auto* const product = Storefront::Catalogue().Products.TryGetValue(_refillId);
    if (!product) return;
    const int32_t amount = Storefront::Shop().GetRefillAmount((*product)->As<RefillProductDefinition>());
    _amountText->SetKey("common.amount.highlighted", amount);
}

// Takes the gain, not the new value, and adds it up itself. The object that holds both labels is
// switched on here, so callers needn't do it.
void ShopConfirmationDialog::ShowChange(int32_t previousValue, int32_t gain) {
    _heroCapObjects->SetActive(true);
    _previousValue->SetText(std::to_string(previousValue));
    _nextValue->SetText(std::to_string(previousValue + gain));
}

void ShowShopConfirmationDialog(ActivityManager& screens, const ProductDefinition& productDefinition,
                                std::function<void()> onConfirmed) {
    // Copies the id, because the handler runs long after the reference to the definition was
    // passed in. The price is asked for at the press, not when the dialog opens.
    const auto price = [id = productDefinition.Id] { return Storefront::Shop().GetGoldPrice(id); };
    // Too little gold leads to the dialog for that and onConfirmed isn't called. This compares the
    // price only; other conditions of the purchase are left to onConfirmed.
    const std::function<void()> buy = screens.CloseThen(
        [=, &screens] { Storefront::Progress().Gold < price() ? ShowOutOfGoldDialog(screens) : Fire(onConfirmed); });
    auto& dialog = screens.MakeDialog<ShopConfirmationDialog>();
    dialog.ConfigureContent(productDefinition);
    screens.ShowDialog(ConfirmationTitle, dialog, DialogType::Normal,
                       {{Storefront::GemIcon(), Storefront::GemPrice(productDefinition.Id), buy, ButtonStyle::Green}});
}

// ---- battle items ----

void BuyBattleItemDialog::ConfigureContent(const std::string& itemId) {
    _itemId = itemId;
    _title->SetKey(Language::GetItemNameKey(itemId));
    _itemIcon->SetSprite(Storefront::ItemImage(itemId));
    _description->SetKey(Storefront::Screens().Configurations().GetItemDescription(itemId));
    _currentAmount->SetKey("shop.inventorycount",
                           "[#!]" + std::to_string(Storefront::Progress().Inventory->GetItemAmount(itemId)) + "[#]");
    // The handlers read _purchaseAmount when pressed, so each press starts from the current
    // amount. SetAmount keeps the result in range.
    _minusButton->OnClick = [this] { SetAmount(_purchaseAmount - 1); };
    _plusButton->OnClick = [this] { SetAmount(_purchaseAmount + 1); };
    // The id and the amount are copied into the closing callback, so the purchase doesn't depend
    // on the dialog's members once it closes.
    _mainButton->OnClick = [this] { Close([id = _itemId, amount = _purchaseAmount] { BuyBattleItems(id, amount); }); };
    // Comes last because it needs _itemId, and it fills in the counter, the price and the state of
    // the buttons for the first time.
    SetAmount(1);
}

// The single place that changes the amount, so the counter, both step buttons and the total always
// agree.
void BuyBattleItemDialog::SetAmount(int32_t amount) {
    // The upper limit is never below 1, which std::clamp needs, as its bounds must not be crossed.
    // If nothing can be bought, the amount stays at 1 with both step buttons off. With a limit of
    // 5, asking for 6 gives 5 and turns the plus button off.
    const int32_t most = std::max(CommonUtils::MaxBattleItemPurchase(_itemId, Storefront::Progress()), 1);
    _purchaseAmount = std::clamp(amount, 1, most);
    _counterText->SetText(std::to_string(_purchaseAmount));
    _minusButton->SetInteractable(_purchaseAmount > 1);
    _plusButton->SetInteractable(_purchaseAmount < most);
    // The total for all units: 3 units at 20 each show 60.
    _mainButton->SetContents({Storefront::GemIcon(), L(_purchaseAmount * Storefront::Shop().GetGoldPrice(_itemId))});
}

void ShowBuyBattleItemDialog(ActivityManager& screens, const std::string& itemId) {
    auto& dialog = screens.MakeDialog<BuyBattleItemDialog>();
    dialog.ConfigureContent(itemId);
    // The dialog brings its own main button, whose price changes with the amount, so none is
    // passed here.
    screens.ShowDialogWithoutButtons(ConfirmationTitle, dialog, DialogType::Normal);
}

// ---- bundles and chests ----

void BuyBundleDialog::ConfigureContent(const ProductDefinition& product,
                                       std::shared_ptr<const IGameTimer> rotationTimer) {
    _rotationTimer = std::move(rotationTimer);
    // The parent is switched rather than the label, so whatever surrounds the timer goes with it
    // when there is no rotation.
    _bundleTimer->Owner().Parent()->SetActive(_rotationTimer != nullptr);
    if (_rotationTimer) _bundleTimer->SetKey(_rotationTimer, 2);
    _bundleName->SetKey(Language::GetShopItemKey(product.Id));
    ShowArt(product.Id);

    // Null for a bundle, and the lines below use it to tell the two apart. Anything that is
    // neither a chest nor a bundle must not be passed in, since the contents are then read through
    // the bundle definition.
    const auto* const chest = product.TryAs<ChestProductDefinition>();
    _oddsInfoButton->Owner().SetActive(chest && Storefront::Catalogue().OddsDisplayEnabled);
    // The number of draws is part of the text key: a lowest count of 3 gives
    // "shop.bundledialog.chest.3", so each count that occurs needs a text of its own.
    _contentsText->SetKey(chest ? "shop.bundledialog.chest." + std::to_string(chest->GetLowestDrawCount())
                                : "shop.bundledialog.bundle");
    ShowContents(chest ? chest->Contents : product.As<BundleProductDefinition>().Contents);
    if (!chest) return;
    // The odds are worked out once here and kept in the handler, so it needs no reference to the
    // product afterwards.
    _oddsInfoButton->OnClick = [this,
                                odds = CommonUtils::GetItemOddsInfo(*chest, Storefront::Screens().Configurations())] {
        Storefront::Screens().ShowInformationBox("odds.chest.title", odds, _oddsInfoButton->Transform());
    };
}

// A product has either a plain sprite or an art template. With a template the sprite's object is
// hidden and a copy of the template is placed under _artParent, the button's variant being
// preferred if there is one. That variant alone isn't enough: without ArtTemplate the sprite is
// shown.
void BuyBundleDialog::ShowArt(const std::string& productId) {
    constexpr float ArtScale = 0.7f;
    const ShopBundleItemClientData looks = GetBundleLooks(productId);
    _artSprite->Owner().SetActive(!looks.ArtTemplate);
    _artSprite->SetSprite(looks.ItemSprite);
    if (!looks.ArtTemplate) return;
    (looks.ButtonArtTemplate ? looks.ButtonArtTemplate : looks.ArtTemplate)
        ->Instantiate(_artParent.Get())
        .Transform()
        .SetLocalScale(ArtScale);
}

// Up to seven in rows of four; more in two rows, which scroll. A single row has room for larger tiles and their names.
void BuyBundleDialog::ShowContents(const std::vector<EntityIdWithAmount>& contents) {
    const size_t count = contents.size();
    // Seven entries give four columns with rows of 4 and 3; eight give two rows of 4. Eight still
    // has the wide spacing and padding, nine and ten get 40 and 55, and from eleven on the padding
    // is 10 to leave room for the columns.
    _content->Constraint = count < 8 ? engine::GridConstraint::FixedColumnCount : engine::GridConstraint::FixedRowCount;
    _content->ConstraintCount = count < 8 ? 4 : 2;
    _content->Spacing.x = count < 9 ? 50 : 40;
    _content->Padding.Left = _content->Padding.Right = count < 9 ? 70 : count <= 10 ? 55 : 10;
    const bool oneRow = count <= 4;
    // Up to three tiles are enlarged, while exactly four are made slightly smaller to fit side by
    // side. From five on the scale is left alone.
    if (oneRow) _content->Owner().Parent()->Transform().SetLocalScale(count < 4 ? 1.15f : 0.9f);
    for (const EntityIdWithAmount& entry : contents) {
        auto& tile = _gridItem->Instantiate<GridItem>(&_content->Owner());
        // Entries without an id, such as plain resources, are named after their type.
        tile.Owner().SetName(entry.Id.value_or(NameOf(entry.Type)));
        tile.InScrollableList = true;
        tile.Init(entry, {.ShowName = oneRow, .OfferItem = true, .ForceRarity = true});
    }
}

void BuyBundleDialog::OnFrame() {
    // Runs on each frame, so the button goes soon after the timer stops. The check for an empty
    // list is needed because front() on one is undefined, and a dialog may have no buttons.
    if (_rotationTimer && !_rotationTimer->Ticking() && !Buttons.empty()) Buttons.front()->Owner().SetActive(false);
}

void ShowBuyBundleDialog(ActivityManager& screens, const ProductDefinition& productDefinition,
                         std::function<void()> purchaseProductAction, std::shared_ptr<const IGameTimer> rotationTimer) {
    const OperationResult verdict = Storefront::Shop().CanPurchaseProduct(productDefinition, true, false);
    // Only colours the price as the dialog opens. The button stays pressable whatever the verdict,
    // and BuyIfPossible decides at the press.
    const TextColor color = verdict == OperationResult::Ok              ? TextColor::Default
                            : verdict == OperationResult::NotEnoughGems ? TextColor::ResourceUnavailable
                                                                        : TextColor::FadedGrey;
    const std::function<void()> buy = screens.CloseThen(
        [id = productDefinition.Id, purchaseProductAction] { Storefront::BuyIfPossible(id, purchaseProductAction); });
    auto& dialog = screens.MakeDialog<BuyBundleDialog>();
    dialog.ConfigureContent(productDefinition, std::move(rotationTimer));
    screens.ShowDialog(ConfirmationTitle, dialog, DialogType::Normal,
                       {{Storefront::GemIcon(), color, L(Storefront::Shop().GetGoldPrice(productDefinition)), buy,
                         ButtonStyle::Green}});
}

void ShowProductSoldoutDialog(ActivityManager& screens) {
    screens.ShowSimpleDialog("ProductSoldout", "shop.soldout", "shop.soldout.message", DialogType::Normal,
                             {ButtonInfo("common.ok")});
}

// ---- gems and tokens ----

void ConsumeResourceDialog::ConfigureContent(int32_t owned, SpriteRef icon, const TextKey& message) {
    SetLoading(false);
    _message->SetKey(message);
    _icon->SetSprite(std::move(icon));
    _currentGems->SetText(std::to_string(owned));
}

// Loading also empties the last button, which is the one that confirms. Turning it off hides the
// indicator but doesn't bring the button's contents back.
void ConsumeResourceDialog::SetLoading(bool loading) {
    _loading->SetActive(loading);
    if (loading && !Buttons.empty()) Buttons.back()->SetContents({});
}

// Wraps a fixed amount in a function, so that both overloads share one implementation.
void ShowConsumeGoldConfirmationDialog(ActivityManager& screens, int32_t consumed, std::function<void()> onConfirmed) {
    ShowConsumeGoldConfirmationDialog(
        screens, [consumed] { return consumed; }, std::move(onConfirmed));
}

void ShowConsumeGoldConfirmationDialog(ActivityManager& screens, std::function<int32_t()> price,
                                       std::function<void()> onConfirmed) {
    auto& dialog = screens.MakeDialog<ConsumeResourceDialog>();
    // The amount owned is taken from the visible progress, the one that the rest of the screen
    // counts with, and is set once. The price on the button goes through Live instead, as a
    // function.
    dialog.ConfigureContent(screens.ProgressManager().VisibleProgress().Gems(), Storefront::GemIcon(),
                            "dialog.consumegems.message");
    screens.ShowDialog(ConfirmationTitle, dialog, DialogType::Normal,
                       {{Storefront::GemIcon(), Storefront::Live(std::move(price)),
                         screens.CloseThen(std::move(onConfirmed)), ButtonStyle::Green}});
}

void ShowLotteryTokenConfirmationDialog(ActivityManager& screens, const LotteryTokenItemConfiguration& lotteryItem,
                                        int32_t ownedAmount, std::function<void()> onConfirm) {
    // Two badges have a message of their own. Null stands for all other tokens and picks the
    // general message and title further down.
    const char* const tradeMessage = lotteryItem.Id == "lottery_assassin_badge" ? "dialog.veterantrade.message"
                                     : lotteryItem.Id == "lottery_zombie_badge" ? "dialog.zombietrade.message"
                                                                                : nullptr;
    const std::shared_ptr<engine::Sprite> image = Storefront::ItemImage(lotteryItem.Id);
    const engine::Handle<ConsumeResourceDialog> dialog = &screens.MakeDialog<ConsumeResourceDialog>();
    dialog->ConfigureContent(ownedAmount, image, tradeMessage ? tradeMessage : "dialog.consumegems.message");
    // Not wrapped in CloseThen, unlike the other confirmations: the dialog must stay to show the
    // loading state, so each way out closes it explicitly.
    const std::function<void()> trade =
        [&screens, dialog, onConfirm, productId = InventoryConfiguration::GetProductAssociatedToToken(lotteryItem.Id)] {
            const ShopLogic& shop = Storefront::Shop();
            GameProgressManager& game = screens.ProgressManager();
            // The order matters: with progress locked, MustWait is called only after closing, for
            // the notice it gives. The next line covers the case where it has to wait although
            // changes are allowed.
            if (!game.CanModifyProgress()) return dialog->Close([&game] { game.MustWait(); });  // which tells so
            if (game.MustWait()) return dialog->Close();
            if (!shop.CanBuyWithTokens(productId) ||
                shop.CanPurchaseProduct(productId, true, false) != OperationResult::Ok) {
                return dialog->Close([&screens] { screens.ShowLightweightNotification("common.error.generic"); });
            }
            TradeTokens(dialog, productId);
            // Called as soon as the trade has been started, not from its callback, so onConfirm
            // must not count on the received items.
            Fire(onConfirm);
        };
    screens.ShowDialog(tradeMessage ? "shop.bundledialog.title_trade" : ConfirmationTitle, *dialog, DialogType::Normal,
                       {{image, L(lotteryItem.AmountForSummon), trade, ButtonStyle::Green}});
}

// ---- giving something up; a callback for cancelling closes the dialog itself ----

void ShowConfirmDisableShieldDialog(ActivityManager& screens, std::function<void()> onConfirmed,
                                    std::function<void()> onCancelled) {
    screens.ShowSimpleDialog(
        "ConfirmDisableShield", "raids.shield.active", "dialog.pvp_shield.confirm_disabling",
        DialogType::DecisionNeeded,
        {{"common.cancel", std::move(onCancelled)},
         {"raids.shield.deactivate", screens.CloseThen(std::move(onConfirmed)), ButtonStyle::Red}});
}

void ShowConfirmPiggyBankTrashBagDialog(ActivityManager& screens, std::function<void()> onConfirmed,
                                        std::function<void()> onCancelled) {
    const auto explain = [&screens](engine::Transform& target) {
        screens.ShowInformationBox("piggybank.stash.trash", "piggybank.stash.trash.description", target);
    };
    // The parent activity is resumed before the event and the callback, so both run with it back
    // in place.
    const std::function<void()> recycle = [&screens, onConfirmed] {
        screens.ResumeParentActivity();
        screens.OnPiggyBankRecycled.Fire();
        Fire(onConfirmed);
    };
    screens.ShowSimpleDialogWithInfoButton(
        "ConfirmPiggyBankTrash", "piggybank.title", "dialog.piggybank.confirm_trash", DialogType::Normal, explain,
        {{"common.cancel", std::move(onCancelled)}, {"piggybank.stash.trash", recycle, ButtonStyle::Red}});
}

}  // namespace morvik
