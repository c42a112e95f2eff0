/*
 * Follows an alliance's titan hunt from the titan's arrival to the payment of those who fought it.
 * The tests move the clock with Pass, bring a hunt to a certain point with server commands, and
 * let one real player attack in the order Start, TakeSeed, Fight, Finish. They then read the hunt
 * on the server and the result waiting for the player. The recurring rule is that damage is paid
 * in full and once, whatever cuts the battle, the connection, the alliance or the server short.
 */
#include "server/alliance/titans/titans.h"

#include <gtest/gtest.h>

#include "core/support/files.h"
#include "net/messages/alliance_messages.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/glh.h"
#include "rules/social/alliance/titan_result.h"
#include "tests/server/alliance_member_test.h"

namespace morvik {
namespace {

constexpr int64_t HourOfHunt = 3600;

// The first titan has just come.
class TitansTest : public AllianceMemberTest {
protected:
    TitansTest() { Pass(60); }

    // Looks the hunt up again at each call, so it also works after a restart or when the next
    // titan has come. Tests that need an earlier titan copy its state or id first.
    TitanHunt& Hunt() { return *Titans(_server->World()).Of(1); }
    // Null when no titan result is waiting. An older result may still be there in tests that loop,
    // which is why they compare the titan's id as well.
    const TitanResultPendingOperation* LastResult() { return Pending<TitanResultPendingOperation>(); }
    // The titan is passed in rather than read from the hunt, so a test can attack with an outdated
    // view, as a client does that has not heard the latest news.
    void Start(const TitanState& titan) {
        const RulesClock now(_clock);
        _player->Do(std::make_shared<StartTitanBattleOperation>(titan, 0));
    }
    void Finish() { _player->Do(std::make_shared<FinishBattleOperation>()); }
    // The player goes last.
    void Disband() {
        const Alliances alliances(_server->World());
        for (ServerPlayer* member : alliances.PlayersOf(Alliance())) {
            if (member != &Stored()) Alliances(_server->World()).Dismiss(Alliance(), *member);
        }
        Alliances(_server->World()).Dismiss(Alliance(), Stored());
        ASSERT_FALSE(alliances.Find(1));
    }
    // The battle starts before the hunt ends and is never finished here. It stays open in the
    // player's own state, so a test can go on fighting offline or finish after reconnecting.
    void LeaveAFightAsTheHuntEnds() {
        _server->Command("titan escape 10");
        Start(Hunt().Titan);
        TakeSeed();
        Fight(5);
        _player->Disconnect();
    }
};

TEST_F(TitansTest, LeftAloneItEscapesAndAWeakerOneFollowsAcrossARestart) {
    const TitanState first = Hunt().Titan;
    Pass(11 * HourOfHunt);
    const int32_t halfway = Hunt().Titan.DamageReceived;
    EXPECT_GT(halfway, 0);
    StartServer();
    // The same damage after the restart: nothing the fellows did is lost, and nothing is counted
    // again.
    EXPECT_EQ(Hunt().Titan.DamageReceived, halfway);

    // With the first wait this makes 22 hours and 10 seconds, just past the end of the hunt.
    Pass(11 * HourOfHunt + 10);
    EXPECT_TRUE(Hunt().Titan.Processed);
    EXPECT_GE(Hunt().Titan.CurrentHealth(), first.MaxHealth / 4);  // left for the real member
    EXPECT_EQ(LastResult(), nullptr);                              // who has not fought gets nothing
    EXPECT_EQ(std::ranges::count(Alliances(_server->World()).Find(1)->Feed, AllianceEventType::TitanEscaped,
                                 &AllianceEvent::Type),
              1);
    Pass(HourOfHunt);
    EXPECT_NE(Hunt().Titan.Id, first.Id);
    EXPECT_EQ(Hunt().Titan.Stars, first.Stars - 1);
}

TEST_F(TitansTest, TheFirstOneTakesTheWholeAllianceHalfADayOrMore) {
    for (int32_t attack = 0; attack < 3; attack++) {
        Start(Hunt().Titan);
        TakeSeed();
        FightAndFinish(35);  // about what a quick finger does in the time
    }
    EXPECT_GT(Hunt().DamageOf(Stored().PlayerId), Hunt().Titan.MaxHealth / 10);
    Pass(11 * HourOfHunt);
    EXPECT_GT(Hunt().Titan.CurrentHealth(), 0);
    // Ends 10 seconds short of 22 hours, so the fellows must have killed it before it could
    // escape.
    Pass(11 * HourOfHunt - 10);
    EXPECT_EQ(Hunt().Titan.CurrentHealth(), 0);
}

TEST_F(TitansTest, ASlowStartCostsNothingButAnHourLaterNoBlowCounts) {
    // The wait lies between the start of the battle and the first blow. A minute changes nothing;
    // after 3600 seconds the damage must stay where it was. The value before is read anew in each
    // round because the first round's damage remains.
    for (const auto& [wait, counts] : {std::pair(60, true), {3600, false}}) {
        const int32_t before = Hunt().DamageOf(Stored().PlayerId);
        Start(Hunt().Titan);
        TakeSeed();
        Pass(wait);
        FightAndFinish();
        EXPECT_EQ(Hunt().DamageOf(Stored().PlayerId) > before, counts) << wait;
    }
}

TEST_F(TitansTest, ABattleThatBeganInTimeIsWaitedFor) {
    _server->Command("titan escape 10");
    Start(Hunt().Titan);
    TakeSeed();
    // Far beyond the hunt's end, yet the titan is not settled while a battle begun in time is
    // open. Once that battle is finished, one more second is enough for the result.
    Pass(900);  // a first lesson covers the board
    EXPECT_FALSE(Hunt().Titan.Processed);
    FightAndFinish();
    Pass(1);
    ASSERT_NE(LastResult(), nullptr);
    EXPECT_GT(LastResult()->PlayerDamage, 0);
    EXPECT_TRUE(LastResult()->Escaped());
}

TEST_F(TitansTest, WhoDoesNotComeBackIsPaidForWhatHeHadDone) {
    LeaveAFightAsTheHuntEnds();
    Pass(300);
    ASSERT_NE(LastResult(), nullptr);
    // Copied before the reconnect, because his return can withdraw a result that has been handed
    // out. Finishing without another blow must leave the same sum and not twice as much.
    const int32_t damage = LastResult()->PlayerDamage;
    EXPECT_GT(damage, 0);
    _player->Connect(*_server);
    Finish();
    EXPECT_EQ(Hunt().DamageOf(Stored().PlayerId), damage) << "once";
}

TEST_F(TitansTest, WhoNeverComesBackToHisFirstFightHoldsNobodyBackFromTheKill) {
    _server->Command("titan start 1 titan_desert");
    Start(Hunt().Titan);
    TakeSeed();
    Fight(2);
    _player->Disconnect();
    // He hit the titan and left his battle open, yet the fellows' kill is settled within 23 hours
    // and he shares in it as a kill, not an escape.
    Pass(23 * HourOfHunt);
    ASSERT_NE(LastResult(), nullptr);
    EXPECT_GT(LastResult()->PlayerDamage, 0);
    EXPECT_FALSE(LastResult()->Escaped());
}

TEST_F(TitansTest, WhatWasFoughtWithoutALineCountsAlsoAfterTheHuntAndIsPaidOnce) {
    for (const bool isCutOffAgain : {false, true}) {
        _server->Command("titan start 8 titan_desert");
        LeaveAFightAsTheHuntEnds();
        const BattleData& battle = *_player->State->Battling->BattleData;
        AutoPlayer hands(*battle.Logic, DeterministicRandom::WithSeed(2));
        // These blows and the finish below are applied without a connection, so they wait in the
        // player's log while the server knows just the first part of the fight.
        for (int32_t i = 0; i < 10; i++)
            _player->Apply(std::make_shared<PerformBattleActionOperation>(hands.NextAction()));
        const auto done = battle.Logic->GetBattleResult();
        const auto& all = static_cast<const TitanBattleResult&>(*done);
        _player->Apply(std::make_shared<FinishBattleOperation>());
        Pass(300);
        ASSERT_TRUE(LastResult() && LastResult()->TitanId == Hunt().Titan.Id);
        // Settled in his absence, the result holds less than the full damage, as the server has
        // not seen the last ten actions.
        EXPECT_LT(LastResult()->PlayerDamage, all.HealthDamageDone + all.ArmorDamageDone);

        _player->Connect(*_server);
        EXPECT_TRUE(_player->Pending.empty()) << "his last blows come first";
        // In the second round he drops out once more before sending anything. The withdrawn result
        // must still be replaced by exactly one complete result.
        if (isCutOffAgain) {
            _player->Disconnect();
            _player->Connect(*_server);
        }
        _player->Update();
        _player->Receive();
        ASSERT_EQ(_player->Pending.size(), 1);
        EXPECT_EQ(LastResult()->PlayerDamage, all.HealthDamageDone + all.ArmorDamageDone);
        EXPECT_EQ(LastResult()->DamageReceived, Hunt().Titan.DamageReceived);
        _player->TakeOver();
        _player->Update();
        // TestPlayer never resets Conflict, so this vouches for all exchanges so far and not just
        // the last one.
        EXPECT_FALSE(_player->Conflict);
    }
}

// Whatever comes between his return and the end of the battle.
TEST_F(TitansTest, WhoseLastBlowsAreAwaitedIsPaidOnceHoweverTheBattleEnds) {
    enum class End { KilledServer, DroppedBattle, LeftAlliance };
    for (const End end : {End::KilledServer, End::DroppedBattle, End::LeftAlliance}) {
        SCOPED_TRACE(static_cast<int32_t>(end));
        _server->Command("titan start 8 titan_desert");
        const std::string titanId = Hunt().Titan.Id;
        LeaveAFightAsTheHuntEnds();
        Pass(300);
        const std::filesystem::path record = _folder.Path / "world/TitanDirectory.json";
        // Keeps the titan record as it was while his result was handed out, before his return
        // changes it.
        const std::string before = ReadFile(record).value();
        // Counts results for this titan alone, so those from earlier rounds do not matter.
        // Stored() is asked each time, as the server may have been replaced in between.
        const auto results = [&] {
            return GLH::Count(Stored().PendingOperations, [&](const auto& pending) {
                const auto* result = dynamic_cast<const TitanResultPendingOperation*>(pending.get());
                return result && result->TitanId == titanId;
            });
        };
        ASSERT_EQ(results(), 1);
        _player->Connect(*_server);
        // Coming back takes the result away again until his last blows are in. From here on, each
        // ending must bring back exactly one.
        ASSERT_EQ(results(), 0);

        if (end == End::KilledServer) {
            _player->Disconnect();
            // The server has to be gone before the files are written, or it could overwrite them.
            // Putting back both the record and its copy leaves the titan directory older than the
            // rest of the world folder, as when a server dies between two writes.
            _server.reset();
            for (const char* copy : {"", ".copy"}) WriteFile(record.string() + copy, before);
            StartServer();
            _player->Connect(*_server);
        }
        if (end == End::LeftAlliance) Alliances(_server->World()).Dismiss(Alliance(), Stored());
        // One ending throws the battle away instead of finishing it, and he must be paid all the
        // same.
        if (end == End::DroppedBattle) {
            _player->Do(std::make_shared<ResetBattleDataOperation>());
        } else {
            Finish();
        }
        EXPECT_FALSE(_player->Conflict);
        EXPECT_EQ(results(), 1);
        _player->TakeOver();
        _player->Update();
        Pass(1);
        EXPECT_EQ(results(), 0);
    }
}

TEST_F(TitansTest, WhoStillFightsWhenItFallsIsPaidForTheWholeFight) {
    Start(Hunt().Titan);
    TakeSeed();
    Fight(5);
    _server->Command("titan kill");
    const int32_t before = Hunt().DamageOf(Stored().PlayerId);
    // The kill alone brings him no result while his battle is open; finishing adds the rest of his
    // damage first.
    EXPECT_EQ(LastResult(), nullptr);
    FightAndFinish();
    ASSERT_NE(LastResult(), nullptr);
    EXPECT_GT(LastResult()->PlayerDamage, before);
}

TEST_F(TitansTest, AnAttackThatCrossesAFellowsLastBlowCountsAndALaterOneCostsNothing) {
    TitanState seen;
    for (const bool isSettled : {false, true}) {
        _server->Command("titan start");
        seen = Hunt().Titan;
        // Sets the fellows' last blow directly, while seen keeps the titan as the client still
        // knows it. In the second round ten seconds pass, so the hunt is already settled when his
        // attack arrives.
        Hunt().Titan.DamageReceived = seen.MaxHealth;
        Hunt().KilledAt = _clock;
        if (isSettled) Pass(10);
        EXPECT_EQ(Hunt().Titan.Processed, isSettled);
        Start(seen);
        TakeSeed();
        FightAndFinish();
        Pass(10);
        ASSERT_TRUE(LastResult() && LastResult()->TitanId == seen.Id);
        EXPECT_GT(LastResult()->PlayerDamage, 0);
    }

    // The energy is read before the refused attack. The conflict replaces the local state with the
    // server's, which undoes whatever the start took from it.
    const int32_t energy = _player->State->TitanEnergy.GetCurrentAmount();
    Start(seen);
    ASSERT_TRUE(_player->Conflict);
    EXPECT_EQ(_player->State->TitanEnergy.GetCurrentAmount(), energy);
}

TEST_F(TitansTest, AnAttackThatCrossedTheLastBlowIsPaidAlsoWhenTheNextTitanHasCome) {
    const TitanState seen = Hunt().Titan;
    Hunt().Titan.DamageReceived = seen.MaxHealth;
    Hunt().KilledAt = _clock;
    Pass(10);
    Start(seen);
    TakeSeed();
    Fight(5);
    _player->Disconnect();
    Pass(24 * HourOfHunt);
    // Guards the point of the test: his fight belongs to a titan that is no longer the current
    // one, so his result must carry the old id.
    ASSERT_NE(Hunt().Titan.Id, seen.Id);
    _player->Connect(*_server);
    Finish();
    ASSERT_TRUE(LastResult() && LastResult()->TitanId == seen.Id);
    EXPECT_GT(LastResult()->PlayerDamage, 0);
}

TEST_F(TitansTest, WhoHasASecondFightOpenWhenHisAllianceDisbandsIsPaidOnce) {
    Start(Hunt().Titan);
    TakeSeed();
    FightAndFinish();
    Start(Hunt().Titan);
    Disband();
    Pass(1);
    ASSERT_TRUE(LastResult());
    // Fetches the result into the client, which can then take it over while the second battle is
    // still open. Finishing that battle must not produce another result.
    _player->Receive();
    _player->TakeOver();
    Finish();
    Pass(1);
    EXPECT_FALSE(LastResult());
}

TEST_F(TitansTest, TheLastFightCountsWholeAlsoWhenTheAllianceDisbandsInIt) {
    _server->Command("titan escape 10");
    Start(Hunt().Titan);
    TakeSeed();
    Fight(2);
    Pass(60);
    Disband();
    // The alliance is gone, but his result waits for the open battle. The ten actions that follow
    // must count too, so the total is read just before the finish.
    EXPECT_EQ(LastResult(), nullptr) << "he still fights";
    Fight(10);
    const auto done = _player->State->Battling->BattleData->Logic->GetBattleResult();
    const auto& all = static_cast<const TitanBattleResult&>(*done);
    Finish();
    Pass(1);
    ASSERT_NE(LastResult(), nullptr);
    EXPECT_EQ(LastResult()->PlayerDamage, all.HealthDamageDone + all.ArmorDamageDone);
}

TEST_F(TitansTest, WhoHasHitItIsPaidAlsoWhenHeOrTheWholeAllianceIsGoneBeforeTheEnd) {
    for (const bool isDisbanded : {false, true}) {
        _server->Command("titan start 8 titan_desert");
        Start(Hunt().Titan);
        TakeSeed();
        FightAndFinish();
        const std::string titan = Hunt().Titan.Id;
        _server->Command("titan escape 10");
        _server->Command("alliance kick");
        // Either the alliance's hunt is ended directly, or the minute carries the clock past the
        // titan's escape. He has already been kicked in both cases, and joins again below so the
        // next round can start.
        isDisbanded ? Titans(_server->World()).Disband(1) : Pass(60);
        ASSERT_TRUE(LastResult() && LastResult()->TitanId == titan);
        EXPECT_GT(LastResult()->PlayerDamage, 0);
        _server->Command("alliance join 1");
    }
}

TEST_F(TitansTest, WhoIsKickedAndTakenBackWhileHisFightIsOpenCanEndIt) {
    for (const bool isPaidBefore : {false, true}) {
        _server->Command("titan start 8 titan_desert");
        LeaveAFightAsTheHuntEnds();
        // In this round the hunt is settled before he is kicked, in the other he goes while it
        // still waits for his battle. Either way his finish must be accepted and close the battle.
        if (isPaidBefore) Pass(300);
        _server->Command("alliance kick");
        _server->Command("alliance join 1");
        _player->Connect(*_server);
        FightAndFinish();
        EXPECT_FALSE(_player->Conflict) << isPaidBefore;
        EXPECT_FALSE(_player->State->Battling->CurrentBattle()) << isPaidBefore;
    }
}

TEST_F(TitansTest, ATitanThatNewRulesHaveDroppedHoldsNothingUp) {
    Start(Hunt().Titan);
    TakeSeed();
    FightAndFinish();
    const std::string id = Hunt().Titan.Id;
    // Gives the running titan an id the rules do not know. The hunt must still be settled, and an
    // hour later the next titan must have come.
    Hunt().Titan.EnemyConfigId = "titan_of_old";
    Pass(22 * HourOfHunt + 10);
    ASSERT_NE(LastResult(), nullptr);
    Pass(HourOfHunt);
    EXPECT_NE(Hunt().Titan.Id, id);
}

TEST_F(TitansTest, TheSecondLootOfADayIsReduced) {
    // Both rounds fall on the same day and he finishes without a blow: 8 - 2 = 6 for the first, 6
    // / 2 = 3 for the second. The visible tier stays at 6.
    for (const int32_t tier : {6, 3}) {  // 8 stars, less 2 for no damage; then half
        _server->Command("titan start 8 titan_desert");
        Start(Hunt().Titan);
        Finish();
        _server->Command("titan kill");
        ASSERT_NE(LastResult(), nullptr);
        EXPECT_EQ(LastResult()->RewardTier, tier);
        EXPECT_EQ(LastResult()->PlayerVisibleRewardTier, 6);
    }
}

TEST_F(TitansTest, StrangersAndFalseClaimsAreRefused) {
    // Asks the server directly whether it would accept such a start; null means refused. The titan
    // is still untouched, so a claim of 1 damage is refused just like a negative one.
    const auto isAllowed = [this](const std::string& id, int32_t healthDamage, int32_t armorDamage) {
        StartTitanBattleOperation start;
        start.TitanId = id;
        start.InitialHealthDamage = healthDamage;
        start.InitialArmorDamage = armorDamage;
        return Titans(_server->World()).TargetOf(Stored(), start) != nullptr;
    };
    const TitanState titan = Hunt().Titan;
    EXPECT_TRUE(isAllowed(titan.Id, 0, 0));
    EXPECT_FALSE(isAllowed("titan_2_1", 0, 0));
    EXPECT_FALSE(isAllowed(titan.Id, -1000, 0));
    EXPECT_FALSE(isAllowed(titan.Id, 1, 0));
    EXPECT_FALSE(isAllowed(titan.Id, 0, 1));

    Start(titan);
    _server->Command("alliance kick");
    // He was kicked between start and finish without having struck, so no entry may appear in the
    // ranking.
    Finish();
    EXPECT_TRUE(Hunt().Ranking.empty());
    EXPECT_FALSE(isAllowed(titan.Id, 0, 0));
    GetTitanTopDamageListRequest request;
    request.TitanId = titan.Id;
    _player->Send(request);
    EXPECT_EQ(_player->Error, "titan.not_found");

    _server->Command("alliance join 2");
    _server->Command("titan start");
    // Even with the right id and no damage claimed, he may not attack the titan of the alliance he
    // has just joined.
    EXPECT_FALSE(isAllowed(Titans(_server->World()).Of(2)->Titan.Id, 0, 0));
}

}  // namespace
}  // namespace morvik
