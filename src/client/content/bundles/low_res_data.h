#pragma once

#include "client/content/bundles/bundled_data.h"

namespace morvik {

namespace engine {
class Sprite;
}

// The sprites of a low-resolution twin, which ships with the app and stands in until the full picture is there.
class LowResData : public BundledData {
public:
    LowResData(std::string bundlePrefix, std::string id)
        : BundledData(std::move(id)), _bundlePrefix(std::move(bundlePrefix)) {}

    std::shared_ptr<engine::Sprite> Find(const std::string& spriteId) const;

    std::string BundleName() const override;
    bool Loaded() const override { return _loaded; }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void LoadSynchronous() override;
    void Unload() override;

private:
    std::string _bundlePrefix;
    std::vector<std::shared_ptr<engine::Sprite>> _sprites;
    bool _loaded = false;
};

// Each answers at once; none when there is no such twin or sprite.
struct LowResHeroData {
    static std::shared_ptr<engine::Sprite> LoadOrGetFromCache(const std::string& id, const std::string& spriteId);
};
struct LowResCardBackgroundData {
    static std::shared_ptr<engine::Sprite> LoadOrGetFromCache(const std::string& id, const std::string& spriteId);
};
struct LowResSummonBackgroundData {
    static std::shared_ptr<engine::Sprite> LoadOrGetFromCache(const std::string& id, const std::string& spriteId);
};

}  // namespace morvik
