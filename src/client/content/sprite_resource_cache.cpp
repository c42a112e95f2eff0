/*
 * Finds sprites by key in a list kept in order of use and loads those it lacks. A hit moves to the
 * front, and when the list outgrows its size the last entry goes.
 */
#include "client/content/sprite_resource_cache.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/drawing/texture.h"

namespace morvik {

std::shared_ptr<engine::Sprite> SpriteResourceCache::Get(const std::string& key) {
    const auto hit =
        std::find_if(_cachedData.begin(), _cachedData.end(), [&](const auto& entry) { return entry.first == key; });
    if (hit != _cachedData.end()) {
        std::rotate(_cachedData.begin(), hit, hit + 1);
        return _cachedData.front().second;
    }
    auto sprite = engine::Assets::Load<engine::Sprite>(_dataPath + key);
    // A failed load is not remembered, so the next call tries again.
    if (!sprite) return nullptr;
    _cachedData.emplace(_cachedData.begin(), key, sprite);
    if (_cachedData.size() > _cacheSize) _cachedData.pop_back();
    return sprite;
}

}  // namespace morvik
