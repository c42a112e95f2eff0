#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/support/errors.h"
#include "core/support/routine.h"

namespace morvik {

// One piece of content from a bundle, which knows what to pick there.
class BundledData {
public:
    explicit BundledData(std::string id) : Id(std::move(id)) {}
    virtual ~BundledData() = default;

    const std::string Id;

    virtual std::string BundleName() const = 0;
    virtual bool Loaded() const = 0;
    virtual Routine LoadAssets(std::function<void()> onSuccess) = 0;  // whoever runs it holds the container
    virtual void LoadSynchronous() { throw Exception("This bundle type does not support synchronous loading!"); }
    // Lets go of the assets; an image keeps what it shows.
    virtual void Unload() = 0;
};

// Keeps the most recently used containers of one kind loaded, and the pinned ones besides.
template <class T>
class BundledDataCache {
public:
    using Data = std::shared_ptr<T>;

    explicit BundledDataCache(size_t cacheSize) : _cacheSize(cacheSize) {}

    // None unless it is loaded, or `allowEmpty` takes one that is not.
    Data Get(const std::string& key, bool allowEmpty = false) {
        const auto fits = [&](const Entry& entry) {
            return entry.first == key && (allowEmpty || entry.second->Loaded());
        };
        const auto found = std::ranges::find_if(_cachedData, fits);
        if (found == _cachedData.end()) return nullptr;
        std::rotate(found, found + 1, _cachedData.end());
        return _cachedData.back().second;
    }

    void Store(std::string key, Data container) {
        _cachedData.emplace_back(std::move(key), std::move(container));
        const size_t limit = _cacheSize + _pinnedEntries.size();
        while (_cachedData.size() > limit) {
            const auto end = _cachedData.begin() + static_cast<ptrdiff_t>(limit);
            const auto oldest = std::find_if(_cachedData.begin(), end,
                                             [&](const Entry& entry) { return !_pinnedEntries.contains(entry.first); });
            if (oldest == end) return;
            if (oldest->second->Loaded()) oldest->second->Unload();
            _cachedData.erase(oldest);
        }
    }
    void AddData(const Data& container) { Store(container->Id, container); }

    // `onSuccess` gets the cached container of that id, or else this one when it has loaded.
    Routine LoadOrGetFromCache(Data container, std::function<void(const Data&)> onSuccess) {
        const Data known = Get(container->Id, true);
        if (known && known->Loaded()) {
            if (onSuccess) onSuccess(known);
            co_return;
        }
        if (!known) AddData(container);
        const Attempt attempt{*this, container};
        const std::function<void()> tell = [&] {
            if (onSuccess) onSuccess(container);
        };
        co_yield container->LoadAssets(tell);
    }

    Data LoadInternalBundle(const Data& container) {
        if (Data known = Get(container->Id)) return known;
        AddData(container);
        const Attempt attempt{*this, container};
        container->LoadSynchronous();
        return container;
    }

    // Pins are counted.
    void PinEntry(const std::string& id) { _pinnedEntries[id]++; }
    void RemovePin(const std::string& id) {
        const auto pin = _pinnedEntries.find(id);
        if (pin != _pinnedEntries.end() && --pin->second < 1) _pinnedEntries.erase(pin);
    }
    void RemoveAllPins() { _pinnedEntries.clear(); }

    void Clear() {
        RemoveAllPins();
        for (const Entry& entry : std::exchange(_cachedData, {})) {
            if (entry.second->Loaded()) entry.second->Unload();
        }
    }

private:
    using Entry = std::pair<std::string, Data>;

    // An entry whose load failed, or was cut short, must not stand in the way of the next one.
    struct Attempt {
        BundledDataCache& Cache;
        Data Container;
        ~Attempt() {
            if (Container->Loaded()) return;
            std::erase_if(Cache._cachedData, [this](const Entry& entry) { return entry.second == Container; });
        }
    };

    size_t _cacheSize;
    std::vector<Entry> _cachedData;  // the most recently used last
    std::map<std::string, int32_t> _pinnedEntries;
};

}  // namespace morvik
