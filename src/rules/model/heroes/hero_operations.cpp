/*
 * Binds the hero operations to the state that carries them out. The member tables name the fields
 * that belong to each operation's model, and AddHeroOperations registers one handler per operation
 * type with the rules. Each handler forwards to the Heroes object of the given progress, where the
 * checks, the payment and the change itself take place.
 */
#include "rules/model/heroes/hero_operations.h"

#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(LevelUpHeroOperation) = {
    MEMBER(OwnedHeroIdToLevelUp),
    MEMBER(CostumeIdToLevelUp, Optional),
    MEMBER(OwnedHeroIdsToSacrifice),
    MEMBER(CostumesToSacrifice, Optional),
    MEMBER(ConsumedCostumeItemIdsToAmount, Optional),
};
MODEL_MEMBERS(AscendHeroOperation) = {MEMBER(OwnedHeroIdToAscend), MEMBER(CostumeIdToAscend, Optional)};
MODEL_MEMBERS(LevelUpHeroSpecialOperation) = {MEMBER(OwnedHeroId), MEMBER(CostumeId, Optional)};
MODEL_MEMBERS(ChangeHeroFavoriteStatusOperation) = {MEMBER(OwnedHeroId), MEMBER(ChangeValue)};
MODEL_MEMBERS(ApplyTalentTreeChangesOperation) = {MEMBER(OwnedHeroId), MEMBER(NodeIds)};
MODEL_MEMBERS(ResetTalentTreeOperation) = {MEMBER(OwnedHeroId), MEMBER(PayWithToken)};
MODEL_MEMBERS(CreateCostumeOperation) = {MEMBER(OwnedHeroId), MEMBER(CostumeId)};
// Optional does not follow from the C++ type: the two flags are plain bools that default to false,
// yet they are marked like the costume id.
MODEL_MEMBERS(ChangeActiveCostumeOperation) = {
    MEMBER(OwnedHeroId),
    MEMBER(CostumeId, Optional),
    MEMBER(IsHexMapCampsite, Optional),
    MEMBER(IsMonsterIsland, Optional),
};

void AddHeroOperations(OperationRules& rules) {
    AddTalentBonusKinds();
    // Handlers with a return pass on the result of the Heroes method. Those without one call
    // methods that return nothing, such as AscendHero, which asserts that its own check gives Ok
    // before it changes the state.
    rules.Add<LevelUpHeroOperation>(
        [](GameProgress& state, auto& operation) { return state.Heroes->LevelUpHero(operation); });
    rules.Add<AscendHeroOperation>([](GameProgress& state, auto& operation) { state.Heroes->AscendHero(operation); });
    rules.Add<LevelUpHeroSpecialOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->LevelUpHeroSpecial(operation); });
    // This method takes the two values instead of the operation, so a new field of the operation
    // would have to be passed here by hand.
    rules.Add<ChangeHeroFavoriteStatusOperation>([](GameProgress& state, auto& operation) {
        state.Heroes->ChangeHeroFavoriteStatus(operation.OwnedHeroId, operation.ChangeValue);
    });
    rules.Add<ApplyTalentTreeChangesOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->ApplyTalentTreeChanges(operation); });
    rules.Add<ResetTalentTreeOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->ResetTalentTree(operation); });
    rules.Add<CreateCostumeOperation>(
        [](GameProgress& state, auto& operation) { return state.Heroes->CreateHeroCostume(operation); });
    rules.Add<ChangeActiveCostumeOperation>(
        [](GameProgress& state, auto& operation) { return state.Heroes->ChangeActiveCostume(operation); });
}

}  // namespace morvik
