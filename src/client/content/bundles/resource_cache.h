#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/support/logging.h"
#include "engine/assets/assets.h"

namespace morvik {

// The most recently used of the app's own assets whose paths begin alike: a key is the rest of the path.
template <class T>
class ResourceCache {
public:
    using Resource = std::shared_ptr<T>;

    ResourceCache(std::string dataPath, size_t cacheSize) : _dataPath(std::move(dataPath)), _cacheSize(cacheSize) {}

    // None, with a warning, when there is none.
    Resource Get(const std::string& key) {
        if (Resource cached = Cached(key)) return cached;
        const Resource resource = engine::Assets::Load<T>(_dataPath + key);
        resource ? Store(key, resource)
                 : Logging::LogWarning("Trying to load a resource that doesn't exist: " + _dataPath + key);
        return resource;
    }

    // A missing one is none, and counts as cached.
    Routine GetAsync(std::string key, std::function<void(const Resource&)> onSuccess) {
        Resource resource = Cached(key);
        if (!resource) {
            const auto load = engine::Assets::LoadAsync<T>(_dataPath + key);
            co_yield load;
            Store(key, resource = load->Result);
        }
        if (onSuccess) onSuccess(resource);
    }

    bool IsCached(const std::string& key) const {
        return std::ranges::find(_cachedData, key, &Entry::first) != _cachedData.end();
    }
    void Clear() { _cachedData.clear(); }

private:
    using Entry = std::pair<std::string, Resource>;

    Resource Cached(const std::string& key) {
        const auto found = std::ranges::find(_cachedData, key, &Entry::first);
        if (found == _cachedData.end()) return nullptr;
        std::rotate(_cachedData.begin(), found, found + 1);
        return _cachedData.front().second;
    }
    void Store(const std::string& key, Resource resource) {
        std::erase_if(_cachedData, [&](const Entry& entry) { return entry.first == key; });
        _cachedData.emplace(_cachedData.begin(), key, std::move(resource));
        if (_cachedData.size() > _cacheSize) _cachedData.pop_back();
    }

    std::string _dataPath;
    size_t _cacheSize;
    std::vector<Entry> _cachedData;  // the most recently used first
};

}  // namespace morvik
