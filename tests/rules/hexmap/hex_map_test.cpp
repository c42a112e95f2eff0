/*
 * Checks the geometry of the hex grid, walks through revealed cells and fog, the scores, and the
 * islands that are generated from a seed. Small square maps with known cell numbers serve for the
 * geometry and the errors, while the shipped configuration is generated with many seeds and
 * searched for broken rules of placement.
 */
#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_persisted_state.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

using Cells = std::vector<int32_t>;

// Cells are numbered row by row, and each starts as type 1, which can be walked on; a test sets
// water, type 0, by itself.
HexMapConfiguration Plain(int32_t width) {
    HexMapConfiguration map;
    map.HexMapWidth = width;
    map.CellTypes.assign(static_cast<size_t>(width * width), 1);
    return map;
}

// The random numbers start anew from the seed on each call and all else is fixed, so the result
// depends on the map and the seed alone.
HexMapPersistedState Generated(const HexMapConfiguration& map, int32_t seed) {
    DeterministicRandom random = DeterministicRandom::WithSeed(seed);
    return {map, *SampleConfiguration()->Battle, 0, 1000, 1, random, 42, 0, "monster_island"};
}

TEST(HexMap, NeighboursComeInTheirOrderAndStayOnTheMap) {
    const HexMapConfiguration map = Plain(10);
    EXPECT_EQ(map.GetCellHexCoordinates(0), (HexCoordinates{-4, 9}));
    // The cell itself is listed too, between the next row and the previous one. Which rows are
    // shifted to the right is counted from the last row: here row 0 is the ninth from it, odd and
    // shifted, so it touches 10 and 11. On a map five wide row 0 is the fourth, and not shifted.
    EXPECT_EQ(map.GetNeighbors(0, 1), (Cells{10, 11, 0, 1}));
    EXPECT_EQ(map.GetNeighbors(55, 1), (Cells{64, 65, 54, 55, 56, 44, 45}));
    for (int32_t cell = 0; cell < 100; cell++) {
        Cells near;
        for (int32_t other = 0; other < 100; other++) {
            if (map.HexCoordinatesDistance(cell, other) <= 2) near.push_back(other);
        }
        Cells listed = map.GetNeighbors(cell, 2);
        std::ranges::sort(listed);
        EXPECT_EQ(listed, near) << cell;
    }
}

//  0   1   2   3   4
//    5   ~   ~   8   9
// 10  11  12  13  14      and fog below
TEST(HexMap, AWalkGoesRoundWaterAndEntersTheFogOnlyAtItsEnd) {
    HexMapConfiguration map = Plain(5);
    map.CellTypes[6] = map.CellTypes[7] = 0;
    HexMapClientState state;
    for (int32_t cell = 0; cell < 15; cell++) state.RevealCell(cell);
    EXPECT_EQ(state.FindPath(2, 2, map), Cells{2});
    // Round the other side, 2, 3, 8, 13, 12 is just as short.
    EXPECT_EQ(state.FindPath(2, 12, map), (Cells{2, 1, 5, 11, 12})) << "of two as short, by the cell met last";
    EXPECT_EQ(state.FindPath(10, 18, map), (Cells{10, 11, 12, 13, 18}));
    // 6 is water, 22 lies behind a row that is itself in fog, and -1 and 25 are off the map of 25
    // cells.
    for (const int32_t goal : {6, 22, -1, 25}) EXPECT_FALSE(state.FindPath(2, goal, map)) << goal;
    EXPECT_FALSE(map.IsWalkable(25) || map.IsCampsite(25)) << "it may have been there before new rules came";
}

TEST(HexMap, ScoresAddUpAndTitanLevelsSetTheDifficulty) {
    HexMapConfiguration map;
    map.ScorePointsPerTitanDamagePerMil = 5;
    EXPECT_EQ(map.GetTitanDamageScore(999, 0), 4);
    // The first number is the new total of damage and the second the former one. Each total is
    // rounded down before they are subtracted, 5 - 4 = 1, so many small hits score as much as one
    // large one.
    EXPECT_EQ(map.GetTitanDamageScore(1000, 999), 1);
    // Times 5 this is 10 billion, more than 32 bits hold, so the product needs 64.
    EXPECT_EQ(map.GetTitanDamageScore(2'000'000'000, 0), 10'000'000);
    map.DifficultyTitanLevelLimits = {10, 20};
    EXPECT_EQ((Cells{map.GetEventDifficulty(9), map.GetEventDifficulty(10), map.GetEventDifficulty(25)}),
              (Cells{0, 1, 2}));
}

TEST(HexMap, TheShippedIslandKeepsItsSecretsApartAndAKeyForEachChest) {
    const HexMapConfiguration& map = *SampleConfiguration()->Events->HexMap;
    std::optional<std::vector<std::string>> firstBlessings;
    for (int32_t seed = 1; seed <= 40; seed++) {
        const HexMapPersistedState state = Generated(map, seed);
        int32_t spareKeys = 0;
        std::vector<std::string> blessings;
        for (const auto& [index, a] : state.CellContents) {
            // A key counts 1 and a cell without an enemy, a chest, counts -1; a sum of 0 means a
            // key for each chest.
            spareKeys += a.HasKey - !a.HasEnemy();
            if (a.HasRelicChest) blessings.push_back(a.BlessingId.value());
            EXPECT_TRUE(map.IsWalkable(index) && !map.IsWaterStones(At(map.CellTypes, index)));
            EXPECT_GT(map.HexCoordinatesDistance(index, map.StartCellIds.front()), 2);
            for (const auto& [other, b] : state.CellContents) {
                // The distance has to be greater than this number, and 0 asks for nothing more
                // than another cell. Each pair comes up both ways round, so the 3 between titan
                // and horde is needed in the titan's branch only.
                const int32_t apart = a.HasTitan()   ? (b.HasTitan() ? 10 : 3 * b.HasHorde())
                                      : a.HasHorde() ? 5 * b.HasHorde()
                                                     : 4 * !b.HasEnemy();
                EXPECT_TRUE(other == index || map.HexCoordinatesDistance(index, other) > apart) << seed;
            }
        }
        EXPECT_EQ(spareKeys, 0);
        EXPECT_EQ(std::ssize(blessings), map.RelicChestsCount);
        if (!firstBlessings) firstBlessings = blessings;
        EXPECT_EQ(blessings, *firstBlessings);
    }
    EXPECT_TRUE(JsonHandler::Write(Generated(map, 1)) == JsonHandler::Write(Generated(map, 1)));
    EXPECT_FALSE(JsonHandler::Write(Generated(map, 1)) == JsonHandler::Write(Generated(map, 2)));
}

TEST(HexMap, AnIslandWithFewerHordesHasNoChestWithoutAKey) {
    HexMapConfiguration map = *SampleConfiguration()->Events->HexMap;
    map.HordeEnemiesCount -= 2;
    int32_t spareKeys = 0;
    for (const auto& [index, cell] : Generated(map, 1).CellContents) spareKeys += cell.HasKey - !cell.HasEnemy();
    EXPECT_EQ(spareKeys, 0);
}

TEST(HexMap, WhatCannotBeHiddenIsAnError) {
    HexMapConfiguration crowded = Plain(5);
    crowded.TitanEnemyIds = {"titan_desert"};
    // Titans keep more than 10 apart, and no two cells of a map five wide are that far from each
    // other.
    crowded.TitanEnemiesCount = 2;
    EXPECT_THROW(Generated(crowded, 1), GameLogicException);
    HexMapConfiguration unblessed = Plain(5);
    unblessed.RelicChestsCount = 1;
    EXPECT_THROW(Generated(unblessed, 1), GameLogicException);
}

}  // namespace
}  // namespace morvik
