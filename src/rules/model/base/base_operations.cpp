/*
 * Lists the members that each base operation carries as a model and connects the operations to
 * BaseState. AddBaseOperations registers the handlers, and each handler passes its operation on to
 * state.Base, where the checks and the work are done. Handlers for collecting and for picking a
 * card return the result; the others return nothing.
 */
#include "rules/model/base/base_operations.h"

#include "rules/minigames/casino_operations.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(CreateBuildingOperation) = {MEMBER(Type), MEMBER(Slot)};
MODEL_MEMBERS(UpgradeBuildingOperation) = {MEMBER(Slot)};
MODEL_MEMBERS(SkipBuildingTimerOperation) = {MEMBER(Slot)};
MODEL_MEMBERS(CollectResourcesOperation) = {MEMBER(Slot)};
// HeroesReceived is not listed, nor is EntitiesReceived below; Slot is listed with the base class
// CollectResourcesOperation.
MODEL_MEMBERS(CollectTrainedHeroesOperation) = {};
MODEL_MEMBERS(CollectWeaponsmithTrainingOperation) = {};
MODEL_MEMBERS(RelocateBuildingOperation) = {MEMBER(SourceSlot), MEMBER(TargetSlot)};
MODEL_MEMBERS(ConvertToAdvancedBuildingOperation) = {MEMBER(Slot), MEMBER(AdvancedBuildingType), MEMBER(Level)};
MODEL_MEMBERS(ConvertFromAdvancedBuildingOperation) = {MEMBER(Slot)};
MODEL_MEMBERS(MakeDepositOperation) = {MEMBER(DepositIndex)};
MODEL_MEMBERS(CollectGemsFromBankOperation) = {};
MODEL_MEMBERS(CollectWatchtowerResourcesOperation) = {};

void AddBaseOperations(OperationRules& rules) {
    rules.Add<CreateBuildingOperation>([](GameProgress& state, auto& create) { state.Base->CreateBuilding(create); });
    rules.Add<UpgradeBuildingOperation>(
        [](GameProgress& state, auto& upgrade) { state.Base->StartBuildingUpgrade(upgrade); });
    rules.Add<SkipBuildingTimerOperation>([](GameProgress& state, auto& skip) { state.Base->SkipBuildingTimer(skip); });
    rules.Add<RelocateBuildingOperation>([](GameProgress& state, auto& move) { state.Base->RelocateBuilding(move); });
    rules.Add<ConvertToAdvancedBuildingOperation>(
        [](GameProgress& state, auto& convert) { state.Base->ConvertToAdvancedBuilding(convert); });
    rules.Add<ConvertFromAdvancedBuildingOperation>(
        [](GameProgress& state, auto& convert) { state.Base->ConvertFromAdvancedBuilding(convert); });

    // One generic handler serves three operations, since the later two derive from
    // CollectResourcesOperation, which Collect takes by reference. Collect tells them apart by
    // their OperationType.
    const auto collect = [](GameProgress& state, auto& operation) { return state.Base->Collect(operation); };
    rules.Add<CollectResourcesOperation>(collect);
    rules.Add<CollectTrainedHeroesOperation>(collect);
    rules.Add<CollectWeaponsmithTrainingOperation>(collect);
    // Joins the family of operation models without getting a handler.
    ModelFamilyOf<Operation>().Add<CollectWatchtowerResourcesOperation>();

    rules.Add<PickCasinoClassCardOperation>(
        [](GameProgress& state, auto& pick) { return state.Base->PickCasinoClassCard(pick); });
    // The bank is found by its kind, so neither of these operations names a slot.
    rules.Add<MakeDepositOperation>([](GameProgress& state, auto& deposit) { state.Base->MakeDeposit(deposit); });
    rules.Add<CollectGemsFromBankOperation>(
        [](GameProgress& state, auto& withdrawal) { state.Base->WithdrawDeposit(withdrawal); });
}

}  // namespace morvik
