#include "state/sync/progress_synchronizer.h"

#include "core/support/errors.h"

// What is asked of the server, and its answers.

namespace morvik {

ProgressSynchronizer::~ProgressSynchronizer() = default;

void ProgressSynchronizer::TriggerProgressRefresh() { throw Exception("not built yet"); }
void ProgressSynchronizer::TriggerFullRefresh() { throw Exception("not built yet"); }
void ProgressSynchronizer::KeepAlive() { throw Exception("not built yet"); }
bool ProgressSynchronizer::PlayerActivelyPlaying() const { throw Exception("not built yet"); }
void ProgressSynchronizer::Synchronize() { throw Exception("not built yet"); }
void ProgressSynchronizer::AppendOperation(std::shared_ptr<Operation>, OnOperationResponse) {
    throw Exception("not built yet");
}
bool ProgressSynchronizer::TimeToSendKeepAlive() const { throw Exception("not built yet"); }
void ProgressSynchronizer::InternalUpdateProgress() { throw Exception("not built yet"); }
void ProgressSynchronizer::GetProgress() { throw Exception("not built yet"); }
void ProgressSynchronizer::OnUpdateAcknowledged(const UpdateProgressOkResponse&) { throw Exception("not built yet"); }
void ProgressSynchronizer::OnConflict(const UpdateProgressConflictResponse&) { throw Exception("not built yet"); }

}  // namespace morvik
