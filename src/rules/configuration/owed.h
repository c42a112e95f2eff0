#pragma once

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"

// What a player is owed may have left the rules since. Our own server pays by the last row that is left. Others refuse
// what has gone, and rewards and seeds come by themselves: whoever took them would be refused at each start again. So
// there it fails here too, and is dropped.

namespace morvik {

template <class List>
const auto& OwedRow(const LogicConfiguration& rules, const List& table, int64_t index) {
    return rules.HouseRules ? RowOrLast(table, index) : At(table, index);
}

// None when the table is empty.
template <AnyDictionary Dictionary>
const typename Dictionary::ValueType* OwedEntry(const LogicConfiguration& rules, const Dictionary& table,
                                                KeyView<typename Dictionary::KeyType> key) {
    return rules.HouseRules ? EntryOrLast(table, key) : &GLH::Resolve(key, table);
}

}  // namespace morvik
