/*
 * Each method here does nothing but throw Exception: none reads its arguments, stores a state or
 * starts work before it leaves. The progress handed to SetProgressFromServer and SetGameProgress
 * is not kept, and the one passed by reference to InitializeProgressWithProperConfig comes back
 * unchanged. Code that calls several of them in a row gets no further than the first unless it
 * catches.
 */
#include "core/support/errors.h"
#include "state/sync/progress_synchronizer.h"

// The live state: where it comes from and where it is kept.

namespace morvik {

void ProgressSynchronizer::StartSynchronizing(ProgressSurroundings) { throw Exception("not built yet"); }
void ProgressSynchronizer::Confuse() { throw Exception("not built yet"); }
void ProgressSynchronizer::PersistState() { throw Exception("not built yet"); }
void ProgressSynchronizer::RefreshCurrentProgress() { throw Exception("not built yet"); }
void ProgressSynchronizer::SetCurrentState(SynchronizerState) { throw Exception("not built yet"); }
void ProgressSynchronizer::OnMainServiceConnected() { throw Exception("not built yet"); }
void ProgressSynchronizer::Load() { throw Exception("not built yet"); }
void ProgressSynchronizer::RollbackIfRequired() { throw Exception("not built yet"); }
void ProgressSynchronizer::InitializeProgressWithProperConfig(GameProgress&) { throw Exception("not built yet"); }
void ProgressSynchronizer::SetProgressFromServer(int32_t, std::shared_ptr<GameProgress>, UpdateProgressReason,
                                                 int64_t) {
    throw Exception("not built yet");
}
void ProgressSynchronizer::SetGameProgress(std::shared_ptr<GameProgress>, UpdateProgressReason) {
    throw Exception("not built yet");
}

}  // namespace morvik
