#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

namespace morvik {

// One device preference each: read once, on first use, and written through when another value is set.
//
//     static CachedPrefInt seenCount("vip_advert_seen_when_level", 0);
//     seenCount.SetValue(seenCount.Value() + 1);
template <class T>
class CachedPref {
public:
    explicit CachedPref(std::string key, T defaultValue = {})
        : _key(std::move(key)), _defaultValue(std::move(defaultValue)) {}

    const T& Value() const {
        if (!_value) _value = Read();
        return *_value;
    }
    void SetValue(T value) {
        if (_value == value) return;
        _value = std::move(value);
        Write();
    }
    const std::string& Key() const { return _key; }

private:
    T Read() const;
    void Write() const;

    std::string _key;
    T _defaultValue;
    mutable std::optional<T> _value;
};

using CachedPrefBool = CachedPref<bool>;  // stored as 1 or 0
using CachedPrefInt = CachedPref<int32_t>;
using CachedPrefLong = CachedPref<int64_t>;  // stored as decimal text; other text fails
using CachedPrefString = CachedPref<std::string>;

}  // namespace morvik
