/*
 * Binds two player operations on the map to the state: AddMapOperations registers a handler for
 * each that hands it to MapState, where its conditions are asserted, and the member lists name the
 * fields each carries.
 */
#include "rules/map/map_operations.h"

#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(CompleteCurrentLevelStoryOperation) = {MEMBER(LevelId), MEMBER(Trigger)};
MODEL_MEMBERS(CollectProvinceCompletionRewardsOperation) = {MEMBER(ProvinceId)};

void AddMapOperations(OperationRules& rules) {
    rules.Add<CompleteCurrentLevelStoryOperation>(
        [](GameProgress& state, auto& operation) { state.Map->CompleteCurrentLevelStory(operation); });
    rules.Add<CollectProvinceCompletionRewardsOperation>(
        [](GameProgress& state, auto& operation) { state.Map->CollectProvinceCompletionRewards(operation); });
}

}  // namespace morvik
