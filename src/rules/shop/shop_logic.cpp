/*
 * Sets up the state of the shop and later lets its parts catch up. The pointers to the game
 * progress and the shop configuration are not among the model members, so Init sets them before
 * anything else. For a new game Init then creates the state objects, and in both cases it
 * initialises them and the timers; for a loaded game the objects have to be there already. CatchUp
 * works on the same objects and therefore needs Init to have run.
 */
#include "rules/shop/shop_logic.h"

#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/bundle_states.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(TransactionInfo) = {MEMBER(TransactionId), MEMBER(ProductId), MEMBER(Time)};

// FacebookRewardReceived has to stay in this list: it is what stops the gems for connecting the
// account from being paid again in a later session.
MODEL_MEMBERS(ShopLogic) = {
    MEMBER(_freeDailySummonTimer),
    MEMBER(_freeSummonAdTimer),
    MEMBER(_firstSpenderSummons),
    MEMBER(_lastSummonedEntity, Optional),
    MEMBER(_shownPlayerProgressOffers),
    MEMBER(_shownLevelProgressOffers),
    MEMBER(_lastRichOfferTime, Optional),
    MEMBER(_lastStarterOfferTime, Optional),
    MEMBER(_richOfferPurchased, Optional),
    MEMBER(_starterOfferPurchased, Optional),
    MEMBER(_lastTournamentOfferStartTime, Optional),
    MEMBER(_eligibleForReturningUserOffer),
    MEMBER(_specialSummonOfferState),
    MEMBER(_automaticallyRecurringOfferState),
    MEMBER(_automaticallyRecurringCheapOfferState),
    MEMBER(_calendarOfferState),
    MEMBER(_specialDayOfferState),
    MEMBER(_playerProgressOfferState),
    MEMBER(_levelProgressOfferState),
    MEMBER(_specialSummonSecondOfferState),
    MEMBER(_hasExpensivePurchase, Optional),
    MEMBER(VipPackageState),
    MEMBER(DailyGoldState),
    MEMBER(_pendingPayloads, MappedBy("productId")),
    MEMBER(_scheduledLotteryState),
    MEMBER(_mercenaryLotteryState),
    MEMBER(_masterworkLotteryState),
    MEMBER(_allianceOpsLotteryState),
    MEMBER(_zombieLotteryState),
    MEMBER(_season2LotteryState),
    MEMBER(_legendsLotteryState),
    MEMBER(_monsterIslandLotteryState),
    MEMBER(_musicLotteryState),
    MEMBER(_challengeLotteryState),
    MEMBER(_costumeLotteryState),
    MEMBER(_firstTimeGoldPurchaseTimestamps),
    MEMBER(_offerGroupStates, MappedBy("groupId")),
    MEMBER(PiggyBankState),
    MEMBER(MonthlyOfferRotationState),
    MEMBER(WeeklyOfferRotationState),
    MEMBER(Slot1RotationState),
    MEMBER(Slot2RotationState),
    MEMBER(Slot3RotationState),
    MEMBER(LotteryFeaturedRotationState),
    MEMBER(EventBundleState),
    MEMBER(SecondEventBundleState),
    MEMBER(WarBundleState),
    MEMBER(BattleItemBundleState),
    MEMBER(EmblemBundlesRotationState),
    MEMBER(Transactions),
    MEMBER(EstimatedDollarsSpent, Optional),
    MEMBER(FacebookRewardReceived),
    MEMBER(HeroRosterCapPurchasesCount),
    MEMBER(WeaponRosterCapPurchasesCount),
    MEMBER(PurchasedTeamSlotsCount),
};

// Has to run before Init goes through these objects. A new state needs an entry here, one in
// MODEL_MEMBERS and a call in Init, and a call in CatchUp if it has something to catch up with.
void ShopLogic::CreateStates() {
    // The fold calls Create on each argument from left to right; the arguments may be of different
    // types, which a plain loop could not handle.
    const auto create = [](auto&... states) { (states.Create(), ...); };
    create(Slot1RotationState, Slot2RotationState, Slot3RotationState, LotteryFeaturedRotationState,
           MonthlyOfferRotationState, WeeklyOfferRotationState);
    create(EventBundleState, SecondEventBundleState, WarBundleState, BattleItemBundleState, EmblemBundlesRotationState);
    create(_specialSummonOfferState, _automaticallyRecurringOfferState, _automaticallyRecurringCheapOfferState,
           _calendarOfferState, _specialDayOfferState, _playerProgressOfferState, _levelProgressOfferState,
           _specialSummonSecondOfferState);
    create(_scheduledLotteryState, _mercenaryLotteryState, _masterworkLotteryState, _allianceOpsLotteryState,
           _zombieLotteryState, _season2LotteryState, _legendsLotteryState, _monsterIslandLotteryState,
           _musicLotteryState, _challengeLotteryState, _costumeLotteryState);
    create(VipPackageState, DailyGoldState, PiggyBankState);
}

void ShopLogic::Init(GameProgress& gameProgress, bool firstTime) {
    _gameProgress = &gameProgress;
    // Takes the address of the shop configuration, so that object has to stay in place for as long
    // as the shop is used.
    _config = &*gameProgress.Config->Shop;
    // Only a new game starts from fresh objects; a loaded one brings its own, with their progress.
    if (firstTime) CreateStates();

    Slot1RotationState->Init(gameProgress, _config->Slot1Rotation, firstTime, false);
    Slot2RotationState->Init(gameProgress, _config->Slot2Rotation, firstTime, false);
    Slot3RotationState->Init(gameProgress, _config->Slot3Rotation, firstTime, false);
    LotteryFeaturedRotationState->Init(gameProgress, _config->Lottery.FeaturedRotation, firstTime, true);
    EventBundleState->Init(gameProgress);
    SecondEventBundleState->Init(gameProgress);
    WarBundleState->Init(gameProgress);
    BattleItemBundleState->Init(gameProgress, _config->BattleItemBundleRotationConfig,
                                ProductRotationSlot::BattleItemBundle);
    EmblemBundlesRotationState->Init(gameProgress, _config->EmblemBundleRotationConfig,
                                     ProductRotationSlot::EmblemBundle);
    MonthlyOfferRotationState->Init(gameProgress, _config->MonthlyOfferRotation, firstTime, false);
    WeeklyOfferRotationState->Init(gameProgress, _config->WeeklyOfferRotation, firstTime, false);
    // The offer states are reached by type, so one whose type is missing from OfferSlotOrder would
    // not be initialised by this loop.
    for (const OfferType type : OfferSlotOrder) OfferSlot(type).Init(gameProgress);
    VipPackageState->Init(gameProgress);
    // ScheduledLotteryTypes drives both this loop and the one in CatchUp, so a lottery type listed
    // there gets both steps.
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) LotteryState(type).Init(gameProgress);
    DailyGoldState->Init(gameProgress, _config->DailyGoldRotation, firstTime);
    PiggyBankState->Init(gameProgress, firstTime);

    _freeDailySummonTimer.Init(gameProgress);
    _freeSummonAdTimer.Init(gameProgress);
    // The timers are started only for a new game; doing it at every Init would begin the waiting
    // times anew each time the game is loaded.
    if (firstTime) {
        _freeDailySummonTimer.Start(_config->Lottery.FreeDailySummonWaitingTime, 0, 0, false);
        _freeSummonAdTimer.Start(_config->Lottery.FreeAdSummonWaitingTime, 0, 0, false);
    }
}

// Covers part of the states: the two event bundles, the offer slots and the piggy bank are
// initialised above but have no step here.
void ShopLogic::CatchUp() {
    Slot1RotationState->CatchUp();
    Slot2RotationState->CatchUp();
    Slot3RotationState->CatchUp();
    LotteryFeaturedRotationState->CatchUp();
    WarBundleState->CatchUp();
    BattleItemBundleState->CatchUp();
    EmblemBundlesRotationState->CatchUp();
    MonthlyOfferRotationState->CatchUp();
    WeeklyOfferRotationState->CatchUp();
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) LotteryState(type).CatchUp();
    DailyGoldState->CatchUp();
    VipPackageState->CatchUp();
}

}  // namespace morvik
