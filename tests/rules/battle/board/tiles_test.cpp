/*
 * Checks what happens on the board of tiles: which groups match, what special tile they earn, how
 * tiles fall and refill, how blasts chain, and what bombs and event tiles do. Most tests lay out
 * known rows, put red tiles on them, switch or tap, and then read the battle's log, its random
 * draws and the board. A position is column, then row, and tiles fall towards higher rows. Red
 * does not occur in QuietRows, so the painted cells are the only red ones there until refills
 * arrive.
 */
#include <gmock/gmock.h>

#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

// No match anywhere, and one move in the corner of row 4, so that nothing is shuffled.
const std::vector<std::string> QuietRows = {
    "G B Y P G B Y",  //
    "Y P G B Y P G",  //
    "G B Y P G B Y",  //
    "Y P G B Y P B",  //
    "G B Y P B B Y",
};

// The quiet board with red tiles of these kinds.
void Paint(TestBattle& battle, const std::vector<Position>& cells, SpecialElementType kind = SpecialElementType::None) {
    for (const Position cell : cells) battle.Cell(cell).Element = {ElementType::Red, kind};
}

Board BoardWithRed(const std::vector<Position>& cells) {
    Board board;
    for (const Position cell : cells) board[cell].Element.Color = ElementType::Red;
    return board;
}

TEST(Tiles, EachShapeEarnsItsSpecialTile) {
    using enum SpecialElementType;
    const struct {
        const char* Name;
        std::vector<Position> Cells;  // the search starts at the first
        // Which cell the search starts from matters with limited turns: the same five in a row
        // earn TargetPracticeMatch5 from the middle and TargetPracticeColumn from an end.
        SpecialElementType Usually, WithLimitedTurns;
    } shapes[] = {
        {"three", {{1, 1}, {2, 1}, {3, 1}}, None, None},
        {"four in a row", {{2, 1}, {1, 1}, {3, 1}, {4, 1}}, Match4Vertical, TargetPracticeColumn},
        {"four in a column", {{0, 0}, {0, 1}, {0, 2}, {0, 3}}, Match4Horizontal, TargetPracticeColumn},
        {"square", {{5, 3}, {6, 3}, {5, 4}, {6, 4}}, Match4Square, TargetPracticeColumn},
        {"block", {{0, 0}, {1, 0}, {2, 0}, {0, 1}, {1, 1}, {2, 1}}, Match4Square, TargetPracticeColumn},
        {"five from the middle", {{2, 0}, {0, 0}, {1, 0}, {3, 0}, {4, 0}}, Match5, TargetPracticeMatch5},
        {"five from an end", {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}, Match5, TargetPracticeColumn},
        {"corner", {{1, 1}, {2, 1}, {3, 1}, {1, 2}, {1, 3}}, Match5, TargetPracticeMatch5},
    };
    for (const auto& shape : shapes) {
        for (const bool limitedTurns : {false, true}) {
            Board board = BoardWithRed(shape.Cells);
            board.MakesTargetPracticeTiles = limitedTurns;
            SpecialElementType earned = None;
            std::vector<Position> group;
            board.FindMatchesAroundPosition(shape.Cells.front(), earned, group);
            EXPECT_THAT(group, testing::UnorderedElementsAreArray(shape.Cells)) << shape.Name;
            EXPECT_EQ(earned, limitedTurns ? shape.WithLimitedTurns : shape.Usually) << shape.Name;
        }
    }
}

TEST(Tiles, AGroupGoesLeftRightUpDownAndLeavesTilesThatOnlyTouchIt) {
    // The column through (2, 1) runs from row 0 to row 3. The red tile at (3, 3) touches it at (2,
    // 3), but two side by side are no match, so it stays out.
    Board board = BoardWithRed({{1, 1}, {2, 1}, {3, 1}, {2, 0}, {2, 2}, {3, 3}, {2, 3}});
    SpecialElementType earned = SpecialElementType::None;
    std::vector<Position> group;
    board.FindMatchesAroundPosition({2, 1}, earned, group);
    EXPECT_THAT(group, ElementsAreArray<Position>({{2, 1}, {1, 1}, {3, 1}, {2, 0}, {2, 2}, {2, 3}}));
}

TEST(Tiles, AFirstBoardHasAMoveNoMatchAndAtMostThreeSpecialTiles) {
    const TestGround ground(
        {.Config =
             R"({"levelProperties": [{"id": "ice", "propertyType": "FrozenElements", "spawnChancePerMil": 500}]})"});
    for (int32_t seed = 1; seed <= 50; seed++) {
        TestBattle battle(ground, seed);
        Board board;
        int32_t frozen = 0;
        for (int32_t number = 0; number < Board::TotalElements; number++) {
            const Position cell = Board::PositionOf(number);
            board[cell] = battle.Cell(cell);
            frozen += board[cell].Element.Special == SpecialElementType::Frozen;
        }
        std::vector<Position> matched;
        SpecialElementType earned{};
        for (int32_t number = 0; number < Board::TotalElements; number++) {
            board.FindMatchesAroundPosition(Board::PositionOf(number), earned, matched);
        }
        EXPECT_THAT(matched, IsEmpty());
        EXPECT_TRUE(board.ThereAreValidMatches());
        // At 500 per mil about 17 of the 35 cells would freeze; the count of 3 shows that the
        // limit holds back the rest.
        EXPECT_EQ(frozen, 3);
    }
    EXPECT_EQ(TestBattle(ground, 7).BoardRows(), TestBattle(ground, 7).BoardRows());
    EXPECT_NE(TestBattle(ground, 7).BoardRows(), TestBattle(ground, 8).BoardRows());
}

TEST(Tiles, FourInARowLeaveAColumnBlastAtTheSwitchedCell) {
    TestBattle battle({.Steady = false});
    battle.SetBoard(QuietRows);
    Paint(battle, {{0, 2}, {1, 2}, {3, 2}, {2, 1}});
    // Four red tiles match, and the switched cell keeps one as the blast tile. Columns 0, 1 and 3
    // each drop by one row and take P, R and R at the top; column 2 needs no refill.
    battle.Refills = "PRR";
    battle.Switch({2, 1}, {2, 2});

    EXPECT_THAT(battle.BoardRows(), ElementsAre("P R Y R G B Y",   //
                                                "G B Y P Y P G",   //
                                                "Y P Rv B G B Y",  //
                                                "Y P G B Y P B",   //
                                                "G B Y P B B Y"));
    EXPECT_EQ(battle.Log.Rounds.size(), 1u);
}

TEST(Tiles, ACascadeIsARoundOfItsOwnAndCountsForTheCombo) {
    TestBattle battle({.Steady = false});
    battle.SetBoard(QuietRows);
    Paint(battle, {{0, 0}, {1, 0}, {2, 1}});
    // One string, used up in two portions: three reds fill the gap and match again at once, then
    // G, B and G fill it for good.
    battle.Refills =
        "RRR"
        "GBG";
    battle.Switch({2, 1}, {2, 0});

    ASSERT_EQ(battle.Log.Rounds.size(), 2u);
    EXPECT_EQ(battle.Log.Rounds[1].MatchCombos, 2);
    EXPECT_EQ(battle.HighestCombo, 2);
    EXPECT_THAT(battle.Draws, Contains("int(3)"));  // the cell of a special tile is drawn even when none is earned
    // Each round matches, fires and refills before the next begins. Status effects and passive
    // skills then run once before the enemies' turn and once after it.
    EXPECT_THAT(
        battle.Log.Calls,
        ElementsAre("SwitchElements", "MatchElements", "FireWeapons", "CreateNewElementsAndAdvance", "MatchElements",
                    "FireWeapons", "CreateNewElementsAndAdvance", "UpdateBombElementsTurns", "UpdateBombElementsTurns",
                    "UpdateStatusEffects", "ApplyOverTimePassiveSkills", "PerformEnemiesTurn", "UpdateStatusEffects",
                    "ApplyOverTimePassiveSkills", "ApplyTurnBasedLevelProperties", "OnUserTurnStarts"));
}

TEST(Tiles, AFrozenTileThawsInPlaceWhileTheOthersFall) {
    TestBattle battle({.Steady = false});
    battle.SetBoard(QuietRows);
    Paint(battle, {{0, 1}, {0, 2}, {0, 4}});
    Paint(battle, {{1, 3}}, SpecialElementType::Frozen);
    // Three letters for four matched cells, because the frozen tile stays on the board.
    battle.Refills = "PRG";
    battle.Switch({1, 3}, {0, 3});

    // The frozen tile does not fire. Once (0, 4) is empty it drops one row, and the tile from (0,
    // 0) falls three rows to land on it.
    EXPECT_EQ(battle.Log.Shots.size(), 3u);
    EXPECT_THAT(battle.Log.Marches, ElementsAre("(0, 3)>(0, 4)", "(0, 0)>(0, 3)"));
    EXPECT_EQ(battle.GetElement({0, 4}), ElementData{ElementType::Red});  // four, but no special tile at a frozen one
}

TEST(Tiles, WhatIsNoMoveIsRefusedWithoutADraw) {
    TestBattle battle;
    battle.SetBoard(QuietRows);
    // In turn: neighbours that match nothing, two of one colour, cells that would match but lie
    // apart, a cell off the board, and columns whose difference overflows an int32_t.
    const std::pair<Position, Position> switches[] = {
        {{0, 0}, {1, 0}}, {{4, 4}, {5, 4}}, {{6, 3}, {3, 4}}, {{6, 4}, {7, 4}}, {{INT32_MIN, 0}, {INT32_MAX, 0}}};
    for (const auto& [p1, p2] : switches) {
        EXPECT_EQ(battle.CanPerformAction(SwitchElementsAction(0, 0, p1.X, p1.Y, p2.X, p2.Y)),
                  BattleActionResultCode::NoMatches);
        EXPECT_THROW(battle.Switch(p1, p2), GameLogicException);
    }
    for (const Position tap : {Position{0, 0}, Position{-1, 9}}) {
        EXPECT_EQ(battle.CanPerformAction(TriggerSpecialElementAction(0, 0, tap.X, tap.Y)),
                  BattleActionResultCode::ElementNotSpecial);
    }
    EXPECT_EQ(battle.BoardRows(), QuietRows);
    // A refusal has to leave no trace: a random draw here would shift the later ones and part the
    // battle from its replay.
    EXPECT_THAT(battle.Draws, IsEmpty());
    EXPECT_THAT(battle.Log.Calls, IsEmpty());
}

TEST(Tiles, BlastsSetOffBlastsDepthFirstAndTheTappedTileComesLast) {
    TestBattle battle;
    battle.SetBoard(QuietRows);
    Paint(battle, {{0, 0}}, SpecialElementType::Match4Square);
    Paint(battle, {{1, 1}}, SpecialElementType::Match4Horizontal);
    Paint(battle, {{2, 1}}, SpecialElementType::TargetPracticeColumn);
    Paint(battle, {{3, 1}}, SpecialElementType::Match5);
    Paint(battle, {{6, 0}}, SpecialElementType::Match4Vertical);
    // The tapped blast reaches (1, 1), whose row blast reaches (3, 1). That one takes the red tile
    // at (6, 0), whose column blast takes the two cells below it.
    battle.Act<TriggerSpecialElementAction>(0, 0);

    const BattleLog::Round& round = battle.Log.Rounds.at(0);
    std::vector<std::string> groups;
    for (const Combo& combo : round.Combos)
        groups.push_back(TextForm(combo.ChainIndex) + ListUtils::Print(combo.Positions));
    EXPECT_THAT(groups,
                ElementsAre("1[(1, 1)]", "2[(0, 1),(2, 1),(3, 1)]", "3[(6, 0)]", "4[(6, 1),(6, 2)]", "0[(0, 0)]"));
    EXPECT_EQ(round.BlastCombos, 5);  // the target-practice tile counts without blasting
    // The first shot comes from the deepest blast, the one at (6, 0), and not from the tapped
    // tile.
    EXPECT_EQ(battle.Log.Shots.front().Special, SpecialElementType::Match4Vertical);
}

TEST(Tiles, AMatchSetsOffTheBlastsInIt) {
    TestBattle battle;
    battle.SetBoard(QuietRows);
    Paint(battle, {{0, 0}, {2, 1}});
    Paint(battle, {{1, 0}}, SpecialElementType::Match4Vertical);
    battle.Switch({2, 1}, {2, 0});
    std::vector<Position> fired;
    for (const Combo& combo : battle.Log.Rounds.at(0).Combos) {
        fired.insert(fired.end(), combo.Positions.begin(), combo.Positions.end());
    }
    // Three matched cells and the two below the blast. The matcher wants each cell exactly once,
    // so (1, 0) must not be listed both as matched and as blasting.
    EXPECT_THAT(fired,
                testing::UnorderedElementsAreArray(std::vector<Position>{{0, 0}, {1, 0}, {2, 0}, {1, 1}, {1, 2}}));
}

TEST(Tiles, InAnEventEachBlastOfItsColourStrengthensThatColourForGood) {
    for (const auto& [type, damages] :
         {std::pair{BattleType::EventQuest, std::vector{75, 100}}, std::pair{BattleType::Quest, std::vector{50, 50}}}) {
        TestBattle battle({.Config = R"({"elementalDamageMultiplierPerMil": 500})", .Type = type});
        battle.OpposingEventElementType = ElementType::Red;
        // Both blasts happen in one battle, so a gain can carry over. The plain quest stays at 50,
        // while the event adds 25 with each blast, the first included: 75, then 100.
        for (const int32_t damage : damages) {
            battle.SetBoard(QuietRows);
            Paint(battle, {{0, 0}}, SpecialElementType::Match4Square);
            battle.Act<TriggerSpecialElementAction>(0, 0);
            EXPECT_EQ(battle.Log.Shots.back().Targets.at(0).HealthPoints, damage);
        }
    }
}

TEST(Tiles, ABoardWithoutAMoveIsShuffled) {
    TestBattle battle({.Steady = false});
    battle.SetBoard({"RGBYPRG", "BYPRGBY", "PRGBYPR", "GBYPRGB", "YPRGBYP"});
    Position p1, p2;
    auto hints = DeterministicRandom::WithSeed(1);
    ASSERT_FALSE(battle.FindValidMove(p1, p2, hints));
    battle.SkipTurn();

    // Shuffling 35 cells takes 34 draws, with bounds from 35 down to 2. More may follow, hence no
    // exact count.
    ASSERT_GE(battle.Draws.size(), 34u);
    EXPECT_EQ(battle.Draws[0], "int(35)");
    EXPECT_EQ(battle.Draws[33], "int(2)");
    EXPECT_TRUE(battle.FindValidMove(p1, p2, hints));
}

TEST(Tiles, AHintPrefersAMoveThatHitsAnEnemy) {
    TestBattle battle({.Waves = {{{"dummy", 5000}}}});
    // Swapping (0, 2) with (1, 2) would also match, three reds in column 0, but the enemy stands
    // towards the right end. The blues at (4, 4) to (6, 4) are chosen with each of the 20 seeds.
    battle.SetBoard({"RGBYPRG", "RYPRGBY", "PRGBYPR", "GBYPRGB", "YPRGBBP"});
    for (int32_t seed = 1; seed <= 20; seed++) {
        Position p1, p2;
        auto hints = DeterministicRandom::WithSeed(seed);
        ASSERT_TRUE(battle.FindValidMove(p1, p2, hints));
        EXPECT_EQ(p1, (Position{6, 4}));
        EXPECT_EQ(p2, (Position{6, 3}));
    }
    EXPECT_THAT(battle.Draws, IsEmpty());
}

// With heroes of 1000 health, 300 per mil costs 300 when a bomb explodes, and 100 per mil heals
// 100 for a defused bomb of age 0. maxElementCount gives the code two slots.
constexpr const char* BombLevel = R"({"levelProperties": [{"id": "code", "propertyType": "CodeElements",
    "turnsDuration": 2, "effectOnDefuse": "Heal", "targetTypeOnDefuse": "Element", "maxPowerWhenDefusedPerMil": 100,
    "maxPowerWhenExplodedPerMil": 300, "targetManaIncrementOnExplosionPerMil": -250,
    "maxElementCount": 2, "specialId": "strike"}]})";

TEST(Bombs, ABombAgesFromTheTurnAfterItCameAndThenHurtsButNeverKills) {
    TestBattle battle({.Config = BombLevel, .Heroes = {"red", "green"}});
    battle.Cell({3, 0}) = {{battle.GetElement({3, 0}).Color, SpecialElementType::Bomb, 2}};
    battle.Hero(0).CurrentMana = 50;
    // Less than the 300 that the explosion takes, so the floor of 1 shows.
    battle.Hero(1).CurrentHealth = 80;
    battle.SkipTurn();
    EXPECT_THAT(battle.Log.BombTurns, ElementsAre(2));
    for (int turn = 0; turn < 2; turn++) battle.SkipTurn();

    EXPECT_THAT(battle.Log.BombTurns, ElementsAre(2, 1, 0));
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(700, 1));
    EXPECT_EQ(battle.Hero(0).CurrentMana, 26);  // the drain is rounded towards zero, and once more
    EXPECT_THAT(battle.Log.Shots, IsEmpty());
}

TEST(Bombs, AResumedBattleShowsTheTurnsThatAreLeft) {
    struct Screen : DummyBattleTransitionHandler {
        void InitializeGrid(const std::vector<ElementData>& elements, const std::vector<Position>&) override {
            // The first element is the one of cell (0, 0), where the bomb lies: 5 turns less the
            // age of 2 leaves 3.
            Turns = elements.front().TurnsToExplosion;
        }
        int32_t Turns = 0;
    } screen;
    // screen is declared first and so outlives the battle, which is handed a pointer to it.
    TestBattle battle({.Config = BombLevel, .Heroes = {"red", "green"}});
    battle.Cell({0, 0}) = {.Element = {ElementType::Red, SpecialElementType::Bomb, 5}, .TurnsAge = 2};
    battle.SetBattleTransitionHandler(&screen);
    battle.SendInitializeBattleEvents();
    EXPECT_EQ(screen.Turns, 3);
}

TEST(Bombs, DefusedBombsHealTheirColourByAgeAndSpellTheCodeOfTheEventSpecial) {
    TestBattle battle({.Config = BombLevel, .Heroes = {"red", "green"}, .Waves = {{{"dummy", 5000}}}});
    battle.SetBoard(QuietRows);
    battle.Hero(0).CurrentHealth = battle.Hero(1).CurrentHealth = 100;
    for (const Position cell : {Position{0, 0}, {1, 0}, {2, 1}}) {
        // The column doubles as the age, so ages 0, 1 and 2 heal 100, 200 and 300. Both heroes
        // start at 100, which leaves room for all 600.
        battle.Cell(cell) = {.Element = {ElementType::Red, SpecialElementType::Bomb, 5}, .TurnsAge = cell.X};
    }
    EXPECT_EQ(battle.CanPerformAction(UseEventSpecialAction()), BattleActionResultCode::NoSpecialPower);
    battle.Switch({2, 1}, {2, 0});

    EXPECT_THAT(battle.Log.Steps(), ElementsAre("hero0 Heal 100", "hero0 Heal 200", "hero0 Heal 300"));
    int32_t count = 0;
    EXPECT_EQ(battle.GetActiveCodeElement(count), ElementType::Red);
    EXPECT_EQ(count, 2);  // the third found no slot
    ASSERT_TRUE(battle.CanCastEventSpecial());

    // The event special is paid for with the code, not with the hero's mana.
    const int32_t mana = battle.Hero(0).CurrentMana;
    battle.Act<UseEventSpecialAction>();
    EXPECT_LT(battle.Enemy(0).CurrentHealth, 1000);
    EXPECT_EQ(battle.Hero(0).CurrentMana, mana);
    EXPECT_FALSE(battle.CanCastEventSpecial());
}

TEST(EventTiles, ChargeTheEventSpecialUpToItsLimit) {
    TestBattle battle({.Config = R"({"levelProperties": [{"id": "fair", "propertyType": "EventSpecial",
                                     "specialId": "strike", "maxMana": 50, "manaRecoveryPerMatch": 20}]})"});
    // Two event tiles at 20 each give 40; the next two would make 80 and are held at the limit of
    // 50. Below 50 the special is refused.
    for (const int32_t expected : {40, 50}) {
        EXPECT_EQ(battle.CanPerformAction(UseEventSpecialAction()), BattleActionResultCode::NotEnoughMana);
        battle.SetBoard(QuietRows);
        Paint(battle, {{0, 0}, {1, 0}}, SpecialElementType::EventSpecial);
        Paint(battle, {{2, 1}});
        battle.Switch({2, 1}, {2, 0});
        EXPECT_EQ(battle.CurrentEventSpecialMana(), expected);
    }
    battle.Act<UseEventSpecialAction>();
    EXPECT_EQ(battle.CurrentEventSpecialMana(), 0);
}

}  // namespace
}  // namespace morvik
