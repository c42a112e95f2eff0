/*
 * Checks, starts and completes the upgrades and conversions of a building, and turns elapsed time
 * into resources. One timer serves both sorts of work, with _buildingAction telling which, and
 * _lastCollectionTime marks the moment from which production counts. Init has to come first,
 * because the rest reads the progress and configuration it stores. Work does not complete by
 * itself: CatchUp or SkipTimer notices that the timer has ended, and only then do the level, the
 * production time and the recorded events follow.
 */
#include "rules/model/base/building_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_events.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_records.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// The pointers to progress and configuration and _maxLevel are not listed here, so a building that
// was read needs Init before use.
MODEL_MEMBERS(BuildingState) = {
    MEMBER(_lastCollectionTime),
    MEMBER(_buildingAction),
    MEMBER(_buildingTimer),
    MEMBER(Level),
    MEMBER(Slot),
    MEMBER(Active),
    TYPE_TAG(TypeOfBuilding),
};

namespace {

constexpr int32_t OnboardingProducedAmount = 2500;

}  // namespace

void BuildingState::Init(GameProgress& progress, const BuildingConfiguration& config, bool firstTime) {
    _progress = &progress;
    Config = &config;
    const bool isStronghold = config.Type == BuildingType::Stronghold;
    // The stronghold's limit comes from the base configuration instead of its own; that of other
    // kinds is simply their MaxLevel.
    _maxLevel = isStronghold ? progress.Config->Base->CurrentStrongholdMaxLevel() : config.MaxLevel;
    _buildingTimer.Init(progress);
    // Comes last, since an override in a derived class may already use Progress(), Config and the
    // timer.
    Init(firstTime);
}

void BuildingState::RecordUpdated() { Progress().RecordChange(BuildingUpdatedEvent(Slot, false)); }

// ---- upgrades and conversions ----

bool BuildingState::Upgrading() const {
    // A timer that has run out but is not yet stopped still has to count as active here, or
    // CheckUpgrading would never get to complete the work.
    return _buildingAction == BuildingActionType::Upgrading && _buildingTimer.Active();
}

bool BuildingState::Converting() const {
    return _buildingAction == BuildingActionType::Converting && _buildingTimer.Active();
}

// No basic building overtakes the stronghold. An advanced one needs a stronghold level for each of its own; where
// there are not enough of those, it needs them in proportion.
int32_t BuildingState::StrongholdLevelRequiredToUpgrade() const {
    if (Config->Type == BuildingType::Stronghold) return -1;
    if (!Config->IsAdvanced()) return Level + 1;
    // Example: advanced buildings start at stronghold level 5 and the stronghold can reach 10, so
    // span is 6. A kind with five levels fits into that, and its upgrade from level 2 needs
    // stronghold level 5 + 2 = 7.
    const int32_t first = Config->GetRequiredStrongholdLevel();
    const int32_t span = Progress().Config->Base->CurrentStrongholdMaxLevel() - first + 1;
    return span >= Config->MaxLevel ? first + Level : first + Div((Level + 1) * span, Config->MaxLevel);
}

OperationResult BuildingState::CanBeUpgraded() const {
    const BaseState& base = *Progress().Base;
    // The order decides which obstacle is reported when there are several. The price comes last,
    // so a lack of resources shows only when nothing else stands in the way.
    if (!Active) return OperationResult::BuildingInactive;
    if (Converting()) return OperationResult::AlreadyConverting;
    if (Upgrading()) return OperationResult::AlreadyUpgrading;
    if (Level >= _maxLevel) return OperationResult::AlreadyAtMaxLevel;
    if (Config->SlotType != BuildingSlotType::Stronghold &&
        base.Stronghold().Level < StrongholdLevelRequiredToUpgrade()) {
        return OperationResult::NeedsStrongholdUpgrade;
    }
    if (!base.CanStartConstruction()) return OperationResult::OtherConstructionOngoing;
    return PriceFor(Progress(), *Config, Level).CanApply(Progress());
}

SimpleCost BuildingState::PriceFor(const GameProgress& progress, const BuildingConfiguration& kind, int32_t level) {
    // Rows are indexed by the level the building has now: row 0 is the price of construction, row
    // 3 that of going from 3 to 4.
    if (!progress.Config->HouseRules) return At(kind.UpgradeCosts, level);
    const SimpleCost& price = At(kind.UpgradeCosts, level);
    if (progress.Tutorials->CurrentTutorialType != TutorialType::Onboarding) return price;
    // With a price of 500 and 300 in store, the onboarding asks for 300. CanBeUpgraded and
    // StartUpgrade both come here, so the check and the payment agree.
    return {std::min(price.Amount, progress.GetResourceAmount(price.Resource)), price.Resource};
}

void BuildingState::StartUpgrade(Operation* operation) {
    GLH::AssertEqual(CanBeUpgraded(), OperationResult::Ok);
    // Collects before the timer starts: nothing is produced during the work, and StopBuildingTimer
    // later moves the collection time, so whatever does not fit into the stores now is lost.
    Collect(operation, true);
    PriceFor(Progress(), *Config, Level).Apply(Progress());
    _buildingTimer.Start(At(Config->UpgradeTimes, Level), At(Config->UpgradeSkipCosts, Level), 0, false);
    _buildingAction = BuildingActionType::Upgrading;
    Progress().RecordChange(BuildingUpgradeStartedEvent(Slot));
}

OperationResult BuildingState::CanBeConverted(bool convertToAdvanced) const {
    const BaseState& base = *Progress().Base;
    // Refuses a conversion to the form the building already has. Only the way to advanced also
    // asks the configuration for support.
    if (convertToAdvanced == Config->IsAdvanced() ||
        (convertToAdvanced && !Progress().Config->Base->ConversionSupported(*Config))) {
        return OperationResult::ConversionNotSupported;
    }
    if (!base.StrongholdLevelHighEnoughForAdvancedBuildings()) return OperationResult::NeedsStrongholdUpgrade;
    if (!Active) return OperationResult::BuildingInactive;
    if (Converting()) return OperationResult::AlreadyConverting;
    if (Upgrading()) return OperationResult::AlreadyUpgrading;
    if (base.BusyBuilders() >= base.AvailableBuilders()) return OperationResult::OtherConstructionOngoing;
    return OperationResult::Ok;
}

// Neither checks nor charges anything; that has to happen before the call. A new construction
// takes time and skip cost from row 0 of the upgrade tables, a conversion the flat values of the
// base configuration.
void BuildingState::StartConversion(bool newConstruction) {
    const BaseConfiguration& base = *Progress().Config->Base;
    Active = true;
    if (newConstruction) {
        _buildingTimer.Start(At(Config->UpgradeTimes, 0), At(Config->UpgradeSkipCosts, 0), 0, false);
    } else {
        _buildingTimer.Start(base.ConvertBuildingSeconds, base.ConvertBuildingSkipCost, 0, false);
    }
    _buildingAction = BuildingActionType::Converting;
    Progress().RecordChange(BuildingConversionStartedEvent(Slot));
}

// Each check answers true while its work still runs, so the building is free only when both answer
// false. An inactive building is left as it is, even if its timer has ended.
bool BuildingState::CatchUp() { return Active && !CheckConverting() && !CheckUpgrading(); }

void BuildingState::SkipTimer() {
    GLH::Assert(_buildingTimer.CanSkip());
    _buildingTimer.Skip();
    // Completes the work within the same call. At most one of the two finds something to do, as
    // _buildingAction holds a single action.
    CheckUpgrading();
    CheckConverting();
}

// This and the next complete what has ended, and answer whether it still runs.
bool BuildingState::CheckUpgrading() {
    if (!Upgrading()) return false;
    // New rules may have taken out the level that is being built: the work ends at once, and its price comes back.
    // Other servers finish it, and go back to the last level that is left.
    const bool isHouse = Progress().Config->HouseRules;
    // Example: level 11 is being built when new rules lower MaxLevel to 10. Level is still 10, so
    // the work is for nothing and ends even while the timer ticks.
    const bool isForNothing = isHouse && Level >= Config->MaxLevel;
    if (_buildingTimer.Ticking() && !isForNothing) return true;
    // Read while the timer still holds it; StopBuildingTimer comes before its use.
    const int64_t start = _buildingTimer.StartTime();
    if (isForNothing) {
        // The row of this level may have gone together with the level, hence the fallback to the
        // last one.
        RowOrLast(Config->UpgradeCosts, Level).Unapply(Progress());
    } else {
        Level = isHouse ? Level + 1 : std::min(Level + 1, _maxLevel);
        // Reaching level 1 means that the construction site is finished. The hook gets the time
        // when the work ended, not the time when that was noticed.
        if (Level == 1) OnConstruction(_buildingTimer.EndTime());
    }
    StopBuildingTimer();
    // Has to follow StopBuildingTimer, which has just set this field to the end of the timer.
    // Production then counts as if the work had never begun.
    if (isForNothing) _lastCollectionTime = start;  // not now: client and server notice it at different times
    Progress().RecordChange(BuildingUpgradeFinishedEvent(Slot, Level));
    Progress().Missions->ProcessEvent(BuildingChangedMissionEvent());
    return false;
}

bool BuildingState::CheckConverting() {
    if (!Converting()) return false;
    if (_buildingTimer.Ticking()) return true;
    StopBuildingTimer();
    Progress().RecordChange(BuildingConversionFinishedEvent(Slot));
    return false;
}

// Production counts from the moment the work ended, however late that is noticed.
void BuildingState::StopBuildingTimer() {
    // The end time must be read before the timer is stopped.
    _lastCollectionTime = _buildingTimer.EndTime();
    _buildingTimer.Stop();
    _buildingAction = BuildingActionType::None;
}

// ---- production and storage ----

int32_t BuildingState::GetStorageCapacity(ResourceType type) const { return Config->GetStorageCapacity(type, Level); }
int32_t BuildingState::GetProductionCapacity() const { return Config->GetProductionCapacity(Level); }
int32_t BuildingState::GetProductionSpeed() const { return Config->GetProductionSpeed(Level); }

int32_t BuildingState::GetProducedAmount() const {
    if (Config->ProductionType == ResourceType::None || ConstructionOngoing()) return 0;
    // The onboarding has the player collect from a mine that he has only just built.
    if (!Progress().Tutorials->OnboardingTutorialState->CollectIronCompleted) {
        return std::min(OnboardingProducedAmount, GetProductionCapacity());
    }
    // Example: 100 seconds at 1200 an hour give 100 * 1200 / 3600 = 33, the fraction being
    // dropped. The sum is done in 64 bits and capped at the capacity before it is narrowed, so a
    // long absence does not overflow the result.
    const int64_t produced = (Progress().Time - _lastCollectionTime) * GetProductionSpeed() / SecondsOfProductionSpeed;
    return static_cast<int32_t>(std::min<int64_t>(produced, GetProductionCapacity()));
}

int32_t BuildingState::FreeStorage(ResourceType type) const {
    return std::max(0, Progress().Base->GetStorageCapacity(type) - Progress().GetResourceAmount(type));
}

// By the common rules a collection takes away what a store holds too much.
int32_t BuildingState::CollectableOf(int32_t produced, ResourceType type) const {
    // Example: the store has room for 1000, holds 1200, and 50 were produced. House rules collect
    // 0; the common rules give min(50, -200) = -200, which Deliver then takes out of the store.
    if (Progress().Config->HouseRules) return std::min(produced, FreeStorage(type));
    return std::min(produced, Progress().Base->GetStorageCapacity(type) - Progress().GetResourceAmount(type));
}

int32_t BuildingState::GetCollectableAmount() const {
    return CollectableOf(GetProducedAmount(), Config->ProductionType);
}

int64_t BuildingState::GetTimeToCollect(int32_t amount) const {
    // The reverse of GetProducedAmount: 30 units at 1200 an hour stand for 90 seconds.
    return DivOrZero(amount * SecondsOfProductionSpeed, GetProductionSpeed());
}

bool BuildingState::IsReadyToCollect() const {
    // Strictly more than a tenth: a capacity of 1000 needs 101. Below a capacity of 10 the
    // division gives 0, and a single unit is enough.
    return GetProducedAmount() > GetProductionCapacity() / CollectTriggerAmountFraction;
}

OperationResult BuildingState::Collect(Operation*, bool) {
    if (Level == ConstructionSiteLevel || Config->ProductionType == ResourceType::None) return OperationResult::Ok;
    // Both amounts are taken before Deliver, which changes the store that the second one depends
    // on.
    const int32_t produced = GetProducedAmount();
    const int32_t collected = GetCollectableAmount();
    Deliver(Config->ProductionType, collected);
    // What did not fit stays in the building, as the time that it took to produce.
    _lastCollectionTime = Progress().Time - GetTimeToCollect(produced - collected);
    return collected < produced ? OperationResult::OutOfStorage : OperationResult::Ok;
}

void BuildingState::Deliver(ResourceType type, int32_t amount) {
    Progress().AddResource(type, amount);
    Progress().Missions->ProcessEvent(ResourceChangedMissionEvent(type, amount, true));
}

// ---- maintenance ----

void BuildingState::LevelUpToMax() {
    Level = _maxLevel;
    Progress().RecordChange(BuildingUpgradeFinishedEvent(Slot, Level));
}

void BuildingState::IncreaseLevel() {
    // Skipping comes first because it may complete an upgrade: from level 3 with level 4 under
    // way, the skip gives 4 and the increase 5.
    SkipRunningTimer();
    SetLevel(Level + 1);
}

void BuildingState::SetLevel(int32_t level) {
    SkipRunningTimer();
    // A level out of range is ignored without an error, though a running timer has been skipped by
    // then.
    if (level >= 1 && level <= _maxLevel) Level = level;
}

void BuildingState::SkipRunningTimer() {
    if (_buildingTimer.Ticking()) SkipTimer();
}

}  // namespace morvik
