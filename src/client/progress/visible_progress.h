#pragma once

#include <cstdint>
#include <vector>

#include "core/support/event.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/resource_type.h"

namespace morvik {

class GameProgressManagerCore;

// The amounts that bars and counters show: what the player has, less what is still flying there.
//
// A reward is in the state at once. Whoever shows it arriving reserves all of it, lowers that slot as it lands, and
// releases in the end. A slot is valid until the next release; updating one that is not does nothing.
class VisibleProgress {
public:
    explicit VisibleProgress(GameProgressManagerCore& manager);

    // With the amounts as they are shown.
    Event<const GoldChangedEvent&> OnGoldChanged;
    Event<const FoodChangedEvent&> OnFoodChanged;
    Event<const IronChangedEvent&> OnIronChanged;

    int32_t Gems() const;
    int32_t Food() const;
    int32_t Iron() const;

    // Of food and iron no more is held back than the storage had room for before its last change.
    int32_t GetGemReserveSlot(int32_t reserveAmount);
    int32_t GetFoodReserveSlot(int32_t reserveAmount);
    int32_t GetIronReserveSlot(int32_t reserveAmount);

    void UpdateGemReserve(int32_t slot, int32_t value) { Update(ResourceType::Gold, _gemReserves, slot, value); }
    void UpdateFoodReserve(int32_t slot, int32_t value) { Update(ResourceType::Food, _foodReserves, slot, value); }
    void UpdateIronReserve(int32_t slot, int32_t value) { Update(ResourceType::Iron, _ironReserves, slot, value); }

    void ReleaseAll();

    void FireResourceChangedEvent(ResourceType resourceType, int32_t delta);

private:
    using Reserves = std::vector<int32_t>;

    int32_t Reserve(ResourceType type, Reserves& reserves, int32_t amount);
    void Update(ResourceType type, Reserves& reserves, int32_t slot, int32_t value);
    int32_t CapToRoom(ResourceType type, int32_t previousAmount, int32_t amount) const;

    GameProgressManagerCore& _manager;
    Reserves _gemReserves, _foodReserves, _ironReserves;
    int32_t _previousFood = 0;
    int32_t _previousIron = 0;
    std::vector<Subscription> _subscriptions;
};

}  // namespace morvik
