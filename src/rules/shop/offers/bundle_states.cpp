/*
 * Runs the bundle offers of the shop: which product is on sale, until when, and how many are left.
 * An offer that is still ticking is left alone; otherwise the timer is started as of the time the
 * sale really began, and the product gets a fresh stock. The weekly bundles find their place in
 * the rotation from the time alone, the war bundle from a fixed interval, and the event bundle
 * from the event's dates. Init must come first, since all of them need the game progress.
 */
#include "rules/shop/offers/bundle_states.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(BundleState) = {MEMBER(_currentProductId), MEMBER(_timer), MEMBER(NewProductSeen), MEMBER(CurrentLimit)};
MODEL_MEMBERS(WeeklyProductRotationState) = {};
MODEL_MEMBERS(WarBundleState) = {};
MODEL_MEMBERS(EventBundleProductState) = {};

void BundleState::Init(GameProgress& progress) {
    _gameProgress = &progress;
    _timer.Init(progress);
}

const ProductDefinition* BundleState::CurrentProduct() const {
    return GLH::Lookup(_gameProgress->Config->Shop->Products, _currentProductId).get();
}

// Stock and seen flag start over even if the product is the same as before.
void BundleState::PutOnSale(const std::string& productId, int32_t stock) {
    _currentProductId = productId;
    NewProductSeen = false;
    CurrentLimit = stock;
}

void BundleState::OnProductSold(const std::string& productId) {
    // Sales of other products are ignored, and the stock stops at zero.
    if (productId == _currentProductId && CurrentLimit > 0) CurrentLimit--;
}

void WeeklyProductRotationState::Init(GameProgress& progress, const WeeklyRotationConfiguration& scheduleConfig,
                                      ProductRotationSlot slot) {
    // Checked before anything is set, because just these two slots have a weekly rotation to point
    // to.
    if (slot != ProductRotationSlot::BattleItemBundle && slot != ProductRotationSlot::EmblemBundle) {
        throw GameLogicException("Wrong product rotation slot type: " + NameOf(slot));
    }
    BundleState::Init(progress);
    const ShopConfiguration& shop = *progress.Config->Shop;
    _rotationSlot = slot;
    _rotation = slot == ProductRotationSlot::EmblemBundle ? &shop.EmblemBundleRotation : &shop.BattleItemBundleRotation;
    _scheduleConfig = &scheduleConfig;
}

// Cycles count from the start of the week in which the timetable begins. Each start time of a cycle takes the next
// element of the rotation.
void WeeklyProductRotationState::CatchUp() {
    constexpr int32_t Week = 604800;
    const WeeklyRotationConfiguration& timetable = *_scheduleConfig;
    const int64_t now = _gameProgress->Time;
    const int64_t reference = _gameProgress->Config->Shop->DayOfWeekReferenceServerTime;
    // An empty rotation must stop here, as its size is the divisor when the element is chosen
    // below.
    if (_timer.Ticking() || now < reference || now < timetable.StartServerTime || _rotation->empty()) return;

    // Whole weeks only: if the timetable begins 10 days after the reference, this is 1 and the
    // cycles count from day 7.
    const auto weeksBefore = static_cast<int32_t>((timetable.StartServerTime - reference) / Week);
    const int64_t sinceFirstWeek = now - reference - weeksBefore * Week;
    const int32_t cycleLength = timetable.CycleWeeks * Week;
    const auto cycle = static_cast<int32_t>(Div(sinceFirstWeek, cycleLength));
    const auto startsPerCycle = static_cast<int32_t>(timetable.WeeklyStartTimes.size());
    int64_t cycleTime = Mod(sinceFirstWeek, cycleLength);
    int32_t start = timetable.GetWeeklyRotationIndex(cycleTime);
    if (start < 0) {
        cycleTime += cycleLength;
        start = startsPerCycle - 1;
    }

    // With 2 starts per cycle, start 1 of cycle 3 is number 7, which in a rotation of 5 is element
    // 2.
    const RotationElement& element =
        At(*_rotation, (start + startsPerCycle * cycle) % static_cast<int32_t>(_rotation->size()));
    const int64_t begin = At(timetable.WeeklyStartTimes, start), onSaleFor = cycleTime - begin;
    // After the last start of a cycle comes the first of the next, measured on the same scale as
    // begin.
    const int64_t next = start + 1 < startsPerCycle ? At(timetable.WeeklyStartTimes, start + 1)
                                                    : cycleLength + timetable.WeeklyStartTimes.front();
    // Read before the timer is started again, since that changes it.
    const int64_t previousSale = _timer.StartTime();
    // A server that has not looked meanwhile knows of no sale in between: none may keep the next away, and each begins
    // anew, also with the same product.
    const bool isHouse = _gameProgress->Config->HouseRules;
    // The negative offset dates the start back: a sale of 3 days that is first looked at after 1
    // day has 2 left.
    _timer.Start(isHouse ? std::min(element.Duration, next - begin) : element.Duration, 0, -onSaleFor, false);
    const bool isNextSale = isHouse && _timer.StartTime() != previousSale;
    if (element.ProductId != CurrentProductId() || isNextSale) {
        PutOnSale(element.ProductId, element.LimitPerCycle);
        _gameProgress->RecordChange(ShopProductRotationChanged(_rotationSlot));
    }
    if (onSaleFor == element.Duration) _gameProgress->RecordChange(ShopProductRotationChanged(_rotationSlot));
}

void WarBundleState::CatchUp() {
    if (_timer.Ticking()) return;
    const WarBundleConfiguration& bundle = _gameProgress->Config->Shop->WarBundle;
    // With an interval of 7 days and 16 days since the reference date, the sale began 2 days ago.
    _timer.Start(bundle.Duration, 0, -Mod(_gameProgress->Time - bundle.ReferenceDate, bundle.Timeout), false);
    PutOnSale(bundle.BundleId, bundle.Limit);
}

void EventBundleProductState::ActivateOffer(const GenericEventDefinition& event) {
    if (IsNullOrEmpty(event.EventBundle) || _timer.Ticking()) return;
    // Lasts as long as the event and begins with it: activated 2 days into a 5-day event, the
    // offer has 3 days left.
    _timer.Start(event.EndTime() - event.StartTime(), 0, event.StartTime() - _gameProgress->Time, false);
    PutOnSale(*event.EventBundle, _gameProgress->Config->Shop->EventBundlePurchaseLimit);
}

// The store may deliver more than there was.
void EventBundleProductState::OnProductSold(const std::string& productId) {
    // Has no stop at zero, unlike the base: one left and two delivered give -1.
    if (productId == CurrentProductId()) CurrentLimit--;
}

}  // namespace morvik
