#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/support/routine.h"
#include "engine/assets/asset.h"
#include "engine/scene/fields.h"

namespace morvik {

class AssetBundlesManager;
class LoadBundleRequest;

namespace engine {
class Bundle;
template <class T>
class AssetsLoad;
}  // namespace engine

// Names a sprite in a bundle.
struct BundledSpriteInfo {
    std::string BundleName;
    std::string AssetName;
    std::string SpriteName;

    std::string ToString() const { return BundleName + "/" + AssetName + "/" + SpriteName; }

    FIELD_STRUCT(BundledSpriteInfo)
};

// One caller's load of one asset with its sub-assets. A routine yields it to wait for its end.
class LoadBundleAssetOperation : public LoadingOperation {
public:
    LoadBundleAssetOperation(std::string bundleName, std::string assetName);

    const std::string BundleName;
    const std::string AssetName;
    std::optional<std::vector<std::shared_ptr<engine::Asset>>> Result;
    bool Failed = false;  // the bundle could not be loaded; one that this game does not know is empty

    bool IsDone() const override { return _isDone; }
    bool DownloadOnly() const { return AssetName.empty(); }

    // The one of the type that has the name asked for, or none.
    template <class T>
    std::shared_ptr<T> GetAsset() const {
        for (const std::shared_ptr<T>& asset : GetAllAssets<T>()) {
            if (asset->Name() == WantedName()) return asset;
        }
        return nullptr;
    }
    template <class T>
    std::vector<std::shared_ptr<T>> GetAllAssets() const {  // empty without a result
        std::vector<std::shared_ptr<T>> assets;
        if (!Result) return assets;
        for (const auto& asset : *Result) {
            if (auto typed = std::dynamic_pointer_cast<T>(asset)) assets.push_back(std::move(typed));
        }
        return assets;
    }

protected:
    using AssetRequest = std::shared_ptr<engine::AssetsLoad<engine::Asset>>;
    virtual AssetRequest StartAssetBundleRequest(const engine::Bundle& bundle) const;
    virtual const std::string& WantedName() const { return AssetName; }

private:
    friend class AssetBundlesManager;
    void TakeBundleRequest(AssetBundlesManager& manager);
    void Process(AssetBundlesManager& manager);
    bool WaitsForBundle(AssetBundlesManager& manager);

    std::shared_ptr<LoadBundleRequest> _bundleRequest;  // none while the bundle is downloaded in the background
    AssetRequest _request;
    bool _isDone = false;
};

class LoadBundleSpriteOperation : public LoadBundleAssetOperation {
public:
    explicit LoadBundleSpriteOperation(const BundledSpriteInfo& info);

    const std::string SpriteName;

protected:
    AssetRequest StartAssetBundleRequest(const engine::Bundle& bundle) const override;
    const std::string& WantedName() const override { return SpriteName; }
};

}  // namespace morvik
