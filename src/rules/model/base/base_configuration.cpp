/*
 * Answers questions about what buildings cost, hold and produce at each level, how many a base may
 * have, and which can become which advanced kind. The lists are read by level in two ways: upgrade
 * lists start at level 0, the others at level 1. Validate checks their sizes against MaxLevel and
 * the stronghold's levels, and the getters build on that. Conversion questions pass from the rules
 * between two kinds to the switches that turn single kinds on or off, which need Init to have set
 * the root configuration.
 */
#include "rules/model/base/base_configuration.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/base/bank_state.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

MODEL_MEMBERS(BuildingConfiguration) = {
    MEMBER(Type),
    MEMBER(SlotType),
    MEMBER(MaxLevel),
    MEMBER(UpgradeCosts),
    MEMBER(UpgradeTimes),
    MEMBER(UpgradeSkipCosts),
    MEMBER(BuildingsPerStrongholdLevel, Optional),
    MEMBER(CanConvertFrom, Optional),
    MEMBER(OriginalBuildingLevelRequired, Optional),
    MEMBER(StorageType, Optional),
    MEMBER(StorageCapacities, Optional),
    MEMBER(ProductionType, Optional),
    MEMBER(ProductionSpeeds, Optional),
    MEMBER(ProductionCapacities, Optional),
};
MODEL_MEMBERS(BuildingSlotConfiguration) = {MEMBER(Id), MEMBER(Type), MEMBER(LevelRequirement)};
// Validate is hooked to the end of reading, so a configuration with lists of the wrong size is
// rejected with an exception there and not at some later lookup.
MODEL_MEMBERS(BaseConfiguration) = {
    MEMBER(InitialFoodAmount),
    MEMBER(InitialIronAmount),
    MEMBER(InitialRecruitsAmount),
    MEMBER(InitialFoodStorageCapacity),
    MEMBER(InitialIronStorageCapacity),
    MEMBER(InitialRecruitStorageCapacity),
    MEMBER(MaxPvpEnergy),
    MEMBER(OutpostContributionPerMil),
    MEMBER(Buildings, MappedBy("type")),
    MEMBER(Slots, MappedBy("id")),
    MEMBER(VideoAdsLoot),
    MEMBER(ConvertBuildingSeconds),
    MEMBER(ConvertBuildingSkipCost),
    MEMBER(MaxBaseSizeToTriggerBuildMoreTutorial),
    MEMBER(BuildingUpdateEnabled),
    MEMBER(BuildingUpdateCurrentStrongholdLevelLimit),
    AFTER_READ(Validate),
};

namespace {

constexpr int32_t StrongholdMaxLevelBeforeUpdate = 20;

// The signed size keeps a negative position from being converted to a huge unsigned one in the
// comparison.
bool IsPositionIn(const auto& list, int32_t position) { return position >= 0 && position < std::ssize(list); }

}  // namespace

// With values 5, 8, 12, level 2 gives 8 and level 7 gives 12, as the position is capped at the
// size. Both early exits matter: a negative level would turn huge in the cast, and an empty list
// would make the position wrap below zero.
int32_t ValueAtBuildingLevel(const std::vector<int32_t>& values, int32_t level) {
    if (level <= 0 || values.empty()) return 0;
    return values[std::min(values.size(), static_cast<size_t>(level)) - 1];
}

// ---- one kind ----

bool BuildingConfiguration::IsUnique() const {
    const std::vector<int32_t>& limits = Present(BuildingsPerStrongholdLevel);
    // The last entry decides, the limit at the highest stronghold level: 0, 1, 1 is unique, 1, 1,
    // 2 is not.
    return !limits.empty() && limits.back() == 1;
}

// Finds the first level with a limit above zero: for 0, 0, 1, 2 that is position 2, so level 3. A
// list without such an entry, or an empty one, throws.
int32_t BuildingConfiguration::GetRequiredStrongholdLevel() const {
    const std::vector<int32_t>& limits = Present(BuildingsPerStrongholdLevel);
    const auto first = std::ranges::find_if(limits, [](int32_t limit) { return limit > 0; });
    if (first == limits.end()) throw GameLogicException("BuildingsPerStrongholdLevel not configured correctly");
    return static_cast<int32_t>(first - limits.begin()) + 1;
}

int32_t BuildingConfiguration::GetRequiredStrongholdLevelForNext(int32_t currentStrongholdLevel) const {
    const std::vector<int32_t>& limits = Present(BuildingsPerStrongholdLevel);
    GLH::AssertWithContext(IsPositionIn(limits, currentStrongholdLevel - 1),
                           "GetRequiredStrongholdLevelForNext called with invalid stronghold level: " +
                               std::to_string(currentStrongholdLevel));
    // For limits 1, 1, 2, 3 and level 1, level 2 still allows 1, so the answer is 3; from level 4
    // nothing is left to search and it is -1.
    for (int32_t level = currentStrongholdLevel + 1; level <= std::ssize(limits); level++) {
        if (At(limits, level - 1) > At(limits, currentStrongholdLevel - 1)) return level;
    }
    return -1;
}

// The level is the one the building has now, with 0 for a construction site. Since the list has
// MaxLevel entries, the highest level falls just outside it and gets null. The pointer leads into
// this configuration and must not outlive it.
const SimpleCost* BuildingConfiguration::GetUpgradePrice(int32_t level) const {
    return IsPositionIn(UpgradeCosts, level) ? &At(UpgradeCosts, level) : nullptr;
}

std::optional<int32_t> BuildingConfiguration::GetUpgradeTime(int32_t level) const {
    return IsPositionIn(UpgradeTimes, level) ? std::optional(At(UpgradeTimes, level)) : std::nullopt;
}

ResourceType BuildingConfiguration::GetConstructionResourceType() const { return At(UpgradeCosts, 0).Resource; }

int32_t BuildingConfiguration::GetStorageCapacity(ResourceType type, int32_t level) const {
    // The test for None comes first because a request for None would otherwise match a building
    // that stores nothing and go on to a capacity list that need not exist.
    if (StorageType == ResourceType::None || StorageType != type) return 0;
    return ValueAtBuildingLevel(Present(StorageCapacities), level);
}

int32_t BuildingConfiguration::GetProductionSpeed(int32_t level) const {
    // A kind that produces nothing may lack the list, so Present must not be reached for it.
    return ProductionType == ResourceType::None ? 0 : ValueAtBuildingLevel(Present(ProductionSpeeds), level);
}

int32_t BuildingConfiguration::GetProductionCapacity(int32_t level) const {
    return ProductionType == ResourceType::None ? 0 : ValueAtBuildingLevel(Present(ProductionCapacities), level);
}

void BuildingConfiguration::Validate(int32_t strongholdMaxLevel) const {
    const auto require = [&](bool holds, const char* what) {
        if (!holds) throw GameLogicException("Building " + NameOf(Type) + ": invalid " + what);
    };
    const auto canBeStored = [](ResourceType type) {
        return type == ResourceType::None || GLH::ArrayContains(BaseConfiguration::StoredResources, type);
    };
    // A missing list fails too, even if the expected size is 0.
    const auto hasSize = [](const auto& list, int32_t size) { return list && std::ssize(*list) == size; };
    const bool stores = StorageType != ResourceType::None;
    const bool produces = ProductionType != ResourceType::None;

    require(std::ssize(UpgradeCosts) == MaxLevel, "UpgradePrices size");
    require(std::ssize(UpgradeTimes) == MaxLevel, "UpgradeTimes size");
    require(std::ssize(UpgradeSkipCosts) == MaxLevel, "SkipCosts size");
    // This list is indexed by the stronghold's level, not by the building's own, hence the other
    // size.
    require(hasSize(BuildingsPerStrongholdLevel, strongholdMaxLevel), "BuildingsPerStrongholdLevel size");
    // Storage and production lists are only demanded of kinds that store or produce; for others
    // they may be missing or of any size.
    require(!stores || hasSize(StorageCapacities, MaxLevel), "StorageCapacities size");
    require(!produces || hasSize(ProductionCapacities, MaxLevel), "ProductionCapacities size");
    require(!produces || hasSize(ProductionSpeeds, MaxLevel), "ProductionSpeeds size");
    require(canBeStored(StorageType), "StorageType");
    require(canBeStored(ProductionType), "ProductionType");
    require(!IsAdvanced() || OriginalBuildingLevelRequired > 0, "OriginalBuildingLevelRequired");
}

// ---- the whole base ----

void BaseConfiguration::Validate() {
    // Measured against the stronghold's full MaxLevel, not the limit now in force, so the lists
    // must already cover levels that players cannot reach yet.
    for (const BuildingConfiguration& building : Buildings.Values()) building.Validate(TrueStrongholdMaxLevel());
}

// The cap in force now, which can differ from the stronghold's configured MaxLevel given by
// TrueStrongholdMaxLevel.
int32_t BaseConfiguration::CurrentStrongholdMaxLevel() const {
    return BuildingUpdateEnabled ? BuildingUpdateCurrentStrongholdLevelLimit : StrongholdMaxLevelBeforeUpdate;
}

int32_t BaseConfiguration::TrueStrongholdMaxLevel() const {
    return GLH::Resolve(BuildingType::Stronghold, Buildings).MaxLevel;
}

// Matches by slot type alone: neither level requirements nor AdvancedBuildingEnabled are
// considered. The pointers lead into Buildings and are valid as long as its entries stay in place.
std::vector<const BuildingConfiguration*> BaseConfiguration::GetAvailableBuildingConfigurationsForSlot(
    std::string_view slot) const {
    const BuildingSlotType slotType = GetSlotType(slot);
    std::vector<const BuildingConfiguration*> available;
    for (const BuildingConfiguration& building : Buildings.Values()) {
        if (building.SlotType == slotType) available.push_back(&building);
    }
    return available;
}

bool BaseConfiguration::CanConvertToGenericAdvanced(const BuildingConfiguration& building) const {
    return building.SlotType != BuildingSlotType::Stronghold && building.SlotType != BuildingSlotType::Watchtower &&
           building.StorageType == ResourceType::None;
}

// A building that stores something fails the generic rule, so it can only be converted if some
// kind names it in CanConvertFrom.
bool BaseConfiguration::ConversionSupported(const BuildingConfiguration& building) const {
    return CanConvertToGenericAdvanced(building) || GLH::Any(Buildings.Values(), [&](const auto& other) {
               return GLH::ArrayContains(other.CanConvertFrom, building.Type);
           });
}

bool BaseConfiguration::ConfigsSupportConverting(const BuildingConfiguration& fromNormalBuilding,
                                                 const BuildingConfiguration& toAdvancedBuilding) const {
    if (!ConversionSupported(fromNormalBuilding) || !toAdvancedBuilding.IsAdvanced()) return false;
    // A target's own list replaces the generic rule. A building that would pass as generic is
    // still refused by a target whose list does not name it.
    if (!toAdvancedBuilding.CanConvertFrom) return CanConvertToGenericAdvanced(fromNormalBuilding);
    return GLH::ArrayContains(toAdvancedBuilding.CanConvertFrom, fromNormalBuilding.Type);
}

// The casino and the bank each have their own switch in the root configuration; the kinds of the
// building update share one. Any other kind counts as enabled.
bool BaseConfiguration::AdvancedBuildingEnabled(BuildingType type) const {
    if (type == BuildingType::Casino && !Present(_root).Casino->Enabled) return false;
    if (type == BuildingType::Bank && !Present(_root).Bank->Enabled) return false;
    return BuildingUpdateEnabled || !GLH::ArrayContains(BuildingsBelongingToBuildingUpdate, type);
}

std::vector<const BuildingConfiguration*> BaseConfiguration::GetAdvancedBuildingConfigurationsConvertableFrom(
    const BuildingConfiguration& startingBuilding) const {
    GLH::AssertWithContext(!startingBuilding.IsAdvanced(),
                           "Cannot convert an advanced building to another advanced building");
    std::vector<const BuildingConfiguration*> targets;
    for (const BuildingConfiguration& building : Buildings.Values()) {
        // The first test asks whether the two kinds fit, the second whether the target is switched
        // on. OriginalBuildingLevelRequired is not looked at, so a target listed here may still
        // need a higher level of the building.
        if (ConfigsSupportConverting(startingBuilding, building) && AdvancedBuildingEnabled(building.Type)) {
            targets.push_back(&building);
        }
    }
    return targets;
}

}  // namespace morvik
