#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "core/json/model.h"

namespace morvik {

class BattleResult;
class GameProgress;
class GameProgressEvent;
class HeroDefinition;
class Operation;
class PendingOperation;

class TitanInfo {
public:
    std::string EnemyId;
    int32_t Stars = 0;
    int32_t MaxHealth = 0;

    MODEL(TitanInfo)
};

// The player's records of a lifetime, for his profile. They follow from the other operations and are not hashed.
class PlayerStatisticsState {
public:
    int32_t PvpWins = 0;  // raids, like the next three
    int32_t PvpLosses = 0;
    int32_t CurrentPvpWinStreak = 0;
    int32_t LongestPvpWinStreak = 0;
    int32_t HighestTrophies = 0;
    int32_t HighestSeasonRank = 0;  // 0 for none
    int32_t HighestCombo = 0;
    int32_t TitansDefeated = 0;
    int32_t FinalStrikesAgainstTitan = 0;
    int32_t HighestTitanBattleDamage = 0;
    std::optional<TitanInfo> StrongestTitanDefeated;
    OrderedSet<std::string> UniqueHeroesCollected;
    IndexedDictionary<std::string, std::shared_ptr<HeroDefinition>> UniqueCollectedHeroDefinitions;  // the best of each

    void Init(GameProgress& progress, bool firstTime);

    // Of the raid season before the one that is shown as the present one.
    int32_t LastSeasonTrophies() const;
    int32_t LastSeasonRank() const;

    // ---- for the rules ----

    // `events` are those that the operation has recorded.
    void PostApply(const Operation& operation, std::span<const std::unique_ptr<const GameProgressEvent>> events);
    void UpdateHighestTrophies(int32_t seasonTrophies);
    void UpdateSeasonStatistics(int32_t rank, int32_t trophies);  // a rank below 1 is none
    void ApplyCurrentSeasonStatisticsAsLast();

private:
    void PostApplyPendingOperation(const PendingOperation& operation);
    void CountHeroes(std::span<const std::unique_ptr<const GameProgressEvent>> events);
    void CountBattle(const BattleResult& result, bool countsAsRaid);
    void UpdateUniqueCollectedHeroDefinition(const HeroDefinition& hero);

    GameProgress* _progress = nullptr;
    int32_t _currentSeasonTrophies = 0;  // of the latest finished season
    int32_t _currentSeasonRank = 0;
    int32_t _lastSeasonTrophies = 0;
    int32_t _lastSeasonRank = 0;

    MODEL(PlayerStatisticsState)
};

}  // namespace morvik
