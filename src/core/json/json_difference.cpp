/*
 * Finds what changed between two JSON trees and applies such a change to a tree again. Difference
 * and ApplyDifference each pick a helper by the kinds of the nodes, and the helpers call them back
 * for nested values. The two halves agree on the forms listed below and tell the array forms apart
 * by their length alone, so a change to one half needs the same change in the other. Applying
 * builds new nodes and leaves the given tree as it was.
 */
#include "core/json/json_difference.h"

#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "core/support/errors.h"
#include "core/support/parse_number.h"

namespace morvik {

// A difference is one of:
//     null                     nothing changed
//     [value]                  another value
//     {"name": difference}     what changed inside: of an object by field, of an array by index
//     [first, count, [items]]  these items replace so many of an array's, from the first on
// and for a field of an object also:
//     []                       it is gone
//     [value, position]        it is new, or has moved, and stands at this position

namespace {

using Fields = std::span<const JsonNode::Field>;

template <class... Nodes>
JsonNode ListOf(const Nodes&... nodes) {
    // Without arguments this is the empty list that marks a field as gone. A node that is itself a
    // list becomes one item and is not spread out.
    JsonNode list = JsonNode::Array(sizeof...(nodes));
    (list.Add(JsonNode(nodes)), ...);
    return list;
}

// Also true for a field that moved: it is treated as taken out of its old place and put in at the
// new one.
bool IsNew(const JsonNode& change) { return change.IsArray() && change.Count() == 2; }

constexpr size_t NotFound = std::numeric_limits<size_t>::max();

// Fields mostly come in the same order on both sides: the search starts where the next one should be, and goes round.
size_t Find(Fields fields, const JsonNode& key, size_t start) {
    for (size_t i = start; i < fields.size(); i++) {
        if (fields[i].Key.HasText(key)) return i;
    }
    // Stops where the first loop began, so no field is looked at twice; the start may lie past the
    // end.
    for (size_t i = 0; i < std::min(start, fields.size()); i++) {
        if (fields[i].Key.HasText(key)) return i;
    }
    return NotFound;
}

// Walks both sides at once; the old fields before `next` are dealt with. From a, b, c to a, c, b
// with equal values: a matches, c is found at 2 and passes over b, and b, now behind `next`, is
// recorded as [value, 2]. The result stays null when no field is recorded.
JsonNode DifferenceOfObjects(Fields from, Fields to) {
    JsonNode changes;
    size_t next = 0;
    const auto passOver = [&](size_t end) {
        for (; next < end; next++) {
            // A skipped field that still exists in `to` is not recorded here: it gets its entry,
            // with a position, when the outer loop reaches it.
            if (Find(to, from[next].Key, next) == NotFound) changes.AddField(from[next].Key, ListOf());
        }
    };
    for (size_t position = 0; position < to.size(); position++) {
        const auto& [key, value] = to[position];
        if (next < from.size() && from[next].Key.IsSame(key) && from[next].Value.IsSame(value)) {  // nearly all
            next++;
            continue;
        }
        const size_t before = Find(from, key, next);
        // Unknown in `from`, or already passed there, which means it moved. Either way the full
        // value is stored.
        if (before == NotFound || before < next) {
            changes.AddField(key, ListOf(value, static_cast<int64_t>(position)));
            continue;
        }
        passOver(before);
        JsonNode change = Difference(from[next++].Value, value);
        // Null when the two values are equal without being the same node.
        if (!change.IsNull()) changes.AddField(key, std::move(change));
    }
    passOver(from.size());
    return changes;
}

JsonNode DifferenceOfArrays(std::span<const JsonNode> from, std::span<const JsonNode> to) {
    // Lists of the same length that hold arrays or objects are compared index by index, so a small
    // change deep in one item stays small. Only the first item is tested, and the test depends on
    // the order of JsonKind.
    if (from.size() == to.size() && !to.empty() && to[0].Kind() >= JsonKind::Array) {
        JsonNode changes;
        for (size_t i = 0; i < to.size(); i++) {
            if (from[i].IsSame(to[i])) continue;  // nearly all
            JsonNode change = Difference(from[i], to[i]);
            if (!change.IsNull()) changes.AddField(std::to_string(i), std::move(change));
        }
        return changes;
    }

    // Cuts off the equal start and the equal end and replaces what lies between. From [1, 2, 3, 4]
    // to [1, 9, 4] the start is 1 and the end is 4, which gives [1, 2, [9]].
    const auto [firstFrom, firstTo] = std::mismatch(from.begin(), from.end(), to.begin(), to.end());
    auto endFrom = from.end();
    auto endTo = to.end();
    // The end must not run into the equal start: from [1, 1] to [1] nothing is left of `to`, and
    // the result is [1, 1, []].
    while (endFrom != firstFrom && endTo != firstTo && endFrom[-1] == endTo[-1]) {
        --endFrom;
        --endTo;
    }
    if (endFrom == firstFrom && endTo == firstTo) return {};
    JsonNode items = JsonNode::Array(static_cast<size_t>(endTo - firstTo));
    for (auto item = firstTo; item != endTo; ++item) items.Add(*item);
    return ListOf(int64_t{firstFrom - from.begin()}, int64_t{endFrom - firstFrom}, items);
}

[[noreturn]] void Fail(const std::string& what) { throw ProtocolException("Not a difference to this tree: " + what); }

// Works in two passes: the first finds the change for each old field, the second puts new fields
// at their positions and fills the places between with old ones in their order.
JsonNode ApplyToObject(Fields from, Fields changes) {
    std::vector<const JsonNode*> changeOf(from.size());
    size_t next = 0;
    for (const auto& [key, change] : changes) {
        const size_t field = Find(from, key, next);
        if (field != NotFound) {
            changeOf[field] = &change;
            // Where the next change most likely belongs, as the search begins there.
            next = field + 1;
        } else if (!IsNew(change)) {
            Fail("no field " + std::string(key.Str()));
        }
    }

    std::vector<JsonNode::Field> fields;
    fields.reserve(from.size() + changes.size());
    size_t old = 0;
    const auto takeOld = [&] {
        const JsonNode* const change = changeOf[old];
        if (!change) {
            // Unchanged fields are copied; moved and deleted ones are left out here, the moved
            // ones being added by the loop below.
            fields.push_back(from[old]);
        } else if (!IsNew(*change) && !(change->IsArray() && change->Count() == 0)) {
            fields.push_back({from[old].Key, ApplyDifference(from[old].Value, *change)});
        }
        old++;
    };
    for (const auto& [key, change] : changes) {
        if (!IsNew(change)) continue;
        // Positions count in the finished object, so they must come in ascending order. A negative
        // one becomes huge in the cast and fails below.
        const auto position = static_cast<uint64_t>(change.Items()[1].Long());
        while (fields.size() < position && old < from.size()) takeOld();
        if (fields.size() != position) Fail("no place for the field " + std::string(key.Str()));
        fields.push_back({key, change.Items()[0]});
    }
    while (old < from.size()) takeOld();
    return JsonNode::ObjectOf(fields);
}

JsonNode ApplyToItems(std::span<const JsonNode> from, Fields changes) {
    std::vector<JsonNode> items(from.begin(), from.end());
    for (const auto& [key, change] : changes) {
        const auto index = ParseNumber<size_t>(key.Str());
        if (!index || *index >= items.size()) Fail("no item " + std::string(key.Str()));
        items[*index] = ApplyDifference(items[*index], change);
    }
    return JsonNode::ArrayOf(items);
}

JsonNode ReplaceItems(std::span<const JsonNode> from, std::span<const JsonNode> change) {
    const auto start = static_cast<uint64_t>(change[0].Long());
    const auto removed = static_cast<uint64_t>(change[1].Long());
    const std::span<const JsonNode> by = change[2].Items();
    // Subtracting avoids the overflow that start + removed could have. Negative numbers, huge
    // after the casts, are refused as well.
    if (start > from.size() || removed > from.size() - start || !change[2].IsArray()) Fail("no such items");
    std::vector<JsonNode> items;
    items.reserve(from.size() - removed + by.size());
    items.insert(items.end(), from.begin(), from.begin() + static_cast<ptrdiff_t>(start));
    items.insert(items.end(), by.begin(), by.end());
    items.insert(items.end(), from.begin() + static_cast<ptrdiff_t>(start + removed), from.end());
    return JsonNode::ArrayOf(items);
}

}  // namespace

JsonNode Difference(const JsonNode& from, const JsonNode& to) {
    if (from.IsSame(to)) return {};
    if (from.Kind() == to.Kind()) {
        switch (to.Kind()) {
            case JsonKind::Null: return {};
            case JsonKind::String:
                if (from.HasText(to)) return {};
                break;
            case JsonKind::Array: return DifferenceOfArrays(from.Items(), to.Items());
            case JsonKind::Object: return DifferenceOfObjects(from.Fields(), to.Fields());
            default: break;
        }
    }
    // The list around the value keeps a change to null apart from no change: 5 to null gives
    // [null].
    return ListOf(to);
}

JsonNode ApplyDifference(const JsonNode& from, const JsonNode& difference) {
    if (difference.IsNull()) return from;
    const std::span<const JsonNode> parts = difference.Items();
    // Comes before the tests of `from`, since a whole new value can replace any kind.
    if (parts.size() == 1) return parts[0];
    if (from.IsObject() && difference.IsObject()) return ApplyToObject(from.Fields(), difference.Fields());
    if (from.IsArray() && difference.IsObject()) return ApplyToItems(from.Items(), difference.Fields());
    if (from.IsArray() && parts.size() == 3) return ReplaceItems(from.Items(), parts);
    // Also reached by [] and [value, position], which have a meaning only for the fields of an
    // object.
    Fail("another kind of value");
}

}  // namespace morvik
