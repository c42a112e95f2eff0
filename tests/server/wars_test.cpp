/*
 * Follows one member of alliance 1 through wars on a running server: when they come, who is called
 * to them, what an attack earns, and what becomes of it after a lost connection, a kick or a
 * change of sides. The tests act through client operations and server commands, move time with
 * Pass and then read the war from the server's world. A war is matched, prepared, fought and then
 * shown with its results. The defence has to be set in time for the start, and an attack begins
 * with a reservation. Pending shows which operations still wait for the player.
 */
#include "server/alliance/war/wars.h"

#include <gtest/gtest.h>

#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/state/root_operations.h"
#include "tests/server/alliance_member_test.h"

namespace morvik {
namespace {

class WarsTest : public AllianceMemberTest {
protected:
    // Looked up anew on each call, and null while alliance 1 has no war. The record owns the
    // state, so don't keep the pointer over a Pass, a command or a new server, which may end or
    // replace the war.
    AllianceWarPersistedState* War() {
        const WarRecord* war = Wars(_server->World()).Of(1);
        return war ? war->State.get() : nullptr;
    }
    // Needs a war to be there. It gives 0 when the player has no row, so a test can compare before
    // and after an attack.
    int32_t OwnPoints() {
        int32_t points = 0;
        for (const auto& row : War()->GetPointsByPlayer(1))
            if (row.Player->Id == Stored().PlayerId) points += row.WarPoints;
        return points;
    }
    std::vector<TeamMemberDefinition> MainTeam() { return _player->State->Heroes->GetMainTeam(0).TeamMembers; }
    void SetDefense() {
        const auto update = std::make_shared<UpdateAllianceWarDefenseTeamOperation>();
        update->Team.TeamMembers = MainTeam();
        _player->Do(update);
    }
    // The defence goes in between matching and start: whoever has none when the war starts just
    // watches and can reserve nobody.
    void BeginWar() {
        _server->Command("war match");
        SetDefense();
        _server->Command("war start");
    }
    bool Reserve(size_t enemy) {
        const auto reserve = std::make_shared<ReserveWarOpponentOperation>();
        // An index beyond the last enemy makes at() throw.
        reserve->OpponentId = War()->Alliance2Players.Keys().ToList().at(enemy);
        _player->Do(reserve);
        // The cast throws if the first result is another kind of response. A refusal has no
        // opponent in it, so it also clears the one that the client had before.
        _player->State->Battling->WarOpponent =
            dynamic_cast<const WarOpponentResponse&>(*_player->Results.at(0)).Opponent;
        return _player->State->Battling->WarOpponent != nullptr;
    }
    bool Start(std::vector<TeamMemberDefinition> team) {
        const auto start = std::make_shared<StartWarBattleOperation>();
        start->TeamMembers = std::move(team);
        // A conflict left from an earlier refusal would otherwise be taken for the answer to this
        // start.
        _player->Conflict.reset();
        _player->Do(start);
        if (_player->Conflict) return false;
        TakeSeed();
        return true;
    }
    // Until his time to come back is over.
    void LoseLineInAttack(int32_t movesBefore) {
        BeginWar();
        ASSERT_TRUE(Reserve(0));
        ASSERT_TRUE(Start(MainTeam()));
        Fight(movesBefore);
        _player->Disconnect();
        // One second past the limit, so that the server has given the battle up by the time the
        // test goes on.
        Pass(AllianceWarController::BattleDurationLimit + 1);
    }
};

TEST_F(WarsTest, AWarComesByItselfAndIsFoughtOutWhileTheServerIsOff) {
    SetDefense();
    Pass(1);
    // Together with the second before, this is exactly the first wait, and there is still no war;
    // it comes with the second after.
    Pass(Wars::FirstWaitSeconds - 1);
    EXPECT_FALSE(War());
    Pass(1);
    ASSERT_TRUE(War());
    EXPECT_FALSE(Reserve(0)) << "before the start";
    Pass(Wars::PreparationSeconds);
    ASSERT_TRUE(War()->Started);
    EXPECT_TRUE(War()->GetPlayer(Stored().PlayerId)->IsOnline);

    // From here the war has to go on from what was saved, and the whole battle time passes on the
    // new server.
    StartServer();
    Pass(Wars::BattleSeconds + 60);
    ASSERT_TRUE(War()->Finished);
    // One is taken off for the player, who does not attack. With 11 players in both alliances, 10
    // would be left and at least 50 battles expected.
    const auto madeUp = War()->Alliance1Players.Count() + War()->Alliance2Players.Count() - 1;
    EXPECT_GE(std::ssize(War()->BattleHistory), madeUp * 5) << "of six attacks each";
    const auto* result = Pending<AllianceWarResultPendingOperation>();
    ASSERT_TRUE(result);
    EXPECT_GT(result->AllyAlliancePoints, 0);
    EXPECT_GT(result->EnemyAlliancePoints, 0);
    EXPECT_EQ(result->UnusedAttacks, 6);
    EXPECT_GT(Alliance().WarChestPoints, 0);
    EXPECT_EQ(Alliance().FindMember(Stored().PlayerId)->WarChestPoints, 0) << "he has not attacked";
    const auto told = std::ranges::find(Alliance().Feed, AllianceEventType::TopWarAttackers, &AllianceEvent::Type);
    ASSERT_NE(told, Alliance().Feed.end());
    // The event carries the time at which the war ended, although the clock has been moved 60
    // seconds further.
    EXPECT_EQ(told->Timestamp, War()->EndTime());

    Pass(Wars::ResultShownSeconds);
    EXPECT_FALSE(War());
    // Both times count from the same moment, so just the difference is left to wait.
    Pass(Wars::RestSeconds - Wars::ResultShownSeconds);
    EXPECT_TRUE(War());

    // Nearly full, so that the points of the next war complete the chest and it starts again from
    // 0.
    Alliance().WarChestPoints = 14;
    Pass(Wars::PreparationSeconds + Wars::BattleSeconds + 60);
    EXPECT_EQ(Alliance().WarChestPoints, 0);
    EXPECT_FALSE(Pending<WarChestCompletedPendingOperation>()) << "he has still not attacked";
}

TEST_F(WarsTest, AnAttackScoresOnceForEachHeroAndEarnsAShareOfTheChest) {
    BeginWar();
    ASSERT_TRUE(Reserve(0));
    EXPECT_FALSE(Start({MainTeam()[0], MainTeam()[0]})) << "one hero twice";
    ASSERT_TRUE(Reserve(0));
    ASSERT_TRUE(Start(MainTeam()));
    FightAndFinish();
    EXPECT_GT(War()->Alliance1Points, 0);
    EXPECT_EQ(std::ranges::count(_player->Frames, "FinishAllianceWarBattleResponse"), 1);

    // A different enemy, so that the refusal comes from the used heroes and not from a target that
    // may be dead.
    ASSERT_TRUE(Reserve(1));
    EXPECT_FALSE(Start(MainTeam())) << "they have fought";
    // 3 - 1 = 2: the refused team has cost no attack.
    EXPECT_EQ(War()->GetWarEnergy(Stored().PlayerId), 2);

    Alliance().WarChestPoints = 10;
    _server->Command("war end");
    Pass(1);  // the reservation is released first
    ASSERT_TRUE(Pending<WarChestCompletedPendingOperation>());
    // The attack is worth 5 to him, and 10 + 5 = 15 completes the chest, which is then emptied.
    EXPECT_EQ(Pending<WarChestCompletedPendingOperation>()->PlayerPoints, 5);
    EXPECT_EQ(Pending<WarChestCompletedPendingOperation>()->AlliancePoints, 15);
    EXPECT_EQ(Alliance().WarChestPoints, 0);
}

TEST_F(WarsTest, AnAttackAfterALostReservationCountsWhileTheEnemyIsFree) {
    BeginWar();
    ASSERT_TRUE(Reserve(0));
    // The server has let the reservation lapse, but the client still holds its opponent and will
    // start against it.
    Pass(AllianceWarController::BattleReservationDurationLimit + 1);
    const auto enemy = War()->GetPlayer(_player->State->Battling->WarOpponent->Id);
    // Marks the enemy as attacked without a second attacker being there; ClearAttacker takes the
    // mark back.
    enemy->IsUnderAttack = true;
    EXPECT_FALSE(Start(MainTeam())) << "somebody else is there";
    enemy->ClearAttacker();
    ASSERT_TRUE(Reserve(0));
    Pass(AllianceWarController::BattleReservationDurationLimit + 1);
    ASSERT_TRUE(Start(MainTeam()));
    FightAndFinish();
    EXPECT_TRUE(War()->HasAttacked(Stored().PlayerId));
    // The start that was refused is not counted: 3 - 1 = 2.
    EXPECT_EQ(War()->GetWarEnergy(Stored().PlayerId), 2);
}

TEST_F(WarsTest, WhoDoesNotComeBackFromAnAttackKeepsItsPoints) {
    LoseLineInAttack(8);
    // Eight moves were made and no finish was sent, so these points were given when the server
    // gave the battle up.
    const int32_t points = OwnPoints();
    EXPECT_GT(points, 0);
    _player->Connect(*_server);
    // This finish comes after the battle has been settled and must not count the same damage a
    // second time.
    _player->Do(std::make_shared<FinishBattleOperation>());
    EXPECT_EQ(OwnPoints(), points) << "once";
}

TEST_F(WarsTest, WhoeverIsHeldUpInAnAttackFightsItToItsEnd) {
    BeginWar();
    ASSERT_TRUE(Reserve(0));
    ASSERT_TRUE(Start(MainTeam()));
    // These are 2400 seconds, far more than the 901 after which a battle is dropped in the
    // controller's tests. He stays connected, unlike in LoseLineInAttack, and that has to keep the
    // battle open.
    for (int32_t minute = 0; minute < 40; minute++) Pass(60);
    FightAndFinish();
    EXPECT_TRUE(War()->HasAttacked(Stored().PlayerId));
    EXPECT_FALSE(War()->CurrentBattles.ContainsKey(Stored().PlayerId));
    EXPECT_GT(OwnPoints(), 0);
}

class LateWarAttack : public WarsTest, public testing::WithParamInterface<int32_t> {};
// With 0 the whole fight comes after the battle has expired; with 4 the first moves have been made
// before.
INSTANTIATE_TEST_SUITE_P(MovesBefore, LateWarAttack, testing::Values(0, 4));

TEST_P(LateWarAttack, HoldsUpNobodyAndEarnsTheRestWhenItGoesOn) {
    LoseLineInAttack(GetParam());
    // The war has let the battle go, so it can neither block the enemy nor delay the end. The
    // client still has it and fights on below.
    EXPECT_TRUE(War()->CurrentBattles.Empty());
    const int32_t points = OwnPoints();
    _player->Connect(*_server);
    FightAndFinish(8);
    EXPECT_GT(OwnPoints(), points);
    EXPECT_TRUE(War()->CurrentBattles.Empty());
}

TEST_F(WarsTest, WhoGoesOverToTheEnemyWithALateAttackDoesHimNoMoreHarm) {
    LoseLineInAttack(4);
    const std::string enemy = War()->Alliance2Players.Keys().ToList().at(0);
    // Read after the battle has expired, so the damage of the first four moves is already in it
    // and a difference could come from the late part alone.
    const int32_t health = War()->GetPlayer(enemy)->TeamData.CurrentHealth();
    Alliances alliances(_server->World());
    alliances.Dismiss(Alliance(), Stored());
    // The war is found through alliance 1 and not through the player, so War() still works after
    // he has left.
    alliances.Admit(*alliances.Find(War()->Alliance2Id), Stored());
    _player->Connect(*_server);
    FightAndFinish(8);
    EXPECT_FALSE(_player->Conflict);
    EXPECT_EQ(War()->GetPlayer(enemy)->TeamData.CurrentHealth(), health);
}

TEST_F(WarsTest, WhoIsKickedAndTakenBackIsPaidForWhatHeHasDone) {
    BeginWar();
    ASSERT_TRUE(Reserve(0));
    ASSERT_TRUE(Start(MainTeam()));
    FightAndFinish();
    Alliance().WarChestPoints = 10;
    // Given to him before the kick. The 10 at the end are these 5 and the 5 for his attack, so
    // both have to outlive the kick and the return.
    Alliance().FindMember(Stored().PlayerId)->WarChestPoints = 5;
    _server->Command("alliance kick");
    _server->Command("alliance join 1");
    _server->Command("war end");
    Pass(1);
    EXPECT_TRUE(Pending<AllianceWarResultPendingOperation>());
    ASSERT_TRUE(Pending<WarChestCompletedPendingOperation>());
    EXPECT_EQ(Pending<WarChestCompletedPendingOperation>()->PlayerPoints, 10);
}

// Whoever is taken back in the middle of a war only watches.
TEST_F(WarsTest, ABattleAfterAKickIsFoughtButWinsNothing) {
    BeginWar();
    const std::string id = Stored().PlayerId;
    ASSERT_TRUE(Reserve(0));
    ASSERT_TRUE(Start(MainTeam()));
    const int32_t points = War()->Alliance1Points;
    _server->Command("alliance kick");
    _server->Command("alliance join 1");
    FightAndFinish();
    // His client must not notice: the finish is accepted and the battle closed, while the
    // alliance's points stay as they were.
    EXPECT_FALSE(_player->Conflict);
    EXPECT_FALSE(_player->State->Battling->CurrentBattle());
    EXPECT_EQ(War()->Alliance1Points, points);
    EXPECT_FALSE(War()->CurrentBattles.ContainsKey(id));
    // His team remains in the war under the changed id, although he himself is back in the
    // alliance.
    EXPECT_TRUE(War()->GetPlayer("anon_" + id));
}

TEST_F(WarsTest, WhoWasNotThereBeforeTheWarsHasMissedNone) {
    _player->Disconnect();
    // As many wars as it takes to opt out a member who was there and set no defence.
    for (int32_t war = 0; war < Wars::MissesBeforeOptOut; war++) {
        ASSERT_TRUE(Wars(_server->World()).Match(Alliance()));
        Pass(Wars::PreparationSeconds - 60);
        _player->Connect(*_server);  // too late to choose a team
        Pass(60);
        EXPECT_TRUE(War()->Started);
        _player->Disconnect();
        Wars wars(_server->World());
        // Ended without a fight or results, so that the next round can match the alliance again.
        wars.Dissolve(*wars.Of(1));
    }
    EXPECT_FALSE(Pending<TriggerWarOptOutPendingOperation>());
}

TEST_F(WarsTest, ADefenseThatWaitedForTheLineWasSetInTime) {
    _server->Command("war match");
    Pass(Wars::PreparationSeconds - 60);
    const auto update = std::make_shared<UpdateAllianceWarDefenseTeamOperation>();
    update->Team.TeamMembers = MainTeam();
    // Done on the client but not sent yet: the war below starts without him.
    _player->Apply(update);
    Pass(120);
    EXPECT_FALSE(War()->GetPlayer(Stored().PlayerId));
    // The operation arrives 60 seconds after the start but was made 60 seconds before it, and the
    // time at which it was made decides. He gets his 3 attacks like the others.
    _player->Update();
    EXPECT_FALSE(_player->Conflict);
    EXPECT_EQ(War()->GetWarEnergy(Stored().PlayerId), 3);
}

TEST_F(WarsTest, WhoStaysAwayIsCalledToNoMoreWarsThanHeWillLookAt) {
    // Set once, as the defence is kept for later wars. He is called to wars 0, 1 and 2; with three
    // results that he has not looked at, 3 and 4 go on without him.
    SetDefense();
    for (int32_t war = 0; war < 5; war++) {
        _server->Command("war match");
        ASSERT_TRUE(War());
        EXPECT_EQ(War()->GetPlayer(Stored().PlayerId) != nullptr, war < 3) << war;
        _server->Command("war start");
        _server->Command("war end");
        Pass(1);
    }
}

// Whoever comes back finds a war that he isn't in: he joins it while it is being prepared, else the next.
class ReturnToWars : public WarsTest, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(WhileOneIsFought, ReturnToWars, testing::Bool());

TEST_P(ReturnToWars, BringsHimIntoTheNextOneThatBegins) {
    SetDefense();
    // Three results left unseen are enough for the next war to be matched without him.
    for (int32_t war = 0; war < 3; war++) {
        _server->Command("war match");
        _server->Command("war start");
        _server->Command("war end");
        Pass(1);
    }
    _player->Disconnect();
    Pass(Wars::RestSeconds);
    ASSERT_TRUE(War());
    const bool isFought = GetParam();
    if (isFought) Pass(Wars::PreparationSeconds);
    EXPECT_EQ(War()->Started, isFought);
    EXPECT_FALSE(War()->GetPlayer(Stored().PlayerId));

    _player->Connect(*_server);
    // Taking over the waiting results removes what kept him out; the second that follows lets the
    // server add him to a war still in preparation.
    _player->TakeOver();
    _player->Update();
    Pass(1);
    EXPECT_EQ(War()->GetPlayer(Stored().PlayerId) != nullptr, !isFought);
    if (isFought) {
        EXPECT_FALSE(Reserve(0)) << "he only watches";
        _server->Command("war end");
        // The three older results were taken over above, so one found here could just be from the
        // war that he watched.
        EXPECT_FALSE(Pending<AllianceWarResultPendingOperation>());
        Pass(Wars::RestSeconds);
    }
    // In both cases a war is in preparation now: the one he came back to, or the one that followed
    // the fight he watched.
    _server->Command("war start");
    EXPECT_EQ(War()->GetWarEnergy(Stored().PlayerId), 3);
    EXPECT_TRUE(Reserve(0));
}

TEST_F(WarsTest, WhoHasNoDefenseThreeTimesIsOptedOut) {
    for (int32_t war = 0; war < Wars::MissesBeforeOptOut; war++) {
        // Checked before each war, so the opt-out must not come before the last miss.
        EXPECT_FALSE(Pending<TriggerWarOptOutPendingOperation>());
        _server->Command("war match");
        _server->Command("war start");
        EXPECT_FALSE(Reserve(0)) << "he only watches";
        _server->Command("war end");
    }
    EXPECT_TRUE(Pending<TriggerWarOptOutPendingOperation>());
    // Whoever merely watches a war gets no result from it.
    EXPECT_FALSE(Pending<AllianceWarResultPendingOperation>());
    _server->Command("war match");
    EXPECT_FALSE(War()->GetPlayer(Stored().PlayerId)) << "he is out of them before he hears of it, and hears it once";
    _server->Command("war start");
    _server->Command("war end");
    // Taking the opt-out over must not bring him back into the next war.
    _player->TakeOver();
    _player->Update();
    _server->Command("war match");
    EXPECT_FALSE(War()->GetPlayer(Stored().PlayerId));
}

}  // namespace
}  // namespace morvik
