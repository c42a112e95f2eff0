/*
 * Holds the model tables of the mini game types and the rule for completing a level. The
 * registered handler passes the operation to CompleteLevel, which pays the level's rewards through
 * the shop and then moves the mark.
 */
#include "rules/minigames/mini_game_state.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/minigames/mini_game_operations.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(MiniGameLevelConfiguration) = {MEMBER(Id), MEMBER(Skippable, Optional), MEMBER(Rewards)};
MODEL_MEMBERS(MiniGameConfiguration) = {
    MEMBER(Enabled),
    MEMBER(Levels, MappedBy("id")),
};
MODEL_MEMBERS(MiniGameState) = {MEMBER(CompletedLevelIndex)};
MODEL_MEMBERS(CompleteMiniGameLevelOperation) = {MEMBER(LevelIndex)};

void AddMiniGameOperations(OperationRules& rules) {
    rules.Add<CompleteMiniGameLevelOperation>(
        [](GameProgress& state, auto& operation) { state.MiniGame->CompleteLevel(operation); });
}

void MiniGameState::CompleteLevel(const CompleteMiniGameLevelOperation& operation) {
    // The mark starts at -1, so index 0 is the first that passes; a repeated or negative index
    // changes nothing.
    if (operation.LevelIndex <= CompletedLevelIndex) return;
    const auto& levels = _progress->Config->MiniGame->Levels;
    GLH::Assert(operation.LevelIndex < levels.Count());
    // Paid before the mark moves: if this throws, the level still counts as open.
    _progress->Shop->DonateEntities(At(levels.Entries(), operation.LevelIndex).Value.Rewards);
    CompletedLevelIndex = operation.LevelIndex;
}

}  // namespace morvik
