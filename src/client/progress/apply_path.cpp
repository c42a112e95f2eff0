/*
 * Applies operations to the state, logs them, and resumes those that had to wait for a random
 * seed. ChangeProgress wraps the change and marks the state broken when it throws, after which
 * changes are refused until a snapshot is restored. Events go out only after the change has ended.
 * An operation that needs a seed is remembered by state version and type, until
 * ApplyContinuationIfNeeded finds the pending operation that matches both.
 */
#include <algorithm>
#include <utility>

#include "client/progress/game_progress_manager_core.h"
#include "core/support/errors.h"
#include "core/support/logging.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/root_pending_operations.h"

// The way of every change into the state, and of the operations that wait for a seed.

namespace morvik {

namespace {

// The screen holds the battle that is on, and what has failed had no part in that.
void GoOnWith(const std::shared_ptr<BattleData>& battle, GameProgress& restored) {
    // If either side has no battle, the restored state stays as the snapshot had it.
    if (battle && restored.Battling->BattleData) restored.Battling->BattleData = battle;
}

}  // namespace

const GameProgress& GameProgressManagerCore::CurrentProgress() const { return Present(LiveProgress()); }

void GameProgressManagerCore::ChangeProgress(const std::function<void(GameProgress& state)>& change) {
    if (_progressBroken) throw InvalidOperationException("The state is broken, and the server's has not come yet");
    try {
        change(Present(LiveProgress()));
    } catch (...) {
        // Looked at before the reset below, which may free the operation.
        const Operation* const failed = _currentlyAppliedOperation.get();
        // Half a move may have left anything on the board.
        if (failed && failed->OperationType() == OperationType::PerformBattleAction)
            LiveProgress()->Battling->BattleData.reset();
        _currentlyAppliedOperation.reset();
        _progressBroken = true;
        // RestoreLastGoodProgress needs this later, to tell RestoreNewestSnapshot what the state
        // was like.
        _wasValidBeforeFailure = HasValidGameProgress();
        Confuse();
        throw;
    }
}

void GameProgressManagerCore::RestoreLastGoodProgress() {
    if (!_progressBroken) return;
    // Taken before the restore changes the live state. After a failed battle move it is null, so
    // the snapshot's own battle is used instead.
    const std::shared_ptr<BattleData> battle = LiveProgress()->Battling->BattleData;
    RestoreNewestSnapshot(_wasValidBeforeFailure);
    GoOnWith(battle, *LiveProgress());
    // Lowered last: if restoring throws, changes are still refused.
    _progressBroken = false;
}

OperationResult GameProgressManagerCore::ApplyAndLog(const std::shared_ptr<Operation>& operation,
                                                     OnOperationResponse onSuccess) {
    OperationResult result = OperationResult::Ok;
    ChangeProgress([&](GameProgress& state) {
        _currentlyAppliedOperation = operation;
        // The battle is copied now, so that it outlasts a restore in the middle of a batch. The
        // live state is handed back anew, as `state` was taken before the restore.
        const auto restore = [this, battle = state.Battling->BattleData]() -> GameProgress& {
            RestoreNewestSnapshot(false);
            GoOnWith(battle, Present(LiveProgress()));
            return *LiveProgress();
        };
        auto* const batch = dynamic_cast<ApplyPendingOperationsOperation*>(operation.get());
        result = batch ? ApplyOrDrop(*batch, state, restore) : state.Apply(*operation);
        // Logged after applying, so an operation that throws is not logged, while one that returns
        // another result than Ok still is. A batch left without ids is not logged, and its
        // callback is dropped.
        if (!batch || !batch->OperationIds.empty()) AppendOperation(operation, std::move(onSuccess));
        _currentlyAppliedOperation.reset();
    });
    return result;
}

OperationResult GameProgressManagerCore::Apply(std::shared_ptr<Operation> operation, OnOperationResponse onSuccess) {
    if (onSuccess) {
        onSuccess = [type = operation->OperationType(), onSuccess = std::move(onSuccess)](const auto& response) {
            // Battles would fill the log.
            if (type != OperationType::PerformBattleAction && type != OperationType::FinishBattle) {
                Logging::LogInfo("Received response for operation: " + NameOf(type));
            }
            onSuccess(response);
        };
    }
    const OperationResult result = ApplyAndLog(operation, std::move(onSuccess));
    // Outside ChangeProgress, so that a handler which throws does not mark the state as broken,
    // and handlers may apply operations of their own.
    ProcessPendingEvents();
    return result;
}

void GameProgressManagerCore::ProcessPendingEvents() {
    for (const auto& change : LiveProgress()->PollPendingEvents()) FireChange(*change);
}

bool GameProgressManagerCore::MustWait() {
    if (CanModifyProgress()) {
        // What was asked for before a restart goes first, since rules keep one request at a time: a season holds the
        // number of chests that it waits for, and a second card needs the deal of the first.
        const auto found = std::ranges::find_if(_pendingOperations, [](const auto& pending) {
            const auto* const late = dynamic_cast<const ContinueWithRandomPendingOperation*>(pending.get());
            return late && late->ProgressVersion != 0 && late->Continuation;  // a gift has no version
        });
        if (found == _pendingOperations.end()) return false;
        const auto& late = static_cast<const ContinueWithRandomPendingOperation&>(**found);
        // Points the continuation at the one found and tries it now. The caller is still told to
        // wait, even if that succeeds, and has to ask again.
        _progressVersionToContinue = late.ProgressVersion;
        _operationToContinue = late.Continuation->OperationType();
        ApplyContinuationIfNeeded();
    }
    if (Surroundings().Screens) Surroundings().Screens->TellToWait();
    return true;
}

void GameProgressManagerCore::ApplyWithContinuation(std::shared_ptr<Operation> operation,
                                                    std::function<void(const Operation&)> onSuccess) {
    if (MustWait()) return Logging::LogInfo("Refused while another waits: " + operation->ToString());
    const int32_t screen = Surroundings().Screens ? Surroundings().Screens->CurrentScreen() : 0;
    const OperationResult result = ApplyAndLog(operation, {});
    if (result == OperationResult::NeedRandom) {
        // Handlers of the events may apply more, and the version goes on with them.
        _progressVersionToContinue = ProgressVersion();
        _operationToContinue = operation->OperationType();
        _screenThatWaits = screen;
        // The callback now waits for the seed, and is stored before the events go out, since their
        // handlers may already bring the continuation about.
        _onOperationContinued = std::exchange(onSuccess, {});
    }
    _continuationHasEnded = true;
    ProcessPendingEvents();
    // Only Ok calls back here. After NeedRandom the callback has moved to the continuation, and
    // with other results it is not called.
    if (result == OperationResult::Ok && onSuccess) onSuccess(*operation);
}

void GameProgressManagerCore::ResetContinuation() {
    // Version 0 means that nothing is awaited, which is why ApplyContinuationIfNeeded returns at
    // once on it.
    _progressVersionToContinue = 0;
    _continuationHasEnded = true;
    _onOperationContinued = {};
}

void GameProgressManagerCore::OnScreenLeft(int32_t screen) {
    // Only the callback goes, as its screen is gone. The operation still continues, and its
    // outcome is then shown through ShowLateOutcome.
    if (screen == _screenThatWaits) _onOperationContinued = {};
}

void GameProgressManagerCore::ApplyContinuationIfNeeded() {
    if (_progressVersionToContinue == 0) return;
    const auto found = TakePendingOperations(
        [this](const PendingOperation& pending) {
            if (pending.OperationType() != PendingOperationType::ContinueWithRandom) return false;
            const auto& own = static_cast<const ContinueWithRandomPendingOperation&>(pending);
            return own.ProgressVersion == _progressVersionToContinue && own.Continuation &&
                   own.Continuation->OperationType() == _operationToContinue;
        },
        1);
    // The seed has not come yet. Nothing is reset, so a later call can still find it.
    if (found.empty()) return;
    // A handler may start the next one.
    const auto onContinued = std::exchange(_onOperationContinued, {});
    // Comes after the callback is taken, which it would empty, and before Apply, whose event
    // handlers may begin another wait that a later reset would wipe out.
    ResetContinuation();
    const auto batch = std::make_shared<ApplyPendingOperationsOperation>(found);
    Apply(batch);
    if (batch->Operations.empty()) return;  // it was dropped
    if (onContinued) {
        onContinued(*static_cast<const ContinueWithRandomPendingOperation&>(*found.front()).Continuation);
    } else if (Surroundings().Screens) {
        Surroundings().Screens->ShowLateOutcome(found.front());
    }
}

}  // namespace morvik
