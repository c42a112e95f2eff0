/*
 * The whole body of each method here is a throw of Exception, so no call returns a value, reads
 * its arguments or changes the tracker. Control comes back to the caller only through the
 * exception, from the const queries as well, and AppendOperation does not invoke its callback.
 */
#include "state/sync/progress_tracker.h"

#include "core/support/errors.h"

namespace morvik {

std::shared_ptr<GameProgress> ProgressTracker::CurrentProgress() const { throw Exception("not built yet"); }
void ProgressTracker::Reset(int32_t, int32_t, const GameProgress&) { throw Exception("not built yet"); }
void ProgressTracker::AppendOperation(std::shared_ptr<Operation>, const GameProgress&, OnOperationResponse) {
    throw Exception("not built yet");
}
void ProgressTracker::UpdateCurrentProgress(const GameProgress&) { throw Exception("not built yet"); }
void ProgressTracker::Ack(const std::vector<std::shared_ptr<OperationResponse>>&) { throw Exception("not built yet"); }
const JsonNode* ProgressTracker::GetProgressFor(int32_t) const { throw Exception("not built yet"); }
JsonNode ProgressTracker::Save() const { throw Exception("not built yet"); }
void ProgressTracker::Load(const JsonNode&) { throw Exception("not built yet"); }

}  // namespace morvik
