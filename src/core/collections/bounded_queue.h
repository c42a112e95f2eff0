#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace morvik {

// Keeps at most a limit of items and then overwrites its oldest. It is part of the player's state: the positions that
// its operations leave are saved and hashed. The limit is not; the owner sets it whenever the state is initialised.
template <class T>
class BoundedQueue {
public:
    int32_t Count() const { return std::min(Stored(), _limit); }

    std::vector<T> VisibleItems() const {  // the oldest first
        std::vector<T> visible;
        visible.reserve(static_cast<size_t>(std::max(Count(), 0)));
        for (int32_t i = 0; i < Count(); i++) {
            visible.push_back(_items[static_cast<size_t>((_oldestIndex + i) % Stored())]);
        }
        return visible;
    }

    // Items beyond a lowered limit fall out at the next Add().
    void UpdateLimit(int32_t limit) { _limit = limit; }

    void Add(T item) {
        if (_limit < 1) return;  // the owner has not set it yet: there is no room for anything
        if (Stored() < _limit) {
            if (_oldestIndex != 0) {
                _items = VisibleItems();
                _oldestIndex = 0;
            }
            _items.push_back(std::move(item));
            return;
        }
        if (Stored() > _limit) {
            _oldestIndex = (_oldestIndex + Stored() - _limit) % Stored();
            _items = VisibleItems();
            _oldestIndex = 0;
        }
        _oldestIndex %= _limit;
        _items[static_cast<size_t>(_oldestIndex)] = std::move(item);
        _oldestIndex = (_oldestIndex + 1) % _limit;
    }

    // Removes the first stored item that equals the given one.
    void Remove(const T& item) {
        const auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return;
        if (found - _items.begin() < _oldestIndex) _oldestIndex--;
        _items.erase(found);
    }

    // As saved: a ring that begins at the oldest index. That index stands behind the last item when the oldest stood
    // there and was removed; any other index outside the items counts as 0.
    int32_t OldestIndex() const { return _oldestIndex; }
    const std::vector<T>& StoredItems() const { return _items; }
    void Restore(int32_t oldestIndex, std::vector<T> items) {
        _items = std::move(items);
        _oldestIndex = oldestIndex < 0 || oldestIndex > Stored() ? 0 : oldestIndex;
    }

private:
    int32_t Stored() const { return static_cast<int32_t>(_items.size()); }

    std::vector<T> _items;
    int32_t _oldestIndex = 0;
    int32_t _limit = 0;
};

}  // namespace morvik
