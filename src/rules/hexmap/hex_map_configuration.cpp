/*
 * Answers questions about the rules of the hex map from its tables: what a cell is, where it lies
 * and what surrounds it, and which points, times and rewards apply. Cells are plain indexes;
 * geometry turns them into HexCoordinates and back, and IsOnMap must confirm an index before
 * CellTypes is read with it. Points are scaled through ForDifficulty, except those for titan
 * damage, which depend on health alone. None of the methods changes the configuration.
 */
#include "rules/hexmap/hex_map_configuration.h"

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"

namespace morvik {

MODEL_MEMBERS(HexMapRewards) = {MEMBER(Id), MEMBER(RankRewardsByDifficulty, MappedBy("id"))};
MODEL_MEMBERS(HexMapConfiguration) = {
    MEMBER(Enabled),
    MEMBER(HexMapWidth),
    MEMBER(MoveToRevealedCellEnergyCost),
    MEMBER(MoveToUnrevealedCellEnergyCost),
    MEMBER(AttackBaseEnergyCost),
    MEMBER(AttackIncrementEnergyCost),
    MEMBER(MaxEnergy),
    MEMBER(MaxEnergyRefills),
    MEMBER(HordeMaxRespawns),
    MEMBER(HordeTotalBattleEnemyCount),
    MEMBER(TitanEnemiesCount),
    MEMBER(HordeEnemiesCount),
    MEMBER(TreasureChestsCount),
    MEMBER(RelicChestsCount),
    MEMBER(MaxHealthReductionFromDamagePerMil),
    MEMBER(CellTypes),
    MEMBER(StartCellIds),
    MEMBER(ScorePointsPerCellRevealed),
    MEMBER(ScorePointsPerOpenedChest),
    MEMBER(ScorePointsPerTitanDamagePerMil),
    MEMBER(ScorePointsPerHordeEnemyDefeated),
    MEMBER(ScorePointsTimeBonusMaxIncrementPerMil),
    MEMBER(ScorePointsEnemySecondsForTenPercentScore),
    MEMBER(BlessingIds),
    MEMBER(TitanEnemyIds),
    MEMBER(DifficultyTitanLevelLimits),
    MEMBER(ScoreMultiplierPerMilByDifficulty),
    MEMBER(TitanLevelByDifficulty),
    MEMBER(HordeLevelIds),
    MEMBER(TreasureChestLootIdByDifficulty),
    MEMBER(RewardsByEventId, MappedBy("id")),
    MEMBER(LevelPropertyIds),
    MEMBER(HordeBattleSecondsLimit),
    MEMBER(TitanBattleSecondsLimit),
};

const EventQuestLineRewards& HexMapRewards::GetRewardForDifficulty(int32_t difficulty) const {
    return Present(EntryOrLast(RankRewardsByDifficulty, std::to_string(difficulty)));
}

// Requires rewards for difficulties 0 to 2 in each event, under the same text keys that
// GetRewardForDifficulty builds, such as "2".
void HexMapConfiguration::Validate() const {
    for (const HexMapRewards& rewards : RewardsByEventId.Values()) {
        for (int32_t difficulty = 0; difficulty < DifficultyCount; difficulty++) {
            const std::string key = std::to_string(difficulty);
            GLH::AssertWithContext(rewards.RankRewardsByDifficulty.ContainsKey(key),
                                   "Hex map event " + rewards.Id + " missing difficulty: " + key);
        }
    }
}

// ---- the map ----

bool HexMapConfiguration::IsWaterStones(int32_t cellTypeId) {
    return cellTypeId == 5 || (cellTypeId >= 21 && cellTypeId <= 23);
}

// New rules may bring a smaller island while players explore.
bool HexMapConfiguration::IsWalkable(int32_t cellIndex) const {
    // IsOnMap goes by HexMapWidth and not by the table's size, so CellTypes needs an entry for
    // each of the width * width cells.
    return IsOnMap(cellIndex) && IsWalkableCellType(At(CellTypes, cellIndex));
}
bool HexMapConfiguration::IsCampsite(int32_t cellIndex) const {
    return IsOnMap(cellIndex) && IsCampsiteCellType(At(CellTypes, cellIndex));
}

HexCoordinates HexMapConfiguration::GetCellHexCoordinates(int32_t cellIndex) const {
    return HexCoordinates::FromIndex(cellIndex, HexMapWidth);
}

int32_t HexMapConfiguration::HexCoordinatesToIndex(int32_t x, int32_t y) const {
    return HexCoordinates::HexCoordinatesToIndex(x, y, HexMapWidth);
}

int32_t HexMapConfiguration::HexCoordinatesDistance(int32_t fromCellIndex, int32_t toCellIndex) const {
    return GetCellHexCoordinates(fromCellIndex).DistanceTo(GetCellHexCoordinates(toCellIndex));
}

// The rows from the lowest up to the cell's own, then from the highest down.
std::vector<int32_t> HexMapConfiguration::GetNeighbors(int32_t cellIndex, int32_t radius) const {
    const HexCoordinates centre = GetCellHexCoordinates(cellIndex);
    std::vector<int32_t> cells;
    const auto addRow = [&](int32_t y, int32_t firstX, int32_t lastX) {
        for (int32_t x = firstX; x <= lastX; x++) {
            const int32_t index = HexCoordinatesToIndex(x, y);
            // An index of -1 marks a column beyond its row, and a row beyond the map can give
            // other indexes out of range. This one test drops both.
            if (IsOnMap(index)) cells.push_back(index);
        }
    };
    // Around (2, 2) with radius 1, the first loop adds row 1 with x from 2 to 3 and row 2 with x
    // from 1 to 3; the second adds row 3 with x from 1 to 2. That makes seven cells.
    for (int32_t k = 0; k <= radius; k++) addRow(centre.Y - radius + k, centre.X - k, centre.X + radius);
    for (int32_t j = 0; j < radius; j++) addRow(centre.Y + radius - j, centre.X - radius, centre.X + j);
    return cells;
}

int32_t HexMapConfiguration::GetStartingRevealedCells() const {
    // A set, because starts that lie close together share neighbours, which must count once.
    OrderedSet<int32_t> cells;
    for (const int32_t start : StartCellIds) {
        for (const int32_t cell : GetNeighbors(start, 1)) {
            if (IsWalkable(cell)) cells.Add(cell);
        }
    }
    return cells.Count();
}

int32_t HexMapConfiguration::GetTotalExplorableCellsCount() const {
    // The walkable cells at and around the starts are left out: 60 walkable cells with 7 of them
    // there leave 53 to explore.
    return GLH::Count(CellTypes, IsWalkableCellType) - GetStartingRevealedCells();
}

// ---- points, times and rewards ----

int32_t HexMapConfiguration::GetEventDifficulty(int32_t titanLevel) const {
    int32_t difficulty = 0;
    // Counts the limits up to the titan's level and stops at the first one above it, so the limits
    // must be in ascending order. With limits 10 and 20, level 9 gives 0, level 10 gives 1 and
    // level 25 gives 2.
    for (const int32_t limit : DifficultyTitanLevelLimits) {
        if (limit > titanLevel) break;
        difficulty++;
    }
    return difficulty;
}

int32_t HexMapConfiguration::GetTitanLevel(int32_t difficulty) const {
    return RowOrLast(TitanLevelByDifficulty, difficulty);
}

int32_t HexMapConfiguration::ForDifficulty(int64_t points, int32_t difficulty) const {
    // The product is formed in 64 bits so that it does not overflow before the division. The
    // fraction is dropped: 25 points at a multiplier of 1500 become 37.
    return static_cast<int32_t>(points * RowOrLast(ScoreMultiplierPerMilByDifficulty, difficulty) / 1000);
}

int32_t HexMapConfiguration::GetCellRevealedScore(int32_t difficulty) const {
    return ForDifficulty(ScorePointsPerCellRevealed, difficulty);
}

int32_t HexMapConfiguration::GetOpenChestScore(int32_t difficulty) const {
    return ForDifficulty(ScorePointsPerOpenedChest, difficulty);
}

int32_t HexMapConfiguration::GetTitanDamageScore(int32_t healthBefore, int32_t healthAfter) const {
    const int64_t perMil = ScorePointsPerTitanDamagePerMil;
    // Each health is rounded before subtracting, so that the rounding cancels out between battles.
    // At 15 per mil, going from 1000 to 950 gives 15 - 14 = 1 and from 950 to 900 gives 14 - 13 =
    // 1, the same 2 as in one battle. Rounding each loss of 50 by itself would give 0.
    return static_cast<int32_t>(perMil * healthBefore / 1000 - perMil * healthAfter / 1000);
}

int32_t HexMapConfiguration::GetHordeEnemiesDefeatedScore(int32_t enemyCountBefore, int32_t enemyCountAfter,
                                                          int32_t difficulty) const {
    const int64_t each = ScorePointsPerHordeEnemyDefeated;
    // Subtracts after rounding for the same reason as the titan's score. With 5 points each and a
    // multiplier of 1500, three enemies beaten one at a time bring 7, 8 and 7, which is the 22 for
    // all three at once.
    return ForDifficulty(each * enemyCountBefore, difficulty) - ForDifficulty(each * enemyCountAfter, difficulty);
}

int64_t HexMapConfiguration::GetHordeSecondsToRespawn(int64_t eventDuration) const {
    // The extra part leaves time after the last respawn: with 3 respawns in 86400 seconds each
    // wait is 21600, and three waits end at 64800.
    return DivOrZero(eventDuration, HordeMaxRespawns + 1);
}

int64_t HexMapConfiguration::GetEnergyRefillIntervalSeconds(int64_t eventDuration) const {
    return DivOrZero(eventDuration, MaxEnergyRefills);
}

const HexMapRewards& HexMapConfiguration::GetRewardsForEvent(const std::string& eventId) const {
    return Present(EntryOrLast(RewardsByEventId, eventId));
}

}  // namespace morvik
