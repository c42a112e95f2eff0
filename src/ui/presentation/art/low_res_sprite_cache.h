#pragma once

#include <list>
#include <memory>
#include <string>

namespace morvik {

namespace engine {
class Sprite;
}

// Small copies of sprites by their names, of which the last used stay.
class LowResSpriteCache {
public:
    explicit LowResSpriteCache(size_t cacheSize) : _cacheSize(cacheSize) {}

    std::shared_ptr<engine::Sprite> Get(const std::string& key);  // or none
    bool Contains(const std::string& key) const;                  // does not count as a use
    void Store(std::string key, std::shared_ptr<engine::Sprite> sprite);
    void Add(const engine::Sprite& sprite);  // a copy under its name, unless there is one

private:
    using Entry = std::pair<std::string, std::shared_ptr<engine::Sprite>>;

    size_t _cacheSize;
    std::list<Entry> _cachedSprites;  // the last used last
};

}  // namespace morvik
