/*
 * Keeps a bounded list of small sprite copies, with the next to be dropped at the front and the
 * last used at the back; look-ups walk the list, so their cost grows with its length.
 */
#include "ui/presentation/art/low_res_sprite_cache.h"

#include <algorithm>

#include "engine/drawing/texture.h"
#include "ui/presentation/overlay/screen_utilities.h"

namespace morvik {

std::shared_ptr<engine::Sprite> LowResSpriteCache::Get(const std::string& key) {
    const auto found = std::ranges::find(_cachedSprites, key, &Entry::first);
    if (found == _cachedSprites.end()) return nullptr;
    // splice relinks the node without copying it, so found still points at the entry returned
    // below.
    _cachedSprites.splice(_cachedSprites.end(), _cachedSprites, found);
    return found->second;
}

bool LowResSpriteCache::Contains(const std::string& key) const {
    return std::ranges::find(_cachedSprites, key, &Entry::first) != _cachedSprites.end();
}

void LowResSpriteCache::Store(std::string key, std::shared_ptr<engine::Sprite> sprite) {
    _cachedSprites.emplace_back(std::move(key), std::move(sprite));
    while (_cachedSprites.size() > _cacheSize) _cachedSprites.pop_front();
}

void LowResSpriteCache::Add(const engine::Sprite& sprite) {
    if (!Contains(sprite.Name())) Store(sprite.Name(), CommonUtils::CreateLowResCopy(sprite));
}

}  // namespace morvik
