#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "rules/battle/modes/battle_data.h"

namespace morvik {

// What a battle is tried with outside any player's state.
struct SampleBattle {
    BattleType Type = BattleType::PvE;
    int32_t Seed = 1;
    TeamData Team;  // other players' teams are of the same power
    // By default the first one of the kind that the configuration has; the hex map has a titan then.
    std::optional<LevelId> Level = {};

    // The record as a start would store it, with its logic. Fails when the configuration lacks what the kind needs.
    std::shared_ptr<BattleData> Begin(const std::shared_ptr<const LogicConfiguration>& config) const;
};

}  // namespace morvik
