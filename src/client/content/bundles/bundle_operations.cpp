/*
 * Takes one caller's load from the shared bundle to the finished asset. The manager calls
 * Process() once a frame; it waits for the bundle, then for the asset, and at the end gives the
 * bundle back. Failed is set only along with _isDone, so whoever waits for the end can read it
 * then.
 */
#include "client/content/bundles/bundle_operations.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "core/support/logging.h"
#include "engine/assets/bundle.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"

namespace morvik {

FIELD_STRUCT_FIELDS(BundledSpriteInfo) = {FIELD(BundleName), FIELD(AssetName), FIELD(SpriteName)};

LoadBundleAssetOperation::LoadBundleAssetOperation(std::string bundleName, std::string assetName)
    : BundleName(std::move(bundleName)), AssetName(std::move(assetName)) {}

auto LoadBundleAssetOperation::StartAssetBundleRequest(const engine::Bundle& bundle) const -> AssetRequest {
    // For heroes the request carries no name, and GetAsset() picks the wanted one from the results
    // by AssetName.
    return bundle.LoadAsync(engine::Assets::Kinds(), BundleName.starts_with("heroes_") ? "" : AssetName);
}

// The rules may name what is newer than this game: a bundle that it does not know is an empty one, not a download that
// fails, and whoever wants its pictures shows the placeholder.
void LoadBundleAssetOperation::TakeBundleRequest(AssetBundlesManager& manager) {
    // Leaves _bundleRequest empty, so WaitsForBundle() asks again in each step until the
    // background download ends or is given up.
    if (manager._downloadsInProgress.contains(BundleName)) return;
    if (manager.Ready() && !manager.BundleExists(BundleName)) {
        _isDone = true;
        return Logging::LogWarning("There is no bundle " + BundleName);
    }
    // LoadBundle() throws while the versions are unknown. That becomes a failed operation, with no
    // reference to give back.
    if (!engine::RunGuarded([&] { _bundleRequest = manager.LoadBundle(BundleName); })) _isDone = Failed = true;
}

// True also when the operation has just ended, as Process() has nothing more to do in either case.
bool LoadBundleAssetOperation::WaitsForBundle(AssetBundlesManager& manager) {
    if (!_bundleRequest) TakeBundleRequest(manager);
    if (!_bundleRequest) return true;
    // Closed by a reconnect: this neither counts as a failed download nor reports an error.
    if (_bundleRequest->Disposed()) return _isDone = Failed = true;
    _bundleRequest->Process();
    if (!_bundleRequest->Finished()) return true;
    if (_bundleRequest->AssetBundle()) return false;

    _isDone = Failed = true;
    manager.FinalizeLoadAssetOperation(BundleName, std::move(_bundleRequest), true);
    AssetBundlesManager::OnErrorOccurred.Fire("bundles.downloaderror");
    return true;
}

void LoadBundleAssetOperation::Process(AssetBundlesManager& manager) {
    // Once the asset is being read the bundle is not looked at again, so a reconnect can't fail
    // the operation any more.
    if (_isDone || (!_request && WaitsForBundle(manager))) return;
    if (!DownloadOnly()) {
        if (!_request) _request = StartAssetBundleRequest(*_bundleRequest->AssetBundle());
        if (!_request->IsDone()) return;
        // The exchange lets go of the asset request before the bundle is given back, which may
        // close it.
        Result = std::move(std::exchange(_request, nullptr)->Results);
    }
    _isDone = true;
    manager.FinalizeLoadAssetOperation(BundleName, std::move(_bundleRequest), false);
}

LoadBundleSpriteOperation::LoadBundleSpriteOperation(const BundledSpriteInfo& info)
    : LoadBundleAssetOperation(info.BundleName, info.AssetName), SpriteName(info.SpriteName) {}

auto LoadBundleSpriteOperation::StartAssetBundleRequest(const engine::Bundle& bundle) const -> AssetRequest {
    // AssetName says what to load, with sprites as the only kind; SpriteName then selects among
    // the results through WantedName().
    return bundle.LoadAsync({&engine::Assets::KindOf<engine::Sprite>()}, AssetName);
}

}  // namespace morvik
