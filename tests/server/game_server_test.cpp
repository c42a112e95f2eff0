/*
 * Drives a whole game server inside the test process, with simulated clients on one side and the
 * files it leaves on disk on the other. A client runs an operation on its own state and logs it,
 * then sends the log; the server runs the same rules and answers with an acknowledgement or with a
 * conflict that carries its own state. What the server starts by itself reaches the client as
 * pending operations, which the client takes over and sends back as an operation. The fixture
 * gives each test a new folder and a clock that only the test moves, and restarting builds a new
 * server over the same folder, so whatever survives must have come from disk. Many tests therefore
 * end by comparing the stored progress with the client's state.
 */
#include "server/game_server.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/root_pending_operations.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/checksum.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "net/messages/messages.h"
#include "net/messages/quest_messages.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_operations.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/operation.h"
#include "rules/state/operation_rules.h"
#include "rules/state/operation_type.h"
#include "rules/state/root_operations.h"
#include "server/events/event_standings.h"
#include "tests/rules/earlier_rules.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {

// Costs a gem and, once the server has given a seed, pays some. Under the one type that has no rule of its own.
class DrawOperation : public OperationOf<OperationType::CustomerCare> {
    POLYMORPHIC_MODEL(DrawOperation, Operation)
};
// The seed is inherited, so there is nothing of its own to list.
MODEL_MEMBERS(DrawOperation) = {};

namespace {

using testing::ElementsAre;

// Runs twice for one draw. Without a seed it takes one gem and asks for randomness; with the seed
// it only pays out, at least 10, and the gem is not taken again. The state keeps gems under the
// name Gold.
OperationResult Draw(GameProgress& state, const DrawOperation& operation) {
    if (operation.HasRandom()) {
        state.AddGold(operation.GetServerRandom().NextInt(10, 100));
        return OperationResult::Ok;
    }
    state.AddGold(-1);
    return OperationResult::NeedRandom;
}

// The amount ends up in the state's Gold, which is why the tests read that field into variables
// called gems. A negative amount takes gems away, and one larger than the player can pay makes the
// rule fail.
std::shared_ptr<Operation> Gems(int32_t amount) {
    auto operation = std::make_shared<DonateOperation>();
    operation->Gems = amount;
    return operation;
}

using Player = TestPlayer;

// GoogleTest builds this anew for each test, so the folder, the clock and the server are never
// shared between two of them. The rule for DrawOperation is the exception, as it lives in a table
// for the whole process.
class GameServerTest : public testing::Test {
protected:
    GameServerTest() {
        // The constructor runs once per test, but the table of rules is a singleton. A static
        // local is initialised on the first pass only, so the rule is added a single time however
        // many tests run.
        static const bool once = [] {
            OperationRules::Instance().Add<DrawOperation>(
                [](GameProgress& state, auto& operation) { return Draw(state, operation); });
            return true;
        }();
        // The variable exists for its initialisation alone; this keeps the compiler from warning
        // that it is unused.
        static_cast<void>(once);
        Start();
    }

    // Emplacing destroys the running server before the new one is built, so the two never work on
    // the folder together. The clock is read through the lambda and may be moved at any time,
    // whereas Uptime and BootId are handed over here: a test that sets them has to call Start
    // again.
    void Start() {
        Server.emplace(GameServerSettings{.PlayersFolder = Folder.Path,
                                          .ConfigurationFolder = "assets/rules",
                                          .Now = [this] { return Clock; },
                                          .ForDevelopers = true,
                                          .Uptime = Uptime,
                                          .BootId = BootId});
    }
    // The player lets go of the old server first, since Start destroys it. His own state and log
    // stay as they are, so he comes back with whatever was not acknowledged.
    void Restart(Player& player) {
        player.Disconnect();
        Start();
        player.Connect(*Server);
    }

    // The server's own copy, from disk.
    JsonNode Stored(const Player& player) const { return PlayerStore(Folder.Path).Find(player.DeviceId)->Progress; }

    // Members are destroyed in reverse order. The server is declared last and so goes first, while
    // the folder and the clock that it uses still exist.
    ScratchFolder Folder;
    // In seconds, counted from the start of the year 2000: the test with the clock that stands in
    // 1970 uses -946'684'800.
    int64_t Clock = 830'000'000;
    // Empty unless a test sets it, as the tests about wrong system clocks do.
    std::function<int64_t()> Uptime;
    std::string BootId;
    // Optional, so that a test can also have no server at all for a while, and change files or the
    // clock in the meantime.
    std::optional<GameServer> Server;
};

TEST_F(GameServerTest, RegistersAndPlays) {
    Player player(*Server, Clock);
    EXPECT_EQ(player.Frames.size(), 7u);  // the client had no part of the configuration
    EXPECT_EQ(player.Frames.back(), "RegistrationResponse");
    const int32_t gems = player.State->Gold;

    Clock += 3600;
    // Apply only runs and logs the operation, and Do adds another and sends. Both travel in one
    // update, hence one answer, and the version rises by one for each operation: from 0 to 2.
    player.Apply(Gems(5));
    player.Do(Gems(7));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(player.Version, 2);
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));
    EXPECT_EQ(player.State->Gold, gems + 12);
    // With nothing new to send, an update is still answered as a success.
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
}

TEST_F(GameServerTest, AnswersAgainWhatWasAppliedAlready) {
    Player player(*Server, Clock);
    // The server applies and keeps the operations, but the client never hears of it. It must
    // therefore send them again, and the server must recognise them.
    Server->Faults.LoseConnectionBeforeAnswer = 1;
    // Gives 499 operations. The one below makes 500, and the one after the restart brings the
    // version to 501, so none of those sent twice has counted twice.
    for (int i = 1; i < 500; i++) player.Apply(Gems(i));
    player.Do(Gems(5));
    EXPECT_TRUE(player.Frames.empty());
    EXPECT_TRUE(player.Closed());

    Restart(player);
    EXPECT_THAT(player.Frames, ElementsAre("LoginResponse"));
    player.Do(Gems(7));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(player.Version, 501);
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));
}

// Each case begins with a player at version 2 on both sides.
TEST_F(GameServerTest, EndsInAConflictWithItsOwnState) {
    struct Case {
        const char* Name;
        std::function<void(Player&)> Prepare;
        UpdateProgressReason Reason;
        // Zero means that the server asks for no details and gives no conflict id. Otherwise this
        // is the version at which the two sides part: 2 for the base itself, 3 for the first
        // operation after it.
        int32_t ConflictVersion;
        // The version that the client ends with, after taking over the server's state. It is above
        // 2 only where operations before the faulty one were accepted.
        int32_t Version = 2;
    };
    const Case cases[] = {
        {"an older client", [](Player& player) { player.Version = 1; }, UpdateProgressReason::FastForward, 0},
        {"another past",
         [](Player& player) {
             // The client claims to have been at version 1 and to have done something else than
             // the server has on record as the second step. These gems would be lost with the
             // server's state, so it is a conflict of histories and no mere catching up.
             player.Version = 1;
             player.Apply(Gems(8));
         },
         UpdateProgressReason::HistoryConflict, 0},
        {"another past, but nothing that the player would miss",
         [](Player& player) {
             // The same fork as in the case before, but a change of rules is nothing that a player
             // would miss, so he is simply brought forward.
             player.Version = 1;
             player.Apply(std::make_shared<ConfigUpdatedOperation>(7));
         },
         UpdateProgressReason::FastForward, 0},
        {"another past, but for a purchase that the store delivers again",
         [](Player& player) {
             player.Version = 1;
             const auto delivery = std::make_shared<PurchaseProductOperation>();
             delivery->TransactionId = "transaction-7";
             // Goes straight into the log and is not run on the client's state. The server can
             // decide on the transaction without it.
             player.Log.push_back(delivery);
         },
         UpdateProgressReason::FastForward, 0},
        {"an unknown past", [](Player& player) { player.Version = 3; }, UpdateProgressReason::HistoryConflict, 0},
        {"a past that is long forgotten", [](Player& player) { player.Version = -2'147'483'647; },
         UpdateProgressReason::FastForward, 0},
        {"a past that is long forgotten, and something since",
         [](Player& player) {
             // Next to the lower end of int32_t. The distance from version 2 would be
             // 2'147'483'649, which is more than an int32_t holds, so it must not be reckoned in
             // that type.
             player.Version = -2'147'483'647;
             player.Apply(Gems(8));
         },
         UpdateProgressReason::HistoryConflict, 0},
        {"another state", [](Player& player) { player.Hash++; }, UpdateProgressReason::StateConflict, 2},
        {"another outcome",
         [](Player& player) {
             player.Apply(Gems(1));
             player.Apply(Gems(2));
             // Spoils the second of three operations. The first is kept, giving version 3 and one
             // gem more; the conflict is reported at 4, and the third operation is dropped
             // together with the second.
             player.Log.back()->Hash++;
             player.Apply(Gems(3));
         },
         UpdateProgressReason::StateConflict, 4, 3},
        {"a rule that fails",
         [](Player& player) {
             player.Apply(Gems(1));
             // Logged without being run. The gem before it is still accepted, so the client ends
             // at version 3 with the conflict at 4.
             player.Log.push_back(Gems(-1'000'000));
             // A wrong time would end in Error as well. With a valid one, only the failing rule
             // can be the reason.
             player.Log.back()->Time = player.State->Time;
         },
         UpdateProgressReason::Error, 4, 3},
        {"a time before the last one",
         [](Player& player) {
             player.Apply(Gems(1));
             player.Log.back()->Time--;
         },
         UpdateProgressReason::Error, 3},
        {"a time a minute ahead",
         [this](Player& player) {
             // The operation is stamped while the clock is a minute ahead, and the clock is back
             // before the update is sent. To the server it comes from the future.
             Clock += 60;
             player.Apply(Gems(1));
             Clock -= 60;
         },
         UpdateProgressReason::Error, 3},
        {"a seed of the client's own",
         [](Player& player) {
             auto draw = std::make_shared<DrawOperation>();
             // A seed has to reach the client in a pending operation. One that an operation simply
             // brings along is refused, or players could choose their luck.
             draw->RandomSeed = 5;
             player.Apply(draw);
         },
         UpdateProgressReason::Error, 3},
        {"an unknown pending operation",
         [](Player& player) {
             // The server never gave out this popup, so taking it over cannot be accepted.
             player.Pending = {std::make_shared<ShowPopupPendingOperation>("7", "key")};
             player.TakeOver();
         },
         UpdateProgressReason::Error, 3},
        {"an unknown configuration", [](Player& player) { player.Apply(std::make_shared<ConfigUpdatedOperation>(7)); },
         UpdateProgressReason::Error, 3},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        // A new player for each case on the same server, so that no case begins with what an
        // earlier one left behind.
        Player player(*Server, Clock);
        player.Apply(Gems(5));
        player.Do(Gems(7));
        const int32_t gems = player.State->Gold;
        test.Prepare(player);
        player.Update();
        ASSERT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
        EXPECT_EQ(player.Conflict->Reason, test.Reason);
        // The id is there just when the server wants the details of the conflict.
        EXPECT_EQ(player.Conflict->ConflictId.has_value(), test.ConflictVersion != 0);
        EXPECT_EQ(player.Conflict->ConflictVersion, test.ConflictVersion);
        EXPECT_EQ(player.Version, test.Version);
        // Each accepted operation in these cases gives one gem, so the gold follows from the
        // version: at version 3 it is gems + 3 - 2, one more than before.
        EXPECT_EQ(player.State->Gold, gems + test.Version - 2);

        // After a conflict the client has the server's state and can go on from there at once.
        player.Do(Gems(1));
        EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    }
}

TEST_F(GameServerTest, AnUpdateMayReckonHashesOtherwise) {
    Player player(*Server, Clock);
    player.Do(Gems(5));
    const int32_t gems = player.State->Gold;
    Server->World().Players().front()->Hash += 1000;  // as the earlier build did
    // Both sides are moved by the same amount, so they agree with each other but no longer with
    // what this build reckons from the state.
    player.Hash += 1000;
    for (int i = 0; i < 2; i++, Clock++) {
        player.Apply(Gems(1));
        // The hash after each operation is off as well, as it would be had the client played under
        // the earlier build.
        player.Log.back()->Hash += 1000;
    }
    Restart(player);
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse")) << "what was done before is not lost";
    player.Do(Gems(1));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(Stored(player).GetField("gold").Long(), gems + 3);

    // This time only the server's record is off, while the client already has the hash that this
    // build reckons. That must not count as a conflict either.
    Server->World().Players().front()->Hash += 1000;
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse")) << "who has got the state anew knows this one";
    player.Apply(Gems(1));
    // The leniency has an end. Once both sides are in step, a hash that is off by one is a
    // conflict again.
    player.Log.back()->Hash++;
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
}

// The state itself may have the same hash in both builds, and what comes of an operation another.
TEST_F(GameServerTest, TakesWhatWasDoneWithoutALineBeforeAnUpdate) {
    Player player(*Server, Clock);
    player.Do(Gems(5));
    const int32_t gems = player.State->Gold;
    // The two operations that follow are done offline. Unlike in the test before, the hash of the
    // base is right on both sides and only those of the operations differ.
    player.Disconnect();
    for (int i = 0; i < 2; i++, Clock++) {
        player.Apply(Gems(1));
        player.Log.back()->Hash += 1000;
    }
    Restart(player);
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    player.Do(Gems(1));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(Stored(player).GetField("gold").Long(), gems + 3);
}

TEST_F(GameServerTest, RulesThatAnEarlierBuildHasKeptAreTheHouses) {
    const ClientConfigAndId earlier = AsAnEarlierBuildKeptThem(ReadDefaultConfigAndId("assets/rules", "", Clock));
    // The id is signed, but the file is named after its unsigned value: an id of -1 would give
    // 4294967295. The server is already running here, so it has to find the file when an operation
    // names the id.
    WriteBinary(earlier, Folder.Path / "configurations" / std::to_string(static_cast<uint32_t>(earlier.ConfigId())),
                true);
    Player player(*Server, Clock);
    player.Do(std::make_shared<ConfigUpdatedOperation>(earlier.ConfigId()));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    const auto rules = Server->World().StateOf(*Server->World().Players().front()).Config;
    EXPECT_TRUE(rules->HouseRules);
    EXPECT_EQ(rules->HeroClass->TalentsFromPromotion, 4) << "what he has learnt without a line is not refused";
}

TEST_F(GameServerTest, TakesDevelopersOperationsOnlyWhereItWasToldTo) {
    // Only the first three settings are given. Whatever allows developers' operations is left at
    // its default, which refuses them.
    Server.emplace(GameServerSettings{Folder.Path, "assets/rules", [this] { return Clock; }});
    Player player(*Server, Clock);
    const int32_t gems = player.State->Gold;
    player.Do(Gems(1000));
    ASSERT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
    // The client had already added the 1000 gems to its own state; the conflict has taken them
    // back.
    EXPECT_EQ(player.State->Gold, gems);
    player.Do(std::make_shared<StartAutomaticTestingOperation>());  // it makes the state's chance begin anew
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
}

TEST_F(GameServerTest, TakesNewPlayersAtAPaceThatNoDiskMinds) {
    // Registers a new player who is gone at the end of the expression. An empty error means that
    // he was accepted.
    const auto isTaken = [&] { return Player(*Server, Clock).Error.empty(); };
    int32_t taken = 0;
    while (taken < 200 && isTaken()) taken++;
    // The clock does not move during the loop, so these are the registrations allowed at one
    // moment. The bound of 200 only ends the loop should there be no limit.
    EXPECT_EQ(taken, 100);
    Clock += 3600;
    EXPECT_TRUE(isTaken());
}

// What is kept of a player grows by his play alone.
TEST_F(GameServerTest, TakesNeitherTeamsNorOperationsWithoutEnd) {
    Player player(*Server, Clock);
    const auto isTaken = [&](const std::shared_ptr<Operation>& operation) {
        // The conflict of an earlier call would otherwise still be there and make this operation
        // look refused.
        player.Conflict.reset();
        player.Do(operation);
        return !player.Conflict;
    };
    const auto naming = [](const std::string& teamId, const std::string& name) {
        auto operation = std::make_shared<UpdateTeamNameOperation>();
        operation->TeamId = teamId;
        operation->TeamName = name;
        return operation;
    };
    EXPECT_TRUE(isTaken(naming("main_1", "Owls")));
    EXPECT_TRUE(isTaken(naming("legends_quest", "Larks")));
    // An id that belongs to no current event is accepted: what limits these names is their length
    // and their number.
    EXPECT_TRUE(isTaken(naming("of a past event", "Jays")));
    EXPECT_FALSE(isTaken(naming("main_1", std::string(1000, 'a'))));
    EXPECT_FALSE(isTaken(naming(std::string(1000, 'a'), "Owls")));
    // Each round names another team, so the record grows by one entry a time. The test fixes no
    // exact limit, only that one is reached before 300.
    int32_t named = 0;
    while (named < 300 && isTaken(naming("main_" + std::to_string(1000 + named), "Owls"))) named++;
    EXPECT_LT(named, 300);

    const auto crowd = std::make_shared<UpdateMainTeamsOperation>();
    crowd->Teams = player.State->Heroes->GetMainTeams();
    // The same object is sent twice. As it stands it repeats the teams that the player has, which
    // is allowed; with one member too many it is refused.
    EXPECT_TRUE(isTaken(crowd));
    crowd->Teams[1].TeamMembers.resize(TeamDefinition::Size + 1);
    EXPECT_FALSE(isTaken(crowd));

    const auto gift = std::make_shared<DonateOperation>();
    gift->DailyGoldOfferIdForCounter = std::string(200'000, 'a');
    // The text would be kept with the player's state, so an operation that is valid otherwise is
    // refused for its size.
    EXPECT_FALSE(isTaken(gift));
    // A refusal does not lock the player out: an ordinary operation is taken right afterwards.
    EXPECT_TRUE(isTaken(Gems(5)));
}

TEST_F(GameServerTest, KeepsTheDetailsOfAConflict) {
    Player player(*Server, Clock);
    // Makes the next update end in a conflict although both sides agree.
    Server->Command("conflict");
    player.Apply(Gems(5));
    ConflictDetailsRequest details;
    // Written before the update, because the conflict replaces the client's state with the
    // server's. Afterwards the five gems would be gone from it.
    details.Progress = JsonHandler::Write(*player.State);
    player.Update();
    EXPECT_EQ(player.Conflict->Reason, UpdateProgressReason::StateConflict);
    // Used as a file name in the folder of conflicts, this id would lead one level up, to the
    // players' files. The check at the end looks for exactly that file.
    details.Id = "../" + *player.Conflict->ConflictId;
    player.Send(details);
    details.Id = *player.Conflict->ConflictId;
    player.Send(details);
    const auto report = ReadFile(Folder.Path.string() + "/conflicts/0.json");
    ASSERT_TRUE(report);
    EXPECT_EQ(ParseJson(*report).GetField("client"), details.Progress);
    EXPECT_EQ(ParseJson(*report).GetField("server"), JsonHandler::Write(*player.State));
    EXPECT_FALSE(std::filesystem::exists(Folder.Path / (details.Id + ".json")));
}

TEST_F(GameServerTest, GivesSeedsThatAreTakenOverOnce) {
    Player player(*Server, Clock);
    player.Do(std::make_shared<DrawOperation>());
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse", "PendingOperationsNotification"));
    ASSERT_EQ(player.Pending.size(), 1u);
    // The draw was the player's first operation, and the seed names the version that it made.
    EXPECT_EQ(static_cast<const ContinueWithRandomPendingOperation&>(*player.Pending[0]).ProgressVersion, 1);

    // Emptied, so that whatever is pending below has been sent again by the server, from what it
    // had stored.
    player.Pending.clear();
    Restart(player);
    EXPECT_THAT(player.Frames, ElementsAre("LoginResponse", "PendingOperationsNotification"));
    player.Send(GetProgressRequest());
    EXPECT_THAT(player.Frames, ElementsAre("GetProgressResponse", "PendingOperationsNotification"));
    const int32_t gems = player.State->Gold;
    // A copy for the second attempt further down, since taking over uses up the player's own list.
    const auto pending = player.Pending;
    player.TakeOver();
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_GE(player.State->Gold, gems + 10);
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));

    // The seed has been used and the server no longer has it on its list. Taking it over again
    // would pay twice, so it ends in a conflict.
    player.Pending = pending;
    player.TakeOver();
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
}

TEST_F(GameServerTest, DropsWhatCannotBeApplied) {
    Player player(*Server, Clock);
    // The middle one asks for more gems than the player has, so it cannot be applied.
    for (const char* gift : {"donate gems 5", "donate gems -100000", "donate gems 7"}) Server->Command(gift);
    player.Send(GetProgressRequest());
    // The exchange leaves the player's list empty. If it is still empty after the restart, the
    // server has struck off all three, including the one that was left out of the batch.
    const auto batch = std::make_shared<ApplyPendingOperationsOperation>(std::exchange(player.Pending, {}));
    ASSERT_EQ(batch->Operations.size(), 3u);
    batch->Operations.erase(batch->Operations.begin() + 1);  // as the client does
    player.Do(batch);
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));
    Restart(player);
    EXPECT_TRUE(player.Pending.empty());
}

TEST_F(GameServerTest, SummonsWithWhatWasReallySpent) {
    Player player(*Server, Clock);
    // Gems to pay for the summon.
    player.Apply(Gems(1000));
    auto summon = std::make_shared<PurchaseProductWithRandomOperation>();
    summon->ProductId = "lottery_hero";
    player.Apply(summon);
    // Applying has filled in the time and the cost, and the log holds this same object. Changing
    // it now makes the client claim a purchase in the future, paid with a ticket that it did not
    // use.
    summon->PurchaseTime = Clock + 1000;
    const auto spent = summon->EntitiesSpent;
    summon->EntitiesSpent = {{{EntityType::Item, "lottery_special_legendary_hero", 1}}};
    player.Update();

    ASSERT_EQ(player.Pending.size(), 1u);
    const auto& pending = static_cast<const ContinueWithRandomPendingOperation&>(*player.Pending[0]);
    const auto outcome = std::static_pointer_cast<PurchaseProductWithRandomOperation>(pending.Continuation);
    // The continuation is built from what the server reckoned itself; neither of the two claims
    // got through.
    EXPECT_EQ(outcome->EntitiesSpent, spent);
    EXPECT_EQ(outcome->PurchaseTime, Clock);
    player.TakeOver();
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(outcome->EntitiesReceived.at(0).Type, EntityType::Hero);
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));
}

TEST_F(GameServerTest, WelcomesBackWhoWasAwayForLong) {
    Player player(*Server, Clock);
    // One second short of the limit. Logging in at this point does not start the count anew, or
    // the second login, a single second later, would not reach it.
    Clock += Server->World().Rules()->Shop->ReturningUserTimeToTriggerSeconds - 1;
    player.Connect(*Server);
    EXPECT_TRUE(player.Pending.empty());
    Clock++;
    player.Connect(*Server);
    ASSERT_EQ(player.Pending.size(), 1u);
    EXPECT_EQ(player.Pending[0]->OperationType(), PendingOperationType::MarkAsReturningUser);
}

TEST_F(GameServerTest, TakesAGuessedSeed) {
    Player first(*Server, Clock);
    first.Do(std::make_shared<DrawOperation>());
    first.Disconnect();
    Start();  // gives the same seeds again

    Player player(*Server, Clock);
    player.Apply(std::make_shared<DrawOperation>());
    // The seed comes from the other player, who got the same one from the server before. The draw
    // and its seed thus go out in one update, before the server has sent this player anything.
    player.Pending = first.Pending;
    player.TakeOver();
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
}

TEST_F(GameServerTest, ChangesRulesWhereTheClientDid) {
    const auto food = [](int32_t amount) {
        auto operation = std::make_shared<DonateOperation>();
        operation->Food = amount;
        return operation;
    };
    Player player(*Server, Clock);
    const int32_t firstId = player.State->ConfigId;
    player.Apply(food(100'000));
    const int32_t full = player.State->Food;
    const std::string answer =
        Server->Command("config other.logic.base.initialFoodStorageCapacity " + std::to_string(2 * full));
    // The answer has the form ConfigId=number, so the id is what follows the equals sign.
    const int32_t secondId = std::stoi(answer.substr(answer.find('=') + 1));
    player.Receive();
    EXPECT_THAT(player.Frames, ElementsAre("ConfigChangedNotification"));
    player.Apply(food(1000));  // before the client has told that it uses the new rules
    player.Apply(std::make_shared<ConfigUpdatedOperation>(secondId));
    player.Do(food(1000));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    // One gift under the old rules and one under the new, with the change of rules between them in
    // the same update: both count.
    EXPECT_EQ(player.State->Food, full + 2000);

    // The restarted server has the rules of the files. What was done under the others still counts.
    player.Apply(food(1000));
    // The rules set by command are not those of the files, so the client is told of a change once
    // more and has to go back to the first id.
    Restart(player);
    EXPECT_THAT(player.Frames, ElementsAre("ConfigChangedNotification", "LoginResponse"));
    player.Do(std::make_shared<ConfigUpdatedOperation>(firstId));
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(Stored(player).GetField("food"), JsonNode(full + 3000));

    // The name lacks an "o". A misspelt name is an error and does not quietly become a setting
    // that nothing reads.
    EXPECT_THAT(Server->Command("config other.logic.base.initialFodStorageCapacity 1"), testing::StartsWith("error:"));
}

TEST_F(GameServerTest, StaysInStepThroughAFarmTenSummonsAndALevel) {
    Player player(*Server, Clock);
    // Sends one operation given as JSON, takes over whatever the server sends back, such as the
    // outcome of a summon, and then checks that both sides still hold the same state. A failure
    // names the step by its members.
    const auto play = [&](const std::string& members) {
        player.Do(
            JsonHandler::Read<std::shared_ptr<Operation>>(ParseJson(R"({"hash": 0, "time": 0, )" + members + "}")));
        if (!player.Pending.empty()) player.TakeOver();
        player.Update();
        EXPECT_FALSE(player.Conflict) << members;
        // Compared inside EXPECT_TRUE, so a failure does not print two whole states.
        EXPECT_TRUE(JsonHandler::Write(*player.State) == Stored(player)) << members;
    };
    play(R"("operationType": "CompleteTutorial", "tutorial": "Onboarding")");
    play(R"("operationType": "CreateBuilding", "type": "Farm", "slot": "area1_a3")");
    // Ten hours, in which the farm produces the food collected next.
    Clock += 36'000;
    play(R"("operationType": "CollectResources", "slot": "area1_a3")");
    EXPECT_GT(player.State->Food, 5000);
    player.Do(Gems(5000));
    const auto& heroes = player.State->Heroes->OwnedIdToHeroDefinitions;
    const int32_t before = heroes.Count();
    play(R"("operationType": "PurchaseProductWithRandom", "productId": "lottery_hero_bulk", "purchaseTime": )" +
         std::to_string(Clock));
    ASSERT_EQ(heroes.Count(), before + 10);
    play(R"("operationType": "LevelUpHero", "ownedHeroIdToLevelUp": "1", "ownedHeroIdsToSacrifice": [")" +
         heroes.Entries().back().Key + "\"]");
    EXPECT_GT(heroes.Item("1")->HeroDefinition.Level, 1);
}

TEST_F(GameServerTest, PutsADamagedFileAside) {
    Player player(*Server, Clock);
    const std::string path = Folder.Path.string() + "/" + player.DeviceId + ".json";
    player.Disconnect();
    // Readable JSON, but with a number where the device's id should be. It is written after the
    // disconnect, because leaving makes the server write the player's files.
    WriteFile(path, "{\"deviceId\": 5}");
    // With an empty copy there is nothing to fall back on.
    WriteFile(path + ".copy", "");
    Restart(player);
    EXPECT_EQ(player.Error, "unknown_device");
    // The content is kept under another name and not thrown away, while the player himself is
    // unknown from now on.
    EXPECT_EQ(ReadFile(path + ".damaged"), "{\"deviceId\": 5}");
    EXPECT_FALSE(ReadFile(path));
}

TEST_F(GameServerTest, OfFileAndCopyTheOneCountsThatKnowsMore) {
    Player player(*Server, Clock);
    player.Do(Gems(1));
    player.Do(Gems(2));
    // Includes both gifts. Where only the last one is lost, the expected value is two less.
    const int64_t gold = player.State->Gold;
    const std::string file = Folder.Path.string() + "/" + player.DeviceId + ".json", log = file + ".log",
                      copy = file + ".copy", copysLog = copy + ".log";
    std::map<std::string, std::string> whole;
    // Both the file and its copy have a log of their own, so there are four files to spoil in
    // turn.
    for (const std::string& path : {file, log, copy, copysLog}) whole[path] = ReadFile(path).value();
    std::string torn = whole[log], damaged = torn;
    // Cuts off the end of the last line, as when the process is killed while writing.
    torn.resize(torn.size() - 9);
    // Turns the first "gold" into "hold". The text stays as long as it was and well formed, so the
    // damage is not to be seen from its shape.
    damaged[damaged.find("gold")]++;

    const std::tuple<const char*, std::map<std::string, std::string>, int64_t> cases[] = {
        {"all sound", {}, gold},
        {"an empty log", {{log, ""}}, gold},
        {"a torn line", {{log, torn}}, gold},
        {"a damaged line", {{log, damaged}}, gold},
        {"a damaged copy", {{copy, ""}, {copysLog, torn}}, gold},
        {"an empty file", {{file, ""}}, gold},
        {"an empty file, and a torn line of the copy", {{file, ""}, {copysLog, torn}}, gold - 2},
        {"a kill in the last line", {{log, torn}, {copysLog, torn}}, gold - 2},
        {"a power cut in both", {{log, damaged}, {copysLog, torn}}, gold - 2},
    };
    for (const auto& [name, changes, expected] : cases) {
        // Writes all four files anew for each case, so the damage of one does not add to that of
        // the next.
        for (const auto& [path, content] : whole) WriteFile(path, changes.contains(path) ? changes.at(path) : content);
        EXPECT_EQ(Stored(player).GetField("gold").Long(), expected) << name;
    }
}

TEST_F(GameServerTest, ADamagedRecordOfTheWorldIsBackFromItsCopy) {
    Server->Command("time 604800");
    const int64_t time = Server->World().Now();
    const std::string record = Folder.Path.string() + "/world/WorldClock.json";
    // An empty file, a valid object without the value, and one that breaks off before its end: the
    // time has to come from the copy in each case.
    for (const char* content : {"", "{}", "{\"offset\": 60"}) {
        WriteFile(record, content);
        Start();
        EXPECT_EQ(Server->World().Now(), time) << content;
        // Has to mend the record and leave both files alike. The next round spoils the record
        // again and needs a sound copy to recover from.
        Server->Tick();
        EXPECT_EQ(ReadFile(record), ReadFile(record + ".copy"));
    }
}

TEST_F(GameServerTest, WhatCannotBeReadIsNotReplaced) {
    Player player(*Server, Clock);
    player.Disconnect();
    // The server goes before its files are moved, so it cannot write to them meanwhile.
    Server.reset();
    // A link to itself cannot be read, not even by root, but can be replaced.
    const std::string file = Folder.Path.string() + "/" + player.DeviceId + ".json",
                      record = Folder.Path.string() + "/world/EventLedger.json";
    // Makes sure that the ledger exists even if the server had nothing to write into it, since it
    // is renamed below.
    WriteFile(record, ReadFile(record).value_or("{}"));
    // First the player's file together with its copy, then a record of the world alone.
    for (const std::vector<std::string>& barred : {std::vector{file, file + ".copy"}, {record}}) {
        for (const std::string& path : barred) {
            std::filesystem::rename(path, path + ".away");
            std::filesystem::create_symlink(path, path);
        }
        // Starting has to fail. Taking an unreadable file for a missing one would begin with an
        // empty state and later write it over the real one.
        EXPECT_THROW(Start(), InputOutputException) << barred[0];
        // Renaming replaces the link, so the real files are back for the next round and for the
        // restart below.
        for (const std::string& path : barred) std::filesystem::rename(path + ".away", path);
    }
    Restart(player);
    EXPECT_EQ(player.Error, "");
}

TEST_F(GameServerTest, TimeGoesOnWhileNoServerRuns) {
    Player player(*Server, Clock);
    // Returns how far the world's time has moved while no server ran. The server is destroyed
    // before the clock moves, so it can learn of the gap only at its next start.
    const auto awayFor = [&](int64_t seconds) {
        player.Do(Gems(1));
        const int64_t before = Server->World().Now();
        player.Disconnect();
        Server.reset();
        Clock += seconds;
        Restart(player);
        return Server->World().Now() - before;
    };
    Server->Command("time 604800");
    EXPECT_EQ(awayFor(3600), 3600);
    // The system's clock was a month ahead, and is put right.
    Clock += 30 * 86400;
    // The server has to see the wrong clock and the player to act under it; only then is there a
    // time that must not be undone.
    Server->Tick();
    player.Do(Gems(1));
    const int64_t ahead = Server->World().Now();
    Clock -= 30 * 86400;
    Server->Tick();
    // Time does not run backwards for players: with the clock a month back, the world stays where
    // it was.
    EXPECT_EQ(Server->World().Now(), ahead);
    // Having been ahead costs nothing later on: an hour away is again an hour, although the
    // system's clock is behind the highest one seen.
    EXPECT_EQ(awayFor(3600), 3600);
}

// Game time goes on with the real one, and is ahead of it by a week at most.
TEST_F(GameServerTest, AClockThatIsOftenSetGivesItsTimeOnce) {
    constexpr int64_t Week = 7 * 86'400, Hour = 3600;
    const int64_t start = Clock;
    // passed is the time that really goes by, whatever the clock says, and bootedAt is its value
    // when the machine was last started.
    int64_t passed = 0, bootedAt = 0;
    Uptime = [&] { return passed - bootedAt; };
    BootId = "1";
    Start();
    Player player(*Server, Clock);
    int64_t latest = 0;
    // One hour really passes in each call, and the clock is set by the given seconds on top of it.
    // closed means that no server runs meanwhile, and off that the machine itself was restarted;
    // off is only ever used together with closed.
    const auto put = [&](int64_t seconds, bool closed, bool off) {
        player.Disconnect();
        if (closed) Server.reset();
        if (off) {
            bootedAt = passed;
            // One character longer each time, so no two starts of the machine share an id.
            BootId += "1";
        }
        Clock += seconds + Hour;
        passed += Hour;
        if (closed) Start();
        Server->Tick();
        player.Connect(*Server);
        player.Do(Gems(1));
        const int64_t now = Server->World().Now();
        EXPECT_FALSE(player.Conflict);
        // While the machine stays on, its uptime proves the hour. If it was off and the clock was
        // set back, nothing shows how long that took, so it is enough that time does not run
        // backwards.
        EXPECT_GE(now, latest + (off && seconds < 0 ? 0 : Hour)) << seconds;
        EXPECT_LE(now, start + passed + Week);
        latest = now;
    };
    // Years behind, until the network sets it while the game runs, or later.
    for (const bool closed : {false, true}) {
        put(-300 * Week, true, true);
        put(300 * Week, closed, closed);
    }
    // A week ahead and back, over and over.
    for (const bool closed : {false, true}) {
        for (const bool off : {false, closed}) {
            for (int32_t i = 0; i < 3; i++) {
                // The four steps cancel out, so the clock ends each round where it should be. A
                // server that believed each jump ahead and ignored each jump back would gain two
                // weeks a round, six in three rounds, far beyond the one week allowed.
                put(Week, closed, off);
                put(-Week, false, false);
                put(Week, closed, false);
                put(-Week, closed, off);
            }
        }
    }
}

// It stands in 1970 until the network sets it.
TEST_F(GameServerTest, AMachineWhoseClockHasNoBatteryCanBePlayedOn) {
    Server.reset();
    // The fixture's server has already started under today's date. Its records have to go, or the
    // new one would know that time from them.
    std::filesystem::remove_all(Folder.Path);
    const int64_t today = std::exchange(Clock, -946'684'800);
    Uptime = [] { return 60; };
    BootId = "1";
    Start();
    Player player(*Server, Clock);
    player.Send(GetActiveQuestsRequest());
    // Before the year 2000 the time is negative, and what depends on the calendar has to be
    // answered nevertheless.
    EXPECT_THAT(player.Frames, ElementsAre("GetActiveQuestsResponse"));
    Clock = today;
    Server->Tick();
    // The long way to the present is made in a single step. The limit of a week must not hold back
    // a server that began under such a clock.
    EXPECT_EQ(Server->World().Now(), today);
}

TEST_F(GameServerTest, WhoHasLostHisCredentialsGetsNewOnesFromTheServerInHisFolderAlone) {
    Player player(*Server, Clock);
    const std::string playerId = Server->World().Players().back()->PlayerId, token = player.AuthToken;
    EXPECT_FALSE(Server->RenewCredentials("somebody"));
    // Made-up players have nobody who could log in, so they get no credentials.
    EXPECT_FALSE(Server->RenewCredentials(Server->World().MadeUpPlayers()[0]->PlayerId));
    const std::optional<Credentials> renewed = Server->RenewCredentials(playerId);
    ASSERT_TRUE(renewed);
    EXPECT_EQ(renewed->DeviceId, player.DeviceId);
    // The new secret works and the old one goes on working, while the player's id is no secret and
    // opens nothing. The restart before each attempt shows that this is kept on disk.
    for (const auto& [secret, error] : {std::pair(renewed->AuthToken, ""), {token, ""}, {playerId, "unknown_device"}}) {
        player.AuthToken = secret;
        Restart(player);
        EXPECT_EQ(player.Error, error);
    }
}

TEST_F(GameServerTest, WhatAFullDiskDoesNotHoldIsAcknowledgedOnceThereIsRoom) {
    Player player(*Server, Clock);
    const std::string aside = Folder.Path.string() + ".aside";
    // Moves the folder away and puts a plain file in its place, so each write below that path
    // fails. makeRoom brings everything back as it was.
    const auto fillDisk = [&] {
        std::filesystem::rename(Folder.Path, aside);
        WriteFile(Folder.Path, "");  // nothing can be written below a file
    };
    const auto makeRoom = [&] {
        std::filesystem::remove(Folder.Path);
        std::filesystem::rename(aside, Folder.Path);
    };
    fillDisk();
    player.Do(Gems(5));
    // No answer as long as nothing is stored. An acknowledgement would make the client forget an
    // operation that a crash could still lose.
    EXPECT_TRUE(player.Frames.empty());
    makeRoom();
    Clock++;
    // The server tries to write again by itself; the client does not have to send anything for its
    // answer to arrive.
    Server->Tick();
    player.Receive();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));

    fillDisk();
    player.Do(Gems(7));
    player.Connect(*Server);
    player.Send(GetProgressRequest());
    // Even a new connection is not shown a state that the disk does not hold yet.
    EXPECT_TRUE(player.Frames.empty());
    player.Disconnect();
    // The server ends while the disk is still full, so the seven gems are lost on its side. The
    // client has had no answer and still has them in its log, from where they are sent again
    // below.
    Server.reset();
    makeRoom();
    Restart(player);
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    EXPECT_EQ(Stored(player), JsonHandler::Write(*player.State));
}

TEST_F(GameServerTest, APlayerOfAnotherBuildIsLeftToIt) {
    Player player(*Server, Clock);
    player.Do(Gems(5));
    const std::string playerId = Server->World().Players().back()->PlayerId;
    const GenericEventDefinition& event = *Server->World().Rules()->Events->GetFirstMatchingEvent(
        [](const GenericEventDefinition& one) { return one.Id == "heist"; }, Clock);
    Clock = event.StartTime();
    // Enters the player into the event, so that he has results to come when it is over.
    Server->World().Shared<EventLedger>().EntryOf(event, playerId, "", 0);
    Server->Tick();
    player.Disconnect();  // which leaves whole files
    // The event ends while the player's file cannot be read by this build, which is the situation
    // checked at the end.
    Clock = event.QuarantineEndTime + 1;
    const std::string path = Folder.Path.string() + "/" + player.DeviceId + ".json";
    const std::string own = ReadFile(path).value();
    // Three things that this build does not know: a name among known values, a kind of pending
    // operation, and a level beyond its rules.
    for (const auto& [known, unknown] :
         {std::pair(R"("currentTutorialType":"None")", R"("currentTutorialType":"Newer")"),
          std::pair(R"("pendingOperations":[)", R"("pendingOperations":[{"operationType":"Newer"})"),
          std::pair(R"("ascensionLevel":1)", R"("ascensionLevel":9)")}) {
        // Cuts off the checksum and the closing brace. Both are added again below, with the
        // checksum of the changed text, for otherwise the file would count as damaged and not as
        // one of another build.
        std::string other = own.substr(0, own.rfind(",\"checksum\""));
        const size_t place = other.find(known);
        ASSERT_NE(place, other.npos) << known;
        other.replace(place, std::string_view(known).size(), unknown);
        other += ",\"checksum\":" + ChecksumOf(other) + "}";
        WriteFile(path, other);
        WriteFile(path + ".copy", other);
        // Twice, with a tick in between: neither starting nor running may change the file, or the
        // other build would not find its player as it left him.
        for (int i = 0; i < 2; i++) {
            player.Error.clear();
            Restart(player);
            EXPECT_EQ(player.Error, "server.other_build");
            EXPECT_EQ(ReadFile(path), other);
            Clock++;
            Server->Tick();
        }
    }
    WriteFile(path, own);
    player.Error.clear();
    Restart(player);
    EXPECT_EQ(player.Error, "");
    // What has ended meanwhile still comes to him.
    const auto& pending = Server->World().FindPlayer(playerId)->PendingOperations;
    // The count is used as a truth value: one result or more will do.
    EXPECT_TRUE(std::ranges::count(pending, PendingOperationType::ApplyEventFinalResults,
                                   [](const auto& one) { return one->OperationType(); }));
}

TEST_F(GameServerTest, RulesThatContradictThemselvesLeaveThoseInUse) {
    const std::string folder = Folder.Path / "rules";
    // A copy, because the test adds a file to the rules and the assets are shared with other
    // tests.
    std::filesystem::copy("assets/rules", folder, std::filesystem::copy_options::recursive);
    GameServer server(
        {.PlayersFolder = Folder.Path / "own", .ConfigurationFolder = folder, .Now = [this] { return Clock; }});
    const auto rules = server.World().Rules();
    EXPECT_THAT(server.Command("config other.logic.raids.raidSeasonResetTier 'none'"),
                testing::HasSubstr("other.logic.raids.raidSeasonResetTier: there is no \"none\""));
    // The faulty entry stands on the second line of this text, which is the place that the message
    // has to name.
    Folder.Write("rules/other/zz.json", R"({"logic": {"alliance": {"titanExtraLoot": [
        {"id": "titan_desert", "rewardItem": "none"}]}}})");
    EXPECT_THAT(server.Command("reload"), testing::HasSubstr("zz.json, line 2: other.logic.alliance.titanExtraLoot"));
    // Both changes were refused as a whole, so the rules in use are still the same.
    EXPECT_EQ(server.World().Rules(), rules);
}

// They may go while people play by `config`, which changes one value at a time.
TEST_F(GameServerTest, OnlyAnEventThatIsNewNeedsQuestLinesAtOnce) {
    const auto linesOf = [&] { return Server->World().Rules()->Quests->LegendsQuestLines.Count(); };
    // Under its new id the event counts as new and has no quest line, so this is refused.
    EXPECT_THAT(Server->Command("config other.logic.events.uniqueEvents.summer.id 'winter'"),
                testing::HasSubstr("no quest line"));
    // The first change takes away the lines of events that are already there, and the second has
    // nothing to do with them. Both are accepted, the second although the lines are still missing.
    for (const char* change : {"quests.legendsQuestLines []", "other.logic.initialGemAmount 1"}) {
        EXPECT_THAT(Server->Command(std::string("config ") + change), testing::StartsWith("ConfigId="));
        EXPECT_EQ(linesOf(), 0);
    }
}

TEST_F(GameServerTest, WhatAPlayerOwnsCannotLeaveTheRules) {
    const std::string folder = Folder.Path / "rules";
    std::filesystem::copy("assets/rules", folder, std::filesystem::copy_options::recursive);
    // Writes a file of rules that offers a single badge. The ids used below differ in one letter,
    // so the second call takes away the badge from the first.
    const auto offerBadge = [&](const std::string& id) {
        Folder.Write("rules/other/zz.json",
                     R"({"logic": {"inventory": {"items": [{"itemType": "LotteryToken", "id": ")" + id +
                         R"(", "rarity": 3, "goldValue": 3, "amountForSummon": 100}]}}})");
    };
    // Has to be there before the server starts, as the rules are read then.
    offerBadge("lottery_bum_badge");
    GameServer server({.PlayersFolder = Folder.Path / "own",
                       .ConfigurationFolder = folder,
                       .Now = [this] { return Clock; },
                       .ForDevelopers = true});
    Player player(server, Clock);
    auto gift = std::make_shared<DonateOperation>();
    gift->ItemIds = {"lottery_bum_badge"};
    player.Do(gift);
    const auto rules = server.World().Rules();
    offerBadge("lottery_bun_badge");
    // The player owns the first badge, so rules without it are refused, and the message names what
    // is missing.
    EXPECT_THAT(server.Command("reload"), testing::HasSubstr("lottery_bum_badge"));
    EXPECT_EQ(server.World().Rules(), rules);
}

TEST_F(GameServerTest, APlayerWhomANewerBuildHasTakenFurtherIsLeftToIt) {
    Player player(*Server, Clock);
    const JsonNode other = ReadDefaultConfigAndId("assets/rules", "", Clock).OtherConfig;
    JsonNode levels = other.GetField("logic").GetField("progression").GetField("xpLevels");
    // Repeats the last row, which makes the table one level longer than that of the files.
    levels.Add(levels.Items().back());
    const std::string answer = Server->Command("config other.logic.progression.xpLevels " + ToJsonText(levels));
    player.Receive();
    player.Apply(std::make_shared<ConfigUpdatedOperation>(std::stoi(answer.substr(answer.find('=') + 1))));
    auto grow = std::make_shared<DonateOperation>();
    grow->Xp = 100'000'000;
    player.Do(grow);
    // The player has reached the added level, which the table of the files does not have.
    ASSERT_EQ(player.State->Progression->XpLevel, static_cast<int32_t>(levels.Count()));
    Restart(player);  // with the shorter table, beside the rules that the newer build has kept
    EXPECT_EQ(player.Error, "server.other_build");
}

TEST_F(GameServerTest, APlayerOfANewerBuildIsNotTakenFromHisDevice) {
    Player player(*Server, Clock);
    // Far above what the rules provide, as if a newer build had more levels.
    player.State->Progression->XpLevel = 10'000;
    RegistrationRequest request;
    request.InitialProgress = player.State;
    GameServer own({.PlayersFolder = Folder.Path / "own",
                    .ConfigurationFolder = "assets/rules",
                    .Now = [this] { return Clock; },
                    .HasMadeUpPlayers = false,
                    .TakesStates = true});
    GameServer::Client client(own);
    client.Receive(JsonHandler::Write(request));
    ASSERT_EQ(client.Outgoing.size(), 1u);
    EXPECT_EQ(client.Outgoing[0].GetField("code").Str(), "server.other_build");
    // A refused registration leaves no player behind.
    EXPECT_TRUE(own.World().Players().empty());
}

TEST_F(GameServerTest, AnswersWhatItCannotHandleWithAnError) {
    Player other(*Server, Clock);
    Player player(*Server, Clock);
    // Sends one message over a connection of its own and returns the code of an error or the
    // reason of a conflict. What the login itself brought is cleared first, so exactly one answer
    // is expected.
    const auto answer = [&](const char* message, bool loggedIn) {
        GameServer::Client stranger(*Server);
        if (loggedIn) {
            LoginRequest login;
            login.DeviceId = player.DeviceId;
            login.AuthToken = player.AuthToken;
            stranger.Receive(JsonHandler::Write(login));
            stranger.Outgoing.clear();
        }
        stranger.Receive(ParseJson(message));
        const JsonNode last = stranger.Outgoing.empty() ? JsonNode() : stranger.Outgoing.back();
        EXPECT_EQ(stranger.Outgoing.size(), 1u) << message;
        return std::string((last.FindField("code") ? last.GetField("code") : last.GetField("reason")).Str());
    };
    EXPECT_EQ(answer("[]", false), "unsupported");
    EXPECT_EQ(answer("{\"frame\": \"GetProgressRequest\"}", false), "unsupported");
    // The message has a known name but lacks the credentials.
    EXPECT_EQ(answer("{\"frame\": \"LoginRequest\"}", false), "server.error");
    EXPECT_EQ(answer("{\"frame\": \"UpdateProgressRequest\", \"operations\": 5}", true), "server.error");
    // The version is right for a new player and the hash is not, so it gets as far as comparing
    // states.
    EXPECT_EQ(answer(R"({"frame": "UpdateProgressRequest", "baseVersion": 0, "baseHash": 0, "operations": []})", true),
              "StateConflict");
    // From another state, and with what only a newer build can do.
    EXPECT_EQ(answer(R"({"frame": "UpdateProgressRequest", "baseVersion": -1, "baseHash": 0,
                         "operations": [{"operationType": "Newer"}]})",
                     true),
              "HistoryConflict");
    EXPECT_EQ(answer("{\"frame\": \"NoSuchRequest\"}", true), "unsupported");

    // The thief keeps his own secret and tries the id of somebody else, a path, and a very long
    // text. The answer is the same for each, so it does not tell which ids exist.
    for (const std::string& id : {player.DeviceId, "../" + player.DeviceId, std::string(100'000, 'a')}) {
        Player thief(*Server, Clock);
        thief.DeviceId = id;
        thief.Connect(*Server);
        EXPECT_EQ(thief.Error, "unknown_device");
        EXPECT_TRUE(thief.Closed());
    }
    // After all that, the server still serves a player who had no part in it.
    other.Do(Gems(1));
    EXPECT_THAT(other.Frames, ElementsAre("UpdateProgressOkResponse"));
}

TEST_F(GameServerTest, EndsTheOlderOfTwoSessions) {
    Player first(*Server, Clock);
    // Opened before the second player logs in, but it sends its login only afterwards.
    GameServer::Client delayed(*Server);
    Player second(*Server, Clock);
    second.DeviceId = first.DeviceId;
    second.AuthToken = first.AuthToken;
    second.Connect(*Server);
    first.Do(Gems(1));
    EXPECT_EQ(first.Error, "server.concurrent_login");
    // The client has added the gem to its own state, but the server no longer takes anything from
    // the ended session, so the stored value is one less.
    EXPECT_EQ(Stored(first).GetField("gold"), JsonNode(first.State->Gold - 1));

    LoginRequest login;
    login.DeviceId = first.DeviceId;
    login.AuthToken = first.AuthToken;
    delayed.Receive(JsonHandler::Write(login));
    // What counts is when the connection was opened and not when the login arrived. A late message
    // from an old connection must not throw out the newer one.
    EXPECT_TRUE(delayed.Closed);
    second.Update();
    EXPECT_EQ(second.Error, "");
}

TEST_F(GameServerTest, TellsClientsThatTheTimeHasMoved) {
    Player player(*Server, Clock);
    Server->Command("time 86400");
    player.Receive();  // unasked, so that the client comes back at once
    ASSERT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
    player.Do(Gems(1));  // was on its way
    ASSERT_THAT(player.Frames, ElementsAre("UpdateProgressConflictResponse"));
    // The conflict carries the moved time, which lets the client set its clock by it.
    EXPECT_EQ(player.Conflict->ServerTime, Clock + 86'400);
    EXPECT_EQ(player.Version, 1);

    // Never to before what the player has done.
    Clock += 86'400;
    player.Do(Gems(1));
    Clock -= 86'400;
    EXPECT_EQ(Server->Command("time -1000000"), "It is " + std::to_string(Clock + 86'400));
    Restart(player);
    // Takes in what the restart has brought, so that the last check sees only what asking for the
    // time causes.
    player.Receive();
    EXPECT_EQ(Server->Command("time"), "It is " + std::to_string(Clock + 86'400));
    player.Receive();
    EXPECT_THAT(player.Frames, ElementsAre()) << "who only asks disturbs nobody";
}

TEST_F(GameServerTest, CommandsReachThePlayers) {
    EXPECT_EQ(Server->Command("popup hello"), "Nobody is logged in");
    Player player(*Server, Clock);
    const int32_t gems = player.State->Gold;
    for (const char* line : {"donate gems 100 food 5", "cost Gold 30", "popup hello you"}) {
        EXPECT_EQ(Server->Command(line), "Sent") << line;
    }
    // Refused on the spot: nothing is sent, and the count of pending operations below stays at
    // three.
    EXPECT_EQ(Server->Command("cost Gold 100000"), "error: NotEnoughGems");
    EXPECT_EQ(Server->Command("donate gold 5"), "error: Nobody can be given gold");
    player.Receive();
    EXPECT_EQ(player.Pending.size(), 3u);
    player.TakeOver();
    player.Update();
    EXPECT_THAT(player.Frames, ElementsAre("UpdateProgressOkResponse"));
    // 100 gems given and 30 taken make 70. The popup changes nothing.
    EXPECT_EQ(Stored(player).GetField("gold"), JsonNode(gems + 70));
    // All three were taken over in a single operation, so the version is 1 and not 3.
    EXPECT_NE(Server->Command("players").find("version 1, gems " + std::to_string(gems + 70) + ", logged in"),
              std::string::npos);

    Server->Command("error refresh");
    player.Receive();
    EXPECT_EQ(player.Error, "refresh");
    Server->Command("ban cheater");
    player.Receive();
    EXPECT_THAT(player.Frames, ElementsAre("PlayerBannedResponse"));
    EXPECT_TRUE(player.Closed());
    player.Connect(*Server);
    // The ban holds for later logins too, until the command is given without a reason.
    EXPECT_THAT(player.Frames, ElementsAre("PlayerBannedResponse"));
    Server->Command("ban");
    // Answers each login with this error until the command is given without one.
    Server->Command("login overloaded");
    player.Connect(*Server);
    EXPECT_EQ(player.Error, "overloaded");
    Server->Command("login");
    player.Connect(*Server);
    EXPECT_THAT(player.Frames, ElementsAre("LoginResponse"));
}

}  // namespace
}  // namespace morvik
