#include "rules/state/common_members.h"

#include <algorithm>
#include <string_view>

namespace morvik {

// Our own members are optional and outside the hash.
JsonNode CommonMembersOf(const JsonNode& state) {
    constexpr std::string_view Own[] = {"chestsToOpen", "depositedGems", "earlierSeasons", "earnedProgressChests",
                                        "next",         "opening",       "ordered",        "stashContents"};
    if (state.IsArray()) {
        JsonNode items = JsonNode::Array();
        for (const JsonNode& item : state.Items()) items.Add(CommonMembersOf(item));
        return items;
    }
    if (!state.IsObject()) return state;
    JsonNode object = JsonNode::Object();
    for (const auto& [key, value] : state.Fields()) {
        if (std::ranges::find(Own, key.Str()) == std::end(Own)) object.AddField(key, CommonMembersOf(value));
    }
    return object;
}

}  // namespace morvik
