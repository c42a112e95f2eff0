#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

#include "core/collections/guarded_iterator.h"
#include "core/collections/key_index.h"

namespace morvik {

// A set that keeps its elements in the order in which they were added. Changing it inside a loop over it makes the
// next step fail with an InvalidOperationException.
template <class T>
class OrderedSet {
public:
    OrderedSet() = default;
    OrderedSet(std::initializer_list<T> items) {
        for (const T& item : items) Add(item);
    }

    int32_t Count() const { return static_cast<int32_t>(_items.size()); }
    bool Empty() const { return _items.empty(); }
    void Reserve(size_t capacity) { _items.reserve(capacity); }

    bool Contains(KeyView<T> item) const { return Position(item) != KeyIndex<T>::None; }

    // False when the element was there already.
    bool Add(T item) {
        if (Contains(item)) return false;
        _version++;
        _items.push_back(std::move(item));
        _index.Inserted(static_cast<uint32_t>(_items.size() - 1), Column());
        return true;
    }
    bool Remove(KeyView<T> item) {
        const uint32_t position = Position(item);
        if (position == KeyIndex<T>::None) return false;
        _version++;
        _items.erase(_items.begin() + position);
        _index.Removed(position);
        return true;
    }
    void Clear() {
        _version++;
        _items.clear();
        _index.Clear();
    }

    auto begin() const { return GuardedIterator<T>(_items, _version, 0); }
    auto end() const { return GuardedIterator<T>(_items, _version, _items.size()); }
    const std::vector<T>& Items() const { return _items; }

    // The same elements in any order.
    bool operator==(const OrderedSet& other) const {
        return Count() == other.Count() &&
               std::all_of(_items.begin(), _items.end(), [&](const T& item) { return other.Contains(item); });
    }

private:
    uint32_t Position(KeyView<T> item) const { return _index.Find(item, Column()); }
    KeyColumn<T> Column() const { return {reinterpret_cast<const char*>(_items.data()), _items.size(), sizeof(T)}; }

    std::vector<T> _items;
    KeyIndex<T> _index;
    uint32_t _version = 0;
};

}  // namespace morvik
