/*
 * Lists the serialized members of the weapon operations and connects each operation to the
 * WeaponsState method that carries it out. The lambdas hold no rules of their own; checks and
 * changes happen in WeaponsState.
 */
#include "rules/model/weapons/weapon_operations.h"

#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(LevelUpWeaponOperation) = {MEMBER(OwnedWeaponIdToLevelUp)};
MODEL_MEMBERS(AscendWeaponOperation) = {MEMBER(OwnedWeaponIdToAscend), MEMBER(OwnedWeaponIdsToSacrifice)};
MODEL_MEMBERS(DisassembleWeaponsOperation) = {MEMBER(OwnedWeaponIdsToDisassemble), MEMBER(OwnedWeaponsToDisassemble)};
MODEL_MEMBERS(ChangeWeaponFavoriteStatusOperation) = {MEMBER(OwnedWeaponId), MEMBER(IsFavorite)};

void AddWeaponOperations(OperationRules& rules) {
    rules.Add<LevelUpWeaponOperation>(
        [](GameProgress& state, auto& operation) { state.Weapons->LevelUpWeapon(operation); });
    rules.Add<AscendWeaponOperation>(
        [](GameProgress& state, auto& operation) { state.Weapons->AscendWeapon(operation); });
    // The result is returned here, unlike for the other operations, because the first pass answers
    // NeedRandom and the caller must learn that a second pass is due.
    rules.Add<DisassembleWeaponsOperation>(
        [](GameProgress& state, auto& operation) { return state.Weapons->DisassembleWeapons(operation); });
    rules.Add<ChangeWeaponFavoriteStatusOperation>([](GameProgress& state, auto& operation) {
        state.Weapons->ChangeWeaponFavoriteStatus(operation.OwnedWeaponId, operation.IsFavorite);
    });
}

}  // namespace morvik
