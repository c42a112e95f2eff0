/*
 * Sends one player, Ann, over the hex map of her alliance and checks what the server keeps,
 * refuses and pays. The fixture sets up a running map with the other members at rest. Ann walks to
 * a cell, starts a battle against what stands there, plays moves on her side and sends them with
 * an update; the finish is a separate deed. Time passes by adding to Now and ticking the server,
 * and building the server anew over the same folder stands for a restart.
 */
#include "server/hexmap/expeditions.h"

#include <gtest/gtest.h>

#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/hex_map_team.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

constexpr int32_t Camp = 512, NextToCamp = 513, InTheFog = 514;
constexpr int64_t Day = 86'400;

class Expeditions : public testing::Test {
protected:
    Expeditions() {
        Start();
        Server->Command("player veteran");
        // With the invented members at rest, points on the map come from Ann, so tests can compare
        // totals before and after her fights.
        Server->Command("hexmap members rest");
        Server->Command("hexmap begin");
        // Moves the shift that the commands gave the world's clock into Now and sets it to zero.
        // Now is then the server's time by itself and can be compared with the map's times.
        Now += std::exchange(Server->World().ClockOffset, 0);
        Ann.emplace(*Server, Now);
        // Ann joins after the map has begun, and last of the members, which AnnsId relies on.
        Server->Command("alliance join");
    }

    void Start() {
        // Destroys a running server before it builds the next, so references taken from the old
        // one, such as that of Map(), must not be used afterwards.
        Server.emplace(GameServerSettings{Folder.Path, "assets/rules", [this] { return Now; }});
    }
    void Pass(int64_t seconds) {
        Now += seconds;
        Server->Tick();
        // Lets Ann take in what the tick has sent, so that Frames and Pending are up to date.
        Ann->Receive();
    }

    HexMapPersistedState& Map() { return ExpeditionDirectory::Of(Server->World()).Find(1)->Stored(); }
    // Holds while Ann is the latest to have joined alliance 1. A test that dismisses her has to
    // fetch the id before.
    std::string AnnsId() { return Alliances(Server->World()).Find(1)->Members.back().PlayerId; }

    std::string Refusal(std::shared_ptr<Operation> deed) {
        Ann->Do(std::move(deed));
        const auto answer = std::dynamic_pointer_cast<HexMapActionResponse>(Ann->Results.at(0));
        // An empty text means no refusal. That includes answers of another type, such as the
        // StartBattleResponse of a battle that may begin.
        return answer ? answer->Error.value_or("") : "";
    }
    std::string WalkIntoTheFog() {
        const auto move = std::make_shared<HexMapMovePlayerOperation>();
        // The path begins with the cell she stands on and goes through its neighbour.
        move->Path = {Camp, NextToCamp, InTheFog};
        return Refusal(move);
    }
    std::shared_ptr<StartHexMapBattleOperation> HonestAttack() {
        // Built from the server's own map, so foe and team agree with what it will check. The cell
        // must have been revealed by a walk first.
        auto start = std::make_shared<StartHexMapBattleOperation>(*Map().GetRevealedCellWithContents(InTheFog));
        start->TeamMembers =
            Map().GetPlayer(AnnsId())->GetTeamMemberDefinitions(Ann->State->Heroes->GetMainTeam(0).TeamMembers);
        return start;
    }

    AutoPlayer BeginFight() {
        Ann->Do(HonestAttack());
        BattleData& battle = *Ann->State->Battling->BattleData;
        // Both sides must draw the same random numbers, so the server's seed is taken over before
        // a move is chosen.
        battle.Reseed(dynamic_cast<const StartBattleResponse&>(*Ann->Results.at(0)).Random);
        battle.ReplayIfNeeded(Ann->State->Config);
        return AutoPlayer(*battle.Logic, DeterministicRandom::WithSeed(1));
    }
    void Fight(AutoPlayer& hands, int32_t moves = INT32_MAX) {
        // Stops at the given number of moves or at the end of the battle. The moves stay with the
        // client until the Update, and the battle is left unfinished for the server until a
        // FinishBattleOperation is sent.
        for (; moves > 0 && !Ann->State->Battling->BattleData->Logic->IsBattleFinished(); moves--)
            Ann->Apply(std::make_shared<PerformBattleActionOperation>(hands.NextAction()));
        Ann->Update();
    }

    ScratchFolder Folder;
    int64_t Now = 830'000'000;
    std::optional<GameServer> Server;
    std::optional<TestPlayer> Ann;
};

TEST_F(Expeditions, ABattleAgainstAnotherFoeThanTheCellsIsRefusedAndCountsForNothing) {
    Server->Command("hexmap hide titan 514");
    ASSERT_EQ(WalkIntoTheFog(), "");
    using Forgery = void (*)(StartHexMapBattleOperation&);
    // Each entry changes one thing in an otherwise honest attack: the first three the foe, the
    // last three Ann's team. The second would leave a titan of 1000 health with 1.
    const std::pair<Forgery, const char*> forgeries[] = {
        {[](auto& start) { start.TitanLevel--; }, "hexmap.target.unknown"},
        {[](auto& start) { start.TitanDamageReceived = start.TitanMaxHealth - 1; }, "hexmap.target.unknown"},
        {[](auto& start) { start.TitanDamageReceived = -start.TitanMaxHealth; }, "hexmap.target.unknown"},
        {[](auto& start) { start.TeamMembers[0].HeroHealth.LastWeaponHealthBonus = -9000; }, "hexmap.invalid_team"},
        {[](auto& start) { start.BlessingsToAmounts.Add("attack_boost", 9); }, "hexmap.invalid_team"},
        {[](auto& start) { start.TeamMembers.emplace_back(); }, "hexmap.invalid_team"},
    };
    const int32_t energy = Map().GetPlayer(AnnsId())->EnergyLeft;
    for (const auto& [forge, refusal] : forgeries) {
        const auto start = HonestAttack();
        forge(*start);
        EXPECT_EQ(Refusal(start), refusal);
        // Clears the battle that the client has begun on its side, so that the next forgery starts
        // afresh.
        Ann->Do(std::make_shared<ResetBattleDataOperation>());
    }
    // Six refused attacks must not have cost energy.
    EXPECT_EQ(Map().GetPlayer(AnnsId())->EnergyLeft, energy);

    // The end of a refused battle must not pass for that of the one which the map waits for.
    ASSERT_EQ(Refusal(HonestAttack()), "");
    // Drops the battle on Ann's side while the map still holds it, which is why the next attack is
    // refused.
    Ann->Do(std::make_shared<ResetBattleDataOperation>());
    ASSERT_EQ(Refusal(HonestAttack()), "hexmap.attacker_in_battle");
    Ann->Do(std::make_shared<FinishBattleOperation>());
    EXPECT_FALSE(Ann->Conflict);
    EXPECT_TRUE(Map().CurrentBattles.ContainsKey(AnnsId()));
}

TEST_F(Expeditions, ASlowVictoryIsNoQuickOneWhateverTheClientSays) {
    Server->Command("hexmap hide horde 514");
    ASSERT_EQ(WalkIntoTheFog(), "");
    const int32_t points = Map().GetTotalPoints();
    const int32_t enemies = Map().GetRevealedCellWithContents(InTheFog)->HordeEnemiesLeft;
    AutoPlayer hands = BeginFight();
    Fight(hands);
    // The moves are already with the server; the five minutes pass before the finish is sent.
    Now += 300;
    Ann->Do(std::make_shared<FinishBattleOperation>());
    const int32_t won = Map().GetTotalPoints() - points;
    const int32_t usual = Server->World().Rules()->Events->HexMap->GetHordeEnemiesDefeatedScore(enemies, 0, 0);
    EXPECT_GE(won, usual);
    // A win worth 1000 points may bring up to 1199 here. The margin is kept narrow so that a
    // reward for speed would show.
    EXPECT_LT(won, usual * 12 / 10);
}

TEST_F(Expeditions, TheMapOutlastsTheServerAndPaysOnce) {
    ASSERT_EQ(WalkIntoTheFog(), "");
    const int32_t points = Map().GetTotalPoints();
    Ann->Disconnect();
    Start();
    Ann->Connect(*Server);
    // The reconnected client is sent the map without asking for it.
    EXPECT_TRUE(std::ranges::count(Ann->Frames, "HexMapPushNotification"));
    EXPECT_EQ(Map().GetPlayer(AnnsId())->CurrentCellIndex, InTheFog);

    // Goes on for more than 37 days in three steps, so the server gets several chances to pay, and
    // one reward is expected.
    for (const int64_t seconds : {9 * Day, int64_t{1}, 28 * Day}) Pass(seconds);
    const auto rewards = GLH::Where(
        Ann->Pending, [](const auto& one) { return dynamic_cast<HexMapRewardsPendingOperation*>(one.get()); });
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_EQ(static_cast<HexMapRewardsPendingOperation&>(*rewards[0]).AlliancePoints, points);
    EXPECT_EQ(static_cast<HexMapRewardsPendingOperation&>(*rewards[0]).AllianceRank, 1);
}

TEST_F(Expeditions, WhoHasStayedToTheEndIsPaidThoughHeLeavesBeforeThePay) {
    ASSERT_EQ(WalkIntoTheFog(), "");
    const HexMapPersistedState& map = Map();
    Pass(map.EndTime() - Now);
    // Makes sure that there is time between the end and the pay, as the kick below has to fall
    // into it.
    ASSERT_LT(Now, map.RewardingStartTime);
    Server->Command("alliance kick");
    Pass(map.RewardingStartTime - Now);
    EXPECT_TRUE(GLH::Any(Ann->Pending,
                         [](const auto& one) { return one->OperationType() == PendingOperationType::HexMapRewards; }));
}

TEST_F(Expeditions, AnEventThatIsMadeLongerGoesOnAndPaysLater) {
    ASSERT_EQ(WalkIntoTheFog(), "");
    const HexMapPersistedState& map = Map();
    const int64_t oldEnd = map.EndTime(), oldPay = map.RewardingStartTime;
    // Keeps the id and the start and moves the end by one day, so the server can take it for the
    // same event.
    Server->Command("config other.logic.events.recurringEventEntries [{'id':'" + *map.EventId +
                    "','type':'MonsterIsland','startTime':" + std::to_string(map.StartTime) +
                    ",'endTime':" + std::to_string(oldEnd + Day) + "}]");
    // One second past the old end the map must still be open. The further day then leads to one
    // second past the new end.
    Pass(oldEnd + 1 - Now);
    EXPECT_TRUE(std::ranges::count(Ann->Frames, "HexMapPushNotification"));
    EXPECT_FALSE(map.Finished);
    Pass(Day);
    EXPECT_TRUE(map.Finished);
    EXPECT_EQ(map.RewardingStartTime, oldPay + Day);
}

TEST_F(Expeditions, WhatBecameOfAFightIsToldUntilTheNextDeed) {
    Server->Command("hexmap hide titan 514");
    ASSERT_EQ(WalkIntoTheFog(), "");
    ASSERT_EQ(Refusal(HonestAttack()), "");
    const auto& told = ExpeditionDirectory::Of(Server->World()).Find(1)->LastBattles;
    Ann->Disconnect();
    // Ten minutes without a word from Ann are enough for the server to close the fight as timed
    // out.
    Now += 600;
    Server->Tick();
    ASSERT_TRUE(told.ContainsKey(AnnsId()));
    EXPECT_TRUE(told.Item(AnnsId())->TimedOut);
    Start();
    Ann->Connect(*Server);
    EXPECT_TRUE(std::ranges::count(Ann->Frames, "HexMapPushNotification"));
    // Fetched anew, because the reference from before belonged to the server that Start() has
    // destroyed.
    const auto& toldAfterRestart = ExpeditionDirectory::Of(Server->World()).Find(1)->LastBattles;
    EXPECT_TRUE(toldAfterRestart.ContainsKey(AnnsId()));
    // The outcome of this walk is not checked: it counts as the next deed, which clears the
    // report.
    WalkIntoTheFog();
    EXPECT_FALSE(toldAfterRestart.ContainsKey(AnnsId()));
}

TEST_F(Expeditions, WhoIsCalledAwayFromAFightGetsWhatHeHadDoneBeforeOthersTakeTheirTurns) {
    Server->Command("hexmap hide titan 514");
    ASSERT_EQ(WalkIntoTheFog(), "");
    AutoPlayer hands = BeginFight();
    // Five moves reach the server, and the battle is then left open.
    Fight(hands, 5);
    Ann->Disconnect();
    Server->Command("hexmap members play");
    // The other members begin to play, and two hours pass in a single tick. Ann's points for her
    // five moves must still be credited to her.
    Now += 7200;
    Server->Tick();
    const auto& told = ExpeditionDirectory::Of(Server->World()).Find(1)->LastBattles;
    ASSERT_TRUE(told.ContainsKey(AnnsId()));
    EXPECT_GT(told.Item(AnnsId())->PointsWon, 0);
}

TEST_F(Expeditions, AHordeThatIsBeatenAfterALongBreakBringsAsMuchAsWithoutOne) {
    Server->Command("hexmap hide horde 514");
    ASSERT_EQ(WalkIntoTheFog(), "");
    const int32_t points = Map().GetTotalPoints();
    const int32_t enemies = Map().GetRevealedCellWithContents(InTheFog)->HordeEnemiesLeft;
    AutoPlayer hands = BeginFight();
    Fight(hands, 5);
    Ann->Disconnect();
    Now += 3600;
    Server->Tick();
    const int32_t left = Map().GetRevealedCellWithContents(InTheFog)->HordeEnemiesLeft;
    // The break has credited part of the horde: some enemies are gone, but not the whole.
    ASSERT_GT(left, 0);
    ASSERT_LT(left, enemies);
    Ann->Connect(*Server);
    // Goes on with the same battle from where the five moves had left it.
    Fight(hands);
    Ann->Do(std::make_shared<FinishBattleOperation>());
    EXPECT_FALSE(Ann->Conflict);
    EXPECT_TRUE(Map().GetRevealedCellWithContents(InTheFog)->EnemyDefeated());
    EXPECT_EQ(Map().ChestKeys, 1);
    const int32_t won = Map().GetTotalPoints() - points;
    const int32_t usual = Server->World().Rules()->Events->HexMap->GetHordeEnemiesDefeatedScore(enemies, 0, 0);
    EXPECT_GE(won, usual);
    // The sum of both parts must stay close to one undivided win, which leaves little room for
    // counting the enemies of the first part twice.
    EXPECT_LT(won, usual * 11 / 10);
}

TEST_F(Expeditions, WhoIsKickedAndTakenBackWhileHisFightIsOpenCanEndIt) {
    Server->Command("hexmap hide titan 514");
    ASSERT_EQ(WalkIntoTheFog(), "");
    AutoPlayer hands = BeginFight();
    Fight(hands, 5);
    Ann->Disconnect();
    Now += 3600;
    Server->Tick();  // he gets what he had done
    // Taken before the dismissal, while Ann is surely the last member.
    const std::string id = AnnsId();
    const int32_t points = Map().GetPlayerPoints(id);
    Alliances alliances(Server->World());
    alliances.Dismiss(*alliances.Find(1), *Server->World().FindPlayer(id));
    alliances.Admit(*alliances.Find(1), *Server->World().FindPlayer(id));
    Ann->Connect(*Server);
    Fight(hands, 8);
    Ann->Do(std::make_shared<FinishBattleOperation>());
    EXPECT_FALSE(Ann->Conflict);
    EXPECT_FALSE(Ann->State->Battling->CurrentBattle());
    // What she does in the old fight after being taken back ends it without a conflict but earns
    // nothing more.
    EXPECT_EQ(Map().GetPlayerPoints(id), points);

    Pass(Map().EndTime() - Now);  // he only watches now, and yet is paid for what he has done
    Pass(Map().RewardingStartTime - Now);
    EXPECT_TRUE(GLH::Any(Ann->Pending,
                         [](const auto& one) { return one->OperationType() == PendingOperationType::HexMapRewards; }));
}

TEST_F(Expeditions, WhoComesAfterTheFirstDayOnlyWatches) {
    Pass(Day);
    Server->Command("alliance join 2");
    EXPECT_EQ(WalkIntoTheFog(), "hexmap.player.unknown");
    // Map() is still that of alliance 1, which must list as many players as that alliance has
    // members now.
    EXPECT_EQ(Map().Players.Count(), std::ssize(Alliances(Server->World()).Find(1)->Members));
}

TEST_F(Expeditions, MadeUpMembersExploreAndFightButLeaveTheChestsToRealOnes) {
    Server->Command("hexmap hide horde 514");
    Server->Command("hexmap hide treasure 510");
    Server->Command("hexmap members play");
    // Sixty ticks of 15 seconds make a quarter of an hour of play.
    for (int32_t turn = 0; turn < 60; turn++) Pass(15);
    EXPECT_GT(Map().ChestKeys, 0);
    EXPECT_GT(Map().GetActivePlayerCount(), 3);
    EXPECT_EQ(Map().TreasureChestsCollected, 0);
    EXPECT_TRUE(Map().CurrentBattles.Empty());

    // The server stands still with the closed game: they make up for all of it before the event ends.
    Ann->Disconnect();
    const int32_t pointsBefore = Map().GetTotalPoints();
    // Jumps over the whole rest of the event, so the single tick below has to play the missed time
    // and then close the map.
    Now = Map().EndTime() + 1;
    Server->Tick();
    EXPECT_TRUE(Map().Finished);
    EXPECT_GT(Map().TreasureChestsCollected, 0);
    EXPECT_GT(Map().GetTotalPoints(), pointsBefore + 5000);
    const std::vector<AllianceEvent>& feed = Alliances(Server->World()).Find(1)->Feed;
    const auto told = std::ranges::find(feed, AllianceEventType::TopHexMapPlayers, &AllianceEvent::Type);
    ASSERT_NE(told, feed.end());
    // The entry bears the time of the end itself, not that of the tick, which came a second later.
    EXPECT_EQ(told->Timestamp, Map().EndTime());
}

}  // namespace
}  // namespace morvik
