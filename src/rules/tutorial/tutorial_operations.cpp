/*
 * Connects the tutorial operations with the state: each carries its data as a model, and its rule
 * hands it on to the method of state.Tutorials that does the work. Nothing is decided here.
 */
#include "rules/tutorial/tutorial_operations.h"

#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// The listed members are the ones that are read and written. A field added to an operation must be
// named here, or it is lost on the way.
MODEL_MEMBERS(UpdateCurrentTutorialStepOperation) = {
    MEMBER(Tutorial), MEMBER(CompletedStepId), MEMBER(NextStepId), MEMBER(Checkpoint), MEMBER(Skipped),
};
MODEL_MEMBERS(StartTutorialFlowOperation) = {MEMBER(FirstStepId), MEMBER(Tutorial)};
MODEL_MEMBERS(AbortTutorialFlowOperation) = {MEMBER(Tutorial)};
MODEL_MEMBERS(CompleteSimpleTutorialOperation) = {MEMBER(Tutorial)};
MODEL_MEMBERS(CompleteTutorialOperation) = {MEMBER(Tutorial)};

// A new operation needs a line here besides its members, since the rules find the handler by its
// type.
void AddTutorialOperations(OperationRules& rules) {
    rules.Add<UpdateCurrentTutorialStepOperation>(
        [](GameProgress& state, auto& operation) { state.Tutorials->UpdateCurrentTutorialStep(operation); });
    rules.Add<StartTutorialFlowOperation>(
        [](GameProgress& state, auto& operation) { state.Tutorials->StartTutorialFlow(operation); });
    rules.Add<AbortTutorialFlowOperation>(
        [](GameProgress& state, auto& operation) { state.Tutorials->AbortTutorialFlow(operation); });
    rules.Add<CompleteSimpleTutorialOperation>(
        [](GameProgress& state, auto& operation) { state.Tutorials->CompleteSimpleTutorial(operation); });
    rules.Add<CompleteTutorialOperation>(
        [](GameProgress& state, auto& operation) { state.Tutorials->CompleteTutorial(operation); });
}

}  // namespace morvik
