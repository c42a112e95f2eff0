/*
 * Works out how much food and iron a tower holds from a stored stock, the time at which it was
 * stored, and a speed that grows with the owned outposts. Nothing ticks: GetProducedAmount
 * computes the present stock on demand, and UpdateStock, Collect and OnConstruction write a new
 * starting point. The formulas sit in the configuration and take plain values, while the state
 * fills in its own level, stock, time and outposts. Stock and timestamp belong together, so
 * whatever changes one must account for the other.
 */
#include "rules/model/base/watchtower_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(WatchtowerConfiguration) = {
    MEMBER(IronProductionSpeedsPerOutpost), MEMBER(IronProductionCapacities),
    MEMBER(FoodProductionSpeedsPerOutpost), MEMBER(FoodProductionCapacities),
    MEMBER(SecondsToCollectFromWatchtower), MEMBER(MaxRaidsHistoryResults),
};
MODEL_MEMBERS(WatchtowerState) = {
    MEMBER(LastFoodGenerated),
    MEMBER(LastIronGenerated),
    MEMBER(LastResourcesCollectionTime),
    MEMBER(LastResourcesUpdatedTime),
};

namespace {

// Any other resource gets 0, which carries through to its speed, its capacity and its produced
// amount.
int32_t FoodOrIron(ResourceType type, int32_t food, int32_t iron) {
    if (type == ResourceType::Food) return food;
    return type == ResourceType::Iron ? iron : 0;
}

}  // namespace

int32_t WatchtowerConfiguration::GetProductionCapacity(ResourceType type, int32_t level) const {
    return FoodOrIron(type, ValueAtBuildingLevel(FoodProductionCapacities, level),
                      ValueAtBuildingLevel(IronProductionCapacities, level));
}

int32_t WatchtowerConfiguration::GetProductionSpeed(const LogicConfiguration& config, ResourceType type, int32_t level,
                                                    int32_t ownedOutposts) const {
    const int32_t speed = FoodOrIron(type, ValueAtBuildingLevel(FoodProductionSpeedsPerOutpost, level),
                                     ValueAtBuildingLevel(IronProductionSpeedsPerOutpost, level));
    // The outposts add to a base of 1000 per mil, so a tower without outposts still works at its
    // listed speed. With a speed of 100, 5 outposts and a contribution of 50, the result is 100 *
    // 1250 / 1000 = 125.
    return speed * (ownedOutposts * config.Base->OutpostContributionPerMil + 1000) / 1000;
}

// Applies no capacity, unlike GetProducedAmount. The division comes last so that short durations
// keep their share: at speed 125, half of SecondsOfProductionSpeed gives 62, rounded down.
int32_t WatchtowerConfiguration::GetProducedAmountForDuration(const LogicConfiguration& config, ResourceType type,
                                                              int64_t duration, int32_t level,
                                                              int32_t ownedOutposts) const {
    const int32_t speed = GetProductionSpeed(config, type, level, ownedOutposts);
    return static_cast<int32_t>(duration * speed / BuildingState::SecondsOfProductionSpeed);
}

int32_t WatchtowerConfiguration::GetProducedAmount(const LogicConfiguration& config, ResourceType type,
                                                   int32_t lastFoodGenerated, int32_t lastIronGenerated,
                                                   int64_t duration, int32_t level, int32_t ownedOutposts) const {
    const int32_t speed = GetProductionSpeed(config, type, level, ownedOutposts);
    // The capacity limits the old stock and the new production together: 40 in stock plus 62
    // produced, with a capacity of 90, gives 90.
    const int64_t stock = FoodOrIron(type, lastFoodGenerated, lastIronGenerated) +
                          duration * speed / BuildingState::SecondsOfProductionSpeed;
    return static_cast<int32_t>(std::min<int64_t>(stock, GetProductionCapacity(type, level)));
}

const WatchtowerConfiguration& WatchtowerState::TowerConfig() const { return *Progress().Config->Watchtower; }

int32_t WatchtowerState::GetProductionCapacity(ResourceType type, int32_t level) const {
    return TowerConfig().GetProductionCapacity(type, level);
}

int32_t WatchtowerState::GetProductionSpeed(ResourceType type, int32_t level) const {
    return TowerConfig().GetProductionSpeed(*Progress().Config, type, level, Progress().Map->OwnedOutpostsCount);
}

// The whole span since LastResourcesUpdatedTime counts at the present level and number of
// outposts. OnOutpostsOwnedChanged therefore calls UpdateStock, which closes one span and begins
// the next.
int32_t WatchtowerState::GetProducedAmount(ResourceType type) const {
    return TowerConfig().GetProducedAmount(*Progress().Config, type, LastFoodGenerated, LastIronGenerated,
                                           Progress().Time - LastResourcesUpdatedTime, Level,
                                           Progress().Map->OwnedOutpostsCount);
}

int32_t WatchtowerState::GetProducedAmountForDuration(ResourceType type, int64_t duration) const {
    return TowerConfig().GetProducedAmountForDuration(*Progress().Config, type, duration, Level,
                                                      Progress().Map->OwnedOutpostsCount);
}

// Can be less than the stock; CollectStock keeps the difference in the tower.
int32_t WatchtowerState::GetCollectableAmount(ResourceType type) const {
    return CollectableOf(GetProducedAmount(type), type);
}

int64_t WatchtowerState::SecondsToCollectResources() const {
    // With a wait of 600 and a collection at 1000, the answer is 300 at time 1300, and 0 from 1600
    // on.
    return std::max<int64_t>(
        0, TowerConfig().SecondsToCollectFromWatchtower + LastResourcesCollectionTime - Progress().Time);
}

// Both resources must be full; one full stock beside a growing one does not count.
bool WatchtowerState::MaxCapacityReached() const {
    const auto isFull = [&](ResourceType type) {
        return GetProducedAmount(type) >= GetProductionCapacity(type, Level);
    };
    return isFull(ResourceType::Iron) && isFull(ResourceType::Food);
}

// One whole unit of either resource is enough, provided that the wait since the last collection is
// over.
OperationResult WatchtowerState::CanCollect() const {
    const bool isEmpty = GetProducedAmount(ResourceType::Iron) < 1 && GetProducedAmount(ResourceType::Food) < 1;
    return SecondsToCollectResources() > 0 || isEmpty ? OperationResult::InvalidBuildingState : OperationResult::Ok;
}

OperationResult WatchtowerState::Collect(Operation* operation, bool collectingBeforeUpgrade) {
    BuildingState::Collect(operation, collectingBeforeUpgrade);
    // Before an upgrade only the part of BuildingState runs; stock and times stay as they are.
    if (collectingBeforeUpgrade) return OperationResult::Ok;
    GLH::AssertEqual(CanCollect(), OperationResult::Ok);

    // Both stocks must be settled before LastResourcesUpdatedTime moves, because CollectStock
    // measures production from it. Moving the time first would lose what was produced since the
    // last update.
    LastIronGenerated = CollectStock(ResourceType::Iron);
    LastFoodGenerated = CollectStock(ResourceType::Food);
    LastResourcesCollectionTime = Progress().Time;
    LastResourcesUpdatedTime = Progress().Time;
    RecordUpdated();

    // A leftover is reported although the rest has been delivered and the wait has begun again. If
    // both resources are left over, the answer names iron.
    if (LastIronGenerated > 0) return OperationResult::OutOfIronStorage;
    return LastFoodGenerated > 0 ? OperationResult::OutOfFoodStorage : OperationResult::Ok;
}

int32_t WatchtowerState::CollectStock(ResourceType type) {
    // Both amounts are read before the delivery. With 100 produced and 70 collectable, 70 are
    // delivered and 30 become the new stock.
    const int32_t produced = GetProducedAmount(type);
    const int32_t collected = GetCollectableAmount(type);
    Deliver(type, collected);
    return produced - collected;
}

// Counts from the given time, so the first collection also has to wait the full
// SecondsToCollectFromWatchtower.
void WatchtowerState::OnConstruction(int64_t time) {
    LastFoodGenerated = 0;
    LastIronGenerated = 0;
    LastResourcesCollectionTime = time;
    LastResourcesUpdatedTime = time;
}

// The time is written last, since both amounts are measured from its old value.
// LastResourcesCollectionTime is left alone, so an update does not lengthen the wait for a
// collection.
void WatchtowerState::UpdateStock() {
    LastIronGenerated = GetProducedAmount(ResourceType::Iron);
    LastFoodGenerated = GetProducedAmount(ResourceType::Food);
    LastResourcesUpdatedTime = Progress().Time;
}

void WatchtowerState::RetroactivelyRemoveResource(ResourceType type, int32_t amount, int64_t time) {
    // Brings the stock up to the present first, so that the loss is taken from what is there now.
    UpdateStock();
    // If a raid took 50 and the tower has made 30 since, the loss is 20, and a stock of 45 falls
    // to 25. Production that covers the whole amount leaves no loss, and the stock never drops
    // below 0.
    const int32_t loss = std::max(0, amount - GetProducedAmountForDuration(type, Progress().Time - time));
    if (type == ResourceType::Food) LastFoodGenerated = std::max(0, LastFoodGenerated - loss);
    if (type == ResourceType::Iron) LastIronGenerated = std::max(0, LastIronGenerated - loss);
}

}  // namespace morvik
