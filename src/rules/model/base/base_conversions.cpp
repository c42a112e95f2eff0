/*
 * Turns basic buildings into advanced ones and back by moving them between three collections. The
 * basic building keeps its slot in Buildings but is disabled, while the advanced one stands in for
 * it in _advancedBuildings under the same slot. Converting back moves that one to
 * _inactiveAdvancedBuildings, where a later conversion finds it by kind and level. The checks
 * change nothing, and both conversions assert theirs before they touch any state.
 */
#include <algorithm>

#include "rules/common/glh.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"

// From a basic building to an advanced one, and back.

namespace morvik {

namespace {

// Kinds of the late game are not even shown to a young base.
constexpr int32_t LateGameStrongholdLevel = 20;
// A kind that requires stronghold 20 is left out of the list at level 17 and can appear in it from
// 18 on.
constexpr int32_t LateGameShownFromStrongholdLevel = 18;

}  // namespace

// If two parked buildings share kind and level, the first in the list is taken. The list keeps
// ownership of the result.
const BuildingState* BaseState::GetInactiveAdvancedBuilding(BuildingType type, int32_t level) const {
    for (const auto& parked : _inactiveAdvancedBuildings) {
        if (parked->TypeOfBuilding() == type && parked->Level == level) return parked.get();
    }
    return nullptr;
}

// The lowest requirement among the advanced kinds decides: with kinds requiring 12 and 20, level
// 12 is enough.
bool BaseState::StrongholdLevelHighEnoughForAdvancedBuildings() const {
    return GLH::Any(_config->Buildings.Values(), [&](const BuildingConfiguration& kind) {
        return kind.IsAdvanced() && Stronghold().Level >= kind.GetRequiredStrongholdLevel();
    });
}

bool BaseState::WillConversionConsumeGems(BuildingType type) const {
    const BuildingConfiguration& kind = ConfigOf(type);
    // A parked building counts as existing. The test for a unique kind comes first because
    // GetUniqueBuilding asserts it.
    const bool exists = kind.IsUnique() && GetUniqueBuilding(type, true);
    return kind.GetConstructionResourceType() == ResourceType::Gold && !exists;
}

std::vector<BaseState::AdvancedBuildingSpec> BaseState::GetAdvancedBuildingSpecsConvertableFrom(
    const BuildingState& firstBuilding) const {
    std::vector<AdvancedBuildingSpec> specs;
    for (const auto* kind : _config->GetAdvancedBuildingConfigurationsConvertableFrom(*firstBuilding.Config)) {
        if (kind->GetRequiredStrongholdLevel() >= LateGameStrongholdLevel &&
            Stronghold().Level < LateGameShownFromStrongholdLevel) {
            continue;
        }
        // Only active buildings count here, so the offered levels are not empty: either a new one
        // fits, or parked ones fill the rest of the limit.
        if (!HasReachedActiveAdvancedBuildingLimit(kind->Type, false)) {
            specs.push_back({kind, OfferedLevels(kind->Type)});
        } else if (!HasReachedActiveAdvancedBuildingLimit(kind->Type, true)) {
            // With a limit of 1 now and 2 at the highest stronghold, one active building leads
            // here; two leave the kind out.
            specs.push_back({kind, {0}});  // something to look forward to
        }
    }
    return specs;
}

// Equal levels are offered once: with room for a new one and parked levels 3, 3 and 5, the result
// holds 0, 3 and 5.
std::vector<int32_t> BaseState::OfferedLevels(BuildingType advancedType) const {
    OrderedSet<int32_t> levels;
    if (CanBuildNewAdvancedBuilding(advancedType)) levels.Add(0);
    for (const auto& parked : _inactiveAdvancedBuildings) {
        if (parked->TypeOfBuilding() == advancedType) levels.Add(parked->Level);
    }
    return levels.Items();
}

OperationResult BaseState::CheckAdvancedLimit(BuildingType type, bool includeInactive) const {
    if (!HasReachedBuildingLimit(type, false, includeInactive)) return OperationResult::Ok;
    return HasReachedBuildingLimit(type, true, includeInactive) ? OperationResult::MaxBuildingsReached
                                                                : OperationResult::NeedsStrongholdUpgrade;
}

// A new one for level 0, else the parked one of that level.
OperationResult BaseState::CanObtainAdvanced(const BuildingConfiguration& advanced, int32_t level) const {
    if (level >= BuildingState::AdvancedBuildingStartLevel) {
        return GetInactiveAdvancedBuilding(advanced.Type, level) ? OperationResult::Ok
                                                                 : OperationResult::NoSuchBuilding;
    }
    // Parked buildings take up room when a new one is wanted, and only a new one has a price to
    // check.
    const OperationResult limit = CheckAdvancedLimit(advanced.Type, true);
    return limit != OperationResult::Ok ? limit : At(advanced.UpgradeCosts, 0).CanApply(*_progress);
}

OperationResult BaseState::CanConvertToAdvancedBuilding(BuildingType advancedType, int32_t level,
                                                        std::string_view slot) const {
    using enum OperationResult;
    if (IsBuildingDisabled(advancedType) || !_config->AdvancedBuildingEnabled(advancedType)) return Disabled;
    const BuildingConfiguration& advanced = ConfigOf(advancedType);
    if (advanced.IsUnique() && !GetBuildings(advancedType, false).empty()) return UniqueBuildingAlreadyExists;
    // Parked ones are not counted yet, since bringing one back must stay possible when they fill
    // the limit; CanObtainAdvanced counts them for a new one.
    if (const OperationResult limit = CheckAdvancedLimit(advancedType, false); limit != Ok) return limit;

    const BuildingState& basic = GetBuildingState(slot, false);
    if (basic.Level < advanced.OriginalBuildingLevelRequired) return NeedsBuildingUpgrade;
    if (const OperationResult obtainable = CanObtainAdvanced(advanced, level); obtainable != Ok) return obtainable;
    if (!_config->ConfigsSupportConverting(*basic.Config, advanced)) return ConversionNotSupported;
    return basic.CanBeConverted(true);
}

void BaseState::ConvertToAdvancedBuilding(const ConvertToAdvancedBuildingOperation& operation) {
    GLH::AssertEqual(CanConvertToAdvancedBuilding(operation.AdvancedBuildingType, operation.Level, operation.Slot),
                     OperationResult::Ok);
    const BuildingConfiguration& config = ConfigOf(operation.AdvancedBuildingType);
    BuildingState& basic = GetBuildingState(operation.Slot, false);
    basic.Disable();

    std::shared_ptr<BuildingState> advanced = Unpark(config.Type, operation.Level);
    const bool isNew = !advanced;
    if (isNew) advanced = NewBuilding(config, operation.Slot);
    advanced->SetSlot(operation.Slot);
    _advancedBuildings.Add(operation.Slot, advanced);

    if (isNew) At(config.UpgradeCosts, 0).Apply(*_progress);
    // The capacity is summed over what stands on each slot, so the advanced building has to be in
    // _advancedBuildings before this call.
    UpdateResourceIfNeeded(basic.Config->StorageType);
    advanced->StartConversion(isNew);
}

std::shared_ptr<BuildingState> BaseState::Unpark(BuildingType type, int32_t level) {
    const BuildingState* wanted = GetInactiveAdvancedBuilding(type, level);
    if (!wanted) return nullptr;
    const auto place = std::ranges::find(_inactiveAdvancedBuildings, wanted, &std::shared_ptr<BuildingState>::get);
    std::shared_ptr<BuildingState> building = std::move(*place);
    _inactiveAdvancedBuildings.erase(place);
    return building;
}

// What was kept in a store that is gone is lost; the missions do not count it as spent.
void BaseState::UpdateResourceIfNeeded(ResourceType type) {
    // With 900 stored and room for 700, 200 are taken away. Resources outside the three cases are
    // left as they are, whatever the excess.
    const int32_t excess = _progress->GetResourceAmount(type) - GetStorageCapacity(type);
    if (excess <= 0) return;
    switch (type) {
        case ResourceType::Food: return _progress->AddFood(-excess, true);
        case ResourceType::Iron: return _progress->AddIron(-excess, true);
        case ResourceType::Recruits: return _progress->AddRecruits(-excess, true);
        default: return;
    }
}

OperationResult BaseState::CanConvertFromAdvancedBuilding(std::string_view slot) const {
    return GLH::Resolve(slot, _advancedBuildings)->CanBeConverted(false);
}

void BaseState::ConvertFromAdvancedBuilding(const ConvertFromAdvancedBuildingOperation& operation) {
    GLH::AssertEqual(CanConvertFromAdvancedBuilding(operation.Slot), OperationResult::Ok);
    // A copy of the pointer, not a reference, so the building stays alive between its removal here
    // and its parking below.
    const std::shared_ptr<BuildingState> advanced = _advancedBuildings.Item(operation.Slot);
    advanced->Disable();
    _advancedBuildings.Remove(operation.Slot);
    _inactiveAdvancedBuildings.push_back(advanced);
    GetBuildingState(operation.Slot, false).StartConversion(false);
}

}  // namespace morvik
