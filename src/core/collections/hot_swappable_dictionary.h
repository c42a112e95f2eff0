/*
 * Lets the JSON model treat an ordered dictionary as two lists, "keys" and "values". Writing looks
 * straight into the stored pairs, while reading takes two steps: the keys are parked in the table,
 * and the values then join them and replace the contents. The keys must therefore be read before
 * the values.
 */
#pragma once

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/model.h"
#include "core/support/errors.h"

namespace morvik {

// A keyed table of editor-made data. Assets hold it as two arrays side by side, {"keys": [...], "values": [...]}; a key
// that stands there twice keeps its first place and its last value.
template <class TK, class TV>
class HotSwappableDictionary : public IndexedDictionary<TK, TV> {
public:
    using IndexedDictionary<TK, TV>::IndexedDictionary;

    static const ModelSource DescribedAs;
    static const ModelInfo& Model() { return DescribedAs.Model(); }

private:
    using Pair = typename IndexedDictionary<TK, TV>::Pair;

    // Views one field of all pairs without copying: element i lies at Offset + i * sizeof(Pair)
    // from the start of the entries. The view holds only until the entries change.
    template <size_t Offset>
    static TypeInfo::Span Column(const void* table) {
        const std::vector<Pair>& pairs = static_cast<const HotSwappableDictionary*>(table)->Entries();
        return {reinterpret_cast<const char*>(pairs.data()) + Offset, pairs.size(), sizeof(Pair)};
    }
    static void ReadKeys(const TypeInfo& type, void* table, const JsonNode& node, std::string_view) {
        ListAccess<TK>::Read(type, &static_cast<HotSwappableDictionary*>(table)->_readKeys, node, {});
    }
    static void ReadValues(const TypeInfo& type, void* table, const JsonNode& node, std::string_view) {
        auto& self = *static_cast<HotSwappableDictionary*>(table);
        // Taking the keys out leaves the parked list empty for the next read, even if this one
        // throws.
        const std::vector<TK> keys = std::exchange(self._readKeys, {});
        // This check comes before Clear, so 3 keys for 2 values throw while the old entries are
        // still in place.
        if (keys.size() != node.Count()) {
            throw FormatException(std::to_string(keys.size()) + " keys for " + std::to_string(node.Count()) +
                                  " values");
        }
        self.Clear();
        for (size_t i = 0; i < keys.size(); i++) {
            TV value{};
            ReadChild(*type.Item, &value, node, i);
            // SetItem accepts a repeated key where Add would throw: keys a, b, a with values 1, 2,
            // 3 give a = 3, b = 2.
            self.SetItem(keys[i], std::move(value));
        }
    }

    static constexpr TypeInfo KeyArray = {.Kind = TypeKind::List,
                                          .Item = &TypeInfoOf<TK>::Value,
                                          .Elements = &Column<offsetof(Pair, Key)>,
                                          .Read = &ReadKeys};
    static constexpr TypeInfo ValueArray = {.Kind = TypeKind::List,
                                            .Item = &TypeInfoOf<TV>::Value,
                                            .Elements = &Column<offsetof(Pair, Value)>,
                                            .Read = &ReadValues};
    // Both offsets are 0 because the functions above expect the address of the whole table, not of
    // a field.
    static constexpr std::initializer_list<MemberInfo> Members = {{"keys", &KeyArray, 0}, {"values", &ValueArray, 0}};

    std::vector<TK> _readKeys;  // until their values are read
};

template <class TK, class TV>
constinit const ModelSource HotSwappableDictionary<TK, TV>::DescribedAs = {"HotSwappableDictionary", nullptr, &Members};

}  // namespace morvik
