/*
 * Keeps the buildings of a base, answers questions about them and carries out the operations on
 * them. Init must come first, since it sets _progress and _config, on which the limits, storage
 * and construction depend. A slot is looked up in Buildings, and InPlaceOf swaps in the advanced
 * building when the basic one is inactive; questions about a kind go through GetBuildings, which
 * searches all three collections. Creating and relocating assert their own checks first, while
 * timers and levels are left to the buildings themselves.
 */
#include "rules/model/base/base_state.h"

#include <utility>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/minigames/casino_operations.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/building_events.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// _progress and _config are not part of the model, so a base that was read has neither until Init
// has run.
MODEL_MEMBERS(BaseState) = {
    MEMBER(_advancedBuildings, MappedBy("slot")),
    MEMBER(_inactiveAdvancedBuildings),
    MEMBER(_slotMapping),
    MEMBER(Buildings, MappedBy("slot")),
};

void BaseState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    _config = &*progress.Config->Base;
    // Parked buildings are included, so that one brought back later needs no further Init.
    for (BuildingState* building : AllBuildings())
        building->Init(progress, ConfigOf(building->TypeOfBuilding()), false);
    if (firstTime) Construct(BuildingType::Stronghold, BaseConfiguration::StrongholdSlot, nullptr);
}

// Work that has ended comes in the order in which it did, as for somebody who was there: a mission that one building
// opens may count the next. Other servers take the buildings as they stand, and whoever was away must count like them.
void BaseState::CatchUp() {
    const std::vector<BuildingState*> buildings = AllBuildings();
    // Searches anew on each call, as catching up on one building may change the others. The loop
    // below ends only if CatchUp leaves the building no longer ready.
    const auto findFirstReady = [&] {
        BuildingState* first = nullptr;
        for (BuildingState* building : buildings) {
            const GameTimer& work = building->BuildingTimer();
            if (!building->Active || !building->ConstructionOngoing() || work.Ticking()) continue;
            // The earliest end wins, and on a tie the earlier in the list: ends at 100, 80 and 80
            // are worked off as second, third, first.
            if (!first || work.EndTime() < first->BuildingTimer().EndTime()) first = building;
        }
        return first;
    };
    if (_progress->Config->HouseRules) {
        while (BuildingState* const ready = findFirstReady()) ready->CatchUp();
    }
    for (BuildingState* building : buildings) building->CatchUp();
}

// ---- looking up ----

const BuildingConfiguration& BaseState::ConfigOf(BuildingType type) const {
    return GLH::Resolve(type, Present(_config).Buildings);
}

// Basic buildings come first, then advanced, then parked. CatchUp depends on this order when two
// constructions end at the same time. The pointers are borrowed from the three collections.
std::vector<BuildingState*> BaseState::AllBuildings() {
    std::vector<BuildingState*> all;
    for (const auto& building : Buildings.Values()) all.push_back(&Present(building));
    for (const auto& building : _advancedBuildings.Values()) all.push_back(&Present(building));
    for (const auto& building : _inactiveAdvancedBuildings) all.push_back(&Present(building));
    return all;
}

// Relies on the rule that an inactive basic building has an advanced one under the same slot;
// without it the lookup fails. Walking over Buildings with this function gives exactly one
// building per slot, and no parked ones.
const BuildingState& BaseState::InPlaceOf(const BuildingState& basic) const {
    return basic.Active ? basic : *GLH::Resolve(basic.Slot, _advancedBuildings);
}

const BuildingState& BaseState::GetBuildingState(std::string_view slot, bool getAdvancedBuildingIfInactive) const {
    const BuildingState& basic = *GLH::Resolve(slot, Buildings);
    return getAdvancedBuildingIfInactive ? InPlaceOf(basic) : basic;
}

BuildingState& BaseState::GetBuildingState(std::string_view slot, bool getAdvancedBuildingIfInactive) {
    return const_cast<BuildingState&>(std::as_const(*this).GetBuildingState(slot, getAdvancedBuildingIfInactive));
}

const BuildingState* BaseState::TryGetBuildingState(std::string_view slot, bool getAdvancedBuildingIfInactive) const {
    return IsSlotFree(slot) ? nullptr : &GetBuildingState(slot, getAdvancedBuildingIfInactive);
}

BuildingState& BaseState::GetAdvancedBuilding(std::string_view slot) { return *GLH::Resolve(slot, _advancedBuildings); }

const BuildingState& BaseState::Stronghold() const {
    return GetBuildingState(BaseConfiguration::StrongholdSlot, false);
}

bool BaseState::HasWatchtower() const {
    const BuildingState* tower = TryGetBuildingState(BaseConfiguration::WatchtowerSlot);
    return tower && tower->Level > BuildingState::ConstructionSiteLevel;
}

const WatchtowerState* BaseState::GetWatchtower() const {
    const std::vector<const BuildingState*> towers = GetBuildings(BuildingType::Watchtower, false);
    return towers.empty() ? nullptr : towers.front()->As<WatchtowerState>();
}

WatchtowerState* BaseState::GetWatchtower() {
    return const_cast<WatchtowerState*>(std::as_const(*this).GetWatchtower());
}

bool BaseState::IsSlotUnlocked(std::string_view slot) const {
    return Stronghold().Level >= GLH::Resolve(slot, _config->Slots).LevelRequirement;
}

std::string BaseState::GetVisualSlot(const std::string& slot) const {
    const std::string* visualSlot = _slotMapping.TryGetValue(slot);
    return visualSlot ? *visualSlot : slot;
}

// includeInactive adds both the disabled basic buildings that an advanced one has replaced and the
// parked advanced ones. The results come in the order basic, advanced, parked.
std::vector<const BuildingState*> BaseState::GetBuildings(BuildingType type, bool includeInactive) const {
    std::vector<const BuildingState*> found;
    const auto search = [&](const auto& buildings) {
        for (const auto& building : buildings) {
            if (building->TypeOfBuilding() == type && (building->Active || includeInactive)) {
                found.push_back(building.get());
            }
        }
    };
    search(Buildings.Values());
    search(_advancedBuildings.Values());
    search(_inactiveAdvancedBuildings);
    return found;
}

const BuildingState* BaseState::GetUniqueBuilding(BuildingType type, bool includeInactive) const {
    return GetUniqueBuilding(type, includeInactive, Present(_config));
}

const BuildingState* BaseState::GetUniqueBuilding(BuildingType type, bool includeInactive,
                                                  const BaseConfiguration& config) const {
    GLH::AssertWithContext(GLH::Resolve(type, config.Buildings).IsUnique(),
                           "Tried to find a non unique building: " + NameOf(type));
    const std::vector<const BuildingState*> found = GetBuildings(type, includeInactive);
    if (found.empty()) return nullptr;
    GLH::AssertWithContext(found.size() == 1, "Unique building " + NameOf(type) + " has multiple instances");
    return found.front();
}

BuildingState& BaseState::UniqueBuilding(BuildingType type, bool includeInactive) {
    const BuildingState* building = GetUniqueBuilding(type, includeInactive);
    GLH::AssertWithContext(building != nullptr, "No active building " + NameOf(type));
    return const_cast<BuildingState&>(*building);
}

// Tests the building that stands on the slot, so an advanced one that is upgrading is reported
// under the slot of the basic one it replaced.
std::vector<std::string> BaseState::SlotsWhere(bool (BuildingState::*holds)() const) const {
    std::vector<std::string> slots;
    for (const auto& [slot, basic] : Buildings) {
        if ((InPlaceOf(*basic).*holds)()) slots.push_back(slot);
    }
    return slots;
}

std::vector<std::string> BaseState::GetCurrentlyUpgradingSlots() const { return SlotsWhere(&BuildingState::Upgrading); }

std::vector<std::string> BaseState::GetCurrentlyConvertingSlots() const {
    return SlotsWhere(&BuildingState::Converting);
}

int32_t BaseState::AvailableBuilders() const { return _progress->Shop->ExtraBuilderEnabled() ? 2 : 1; }

int32_t BaseState::BusyBuilders() const {
    // One building is counted per slot. Work on a parked building, or on a basic one that is
    // replaced, does not occupy a builder.
    return GLH::Count(Buildings.Values(), [&](const auto& basic) { return InPlaceOf(*basic).ConstructionOngoing(); });
}

bool BaseState::CanStartConstruction() const {
    return BusyBuilders() < AvailableBuilders() ||
           _progress->Tutorials->IsModifierEnabled(GameLogicModifier::MultipleConstructions);
}

// ---- storage ----

int32_t BaseState::GetStorageCapacity(ResourceType type) const {
    int32_t capacity = 0;
    switch (type) {
        case ResourceType::Food: capacity = Present(_config).InitialFoodStorageCapacity; break;
        case ResourceType::Iron: capacity = Present(_config).InitialIronStorageCapacity; break;
        case ResourceType::Recruits: capacity = Present(_config).InitialRecruitStorageCapacity; break;
        default: break;
    }
    // An advanced building counts instead of the basic one it replaced, not in addition. With 500
    // initially and two stores of 1000, the capacity is 2500.
    for (const auto& basic : Buildings.Values()) capacity += InPlaceOf(*basic).GetStorageCapacity(type);
    return capacity;
}

bool BaseState::IsStorageFull(ResourceType type) const {
    // Without this, a resource with no storage could have capacity 0 and be reported full at any
    // amount from 0 up.
    if (!GLH::ArrayContains(BaseConfiguration::StoredResources, type)) return false;
    return _progress->GetResourceAmount(type) >= GetStorageCapacity(type);
}

// ---- limits ----

int32_t BaseState::GetBuildingLimit(BuildingType type, bool getFinal) const {
    // Answered without reading the stronghold's level, because CanCreateBuilding asks this for the
    // very first stronghold, when there is none to read.
    if (type == BuildingType::Stronghold) return 1;
    const std::vector<int32_t>& limits = Present(ConfigOf(type).BuildingsPerStrongholdLevel);
    // Level 1 uses index 0. With limits 1, 1 and 3, stronghold level 2 gives 1, and the final
    // limit is the last entry, 3.
    return At(limits, (getFinal ? std::ssize(limits) : Stronghold().Level) - 1);
}

bool BaseState::HasReachedBuildingLimit(BuildingType type, bool getFinal, bool includeInactive) const {
    return std::ssize(GetBuildings(type, includeInactive)) >= GetBuildingLimit(type, getFinal);
}

bool BaseState::HasReachedBasicBuildingLimit(BuildingType type, bool getFinal) const {
    if (ConfigOf(type).IsAdvanced()) {
        throw ArgumentException("Cannot use HasReachedBasicBuildingLimit with advanced buildings: " + NameOf(type));
    }
    // Inactive ones count, so a basic building that was converted still takes up its place and
    // frees no room for another of its kind.
    return std::ssize(GetBuildings(type, true)) == GetBuildingLimit(type, getFinal);
}

bool BaseState::HasReachedActiveAdvancedBuildingLimit(BuildingType type, bool getFinal) const {
    return HasReachedBuildingLimit(type, getFinal, false);
}

bool BaseState::CanBuildNewAdvancedBuilding(BuildingType type) const {
    // Parked buildings count as well: with a limit of 2, one active and one parked leave no room
    // for a new one, though the active limit is not reached and the parked one may return.
    return !HasReachedBuildingLimit(type, false, true);
}

int32_t BaseState::GetRequiredStrongholdLevelForNext(BuildingType type) const {
    return ConfigOf(type).GetRequiredStrongholdLevelForNext(Stronghold().Level);
}

bool BaseState::IsBuildingDisabled(BuildingType type) const {
    return type == BuildingType::Weaponsmith && !_progress->Config->Weaponsmith->Enabled;
}

bool BaseState::AnyBuildingReached(BuildingType type, int32_t level) const {
    // Inactive buildings are asked too, so one that has been replaced or parked can still unlock
    // the feature.
    return GLH::Any(GetBuildings(type, true), [&](const BuildingState* building) { return building->Level >= level; });
}

bool BaseState::ClaimAllUnlockedForTrainingCamps() const {
    return AnyBuildingReached(BuildingType::TrainingCamp, _progress->Config->TrainingCamp->ClaimAllLevelRequirement);
}

bool BaseState::ClaimAllUnlockedForWeaponsmith() const {
    return AnyBuildingReached(BuildingType::Weaponsmith, _progress->Config->Weaponsmith->ClaimAllLevelRequirement);
}

// ---- building ----

OperationResult BaseState::CanCreateBuilding(BuildingType type, std::string_view slot) const {
    if (!IsSlotFree(slot)) return OperationResult::SlotTaken;
    // The final limit is asked first: with one building and a limit of 1 both now and at the end,
    // no upgrade would help, so NeedsStrongholdUpgrade would mislead.
    if (HasReachedBasicBuildingLimit(type, true)) return OperationResult::MaxBuildingsReached;
    if (HasReachedBasicBuildingLimit(type, false)) return OperationResult::NeedsStrongholdUpgrade;
    const OperationResult affordable = BuildingState::PriceFor(*_progress, ConfigOf(type), 0).CanApply(*_progress);
    if (affordable != OperationResult::Ok) return affordable;
    return CanStartConstruction() ? OperationResult::Ok : OperationResult::OtherConstructionOngoing;
}

void BaseState::CreateBuilding(CreateBuildingOperation& operation) {
    Construct(operation.Type, operation.Slot, &operation);
}

void BaseState::Construct(BuildingType type, const std::string& slot, Operation* operation) {
    const BuildingConfiguration& config = ConfigOf(type);
    GLH::Assert(!config.IsAdvanced());
    GLH::AssertEqual(CanCreateBuilding(type, slot), OperationResult::Ok);
    // The check above does not look at the slot's type, so a building meant for another kind of
    // slot fails here instead of giving a result.
    GLH::AssertEqual(GLH::Resolve(slot, _config->Slots).Type, config.SlotType);

    const std::shared_ptr<BuildingState> building = NewBuilding(config, slot);
    // Started before it joins Buildings, so limits and busy builders asked for during this call do
    // not include it yet. The operation is null for the stronghold that Init builds.
    building->StartUpgrade(operation);
    Buildings.Add(slot, building);
}

// Slot, Active and Level are set before Init runs. The building belongs to no collection yet; the
// caller has to add it.
std::shared_ptr<BuildingState> BaseState::NewBuilding(const BuildingConfiguration& config, const std::string& slot) {
    std::shared_ptr<BuildingState> building = BuildingState::Create(config.Type);
    building->Slot = slot;
    building->Active = true;
    if (config.IsAdvanced()) building->Level = BuildingState::AdvancedBuildingStartLevel;
    building->Init(*_progress, config, true);
    return building;
}

void BaseState::StartBuildingUpgrade(UpgradeBuildingOperation& operation) {
    GetBuildingState(operation.Slot).StartUpgrade(&operation);
}

void BaseState::SkipBuildingTimer(const SkipBuildingTimerOperation& operation) {
    GetBuildingState(operation.Slot).SkipTimer();
}

OperationResult BaseState::Collect(CollectResourcesOperation& operation) {
    BuildingState& building = GetBuildingState(operation.Slot);
    if (operation.HasRandom()) {
        // Something else may stand there by the time the seed comes. What was made stays in its building.
        const bool isCamp = operation.OperationType() == OperationType::CollectTrainedHeroes;
        // As gives null when the building is of another class. Ok then ends the operation without
        // collecting anything.
        if (isCamp ? !building.As<TrainingCampState>() : !building.As<WeaponsmithState>()) return OperationResult::Ok;
    }
    return building.Collect(&operation, false);
}

// ---- relocating: only where buildings are shown changes ----

OperationResult BaseState::CanRelocateBuilding(std::string_view sourceSlot, std::string_view targetSlot) const {
    const BuildingSlotConfiguration& source = GLH::Resolve(sourceSlot, _config->Slots);
    const BuildingSlotConfiguration& target = GLH::Resolve(targetSlot, _config->Slots);
    // The source needs a building, but the target may be empty. Both are resolved above, so a slot
    // unknown to the configuration fails before this test.
    if (sourceSlot == targetSlot || IsSlotFree(sourceSlot) || !source.CanBeRelocated() || !target.CanBeRelocated()) {
        return OperationResult::InvalidRelocateSlots;
    }
    return IsSlotUnlocked(targetSlot) ? OperationResult::Ok : OperationResult::NeedsStrongholdUpgrade;
}

void BaseState::RelocateBuilding(const RelocateBuildingOperation& operation) {
    GLH::AssertEqual(CanRelocateBuilding(operation.SourceSlot, operation.TargetSlot), OperationResult::Ok);
    // Both shown places are read before either is changed, or the second would already see the
    // first one's new place. Relocating A and B shows A on B and B on A; doing it again brings
    // both home.
    const std::string visualSource = GetVisualSlot(operation.SourceSlot);
    const std::string visualTarget = GetVisualSlot(operation.TargetSlot);
    ShowOn(operation.SourceSlot, visualTarget);
    ShowOn(operation.TargetSlot, visualSource);
}

void BaseState::ShowOn(const std::string& slot, const std::string& visualSlot) {
    // An entry equal to its own slot is removed, since GetVisualSlot reads a missing entry as the
    // slot itself.
    if (slot == visualSlot) {
        _slotMapping.Remove(slot);
    } else {
        _slotMapping.SetItem(slot, visualSlot);
    }
    _progress->RecordChange(BuildingUpdatedEvent(slot, true));
}

// ---- casino and bank ----

// A pick that was paid counts, even if something else stands there by the time its seed comes.
OperationResult BaseState::PickCasinoClassCard(PickCasinoClassCardOperation& operation) {
    // With a seed, an inactive casino is accepted too; without one, the casino has to be active or
    // the assertion in UniqueBuilding fails.
    return static_cast<CasinoState&>(UniqueBuilding(BuildingType::Casino, operation.HasRandom())).PickCard(operation);
}

void BaseState::MakeDeposit(const MakeDepositOperation& operation) {
    // The cast relies on a building of kind Bank being a BankState. An inactive bank is not found,
    // and UniqueBuilding fails.
    static_cast<BankState&>(UniqueBuilding(BuildingType::Bank)).MakeDeposit(operation.DepositIndex);
}

void BaseState::WithdrawDeposit(const CollectGemsFromBankOperation&) {
    static_cast<BankState&>(UniqueBuilding(BuildingType::Bank)).WithdrawDeposit();
}

// ---- maintenance ----

void BaseState::LevelUpAllBuildings() {
    // Includes disabled and parked buildings, not just those standing on a slot.
    for (BuildingState* building : AllBuildings()) building->LevelUpToMax();
}

void BaseState::IncreaseBuildingLevel(const std::string& slot) {
    // The level rises on the building standing on the slot, the advanced one if the basic is
    // inactive, and the change is recorded after that.
    GetBuildingState(slot).IncreaseLevel();
    _progress->RecordChange(BuildingUpdatedEvent(slot, false));
}

}  // namespace morvik
