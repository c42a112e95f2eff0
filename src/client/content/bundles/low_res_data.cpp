/*
 * Serves low-resolution sprites without waiting. Each LoadOrGetFromCache() asks its own cache for
 * the container of an id; on a miss the cache calls LoadSynchronous(), which takes all sprites out
 * of the internal bundle, and Find() then picks one by name.
 */
#include "client/content/bundles/low_res_data.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "core/support/string_utils.h"
#include "engine/assets/bundle.h"
#include "engine/drawing/texture.h"

namespace morvik {

std::shared_ptr<engine::Sprite> LowResData::Find(const std::string& spriteId) const {
    const auto found = std::ranges::find(_sprites, spriteId, &engine::Sprite::Name);
    return found == _sprites.end() ? nullptr : *found;
}

std::string LowResData::BundleName() const { return _bundlePrefix + StringUtils::ToLowerInvariant(Id); }

// Does all its work before it ends, without a wait; `onSuccess` is skipped if the bundle did not
// load.
Routine LowResData::LoadAssets(std::function<void()> onSuccess) {
    LoadSynchronous();
    if (Loaded() && onSuccess) onSuccess();
    co_return;
}

void LowResData::LoadSynchronous() {
    // With no such bundle the container stays unloaded and empty: the cache drops it but still
    // returns it, and Find() answers none.
    if (!AssetBundlesManager::SpecialBundleExists(BundleName())) return;
    const std::shared_ptr<engine::Bundle> bundle = AssetBundlesManager::LoadInternalBundle(BundleName());
    _loaded = bundle != nullptr;
    if (bundle) _sprites = bundle->LoadAll<engine::Sprite>();
}

void LowResData::Unload() {
    _sprites.clear();
    _loaded = false;
}

std::shared_ptr<engine::Sprite> LowResHeroData::LoadOrGetFromCache(const std::string& id, const std::string& spriteId) {
    // Entries are keyed by id alone, without the prefix, so each kind needs a cache of its own or
    // equal ids would collide. An eleventh hero pushes out the least recently used.
    static BundledDataCache<LowResData> cache(10);
    return cache.LoadInternalBundle(std::make_shared<LowResData>("lowresheroes_", id))->Find(spriteId);
}

std::shared_ptr<engine::Sprite> LowResCardBackgroundData::LoadOrGetFromCache(const std::string& id,
                                                                             const std::string& spriteId) {
    static BundledDataCache<LowResData> cache(5);
    return cache.LoadInternalBundle(std::make_shared<LowResData>("lowrescardbackgrounds_", id))->Find(spriteId);
}

std::shared_ptr<engine::Sprite> LowResSummonBackgroundData::LoadOrGetFromCache(const std::string& id,
                                                                               const std::string& spriteId) {
    static BundledDataCache<LowResData> cache(3);
    // The returned sprite is shared, so it outlives the unloading of its container when a fourth
    // id comes in.
    return cache.LoadInternalBundle(std::make_shared<LowResData>("lowressummonbackgrounds_", id))->Find(spriteId);
}

}  // namespace morvik
