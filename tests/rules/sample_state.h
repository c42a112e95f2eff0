#pragma once

#include <algorithm>
#include <memory>
#include <string_view>
#include <vector>

#include "core/json/json_difference.h"
#include "core/json/json_text.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_operations.h"

namespace morvik {

// The configuration that ships with the game, for tests of the rules.
inline std::shared_ptr<const LogicConfiguration> SampleConfiguration() {
    static const std::shared_ptr<const ClientConfig> config = ReadDefaultConfigAndId("assets/rules").Apply();
    return {config, &config->Logic};
}

// Where exact numbers matter: the same with changes to its rules, R"({"base": {"maxPvpEnergy": [10]}})" (the form is
// that of json_difference.cpp).
inline std::shared_ptr<const LogicConfiguration> ConfigurationWith(const char* changes) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    record.OtherConfig.SetField("logic", ApplyDifference(record.OtherConfig.GetField("logic"), ParseJson(changes)));
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    return {config, &config->Logic};
}

inline std::shared_ptr<const LogicConfiguration> RulesWithoutQuestLines(const std::vector<std::string_view>& ids) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    for (const char* table : {"questLines", "classQuestLines", "legendsQuestLines"}) {
        JsonNode left = JsonNode::Array();
        for (const JsonNode& line : record.QuestsConfig.GetField(table).Items()) {
            if (std::ranges::count(ids, line.GetField("id").Str()) == 0) left.Add(line);
        }
        record.QuestsConfig.SetField(table, left);
    }
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    return {config, &config->Logic};
}

inline std::shared_ptr<GameProgress> NewPlayer(int64_t time = 800'000'000) {
    return std::make_shared<GameProgress>(SampleConfiguration(), time, DeterministicRandom::WithSeed(1));
}

// A new player has no tutorial running, so nothing is free for him; but events, among others, wait for the end of the
// onboarding. This one has it behind him, without its gifts.
inline std::shared_ptr<GameProgress> PlayerAfterOnboarding(int64_t time = 800'000'000) {
    const std::shared_ptr<GameProgress> player = NewPlayer(time);
    CompleteTutorialOperation skip;
    skip.Tutorial = TutorialType::Onboarding;
    player->Apply(skip);
    return player;
}

}  // namespace morvik
