#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"

namespace morvik {

// Gives a dictionary the order of what a player owns: a new entry takes the place of the most recently removed one.
// Keep one beside the dictionary, and add and remove through it. The gaps are not saved.
class VacantPlaces {
public:
    // Fails when the key is held. The reference is valid until the next change.
    template <class TK, class TV>
    TV& Add(IndexedDictionary<TK, TV>& dictionary, std::type_identity_t<TK> key, std::type_identity_t<TV> value) {
        if (_gaps.empty()) return dictionary.Add(std::move(key), std::move(value));
        const int32_t place = _gaps.back();
        const auto gapsBefore = std::ranges::count_if(_gaps, [&](int32_t gap) { return gap < place; });
        dictionary.InsertAt(std::min(place - static_cast<int32_t>(gapsBefore), dictionary.Count()), key,
                            std::move(value));
        _gaps.pop_back();
        return dictionary.Item(key);
    }

    // False when the key is not held.
    template <class TK, class TV>
    bool Remove(IndexedDictionary<TK, TV>& dictionary, const std::type_identity_t<TK>& key) {
        const int32_t position = dictionary.GetIndex(key);
        if (position < 0) return false;
        std::vector<int32_t> ascending = _gaps;
        std::ranges::sort(ascending);
        int32_t place = position;
        for (const int32_t gap : ascending) place += gap <= place ? 1 : 0;
        _gaps.push_back(place);
        dictionary.RemoveAt(position);
        return true;
    }

private:
    std::vector<int32_t> _gaps;  // places count entries and gaps alike; the latest gap is last
};

}  // namespace morvik
