/*
 * Keeps track of how far the player has come in a scheduled lottery and towards its bonus chests,
 * and gives the shop its access to these states. A state stores just the id of a period and looks
 * up the entry and its product in the configuration whenever it is asked. A period has to be
 * started before summons count for it; they then raise a count that collecting a chest lowers
 * again. Collecting takes two calls: the first checks and pays, the second has the random and
 * hands out the loot. The last methods find the start time of promoted summons.
 */
#include "rules/shop/loot/scheduled_lottery_state.h"

#include <algorithm>

#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"

namespace morvik {

// _gameProgress is not among the members, so Init has to set it on each state before a started
// period can be looked up.
MODEL_MEMBERS(ScheduledLotteryState) = {
    MEMBER(_currentScheduleId),
    MEMBER(_summonCount),
    MEMBER(_collectedChestsCount),
};
MODEL_MEMBERS(LegendsLotteryState) = {};

// A state does not know which schedule is its own: the first that has the id answers.
const ScheduledLotteryEntry* ScheduledLotteryState::Schedule() const {
    if (_currentScheduleId.empty()) return nullptr;
    using enum ScheduledLotteryType;
    const LotteryConfiguration& lottery = _gameProgress->Config->Shop->Lottery;
    // The order matters only if two types use the same id: one found under both Normal and Legends
    // resolves to Normal here.
    for (const ScheduledLotteryType type : {Normal, Mercenary, AllianceOps, Zombie, Season2, Legends, MonsterIsland,
                                            Music, Challenge, Costume, Masterwork}) {
        if (const ScheduledLotteryEntry* period = lottery.GetEntry(type, _currentScheduleId)) return period;
    }
    return nullptr;
}

// Looks among the Legends entries alone, so an id that another type uses too still gives the
// Legends period.
const ScheduledLotteryEntry* LegendsLotteryState::Schedule() const {
    if (CurrentScheduleId().empty()) return nullptr;
    return _gameProgress->Config->Shop->Lottery.GetEntry(ScheduledLotteryType::Legends, CurrentScheduleId());
}

// Goes through the virtual Schedule(), so the Legends lookup applies here too. Null means either
// that there is no period or that it is not running now.
const ScheduledLotteryEntry* ScheduledLotteryState::ActiveSchedule() const {
    const ScheduledLotteryEntry* period = Schedule();
    return period && period->IsActive(_gameProgress->Time) ? period : nullptr;
}

// Built on Schedule() and not on ActiveSchedule(), so the chest queries still have their product
// after the period has ended.
const LotteryProductDefinition* ScheduledLotteryState::ProductDefinition() const {
    const ScheduledLotteryEntry* period = Schedule();
    const auto product = period ? GLH::Lookup(_gameProgress->Config->Shop->Products, period->ProductId) : nullptr;
    return product ? &product->As<LotteryProductDefinition>() : nullptr;
}

// Compares the summon's single product id, not its own id, with the period's product. A product
// that is no lottery never matches.
bool ScheduledLotteryState::IsScheduleOfProduct(const morvik::ProductDefinition& product) const {
    const ScheduledLotteryEntry* period = Schedule();
    const auto* summon = product.TryAs<LotteryProductDefinition>();
    return period && summon && summon->SingleProductId() == period->ProductId;
}

// With 10 summons to a chest, a count of 20 gives 2. The chest limit plays no part here;
// IsBonusChestSoldOut answers for that.
int32_t ScheduledLotteryState::UnclaimedChestsCount() const {
    const LotteryProductDefinition* product = ProductDefinition();
    return product && product->BonusChestEnabled ? DivOrZero(_summonCount, product->BonusChestRequirement) : 0;
}

bool ScheduledLotteryState::IsBonusChestUnlocked() const {
    const LotteryProductDefinition* product = ProductDefinition();
    return product && product->BonusChestEnabled && _summonCount >= product->BonusChestRequirement;
}

// Without a product this is false, so it does not show by itself that a chest can be had.
// Collecting also asks IsBonusChestUnlocked.
bool ScheduledLotteryState::IsBonusChestSoldOut() const {
    const LotteryProductDefinition* product = ProductDefinition();
    return product && _collectedChestsCount >= product->BonusChestLimit;
}

void ScheduledLotteryState::CatchUp() {
    // A positive number of unclaimed chests implies a product, which the next line dereferences
    // without a check of its own.
    if (_summonCount == 0 || IsActive() || !HasUnclaimedChests() || IsBonusChestSoldOut()) return;
    _gameProgress->RecordChange(ScheduledLotteryChestExpiredEvent(*ProductDefinition()));
}

void ScheduledLotteryState::StartScheduledLottery(const std::string& scheduleId) {
    _currentScheduleId = scheduleId;
    // Recorded before the reset, because the event carries the old number: after 3 collected
    // chests it reports 3 and 0.
    _gameProgress->RecordChange(ScheduledLotteryChestCountChangedEvent(true, _collectedChestsCount, 0));
    _collectedChestsCount = 0;
}

void ScheduledLotteryState::UpdateSummonCount(int32_t amount) {
    const LotteryProductDefinition& product = Present(ProductDefinition());
    if (!product.BonusChestEnabled) return;
    // Summons beyond the chests still to be had are not kept. With 10 to a chest, a limit of 5 and
    // 2 collected, the cap is 30: a count of 25 plus 10 becomes 30.
    int32_t most = product.BonusChestRequirement * (product.BonusChestLimit - _collectedChestsCount);
    // If the configuration now allows 20 and the player already has 25, he keeps the 25 under
    // house rules; otherwise the next line lowers it to 20.
    if (_gameProgress->Config->HouseRules) most = std::max(_summonCount, most);  // it may be less by now
    _summonCount = std::min(_summonCount + amount, most);
}

// Checks neither the count nor the limit. The caller must have done both, or the count would go
// below zero.
void ScheduledLotteryState::DeductChestCost() {
    _summonCount -= Present(ProductDefinition()).BonusChestRequirement;
    const int32_t before = _collectedChestsCount++;
    _gameProgress->RecordChange(ScheduledLotteryChestCountChangedEvent(false, before, _collectedChestsCount));
}

// ---- the shop's side ----

const ScheduledLotteryState& ShopLogic::LotteryStateOfType(ScheduledLotteryType type) const {
    switch (type) {
        case ScheduledLotteryType::Normal: return *_scheduledLotteryState;
        case ScheduledLotteryType::Mercenary: return *_mercenaryLotteryState;
        case ScheduledLotteryType::Masterwork: return *_masterworkLotteryState;
        case ScheduledLotteryType::AllianceOps: return *_allianceOpsLotteryState;
        case ScheduledLotteryType::Zombie: return *_zombieLotteryState;
        case ScheduledLotteryType::Season2: return *_season2LotteryState;
        case ScheduledLotteryType::Legends: return *_legendsLotteryState;
        case ScheduledLotteryType::MonsterIsland: return *_monsterIslandLotteryState;
        case ScheduledLotteryType::Music: return *_musicLotteryState;
        case ScheduledLotteryType::Challenge: return *_challengeLotteryState;
        case ScheduledLotteryType::Costume: return *_costumeLotteryState;
    }
    // Reached by a value that has no case above, such as a type newly added to the enumeration.
    throw GameLogicException("Unhandled scheduled lottery type " + NameOf(type));
}

// Reuses the const lookup so that the switch exists once. The cast relies on the states not being
// const objects themselves.
ScheduledLotteryState& ShopLogic::LotteryState(ScheduledLotteryType type) {
    return const_cast<morvik::ScheduledLotteryState&>(LotteryStateOfType(type));
}

// Also finds a state whose period is over, which lets chests be collected and end times be read
// afterwards. Null if no started period sells the product.
const ScheduledLotteryState* ShopLogic::GetIScheduledLotteryStateByProduct(const ProductDefinition& product) const {
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) {
        if (LotteryStateOfType(type).IsScheduleOfProduct(product)) return &LotteryStateOfType(type);
    }
    return nullptr;
}

ScheduledLotteryState* ShopLogic::GetScheduledLotteryStateByProduct(const ProductDefinition& product) {
    return const_cast<morvik::ScheduledLotteryState*>(GetIScheduledLotteryStateByProduct(product));
}

// A running period of the player's blocks another start of the same type, even if the
// configuration has an active entry.
bool ShopLogic::CanStartScheduledLottery(ScheduledLotteryType lotteryType) const {
    return _config->Lottery.GetActiveEntry(lotteryType, _gameProgress->Time) &&
           !LotteryStateOfType(lotteryType).IsActive();
}

void ShopLogic::StartScheduledLottery(const StartScheduledLotteryOperation& operation) {
    GLH::Assert(CanStartScheduledLottery(operation.LotteryType));
    // Not null here: the assertion above made the same lookup at the same time.
    const ScheduledLotteryEntry* period = _config->Lottery.GetActiveEntry(operation.LotteryType, _gameProgress->Time);
    LotteryState(operation.LotteryType).StartScheduledLottery(period->Id);
}

// The summons of a challenge event do not count towards a chest.
void ShopLogic::CountTowardsBonusChest(const LotteryProductDefinition& lottery) {
    // The first match ends the search, so one purchase counts for one state at most. It adds the
    // product's Amount: a tenfold summon counts 10.
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) {
        morvik::ScheduledLotteryState& state = LotteryState(type);
        if (type != ScheduledLotteryType::Challenge && state.IsActive() && state.IsScheduleOfProduct(lottery)) {
            return state.UpdateSummonCount(lottery.Amount);
        }
    }
}

OperationResult ShopLogic::CollectBonusLotteryChestRewards(CollectBonusLotteryChestRewardsOperation& operation) {
    // The second call must not repeat the checks below. The chest is paid by now, and 10 summons
    // at a cost of 10 have left 0.
    if (operation.HasRandom()) {
        DeterministicRandom random = operation.GetServerRandom();
        const auto& chest =
            *Present(OwedEntry(*_gameProgress->Config, _config->Lottery.BonusChests, operation.ChestId));
        operation.EntitiesReceived = ApplyBonusChestLoot(chest, random);
        return OperationResult::Ok;
    }
    const auto& product = _config->GetProduct(operation.LotteryId).As<LotteryProductDefinition>();
    const SummonChestDefinition& chest = *GLH::Resolve(product.BonusChest.value_or(""), _config->Lottery.BonusChests);
    morvik::ScheduledLotteryState* state = GetScheduledLotteryStateByProduct(product);
    GLH::AssertNotNull(state);
    GLH::Assert(state->IsBonusChestUnlocked());
    GLH::Assert(!state->IsBonusChestSoldOut());
    // The second call takes the chest from the operation alone, so its id has to be matched with
    // the product's chest here.
    GLH::AssertEqual(chest.Id, operation.ChestId);
    state->DeductChestCost();
    return OperationResult::NeedRandom;
}

int64_t ShopLogic::GetPromotedSummonStartTime() const {
    using enum ScheduledLotteryType;
    // Asks for periods that the player has started, in this order of precedence.
    // GetPromotedStartTime instead takes the configuration's active entry, started or not.
    for (const ScheduledLotteryType type : {Normal, Mercenary, Masterwork, AllianceOps}) {
        if (const ScheduledLotteryEntry* period = LotteryStateOfType(type).ActiveSchedule()) return period->StartDate;
    }
    const bool recurringEventRuns = _gameProgress->Events->GetMostRecentActiveEvent(
        [](const GenericEventDefinition& event) { return EventTypeUtils::IsRecurringEvent(event.Type); });
    return recurringEventRuns ? LotteryFeaturedRotationState->Timer().StartTime()
                              : GetPromotedSeasonalSummonStartTime();
}

int64_t ShopLogic::GetPromotedSeasonalSummonStartTime() const {
    const GenericEventDefinition* event = _gameProgress->Events->GetActiveEvent(EventType::Seasonal);
    return event ? event->StartTime() : LotteryFeaturedRotationState->Timer().StartTime();
}

// Without an active entry the start of the current featured rotation stands in.
int64_t ShopLogic::GetPromotedStartTime(ScheduledLotteryType type) const {
    const ScheduledLotteryEntry* period = _config->Lottery.GetActiveEntry(type, _gameProgress->Time);
    return period ? period->StartDate : LotteryFeaturedRotationState->Timer().StartTime();
}

int64_t ShopLogic::GetPromotedMapSeasonSummonStartTime() const {
    return GetPromotedStartTime(ScheduledLotteryType::Season2);
}

int64_t ShopLogic::GetPromotedLegendsSummonStartTime() const {
    return GetPromotedStartTime(ScheduledLotteryType::Legends);
}

}  // namespace morvik
