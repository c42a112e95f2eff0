#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/json/model.h"
#include "rules/model/base/building_type.h"
#include "rules/state/game_timer.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"

namespace morvik {

class BuildingConfiguration;
class GameProgress;
class Operation;
class SimpleCost;

MORVIK_ENUM(BuildingActionType, None, Upgrading, Converting)

// What all buildings share: a level, the timer of upgrades and conversions, production and storage. What a kind
// produces and stores comes from its configuration; only kinds with further rules have a class of their own.
class BuildingState {
public:
    static constexpr int32_t ConstructionSiteLevel = 0;
    static constexpr int32_t AdvancedBuildingStartLevel = 1;
    static constexpr int32_t CollectTriggerAmountFraction = 10;
    static constexpr int64_t SecondsOfProductionSpeed = 3600;

    explicit BuildingState(BuildingType type) : _typeOfBuilding(type) {}
    virtual ~BuildingState() = default;
    static std::shared_ptr<BuildingState> Create(BuildingType type);  // of the kind's class; Init must follow

    int32_t Level = ConstructionSiteLevel;
    std::string Slot;     // where it stands for the rules; BaseState::GetVisualSlot tells where it is shown
    bool Active = false;  // not while it lies under an advanced building or is parked
    const BuildingConfiguration* Config = nullptr;

    BuildingType TypeOfBuilding() const { return _typeOfBuilding; }
    // This building as ForgeState, BankState and so on; null when it is of another class.
    template <class Kind>
    const Kind* As() const {
        return dynamic_cast<const Kind*>(this);
    }

    bool Upgrading() const;
    bool Converting() const;
    bool ConstructionOngoing() const { return Upgrading() || Converting(); }
    virtual bool IsBusy() const { return ConstructionOngoing(); }
    const GameTimer& BuildingTimer() const { return _buildingTimer; }

    virtual OperationResult CanBeUpgraded() const;
    // Of the level after that one. The onboarding has no way round it: there it takes no more than is in store.
    static SimpleCost PriceFor(const GameProgress& progress, const BuildingConfiguration& kind, int32_t level);
    bool CanShowUpgradeButton() const { return Level < _maxLevel; }
    int32_t StrongholdLevelRequiredToUpgrade() const;  // -1 for the stronghold itself
    virtual OperationResult CanBeConverted(bool convertToAdvanced) const;

    int32_t GetStorageCapacity(ResourceType type) const;
    int32_t GetProductionCapacity() const;
    int32_t GetProductionSpeed() const;  // in an hour
    int32_t GetProducedAmount() const;
    int32_t GetCollectableAmount() const;  // as much of it as the stores have room for
    int64_t GetTimeToCollect(int32_t amount) const;
    virtual bool IsReadyToCollect() const;

    // ---- for the base ----

    void Init(GameProgress& progress, const BuildingConfiguration& config, bool firstTime);
    // Completes what has ended. True when the building is then free to do its own work.
    virtual bool CatchUp();
    // There is no operation when the stronghold of a new player is built.
    void StartUpgrade(Operation* operation);
    void StartConversion(bool newConstruction);
    void SkipTimer();
    virtual OperationResult Collect(Operation* operation, bool collectingBeforeUpgrade);
    void Disable() { Active = false; }
    void SetSlot(std::string slot) { Slot = std::move(slot); }

    // For maintenance. The first leaves a running timer alone; the others skip it, at its price.
    void LevelUpToMax();
    void IncreaseLevel();
    void SetLevel(int32_t level);

protected:
    virtual void Init(bool /*firstTime*/) {}
    virtual void OnConstruction(int64_t /*time*/) {}

    GameProgress& Progress() { return *_progress; }
    const GameProgress& Progress() const { return *_progress; }
    void RecordUpdated();
    // Into the player's stores, as a collection.
    void Deliver(ResourceType type, int32_t amount);
    int32_t FreeStorage(ResourceType type) const;
    int32_t CollectableOf(int32_t produced, ResourceType type) const;

private:
    bool CheckUpgrading();
    bool CheckConverting();
    void StopBuildingTimer();
    void SkipRunningTimer();

    GameProgress* _progress = nullptr;
    BuildingType _typeOfBuilding;
    int32_t _maxLevel = 0;
    int64_t _lastCollectionTime = 0;
    BuildingActionType _buildingAction = BuildingActionType::None;
    GameTimer _buildingTimer;

    POLYMORPHIC_MODEL(BuildingState)
};

// Makes the classes of buildings known to the mapper; called by OperationRules.
void AddBuildingKinds();

}  // namespace morvik
