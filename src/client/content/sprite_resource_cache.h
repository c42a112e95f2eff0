#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace morvik {

namespace engine {
class Sprite;
}

// Holds the sprites of one folder that were used last.
class SpriteResourceCache {
public:
    SpriteResourceCache(std::string dataPath, size_t size) : _dataPath(std::move(dataPath)), _cacheSize(size) {}

    std::shared_ptr<engine::Sprite> Get(const std::string& key);  // or none

private:
    std::string _dataPath;
    size_t _cacheSize;
    std::vector<std::pair<std::string, std::shared_ptr<engine::Sprite>>> _cachedData;  // the latest first
};

}  // namespace morvik
