#pragma once

#include <string>
#include <vector>

#include "core/json/json_node.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/logging.h"
#include "core/support/type_name.h"

namespace morvik {

// Lists of records that convert their own elements, for data that is kept on the device.

template <class List, class Convert>
JsonNode Serialize(const List& items, const Convert& toJson) {
    JsonNode array = JsonNode::Array(items.size());
    for (const auto& item : items) array.Add(toJson(item));
    return array;
}

// Replaces the content of the list. An element that its converter refuses with an ArgumentException is logged and left
// out; the others are kept.
template <class T, class Convert>
void Deserialize(const JsonNode& node, std::vector<T>& items, const Convert& fromJson) {
    items.clear();
    for (const JsonNode& child : node.Items()) {
        try {
            items.push_back(fromJson(child));
        } catch (const ArgumentException& error) {
            Logging::LogException("Failed to deserialize " + ToJsonText(child) + " to " + TypeName<T>(), error);
        }
    }
}

}  // namespace morvik
