#pragma once

#include <cstdint>
#include <vector>

#include "rules/model/base/building_state.h"

namespace morvik {

class LogicConfiguration;

// The lists begin with level 1; speeds are for an hour, before the bonus of the outposts.
class WatchtowerConfiguration {
public:
    std::vector<int32_t> IronProductionSpeedsPerOutpost;
    std::vector<int32_t> IronProductionCapacities;
    std::vector<int32_t> FoodProductionSpeedsPerOutpost;
    std::vector<int32_t> FoodProductionCapacities;
    int32_t SecondsToCollectFromWatchtower = 0;  // between two collections
    int32_t MaxRaidsHistoryResults = 0;

    // Also for the towers of other players. All 0 for anything but food and iron.
    int32_t GetProductionCapacity(ResourceType type, int32_t level) const;
    int32_t GetProductionSpeed(const LogicConfiguration& config, ResourceType type, int32_t level,
                               int32_t ownedOutposts) const;
    int32_t GetProducedAmountForDuration(const LogicConfiguration& config, ResourceType type, int64_t duration,
                                         int32_t level, int32_t ownedOutposts) const;
    int32_t GetProducedAmount(const LogicConfiguration& config, ResourceType type, int32_t lastFoodGenerated,
                              int32_t lastIronGenerated, int64_t duration, int32_t level, int32_t ownedOutposts) const;

    MODEL(WatchtowerConfiguration)
};

// Produces food and iron, the faster the more outposts the player owns. Raiders take from what waits in it.
class WatchtowerState : public BuildingState {
public:
    WatchtowerState() : BuildingState(BuildingType::Watchtower) {}

    int32_t LastFoodGenerated = 0;  // in stock at LastResourcesUpdatedTime
    int32_t LastIronGenerated = 0;
    int64_t LastResourcesCollectionTime = 0;
    int64_t LastResourcesUpdatedTime = 0;

    int32_t GetProductionCapacity(ResourceType type, int32_t level) const;
    int32_t GetProductionSpeed(ResourceType type, int32_t level) const;
    int32_t GetProducedAmount(ResourceType type) const;
    int32_t GetProducedAmountForDuration(ResourceType type, int64_t duration) const;
    int32_t GetCollectableAmount(ResourceType type) const;
    int64_t SecondsToCollectResources() const;
    bool MaxCapacityReached() const;
    OperationResult CanCollect() const;
    bool IsReadyToCollect() const override { return CanCollect() == OperationResult::Ok; }

    OperationResult Collect(Operation* operation, bool collectingBeforeUpgrade) override;
    void OnOutpostsOwnedChanged() { UpdateStock(); }
    // The loss of a raid that took place at `time`; what the tower has produced since makes up for it.
    void RetroactivelyRemoveResource(ResourceType type, int32_t amount, int64_t time);

private:
    void OnConstruction(int64_t time) override;
    const WatchtowerConfiguration& TowerConfig() const;
    void UpdateStock();
    int32_t CollectStock(ResourceType type);  // answers what is left

    POLYMORPHIC_MODEL(WatchtowerState, BuildingState)
};

}  // namespace morvik
