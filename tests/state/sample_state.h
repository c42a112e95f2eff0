#pragma once

#include <memory>

#include "state/configuration/client_config.h"
#include "state/configuration/configuration_files.h"
#include "state/rules/game_progress.h"

namespace morvik {

// The configuration that ships with the game, for tests of the rules. Where exact numbers matter, change a copy of the
// record before Apply().
inline std::shared_ptr<const LogicConfiguration> SampleConfiguration() {
    static const std::shared_ptr<const ClientConfig> config = ReadDefaultConfigAndId("assets/configuration").Apply();
    return {config, &config->Logic};
}

inline std::shared_ptr<GameProgress> NewPlayer(int64_t time = 800'000'000) {
    return std::make_shared<GameProgress>(SampleConfiguration(), time, DeterministicRandom::WithSeed(1));
}

}  // namespace morvik
