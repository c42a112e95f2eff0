#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_result.h"

namespace morvik {

// What the modes have in common: how heroes and titans take the field as enemies, and the parts of a result.
class ModeLogic : public BattleLogic {
public:
    // Makes a mode's logic and sets it up from its record.
    template <class Logic, class Record, class... Arguments>
    static std::shared_ptr<Logic> Create(const Record& record, const std::shared_ptr<const LogicConfiguration>& config,
                                         Arguments&&... arguments) {
        auto logic = std::make_shared<Logic>(config);
        logic->Init(record, std::forward<Arguments>(arguments)...);
        return logic;
    }

    explicit ModeLogic(std::shared_ptr<const LogicConfiguration> config) : BattleLogic(std::move(config)) {}
    ModeLogic(IRandom& random, std::shared_ptr<const LogicConfiguration> config)
        : BattleLogic(random, std::move(config)) {}

    // Fails, unless the mode has levels.
    const LevelConfiguration& GetLevelConfiguration(const LevelId& levelId) const override;

protected:
    struct TitanTerms {
        std::string EnemyConfigId;
        int32_t Level = 0;
        int32_t MaxHealth = 0;
        int32_t Health = 0;
        int32_t MaxArmor = 0;
        int32_t Armor = 0;
    };

    // Another player's hero.
    EnemyInstance& CreateDefender(const HeroDefinition& hero, const WeaponDefinition& weapon,
                                  const EnemyPositionInFormation& position, int32_t startingTurns, int32_t index);
    void AddTitanWave(const TitanTerms& titan);
    void AddWave(const EnemyList& enemies);

    bool IsWon() const { return AliveHeroCount() > 0 && !EnemiesAliveAnywhere(); }
    // Wave by wave; then, if asked for, those whose places the newcomers of a horde have taken.
    EnemyList AllEnemies(bool withReplaced = true) const;
    static void AddKill(KilledEnemies& kills, const EnemyInstance& enemy);

    // A result that tells the outcome, the level, the heroes' health, the combo and the telemetry.
    template <class Result>
    std::shared_ptr<Result> NewResult() const {
        auto result = std::make_shared<Result>();
        DescribeHeroes(*result);
        return result;
    }
    // Adds the kills, and whether it was close.
    void DescribeEnemies(BattleResult& result, const EnemyList& enemies) const;

private:
    void DescribeHeroes(BattleResult& result) const;
};

// The battles against the waves of a level, whose enemies carry its loot.
class LootingLogic : public ModeLogic {
public:
    using ModeLogic::ModeLogic;
    size_t ScriptedTilesDealt() const { return _tilesGenerated; }

protected:
    // Food, iron, recruits and the items' drops; the heroes' drops are given apart.
    void SpreadLoot(const EnemyList& enemies, int32_t heroDrops);
    void OnEnemyDefeated(EnemyInstance& enemy) override;
    // The loot with only those resources that the defeated enemies carried.
    BattleLoot CollectedLoot() const;

    template <class Result>
    void DescribeWaves(Result& result, const EnemyList& enemies) const {
        DescribeEnemies(result, enemies);
        result.ChestsReward = _itemRewardsCount;
        SumUp(enemies, result.RemainingEnemyHealth, result.TotalEnemyHealth, result.BossEnemiesKilled);
    }

    BattleLoot _loot;
    std::vector<int32_t> _scriptedTiles;  // numbers of ElementType: dealt in this order, before chance chooses any

private:
    ElementType ChooseInitialElementForPosition(int32_t i, int32_t j) override;
    ElementType ChooseElement() override;
    bool HasScriptedTiles() const { return _tilesGenerated < _scriptedTiles.size(); }

    static void SumUp(const EnemyList& enemies, int32_t& remainingHealth, int32_t& totalHealth, int32_t& bossesKilled);

    size_t _tilesGenerated = 0;
    int32_t _itemRewardsCount = 0;
    int32_t _recruitsReward = 0;
};

}  // namespace morvik
