/*
 * Tests the server's hex map controller through a fixture that is itself the controller's context.
 * What the controller keeps lives in Stored; what it sends to ann, or to everybody, is applied to
 * Client as her own game would do it. Open or OpenCauseway must come first in a test, since they
 * make the rules, the stored state, the controller and the client. After a test, TearDown builds a
 * client state straight from Stored and compares it with the one that grew from the pushes, so a
 * push that is missing or wrong fails the test that provoked it.
 */
#include "server/hexmap/hex_map_controller.h"

#include <gtest/gtest.h>

#include "rules/battle/modes/hex_map_battle.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_operations.h"
#include "tests/rules/server_clock.h"
#include "tests/server/squad.h"

namespace morvik {
namespace {

// Ann's client follows the pushes; at the end it must have the server's map.
class HexMapTest : public testing::Test, IHexMapControllerContext {
protected:
    static constexpr int64_t Start = 800'001'000;
    // In seconds. A quarter of it is 100,000, the moment at which the causeway test expects both
    // the refill of energy and the return of the horde.
    static constexpr int64_t Duration = 400'000;

    ServerClock Time{Start};
    std::shared_ptr<const LogicConfiguration> Config;
    std::shared_ptr<HexMapPersistedState> Stored;
    std::optional<HexMapController> Map;
    std::shared_ptr<HexMapClientState> Client;
    std::string Ranking;

    const HexMapConfiguration& Rules() const { return *Config->Events->HexMap; }

    // The players are added after the first Restart has made the client, so ann's client learns of
    // both of them, herself included, through pushes and not from its first snapshot.
    void Open(std::shared_ptr<const LogicConfiguration> config) {
        Config = std::move(config);
        DeterministicRandom random = DeterministicRandom::WithSeed(3);
        Stored = std::make_shared<HexMapPersistedState>(Rules(), *Config->Battle, Start, Duration, 1, random, 5, 0,
                                                        "monster_island");
        Restart();
        for (const char* id : {"ann", "bob"}) {
            AllianceMember member;
            member.Id = member.Name = id;
            Map->AddPlayer({member, Rules().StartCellIds.front(), Rules().MaxEnergy});
        }
        Map->Tick();
    }

    // Writes the stored state to JSON, reads it back and builds a new controller on it, so
    // whatever the JSON does not carry is lost, as in a real restart. The client is replaced by
    // the snapshot that PlayerConnected returns. Pointers taken earlier into Stored or Client do
    // not follow what happens afterwards.
    void Restart() {
        RegisterMessages();
        Stored = std::dynamic_pointer_cast<HexMapPersistedState>(
            JsonHandler::Read<std::shared_ptr<HexMapState>>(JsonHandler::Write(*Stored)));
        // The context is a private base, so the conversion has to be made here, inside the class;
        // emplace could not make it.
        Map.emplace(static_cast<IHexMapControllerContext&>(*this), Stored, Config);
        Client = Transmit(Map->PlayerConnected("ann"))->HexMapState;
    }

    // A causeway in the sea, from cell 10 to cell 14: the start, land, land, a horde with a key, a chest.
    void OpenCauseway(int32_t refills = 4) {
        // Five cells to a row make 25 cells, and the third row has the indices 10 to 14. The
        // counts of titans, hordes and chests are zero so that the map holds just what is added by
        // hand below.
        const std::string changes = R"({"events": {"hexMap": {"maxEnergyRefills": [)" + std::to_string(refills) + R"(],
            "hexMapWidth": [5], "startCellIds": [[10]], "blessingIds": [[]],
            "cellTypes": [[0,0,0,0,0, 0,0,0,0,0, 100,1,1,1,1, 0,0,0,0,0, 0,0,0,0,0]],
            "titanEnemiesCount": [0], "hordeEnemiesCount": [0], "treasureChestsCount": [0], "relicChestsCount": [0],
            "maxEnergy": [60], "moveToRevealedCellEnergyCost": [1], "moveToUnrevealedCellEnergyCost": [4],
            "attackBaseEnergyCost": [8], "attackIncrementEnergyCost": [4], "hordeMaxRespawns": [3],
            "hordeTotalBattleEnemyCount": [10], "hordeBattleSecondsLimit": [300], "scorePointsPerCellRevealed": [20],
            "scorePointsPerHordeEnemyDefeated": [30], "scorePointsPerOpenedChest": [200],
            "scorePointsTimeBonusMaxIncrementPerMil": [500], "scorePointsEnemySecondsForTenPercentScore": [30]}}})";
        Open(ConfigurationWith(changes.c_str()));
        // Added straight to the stored state when the client already has its snapshot, so the
        // contents can reach her only by the push of a move that reveals them. That is why this
        // comes before the move.
        Stored->CellContents.Add(13, {13, {}, LevelId("horde", 0), true, false, false, {}});
        Stored->CellContents.Add(14, {14, {}, {}, false, true, false, {}});
        // The step to 11, already revealed, costs 1 and the step to 12 costs 4, which leaves 55 of
        // 60 energy. Cells 12 and 13 become visible, and at 20 points each they make the 40 points
        // that later checks start from.
        ASSERT_EQ(Map->MovePlayer("ann", {10, 11, 12}), "");
    }

    // Starts a battle with a single hero and returns the controller's error key, which is empty
    // when the battle was accepted. Without a given health the hero counts as unhurt.
    std::string Begin(const std::string& player, HexMapHeroHealth health = {}, HexMapState::Amounts items = {}) {
        return Map->StartBattle(player, {{{"hero", "default", {}}, health}}, items, {});
    }

    void End(const std::string& player, int32_t kills, bool won = false, int64_t millis = 0) {
        HexMapBattleResult result;
        result.HordeEnemiesKilled = kills;
        result.IsVictory = won;
        Map->HandleFinishBattle(player, result, millis);
    }

    // Returns what Tick returns, which is true once the map is finished.
    bool TickAt(int64_t time) {
        Time.Set(time);
        return Map->Tick();
    }

    void TearDown() override {
        ASSERT_TRUE(Client);
        HexMapClientState truth(*Stored);
        truth.GetPlayer("bob")->EnergyLeft = Client->GetPlayer("bob")->EnergyLeft;  // others' refills are not told
        EXPECT_TRUE(JsonHandler::Write(*Client) == JsonHandler::Write(truth));
    }

private:
    void SendMessage(const std::string& playerId, const HexMapServerToClientMessage& message) override {
        // Ann is the one player with a client here, so messages meant for somebody else are
        // dropped. Bob's refills are among them, hence the correction in TearDown.
        if (playerId == "ann") SendMessageToAll(message);
    }
    void SendMessageToAll(const HexMapServerToClientMessage& message) override {
        // During the first Restart there is no client yet. Nothing is lost, because the snapshot
        // taken at its end includes whatever happened before.
        if (Client) Transmit(message)->ApplyTo(*Client, "ann");
    }
    void SendAllianceEvent(const std::string& type, const std::string& text) override { Ranking = type + text; }
    void RequestImmediateSave() override {}
    void LogDebug(const std::string&) override {}
    void LogWarning(const std::string& message) override { ADD_FAILURE() << message; }
};

// Only by what her client shows her, and with real battles.
TEST_F(HexMapTest, TheShippedIslandIsExploredFoughtOverAndLooted) {
    // Energy must not be what stops the exploration, so there is far more of it than the shipped
    // rules need to be tested with.
    Open(ConfigurationWith(R"({"events": {"hexMap": {"maxEnergy": [100000]}}})"));
    Restart();
    Squad ann("ann");
    // The path is found and judged with the client's state alone; if the client allows it, the
    // server has to accept it. False means that the cell cannot be reached yet. It uses EXPECT
    // because an ASSERT cannot leave a function that returns a value.
    const auto walkTo = [&](int32_t cell) {
        const auto path = Client->FindPath(Client->GetPlayer("ann")->CurrentCellIndex, cell, Rules());
        if (!path || !Client->CanMove(Rules(), "ann", *path)) return false;
        EXPECT_EQ(Map->MovePlayer("ann", *path), "");
        return true;
    };
    // The cell belongs to the client's state, so the loop sees the enemy die through the pushes
    // that follow each battle. Twenty battles are the limit, so an enemy that cannot be beaten
    // fails the test instead of hanging it.
    const auto beat = [&](const HexCellState& cell) {
        walkTo(cell.Index);
        for (int32_t battle = 0; battle < 20 && cell.HasAliveEnemy(); battle++) {
            StartHexMapBattleOperation start(cell);
            start.TeamMembers = Client->GetPlayer("ann")->GetTeamMemberDefinitions(ann.Recruit(true));
            start.BlessingsToAmounts = Client->BlessingsToAmounts;
            ASSERT_EQ(Map->StartBattle("ann", start.TeamMembers, {}, start.BlessingsToAmounts), "");
            Map->HandleFinishBattle("ann", ann.Fight<HexMapBattleResult>(start), 60'000);
        }
        ASSERT_TRUE(cell.EnemyDefeated());
    };
    // Sweeps over the whole map until a sweep changes nothing, since a cell revealed late may open
    // the way to one with a lower index. HasFailure is needed because an ASSERT inside beat leaves
    // only the lambda; without it a living enemy would keep the loop going for ever.
    for (bool moved = true; moved && !HasFailure();) {
        moved = false;
        for (int32_t index = 0; index < Rules().TotalCellCount(); index++) {
            if (!Client->IsCellRevealed(index)) moved |= walkTo(index);
            const auto cell = Client->GetRevealedCellWithContents(index);
            if (cell && cell->HasAliveEnemy()) {
                beat(*cell);
                moved = true;
            } else if (cell && cell->HasValidChest() && Client->ChestKeys > 0) {
                // A chest seen while no key is in hand is passed over, and a later sweep comes
                // back to it.
                walkTo(index);
                EXPECT_EQ(Map->CollectChest("ann"), "");
                moved = true;
            }
        }
    }
    EXPECT_EQ(Client->GetRevealedCellsCount(Rules()), Rules().GetTotalExplorableCellsCount());
    EXPECT_EQ(Client->TreasureChestsCollected, Rules().TreasureChestsCount);
    EXPECT_EQ(Client->GetRelicChestsCollected(), Rules().RelicChestsCount);
    EXPECT_EQ(Client->ChestKeys, 0);
    EXPECT_TRUE(TickAt(Start + Duration));

    HexMapRewardsPendingOperation rewards("1");
    rewards.EventId = Stored->EventId.value();
    rewards.AllianceRank = 1;
    rewards.RandomSeed = 9;
    rewards.TreasureChestsCollected = Stored->TreasureChestsCollected;
    // The same operation is applied once for each of three difficulties, and gold is measured anew
    // before each. The expected amounts are lower bounds, because the chests add random rewards.
    for (rewards.Difficulty = 0; rewards.Difficulty < 3; rewards.Difficulty++) {
        const int32_t gems = ann.State->Gold;
        rewards.Apply(*ann.State);
        EXPECT_GE(ann.State->Gold, gems + 50 + 2 * 5);
        EXPECT_GE(rewards.ChestRewards.size(), 5u * 4);
    }
}

TEST_F(HexMapTest, AHordeGuardsItsKeyAndComesBack) {
    OpenCauseway();
    EXPECT_EQ(Client->GetPlayerPoints("ann"), 40) << "a cell, and the horde beside it";
    // A living horde blocks the way: ann may step onto its cell but not through it. She still
    // stands on 12, where there is nobody to fight.
    EXPECT_EQ(Map->MovePlayer("ann", {12, 13, 14}), "hexmap.invalid_path");
    EXPECT_EQ(Begin("ann"), "hexmap.target.unknown");
    ASSERT_EQ(Map->MovePlayer("ann", {12, 13}), "");
    ASSERT_EQ(Map->MovePlayer("bob", {10, 11, 12, 13}), "");

    ASSERT_EQ(Begin("ann"), "");
    EXPECT_EQ(Begin("ann"), "hexmap.attacker_in_battle");
    End("ann", 6);
    ASSERT_EQ(Begin("ann"), "");
    ASSERT_EQ(Begin("bob"), "");
    // The walk cost 5 and the step to 13 another 1. The first attack costs the base of 8, the
    // second 4 more, so 34 is left.
    EXPECT_EQ(Client->GetPlayer("ann")->EnergyLeft, 60 - 5 - 1 - 8 - 12);

    // Four kills in the expected two minutes earn a tenth of the largest bonus. Bob comes too late.
    End("ann", 4, true, 120'000);
    // Six kills at 30 points give 180, four more give 120. Four enemies at 30 seconds each are
    // expected to take 120 seconds, which earns a tenth of the 500 per mil, so 5 percent of 120,
    // or 6.
    EXPECT_EQ(Client->GetPlayerPoints("ann"), 40 + 180 + 120 + 6);
    EXPECT_TRUE(Client->PendingAttackFinishedNotification->KeyCollected);
    Time.Pass(50);
    End("bob", 4, true);
    EXPECT_EQ(Client->GetActivePlayerCount(), 1);
    EXPECT_EQ(Client->ChestKeys, 1);
    EXPECT_EQ(Begin("bob"), "hexmap.target.dead");

    EXPECT_EQ(Map->CollectChest("ann"), "hexmap.chest.unknown");
    ASSERT_EQ(Map->MovePlayer("ann", {13, 14}), "");
    EXPECT_EQ(Map->CollectChest("ann"), "");
    EXPECT_EQ(Map->CollectChest("ann"), "hexmap.chest.already_claimed");

    Restart();
    TickAt(Start + Duration / 4 - 1);
    EXPECT_TRUE(Client->GetRevealedCellWithContents(13)->EnemyDefeated());
    TickAt(Start + Duration / 4);
    EXPECT_EQ(Client->GetPlayer("ann")->EnergyLeft, 60);
    ASSERT_EQ(Begin("bob"), "");
    // The horde that has come back costs the base price of 8 again, although ann had already
    // driven the price up to 12.
    EXPECT_EQ(Stored->GetPlayer("bob")->EnergyLeft, 60 - 8);
    End("bob", 10);
    EXPECT_EQ(Client->ChestKeys, 0) << "it had only one";

    EXPECT_TRUE(TickAt(Start + Duration));
    // Ann's 346 points from the fights and first cells grow by 20 for cell 14 and 200 for the
    // chest. Bob's four late kills gave nothing; his 300 are the ten kills of the second horde.
    EXPECT_EQ(Ranking, "top_hexmap_players\n[1] [%%][#!]ann[#][%%] 566\n[2] [%%][#!]bob[#][%%] 300");
    EXPECT_EQ(Map->MovePlayer("ann", {14, 13}), "hexmap.already_finished");
}

TEST_F(HexMapTest, WoundsAndUsedItemsGoOnUntilTheCampsite) {
    OpenCauseway();
    Map->MovePlayer("ann", {12, 13});
    HexMapHeroHealth wounded;
    wounded.CurrentHealth = 50;
    wounded.BattleMaxHealth = 900;
    EXPECT_EQ(Begin("ann", wounded), "hexmap.invalid_team") << "health that the server has never seen";
    ASSERT_EQ(Begin("ann", {}, {{"battle_bandage", 5}}), "");
    HexMapBattleResult result;
    result.OwnedHeroIdToHeroHealth.Add("hero", wounded);
    result.ItemIdToAmountLeft.Add("battle_bandage", 2);
    Map->HandleFinishBattle("ann", result, 0);

    // The server remembers the wounds, so a team that claims full health is refused. So are five
    // bandages after three of them were used, and a blessing that the alliance does not have.
    EXPECT_EQ(Begin("ann"), "hexmap.invalid_team");
    EXPECT_EQ(Begin("ann", wounded, {{"battle_bandage", 5}}), "hexmap.invalid_team");
    EXPECT_EQ(Map->StartBattle("ann", {{{"hero", "default", {}}, wounded}}, {}, {{"attack_boost", 1}}),
              "hexmap.invalid_team");
    Map->MovePlayer("ann", {13, 12, 11, 10});
    Map->MovePlayer("ann", {10, 11, 12, 13});
    // The walk back to the start cell makes five bandages available again.
    ASSERT_EQ(Begin("ann", wounded, {{"battle_bandage", 5}}), "");
    // Sets the health to zero both in the result and in the next request, so the refusal is not
    // about a mismatch: a hero without health may not fight.
    wounded.CurrentHealth = result.OwnedHeroIdToHeroHealth.Item("hero").CurrentHealth = 0;
    Map->HandleFinishBattle("ann", result, 0);
    EXPECT_EQ(Begin("ann", wounded), "hexmap.invalid_team");
}

TEST_F(HexMapTest, BadPathsAreRefused) {
    OpenCauseway();
    // Ann stands on 12. In order: no cells, no step, a start elsewhere, a skipped cell, a step in
    // place, a step into the sea, and indices below and above the valid 0 to 24.
    const std::vector<int32_t> paths[] = {{}, {12}, {11, 10}, {12, 10}, {12, 12}, {12, 7}, {12, -1}, {12, 25}};
    for (const auto& path : paths) EXPECT_EQ(Map->MovePlayer("ann", path), "hexmap.invalid_path") << path.size();
    EXPECT_EQ(Map->MovePlayer("eve", {10, 11}), "hexmap.player.unknown");
    std::vector<int32_t> pacing;
    // Fifty-seven cells are 56 steps at 1 energy each, and ann has 55. After one cell is removed
    // the path costs exactly what she has, which also proves that the refused path took nothing.
    for (int32_t step = 0; step <= 56; step++) pacing.push_back(12 - step % 2);
    EXPECT_EQ(Map->MovePlayer("ann", pacing), "hexmap.no_energy_left");
    pacing.pop_back();
    EXPECT_EQ(Map->MovePlayer("ann", pacing), "");
}

TEST_F(HexMapTest, TheEndWaitsForABattleUntilItTimesOut) {
    OpenCauseway(0);
    Map->MovePlayer("ann", {12, 13});
    TickAt(Start + Duration - 1);
    Begin("ann");
    // The battle began one second before the end, so 330 seconds have passed here and 331 at the
    // next tick. That tick closes the battle but does not yet finish the map; the one after it
    // does.
    EXPECT_FALSE(TickAt(Start + Duration + 329));
    EXPECT_FALSE(Client->PendingAttackFinishedNotification);
    EXPECT_FALSE(TickAt(Start + Duration + 330));
    EXPECT_TRUE(Client->PendingAttackFinishedNotification);
    // A result that comes after the timeout earns nothing, so the points stay at 40.
    End("ann", 10);
    EXPECT_TRUE(Map->Tick());
    EXPECT_EQ(Client->GetTotalPoints(), 40);
    EXPECT_EQ(Client->GetPlayer("ann")->EnergyLeft, 60 - 5 - 1 - 8) << "without refills there is none";
}

TEST_F(HexMapTest, PushesAboutTheUnknownDoNoHarm) {
    OpenCauseway();
    // A copy, so that these pushes do not reach Client and spoil the comparison in TearDown.
    HexMapClientState copy(*Stored);
    HexMapPlayerEnergyAddedNotification energy;
    energy.PlayerId = "eve";
    EXPECT_FALSE(energy.ApplyTo(copy, "ann"));
    HexMapPlayerMovedNotification move;
    move.PointsWon = 5;
    EXPECT_FALSE(move.ApplyTo(copy, "ann"));
    HexMapChestCollectedNotification chest;
    chest.CellIndex = 99;
    chest.PointsWon = 7;
    EXPECT_FALSE(chest.ApplyTo(copy, "ann"));
    // The chest's points count although cell 99 is not on the map; the 5 points of the move by an
    // unknown player do not.
    EXPECT_EQ(copy.GetTotalPoints(), 40 + 7);
    HexMapPlayerAddedNotification again;
    again.Player.Id = "bob";
    again.ApplyTo(copy, "ann");
    // Adding a player twice replaces the entry, so bob now has the default energy of the second
    // message.
    EXPECT_EQ(copy.GetPlayer("bob")->EnergyLeft, 0);
}

}  // namespace
}  // namespace morvik
