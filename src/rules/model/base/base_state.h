#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/building_state.h"

namespace morvik {

class CollectGemsFromBankOperation;
class CollectResourcesOperation;
class ConvertFromAdvancedBuildingOperation;
class ConvertToAdvancedBuildingOperation;
class CreateBuildingOperation;
class GameProgress;
class MakeDepositOperation;
class PickCasinoClassCardOperation;
class RelocateBuildingOperation;
class SkipBuildingTimerOperation;
class UpgradeBuildingOperation;
class WatchtowerState;

// The player's base: named slots with one building each. The stronghold's level gates everything else.
//
// A basic building can be converted into an advanced one. It then stays on its slot, inactive, and "the building on the
// slot" is the advanced one; converted back, the advanced one is parked with its level. Lookups of slots and kinds that
// do not exist fail with "Cannot resolve".
class BaseState {
public:
    IndexedDictionary<std::string, std::shared_ptr<BuildingState>> Buildings;  // the basic ones, by slot

    // ---- looking up ----

    int32_t Size() const { return Buildings.Count(); }
    const BuildingState& Stronghold() const;
    bool HasWatchtower() const;                    // a finished one
    const WatchtowerState* GetWatchtower() const;  // also a construction site; null for none
    WatchtowerState* GetWatchtower();

    bool IsSlotFree(std::string_view slot) const { return !Buildings.ContainsKey(slot); }
    bool IsSlotUnlocked(std::string_view slot) const;
    std::string GetVisualSlot(const std::string& slot) const;  // where its building is shown

    const BuildingState* TryGetBuildingState(std::string_view slot, bool getAdvancedBuildingIfInactive = true) const;
    const BuildingState& GetBuildingState(std::string_view slot, bool getAdvancedBuildingIfInactive = true) const;
    BuildingState& GetBuildingState(std::string_view slot, bool getAdvancedBuildingIfInactive = true);
    BuildingState& GetAdvancedBuilding(std::string_view slot);
    std::vector<const BuildingState*> GetBuildings(BuildingType type, bool includeInactive) const;
    // Null for none; fails for a kind of which a base can have several.
    const BuildingState* GetUniqueBuilding(BuildingType type, bool includeInactive) const;
    const BuildingState* GetUniqueBuilding(BuildingType type, bool includeInactive,
                                           const BaseConfiguration& config) const;
    const BuildingState* GetInactiveAdvancedBuilding(BuildingType type, int32_t level) const;

    std::vector<std::string> GetCurrentlyUpgradingSlots() const;
    std::vector<std::string> GetCurrentlyConvertingSlots() const;
    int32_t AvailableBuilders() const;
    int32_t BusyBuilders() const;
    bool CanStartConstruction() const;  // a builder is free, or a tutorial does without one

    int32_t GetStorageCapacity(ResourceType type) const;  // of food, iron or recruits
    bool IsStorageFull(ResourceType type) const;

    // ---- limits; `getFinal` asks for the highest stronghold instead of the present one ----

    int32_t GetBuildingLimit(BuildingType type, bool getFinal) const;
    bool HasReachedBuildingLimit(BuildingType type, bool getFinal, bool includeInactive) const;
    bool HasReachedBasicBuildingLimit(BuildingType type, bool getFinal) const;
    bool HasReachedActiveAdvancedBuildingLimit(BuildingType type, bool getFinal) const;
    bool CanBuildNewAdvancedBuilding(BuildingType type) const;
    int32_t GetRequiredStrongholdLevelForNext(BuildingType type) const;
    bool StrongholdLevelHighEnoughForAdvancedBuildings() const;
    bool IsBuildingDisabled(BuildingType type) const;
    bool ClaimAllUnlockedForTrainingCamps() const;
    bool ClaimAllUnlockedForWeaponsmith() const;

    // ---- checks; each operation asserts its own ----

    OperationResult CanCreateBuilding(BuildingType type, std::string_view slot) const;
    OperationResult CanRelocateBuilding(std::string_view sourceSlot, std::string_view targetSlot) const;
    OperationResult CanConvertToAdvancedBuilding(BuildingType advancedType, int32_t level, std::string_view slot) const;
    OperationResult CanConvertFromAdvancedBuilding(std::string_view slot) const;
    bool WillConversionConsumeGems(BuildingType type) const;

    // What a building may become. Level 0 stands for a new one, any other for the parked one of that level.
    struct AdvancedBuildingSpec {
        const BuildingConfiguration* Config;
        std::vector<int32_t> Levels;
    };
    std::vector<AdvancedBuildingSpec> GetAdvancedBuildingSpecsConvertableFrom(const BuildingState& firstBuilding) const;

    // ---- for the rules ----

    void Init(GameProgress& progress, bool firstTime);
    void CatchUp();

    void CreateBuilding(CreateBuildingOperation& operation);
    void StartBuildingUpgrade(UpgradeBuildingOperation& operation);
    void SkipBuildingTimer(const SkipBuildingTimerOperation& operation);
    OperationResult Collect(CollectResourcesOperation& operation);
    void RelocateBuilding(const RelocateBuildingOperation& operation);
    void ConvertToAdvancedBuilding(const ConvertToAdvancedBuildingOperation& operation);
    void ConvertFromAdvancedBuilding(const ConvertFromAdvancedBuildingOperation& operation);
    OperationResult PickCasinoClassCard(PickCasinoClassCardOperation& operation);
    void MakeDeposit(const MakeDepositOperation& operation);
    void WithdrawDeposit(const CollectGemsFromBankOperation& operation);

    // ---- for maintenance ----

    void LevelUpAllBuildings();
    void IncreaseBuildingLevel(const std::string& slot);

private:
    const BuildingConfiguration& ConfigOf(BuildingType type) const;
    const BuildingState& InPlaceOf(const BuildingState& basic) const;
    std::vector<BuildingState*> AllBuildings();
    BuildingState& UniqueBuilding(BuildingType type, bool includeInactive = false);
    std::vector<std::string> SlotsWhere(bool (BuildingState::*holds)() const) const;
    bool AnyBuildingReached(BuildingType type, int32_t level) const;
    std::shared_ptr<BuildingState> NewBuilding(const BuildingConfiguration& config, const std::string& slot);
    void Construct(BuildingType type, const std::string& slot, Operation* operation);
    std::vector<int32_t> OfferedLevels(BuildingType advancedType) const;
    OperationResult CheckAdvancedLimit(BuildingType type, bool includeInactive) const;
    OperationResult CanObtainAdvanced(const BuildingConfiguration& advanced, int32_t level) const;
    std::shared_ptr<BuildingState> Unpark(BuildingType type, int32_t level);
    void UpdateResourceIfNeeded(ResourceType type);
    void ShowOn(const std::string& slot, const std::string& visualSlot);

    GameProgress* _progress = nullptr;
    const BaseConfiguration* _config = nullptr;
    IndexedDictionary<std::string, std::shared_ptr<BuildingState>> _advancedBuildings;
    std::vector<std::shared_ptr<BuildingState>> _inactiveAdvancedBuildings;  // parked
    IndexedDictionary<std::string, std::string> _slotMapping;

    MODEL(BaseState)
};

}  // namespace morvik
