/*
 * Drives an AllianceWarController through wars on a hand-set clock and checks points, refusals,
 * expiries, revivals and results. The fixture is also the controller's context: pushed messages go
 * through Transmit to one client for each alliance, while results, rankings and misses are kept
 * for the tests to read. Fixture and controller share Stored, so the effect of a call can be read
 * there at once. Players have to join before the tick at Start. TearDown compares both clients
 * with what the server would tell somebody connecting now, so a change that was not pushed fails
 * the test that made it.
 */
#include "server/alliance/war_controller.h"

#include <gtest/gtest.h>

#include <map>

#include "rules/battle/modes/war_battle.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/social/alliance/alliance_operations.h"
#include "tests/rules/server_clock.h"
#include "tests/server/squad.h"

namespace morvik {
namespace {

// Alliance 12 against alliance 34. A client of each follows the pushes; at the end both must have the server's war.
class WarTest : public testing::Test, IAllianceWarControllerContext {
protected:
    static constexpr int64_t Start = 800'001'000;
    static constexpr int64_t Day = 86400;

    // A thousand seconds before the start, so that SetUp and the joins fall into the preparation.
    ServerClock Time{Start - 1000};
    std::shared_ptr<AllianceWarPersistedState> Stored = std::make_shared<AllianceWarPersistedState>();
    std::optional<AllianceWarController> War;
    std::map<int32_t, std::shared_ptr<AllianceWarClientState>> Clients;
    // Keyed by player: a second result for the same player would replace the first, so the size
    // counts players and not sends.
    std::map<std::string, std::shared_ptr<AllianceWarResultPendingOperation>> Results;
    std::map<int32_t, std::string> Rankings;
    std::vector<std::string> Missed;
    std::string WarId;

    void SetUp() override {
        Stored->Alliance1Id = 12;
        Stored->Alliance2Id = 34;
        Stored->StartTime = Start;
        Stored->Duration = Day;
        Stored->WarRuleConfigId = "arrows";
        Host();
        // The one full state that a client gets. From here on it lives on pushes, even over a
        // Restart, which makes no new clients.
        for (const int32_t side : {12, 34}) Clients[side] = Transmit(*War->PlayerConnected(side, "nobody"))->WarState;
    }

    // Puts a new controller on whatever Stored points to, for a fresh war as well as after a
    // restart. The rules are built once and shared by the tests of the process.
    void Host() {
        static const auto rules = ConfigurationWith(R"({"alliance": {
            "warSecondBatchEnergy": [3], "warSecondBatchEnergyTimePerMil": [500], "warTeamBaseRevivalDuration": [600],
            "warPointsMultiplierPerVictoryPerMil": [500], "warMinPointsPerBattleVictory": [5]}})");
        // The context is a private base, so the conversion has to be made here, inside the class;
        // emplace could not make it from a WarTest.
        War.emplace(static_cast<IAllianceWarControllerContext&>(*this), AllianceSummary{12, "Owls", "", ""},
                    AllianceSummary{34, "Foxes", "", ""}, Stored, rules);
    }

    void Restart() {
        // Written and read as the base type, so the text itself has to say which class it holds.
        // If that were lost, the cast would leave Stored null.
        Stored = std::dynamic_pointer_cast<AllianceWarPersistedState>(
            JsonHandler::Read<std::shared_ptr<AllianceWarState>>(JsonHandler::Write(*Stored)));
        Host();
    }

    // With three attacks and heroes of 200 health each.
    void Join(int32_t side, const std::string& id, int32_t heroes = 5) {
        AllianceWarPlayer player({}, AllianceWarTeamData::Empty(), 3, 0);
        player.Id = player.Name = id;
        for (int32_t i = 0; i < heroes; i++) {
            // Slots from this count upwards stay empty, and a team of four is not a full one. More
            // heroes than slots would make at() throw.
            AllianceWarTeamMember& slot = player.TeamData.TeamMembers.at(static_cast<size_t>(i));
            slot.OwnedIds.OwnedHeroId = std::to_string(i);
            slot.CurrentHealth = slot.InitialHealth = 200;
        }
        War->AddAllianceWarPlayer(side, player);
    }

    // A full team has 5 x 200 = 1000 health, so alliance 12 fights against 3000 and alliance 34
    // against 2000, unless a test adds others. The same 400 damage is worth 133 points to the
    // first and 200 to the second.
    void BeginTwoAgainstThree() {
        for (const char* id : {"ann", "bob"}) Join(12, id);
        for (const char* id : {"xia", "yve", "zed"}) Join(34, id);
        TickAt(Start);
    }

    // Gives true once the war is over and its results are out. Time jumps straight to the given
    // second, and what fell due in between is left to this one tick.
    bool TickAt(int64_t time) {
        Time.Set(time);
        return War->Tick();
    }

    // The answer is empty when the battle has begun, else the reason for the refusal. Without a
    // named hero it makes up a new one, fresh1, fresh2 and so on, because a hero who has already
    // attacked is refused.
    std::string Begin(const std::string& attacker, const std::string& defender, std::string hero = "") {
        if (hero.empty()) hero = "fresh" + std::to_string(++_heroes);
        return War->StartAllianceWarBattle(attacker, defender, {{hero, "default", {}}, {}});
    }

    // The damage is listed by slot, and a shorter or empty list is accepted. Nothing is returned,
    // so a finish that fits no running battle shows just by changing nothing.
    void End(const std::string& attacker, const std::string& defender, std::vector<int32_t> damage) {
        AllianceWarBattleResult result;
        result.DamageToEnemies = std::move(damage);
        War->HandleFinishAllianceWarBattle(attacker, defender, result);
    }

    // A failed ASSERT leaves this helper and not the test, which would go on with the defender
    // alive.
    void Kill(const std::string& attacker, const std::string& defender) {
        ASSERT_EQ(Begin(attacker, defender), "");
        End(attacker, defender, {200, 200, 200, 200, 200});
    }

    // The heroes that others have used are the one thing that no push tells.
    static JsonNode Shown(AllianceWarClientState war) {
        for (const auto* side : {&war.Allies(), &war.Enemies()}) {
            for (const auto& player : side->Values()) player->UsedOwnedHeroIds.Clear();
        }
        for (WarBattleEntry& battle : war.BattleHistory) {
            // Who leaves during a war is renamed with this prefix of five characters. Taking it
            // off, anon_cat to cat, lets a history with the old name equal one with the new.
            if (battle.DefenderId.starts_with("anon_")) battle.DefenderId.erase(0, 5);
        }
        return JsonHandler::Write(war);
    }

    void TearDown() override {
        // Whatever a test writes straight into Stored is pushed to nobody, so it has to be written
        // into both clients too or this comparison may fail.
        for (const auto& [side, client] : Clients) {
            EXPECT_TRUE(Shown(*client) == Shown(*War->PlayerConnected(side, "nobody")->WarState)) << side;
        }
    }

private:
    void SendMessage(const std::string& playerId, const AllianceWarServerToClientMessage& message) override {
        // Without a positive alliance id there is no client to take the message, and it is
        // dropped.
        if (const int32_t side = Stored->GetAllianceId(playerId); side > 0) Transmit(message)->ApplyTo(*Clients[side]);
    }
    void SendMessageToAll(const AllianceWarServerToClientMessage& message) override {
        for (const auto& [side, client] : Clients) Transmit(message)->ApplyTo(*client);
    }
    void SendAllianceEvent(int32_t allianceId, const std::string& type, const std::string& text) override {
        // A later event for the same alliance replaces the earlier one.
        Rankings[allianceId] = type + text;
    }
    void IncrementWarMissesAndOptOutIfNeeded(const AllianceWarPersistedState::PlayerList& first,
                                             const AllianceWarPersistedState::PlayerList& second) override {
        for (const auto* side : {&first, &second}) {
            for (const auto& player : *side) Missed.push_back(player->Id);
        }
    }
    void SendWarResultAndUpdateWarStreak(const std::string& warId, const std::string& playerId,
                                         const AllianceResult& ally, const AllianceResult& enemy, bool,
                                         int32_t unusedAttacks) override {
        WarId = warId;
        // Goes through JSON as the base type, so the tests see what survives being stored. A lost
        // type would leave null here.
        Results[playerId] = std::dynamic_pointer_cast<AllianceWarResultPendingOperation>(
            JsonHandler::Read<std::shared_ptr<PendingOperation>>(
                JsonHandler::Write(AllianceWarResultPendingOperation("1", ally, enemy, unusedAttacks, 7))));
    }
    void RequestImmediateSave() override {}
    void LogDebug(const std::string&) override {}
    void LogWarning(const std::string&) override {}

    int32_t _heroes = 0;
};

TEST_F(WarTest, AWholeWarFromPreparationToResults) {
    // Four heroes are too few: late is reported as a miss at the start and does not count in the
    // fight, so the health to beat is 3000 and not 3800.
    Join(34, "late", 4);
    BeginTwoAgainstThree();
    EXPECT_EQ(Missed, std::vector<std::string>{"late"});
    EXPECT_THROW(Join(12, "later"), GameLogicException);

    // Against 3000 health: 1 is a whole point, 999 are 333, and the kill is worth half a team, 167.
    ASSERT_EQ(Begin("ann", "xia"), "");
    End("ann", "xia", {1, 0, 0, 0, 0});
    EXPECT_EQ(Stored->Alliance1Points, 1);
    ASSERT_EQ(Begin("bob", "xia"), "");
    // With the 1 from ann this is the whole 1000 of xia, so bob gets the kill. 999 x 1000 / 3000 =
    // 333, and half of a team's 333.3 is rounded to 167.
    End("bob", "xia", {199, 200, 200, 200, 200});
    EXPECT_EQ(Stored->Alliance1Points, 1 + 333 + 167);

    // Against 2000 health, over a restart of the server.
    ASSERT_EQ(Begin("zed", "ann"), "");
    // The battle is still open, so it has to be part of Stored. Kept in the controller alone it
    // would be lost, and the finish below would count for nothing.
    Restart();
    // 400 x 1000 / 2000 = 200, without a bonus, as three slots are still alive.
    End("zed", "ann", {200, 200, 0, 0, 0});
    EXPECT_EQ(Clients[34]->AllyPoints(), 200);
    EXPECT_EQ(Clients[34]->GetLeaderboard().front().Player->Id, "bob");

    TickAt(Start + Day / 2 - 1);
    // One of three attacks is spent. The second batch of 3 comes at 500 per mil of the day, second
    // 43200, so 2 become 5 there and not a second sooner.
    EXPECT_EQ(Stored->GetWarEnergy("ann"), 2);
    TickAt(Start + Day / 2);
    EXPECT_FALSE(TickAt(Start + Day - 1));
    EXPECT_EQ(Stored->GetWarEnergy("ann"), 5);

    EXPECT_TRUE(TickAt(Start + Day));
    EXPECT_EQ(WarId, "war_12_34_800001000");
    EXPECT_EQ(Clients[12]->WarResult(), WarResultType::Win);
    EXPECT_EQ(Rankings[12], "top_war_attackers\n[1] [%%][#!]bob[#][%%] 500\n[2] [%%][#!]ann[#][%%] 1");
    ASSERT_EQ(Results.size(), 5u);
    EXPECT_EQ(Results["ann"]->RewardTier, 4);
    const AllianceWarResultPendingOperation& loser = *Results["yve"];
    EXPECT_EQ(loser.RewardTier, 1);
    EXPECT_EQ(loser.AllyAlliance.Name, "Foxes");
    EXPECT_EQ(loser.EnemyAlliancePoints, 501);
    EXPECT_EQ(loser.TopAllyData.value().Id, "zed");
    EXPECT_EQ(loser.TopEnemyAlliancePointsStolen, 500);
    // Three from the start and three from the second batch, none of them used.
    EXPECT_EQ(loser.UnusedAttacks, 6);
    EXPECT_EQ(Begin("ann", "yve"), "war.already_finished");
}

TEST_F(WarTest, RealBattlesWearADefenceDownUnderEveryRule) {
    Squad attacker("ann");
    Squad defender("xia");
    Join(12, "ann");
    Join(34, "xia", 0);
    // The real team has to be in place by the tick at Start; without a full one this side would
    // lose at once.
    War->UpdateDefenseTeam("xia", AllianceWarTeamData::ExtractFromProgress(*defender.State, defender.Recruit(true)));
    TickAt(Start);
    // A reference into the present Stored, read again after each battle. A Restart in this test
    // would leave it on the old state.
    const AllianceWarTeamData& defence = Stored->GetPlayer("xia")->TeamData;

    for (const std::string& rule : SampleConfiguration()->Alliance->WarRules.Keys()) {
        // Set by hand on all three sides, as no push tells of it.
        Stored->WarRuleConfigId = Clients[12]->WarRuleConfigId = Clients[34]->WarRuleConfigId = rule;
        const int32_t health = defence.CurrentHealth();
        const int32_t points = Stored->Alliance1Points;
        attacker.State->Battling->WarOpponent =
            std::make_shared<WarOpponent>(War->ReserveOpponent("ann", "xia").value());
        StartWarBattleOperation start;
        // Recruited anew for each rule, since used heroes are refused. The clock stands still at
        // Start, so the three attacks from Join have to be enough for all the rules.
        start.TeamMembers = attacker.Recruit(true);
        ASSERT_EQ(War->StartAllianceWarBattle("ann", "xia", start.TeamMembers), "");
        const auto result = attacker.Fight<AllianceWarBattleResult>(start);
        War->HandleFinishAllianceWarBattle("ann", "xia", result);

        EXPECT_EQ(defence.CurrentHealth(), health - result.TotalDamageDone()) << rule;
        EXPECT_EQ(defence.IsDead(), result.IsVictory) << rule;
        EXPECT_EQ(Stored->Alliance1Points > points, result.TotalDamageDone() > 0) << rule;
        // The defender is alone, so its death is that of the whole side, and this tick revives it
        // for the next rule without the wait of 600 seconds.
        War->Tick();
    }

    TickAt(Start + Day);
    const auto& result = *Results["ann"];
    EXPECT_EQ(result.WarResult, WarResultType::Win);
    const int32_t food = attacker.State->Food;
    result.Apply(*attacker.State);
    EXPECT_GT(attacker.State->Food, food);
    EXPECT_FALSE(result.Rewards.empty());
}

TEST_F(WarTest, AttacksAreRefusedWithTheirReason) {
    BeginTwoAgainstThree();
    EXPECT_EQ(Begin("ann", "bob"), "war.target.unknown");
    ASSERT_TRUE(War->ReserveOpponent("ann", "xia"));
    EXPECT_EQ(Begin("bob", "xia"), "war.target.reserved");
    End("ann", "xia", {200, 200, 200, 200, 200});
    EXPECT_EQ(Stored->Alliance1Points, 0) << "a reservation is no battle";

    ASSERT_TRUE(War->ReserveOpponent("ann", "yve"));
    // An attacker holds one reservation at a time: taking yve has freed xia, and the client has
    // been told.
    EXPECT_TRUE(Clients[12]->GetPlayer("xia")->CanBeAttacked());
    EXPECT_EQ(Begin("ann", "yve", "veteran"), "");
    EXPECT_EQ(Begin("bob", "yve"), "war.target.under_attack");
    EXPECT_EQ(Begin("ann", "zed"), "war.attacker_in_battle");
    // The battle is against yve. A finish that names zed must neither end it nor enter the
    // history, which has one entry afterwards.
    End("ann", "zed", {200});
    End("ann", "yve", {200, 200, 200, 200, 200});
    EXPECT_EQ(Stored->BattleHistory.size(), 1u);
    EXPECT_EQ(Begin("bob", "yve"), "war.target.dead");
    EXPECT_EQ(Begin("ann", "zed", "veteran"), "war.invalid_team");
    // One of three attacks went to yve and the refusals cost nothing, so two are left. A battle
    // without damage uses one up as well.
    for (int32_t i = 0; i < 2; i++) {
        EXPECT_EQ(Begin("ann", "zed"), "");
        End("ann", "zed", {});
    }
    EXPECT_EQ(Begin("ann", "zed"), "war.no_attacks_left");
}

TEST_F(WarTest, ReservationsAndBattlesExpireAndTheEndWaitsForThem) {
    BeginTwoAgainstThree();
    War->ReserveOpponent("ann", "xia");
    // A reservation made at Start still holds in second 180 and is gone in second 181.
    TickAt(Start + 180);
    EXPECT_TRUE(Clients[12]->GetPlayer("xia")->IsReserved());
    TickAt(Start + 181);
    EXPECT_FALSE(Clients[12]->GetPlayer("xia")->IsReserved());

    TickAt(Start + Day - 10);
    Begin("ann", "xia");
    War->ReserveOpponent("bob", "yve");
    EXPECT_FALSE(TickAt(Start + Day));
    EXPECT_EQ(Stored->CurrentBattles.Count(), 1);
    EXPECT_FALSE(TickAt(Start + Day + 890));
    // The battle began at Day - 10, so at Day + 890 it is 900 seconds old and holds; now, at 901,
    // it is dropped. The tick that drops it does not end the war yet, the next one does.
    EXPECT_FALSE(TickAt(Start + Day + 891));
    // Too late to score, so the war stays at 0 to 0. The attack remains spent: 3 + 3 - 1 = 5
    // unused.
    End("ann", "xia", {200});
    EXPECT_TRUE(War->Tick());
    EXPECT_EQ(Results["ann"]->WarResult, WarResultType::Draw);
    EXPECT_EQ(Results["ann"]->UnusedAttacks, 5);
}

TEST_F(WarTest, TeamsReviveInTimeOrAllAtOnce) {
    BeginTwoAgainstThree();
    Kill("xia", "ann");
    TickAt(Start + 599);
    // Bob is alive, so the side can still be attacked and ann has to wait the full 600 seconds.
    EXPECT_TRUE(Stored->GetPlayer("ann")->IsDead());
    TickAt(Start + 600);
    EXPECT_FALSE(Stored->GetPlayer("ann")->IsDead());

    Kill("xia", "ann");
    Kill("yve", "bob");
    // No time has passed. With both teams dead there would be nobody left to attack, so the tick
    // revives them together.
    War->Tick();
    EXPECT_TRUE(Clients[34]->GetPlayer("ann")->CanBeAttacked());
    EXPECT_TRUE(Clients[34]->GetPlayer("bob")->CanBeAttacked());
}

TEST_F(WarTest, WhoLeavesLeavesTheTeamBehind) {
    Join(12, "cat");
    War->RemoveAllianceWarPlayer("cat");
    Join(12, "cat");
    // Before the start a leaver is removed without a trace, and the same id can join again.
    EXPECT_EQ(Stored->Alliance1Players.Count(), 1);
    BeginTwoAgainstThree();

    Begin("xia", "cat");
    War->RemoveAllianceWarPlayer("cat");
    // The attacker still names cat, so the finish has to find the team under its new id.
    End("xia", "cat", {200, 200, 200, 200, 200});
    EXPECT_TRUE(Clients[12]->GetPlayer("anon_cat")->IsDead());
    EXPECT_TRUE(Clients[12]->IsAlly("cat"));
    TickAt(Start + Day);
    EXPECT_EQ(Rankings[12].find("[3]"), std::string::npos);
    EXPECT_EQ(Results["xia"]->WarResult, WarResultType::Win);
}

TEST_F(WarTest, ASideWithoutAFullTeamLosesAtOnce) {
    Join(12, "ann", 4);
    Join(34, "xia");
    // The tick at Start opens the war even when one side cannot fight; the next one, in the same
    // second, ends it.
    EXPECT_FALSE(TickAt(Start));
    EXPECT_TRUE(War->Tick());
    EXPECT_EQ(Clients[34]->WarResult(), WarResultType::WinByDefault);
    // Between the 4 of a war won by fighting and the 1 of a lost one.
    EXPECT_EQ(Results["xia"]->RewardTier, 2);
    EXPECT_EQ(Results["xia"]->UnusedAttacks, 6) << "with those that were never handed out";
    EXPECT_FALSE(Results["xia"]->TopAllyData);
}

}  // namespace
}  // namespace morvik
