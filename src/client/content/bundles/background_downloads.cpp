/*
 * Downloads bundles in batches before anybody opens them. Names gather in _requestedDownloads,
 * PrepareDownloads() makes a queue of them, and the routine of a batch starts and polls the
 * downloads. A name leaves the requests only once its download has succeeded, so a later batch
 * tries failed ones again. While a name is in _downloadsInProgress, operations that want this
 * bundle wait instead of loading it themselves.
 */
#include "client/content/bundles/asset_bundles_manager.h"
#include "engine/device/engine_log.h"

namespace morvik {

void AssetBundlesManager::DownloadInBackgroundIfNeeded(const std::set<std::string>& bundles) {
    AssetBundlesManager& manager = Instance();
    for (const std::string& name : bundles) {
        if (!manager.BundleExists(name)) {
            engine::EngineLog::Write(LogKind::Error, "Bundle " + name + " doesn't exist!");
        } else if (!manager.IsBundleCached(name)) {
            // Internal bundles get in here as well, since they never count as cached;
            // PrepareDownloads() passes over them.
            manager._requestedDownloads.insert(name);
        }
    }
    manager.StartDownloadsIfNeeded();
}

void AssetBundlesManager::PrepareDownloads() {
    _pendingDownloads.clear();
    for (const std::string& name : _requestedDownloads) {
        if (_internalBundles.contains(name) || IsBundleCached(name)) continue;
        _pendingDownloads.emplace_back(name, VersionedFileName(name), BundlesDownloadUrl());
    }
}

bool AssetBundlesManager::HasPendingDownloads() {
    // Must come before PrepareDownloads(), which would otherwise refill the queue that the running
    // batch is still emptying.
    if (DownloadInProgress()) return false;
    PrepareDownloads();
    return !_pendingDownloads.empty();
}

void AssetBundlesManager::StartDownloadsIfNeeded() {
    // Ready() goes first because making the queue needs versioned names, which throw before the
    // table is read. HasPendingDownloads() has just filled the queue, hence no refresh.
    if (Ready() && HasPendingDownloads()) StartDownloads(false);
}

void AssetBundlesManager::StartDownloads(bool refreshPendingDownloads) {
    if (refreshPendingDownloads) PrepareDownloads();
    StartRoutine(ProcessPendingDownloads());
}

void AssetBundlesManager::ResetDownloadProgressInfo() {
    CurrentDownloadProgress = FinishedDownloadsSizeMb = _finishedDownloadsProgress = 0;
    FinishedDownloads = 0;
}

Routine AssetBundlesManager::ProcessPendingDownloads() {
    const int32_t number = ++_batchNumber;
    // Queued names are marked along with running ones, so that no operation fetches a bundle whose
    // turn is still to come.
    for (const DownloadBundleRequest& download : _pendingDownloads) _downloadsInProgress.insert(download.BundleName);
    std::vector<DownloadBundleRequest> running;
    // By the names, not by the queue: once the last one is done, asking for pending downloads may fill that anew.
    while (!running.empty() || (DownloadInProgress() && !_pendingDownloads.empty())) {
        // One download starts in each pass, and a pass takes two frames, so ten of them are
        // running only after ten passes.
        if (running.size() < MaxConcurrentDownloads && !_pendingDownloads.empty()) {
            running.push_back(std::move(_pendingDownloads.front()));
            _pendingDownloads.pop_front();
            running.back().Start();
        }
        co_yield NextFrame{};
        if (const std::optional<std::string> error = PollDownloads(running)) {
            running.clear();
            // Clearing the names lets waiting operations load for themselves and allows another
            // batch.
            _downloadsInProgress.clear();
            OnDownloadFailure.Fire(*error);
            co_return;
        }
        co_yield NextFrame{};
        if (number != _batchNumber && running.empty()) co_return;  // a newer batch has taken over
    }
    OnDownloadFinished.Fire();
    SetFailedDownloads(0);
    // The totals stay readable for two more frames. A batch begun meanwhile has raised the number
    // and keeps its own figures.
    co_yield NextFrame{};
    co_yield NextFrame{};
    if (number == _batchNumber) ResetDownloadProgressInfo();
}

// Each download has an equal share of the progress that is left.
std::optional<std::string> AssetBundlesManager::PollDownloads(std::vector<DownloadBundleRequest>& running) {
    float ofRunning = 0;
    // Goes backwards so that erasing an entry doesn't shift those still to be polled.
    for (size_t i = running.size(); i-- > 0;) {
        DownloadBundleRequest& download = running[i];
        const float share =
            (1 - _finishedDownloadsProgress) / static_cast<float>(running.size() + _pendingDownloads.size());
        const float progress = download.Progress;
        if (download.Poll()) {
            ofRunning += share * progress;
            continue;
        }
        if (download.Failed) return download.Error;
        // With four downloads left and nothing finished, a share is 1/4. When one ends, the other
        // three divide the remaining 0.75 and again get 0.25 each, so the bar doesn't jump.
        _finishedDownloadsProgress += share;
        FinishedDownloadsSizeMb += download.CurrentDownloadSizeMb;
        FinishedDownloads++;
        _downloadsInProgress.erase(download.BundleName);
        _requestedDownloads.erase(download.BundleName);
        running.erase(running.begin() + static_cast<ptrdiff_t>(i));
    }
    CurrentDownloadProgress = ofRunning + _finishedDownloadsProgress;
    TotalDownloads = FinishedDownloads + static_cast<int32_t>(_pendingDownloads.size() + running.size());
    return std::nullopt;
}

}  // namespace morvik
