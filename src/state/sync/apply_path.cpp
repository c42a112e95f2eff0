/*
 * Gives access to the live progress; the ways to apply an operation throw an Exception.
 */
#include "core/support/errors.h"
#include "state/sync/game_progress_manager_core.h"

namespace morvik {

// Answers a reference taken through Present, so callers have no pointer to test.
IGameProgress& GameProgressManagerCore::CurrentProgress() const { return Present(LiveProgress()); }

OperationResult GameProgressManagerCore::Apply(std::shared_ptr<Operation>, OnOperationResponse) {
    throw Exception("not built yet");
}
void GameProgressManagerCore::ApplyWithContinuation(std::shared_ptr<Operation>, std::function<void(const Operation&)>) {
    throw Exception("not built yet");
}
void GameProgressManagerCore::ApplyContinuationIfNeeded() { throw Exception("not built yet"); }

}  // namespace morvik
