#include "rules/state/root_pending_operations.h"

#include <algorithm>

#include "core/support/logging.h"
#include "rules/configuration/logic_configuration.h"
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

namespace {

bool IsOnOtherServer(const GameProgress& state) { return state.Config && !state.Config->HouseRules; }

}  // namespace

// The player may have spent it since the server looked. Others take all or nothing.
void ApplyCostPendingOperation::Apply(GameProgress& state) const {
    SimpleCost cost = Cost;
    if (IsOnOtherServer(state)) return cost.Apply(state);
    cost.Gold = std::min(cost.Gold, state.Gold);
    cost.Food = std::min(cost.Food, state.Food);
    cost.Iron = std::min(cost.Iron, state.Iron);
    cost.Recruits = std::min(cost.Recruits, state.Recruits);
    cost.Apply(state);
}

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
    batch.Applied = 0;
    for (const auto& operation : batch.Operations) {
        operation->Apply(*this);
        batch.Applied++;
    }
}

OperationResult ApplyOrDrop(ApplyPendingOperationsOperation& batch, GameProgress& state,
                            const std::function<GameProgress&()>& restore) {
    try {
        return state.Apply(batch);
    } catch (const std::exception& error) {
        if (batch.Operations.empty()) throw;
        // What fails behind them all is put down to the last.
        const size_t failed = std::min(batch.Applied, batch.Operations.size() - 1);
        Logging::LogWarning("Dropped " + batch.Operations[failed]->ToString() + ": " + error.what());
        batch.Operations.erase(batch.Operations.begin() + static_cast<ptrdiff_t>(failed));
        // Only our own server drops it too. Another would refuse all that is told with it, at each start again.
        if (IsOnOtherServer(state))
            batch.OperationIds.erase(batch.OperationIds.begin() + static_cast<ptrdiff_t>(failed));
    }
    return ApplyOrDrop(batch, restore(), restore);
}

}  // namespace morvik
