#pragma once

#include "core/json/json_node.h"

namespace morvik {

// Servers that others have built know only the common members of a state. This is what they keep of it.
JsonNode CommonMembersOf(const JsonNode& state);

}  // namespace morvik
