/*
 * Turns each player action at the base into an operation object: a method fills in the fields the
 * action needs, then hands the object to Apply or, for two of the collections, to
 * DoOperationWithContinuation together with a callback. The methods do not judge whether an action
 * is allowed. Converting to or from an advanced building may take two operations, since what the
 * old building still holds is collected first. Apart from CollectFromBuilding, no method returns
 * an outcome to its caller.
 */
#include "client/progress/game_progress_manager_core.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/production_operations.h"
#include "rules/state/game_progress.h"

// What the player does at the base: one operation for each deed.

namespace morvik {

namespace {

// Serves the operations whose field is called SlotId; those that call it Slot are filled by hand.
// The pointer keeps the exact type T, so callers can still set ItemId, RecipeId or Change before
// Apply.
template <class T>
std::shared_ptr<T> OperationOnSlot(const std::string& slotId) {
    auto operation = std::make_shared<T>();
    operation->SlotId = slotId;
    return operation;
}

}  // namespace

void GameProgressManagerCore::CreateBuilding(BuildingType buildingType, const std::string& slot) {
    auto operation = std::make_shared<CreateBuildingOperation>();
    operation->Type = buildingType;
    operation->Slot = slot;
    Apply(std::move(operation));
}

// The slot is all that is taken from the state: the operation is given neither the building's type
// nor its level, and the reference passed in is not kept.
void GameProgressManagerCore::UpgradeBuilding(const BuildingState& buildingState) {
    auto operation = std::make_shared<UpgradeBuildingOperation>();
    operation->Slot = buildingState.Slot;
    Apply(std::move(operation));
}

void GameProgressManagerCore::SkipBuildingTimer(const BuildingState& buildingState) {
    auto operation = std::make_shared<SkipBuildingTimerOperation>();
    operation->Slot = buildingState.Slot;
    Apply(std::move(operation));
}

// The onboarding's first hero is collected like any other: the plain operation tells the server that the first mine has
// been emptied, which is still to be built.
OperationResult GameProgressManagerCore::CollectFromBuilding(const BuildingState& buildingState) {
    // A training camp needs the operation for heroes; every other type takes the resource branch.
    // CollectWhatLiesIn relies on this choice, as it hands over whatever building stands in the
    // slot.
    const bool isCamp = buildingState.TypeOfBuilding() == BuildingType::TrainingCamp;
    // Both branches must meet in one pointer type, which works only while one of the two classes
    // derives from the other. The slot can then be set once for both.
    const auto operation =
        isCamp ? std::make_shared<CollectTrainedHeroesOperation>() : std::make_shared<CollectResourcesOperation>();
    operation->Slot = buildingState.Slot;
    return Apply(operation);
}

// Names two slots and no building, so what stands in either of them is looked up when the
// operation is applied.
void GameProgressManagerCore::RelocateBuilding(const std::string& sourceSlot, const std::string& targetSlot) {
    auto operation = std::make_shared<RelocateBuildingOperation>();
    operation->SourceSlot = sourceSlot;
    operation->TargetSlot = targetSlot;
    Apply(std::move(operation));
}

namespace {

// What lies in a building would be gone with it.
void CollectWhatLiesIn(GameProgressManagerCore& game, const std::string& slot) {
    // The reference points into the current progress. It is not used after the collection has been
    // applied: CollectFromBuilding reads the slot first. With an amount of 0 nothing is applied.
    const BuildingState& building = game.CurrentProgress().Base->GetBuildingState(slot);
    if (building.GetProducedAmount() > 0) game.CollectFromBuilding(building);
}

}  // namespace

// The collection must come first, because afterwards the slot no longer holds the building whose
// produce is meant. With 40 units waiting, two operations are applied, the collection and then the
// conversion; with 0 units, just the conversion. The level comes from the caller and is not read
// from the building.
void GameProgressManagerCore::ConvertToAdvancedBuilding(BuildingType buildingType, int32_t level,
                                                        const std::string& slot) {
    CollectWhatLiesIn(*this, slot);
    auto operation = std::make_shared<ConvertToAdvancedBuildingOperation>();
    operation->AdvancedBuildingType = buildingType;
    operation->Level = level;
    operation->Slot = slot;
    Apply(std::move(operation));
}

// Takes neither type nor level, so what the building turns back into is not decided here. The
// collection comes first, as in the other direction.
void GameProgressManagerCore::ConvertFromAdvancedBuilding(const std::string& slot) {
    CollectWhatLiesIn(*this, slot);
    auto operation = std::make_shared<ConvertFromAdvancedBuildingOperation>();
    operation->Slot = slot;
    Apply(std::move(operation));
}

void GameProgressManagerCore::StartForgeResearch(const std::string& slotId, const std::string& itemId) {
    auto operation = OperationOnSlot<StartForgeResearchOperation>(slotId);
    operation->ItemId = itemId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::FinishForgeResearch(const std::string& slotId) {
    Apply(OperationOnSlot<FinishForgeResearchOperation>(slotId));
}

void GameProgressManagerCore::StartForgeCrafting(const std::string& slotId, const std::string& itemId) {
    auto operation = OperationOnSlot<StartForgeCraftingOperation>(slotId);
    operation->ItemId = itemId;
    Apply(std::move(operation));
}

// Passes on the change and not a final amount; the resulting number is not known here.
void GameProgressManagerCore::ChangeForgeCraftingAmount(const std::string& slotId, CraftingAmountChange change) {
    auto operation = OperationOnSlot<ChangeForgeCraftingAmountOperation>(slotId);
    operation->Change = change;
    Apply(std::move(operation));
}

// The operation is told the slot but not whether research or crafting is running there. The same
// goes for CancelForgeActivity.
void GameProgressManagerCore::SkipForgeTimer(const std::string& slotId) {
    Apply(OperationOnSlot<SkipForgeTimerOperation>(slotId));
}

void GameProgressManagerCore::CancelForgeActivity(const std::string& slotId) {
    Apply(OperationOnSlot<CancelForgeActivityOperation>(slotId));
}

// A training camp names its work by RecipeId, for research as for training, where the forge uses
// ItemId.
void GameProgressManagerCore::StartTrainingCampResearch(const std::string& slotId, const std::string& recipeId) {
    auto operation = OperationOnSlot<StartTrainingCampResearchOperation>(slotId);
    operation->RecipeId = recipeId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::FinishTrainingCampResearch(const std::string& slotId) {
    Apply(OperationOnSlot<FinishTrainingCampResearchOperation>(slotId));
}

void GameProgressManagerCore::StartTrainingCampTraining(const std::string& slotId, const std::string& recipeId) {
    auto operation = OperationOnSlot<StartTrainingCampTrainingOperation>(slotId);
    operation->RecipeId = recipeId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ChangeTrainingCampTrainingAmount(const std::string& slotId, TrainingAmountChange change) {
    auto operation = OperationOnSlot<ChangeTrainingCampTrainingAmountOperation>(slotId);
    operation->Change = change;
    Apply(std::move(operation));
}

void GameProgressManagerCore::SkipTrainingCampTimer(const std::string& slotId) {
    Apply(OperationOnSlot<SkipTrainingCampTimerOperation>(slotId));
}

void GameProgressManagerCore::CancelTrainingCampActivity(const std::string& slotId) {
    Apply(OperationOnSlot<CancelTrainingCampActivityOperation>(slotId));
}

// Uses the same operation as CollectFromBuilding does for a camp, but returns no result: onSuccess
// receives the operation itself and can read from it. The field is called Slot here, so
// OperationOnSlot does not fit.
void GameProgressManagerCore::CollectFromTrainingCamp(
    const std::string& buildingSlot, std::function<void(const CollectTrainedHeroesOperation&)> onSuccess) {
    auto operation = std::make_shared<CollectTrainedHeroesOperation>();
    operation->Slot = buildingSlot;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::StartWeaponsmithResearch(const std::string& slotId, const std::string& recipeId) {
    auto operation = OperationOnSlot<StartWeaponsmithResearchOperation>(slotId);
    operation->RecipeId = recipeId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::FinishWeaponsmithResearch(const std::string& slotId) {
    Apply(OperationOnSlot<FinishWeaponsmithResearchOperation>(slotId));
}

void GameProgressManagerCore::StartWeaponsmithTraining(const std::string& slotId, const std::string& recipeId) {
    auto operation = OperationOnSlot<StartWeaponsmithTrainingOperation>(slotId);
    operation->RecipeId = recipeId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ChangeWeaponsmithTrainingAmount(const std::string& slotId, TrainingAmountChange change) {
    auto operation = OperationOnSlot<ChangeWeaponsmithTrainingAmountOperation>(slotId);
    operation->Change = change;
    Apply(std::move(operation));
}

void GameProgressManagerCore::SkipWeaponsmithTimer(const std::string& slotId) {
    Apply(OperationOnSlot<SkipWeaponsmithTimerOperation>(slotId));
}

void GameProgressManagerCore::CancelWeaponsmithTraining(const std::string& slotId) {
    Apply(OperationOnSlot<CancelWeaponsmithTrainingOperation>(slotId));
}

// Works like CollectFromTrainingCamp, with the weaponsmith's own operation handed to onSuccess.
void GameProgressManagerCore::CollectFromWeaponsmith(
    const std::string& buildingSlot, std::function<void(const CollectWeaponsmithTrainingOperation&)> onSuccess) {
    auto operation = std::make_shared<CollectWeaponsmithTrainingOperation>();
    operation->Slot = buildingSlot;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

// The bank is addressed without a slot; the index alone tells the deposits apart.
void GameProgressManagerCore::MakeDepositToBank(int32_t depositIndex) {
    auto operation = std::make_shared<MakeDepositOperation>();
    operation->DepositIndex = depositIndex;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectGemsFromBank() { Apply(std::make_shared<CollectGemsFromBankOperation>()); }

}  // namespace morvik
