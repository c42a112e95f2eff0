/*
 * Runs a paid pass and the boost sold on top of it, each with a timer, recurring rewards and a
 * history of purchases. Start begins either one, CatchUp brings the boost offers and boost days up
 * to the present time, collecting hands out what is due, and the Reduce methods take time back
 * after a refund. Timers are often started with a negative offset from now, so that a late call
 * still lands on the schedule. Init has to come first: it gives the timers their clock and makes
 * sure that both histories exist.
 */
#include "rules/shop/paid/vip_package_state.h"

#include <algorithm>

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(VipPackageHistoryEntry) = {
    MEMBER(EndDate),
    MEMBER(TransactionId, Optional),
    MEMBER(IsVipBoostPackage, Optional),
};
MODEL_MEMBERS(VipPackageState) = {
    MEMBER(_timer),
    MEMBER(_recurringRewardsTimer),
    MEMBER(_productId),
    MEMBER(_boostTimer),
    MEMBER(_boostRecurringRewardsTimer),
    MEMBER(_boostOfferTimer),
    MEMBER(_claimedBoostRewardDays),
    MEMBER(_boostDailyRotationIndex, Optional),
    MEMBER(_boostOfferRotationIndex, Optional),
    MEMBER(_lastBoostOfferEndTime, Optional),
    MEMBER(_nextHeroEmblemIndex, Optional),
    MEMBER(_packageHistory, Optional, IgnoreInHash),
    MEMBER(_boostPackageHistory, Optional, IgnoreInHash),
};

void VipPackageState::Init(GameProgress& progress) {
    _gameProgress = &progress;
    for (GameTimer* timer :
         {&_timer, &_recurringRewardsTimer, &_boostTimer, &_boostRecurringRewardsTimer, &_boostOfferTimer}) {
        timer->Init(progress);
    }
    // Expiry is measured against the progress clock, so this comes after the pointer is set. It
    // also creates a missing history, which later code dereferences without a check.
    RemoveExpiredPackageHistoryEntries(_boostPackageHistory);
    RemoveExpiredPackageHistoryEntries(_packageHistory);
}

// ---- asking ----

const ShopConfiguration& VipPackageState::Config() const { return *_gameProgress->Config->Shop; }

// The monthly pass stands in for one that has left the rules.
const VipPackageOfferProductDefinition& VipPackageState::Product() const {
    GLH::AssertNotEmpty(_productId);
    const auto pass = GLH::Lookup(Config().Products, _productId);
    return (pass ? *pass : Config().GetProduct(ShopConfiguration::VipPassMonthId))
        .As<VipPackageOfferProductDefinition>();
}

bool VipPackageState::CanSeeVipAdvert() const {
    return !IsActive() && _gameProgress->Progression->XpLevel >= Config().VipAdvertVisibleAtXpLevel;
}

std::vector<VipDroneColor> VipPackageState::AllowedDroneColors() const {
    std::vector colors = {VipDroneColor::Purple};
    if (_gameProgress->Shop->GoldenDroneUnlocked()) colors.push_back(VipDroneColor::Golden);
    if (_gameProgress->Virality->SilverVipDroneClaimed()) colors.push_back(VipDroneColor::Silver);
    return colors;
}

// Its days are paid for, so they go on when no more boosts are sold.
bool VipPackageState::IsBoostActive() const {
    // The rotation must have rows even for a boost that goes on, because its product and its
    // rewards are looked up there.
    const bool goesOn = _gameProgress->Config->HouseRules && !Config().VipBoostOfferRotation.empty();
    return (Config().VipBoostEnabled || goesOn) && _boostTimer.Ticking();
}

bool VipPackageState::VipBoostOfferEnabled() const {
    // An offer that is already open outlasts the pass, but an active boost hides it.
    return Config().VipBoostEnabled && (IsActive() || _boostOfferTimer.Ticking()) && !IsBoostActive();
}

const VipBoostOfferEntry& VipPackageState::CurrentBoostOfferEntry() const {
    return RowOrLast(Config().VipBoostOfferRotation, _boostOfferRotationIndex);
}

const VipPackageOfferProductDefinition& VipPackageState::BoostProduct() const {
    return Config().GetProduct(CurrentBoostOfferEntry().OfferId).As<VipPackageOfferProductDefinition>();
}

const std::vector<EntityIdWithAmount>& VipPackageState::CurrentBoostRecurringRewards() const {
    return Config().GetCustomContents(RowOrLast(Present(CurrentBoostOfferEntry().CustomContents), CurrentBoostDay()));
}

// ---- buying ----

void VipPackageState::Start(const TransactionId& transactionId, const VipPackageOfferProductDefinition& product,
                            bool isViralityReward) {
    if (product.IsBoost()) {
        StartBoost(transactionId, product);
    } else {
        StartPass(transactionId, product, isViralityReward);
    }
}

// Only what friends have brought goes beyond the limit. The last reward of a pass that has ended comes now, since the
// new one's first takes its place.
void VipPackageState::StartPass(const TransactionId& transactionId, const VipPackageOfferProductDefinition& product,
                                bool isViralityReward) {
    if (!IsActive()) {
        // This has to come before _productId changes, since the rewards are read from the product
        // of the pass that ended.
        if (CanCollectRecurringRewards() && _gameProgress->Config->HouseRules) CollectPassRewards();
        // A timer without length ends now, so the first reward is due at once, and later ones
        // follow this time of day. A renewal of a running pass skips this and keeps its rhythm.
        _recurringRewardsTimer.Start(0, 0, 0, false);
    }
    _productId = product.Id;
    // Time left is added to the new time: 10 days left and 30 bought give 3456000 seconds, and a
    // limit of 3000000 would cut that to 3000000.
    int64_t length = _timer.SecondsLeft() + product.Duration;
    if (!isViralityReward) length = std::min<int64_t>(length, Config().VipMembershipLimitSeconds);
    // Cleaning up comes before the new entry is added, so the previous purchase is still the last
    // one and survives until the next cleanup.
    RemoveExpiredPackageHistoryEntries(_packageHistory);
    _packageHistory->push_back({_gameProgress->Time + length, transactionId, false});
    _timer.Start(length, 0, 0, false);
}

// Its days are those of the pass, so the first began a while ago.
void VipPackageState::StartBoost(const TransactionId& transactionId, const VipPackageOfferProductDefinition& product) {
    // Boosts do not add up as passes do: a second start would overwrite the timer and the claimed
    // days of the first.
    GLH::Assert(!IsBoostActive());
    // With a reward period of 86400 and 30000 seconds passed, the phase is 30000. The boost day
    // then counts as begun 30000 seconds ago, and the next one starts in 56400 seconds, together
    // with that of the pass.
    const int64_t phase = Mod(_recurringRewardsTimer.SecondsPassed(), Product().RecurringContentsTimeout);
    _boostRecurringRewardsTimer.Start(0, 0, -phase, false);
    RemoveExpiredPackageHistoryEntries(_boostPackageHistory);
    _boostPackageHistory->push_back({_gameProgress->Time + product.Duration, transactionId, true});
    _boostTimer.Start(product.Duration, 0, -phase, false);
    _boostDailyRotationIndex = 0;
    // The days count from 0 again, so claims left over from an earlier boost would be taken for
    // claims of this one.
    _claimedBoostRewardDays.Clear();
}

// ---- time ----

// Others reckon the offers from when somebody looks. On our own server it makes no difference how often that is, so a
// game that lies open and a server that hears nothing of it agree.
void VipPackageState::CatchUp() {
    const bool isHouse = _gameProgress->Config->HouseRules;
    if (isHouse) {
        if (_boostTimer.Finished()) LeaveBoostDays();
        OpenBoostOffersUntilNow();
    }
    // An offer may outlast its pass, but for the cooldown it counts only up to the end of the
    // pass. If the pass ended at 1000 and the offer at 1300, 1000 is kept, and the wait that
    // OpenBoostOfferIfDue adds for an earlier pass does not turn negative.
    if (!IsActive()) _lastBoostOfferEndTime = std::min(_lastBoostOfferEndTime, _timer.EndTime());
    if (!isHouse && VipBoostOfferEnabled() && !_boostOfferTimer.Ticking()) {
        OpenBoostOfferIfDue();
    } else if (IsBoostActive() && _boostRecurringRewardsTimer.Finished()) {
        AdvanceBoostDay();
    }
}

void VipPackageState::OpenBoostOfferIfDue() {
    const ShopConfiguration& config = Config();
    const int64_t now = _gameProgress->Time;
    // A full duration above zero means that an offer was started at some time. The first offer
    // waits for its own delay, the later ones for the cooldown.
    const bool offeredBefore = _boostOfferTimer.FullDuration() > 0;
    const int64_t gap = offeredBefore ? config.VipBoostOfferCooldownSeconds : config.VipBoostAvailableAfterSeconds;
    int64_t waited = now - (_boostOfferTimer.Active() ? _boostOfferTimer.EndTime() : _timer.StartTime());
    if (offeredBefore && !_boostOfferTimer.Active()) {
        // The wait under an earlier pass counts.
        const auto expired = GLH::Where(*_packageHistory, [&](const auto& entry) { return HasPackageExpired(entry); });
        if (!expired.empty()) waited += expired.back().EndDate - _lastBoostOfferEndTime;
    }
    if (waited < gap || now - _lastBoostOfferEndTime < config.VipBoostOfferCooldownSeconds) return;
    // The start is set back to when the last full gap ended: with a gap of 100 and 250 waited, the
    // offer began 50 ago. The rotation still moves by one step only, however many gaps went by. A
    // gap of 0 is kept away from the remainder, which cannot divide by it.
    OpenBoostOffer(now - (gap > 0 ? waited % gap : waited), 1);
}

// One follows the other while the pass runs and no boost does.
void VipPackageState::OpenBoostOffersUntilNow() {
    const ShopConfiguration& config = Config();
    const int64_t cooldown = config.VipBoostOfferCooldownSeconds;
    const int64_t due = _boostOfferTimer.Active() ? _boostOfferTimer.EndTime() + cooldown
                                                  : _timer.StartTime() + config.VipBoostAvailableAfterSeconds;
    // An offer begins no earlier than its due time, the start of the pass and the end of the last
    // boost, and no later than the second before the pass ends.
    const int64_t first = std::max({due, _timer.StartTime(), _boostTimer.EndTime()});
    const int64_t last = std::min(_gameProgress->Time, _timer.EndTime() - 1);
    // This also makes repeated calls harmless: once an offer is open, the next due time lies after
    // its end plus the cooldown, so nothing happens until then.
    if (!config.VipBoostEnabled || last < first) return;
    const int64_t period = config.VipBoostOfferDurationSeconds + cooldown;
    // With first 1000, last 2300, a duration of 300 and a cooldown of 200, the period is 500 and 2
    // periods are gone. Offers would have begun at 1000, 1500 and 2000; only the one at 2000 is
    // opened, but the rotation moves 3 steps, as if each had been seen.
    const int64_t gone = DivOrZero(last - first, period);
    OpenBoostOffer(first + gone * period, gone + 1);
}

void VipPackageState::OpenBoostOffer(int64_t startTime, int64_t steps) {
    const ShopConfiguration& config = Config();
    // The start time is absolute and the timer wants it relative to now, so an offer from the past
    // gets a negative offset.
    _boostOfferTimer.Start(config.VipBoostOfferDurationSeconds, 0, startTime - _gameProgress->Time, false);
    _lastBoostOfferEndTime = _boostOfferTimer.EndTime();
    // The index wraps around: in a rotation of 3, two steps from index 2 lead to 1.
    _boostOfferRotationIndex =
        static_cast<int32_t>(Mod(_boostOfferRotationIndex + steps, std::ssize(config.VipBoostOfferRotation)));
}

void VipPackageState::LeaveBoostDays() {
    _boostDailyRotationIndex = 0;
    // Now cancels out of the offset, so the timer ends exactly when the boost did, however late or
    // often CatchUp comes here. At 5000, a boost that ended at 4200 gives -800.
    _boostRecurringRewardsTimer.Start(0, 0, _boostTimer.EndTime() - _gameProgress->Time, false);
}

void VipPackageState::AdvanceBoostDay() {
    const int64_t dayLength = BoostProduct().RecurringContentsTimeout;
    // The end of this timer marks the beginning of the current boost day, which is why it has
    // normally finished while the boost runs.
    const int64_t elapsed = _gameProgress->Time - _boostRecurringRewardsTimer.EndTime();
    if (elapsed < dayLength) return;
    const int64_t dayCount = std::ssize(Present(CurrentBoostOfferEntry().CustomContents));
    // Several days may pass at once: with days of 86400 and 200000 elapsed, the index moves by 2,
    // so among 7 days index 6 becomes 1.
    _boostDailyRotationIndex = static_cast<int32_t>(Mod(_boostDailyRotationIndex + Div(elapsed, dayLength), dayCount));
    // The remainder of 27200 from that example gives an offset of -113600. The timer therefore
    // ended 27200 seconds ago, when the present day began, and the next call measures from there.
    _boostRecurringRewardsTimer.Start(dayLength, 0, -(elapsed % dayLength) - dayLength, false);
}

// ---- rewards ----

void VipPackageState::CollectRecurringRewards(const CollectVipPackageRewardsOperation& operation) {
    if (operation.ClaimBoostRewards) CollectBoostRewards();
    if (operation.ClaimNormalRewards) CollectPassRewards();
}

void VipPackageState::CollectBoostRewards() {
    GLH::Assert(CanCollectBoostRecurringRewards());
    const std::vector<EntityIdWithAmount>& rewards = CurrentBoostRecurringRewards();
    _gameProgress->Shop->DonateEntities(rewards);
    _gameProgress->RecordChange(ShopPackageReceivedEvent(BoostProduct().Id, rewards, true));
    // Boost rewards are tracked by the day that was claimed; no timer is restarted here, as it is
    // for the pass.
    _claimedBoostRewardDays.Add(CurrentBoostDay());
}

void VipPackageState::CollectPassRewards() {
    GLH::Assert(CanCollectRecurringRewards());
    const VipPackageOfferProductDefinition& product = Product();
    // This is a copy, because the emblems are added to it and the product belongs to the rules.
    std::vector<EntityIdWithAmount> rewards = product.RecurringContents;
    if (product.RecurringHeroEmblemsAmount > 0) {
        const auto emblems = _gameProgress->Config->Inventory->GetItems(ItemType::HeroEmblem, 0, false);
        rewards.push_back(
            {EntityType::Item, At(emblems, _nextHeroEmblemIndex)->Id, product.RecurringHeroEmblemsAmount});
        // Each collection gives the next emblem and starts over after the last: with 4 emblems,
        // index 3 is followed by 0. The rules need at least one emblem when a product gives any.
        _nextHeroEmblemIndex = (_nextHeroEmblemIndex + 1) % static_cast<int32_t>(emblems.size());
    }
    _gameProgress->Shop->DonateEntities(rewards);
    _gameProgress->RecordChange(ShopPackageReceivedEvent(product.Id, product.RecurringContents, true));
    RestartRecurringTimer();
}

// The rewards keep their time of day, however late one is collected.
void VipPackageState::RestartRecurringTimer() {
    // A pass that has ended gives no further reward. StartPass starts the timer again.
    if (!IsActive()) return _recurringRewardsTimer.Stop();
    const int64_t period = Product().RecurringContentsTimeout;
    // With a period of 86400 and a reward collected 100000 seconds after it was due, the new
    // period began 13600 seconds ago and the next reward comes in 72800. The day missed in between
    // is not made up for.
    _recurringRewardsTimer.Start(period, 0, -Mod(_gameProgress->Time - _recurringRewardsTimer.EndTime(), period),
                                 false);
}

// ---- the history, and refunds ----

bool VipPackageState::HasPackageExpired(const VipPackageHistoryEntry& entry) const {
    // BoostProduct reads a row of the rotation, so with an empty one a boost entry is measured by
    // the pass instead.
    const bool isBoost = entry.IsVipBoostPackage && !Config().VipBoostOfferRotation.empty();
    const VipPackageOfferProductDefinition& product = isBoost ? BoostProduct() : Product();
    // An entry lives one reward period longer than its package, which leaves time for the last
    // reward. With an end of 1000 and a period of 500, it has expired from 1501 on.
    return entry.EndDate + product.RecurringContentsTimeout < _gameProgress->Time;
}

// The last purchase stays.
void VipPackageState::RemoveExpiredPackageHistoryEntries(History& history) const {
    if (!history) history.emplace();
    history = GLH::Where(*history, [&](const VipPackageHistoryEntry& entry) {
        // Entries without a transaction are dropped, even the last one. The last is recognised by
        // its address, so the filter has to look at the elements themselves and not at copies.
        return !IsNullOrEmpty(entry.TransactionId) && (&entry == &history->back() || !HasPackageExpired(entry));
    });
}

// Entries are in order of purchase, so the first that has not expired is the one in use; failing
// that it is the latest, and null when there are none. The pointer goes into the history and does
// not survive a change to it.
const VipPackageHistoryEntry* VipPackageState::CurrentVipHistoryEntry(bool isVipBoostEntry) const {
    const auto& history = Present(isVipBoostEntry ? _boostPackageHistory : _packageHistory);
    for (const VipPackageHistoryEntry& entry : history) {
        if (!HasPackageExpired(entry)) return &entry;
    }
    return history.empty() ? nullptr : &history.back();
}

void VipPackageState::ReduceDuration(int32_t seconds, const TransactionId& transactionId) {
    _timer.AdjustUnitDuration(-seconds);
    ShortenHistory(_packageHistory, seconds, transactionId);
}

void VipPackageState::ReduceBoostDuration(int32_t seconds, const TransactionId& transactionId) {
    _boostTimer.AdjustUnitDuration(-seconds);
    ShortenHistory(_boostPackageHistory, seconds, transactionId);
}

// What was bought after the refunded package moves forward; all of it when the package is not known.
void VipPackageState::ShortenHistory(History& history, int32_t seconds, const TransactionId& transactionId) const {
    const auto refunded = std::ranges::find(*history, transactionId, &VipPackageHistoryEntry::TransactionId);
    // Either way this is the first entry to move. With ends of 100, 130 and 160, refunding 30
    // seconds of the second erases it and moves the third to 130, while the first stays.
    const auto later = refunded == history->end() ? history->begin() : history->erase(refunded);
    std::for_each(later, history->end(), [&](VipPackageHistoryEntry& entry) { entry.EndDate -= seconds; });
    // The earlier end dates may have expired by now, so the cleanup comes after the shift.
    RemoveExpiredPackageHistoryEntries(history);
}

}  // namespace morvik
