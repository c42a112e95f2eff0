/*
 * Builds the path to a JSON error from the innermost step outwards and derives JSON field names
 * from member names.
 */
#include "core/json/json_handler.h"

#include <algorithm>

namespace morvik {

void JsonException::AddStep(std::string_view key) {
    // An index follows without a dot: "items" before "[2].id" gives "items[2].id".
    if (!_path.empty() && _path.front() != '[') _path.insert(0, 1, '.');
    _path.insert(0, key);
}

void JsonException::AddStep(size_t index) { AddStep('[' + std::to_string(index) + ']'); }

std::string JsonHandler::GetJsonFieldName(std::string_view memberName) {
    memberName.remove_prefix(std::min(memberName.find_first_not_of('_'), memberName.size()));
    std::string key(memberName);
    if (!key.empty() && key[0] >= 'A' && key[0] <= 'Z') key[0] += 'a' - 'A';
    return key;
}

}  // namespace morvik
