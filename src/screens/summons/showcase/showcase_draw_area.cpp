/*
 * Runs the draw buttons of the summon showcase, with their prices, the daily timer and the ad
 * offer. UpdateDraw1 works out the whole area from the shop and the inventory and stores two
 * results: _canPlayDailySummon, which OnFrame compares with the shop to notice a change, and
 * _tenWithTokens, which the ten draw button reads when clicked. BindDrawButtons ties the clicks to
 * the activity's product.
 */
#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/shop/loot/summon_period.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/showcase/summon_showcase_activity.h"
#include "screens/summons/showcase/summon_showcase_view_controller.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

// The price that is called gems here is paid in the Gold resource type.
void ShowGemPrice(ResourceCount& cost, int32_t price) { cost.Configure(ResourceType::Gold, price, false, false, true); }
void ShowTokenPrice(ResourceCount& cost, const std::string& token, int32_t amount) {
    cost.ConfigureAsItem(token, amount, false, true, true);
}

}  // namespace

engine::Transform& SummonShowcaseViewController::DrawSingleButton() const { return _draw1Button->RectTransform(); }

void SummonShowcaseViewController::BindDrawButtons() {
    // The ids are copied into the handlers, so the buttons have to be bound again if the activity
    // turns to another product.
    const std::string single = _activity->Product().Id, ten = _activity->Product().Bulk10ProductId();
    _draw1Button->OnClick = [this, single] { _activity->TryDrawLottery(single, true); };
    // The flag is read at the moment of the click, so it is the one that UpdateDraw1 stored last
    // and matches the price on the button.
    _draw10Button->OnClick = [this, ten] { _activity->TryDrawLottery(ten, _tenWithTokens); };
    _drawAdButton->OnClick = [this, single] { _activity->TryShowAdAndDrawLottery(single); };
}

void SummonShowcaseViewController::OnFrame() {
    if (_activity->Manager().ShowsInformationBox()) Carousel().StayForNow();  // it tells of who stands there
    // Without valid progress there is no state to ask, so the shop is left alone until it is back.
    if (!_activity->ProgressManager().HasValidGameProgress()) return;
    // UpdateDraw1 stores the new answer, so the area is redone once for each change and not in
    // every frame.
    if (_activity->ShopLogic().CanPlayDailyFreeSummon() != _canPlayDailySummon) UpdateDraw1();
}

bool SummonShowcaseViewController::IsFreeDraw() const {
    // Uses the stored answer, so it is only as fresh as the last UpdateDraw1.
    return (IsDailySummon() && _canPlayDailySummon) ||
           _activity->ShopLogic().IsFreeTutorialSummon(_activity->Product().Id);
}

void SummonShowcaseViewController::UpdateDraw1() {
    const ShopLogic& shop = _activity->ShopLogic();
    const ItemsInventory& inventory = *_activity->Progress().Inventory;
    const LotteryProductDefinition& product = _activity->Product();
    const LotteryProductDefinition& ten = _activity->GetShopLotteryProduct(product.Bulk10ProductId());
    // Has to be stored before IsFreeDraw and ShowDailyTimer, which both read it.
    _canPlayDailySummon = shop.CanPlayDailyFreeSummon();

    const bool free = IsFreeDraw();
    // A free draw goes before tokens, so tokens are not offered as the price while one is open.
    const bool withTokens = !free && shop.CanBuyWithTokens(product);
    const std::string token = product.GetLotteryToken(inventory, shop);
    // The order matters: ShowOwnedTokens writes over the same objects that ShowDailyTimer has just
    // set.
    ShowDailyTimer();
    if (!free && inventory.GetItemAmount(token) > 0) ShowOwnedTokens(token);

    _draw1Cost->Owner().SetActive(!free);
    _draw1DailyFree->SetActive(free);
    _draw1Button->SetStyle(free || withTokens ? ButtonStyle::Claim : ButtonStyle::SummonGold);
    withTokens ? ShowTokenPrice(*_draw1Cost, token, shop.GetTokensRequiredForSummon(product))
               : ShowGemPrice(*_draw1Cost, shop.GetGoldPrice(product));
    // The free draw itself is the 1 in the sum: with 2 extras the text is "lottery.draw2" with 3,
    // with none "lottery.draw1" with 1.
    const int32_t dailyExtras = IsDailySummon() && _canPlayDailySummon ? shop.ExtraFreeDailySummons() : 0;
    _draw1DailyAmount->SetKey(dailyExtras > 0 ? "lottery.draw2" : "lottery.draw1", std::to_string(1 + dailyExtras));

    const auto& specialTokens = InventoryConfiguration::SpecialLotteryTokenIds;
    // The promise appears only when the draw would really be paid with one of the special tokens.
    const bool guaranteed = withTokens && _activity->Lottery().NewEpicAndLegendaryTokensEnabled &&
                            std::ranges::find(specialTokens, token) != specialTokens.end();
    _guaranteedObject->SetActive(guaranteed);
    if (guaranteed)
        _guaranteedText->SetFormatKey("$$$$", TextKey("lottery.guaranteed"),
                                      TextKey(Language::GetRarityName(ShopLogic::GetGuaranteedSummonRarity(token))));

    const int32_t tokensForTen = shop.GetTokensRequiredForSummon(ten);
    // Ten draws are not priced in a special token that runs short: with 3 of them and 10 needed,
    // the button shows gems even if the shop would accept tokens. For the default token the shop's
    // own answer is enough.
    const bool shortOfSpecial = token != product.DefaultLotteryToken() && inventory.GetItemAmount(token) < tokensForTen;
    _tenWithTokens = !free && shop.CanBuyWithTokens(ten) && !shortOfSpecial;
    _tenWithTokens ? ShowTokenPrice(*_draw10Cost, token, tokensForTen)
                   : ShowGemPrice(*_draw10Cost, shop.GetGoldPrice(ten));

    // The ad button takes the place of the single draw button, and only for a daily summon that is
    // neither free nor payable with tokens.
    const bool showAd = !free && !withTokens && IsDailySummon() && _activity->CanViewFreeSummonAd();
    _draw1Button->Owner().SetActive(!showAd);
    _draw1Contents->SetActive(!showAd);
    _drawAdButton->Owner().SetActive(showAd);
    UpdateAdButtonIcon();

    // Once the period is over both buttons are disabled but stay visible; an open free draw keeps
    // them enabled.
    const bool ended = !free && HasSummonEnded(_activity->Progress(), product);
    for (const auto& button : {_draw1Button, _draw10Button}) button->SetActive(!ended);
}

void SummonShowcaseViewController::ShowDailyTimer() {
    const ShopLogic& shop = _activity->ShopLogic();
    // The timer is of use only for the daily summon, and a free tutorial draw hides it even there.
    _freeLotteryTimerObject->SetActive(IsDailySummon() && !shop.IsFreeTutorialSummon(_activity->Product().Id));
    _freeLotteryTimerText->SetKey("lottery.magic.dailyfree");
    // Either this text shows that the draw is free now, or the parts below show the time until the
    // next one.
    _freeLotteryTimerText->Owner().SetActive(_canPlayDailySummon);
    _freeLotteryTimerFriendly->SetFriendlyTime(shop.FreeDailySummonTimer().SecondsLeft(), 2);
    for (engine::Object* part :
         {_nextFreeText.Get(), _freeLotteryTimerClock.Get(), &_freeLotteryTimerFriendly->Owner()})
        part->SetActive(!_canPlayDailySummon);
}

// In the timer's place.
void SummonShowcaseViewController::ShowOwnedTokens(const std::string& token) {
    const int32_t owned = _activity->Progress().Inventory->GetItemAmount(token);
    const int32_t required = _activity->ShopLogic().GetTokensRequiredForSummon(_activity->Product());
    // Needed because ShowDailyTimer switches the whole object off for summons other than the daily
    // one.
    _freeLotteryTimerObject->SetActive(true);
    for (engine::Object* part :
         {_nextFreeText.Get(), _freeLotteryTimerClock.Get(), &_freeLotteryTimerFriendly->Owner()})
        part->SetActive(false);
    _freeLotteryTimerText->Owner().SetActive(true);
    // The requirement is added only while it is not met: 3 owned of 10 reads "3/10", 12 owned
    // reads "12". The text key contains the token id, so every token shown here needs a text of
    // its own.
    _freeLotteryTimerText->SetKey("lottery.owned." + token,
                                  std::to_string(owned) + (owned < required ? "/" + std::to_string(required) : ""));
}

void SummonShowcaseViewController::UpdateAdButtonIcon() {
    // Just one of the two objects is on at a time.
    _adIconObject->SetActive(!_activity->WatchingAd());
    _adLoadingObject->SetActive(_activity->WatchingAd());
}

}  // namespace morvik
