#pragma once

#include <algorithm>
#include <iterator>

#include "core/support/integers.h"
#include "rules/common/glh.h"

// New rules may have taken a row out of a table that somebody still counts on: the last one that is left stands in.

namespace morvik {

template <class List>
const auto& RowOrLast(const List& table, int64_t index) {
    return At(table, std::min<int64_t>(index, std::ssize(table) - 1));
}

// None when the table is empty.
template <AnyDictionary Dictionary>
const typename Dictionary::ValueType* EntryOrLast(const Dictionary& table, KeyView<typename Dictionary::KeyType> key) {
    const auto* const entry = table.TryGetValue(key);
    return entry || table.Empty() ? entry : &table.Entries().back().Value;
}

}  // namespace morvik
