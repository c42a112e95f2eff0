#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/configuration/battle_telemetry.h"
#include "rules/common/entity.h"
#include "rules/map/level_id.h"

namespace morvik {

// Configuration ids of defeated enemies by their colour, in the order of the waves.
using KilledEnemies = IndexedDictionary<ElementType, std::vector<std::string>>;

// What a finished battle yields. A new one is a defeat with nothing won. Only IsVictory is ever written down: the
// server works the rest out by itself.
class BattleResult {
public:
    virtual ~BattleResult() = default;

    bool IsVictory = false;
    std::optional<morvik::LevelId> LevelId;
    std::vector<EntityIdWithAmount> Rewards;  // granted on victory only
    bool NearlyWon = false;
    int32_t AliveHeroCount = 0;
    int32_t RemainingHeroHealth = 0;
    int32_t TotalHeroHealth = 0;
    int32_t HighestCombo = 0;
    KilledEnemies EnemiesKilled;
    std::optional<BattleTelemetry> Telemetry;  // none for a battle that was fled

    virtual BattleType TypeOfBattle() const = 0;

    int32_t ItemsCollected() const;
    int32_t EnemiesKilledCount() const;
    std::string ToString() const { return IsVictory ? "Victory" : "Defeat"; }

    POLYMORPHIC_MODEL(BattleResult)
};

class PveBattleResult : public BattleResult {
public:
    int32_t ChestsReward = 0;  // drops collected from defeated enemies
    int32_t HeroesRevivedTimes = 0;
    int32_t RemainingEnemyHealth = 0;
    int32_t TotalEnemyHealth = 0;  // of all waves
    int32_t BossEnemiesKilled = 0;

    BattleType TypeOfBattle() const override { return BattleType::PvE; }

    POLYMORPHIC_MODEL(PveBattleResult, BattleResult)
};

// Rewards while they are being drawn. A list holds an id once for each unit.
class BattleLoot {
public:
    static constexpr const char* AssassinBadgeId = "lottery_assassin_badge";
    static constexpr const char* AssassinSeason2BadgeId = "lottery_season_2_badge";

    std::vector<std::string> ItemRewards;
    std::vector<std::string> HeroRewards;
    std::vector<std::string> WeaponsReward;
    int32_t FoodReward = 0;
    int32_t IronReward = 0;
    int32_t RecruitsReward = 0;
    int32_t XpReward = 0;
    int32_t AssassinBadgeReward = 0;
    int32_t AssassinSeason2BadgeReward = 0;
    int32_t GoldReward = 0;  // these two only in quests
    std::string AvatarReward;

    std::vector<EntityIdWithAmount> Entities() const;  // one line for each resource or id
    void AddLoot(const BattleLoot& source);
    void SetAssassinBadges(int32_t amount, MapSeasons season);
};

}  // namespace morvik
