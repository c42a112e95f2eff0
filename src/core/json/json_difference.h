#pragma once

#include "core/json/json_node.h"

namespace morvik {

// What makes `to` out of `from`, as a tree that can be stored. Work and size follow the change, not the trees, where
// the two share what is equal. Null when nothing differs. No object in them may hold a key twice.
JsonNode Difference(const JsonNode& from, const JsonNode& to);

// The tree that the difference leads to; it shares everything else with `from`. One that does not belong to `from` is a
// ProtocolException.
JsonNode ApplyDifference(const JsonNode& from, const JsonNode& difference);

}  // namespace morvik
