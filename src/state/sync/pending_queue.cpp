/*
 * Holds the manager's entry points for pending operations, which throw an Exception, the question
 * about their type included.
 */
#include "core/support/errors.h"
#include "state/sync/game_progress_manager_core.h"

namespace morvik {

bool GameProgressManagerCore::HasPendingOperationsOfType(PendingOperationType) const {
    throw Exception("not built yet");
}
void GameProgressManagerCore::ApplyNextPendingOperations() { throw Exception("not built yet"); }
// The filter is not called and no operation is taken before the throw, so there is no partial
// result to handle.
std::vector<std::shared_ptr<PendingOperation>> GameProgressManagerCore::ApplyMatchingPendingOperations(
    const std::function<bool(const PendingOperation&)>&) {
    throw Exception("not built yet");
}
void GameProgressManagerCore::AddPendingOperations(const PendingOperationsNotification&) {
    throw Exception("not built yet");
}
void GameProgressManagerCore::ApplyPendingOperations(std::vector<std::shared_ptr<PendingOperation>>) {
    throw Exception("not built yet");
}

}  // namespace morvik
