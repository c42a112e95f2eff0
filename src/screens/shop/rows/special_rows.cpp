/*
 * Fills three special rows of the shop: the gem deal with its chest, the season pass and the extra
 * builder. A row gets its click handlers from Init or Configure, and that call ends in the row's
 * own refresh, which can be run again at any time. The refreshes read the state of the shop and
 * the store anew through Storefront, so a row follows whatever holds at that moment. The gem deal
 * is the most involved, as one button both sells the packs and hands out the chest.
 */
#include "screens/shop/rows/special_rows.h"

#include "client/content/localisation/language.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/hud/overlay_controller.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/entities/shop_texts.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(DailyGoldButton) = {FIELD(_rotationTimer),     FIELD(_extraValueText),   FIELD(_progressText),
                                     FIELD(_description),       FIELD(_dailyRewardsText), FIELD(_goldAmount),
                                     FIELD(_buyButton),         FIELD(_infoButton),       FIELD(_chestButton),
                                     FIELD(_soldOutText),       FIELD(_indicator),        FIELD(_glow),
                                     FIELD(_progressSlider),    FIELD(_dailyGoldIcon),    FIELD(_chestIcon),
                                     FIELD(_imagesToGrayscale), FIELD(_descriptionColor)};
COMPONENT_FIELDS(ShopItemValorPass) = {FIELD(_timer), FIELD(_priceText), FIELD(_buyButton)};
COMPONENT_FIELDS(ShopExtraBuilderItem) = {FIELD(_buyButton), FIELD(_infoButton), FIELD(_icon),
                                          FIELD(_unavailableObjects)};

// ---- the deal on gems ----

void DailyGoldButton::Init(std::function<void()> onBuyButtonClick, std::function<void()> collectChestClick,
                           std::function<void(engine::Transform&)> onInfoButtonClick) {
    // Both handlers are kept, because UpdateProduct decides on each refresh which of them the one
    // buy button runs. They must be in place before the call to UpdateProduct below.
    _buyButtonClick = std::move(onBuyButtonClick);
    _collectChestClick = std::move(collectChestClick);
    // The info button and the chest share one handler, and each passes its own transform, so the
    // handler knows which was tapped. The lambda copies the pointer and the handler, as both the
    // loop variable and the parameter are gone by the time of a tap.
    for (CustomButton* button : {&*_infoButton, &*_chestButton})
        button->OnClick = [=] { onInfoButtonClick(button->Transform()); };
    UpdateProduct();
}

void DailyGoldButton::UpdateProduct() {
    const DailyGoldState& deal = Storefront::Shop().DailyGold();
    // The row has three phases. While a chest waits, the button claims it; otherwise, while stock
    // is left, the button sells; once the stock is gone and no chest waits, `over` holds, and the
    // row turns grey and loses its button.
    const bool soldOut = deal.SoldOut(), chest = deal.CanCollectRewardChest(), over = soldOut && !chest;
    const bool canSell = Storefront::Store().CanMakePurchases();
    // A waiting chest keeps the row on screen even when the deal itself may no longer be shown.
    Owner().SetActive(deal.CanBeShown() || chest);
    // A hidden row is left unfilled. The refresh that shows it again runs through all the steps
    // below, so nothing stale remains.
    if (!Owner().Active()) return;

    ShowOffer(deal.CurrentProductId());
    Storefront::ShowCountdown(*_rotationTimer, deal.Timer());
    _indicator->SetActive(!soldOut && !Storefront::Screens().OverlayController().GetNewDailyOfferSeen());
    _soldOutText->SetActive(over);
    _glow->SetActive(!soldOut);
    for (const auto& image : _imagesToGrayscale) Storefront::SetGrey(*image, over);

    _description->SetKey(chest ? TextKey("shop.dailygold.description_completed")
                               : TextKey("shop.dailygold.description", deal.CurrentPurchasesToUnlockChest));
    _description->InnerText().SetColor(over ? Color::White : _descriptionColor);
    _dailyRewardsText->SetColor(over ? TextColor::FadedGrey : TextColor::BrightYellow);
    _progressText->SetFormatKey("common.value_and_max_spaces", deal.PurchasesCount(),
                                deal.CurrentPurchasesToUnlockChest);
    // The limits follow the deal's current goal, so they are set before the value. With 2 of 5
    // packs bought, the slider runs from 0 to 5 and stands at 2.
    _progressSlider->SetLimits(0, static_cast<float>(deal.CurrentPurchasesToUnlockChest));
    _progressSlider->SetValue(static_cast<float>(deal.PurchasesCount()));

    _buyButton->Owner().SetActive(!over);
    // The store's price is asked for only when a pack can be sold. Without a working store and
    // without a chest the button gets an empty text.
    if (canSell && !chest) {
        Storefront::ShowStorePrice(*_buyButton, deal.CurrentProductId());
    } else {
        _buyButton->SetContents({chest ? TextKey("common.claim") : TextKey()});
    }
    _buyButton->SetStyle(chest ? ButtonStyle::Claim : ButtonStyle::Green);
    // Claiming needs no store, so a waiting chest keeps the button usable even while purchases are
    // impossible.
    _buyButton->SetInteractable(canSell || chest);
    // The handler changes together with the text and the style above, all by `chest`, so the
    // button does what it says.
    _buyButton->OnClick = chest ? _collectChestClick : _buyButtonClick;
    // Comes after the price, style and state have been set, so that they don't overwrite what it
    // puts on the button.
    if (!over) Storefront::ShowIfOnOrder(*_buyButton, deal.CurrentProductId());
}

void DailyGoldButton::ShowOffer(const std::string& productId) {
    const auto& offer = Storefront::Catalogue().GetProduct(productId).As<OfferProductDefinition>();
    const std::string& reference = Storefront::Looks().GemsReferenceProduct;
    // The discount is worked out against a reference pack, so the prices of both products are
    // looked up.
    const CommonUtils::OfferPrices prices{reference, Storefront::Store().GetPrice(reference),
                                          Storefront::Store().GetPrice(productId)};
    const TextKey discount = CommonUtils::GetDiscountPercentage(offer, Storefront::Rules(), prices, false, false);
    _extraValueText->SetKey(discount);
    // The plate behind the number is its parent. It is hidden along with an empty text, or a bare
    // plate would remain.
    _extraValueText->Owner().Parent()->SetActive(!Language::GetText(discount).empty());
    // Only the first entry of the contents is shown as the amount; an offer without contents shows
    // 0.
    _goldAmount->SetKey("shop.gemproduct", offer.Contents.empty() ? 0 : offer.Contents.front().Amount);

    // The looks are optional, as is each icon in them. Where one is missing, the image keeps the
    // sprite that it already has.
    const DailyGoldClientData* const looks = FindClientData(Storefront::Looks().DailyGoldItemsClientData, productId);
    if (looks && looks->GoldIcon) _dailyGoldIcon->SetSprite(looks->GoldIcon);
    if (looks && looks->ChestIcon) _chestIcon->SetSprite(looks->ChestIcon);
}

// ---- the season's pass ----

void ShopItemValorPass::Init(std::function<void()> onBuyClick) {
    _buyButton->OnClick = std::move(onBuyClick);
    Refresh();
}

void ShopItemValorPass::Refresh() {
    const ChallengeSeasonState& season = *Storefront::Progress().ChallengeSeason;
    const ChallengeSeasonsEntry* const entry = season.CurrentChallengeSeasonEntry();
    // Between seasons there is no entry, and the row keeps its last texts.
    if (!entry) return;
    const InAppPurchasesManager& store = Storefront::Store();
    // The timer gets the time left, not the end: with an end at 5000 and the game at 4400 it
    // starts from 600.
    _timer->SetKey(std::make_shared<ClientTimer>(entry->EndTime() - Storefront::Progress().Time), 2);
    _buyButton->SetInteractable(store.CanMakePurchases() && season.CanPurchaseSeasonBundle());
    _buyButton->SetContents({season.SeasonPassPurchased ? "challengeseason.pass.upgrade" : "button.get"});
    // While the pass itself can be bought, its price is shown as the lowest one. Otherwise the
    // price is that of the upgrade, and this branch is also taken when the store can't sell.
    if (store.CanMakePurchases() && season.CanPurchaseSeasonPass()) {
        _priceText->SetKey("shop.vip.from_price", store.GetFormattedPrice(ShopLogic::SeasonPassProductId));
    } else {
        _priceText->SetKey("shop.only", store.GetFormattedPrice(ShopLogic::SeasonBundleUpgradeProductId));
    }
    // Runs after the price was written, since a pass on order must end up without one.
    if (Storefront::ShowIfOnOrder(*_buyButton, ShopLogic::SeasonPassProductId)) _priceText->SetKey(TextKey());
}

// ---- the builder ----

void ShopExtraBuilderItem::Configure(const ProductDefinition& product, std::function<void()> onClick) {
    // Has to be set before UpdateProduct, which does nothing while the id is empty.
    _productId = product.Id;
    _infoButton->OnClick = [this] {
        Storefront::Screens().ShowInformationBox("", "shop.extrabuilder.tooltip", _infoButton->Transform());
    };
    _buyButton->OnClick = std::move(onClick);
    _icon->SetSprite(CommonIcons::GetIcon(IconType::BaseBuilder));
    UpdateProduct();
}

void ShopExtraBuilderItem::UpdateProduct() {
    if (_productId.empty()) return;
    // The store must know the product for it to be on sale; a null result brings up the
    // unavailable objects.
    const bool sold = Storefront::Store().GetInAppPurchase(_productId) != nullptr;
    _unavailableObjects->SetActive(!sold);
    // The button's text and state are left as they were, since there is no price to show.
    if (!sold) return;
    const bool active = Storefront::Shop().ExtraBuilderEnabled();
    // An active subscription replaces the price, and the next line locks the button, so it can't
    // be bought twice from here.
    active ? _buyButton->SetContents({"shop.subscribed"}) : Storefront::ShowStorePrice(*_buyButton, _productId);
    _buyButton->SetInteractable(!active);
}

}  // namespace morvik
