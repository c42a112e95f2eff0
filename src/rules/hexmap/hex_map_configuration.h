#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/events/event_scoring.h"
#include "rules/hexmap/hex_coordinates.h"

namespace morvik {

class HexMapRewards {
public:
    std::string Id;  // of the event
    IndexedDictionary<std::string, EventQuestLineRewards> RankRewardsByDifficulty;

    const EventQuestLineRewards& GetRewardForDifficulty(int32_t difficulty) const;

    MODEL(HexMapRewards)
};

// The rules of the alliances' event on the hex map. A cell or a difficulty outside the tables fails.
class HexMapConfiguration {
public:
    static constexpr int32_t DifficultyCount = 3;

    bool Enabled = false;
    int32_t HexMapWidth = 0;  // and height
    int32_t MoveToRevealedCellEnergyCost = 0;
    int32_t MoveToUnrevealedCellEnergyCost = 0;
    int32_t AttackBaseEnergyCost = 0;
    int32_t AttackIncrementEnergyCost = 0;  // for each earlier battle of the same player on that cell
    int32_t MaxEnergy = 0;
    int32_t MaxEnergyRefills = 0;
    int32_t HordeMaxRespawns = 0;
    int32_t HordeTotalBattleEnemyCount = 0;
    int32_t TitanEnemiesCount = 0;  // this and the next three: how many the map hides
    int32_t HordeEnemiesCount = 0;
    int32_t TreasureChestsCount = 0;
    int32_t RelicChestsCount = 0;
    int32_t MaxHealthReductionFromDamagePerMil = 0;  // of the health that a hero loses, taken from his maximum too
    std::vector<int32_t> CellTypes;
    std::vector<int32_t> StartCellIds;
    int32_t ScorePointsPerCellRevealed = 0;
    int32_t ScorePointsPerOpenedChest = 0;
    int32_t ScorePointsPerTitanDamagePerMil = 0;
    int32_t ScorePointsPerHordeEnemyDefeated = 0;
    int32_t ScorePointsTimeBonusMaxIncrementPerMil = 0;
    int32_t ScorePointsEnemySecondsForTenPercentScore = 0;
    std::vector<std::string> BlessingIds;
    std::vector<std::string> TitanEnemyIds;
    std::vector<int32_t> DifficultyTitanLevelLimits;
    std::vector<int32_t> ScoreMultiplierPerMilByDifficulty;
    std::vector<int32_t> TitanLevelByDifficulty;
    std::vector<std::string> HordeLevelIds;  // of quest lines with a level for each difficulty
    std::vector<std::string> TreasureChestLootIdByDifficulty;
    IndexedDictionary<std::string, HexMapRewards> RewardsByEventId;
    std::vector<std::string> LevelPropertyIds;
    int32_t HordeBattleSecondsLimit = 0;
    int32_t TitanBattleSecondsLimit = 0;

    void Validate() const;

    // ---- the map ----

    // Other types above 0 differ only in their looks.
    static bool IsWater(int32_t cellTypeId) { return cellTypeId <= 0; }
    static bool IsWalkableCellType(int32_t cellTypeId) { return cellTypeId > 0; }
    static bool IsWaterStones(int32_t cellTypeId);  // walkable, but nothing is hidden there
    static bool IsCampsiteCellType(int32_t cellTypeId) { return cellTypeId == 100; }  // refills battle items

    int32_t TotalCellCount() const { return HexMapWidth * HexMapWidth; }
    bool IsOnMap(int32_t cellIndex) const { return cellIndex >= 0 && cellIndex < TotalCellCount(); }
    bool IsWalkable(int32_t cellIndex) const;
    bool IsCampsite(int32_t cellIndex) const;
    HexCoordinates GetCellHexCoordinates(int32_t cellIndex) const;
    int32_t HexCoordinatesToIndex(int32_t x, int32_t y) const;
    int32_t HexCoordinatesDistance(int32_t fromCellIndex, int32_t toCellIndex) const;
    // With the cell itself. Their order decides which of several shortest paths is walked.
    std::vector<int32_t> GetNeighbors(int32_t cellIndex, int32_t radius) const;
    int32_t GetStartingRevealedCells() const;  // this and the next count walkable ones
    int32_t GetTotalExplorableCellsCount() const;

    // ---- points, times and rewards ----

    int32_t GetEventDifficulty(int32_t titanLevel) const;
    int32_t GetTitanLevel(int32_t difficulty) const;
    int32_t GetCellRevealedScore(int32_t difficulty) const;
    int32_t GetOpenChestScore(int32_t difficulty) const;
    // These two add up to the same for an enemy however many battles it takes.
    int32_t GetTitanDamageScore(int32_t healthBefore, int32_t healthAfter) const;
    int32_t GetHordeEnemiesDefeatedScore(int32_t enemyCountBefore, int32_t enemyCountAfter, int32_t difficulty) const;
    int64_t GetHordeSecondsToRespawn(int64_t eventDuration) const;
    int64_t GetEnergyRefillIntervalSeconds(int64_t eventDuration) const;  // 0: never
    const HexMapRewards& GetRewardsForEvent(const std::string& eventId) const;

private:
    int32_t ForDifficulty(int64_t points, int32_t difficulty) const;

    MODEL(HexMapConfiguration)
};

}  // namespace morvik
