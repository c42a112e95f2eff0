/*
 * Shows less than the player has: amounts held back in reserve slots are taken off gold, food and
 * iron until they are released. Changes from the manager are passed on with their own delta, but
 * with the reserved sum taken off the new value; taking, changing or releasing a slot fires events
 * of the same kind. A slot is an index into the list of its resource, good until ReleaseAll()
 * empties the lists and numbering starts at 0 again.
 */
#include "client/progress/visible_progress.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "client/progress/game_progress_manager_core.h"
#include "engine/device/engine_log.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

int32_t HeldBack(const std::vector<int32_t>& reserves) { return std::accumulate(reserves.begin(), reserves.end(), 0); }

}  // namespace

VisibleProgress::VisibleProgress(GameProgressManagerCore& manager) : _manager(manager) {
    _subscriptions.push_back(manager.OnGoldChanged.Subscribe([this](const GoldChangedEvent& change) {
        OnGoldChanged.Fire(GoldChangedEvent(change.Delta, change.NewValue - HeldBack(_gemReserves)));
    }));
    _subscriptions.push_back(manager.OnFoodChanged.Subscribe([this](const FoodChangedEvent& change) {
        // Set before the event is passed on, so that a listener that takes a slot at once is
        // capped against the amount before this change.
        _previousFood = change.NewValue - change.Delta;
        OnFoodChanged.Fire(FoodChangedEvent(change.Delta, change.NewValue - HeldBack(_foodReserves)));
    }));
    _subscriptions.push_back(manager.OnIronChanged.Subscribe([this](const IronChangedEvent& change) {
        _previousIron = change.NewValue - change.Delta;
        OnIronChanged.Fire(IronChangedEvent(change.Delta, change.NewValue - HeldBack(_ironReserves)));
    }));
}

int32_t VisibleProgress::Gems() const { return _manager.CurrentProgress().Gold - HeldBack(_gemReserves); }
int32_t VisibleProgress::Food() const { return _manager.CurrentProgress().Food - HeldBack(_foodReserves); }
int32_t VisibleProgress::Iron() const { return _manager.CurrentProgress().Iron - HeldBack(_ironReserves); }

int32_t VisibleProgress::GetGemReserveSlot(int32_t reserveAmount) {
    // Gold is reserved as asked; only food and iron are capped to the storage.
    return Reserve(ResourceType::Gold, _gemReserves, reserveAmount);
}

int32_t VisibleProgress::GetFoodReserveSlot(int32_t reserveAmount) {
    return Reserve(ResourceType::Food, _foodReserves, CapToRoom(ResourceType::Food, _previousFood, reserveAmount));
}

int32_t VisibleProgress::GetIronReserveSlot(int32_t reserveAmount) {
    return Reserve(ResourceType::Iron, _ironReserves, CapToRoom(ResourceType::Iron, _previousIron, reserveAmount));
}

int32_t VisibleProgress::CapToRoom(ResourceType type, int32_t previousAmount, int32_t amount) const {
    // With a capacity of 1000, 900 before the change and 250 asked for, 100 is held back. If the
    // storage was already over its capacity, it is 0.
    const int32_t room = _manager.CurrentProgress().Base->GetStorageCapacity(type) - previousAmount;
    return std::min(amount, std::max(room, 0));
}

int32_t VisibleProgress::Reserve(ResourceType type, Reserves& reserves, int32_t amount) {
    const auto slot = static_cast<int32_t>(reserves.size());
    reserves.push_back(amount);
    // After the push, as the event reads the visible amount, which has to be the lowered one.
    FireResourceChangedEvent(type, -amount);
    return slot;
}

void VisibleProgress::Update(ResourceType type, Reserves& reserves, int32_t slot, int32_t value) {
    if (slot < 0 || slot >= std::ssize(reserves)) return;
    // The new value is in place before the event reads the visible amount. From 100 down to 40,
    // the delta is +60.
    FireResourceChangedEvent(type, std::exchange(reserves[slot], value) - value);
}

void VisibleProgress::ReleaseAll() {
    // All three lists are emptied before the first event, so a listener finds nothing still held
    // back in the other two.
    const int32_t gems = HeldBack(std::exchange(_gemReserves, {}));
    const int32_t food = HeldBack(std::exchange(_foodReserves, {}));
    const int32_t iron = HeldBack(std::exchange(_ironReserves, {}));
    FireResourceChangedEvent(ResourceType::Gold, gems);
    FireResourceChangedEvent(ResourceType::Food, food);
    FireResourceChangedEvent(ResourceType::Iron, iron);
}

void VisibleProgress::FireResourceChangedEvent(ResourceType resourceType, int32_t delta) {
    switch (resourceType) {
        case ResourceType::Gold: return OnGoldChanged.Fire(GoldChangedEvent(delta, Gems()));
        case ResourceType::Food: return OnFoodChanged.Fire(FoodChangedEvent(delta, Food()));
        case ResourceType::Iron: return OnIronChanged.Fire(IronChangedEvent(delta, Iron()));
        default: engine::EngineLog::Write(LogKind::Error, "Resource type not supported " + NameOf(resourceType));
    }
}

}  // namespace morvik
