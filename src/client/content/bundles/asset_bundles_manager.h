#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "client/content/bundles/bundle_operations.h"
#include "client/content/bundles/bundle_requests.h"
#include "client/content/bundles/bundle_versions.h"
#include "client/runtime/zor_behaviour.h"

namespace morvik {

class ConfigurationManager;

namespace engine {
class Image;
class Sprite;
}  // namespace engine

using SpriteTest = std::function<bool(const std::shared_ptr<engine::Sprite>&)>;
using SpriteAction = std::function<void(const std::shared_ptr<engine::Sprite>&)>;

// Art that has a cache and a low-resolution twin: that of heroes and weapons, by the id after the bundle's prefix.
struct CachedBundleArt {
    using LookUp = std::function<std::shared_ptr<engine::Sprite>(const std::string& id, const std::string& spriteName)>;
    LookUp GetFromCache;
    LookUp GetLowRes;
    std::function<Routine(const std::string& id)> Load;
};

// The one way to what lies in bundles. A bundle is opened once for all who use it at the same time, from the app or
// from the download cache, which the asset host fills; it is closed after its last operation, and what was taken out
// stays. Main thread only; the static functions need the manager of the main scene.
class AssetBundlesManager : public ZorBehaviour {
public:
    static constexpr size_t MaxConcurrentDownloads = 10;

    static AssetBundlesManager& Instance();

    // ---- which bundles there are; all false until the lists are read ----

    bool Ready() const { return _bundleVersionsData.has_value(); }
    static bool IsReady();
    bool BundleExists(const std::string& bundleName) const;
    static bool SpecialBundleExists(const std::string& bundleName);
    bool IsBundleCached(const std::string& bundleName) const;  // never an internal one

    static std::string InternalBundlesPath();
    static std::string InternalBundlesFileName(const std::string& fileName) { return fileName + ".bundle"; }
    static std::string BaseDownloadUrl();
    static std::string BundlesDownloadUrl() { return BaseDownloadUrl() + "/Bundles/"; }

    // ---- loading ----

    // An empty asset name only fetches the bundle.
    static std::shared_ptr<LoadBundleAssetOperation> LoadAssetAsync(std::string bundleName, std::string assetName);
    static std::shared_ptr<LoadBundleSpriteOperation> LoadBundleSpriteAsync(const BundledSpriteInfo& spriteInfo);
    // At once; none when the app has no such bundle. Fails for a name that is not known at all.
    static std::shared_ptr<engine::Bundle> LoadInternalBundle(const std::string& bundleName);
    // Takes the unknown and the cached ones out of the list, and fetches the others one after the other.
    static void PrepareBundlesAndPerformAction(std::vector<std::string>& bundles, std::function<void()> onSuccess,
                                               std::function<void()> onFailed = {});
    // Nothing is called when the image is gone by then, or there is no such sprite.
    static void SetBundledSpriteAsync(BundledSpriteInfo spriteInfo, engine::Handle<engine::Image> image,
                                      SpriteTest isStillRelevant = {}, SpriteAction onFinished = {});
    static void AddCachedArt(const std::string& bundlePrefix, CachedBundleArt art);  // once, at start-up
    static void RunLoadRoutine(Routine routine);

    void OnReconnect();  // operations that still wait for their bundle fail

    static int32_t FailedDownloads();  // loads that failed since the last whole batch of downloads
    static void SetFailedDownloads(int32_t count);
    static inline Event<int32_t, bool> DownloadOnDemandFailure;  // that count; whether it was forced
    static inline Event<const std::string&> OnErrorOccurred;     // the session cannot go on: for the conductor
    Event<const std::string&> OnRecoverFromDownloadError;

    // ---- downloading ahead of time (background_downloads.cpp) ----

    static void DownloadInBackgroundIfNeeded(const std::set<std::string>& bundles);
    bool DownloadInProgress() const { return !_downloadsInProgress.empty(); }
    void PrepareDownloads();
    bool HasPendingDownloads();  // false while a batch runs
    void StartDownloadsIfNeeded();
    void StartDownloads(bool refreshPendingDownloads);
    void ResetDownloadProgressInfo();

    // Of the batch; after a failure they stay, and the next batch goes on from them.
    float CurrentDownloadProgress = 0;
    float FinishedDownloadsSizeMb = 0;
    int32_t FinishedDownloads = 0;
    int32_t TotalDownloads = 0;
    Event<> OnDownloadFinished;
    Event<const std::string&> OnDownloadFailure;

    void OnFrame() override;

protected:
    void OnCreated() override;
    void OnStart() override;

private:
    friend class LoadBundleAssetOperation;
    using Request = std::shared_ptr<LoadBundleRequest>;

    void LoadBundleVersionsData();
    void LoadInternalBundlesList();
    std::string VersionedFileName(const std::string& bundleName) const;
    void Begin(std::shared_ptr<LoadBundleAssetOperation> operation);
    Request LoadBundle(const std::string& bundleName);  // with one more reference
    void FinalizeLoadAssetOperation(const std::string& bundleName, Request request, bool failed);

    Routine ProcessPendingDownloads();
    std::optional<std::string> PollDownloads(std::vector<DownloadBundleRequest>& running);  // the error of a failed one

    engine::Handle<ConfigurationManager> _configurationManager;
    Subscription _configurationUpdated;
    std::optional<BundleVersionsData> _bundleVersionsData;
    std::set<std::string> _internalBundles;

    std::map<std::string, Request> _loadingBundles;
    std::map<std::string, Request> _audioBundlesCache;  // open without a user
    std::vector<std::shared_ptr<LoadBundleAssetOperation>> _loadAssetOperationsInProgress;

    std::set<std::string> _requestedDownloads;
    std::set<std::string> _downloadsInProgress;
    std::deque<DownloadBundleRequest> _pendingDownloads;
    float _finishedDownloadsProgress = 0;
    int32_t _batchNumber = 0;

    COMPONENT(AssetBundlesManager, ZorBehaviour)
};

void RegisterBundleTypes();

}  // namespace morvik
