#pragma once

#include <utility>

#include "rules/configuration/client_config_and_id.h"

namespace morvik {

// Rules as they were written down before they said whether they are the house's, and when heroes learn.
inline ClientConfigAndId AsAnEarlierBuildKeptThem(ClientConfigAndId rules) {
    JsonNode logic = JsonNode::Object();
    for (const auto& [key, value] : rules.OtherConfig.GetField("logic").Fields()) {
        if (key.Str() != "houseRules") logic.AddField(key, value);
    }
    JsonNode talents = logic.GetField("heroClass");
    talents.SetField("talentsFromPromotion", JsonNode(0));
    logic.SetField("heroClass", std::move(talents));
    rules.OtherConfig.SetField("logic", std::move(logic));
    rules.CalculateIds();
    return rules;
}

}  // namespace morvik
