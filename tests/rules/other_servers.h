#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <string_view>

#include "core/json/json_handler.h"
#include "rules/state/game_progress.h"

namespace morvik {

// Servers that others have built know only the common members of a state. This is what they keep of it.
inline JsonNode OnlyCommonMembers(const JsonNode& node) {
    constexpr std::array<std::string_view, 5> own = {"stashContents", "ordered", "opening", "next", "earlierSeasons"};
    if (node.IsArray()) {
        JsonNode items = JsonNode::Array();
        for (const JsonNode& item : node.Items()) items.Add(OnlyCommonMembers(item));
        return items;
    }
    if (!node.IsObject()) return node;
    JsonNode object = JsonNode::Object();
    for (const auto& [key, value] : node.Fields()) {
        if (std::ranges::find(own, key.Str()) == own.end()) object.AddField(key, OnlyCommonMembers(value));
    }
    return object;
}

inline std::shared_ptr<GameProgress> AsOthersKeepIt(const GameProgress& state) {
    return JsonHandler::Read<std::shared_ptr<GameProgress>>(OnlyCommonMembers(JsonHandler::Write(state)));
}

}  // namespace morvik
