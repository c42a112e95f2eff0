#pragma once

#include <string>
#include <string_view>

#include "core/json/json_node.h"

namespace morvik {

enum class JsonStyle { Compact, Pretty };

// Reads one JSON document. Whole numbers become integers of 64 bits, others 32-bit floats. Fails with a FormatException
// that begins with the place: "line 3, column 14: ...".
JsonNode ParseJson(std::string_view text);

// ParseJson gives back an equal tree, floats to the last bit. The pretty form is for files that people read and edit.
std::string ToJsonText(const JsonNode& node, JsonStyle style = JsonStyle::Compact);

}  // namespace morvik
