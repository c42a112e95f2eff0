#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/owned.h"
#include "rules/model/base/building_type.h"
#include "rules/state/costs.h"
#include "rules/state/resource_type.h"

namespace morvik {

class LogicConfiguration;
class LootConfiguration;

// One kind of building.
class BuildingConfiguration {
public:
    BuildingType Type = BuildingType::Stronghold;
    BuildingSlotType SlotType = BuildingSlotType::Stronghold;
    int32_t MaxLevel = 0;
    // Entry L of these three leads from level L to L + 1; entry 0 is the construction.
    std::vector<SimpleCost> UpgradeCosts;
    std::vector<int32_t> UpgradeTimes;
    std::vector<int32_t> UpgradeSkipCosts;
    std::optional<std::vector<int32_t>> BuildingsPerStrongholdLevel;  // how many the base may hold, from level 1

    // Of advanced kinds. Without a list, any small building that stores nothing can become one.
    std::optional<std::vector<BuildingType>> CanConvertFrom;
    int32_t OriginalBuildingLevelRequired = 0;

    // The lists begin with level 1.
    ResourceType StorageType = ResourceType::None;
    std::optional<std::vector<int32_t>> StorageCapacities;
    ResourceType ProductionType = ResourceType::None;
    std::optional<std::vector<int32_t>> ProductionSpeeds;  // in an hour
    std::optional<std::vector<int32_t>> ProductionCapacities;

    bool IsAdvanced() const { return SlotType == BuildingSlotType::Advanced; }
    bool IsUnique() const;
    int32_t GetRequiredStrongholdLevel() const;
    // The level from which the base may hold more than at the given one; -1 when it never may.
    int32_t GetRequiredStrongholdLevelForNext(int32_t currentStrongholdLevel) const;

    // Nothing for the highest level.
    const SimpleCost* GetUpgradePrice(int32_t level) const;
    std::optional<int32_t> GetUpgradeTime(int32_t level) const;
    ResourceType GetConstructionResourceType() const;

    int32_t GetStorageCapacity(ResourceType type, int32_t level) const;
    int32_t GetProductionSpeed(int32_t level) const;
    int32_t GetProductionCapacity(int32_t level) const;

    void Validate(int32_t strongholdMaxLevel) const;

    MODEL(BuildingConfiguration)
};

// The entry of a list that begins with level 1: 0 for a construction site, the last one for every level beyond it.
int32_t ValueAtBuildingLevel(const std::vector<int32_t>& values, int32_t level);

class BuildingSlotConfiguration {
public:
    std::string Id;
    BuildingSlotType Type = BuildingSlotType::Stronghold;
    int32_t LevelRequirement = 0;  // of the stronghold

    bool CanBeRelocated() const { return Type == BuildingSlotType::SmallA || Type == BuildingSlotType::SmallB; }

    MODEL(BuildingSlotConfiguration)
};

class BaseConfiguration {
public:
    static constexpr const char* StrongholdSlot = "stronghold";
    static constexpr const char* WatchtowerSlot = "watchtower";
    static constexpr std::array BuildingsBelongingToBuildingUpdate = {BuildingType::AdvancedMine,
                                                                      BuildingType::AdvancedFarm};

    // What buildings can make and hold.
    static constexpr std::array StoredResources = {ResourceType::Food, ResourceType::Iron, ResourceType::Recruits};

    int32_t InitialFoodAmount = 0;
    int32_t InitialIronAmount = 0;
    int32_t InitialRecruitsAmount = 0;
    int32_t InitialFoodStorageCapacity = 0;  // before any building adds to it
    int32_t InitialIronStorageCapacity = 0;
    int32_t InitialRecruitStorageCapacity = 0;
    int32_t MaxPvpEnergy = 0;
    int32_t OutpostContributionPerMil = 0;  // what each outpost adds to the watchtower's production
    IndexedDictionary<BuildingType, BuildingConfiguration> Buildings;
    IndexedDictionary<std::string, BuildingSlotConfiguration> Slots;
    Owned<LootConfiguration> VideoAdsLoot;
    int32_t ConvertBuildingSeconds = 0;  // to bring back a building that the base has had
    int32_t ConvertBuildingSkipCost = 0;
    int32_t MaxBaseSizeToTriggerBuildMoreTutorial = 0;
    bool BuildingUpdateEnabled = false;  // the stronghold beyond level 20, advanced mines and farms
    int32_t BuildingUpdateCurrentStrongholdLevelLimit = 0;

    void Init(const LogicConfiguration& root) { _root = &root; }

    int32_t CurrentStrongholdMaxLevel() const;
    int32_t TrueStrongholdMaxLevel() const;
    BuildingSlotType GetSlotType(std::string_view slot) const { return Slots.Item(slot).Type; }
    std::vector<const BuildingConfiguration*> GetAvailableBuildingConfigurationsForSlot(std::string_view slot) const;

    bool CanConvertToGenericAdvanced(const BuildingConfiguration& building) const;
    bool ConversionSupported(const BuildingConfiguration& building) const;
    bool ConfigsSupportConverting(const BuildingConfiguration& fromNormalBuilding,
                                  const BuildingConfiguration& toAdvancedBuilding) const;
    bool AdvancedBuildingEnabled(BuildingType type) const;
    std::vector<const BuildingConfiguration*> GetAdvancedBuildingConfigurationsConvertableFrom(
        const BuildingConfiguration& startingBuilding) const;

private:
    void Validate();

    const LogicConfiguration* _root = nullptr;

    MODEL(BaseConfiguration)
};

}  // namespace morvik
