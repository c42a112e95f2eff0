/*
 * Decides whether an offer may start, starts it in the slot of its type, and records starts and
 * sales for later decisions. CanStartOffer checks the slot, then forced offers, then the player's
 * own conditions or the schedule. StartOffer asserts that answer before it works out when the
 * offer began and hands it to the slot. The ids, times and purchase flags written on a start or a
 * sale are what the checks read next time, so the two sides have to change together.
 */
#include <algorithm>

#include "rules/common/glh.h"
#include "rules/map/map_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"

// Which offer may start for this player, and what the shop remembers of those that did.

namespace morvik {

namespace {

// Anything below 1 means no bound. The bound itself is included: with 1000, a player who began at
// 1000 passes and one who began at 999 does not.
bool RegisteredLateEnough(const GameProgress& progress, int64_t minRegisteredTime) {
    return minRegisteredTime < 1 || minRegisteredTime <= progress.StartTime;
}

// The operation names the content, but only the configuration can give one to an offer.
bool IsContentOfOffer(const ShopConfiguration& shop, const StartOfferOperation& operation) {
    // Offer and content must match in the same entry; a content that belongs to another offer is
    // refused. No content at all is accepted for any offer.
    const auto namesIt = [&](const auto& entry) {
        return entry.Id == operation.OfferId && entry.CustomContent == operation.CustomContentId;
    };
    return IsNullOrEmpty(operation.CustomContentId) || GLH::Any(shop.ScheduledOffers, namesIt) ||
           GLH::Any(shop.ForcedOffers, namesIt);
}

}  // namespace

const OfferState* ShopLogic::OfferStateOfType(OfferType type) const {
    switch (type) {
        case OfferType::SpecialDay: return &SpecialDayOffer();
        case OfferType::Calendar: return &CalendarOffer();
        case OfferType::SpecialSummon: return &SpecialSummonOffer();
        case OfferType::AutomaticallyRecurring: return &AutomaticallyRecurringOffer();
        case OfferType::AutomaticallyRecurringCheap: return &AutomaticallyRecurringCheapOffer();
        case OfferType::PlayerProgress: return &PlayerProgressOffer();
        case OfferType::LevelProgress: return &LevelProgressOffer();
        case OfferType::SpecialSummonSecond: return &SpecialSummonSecondOffer();
    }
    // Reached only by a value outside the enum. Callers here dereference the result at once, so a
    // new OfferType needs its case above.
    return nullptr;
}

// Reuses the const lookup, so that the mapping from type to slot is written only once.
OfferState& ShopLogic::OfferSlot(OfferType type) { return const_cast<OfferState&>(Present(OfferStateOfType(type))); }

// As with the rotating slots: one whose time is up does not answer for another.
const OfferState* ShopLogic::OfferStateHolding(const std::string& productId, std::span<const OfferType> slots) const {
    const OfferState* holder = nullptr;
    for (const OfferType type : slots) {
        const OfferState& slot = *OfferStateOfType(type);
        if (!slot.ContainsProduct(productId)) continue;
        // Under house rules a slot answers at once only if it can still sell the product;
        // otherwise the first slot that contains it wins.
        if (!_gameProgress->Config->HouseRules || (!slot.Expired() && !slot.SoldOut(productId))) return &slot;
        // Remembers the best fallback, a running but sold out slot before an expired one. If A is
        // expired and B is running but sold out, B is returned in either order, unless a later
        // slot can still sell.
        if (!holder || (!slot.Expired() && holder->Expired())) holder = &slot;
    }
    return holder;
}

// The first slot, that of special summons, has no custom contents.
std::optional<std::string> ShopLogic::GetActiveOfferProductContentId(const std::string& productId) const {
    static_assert(OfferSlotOrder.front() == OfferType::SpecialSummon);
    // Skips the first slot by position, which is why the assertion above pins down what stands
    // there.
    const OfferState* const slot = OfferStateHolding(productId, std::span(OfferSlotOrder).subspan(1));
    return slot ? slot->ActiveOfferCustomContentId : std::nullopt;
}

bool ShopLogic::IsOfferStarted(std::string_view offerId) const {
    const OfferState& slot = *OfferStateOfType(_config->GetOffer(offerId).OfferType());
    return !slot.Expired() && slot.CurrentOfferId == offerId;
}

int32_t ShopLogic::CountShownPlayerProgressOffers(bool starterOffers) const {
    return GLH::Count(_shownPlayerProgressOffers, [&](const std::string& id) {
        // Shown ids can outlast the configuration they came from; one that is no longer known
        // counts as neither kind.
        const auto* known = _config->Offers.TryGetValue(id);
        const auto* offer = known ? (*known)->TryAs<PlayerProgressOfferDefinition>() : nullptr;
        return offer && offer->IsStarterOffer() == starterOffers;
    });
}

bool ShopLogic::AllStarterOffersShown() const {
    // At least, not exactly: GetStarterOffers leaves out disabled offers, but shown ones still
    // count after being disabled. With 3 shown and 1 of them now disabled, 3 >= 2 holds. Without
    // any starter offers it is true from the start.
    return CountShownPlayerProgressOffers(true) >= std::ssize(_config->GetStarterOffers());
}

bool ShopLogic::NonStarterPlayerProgressOfferShown() const { return CountShownPlayerProgressOffers(false) > 0; }

// ---- starting ----

bool ShopLogic::ShowForcedOffers(std::string_view buildNumber) const {
    const std::optional<std::string>& forcedBuild = _config->ForcedOffersBuildNumber;
    // A missing build number on either side matches; only two different ones keep forced offers
    // away.
    return _config->ForcedOffersEnabled &&
           (IsNullOrEmpty(forcedBuild) || buildNumber.empty() || *forcedBuild == buildNumber);
}

bool ShopLogic::CanStartOffer(const std::string& offerId, std::string_view buildNumber) const {
    const OfferDefinition& offer = _config->GetOffer(offerId);
    const OfferState& slot = *OfferStateOfType(offer.OfferType());
    // On other servers what new rules have taken out keeps its slot until its time is up.
    if (!_gameProgress->Config->HouseRules && slot.HasTimeLeft() && !slot.IsInRules()) return false;
    // Forced offers pass over Disabled, the schedule and the player's conditions. The slot need
    // only be expired or wholly sold out, whereas below a sold out slot still has to wait for its
    // time.
    if (ShowForcedOffers(buildNumber)) return !slot.NotAllSoldOut() || slot.Expired();
    if (offer.Disabled || !slot.Expired()) return false;

    // Offers of these two classes have triggers of their own and do not consult the schedule.
    if (const auto* own = offer.TryAs<PlayerProgressOfferDefinition>()) return CanStartPlayerProgressOffer(*own);
    if (const auto* own = offer.TryAs<LevelProgressOfferDefinition>()) return CanStartLevelProgressOffer(*own);
    if (!_config->IsOfferActive(offerId, _gameProgress->Time)) return false;
    // The recurring offer also waits until the starter offers are over; the other scheduled types
    // need only an active entry.
    return offer.OfferType() != OfferType::AutomaticallyRecurring || AllStarterOffersShown() ||
           NonStarterPlayerProgressOfferShown();
}

bool ShopLogic::CanStartPlayerProgressOffer(const PlayerProgressOfferDefinition& offer) const {
    // A tournament offer may return although it has been shown; MeetsRequirement then limits it to
    // once per tournament.
    const bool comesAgain = offer.ExtraRequirement == OfferRequirement::IsEligibleForTournamentRegistration;
    return (comesAgain || !_shownPlayerProgressOffers.Contains(offer.Id)) &&
           _gameProgress->Progression->XpLevel >= offer.PlayerLevelToTrigger &&
           _gameProgress->PlayTime() > offer.TimeToTrigger &&
           RegisteredLateEnough(*_gameProgress, offer.MinRegisteredTime) &&
           (!offer.HasGroup() || OfferGroupAvailable(offer, _gameProgress->Time)) && MeetsRequirement(offer);
}

bool ShopLogic::MeetsRequirement(const PlayerProgressOfferDefinition& offer) const {
    const int64_t now = _gameProgress->Time;
    switch (offer.ExtraRequirement) {
        case OfferRequirement::NoRequirement: return true;
        case OfferRequirement::NoPreviousPurchase: return Transactions.Empty();
        case OfferRequirement::IsReturningPlayer: return _eligibleForReturningUserOffer;
        case OfferRequirement::IsNewPlayerWithNoNewPlayerOffersPurchased:
            // Starter offers end for good once one is bought or any other progress offer has been
            // shown. Until then TimeToTrigger is also the least gap between two of them.
            return !NonStarterPlayerProgressOfferShown() && !_starterOfferPurchased &&
                   now - _lastStarterOfferTime > offer.TimeToTrigger;
        case OfferRequirement::IsRichPlayerWithNoRichOffersPurchased:
            return _hasExpensivePurchase && !_richOfferPurchased && now - _lastRichOfferTime > offer.TimeToTrigger;
        case OfferRequirement::IsEligibleForTournamentRegistration: {
            const PvpEventDefinition* tournament = _gameProgress->PvpEvents->ActiveEvent();
            // Compares with the start noted by OnPlayerProgressOfferStarted, so the same
            // tournament does not bring its offer twice.
            return tournament && tournament->StartTime() != _lastTournamentOfferStartTime &&
                   tournament->TournamentOfferId == offer.Id &&
                   _gameProgress->PvpEvents->CanSeeTournamentOffer(offer.ExtraRequirement);
        }
        default: return false;
    }
}

bool ShopLogic::CanStartLevelProgressOffer(const LevelProgressOfferDefinition& offer) const {
    // The definition counts levels from 1 and LevelId from 0, so 1 becomes 0.
    const LevelId level(offer.ProvinceUnlockedToTrigger, offer.ProvinceLevelUnlockedToTrigger - 1);
    return !_shownLevelProgressOffers.Contains(offer.Id) &&
           RegisteredLateEnough(*_gameProgress, offer.MinRegisteredTime) &&
           (level.ProvinceId.empty() || _gameProgress->Map->IsLevelUnlocked(level));
}

bool ShopLogic::OfferGroupAvailable(const PlayerProgressOfferDefinition& definition, int64_t time) const {
    GLH::AssertNotEmpty(definition.OfferGroup);
    const std::shared_ptr<OfferGroupState> group = GLH::Lookup(_offerGroupStates, *definition.OfferGroup);
    // A group without a state has had no offer yet. Lookup is used so that asking does not create
    // one.
    if (!group) return true;
    if (group->GroupPurchased && !definition.AllowMultiplePurchasesPerGroup) return false;
    // With a TimeToTrigger of 600 and the last offer at 1000, the group is closed at 1600 and open
    // at 1601.
    return definition.TimeToTrigger < time - group->LastOfferTimestamp;
}

OfferGroupState& ShopLogic::GetOrCreateOfferGroupState(const std::string& groupId) {
    if (!_offerGroupStates.ContainsKey(groupId)) {
        // Keeps GroupId equal to the key it is stored under.
        _offerGroupStates.Add(groupId, std::make_shared<OfferGroupState>())->GroupId = groupId;
    }
    return *_offerGroupStates.Item(groupId);
}

// A scheduled offer keeps to its schedule, however late the player comes and whatever the operation says: begun anew,
// it would have its whole stock again.
void ShopLogic::StartOffer(const StartOfferOperation& operation) {
    const std::string buildNumber = operation.BuildNumber.value_or("");
    GLH::Assert(CanStartOffer(operation.OfferId, buildNumber));
    GLH::AssertWithContext(IsContentOfOffer(*_config, operation), "Not a content of offer " + operation.OfferId);
    const OfferDefinition& offer = _config->GetOffer(operation.OfferId);
    const bool isForced = ShowForcedOffers(buildNumber);
    // Negative when the offer began in the past. Only an unforced level progress offer keeps this
    // value; the other branches replace it.
    int64_t adjustment = isForced ? 0 : operation.StartTime - _gameProgress->Time;
    int32_t duration = operation.Duration;

    if (const auto* own = offer.TryAs<PlayerProgressOfferDefinition>()) {
        // Has to run before the next step, which reads the tournament start that it stores. With a
        // start at 5000 and the time at 5300, the adjustment is -300.
        OnPlayerProgressOfferStarted(*own);
        const bool ofTournament = own->ExtraRequirement == OfferRequirement::IsEligibleForTournamentRegistration;
        adjustment = ofTournament && adjustment != 0 ? _lastTournamentOfferStartTime - _gameProgress->Time : 0;
    } else if (offer.OfferType() == OfferType::LevelProgress) {
        // From now on CanStartLevelProgressOffer refuses this offer.
        _shownLevelProgressOffers.Add(offer.Id);
    } else if (!isForced) {
        const auto active = _config->GetActiveScheduledOffers(_gameProgress->Time);
        // The search cannot fail: for an unforced offer that gets here, CanStartOffer has found an
        // active entry with this id at the same time.
        const ScheduledOfferEntry& run = **std::ranges::find(active, offer.Id, &ScheduledOfferEntry::Id);
        adjustment = run.StartTime() - _gameProgress->Time;
        // Takes the whole length of the run, as the adjustment accounts for the part gone by. For
        // a run from 1000 to 4600 joined at 2000, that is 3600 with an adjustment of -1000, so
        // 2600 remain.
        duration = static_cast<int32_t>(run.EndTime() - run.StartTime());
    }
    OfferSlot(offer.OfferType()).StartOffer(offer.Id, duration, operation.CustomContentId, adjustment);
}

void ShopLogic::OnPlayerProgressOfferStarted(const PlayerProgressOfferDefinition& offer) {
    const int64_t now = _gameProgress->Time;
    if (offer.IsStarterOffer()) {
        _lastStarterOfferTime = now;
    } else if (offer.ExtraRequirement == OfferRequirement::IsRichPlayerWithNoRichOffersPurchased) {
        _lastRichOfferTime = now;
    } else if (offer.ExtraRequirement == OfferRequirement::IsEligibleForTournamentRegistration) {
        _lastTournamentOfferStartTime = Present(_gameProgress->PvpEvents->ActiveEvent()).StartTime();
    }
    // Restarts the waiting time for the whole group, not just for this offer.
    if (offer.HasGroup()) GetOrCreateOfferGroupState(*offer.OfferGroup).OfferActivated(now);
    _shownPlayerProgressOffers.Add(offer.Id);
}

// ---- selling ----

void ShopLogic::OnOfferProductSold(const std::string& productId, const std::optional<std::string>& contentId) {
    // The holder is not looked up; each slot hears of the sale and has to decide for itself
    // whether it is concerned.
    for (const OfferType type : OfferSlotOrder) OfferSlot(type).OnProductSold(productId, contentId);
}

void ShopLogic::OnPlayerProgressOfferSold() {
    const auto& known = GLH::Lookup(_config->Offers, PlayerProgressOffer().CurrentOfferId);
    if (!known) return;  // new rules came before the payment
    const auto& offer = Present(known->TryAs<PlayerProgressOfferDefinition>());
    if (offer.ExtraRequirement == OfferRequirement::IsRichPlayerWithNoRichOffersPurchased) _richOfferPurchased = true;
    if (offer.IsStarterOffer()) {
        // Must be set before CanBeShown, which asks the shop whether a starter offer was bought.
        // This purchase can thus be what brings the daily deal into view.
        _starterOfferPurchased = true;
        if (DailyGoldState->CanBeShown()) _gameProgress->RecordChange(NewDailyOfferStarted());
    }
    // Closes the group in OfferGroupAvailable, except to offers that allow several purchases.
    if (offer.HasGroup()) GetOrCreateOfferGroupState(*offer.OfferGroup).GroupPurchased = true;
}

}  // namespace morvik
