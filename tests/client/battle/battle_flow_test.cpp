/*
 * Fights campaign battles with the client's connector and progress manager against a GameServer in
 * the same process, and disturbs them by kills, restarts and changed rules. BattleTable owns both
 * sides, the folder that serves as their disks, and a manual clock that they share. Moves are made
 * on the device first; Settle then runs frames until both sides have exchanged what they have and
 * agree on the version. Many tests play some moves, break something, and compare the final board,
 * rewards or result with what an undisturbed battle gives. What has been settled, saved or neither
 * before a kill decides which side still knows the moves.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "client/battle/battle_state_manager.h"
#include "client/progress/game_progress_manager_core.h"
#include "client/session/server_connector_core.h"
#include "core/json/json_text.h"
#include "core/time/game_time.h"
#include "devtools/in_process_link.h"
#include "net/messages/alliance_messages.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "tests/client/progress/installed_configuration.h"
#include "tests/engine/temporary_folder.h"

namespace morvik {
namespace {

const LevelId FirstLevel{"province_1", 0};

// One player's device and the local server, on a clock that stands still between frames.
class BattleTable {
public:
    // The clock comes first because both sides read it, and the server before the app, because
    // StartApp already logs in and settles.
    BattleTable() {
        Clock::Use(_clock);
        StartServer();
        StartApp();
    }
    // The app goes before the network whose links it holds, and the shared clock is taken away
    // last.
    ~BattleTable() {
        _app.reset();
        _network.StopServer();
        Clock::Use(nullptr);
    }

    GameProgressManagerCore& Manager() { return _app->Progress; }
    const GameProgress& State() { return Manager().CurrentProgress(); }
    // Looked up anew at each call: the reference points into the server's World and does not
    // outlive RestartServer.
    ServerPlayer& Player() { return Present(Server->World().FindPlayer(_app->Connector.PlayerId())); }

    // Without a chance to save anything.
    void KillAndRestart(double secondsLater = 0) {
        // The time passes while no app exists, so the new one meets the whole gap at its start.
        // Moves that were neither persisted nor settled are lost here.
        _app.reset();
        _clock->Advance(secondsLater);
        StartApp();
    }

    // The server starts anew, with the rules of the files.
    void RestartServer() {
        // The network holds a plain pointer to the server and must let go before the server is
        // destroyed; StartServer gives it the new one. The players' folder stays, but changes made
        // by ChangeRules do not.
        _network.StopServer();
        Server.reset();
        StartServer();
    }
    void ForgetEarlierRulesOfServer() { std::filesystem::remove_all(_folder / "players/configurations"); }
    void ForgetRulesOfDevice() { _app->Configuration->ClearCache(); }
    // Only the server has it so: the device has not saved the battle.
    void ChangeStoredBattle(const std::function<void(PveBattleData& battle)>& change) {
        // Edits the stored text, not the live object. The hash is computed again so that it fits
        // the changed state, and the live copy is dropped so that the server reads the text next
        // time. A PvE battle must be running, or the cast throws.
        const auto state = JsonHandler::Read<std::shared_ptr<GameProgress>>(Player().Progress);
        change(dynamic_cast<PveBattleData&>(*state->Battling->BattleData));
        Player().Progress = JsonHandler::Write(*state);
        Player().Hash = static_cast<int32_t>(JsonHandler::Hash(*state));
        Player().Live.reset();
    }
    // As "config" on the server's console; everybody who is there hears of it.
    void ChangeRules(const std::string& change) {
        // An empty change lets a test run its undisturbed case through the same steps.
        if (change.empty()) return;
        ASSERT_EQ(Server->Command("config " + change).find("ConfigId="), 0u);
    }

    // Lets both sides say all that they have to; the server must have reached the same state.
    void Settle() {
        // Thirty frames of 0.1 seconds, so each call also moves both sides three seconds on. The
        // clock is advanced and sampled before the updates, which then see one and the same time
        // within a frame.
        for (int frame = 0; frame < 30; frame++) {
            _clock->Advance(0.1);
            _clock->BeginFrame();
            SampleMonotonicClock();
            _network.Update();
            _app->Connector.Update();
            _app->Progress.Update(true);
        }
        ASSERT_TRUE(Manager().HasValidGameProgress());
        EXPECT_TRUE(Manager().GetUnsentOperations().empty());
        EXPECT_EQ(Manager().ProgressVersion(), Player().Version);
    }

    void StartFirstLevel() {
        bool started = false;
        // The start has to wait for the server, so the callback may not have run before Settle.
        // Several tests end with this call to show that nothing left over blocks a new battle.
        Manager().StartPveBattle(FirstLevel, 0, [&] { started = true; });
        EXPECT_FALSE(started);
        Settle();
        EXPECT_TRUE(started);
    }

    // The moves depend on the battle alone, so that a restart does not change them.
    void Play(size_t untilMoves = 1000) {
        // A new driver takes up the battle from the manager, wherever it stands. The limit is
        // compared with the length of the driver's list of actions; it is not a number of moves to
        // add.
        BattleStateManager driver(Manager());
        while (!driver.Logic().IsBattleFinished() && driver.BattleActions().size() < untilMoves) {
            AutoPlayer player(driver.Logic(), DeterministicRandom::WithState(driver.Logic().Random.GetState()));
            ASSERT_TRUE(driver.PerformAction(player.NextAction()));
        }
    }
    std::string Board() { return BattleStateManager(Manager()).Logic().GetDebugStatus(nullptr, true); }

    std::optional<GameServer> Server;
    std::vector<std::shared_ptr<const BattleResult>> Results;

private:
    // Progress is given plain pointers to the other three. As the last member it is destroyed
    // first, while they still exist.
    struct App {
        std::unique_ptr<ConfigurationManager> Configuration;
        std::unique_ptr<engine::Preferences> Saved;
        ServerConnectorCore Connector;
        GameProgressManagerCore Progress;
    };

    void StartServer() {
        // The server's seconds come from the same manual clock, so a gap between two app starts is
        // as long for the server as for the device.
        Server.emplace(GameServerSettings{.PlayersFolder = _folder / "players",
                                          .ConfigurationFolder = "assets/rules",
                                          .Now = [this] { return 800'000'000 + _clock->MonotonicMillis() / 1000; },
                                          .TakesStates = true});
        // The server was just built anew, so the network has to be pointed at it each time.
        _network.Server = &*Server;
    }
    void StartApp() {
        // Time learnt from the server by an earlier app must not leak into the new one, as it
        // would not in a new process.
        GameTime::Reset();
        _app = std::make_unique<App>();
        _app->Configuration = _installed.Start();
        _app->Saved = engine::Preferences::InFile(_folder / "progress");
        // Both the connector and the progress manager report here, so an error code from either
        // fails the test.
        const auto fail = [](const std::string& code) { ADD_FAILURE() << code; };
        SessionSurroundings session;
        session.Links = _network.Links();
        session.Configuration = _app->Configuration.get();
        session.Preferences = _installed.Preferences.get();
        session.ErrorOccurred = fail;
        _app->Connector.Start(std::move(session));
        _app->Connector.HandleMainServiceMessage<UpdateAllianceDataNotification>({});
        Manager().Start({&_app->Connector, _app->Configuration.get(), _app->Saved.get(), nullptr, fail});
        // A progress set for another reason fails the test: the device is meant to keep or catch
        // up its own state in these tests, not to have it replaced.
        Manager().OnProgressSet.SubscribeForever([](const GameProgress&, UpdateProgressReason reason) {
            EXPECT_TRUE(reason == UpdateProgressReason::NotChanged || reason == UpdateProgressReason::FastForward)
                << NameOf(reason);
        });
        // Subscribed before the login, because a battle left from an earlier run may be finished
        // during the start. Results belongs to the table and so keeps what earlier apps reported.
        Manager().OnBattleFinished.SubscribeForever(
            [this](const BattleFinishedEvent& event) { Results.push_back(event.BattleResult); });
        _app->Connector.OnAppInitCompleted();
        Manager().TriggerFullRefresh();
        Settle();
    }

    engine::TemporaryFolder _folder;
    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();
    InstalledConfiguration _installed{_folder / "client"};
    InProcessNetwork _network;
    std::unique_ptr<App> _app;
};

TEST(BattleFlowTest, TheCampaignsFirstLevelIsWonWithTheServersChance) {
    BattleTable table;
    const int32_t energy = table.State().PveEnergy.GetCurrentAmount();
    // A copy, so that drawing from it leaves the state as it is. Seeding from its next number is
    // what a device could foresee; the battle's random state must differ from that.
    DeterministicRandom foreseen = table.State().Random;
    table.StartFirstLevel();
    EXPECT_LT(table.State().PveEnergy.GetCurrentAmount(), energy);
    EXPECT_NE(table.State().Battling->BattleData->Random.State,
              DeterministicRandom::WithSeed(foreseen.NextInt()).State);

    table.Play();
    table.Manager().FinishBattleWithLevelUp(60'000);
    table.Settle();
    ASSERT_EQ(table.Results.size(), 1u);
    EXPECT_TRUE(table.Results[0]->IsVictory);
    EXPECT_FALSE(table.State().Battling->CurrentBattle());
    EXPECT_TRUE(table.Server->World().StateOf(table.Player()).Map->IsLevelCompleted(FirstLevel));
}

TEST(BattleFlowTest, ASecondStartPaysNothingUntilTheFirstHasOpened) {
    BattleTable table;
    // The callback fails the test if it runs, and the energy must stay the same. It is tried
    // twice: while the first start waits for the server, and once that battle is open.
    const auto startAgain = [&] {
        const int32_t energy = table.State().PveEnergy.GetCurrentAmount();
        table.Manager().StartPveBattle(FirstLevel, 0, [] { ADD_FAILURE(); });
        EXPECT_EQ(table.State().PveEnergy.GetCurrentAmount(), energy);
    };
    bool started = false;
    table.Manager().StartPveBattle(FirstLevel, 0, [&] { started = true; });
    startAgain();
    table.Settle();
    EXPECT_TRUE(started);
    startAgain();
    table.Play();
    table.Manager().FinishBattle({}, 60'000, false);
    table.StartFirstLevel();
}

TEST(BattleFlowTest, ABattleThatIsKilledAfterThreeMovesEndsLikeAnUndisturbedOne) {
    // After saving, the device alone knows the three moves; after sending, the server alone does.
    // Either way the restarted app must find the same board and reach the same end.
    enum class Disturbance { None, AfterSaving, AfterSending };
    const auto outcome = [](Disturbance disturbance) {
        BattleTable table;
        table.StartFirstLevel();
        table.Play(3);
        const std::string board = table.Board();
        if (disturbance == Disturbance::AfterSaving)
            table.Manager().PersistState();                            // the server has none of the moves
        if (disturbance == Disturbance::AfterSending) table.Settle();  // the device has none
        if (disturbance != Disturbance::None) table.KillAndRestart();
        EXPECT_TRUE(table.Manager().CanResumePendingBattle());
        EXPECT_EQ(table.Board(), board);
        table.Play();
        // Read before FinishBattle, which closes the battle that Board needs.
        const std::string end = table.Board();
        table.Manager().FinishBattle({}, 60'000, false);
        table.Settle();
        EXPECT_FALSE(table.Results.at(0)->Rewards.empty());
        return end + ToJsonText(JsonHandler::Write(table.Results.at(0)->Rewards));
    };
    const std::string undisturbed = outcome(Disturbance::None);
    EXPECT_EQ(outcome(Disturbance::AfterSaving), undisturbed);
    EXPECT_EQ(outcome(Disturbance::AfterSending), undisturbed);
}

// The first change touches no number that battles use, the second does. The tests below rely on
// that: an interrupted battle may go on under the one and is over under the other.
constexpr const char* SlowerEnergy = "other.logic.pveEnergy.productionIntervalSeconds 300";
constexpr const char* StrongerWeapons = "battle.damageDivisorForWeaponsPerMil 200";

TEST(BattleFlowTest, ABattleEndsByTheRulesThatItWasBegunWith) {
    const auto outcome = [](const char* change, bool isKilled) {
        BattleTable table;
        table.StartFirstLevel();
        table.Play(3);
        table.Settle();
        table.ChangeRules(change);
        table.Settle();
        // 3000 seconds are still within the time for restoring a battle; the test of the long
        // absence goes beyond it.
        if (isKilled) table.KillAndRestart(3000);
        table.Play();
        const std::string end = table.Board();
        table.Manager().FinishBattle({}, 60'000, false);
        table.Settle();
        // With the battle over, the new rules must be in force: 200 after StrongerWeapons,
        // something else otherwise. The names are compared as pointers, so pass the constants
        // themselves, not the same text again.
        EXPECT_EQ(table.State().Config->Battle->DamageDivisorForWeaponsPerMil == 200, change == StrongerWeapons);
        return end + ToJsonText(JsonHandler::Write(table.Results.at(0)->Rewards));
    };
    const std::string undisturbed = outcome("", false);
    EXPECT_EQ(outcome(SlowerEnergy, false), undisturbed);
    EXPECT_EQ(outcome(StrongerWeapons, false), undisturbed);
    EXPECT_EQ(outcome(SlowerEnergy, true), undisturbed);
}

TEST(BattleFlowTest, WhatWasFoughtWithoutALineIsTakenAfterSeveralNewRules) {
    BattleTable table;
    table.StartFirstLevel();
    table.Play(2);
    // The two moves are on the device alone. No frame runs between here and the kill, so the app
    // takes in neither of the two rule changes before it is gone.
    table.Manager().PersistState();
    table.ChangeRules(StrongerWeapons);
    table.ChangeRules(SlowerEnergy);
    table.KillAndRestart();
    table.StartFirstLevel();
    table.Play(2);
    table.ChangeRules("battle.damageDivisorForWeaponsPerMil 900");
    table.Settle();
    // The server falls back to the rules of its files in the middle of the second battle, so the
    // device has to follow a third change and then its withdrawal.
    table.RestartServer();  // and the maker has thought better of all of it
    table.Settle();
    table.Play();
    table.Manager().FinishBattle({}, 60'000, false);
    table.Settle();
    EXPECT_TRUE(table.Results.back()->IsVictory);
    EXPECT_EQ(table.State().Config->Battle->DamageDivisorForWeaponsPerMil,
              table.Server->World().Rules()->Battle->DamageDivisorForWeaponsPerMil);
    EXPECT_EQ(table.State().Config->PveEnergy.ProductionIntervalSeconds,
              table.Server->World().Rules()->PveEnergy.ProductionIntervalSeconds);
}

// Other numbers for battles come while the app is off: what was fought counts, and the rest is over.
TEST(BattleFlowTest, ABattleOfEarlierNumbersIsCountedAtTheNextStart) {
    for (const bool isWon : {false, true}) {
        // The battle's numbers become outdated in one of two ways: a restart withdraws the
        // stronger weapons that it began with, or they are introduced after it has begun. No
        // Settle follows, so the app learns of it at its next start.
        for (const bool isServerNew : {false, true}) {
            BattleTable table;
            if (isServerNew) table.ChangeRules(StrongerWeapons);
            table.Settle();
            table.StartFirstLevel();
            // A limit of 1000 plays the battle to its end and a win; after 2 moves it is still
            // open and counts as lost.
            table.Play(isWon ? 1000 : 2);
            table.Settle();
            isServerNew ? table.RestartServer() : table.ChangeRules(StrongerWeapons);
            table.KillAndRestart();
            EXPECT_FALSE(table.State().Battling->CurrentBattle());
            ASSERT_EQ(table.Results.size(), 1u);
            EXPECT_EQ(table.Results[0]->IsVictory, isWon);
            EXPECT_EQ(table.Server->World().StateOf(table.Player()).Map->IsLevelCompleted(FirstLevel), isWon);
            table.StartFirstLevel();
            // When the change came live the divisor is now 200; when the restart withdrew it, it
            // is not.
            EXPECT_EQ(table.State().Config->Battle->DamageDivisorForWeaponsPerMil == 200, !isServerNew);
        }
    }
}

// The app was installed anew, or the server has lost them. Both sides replay the battle under the rules of today.
TEST(BattleFlowTest, ABattleWhoseRulesAreLostIsReplayedAlike) {
    for (const char* change : {SlowerEnergy, StrongerWeapons}) {
        for (const bool isLostByServer : {false, true}) {
            SCOPED_TRACE(std::string(change) + (isLostByServer ? ", lost by the server" : ", lost by the device"));
            BattleTable table;
            table.ChangeRules(change);
            table.Settle();
            table.StartFirstLevel();
            table.Play(2);
            table.Settle();
            // Removed before the restart, so that the new server cannot load them. The restart
            // itself happens in both cases, since it makes the battle's rules the earlier ones.
            if (isLostByServer) table.ForgetEarlierRulesOfServer();
            table.RestartServer();
            if (!isLostByServer) table.ForgetRulesOfDevice();
            table.KillAndRestart(3000);
            // A battle that differs in energy alone goes on under today's rules; one with other
            // weapon numbers has been ended by the start.
            EXPECT_EQ(table.State().Battling->CurrentBattle() != nullptr, change == SlowerEnergy);
            if (table.State().Battling->CurrentBattle()) {
                table.Play();
                table.Manager().FinishBattle({}, 60'000, false);
                table.Settle();
            }
            table.StartFirstLevel();
        }
    }
}

TEST(BattleFlowTest, ABattleThatWasLeftTooLongIsLostAtTheNextStart) {
    BattleTable table;
    table.StartFirstLevel();
    table.Play(1);
    table.Settle();
    // The gap is exactly the limit, and the frames of the start carry it past. The limit is read
    // before the call, while the app still exists.
    table.KillAndRestart(table.State().Config->Battle->MaxBattleSecondsToRestorePvE);
    EXPECT_FALSE(table.State().Battling->CurrentBattle());
    ASSERT_EQ(table.Results.size(), 1u);
    EXPECT_FALSE(table.Results[0]->IsVictory);
}

// By the house's rules it counts as far as it can be replayed; other servers would refuse that at each start.
TEST(BattleFlowTest, ABattleThatCannotBeReplayedIsDroppedAndTheAppStarts) {
    for (const bool hasHouseRules : {true, false}) {
        SCOPED_TRACE(hasHouseRules);
        BattleTable table;
        if (!hasHouseRules) {
            // The restart lets the app begin under the changed rule before the battle is started.
            table.ChangeRules("other.logic.houseRules false");
            table.KillAndRestart();
        }
        table.StartFirstLevel();
        table.Play(1);
        table.Settle();
        table.ChangeStoredBattle([](PveBattleData& battle) {
            // A switch with coordinates far off the board, which no replay can carry out.
            battle.BattleActions.push_back(std::make_shared<SwitchElementsAction>(0, 0, -7, 99, 0, 0));
        });
        table.KillAndRestart();
        EXPECT_FALSE(table.State().Battling->CurrentBattle());
        EXPECT_FALSE(table.State().Battling->BattleReplayFailed());
        // The bool counts as a number here: one result under the house's rules, none without them.
        EXPECT_EQ(table.Results.size(), hasHouseRules);
        table.StartFirstLevel();
    }
}

// With the same update a full counter has got room, which a state only notices as time passes.
TEST(BattleFlowTest, ABattleWhoseLevelHasGoneIsDroppedAndTheAppStarts) {
    BattleTable table;
    // With a limit of 1 the counter is full after the three days below. RestartServer later brings
    // back the limit of the files, so the state has to cope with that and with the missing level
    // at one start.
    table.ChangeRules("other.logic.missions.maxSkips 1");
    table.KillAndRestart(3 * 86'400);
    table.StartFirstLevel();
    table.Play(1);
    table.Settle();
    table.RestartServer();
    table.ChangeStoredBattle([](PveBattleData& battle) { battle.LevelId = {"province_gone", 0}; });
    table.ForgetRulesOfDevice();
    table.KillAndRestart();
    EXPECT_FALSE(table.State().Battling->CurrentBattle());
    table.StartFirstLevel();
}

TEST(BattleFlowTest, WhoCatchesABrokenRuleGoesOnWithTheLastGoodState) {
    BattleTable table;
    table.StartFirstLevel();
    table.Play(2);
    const std::string board = table.Board();
    // The exception may leave the state half changed, so the caller has to restore before going
    // on. The two moves were neither saved nor sent, yet the restored board must contain them.
    EXPECT_THROW(table.Manager().PerformBattleAction(std::make_shared<UseHeroSpecialAction>(0, 0, 9, 0, true)),
                 GameLogicException);
    table.Manager().RestoreLastGoodProgress();
    EXPECT_TRUE(table.Manager().HasValidGameProgress());
    EXPECT_EQ(table.Board(), board);
    table.Play();
    table.Manager().FinishBattle({}, 1, false);
    table.Settle();
}

TEST(BattleFlowTest, TheDriverStampsItsClocksAndShowsARefusedSwitch) {
    struct Switches : DummyBattleTransitionHandler {
        void SwitchElements(Position, Position, bool) override { Count++; }
        int32_t Count = 0;
    } shown;
    BattleTable table;
    table.StartFirstLevel();
    BattleStateManager driver(table.Manager());
    driver.Initialize(shown);
    // The clock stands still as no frame runs in this test from here on, so a start 90 seconds
    // back gives stamps of exactly 90'000.
    driver.InitializeTimers(-90'000);
    // The two places are not neighbours. The refused switch is still shown, with two calls of the
    // handler in all, but must leave no operation to be sent.
    driver.OnElementsSwitched({0, 0}, {4, 4}, false);
    driver.OnUseHeroSpecial(0, 0, true, false);
    EXPECT_EQ(shown.Count, 2);
    EXPECT_TRUE(table.Manager().GetUnsentOperations().empty());

    driver.MakeNextAutoMove(-1);
    ASSERT_EQ(driver.BattleActions().size(), 1u);
    EXPECT_EQ(driver.BattleActions()[0]->UptimeMillis, 90'000);
    EXPECT_EQ(driver.BattleActions()[0]->TickMillis, 90'000);
    EXPECT_EQ(driver.BattleData().AutoMovesCount(), 1);
}

}  // namespace
}  // namespace morvik
