#pragma once

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/bundled_data.h"

namespace morvik {

// What is behind a battle.
class BundledBackgroundData : public BundledData {
public:
    using BundledData::BundledData;
    using Data = std::shared_ptr<BundledBackgroundData>;

    std::shared_ptr<engine::Sprite> Ground;
    std::shared_ptr<engine::Sprite> Skyline;
    std::shared_ptr<engine::Sprite> SkylineTop;

    // The id itself, or that of the street that ships with the app: the rules may name one that is newer than it.
    static std::string KnownOrPlain(const std::string& id);

    static BundledDataCache<BundledBackgroundData> Cache;
    static void GetAsync(const std::string& id, std::function<void(const Data&)> onSuccess);  // not called on failure
    static Routine LoadOrGetFromCache(const std::string& id);
    static Data Get(const std::string& id);  // at once; none unless it is cached or ships with the app
    static void ClearCache() { Cache.Clear(); }

    std::string BundleName() const override;
    bool Loaded() const override { return Ground && Skyline && SkylineTop; }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void Unload() override { Ground = Skyline = SkylineTop = nullptr; }
};

// What is behind a summon.
class BundledSummonBackgroundData : public BundledData {
public:
    using BundledData::BundledData;

    std::shared_ptr<engine::Sprite> Sprite;

    static BundledDataCache<BundledSummonBackgroundData> Cache;
    // The image shows the low-resolution twin meanwhile. `onFinished` is not called when the image is gone or the load
    // fails.
    static void SetAsync(const std::string& id, engine::Handle<engine::Image> image, SpriteTest isStillRelevant = {},
                         std::function<void()> onFinished = {}, bool pinEntry = false);

    std::string BundleName() const override { return "summonbackgrounds_" + Id; }
    bool Loaded() const override { return Sprite != nullptr; }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void Unload() override { Sprite = nullptr; }
};

}  // namespace morvik
