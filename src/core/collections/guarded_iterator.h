#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "core/support/errors.h"

namespace morvik {

// Walks the list of a collection. A collection that changes during the loop makes the next step fail with an
// InvalidOperationException.
template <class Entry>
class GuardedIterator {
public:
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;

    GuardedIterator() = default;
    // The collection changes `version` whenever it changes the list.
    GuardedIterator(const std::vector<Entry>& list, const uint32_t& version, size_t position)
        : _list(&list), _version(&version), _position(position), _startVersion(version) {}

    const Entry& operator*() const { return (*_list)[_position]; }
    const Entry* operator->() const { return &**this; }
    GuardedIterator& operator++() {
        if (*_version != _startVersion) {
            throw InvalidOperationException("Collection was modified; enumeration operation may not execute.");
        }
        _position++;
        return *this;
    }
    GuardedIterator operator++(int) {
        const GuardedIterator before = *this;
        ++*this;
        return before;
    }
    bool operator==(const GuardedIterator& other) const { return _position == other._position; }

private:
    const std::vector<Entry>* _list = nullptr;
    const uint32_t* _version = nullptr;
    size_t _position = 0;
    uint32_t _startVersion = 0;
};

}  // namespace morvik
