/*
 * Moves a shop slot through a configured list of products by the clock and, in the featured slot,
 * lets the summon of a running event cover the list's product. Init connects the saved state to
 * the progress and the list; CatchUp then brings it up to the present, and the const methods
 * report what it left behind. Rotation and event have separate timers, so the rotation goes on
 * behind an event. Without a CatchUp after time has passed, the readers still describe the old
 * turn.
 */
#include "rules/shop/offers/product_rotation_state.h"

#include <algorithm>
#include <string_view>

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(IProductRotationState) = {};  // each kind writes the mark and the stock after its own members
MODEL_MEMBERS(ProductRotationState) = {
    MEMBER(_rotationTimer), MEMBER(_eventTimer),    MEMBER(_associatedEvent, Optional),
    MEMBER(Index),          MEMBER(NewProductSeen), MEMBER(CurrentLimit),
};

namespace {

// Links events to summons by the start of the event id, so that each new run of an event finds the
// same product. No prefix in the table begins another, so the order of the rows does not matter.
struct SummonOfEvent {
    std::string_view EventIdPrefix;
    const char* ProductId;
};

constexpr SummonOfEvent SummonsOfRecurringEvents[] = {
    {"RecurringMercenary", LotteryConfiguration::MercenarySummonProductId},
    {"RecurringMasterwork", LotteryConfiguration::MasterworkSummonProductId},
    {"RecurringAllianceOp", LotteryConfiguration::AllianceOpsSummonProductId},
    {"RecurringZombie", LotteryConfiguration::ZombieSummonProductId},
    {"MonsterIsland", LotteryConfiguration::MonsterIslandSummonProductId},
    {"RecurringMusic", LotteryConfiguration::MusicSummonProductId},
};

}  // namespace

void ProductRotationState::Init(GameProgress& progress, const std::vector<RotationElement>& rotation, bool firstTime,
                                bool featuredLottery) {
    _gameProgress = &progress;
    // Just the address is kept, so the list must outlive this slot.
    _rotation = &rotation;
    _featuredLottery = featuredLottery;
    _fullRotationDuration = 0;
    for (const RotationElement& element : rotation) _fullRotationDuration += element.Duration;
    _rotationTimer.Init(progress);
    _eventTimer.Init(progress);
    // A returning player keeps the saved timer, index and stock. Starting again here would hand
    // out fresh stock at each load.
    if (firstTime && HasRotation()) {
        _rotationTimer.Start(rotation.front().Duration, 0, 0, false);
        CurrentLimit = rotation.front().LimitPerCycle;
    }
}

void ProductRotationState::CatchUp() {
    if (_featuredLottery) FollowEvent();
    // Comes after FollowEvent, which may just have started this timer for a new event. In the
    // other slots the name is cleared as long as no event timer runs.
    if (!_eventTimer.Ticking()) _associatedEvent = "";
    if (!_rotationTimer.Ticking()) {
        HasRotation() ? Advance() : Reset(_rotationTimer);
        NewProductSeen = false;
    }
    if (_featuredLottery && _gameProgress->Config->HouseRules) ForgetPastEvents();
}

void ProductRotationState::Reset(GameTimer& timer) {
    timer = GameTimer();
    // The fresh timer has lost its link to the progress and needs it again before use.
    timer.Init(*_gameProgress);
}

// A server that has not looked meanwhile knows nothing of them. Nobody asks for this slot's mark and stock.
void ProductRotationState::ForgetPastEvents() {
    if (!HasAssociatedEvent()) Reset(_eventTimer);
    NewProductSeen = false;
    CurrentLimit = 0;
}

// A challenge goes before the other events.
const GenericEventDefinition* ProductRotationState::FindEventWithSummon() const {
    const EventsState& events = *_gameProgress->Events;
    const GenericEventDefinition* event = events.GetMostRecentActiveEvent(
        [](const GenericEventDefinition& candidate) { return candidate.Type == EventType::RecurringChallenge; });
    if (!event) {
        event = events.GetMostRecentActiveEvent([](const GenericEventDefinition& candidate) {
            return EventTypeUtils::IsMajorEvent(candidate.Type) && candidate.Type != EventType::Seasonal;
        });
    }
    // A running challenge whose summon is not active yields nothing; the major events are not
    // tried in its place.
    return event && _gameProgress->Config->Events->EventSummonActive(event->Id, _gameProgress->Time) ? event : nullptr;
}

void ProductRotationState::FollowEvent() {
    const GenericEventDefinition* event = FindEventWithSummon();
    // The same event with its timer still running is left alone, or each call would clear the mark
    // that the player has seen it.
    if (!event || (_associatedEvent == event->Id && _eventTimer.Ticking())) return;
    _associatedEvent = event->Id;
    // The negative adjustment moves the start back to that of the event, plus one second. For an
    // event from 1000 to 5000 seen at 1600 it is -599, which makes the timer end at 5001.
    _eventTimer.Start(event->EndTime() - event->StartTime(), 0, event->StartTime() - _gameProgress->Time + 1, false);
    CurrentLimit = 0;
    NewProductSeen = false;
}

// Whole rounds are skipped, and the timer is set to when the element's turn really began.
void ProductRotationState::Advance() {
    // Needs a list whose durations add up to more than 0. Take durations 100, 200 and 300, an end
    // at 1000 and a present of 1750: 750 seconds overdue become 150 after a whole round of 600.
    // From index 0 the loop goes to 1 and leaves -50.
    int64_t overdue = Mod(_gameProgress->Time - _rotationTimer.EndTime(), _fullRotationDuration);
    // Zero still moves on, because a turn that ends exactly now has to give way to the next.
    while (overdue >= 0) {
        Index = (Index + 1) % static_cast<int32_t>(_rotation->size());
        overdue -= At(*_rotation, Index).Duration;
    }
    const RotationElement& element = At(*_rotation, Index);
    // What is left below zero is the time remaining. With -50 and a duration of 200 the adjustment
    // is -150, so the turn began at 1600 and ends at 1800.
    _rotationTimer.Start(element.Duration, 0, -overdue - element.Duration, false);
    CurrentLimit = element.LimitPerCycle;
}

bool ProductRotationState::HasRotation() const { return !_rotation->empty(); }

// Index is saved while the list comes from the configuration, so it can lie past the end of a list
// that has become shorter; hence RowOrLast instead of At.
const RotationElement& ProductRotationState::CurrentRotationElement() const { return RowOrLast(*_rotation, Index); }

const std::string& ProductRotationState::CurrentProductId() const { return CurrentRotationElement().ProductId; }

const ProductDefinition* ProductRotationState::CurrentProduct() const {
    if (const ProductDefinition* summon = ProductOfEvent()) return summon;
    return HasRotation() ? &_gameProgress->Config->Shop->GetProduct(CurrentProductId()) : nullptr;
}

const ProductDefinition* ProductRotationState::ProductOfEvent() const {
    if (!HasAssociatedEvent() || _associatedEvent->starts_with("RecurringCostume")) return nullptr;
    const ShopConfiguration& shop = *_gameProgress->Config->Shop;
    for (const SummonOfEvent& summon : SummonsOfRecurringEvents) {
        // A matching prefix settles the search: if the catalogue lacks that summon the result is
        // null, and the event's own lottery products are not consulted.
        if (_associatedEvent->starts_with(summon.EventIdPrefix))
            return GLH::Lookup(shop.Products, summon.ProductId).get();
    }
    return GLH::Lookup(shop.EventLotteryProducts, *_associatedEvent);
}

// An event hides the rotation's product, but does not end it.
int64_t ProductRotationState::EndOfProduct(const std::string& productId) const {
    // Checked before the shown product, so a product hidden by an event still reports the end of
    // its own turn.
    if (HasRotation() && CurrentProductId() == productId) return _rotationTimer.EndTime();
    const ProductDefinition* shown = CurrentProduct();
    return shown && shown->Id == productId ? _eventTimer.EndTime() : 0;
}

bool ProductRotationState::Limited() const { return !HasRotation() || CurrentRotationElement().LimitPerCycle > 0; }

bool ProductRotationState::IsFeaturedHero() const {
    return !IsNullOrEmpty(Present(CurrentProduct()).As<LotteryProductDefinition>().GetFeaturedHero(nullptr));
}

std::optional<std::string> ProductRotationState::FeaturedEntityId() const {
    const auto& summon = Present(CurrentProduct()).As<LotteryProductDefinition>();
    const auto& own = IsFeaturedHero() ? summon.GetFeaturedHero(nullptr) : summon.GetFeaturedWeapon(nullptr);
    // The summon's own hero or weapon goes first, and the list's entry fills in when there is
    // none. Without a list the empty value is returned as it is.
    return IsNullOrEmpty(own) && HasRotation() ? CurrentRotationElement().FeaturedEntityId : own;
}

void ProductRotationState::OnProductSold(const std::string& productId) {
    // Compares with the list's product even while an event covers it, so selling a different
    // summon leaves this stock alone. The check for more than 0 keeps unlimited elements from
    // going negative.
    if (HasRotation() && CurrentProductId() == productId && CurrentLimit > 0) CurrentLimit--;
}

}  // namespace morvik
