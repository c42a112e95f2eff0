/*
 * Copies a JSON tree without the fields that only our own servers use. Arrays and objects are
 * walked to their full depth, so a listed name is dropped wherever it occurs, together with all
 * that is below it. The input stays unchanged, and plain values come back as they are.
 */
#include "rules/state/common_members.h"

#include <algorithm>
#include <string_view>

namespace morvik {

// Our own members are optional and outside the hash.
JsonNode CommonMembersOf(const JsonNode& state) {
    constexpr std::string_view Own[] = {"chestsToOpen", "depositedGems", "earlierSeasons", "earnedProgressChests",
                                        "eventOrigin",  "next",          "opening",        "ordered",
                                        "stashContents"};
    if (state.IsArray()) {
        JsonNode items = JsonNode::Array();
        for (const JsonNode& item : state.Items()) items.Add(CommonMembersOf(item));
        return items;
    }
    if (!state.IsObject()) return state;
    const bool isQuestLine = state.FindField("activeQuestLineId");  // other things' difficulty is common
    JsonNode object = JsonNode::Object();
    for (const auto& [key, value] : state.Fields()) {
        const bool isOwn = std::ranges::find(Own, key.Str()) != std::end(Own);
        // An object with activeQuestLineId and difficulty keeps the first and loses the second;
        // without activeQuestLineId, difficulty stays.
        if (!isOwn && !(isQuestLine && key.Str() == "difficulty")) object.AddField(key, CommonMembersOf(value));
    }
    return object;
}

}  // namespace morvik
