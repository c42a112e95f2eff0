#include "core/json/json_difference.h"

#include "core/support/errors.h"

namespace morvik {

JsonNode Difference(const JsonNode&, const JsonNode&) { throw Exception("not built yet"); }
JsonNode ApplyDifference(const JsonNode&, const JsonNode&) { throw Exception("not built yet"); }

}  // namespace morvik
