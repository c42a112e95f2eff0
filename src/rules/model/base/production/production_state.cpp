/*
 * Runs the work of a production building on one timer and keeps the list of researched recipes.
 * BeginWork stores the recipe id, starts the timer and tells the concrete building through
 * OnWorkChanged; CatchUp later records that the work has run out. Finished research goes through
 * LearnActiveRecipe into KnownRecipes, and ReturnToIdle then clears id and timer together. Id,
 * timer and the building's own action must change in step, which Init checks after a load.
 */
#include "rules/model/base/production/production_state.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/recipes.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation.h"

namespace morvik {

// _notifiedCompleteness is not stored, which is why CatchUp reports finished work again after a
// load.
MODEL_MEMBERS(ProductionState) = {MEMBER(_actionTimer), MEMBER(_activeRecipeId, Optional)};
MODEL_MEMBERS(KnownRecipes) = {MEMBER(_knownRecipeIds)};

void ProductionState::Init(bool) {
    _actionTimer.Init(Progress());
    GLH::AssertEqual(_activeRecipeId.has_value(), CurrentWork() != Work::Idle);
    // Lets the concrete building rebuild what it derives from the stored id, such as the camp's
    // ActiveRecipe pointer.
    OnWorkChanged(CurrentWork());
}

// ---- checks ----

bool ProductionState::IsBusy() const { return CurrentWork() != Work::Idle || ConstructionOngoing(); }

bool ProductionState::IsResearching(std::string_view recipeId) const {
    return CurrentWork() == Work::Researching && _activeRecipeId == recipeId;
}

OperationResult ProductionState::CanFinishResearchRecipe() const {
    // The check for research is needed because the timer of an idle building does not run either.
    const bool done = CurrentWork() == Work::Researching && !_actionTimer.Ticking();
    return done ? OperationResult::Ok : OperationResult::InvalidBuildingState;
}

bool ProductionState::HasCompletedUnits() const {
    return CurrentWork() == Work::Producing && _actionTimer.CanCollect();
}

OperationResult ProductionState::CanCollect() const {
    return HasCompletedUnits() ? OperationResult::Ok : OperationResult::InvalidBuildingState;
}

bool ProductionState::IsReadyToCollect() const {
    // Asks HasCompletedUnits and not the virtual CanCollect, which the camp overrides to refuse
    // when no hero slot is free.
    return !ConstructionOngoing() && (HasCompletedUnits() || CanFinishResearchRecipe() == OperationResult::Ok);
}

OperationResult ProductionState::UnlessWorking(OperationResult common) const {
    // A refusal from the common checks is passed on unchanged; only an Ok is turned down because
    // of running work.
    return common == OperationResult::Ok && CurrentWork() != Work::Idle ? OperationResult::InvalidBuildingState
                                                                        : common;
}

OperationResult ProductionState::CanBeUpgraded() const { return UnlessWorking(BuildingState::CanBeUpgraded()); }

OperationResult ProductionState::CanBeConverted(bool convertToAdvanced) const {
    return UnlessWorking(BuildingState::CanBeConverted(convertToAdvanced));
}

// Only units that are not complete can be given back. With 5 ordered and 3 complete, 2 are left
// and one may go; with 4 complete, the last one has to go through CancelTrainingUnit.
OperationResult ProductionState::CanRefundTrainingUnit(const CompositeCost& cost) const {
    if (IncompleteUnits() == 0) return OperationResult::InvalidBuildingState;
    if (IncompleteUnits() == 1) return OperationResult::TrainingWouldBeCancelled;
    return Operation::TransformFailure(cost.CanUnapply(Progress()), OperationResult::CannotReturnAllResources);
}

// ---- work ----

void ProductionState::BeginResearch(const std::string& recipeId, const Recipe& recipe) {
    BeginWork(Work::Researching, recipeId, recipe.ResearchTime, recipe.ResearchTimeSkipPrice);
}

void ProductionState::BeginWork(Work work, const std::string& recipeId, int32_t seconds, int32_t skipPrice) {
    // Must be set before OnWorkChanged, which looks up the recipe by this id.
    _activeRecipeId = recipeId;
    _actionTimer.Start(seconds, skipPrice, 0, false);
    _notifiedCompleteness = false;
    OnWorkChanged(work);
}

void ProductionState::ReturnToIdle() {
    _activeRecipeId.reset();
    _actionTimer.Stop();
    OnWorkChanged(Work::Idle);
}

void ProductionState::FinishResearchRecipe() {
    GLH::AssertEqual(CanFinishResearchRecipe(), OperationResult::Ok);
    // Has to come before ReturnToIdle, which clears the id that is to be learned.
    LearnActiveRecipe();
    ReturnToIdle();
    RecordUpdated();
}

// Does not check whether the player can pay; the caller must have done so, as ChangeTrainingAmount
// does.
void ProductionState::AddUnit(const CompositeCost& cost) {
    _actionTimer.IncrementTotalAmount();
    cost.Apply(Progress());
}

void ProductionState::RefundUnit(const CompositeCost& cost) {
    _actionTimer.DecrementTotalAmount();
    cost.Unapply(Progress());
}

// The last unit goes, also one that has begun; completed ones stay.
void ProductionState::CancelTrainingUnit() {
    RecordUpdated();
    // Unlike RefundUnit, this gives no cost back.
    if (!_actionTimer.ForceDecrementTotalAmount()) ReturnToIdle();
}

void ProductionState::TakeTrainedUnits(int32_t amount) {
    _actionTimer.Collect(amount);
    // While units remain in the total the recipe stays active and the queue goes on.
    if (_actionTimer.TotalAmount() == 0) ReturnToIdle();
}

void ProductionState::SkipActionTimer() {
    GLH::Assert(CurrentWork() != Work::Idle);
    _actionTimer.Skip();
    // Records the end of the work at once instead of at the next regular catch-up.
    CatchUp();
}

bool ProductionState::CatchUp() {
    if (!BuildingState::CatchUp() || _actionTimer.Ticking() || _notifiedCompleteness) return false;
    // An idle building can get here too, after a load or a cancelled queue, so implementations
    // must cope with having no active recipe.
    RecordWorkFinished();
    _notifiedCompleteness = true;
    return true;
}

// ---- what was researched ----

void KnownRecipes::Init(GameProgress& progress, BaseState& baseState, bool) {
    _progress = &progress;
    _baseState = &baseState;
}

void KnownRecipes::AddKnownRecipe(const std::string& recipeId) {
    if (!IsKnown(recipeId)) _knownRecipeIds.push_back(recipeId);
}

// Two buildings may have researched the same one. Other servers write it down twice.
void KnownRecipes::Learn(const std::string& recipeId) {
    if (Present(_progress).Config->HouseRules) return AddKnownRecipe(recipeId);
    // A second entry changes no answer of IsKnown, which stops at the first match.
    _knownRecipeIds.push_back(recipeId);
}

bool KnownRecipes::IsKnown(std::string_view recipeId) const {
    return std::ranges::find(_knownRecipeIds, recipeId) != _knownRecipeIds.end();
}

bool KnownRecipes::IsCurrentlyResearching(std::string_view recipeId) const {
    // Running research is stored in the buildings and not in this list, so they have to be asked.
    return GLH::Any(Present(_baseState).GetBuildings(_buildingType, false), [&](const BuildingState* building) {
        return building->As<ProductionState>()->IsResearching(recipeId);
    });
}

BuildingState& KnownRecipes::ActiveOfOwnKind(BuildingState& building) const {
    GLH::Assert(building.Active);
    GLH::AssertEqual(building.TypeOfBuilding(), _buildingType);
    return building;
}

namespace {

// A forge recipe goes by its item; the other two kinds share the overload for their base
// TrainingRecipe.
const std::string& IdOf(const ForgeRecipe& recipe) { return recipe.ItemId; }
const std::string& IdOf(const TrainingRecipe& recipe) { return recipe.Id; }

// The three tables differ in type, so the choice must be made at compile time. A further kind
// needs a branch here and an instantiation below.
template <class KindOfRecipe>
const IndexedDictionary<std::string, std::shared_ptr<KindOfRecipe>>& AllRecipes(const GameProgress& progress) {
    const LogicConfiguration& config = *progress.Config;
    if constexpr (std::is_same_v<KindOfRecipe, ForgeRecipe>) return config.Forge->RecipeByItemId;
    if constexpr (std::is_same_v<KindOfRecipe, TrainingCampRecipe>) return config.TrainingCamp->Recipes;
    if constexpr (std::is_same_v<KindOfRecipe, WeaponsmithRecipe>) return config.Weaponsmith->Recipes;
}

}  // namespace

template <class KindOfRecipe>
const KindOfRecipe* KnownRecipesOf<KindOfRecipe>::TryGetKnownRecipe(std::string_view recipeId) const {
    return IsKnown(recipeId) ? GLH::Lookup(AllRecipes<KindOfRecipe>(*_progress), recipeId).get() : nullptr;
}

template <class KindOfRecipe>
void KnownRecipesOf<KindOfRecipe>::DonateRecipes(const std::vector<std::shared_ptr<KindOfRecipe>>& recipes) {
    // Goes through AddKnownRecipe and not Learn, so donating a known recipe adds no second entry,
    // whatever HouseRules says.
    for (const auto& recipe : recipes) AddKnownRecipe(IdOf(*recipe));
}

// The template bodies are only in this file, so other files can link only against the kinds
// instantiated here.
template class KnownRecipesOf<ForgeRecipe>;
template class KnownRecipesOf<TrainingCampRecipe>;
template class KnownRecipesOf<WeaponsmithRecipe>;

}  // namespace morvik
