#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/map/level_id.h"

namespace morvik {

class EnemyDefinition;

// A wave whose enemies are given.
class WaveConfiguration {
public:
    std::string WaveFormationId;
    std::vector<std::shared_ptr<EnemyDefinition>> EnemyDefinitions;

    MODEL(WaveConfiguration)
};

// One battle level of the campaign, of a quest line or of a tutorial.
class LevelConfiguration {
public:
    std::string ProvinceId;
    int32_t EnergyCost = 0;
    int32_t NumberOfWaves = 0;  // the predetermined ones come last; the others are drawn from the common enemies
    int32_t CommonEnemiesLevel = 0;
    int32_t CommonEnemiesLevelDeviation = 0;
    int32_t EnemyAttackMultiplierPerMil = 0;
    std::vector<std::string> CommonEnemyIds;
    std::vector<std::string> CommonFormationIds;
    std::vector<WaveConfiguration> PredeterminedWaves;
    std::string BattlegroundId;
    int32_t FoodReward = 0;
    int32_t IronReward = 0;
    int32_t RecruitsReward = 0;
    int32_t XpReward = 0;
    int32_t OutpostTeamPower = 0;                              // of the team that defends an outpost
    std::optional<std::vector<std::string>> LevelPropertyIds;  // copied into a battle's record: missing is not empty
    int32_t LevelPropertyEffectLevel = 0;
    // For the campaign's levels that the onboarding leads through: until it is won, the level deals these tiles first.
    std::vector<int32_t> FirstVisitElements;

    // Set when the configuration is initialised.
    LevelId Id;
    int32_t SeasonIndex = 0;  // position among all levels of its season; quests have none

    bool IsOutpost() const { return OutpostTeamPower > 0; }
    const std::vector<std::string>& PropertyIds() const;
    std::vector<std::shared_ptr<EnemyDefinition>> BossEnemyDefinitions() const;  // wave by wave

    // That of the first predetermined wave for an index that none has.
    const std::string& GetBossWaveFormationId(int32_t bossWaveIndex) const;

    MODEL(LevelConfiguration)
};

}  // namespace morvik
