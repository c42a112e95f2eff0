#pragma once

#include <algorithm>
#include <iterator>

#include "core/support/integers.h"
#include "rules/common/glh.h"

// What was won is paid, though new rules have taken its row out of a table: by the last row that is left.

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
