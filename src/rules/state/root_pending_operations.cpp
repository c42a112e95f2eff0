#include "rules/state/root_pending_operations.h"

#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(ShowPopupPendingOperation) = {MEMBER(Key), MEMBER(Params, Optional)};
MODEL_MEMBERS(ApplyCostPendingOperation) = {MEMBER(Cost)};
MODEL_MEMBERS(ContinueWithRandomPendingOperation) = {MEMBER(Continuation), MEMBER(ProgressVersion)};
MODEL_MEMBERS(ApplyPendingOperationsOperation) = {MEMBER(OperationIds)};

void AddRootPendingOperations() {
    ModelFamilyOf<PendingOperation>()
        .Add<ShowPopupPendingOperation>()
        .Add<ApplyCostPendingOperation>()
        .Add<ContinueWithRandomPendingOperation>();
}

void ApplyCostPendingOperation::Apply(GameProgress& state) const { Cost.Apply(state); }

void ContinueWithRandomPendingOperation::Apply(GameProgress& state) const { state.Apply(Present(Continuation)); }

ApplyPendingOperationsOperation::ApplyPendingOperationsOperation(
    std::vector<std::shared_ptr<PendingOperation>> operations)
    : Operations(std::move(operations)) {
    for (const auto& operation : Operations) OperationIds.push_back(operation->Id);
}

std::string ApplyPendingOperationsOperation::ToString() const {
    std::string text = Operation::ToString() + "(";
    for (const std::string& id : OperationIds) text += (&id == &OperationIds.front() ? "" : ", ") + id;
    return text + ")";
}

// An error ends the batch; what was applied before stays applied.
void GameProgress::ApplyPending(const ApplyPendingOperationsOperation& batch) {
    for (const auto& operation : batch.Operations) operation->Apply(*this);
}

}  // namespace morvik
