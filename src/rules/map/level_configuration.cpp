/*
 * Binds levels and waves to their JSON members and answers questions about a level's properties
 * and predetermined waves.
 */
#include "rules/map/level_configuration.h"

#include "core/support/integers.h"
#include "rules/model/enemies/enemy_configuration.h"

namespace morvik {

MODEL_MEMBERS(WaveConfiguration) = {MEMBER(WaveFormationId), MEMBER(EnemyDefinitions)};

MODEL_MEMBERS(LevelConfiguration) = {
    MEMBER(ProvinceId),
    MEMBER(EnergyCost),
    MEMBER(NumberOfWaves),
    MEMBER(CommonEnemiesLevel),
    MEMBER(CommonEnemiesLevelDeviation),
    MEMBER(EnemyAttackMultiplierPerMil),
    MEMBER(CommonEnemyIds),
    MEMBER(CommonFormationIds),
    MEMBER(PredeterminedWaves),
    MEMBER(BattlegroundId),
    MEMBER(FoodReward),
    MEMBER(IronReward),
    MEMBER(RecruitsReward),
    MEMBER(XpReward),
    MEMBER(OutpostTeamPower),
    MEMBER(LevelPropertyIds, Optional),
    MEMBER(LevelPropertyEffectLevel, Optional),
    MEMBER(FirstVisitElements, OrEmpty),
};

// Hides the difference between missing and empty. The fallback is static because the returned
// reference must outlive the call.
const std::vector<std::string>& LevelConfiguration::PropertyIds() const {
    static const std::vector<std::string> none;
    return LevelPropertyIds ? *LevelPropertyIds : none;
}

// Flattens the predetermined waves in their order. The pointers are copied, not the enemies, so
// the result shares them with the level.
std::vector<std::shared_ptr<EnemyDefinition>> LevelConfiguration::BossEnemyDefinitions() const {
    std::vector<std::shared_ptr<EnemyDefinition>> enemies;
    for (const WaveConfiguration& wave : PredeterminedWaves) {
        enemies.insert(enemies.end(), wave.EnemyDefinitions.begin(), wave.EnemyDefinitions.end());
    }
    return enemies;
}

const std::string& LevelConfiguration::GetBossWaveFormationId(int32_t bossWaveIndex) const {
    // With two predetermined waves, the indexes 0 and 1 are used as they are, while -1 or 2 fall
    // back to wave 0.
    const bool exists = bossWaveIndex >= 0 && bossWaveIndex < std::ssize(PredeterminedWaves);
    return At(PredeterminedWaves, exists ? bossWaveIndex : 0).WaveFormationId;
}

}  // namespace morvik
