#include <algorithm>

#include "client/progress/game_progress_manager_core.h"
#include "core/collections/ordered_set.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/root_pending_operations.h"

// Changes that the server has made and that this state does not hold yet.

namespace morvik {

using PendingOperations = std::vector<std::shared_ptr<PendingOperation>>;

namespace {

// Answers those that were not dropped.
PendingOperations TakeOver(GameProgressManagerCore& manager, ProgressScreens* screens, const PendingOperations& batch) {
    const auto operation = std::make_shared<ApplyPendingOperationsOperation>(batch);
    manager.Apply(operation);
    const PendingOperations applied = operation->Operations;
    if (screens && !applied.empty()) screens->ShowPendingOperation(*applied.front());
    for (const auto& pending : applied) manager.PendingOperationApplied.Fire(*pending);
    return applied;
}

}  // namespace

bool GameProgressManagerCore::HasPendingOperationsOfType(PendingOperationType type) const {
    return std::any_of(_pendingOperations.begin(), _pendingOperations.end(),
                       [type](const auto& pending) { return pending->OperationType() == type; });
}

std::vector<std::shared_ptr<const Mail>> GameProgressManagerCore::GetMailsFromPendingOperations() const {
    std::vector<std::shared_ptr<const Mail>> mails;
    for (const auto& pending : _pendingOperations) {
        if (const auto* incoming = dynamic_cast<const IncomingMailPendingOperation*>(pending.get())) {
            mails.push_back(incoming->NewMail);
        }
    }
    return mails;
}

// The server also sends what this client has applied, but not reported yet, and after some answers all that is open.
void GameProgressManagerCore::AddPendingOperations(const PendingOperationsNotification& notification) {
    OrderedSet<std::string> known;
    for (const auto& pending : _pendingOperations) known.Add(pending->Id);
    for (const auto& operation : GetUnsentOperations()) {
        if (const auto* batch = dynamic_cast<const ApplyPendingOperationsOperation*>(operation.get())) {
            for (const std::string& id : batch->OperationIds) known.Add(id);
        }
    }
    for (const auto& pending : notification.Operations) {
        if (known.Add(pending->Id)) _pendingOperations.push_back(pending);
    }
}

PendingOperations GameProgressManagerCore::TakePendingOperations(
    const std::function<bool(const PendingOperation&)>& predicate, size_t limit) {
    PendingOperations taken;
    std::erase_if(_pendingOperations, [&](const auto& pending) {
        if (taken.size() == limit || !predicate(*pending)) return false;
        taken.push_back(pending);
        return true;
    });
    return taken;
}

void GameProgressManagerCore::ApplyNextPendingOperations() {
    ProgressScreens* const screens = Surroundings().Screens;
    const int32_t activity = screens ? screens->CurrentActivity() : 0;
    // A popup has waited for its turn: what comes first now may be awaited elsewhere.
    if (HasValidGameProgress()) ApplyContinuationIfNeeded();
    if (HasValidGameProgress() && HasPendingOperations()) {
        const PendingOperationType type = _pendingOperations.front()->OperationType();
        // Mails and defended raids are shown together.
        if (type == PendingOperationType::IncomingMail || type == PendingOperationType::ApplyPvpBattleResult) {
            ApplyMatchingPendingOperations([type](const auto& pending) { return pending.OperationType() == type; });
        } else {
            ApplyPendingOperations(TakePendingOperations([](const auto&) { return true; }, 1));
        }
    }
    // What was applied may have opened a screen of its own.
    if (screens && screens->CurrentActivity() == activity) screens->ShowPopupsIfNeeded();
}

PendingOperations GameProgressManagerCore::ApplyMatchingPendingOperations(
    const std::function<bool(const PendingOperation&)>& predicate) {
    ApplyContinuationIfNeeded();
    const PendingOperations batch = TakePendingOperations(predicate, PendingOperationMaxBatchSize);
    return batch.empty() ? batch : TakeOver(*this, Surroundings().Screens, batch);
}

void GameProgressManagerCore::ApplyPendingOperations(const PendingOperations& batch) {
    TakeOver(*this, Surroundings().Screens, batch);
}

}  // namespace morvik
