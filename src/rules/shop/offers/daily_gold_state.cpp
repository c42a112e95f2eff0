/*
 * Runs the daily gold deal: a period with a limited stock of one product, and a chest for the
 * player who buys all of it. Init connects the state to the game and starts the first period.
 * Sales then move the stock into the purchase count until the chest is pending, and a claim
 * settles the period and calls CatchUp. What is bought and claimed is also kept per product,
 * through HistoryOf. The shop's own entry for collecting the chest stands at the end.
 */
#include "rules/shop/offers/daily_gold_state.h"

#include <algorithm>

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(DailyGoldStateByOfferId) = {
    MEMBER(OfferId),
    MEMBER(PurchasesCount, Optional),
    MEMBER(ClaimedContents, Optional),
};
// _gameProgress and _rotation are not listed here, so Init has to set them before anything else is
// called on a loaded state.
MODEL_MEMBERS(DailyGoldState) = {
    MEMBER(_purchasesCount),
    MEMBER(_timer),
    MEMBER(_currentLimit),
    MEMBER(_lastClaimedChestContents, Optional),
    MEMBER(_index, Optional),
    MEMBER(_hasPendingChestToClaim, Optional),
    MEMBER(ChestForCurrentRotationClaimed, Optional),
    MEMBER(CurrentPurchasesToUnlockChest, Optional),
    MEMBER(LastDailyGoldStateByOfferId, Optional, MappedBy("offerId")),
};

void DailyGoldState::Init(GameProgress& progress, const std::vector<DailyGoldRotationElement>& rotation,
                          bool firstTime) {
    _gameProgress = &progress;
    _rotation = &rotation;
    _timer.Init(progress);
    // A state that has been played before keeps its timer and counts; only a new one gets a period
    // here.
    if (!firstTime || progress.Config->Shop->DisableDailyGoldAfterCurrentRotation) return;
    LastDailyGoldStateByOfferId.emplace();
    StartPeriod(0);
}

void DailyGoldState::StartPeriod(int64_t timeAdjustment) {
    const DailyGoldRotationElement& element = CurrentElement();
    _timer.Start(element.Duration, 0, timeAdjustment, false);
    _purchasesCount = 0;
    ChestForCurrentRotationClaimed = false;
    _currentLimit = element.LimitPerCycle;
    CurrentPurchasesToUnlockChest = element.LimitPerCycle;
    _gameProgress->RecordChange(NewDailyOfferStarted());
}

// Only a deal that never began starts here: one that has ended can no longer be shown.
void DailyGoldState::CatchUp() {
    if (_timer.Ticking() || _rotation->empty()) return;
    // The flag stays set after this event, so CanCollectRewardChest still answers true and the
    // chest can be claimed later.
    if (_hasPendingChestToClaim)
        return _gameProgress->RecordChange(DailyGoldChestExpiredEvent(DailyGoldChestRewards()));
    if (!CanBeShown()) return;

    int64_t overdue = Mod(_gameProgress->Time - _timer.EndTime(), CurrentElement().Duration);
    // Leaves the deal unstarted and sold out, since SoldOut reads a limit of 0.
    if (overdue < 0) {
        _currentLimit = 0;
        return;
    }
    // Walks the rotation until an element covers the present moment, so each Duration must be
    // positive. With 30 overdue and next durations of 20 and 50, overdue goes 30, 10, -40, and the
    // second is chosen.
    while (overdue >= 0) {
        _index = (_index + 1) % static_cast<int32_t>(_rotation->size());
        overdue -= CurrentElement().Duration;
    }
    HistoryOf(CurrentProductId()) = {.OfferId = CurrentProductId(), .PurchasesCount = 0, .ClaimedContents = {}};
    // Turns what is left of the element into how long ago it began: -40 of 50 gives 40 - 50 = -10.
    StartPeriod(-overdue - CurrentElement().Duration);
}

// A new player sees his starter offers first.
bool DailyGoldState::CanBeShown() const {
    const ShopConfiguration& config = *_gameProgress->Config->Shop;
    if (!config.DailyGoldEnabled || _rotation->empty() || _timer.Finished()) return false;
    // With the switch on, a running deal may finish, but nothing new is shown.
    if (config.DisableDailyGoldAfterCurrentRotation && !_timer.Active()) return false;
    const ShopLogic& shop = *_gameProgress->Shop;
    return _purchasesCount > 0 || shop.StarterOfferPurchased() || shop.NonStarterPlayerProgressOfferShown() ||
           shop.AllStarterOffersShown();
}

const DailyGoldRotationElement& DailyGoldState::CurrentElement() const { return RowOrLast(*_rotation, _index); }
const std::string& DailyGoldState::CurrentProductId() const { return CurrentElement().ProductId; }

const ProductDefinition& DailyGoldState::CurrentProduct() const {
    return _gameProgress->Config->Shop->GetProduct(CurrentProductId());
}

const DailyGoldState::Entities& DailyGoldState::DailyGoldChestRewards() const {
    return CurrentElement().DailyGoldChestRewards;
}

// A deal that never began has no chest, though its 0 purchases are all that it asks for.
bool DailyGoldState::CanCollectRewardChest() const {
    if (_rotation->empty()) return false;
    return _hasPendingChestToClaim ||
           (_timer.Active() && _purchasesCount == CurrentPurchasesToUnlockChest && !ChestForCurrentRotationClaimed);
}

DailyGoldStateByOfferId& DailyGoldState::HistoryOf(const std::string& offerId) {
    auto& history = LastDailyGoldStateByOfferId ? *LastDailyGoldStateByOfferId : LastDailyGoldStateByOfferId.emplace();
    // The dictionary is mapped by offerId, so the entry must carry the same id as its key.
    if (!history.ContainsKey(offerId)) history.Add(offerId, {}).OfferId = offerId;
    return history.Item(offerId);
}

void DailyGoldState::OnProductSold(const std::string& productId) {
    if (_rotation->empty() || productId != CurrentProductId()) return;
    // Once the chest is earned, further sales no longer touch the counts. With a limit of 3, the
    // third sale leaves 0 in stock and 3 purchases, which earns it.
    if (_currentLimit > 0 && !CanCollectRewardChest()) {
        _currentLimit--;
        _purchasesCount++;
        HistoryOf(productId).PurchasesCount++;
    }
    // CanCollectRewardChest also reads this flag, so a chest that is already pending stays
    // pending.
    _hasPendingChestToClaim = CanCollectRewardChest();
}

void DailyGoldState::OnDailyGoldChestClaim(const Entities& contents) {
    _lastClaimedChestContents = contents;
    if (!_hasPendingChestToClaim) _purchasesCount = 0;
    ChestForCurrentRotationClaimed = true;
    _hasPendingChestToClaim = false;
    // Must precede CatchUp, which can move _index and with it CurrentProductId.
    DailyGoldStateByOfferId& history = HistoryOf(CurrentProductId());
    history.PurchasesCount = _purchasesCount;
    history.ClaimedContents = contents;
    CatchUp();
}

// ---- the shop's side ----

void ShopLogic::CollectDailyGoldChestRewards() {
    GLH::Assert(DailyGoldState->CanCollectRewardChest());
    const Entities& rewards = DailyGoldState->DailyGoldChestRewards();
    // The rewards are handed out before the claim is noted, because the claim clears the pending
    // flag and may move the rotation on.
    DonateEntities(rewards);
    DailyGoldState->OnDailyGoldChestClaim(rewards);
}

}  // namespace morvik
