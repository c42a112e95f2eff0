/*
 * Plays battles against a game server that runs in the test's own process, and checks what
 * trophies, scores, histories and shop amounts become. A ServerPlayer's operations are played
 * straight in the server's world, while a TestPlayer is a client with a state of its own that
 * talks to the server and shows a Conflict when the two disagree. A battle usually goes through
 * the same steps: find an opponent or begin a quest line, start, strike through AutoPlayer until
 * the logic is finished, then finish. The tests share nothing but the fixture, whose Now is the
 * server's clock, so moving time means assigning to Now before the next operation.
 */
#include <gtest/gtest.h>

#include <set>

#include "net/messages/progress_messages.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/events/events_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raids_history.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "server/battle/battle_clock.h"
#include "server/events/event_standings.h"
#include "server/game_server.h"
#include "server/population/careers.h"
#include "server/pvp/raids.h"
#include "server/quests/quest_calendar.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

// Veterans whom the server plays, through the same operations and answers as anybody.
class BattlesAtTheServer : public testing::Test {
protected:
    // The state is adjusted before the world gets the player, so nobody can be found in the
    // unadjusted form. A player who is already in the world is changed through Remake instead.
    ServerPlayer& AddVeteran(const std::function<void(GameProgress&)>& adjust = {}) {
        const std::shared_ptr<GameProgress> state = Server.World().NewState();
        MakeVeteran(*state);
        if (adjust) adjust(*state);
        return Server.World().AddPlayer(state);
    }
    const GameProgress& StateOf(ServerPlayer& player) { return Server.World().StateOf(player); }

    template <class T>
    OperationResult Do(ServerPlayer& player, T operation) {
        // The operation is moved into a shared_ptr of its own, so the caller's object never shows
        // what playing it wrote. A test that needs such a result makes the shared_ptr itself, as
        // the one for loot tickets does.
        return Server.World().Play(player, std::make_shared<T>(std::move(operation)));
    }
    // The replay has to come before Logic is read. The battle must have been started, as Present
    // expects the BattleData to be there.
    std::shared_ptr<BattleLogic> LogicOf(ServerPlayer& player) {
        BattleData& battle = Present(StateOf(player).Battling->BattleData);
        battle.ReplayIfNeeded(StateOf(player).Config);
        return battle.Logic;
    }
    // The loop ends because playing an action advances the very logic that is held here, which
    // AutoPlayer also reads to choose its next blow. The fixed seed keeps the choices repeatable.
    // What comes back is the answer to the finish, not to the last blow.
    OperationResult Fight(ServerPlayer& player) {
        const std::shared_ptr<BattleLogic> logic = LogicOf(player);
        AutoPlayer autoPlayer(*logic, DeterministicRandom::WithSeed(1));
        while (!logic->IsBattleFinished()) Do(player, PerformBattleActionOperation(autoPlayer.NextAction()));
        return Do(player, FinishBattleOperation());
    }

    // Leaves each main team with a single hero: the first owned one stands in slot 0 and the other
    // slots stay empty. The same team is assigned MainTeamsCount times, so it makes no difference
    // which of them defends. The state must own at least one hero.
    static void Weaken(GameProgress& state) {
        TeamDefinition team = TeamDefinition::EmptyTeam();
        team.TeamMembers[0].OwnedHeroId = state.Heroes->OwnedIdToHeroDefinitions.Entries().front().Key;
        UpdateMainTeamsOperation update;
        update.Teams.assign(state.Heroes->MainTeamsCount, team);
        state.Apply(update);
    }

    // Folder and Now stand before Server because members are built in the order of their
    // declaration, and the server's settings take the folder's path. Destruction runs the other
    // way, so the server goes before its folder.
    ScratchFolder Folder;
    int64_t Now = 830'000'000;
    // The lambda captures the fixture and reads Now at each call, so a test that changes Now moves
    // the server's time at once.
    GameServer Server{{Folder.Path, "assets/rules", [this] { return Now; }, 1, "", false}};
};

TEST_F(BattlesAtTheServer, ARaidMovesTrophiesAndCanBeRevenged) {
    ServerPlayer& raider = AddVeteran();
    ServerPlayer& victim = AddVeteran(Weaken);
    // The third veteran is shielded for an hour, which leaves the victim as the one player the
    // raider can be offered.
    AddVeteran([](GameProgress& state) { state.Battling->ActivateOrExtendPvpShield("shield", 3600); });
    Do(raider, RequestOpponentOperation());
    // A copy, since the state no longer holds a RaidOpponent once the raid is finished, and
    // TrophiesOnWin is still needed after that.
    const OpponentData opponent = Present(StateOf(raider).Battling->RaidOpponent);
    const int32_t trophies = StateOf(raider).SeasonTrophies();
    ASSERT_EQ(opponent.Id, victim.PlayerId);
    Do(raider, StartPvpBattleOperation());
    EXPECT_EQ(Fight(raider), OperationResult::BattleVictory);
    EXPECT_FALSE(StateOf(raider).Battling->RaidOpponent);
    EXPECT_EQ(StateOf(raider).RaidsHistory->GetAllResults().at(0)->TrophyDelta, opponent.TrophiesOnWin);
    EXPECT_GE(StateOf(raider).SeasonTrophies(), trophies);

    RequestOpponentOperation revenge;
    revenge.Revenge = true;
    Do(victim, revenge);
    EXPECT_EQ(Present(StateOf(victim).Battling->RaidOpponent).Id, raider.PlayerId);
    const int32_t retries = StateOf(victim).Config->Battle->PvpMaxRetries;
    // With 3 retries the value in the history goes 2, 1, 0 over the three attempts, and the
    // rematch after the last one must throw. The first attempt needs no rematch because the
    // revenge has just been requested.
    for (int32_t attempt = 1; attempt <= retries; attempt++) {
        if (attempt > 1) Do(victim, RematchPvpRaidOperation());
        Do(victim, StartPvpBattleOperation());
        // Finishing without having struck a blow counts as a defeat, which is how these tests lose
        // on purpose.
        EXPECT_EQ(Do(victim, FinishBattleOperation()), OperationResult::BattleDefeat);
        EXPECT_EQ(StateOf(victim).RaidsHistory->GetAllResults().at(0)->RetriesLeft, retries - attempt);
    }
    EXPECT_THROW(Do(victim, RematchPvpRaidOperation()), GameLogicException);
}

TEST_F(BattlesAtTheServer, WhoWasFoundWaitsUntilARevengeIsOver) {
    // The number of retries is fixed because two fights are lost to the raider below and rematches
    // still have to be possible after them.
    Server.Command("config battle.pvpMaxRetries 3");
    ServerPlayer& raider = AddVeteran();
    ServerPlayer& victim = AddVeteran(Weaken);
    Do(raider, RequestOpponentOperation());
    Do(raider, StartPvpBattleOperation());
    ASSERT_EQ(Fight(raider), OperationResult::BattleVictory);

    // Added only after the raid, so that the raider could find nobody but the victim. From here on
    // the victim has two possible opponents, the raider and the stranger.
    ServerPlayer& stranger = AddVeteran();
    RequestOpponentOperation search, revenge;
    revenge.Revenge = true;
    // Plays the request and returns whom the victim's state then holds. Each call replaces the
    // RaidOpponent, which is why a revenge could make him lose the one found by a search.
    const auto find = [&](const RequestOpponentOperation& request) {
        Do(victim, request);
        return Present(StateOf(victim).Battling->RaidOpponent).Id;
    };
    const auto lose = [&] {
        Do(victim, StartPvpBattleOperation());
        Do(victim, FinishBattleOperation());
    };
    EXPECT_EQ(find(revenge), raider.PlayerId);
    EXPECT_EQ(find(search), stranger.PlayerId) << "a look at a revenge finds nobody for a raid";
    // Emptied while the stranger is the found opponent. Two looks at the revenge in a row must
    // still leave him for the next search, so the second may not put the raider in his place.
    victim.Notes = JsonNode();  // an earlier build has found him
    EXPECT_EQ(find(revenge), raider.PlayerId);
    EXPECT_EQ(find(revenge), raider.PlayerId);
    EXPECT_EQ(find(search), stranger.PlayerId);

    EXPECT_EQ(find(revenge), raider.PlayerId);
    lose();
    // A plain search straight after a rematch brings the rematch's opponent, not the one who
    // waits. That search belongs to the rematch.
    Do(victim, RematchPvpRaidOperation());
    EXPECT_EQ(find(search), raider.PlayerId);
    lose();
    // Looking twice without fighting must cost no retry, or a later rematch would throw. Each
    // search here has a rematch right before it, while the one after the loop has none and returns
    // to the stranger.
    for (int32_t looks = 0; looks < 2; looks++) {
        Do(victim, RematchPvpRaidOperation());
        EXPECT_EQ(find(search), raider.PlayerId);
    }
    EXPECT_EQ(find(search), stranger.PlayerId) << "the rematch was only looked at";
    // This time a revenge comes between the rematch and the search. The search must then be an
    // ordinary one again and not bring the raider.
    Do(victim, RematchPvpRaidOperation());
    EXPECT_EQ(find(revenge), raider.PlayerId);
    EXPECT_EQ(find(search), stranger.PlayerId) << "the rematch's own search was lost with the line";

    const auto shield = [&](ServerPlayer& player, int32_t seconds) {
        Server.World().Remake(
            player, [&](GameProgress& state) { state.Battling->ActivateOrExtendPvpShield("shield", seconds); });
    };
    EXPECT_EQ(find(revenge), raider.PlayerId);
    // The shields end at different times: after 60 seconds the stranger's is over and the raider's
    // has 60 left, so the stranger alone can be found. The second step of 60 ends the raider's
    // too.
    shield(stranger, 60);
    shield(raider, 120);
    // Searches while both are shielded. The outcome is not checked here; what counts is that the
    // stranger is still found a minute later.
    Do(victim, search);
    Now += 60;
    EXPECT_EQ(find(search), stranger.PlayerId) << "for a minute everybody was shielded";
    Now += 60;

    EXPECT_EQ(find(revenge), raider.PlayerId);
    const ServerPlayer& another = AddVeteran();
    // The stranger was waiting but is now shielded for an hour, so the search has to move on to
    // the newcomer. He then waits through the next revenge just as the stranger did.
    shield(stranger, 3600);
    EXPECT_EQ(find(search), another.PlayerId) << "who waited is shielded now";
    EXPECT_EQ(find(revenge), raider.PlayerId);
    lose();
    EXPECT_EQ(find(search), another.PlayerId);
    lose();
    EXPECT_EQ(find(search), raider.PlayerId) << "the latest who was offered comes last";
}

TEST_F(BattlesAtTheServer, ARaidThatHasRunOutTakesNoMoreBlows) {
    AddVeteran();
    Server.Command("player veteran");
    const int64_t stoppedClock = Now;
    // Runs the raid once with a client whose clock follows Now and once with one whose clock
    // stands still, since the server must not depend on the client's time. The as_const gives both
    // pointers the same type, which the braced list needs.
    for (const int64_t* const clock : {&std::as_const(Now), &stoppedClock}) {
        TestPlayer raider(Server, *clock);
        Now += 60;
        raider.Connect(Server);
        BattlingState& battling = *raider.State->Battling;
        raider.Do(std::make_shared<RequestOpponentOperation>());
        // The test itself carries the server's answer into the client's state, as the battle can't
        // start there without the opponent.
        battling.RaidOpponent = dynamic_cast<const OpponentDataResponse&>(*raider.Results.at(0)).Data;
        raider.Apply(std::make_shared<StartPvpBattleOperation>());
        Now += 900;  // without a line; the raid begins with the answer
        raider.Connect(Server);
        raider.Update();
        // Order counts: the answer's Random goes in first, then the replay, and only then is Logic
        // read, so that AutoPlayer chooses its blows in a battle that uses the server's random
        // numbers.
        battling.BattleData->Reseed(dynamic_cast<const StartBattleResponse&>(*raider.Results.at(0)).Random);
        battling.BattleData->ReplayIfNeeded(raider.State->Config);
        AutoPlayer hands(*battling.BattleData->Logic, DeterministicRandom::WithSeed(1));
        const auto strike = [&] { raider.Apply(std::make_shared<PerformBattleActionOperation>(hands.NextAction())); };
        strike();
        raider.Update();
        strike();
        Now += 2 * 86'400;  // the machine sleeps with the blow on its way
        raider.Update();
        // The blow was struck before the two days passed, so it must still be accepted although it
        // arrives long after.
        ASSERT_FALSE(raider.Conflict);
        // Thirty pings, each 30 seconds after the last, make 900 seconds during which the server
        // hears from the client. The next blow is then too late on both clocks, whereas the 900
        // seconds before the start did no harm.
        for (int32_t pings = 0; pings < 30; pings++) Now += 30, raider.Send(PingRequest());
        strike();
        raider.Update();
        EXPECT_TRUE(raider.Conflict) << (clock == &stoppedClock);
    }
}

TEST_F(BattlesAtTheServer, OnlyTheFirstRaidIsEasyHoweverManyDefencesFollowIt) {
    AddVeteran();
    Server.Command("player veteran");
    TestPlayer raider(Server, Now);
    BattlingState& battling = *raider.State->Battling;
    // Asks for an opponent, copies the answer into the client's state and counts the heroes in the
    // opponent's team. The first raid is expected to meet 3, a later one 5.
    const auto countDefenders = [&] {
        raider.Do(std::make_shared<RequestOpponentOperation>());
        battling.RaidOpponent = dynamic_cast<const OpponentDataResponse&>(*raider.Results.back()).Data;
        return Present(battling.RaidOpponent).Team.HeroDefinitions.size();
    };
    EXPECT_EQ(countDefenders(), 3u);
    raider.Do(std::make_shared<StartPvpBattleOperation>());
    battling.BattleData->Reseed(dynamic_cast<const StartBattleResponse&>(*raider.Results.at(0)).Random);
    raider.Do(std::make_shared<FinishBattleOperation>());

    ApplyPvpBattleResultOperation defence;
    // emplace creates the Result, which is then marked as a defence. The pushes below play copies
    // of this one operation.
    defence.Result.emplace().IsDefense = true;
    const auto& players = Server.World().Players();
    // The search compares each player's DeviceId with the client's. One star is for the iterator,
    // the other for the pointer that the list holds.
    ServerPlayer& known = **std::ranges::find(players, raider.DeviceId, &ServerPlayer::DeviceId);
    // As many defences as the configured maximum of the history, so that the player's own raid can
    // be crowded out of it. Whether the first raid has been fought must therefore not be judged by
    // what is left in the history.
    for (int32_t i = 0; i < raider.State->Config->Watchtower->MaxRaidsHistoryResults; i++) {
        Server.World().Push(known, std::make_shared<ApplyPvpBattleResultOperation>(defence));
    }
    raider.Update();
    raider.TakeOver();
    EXPECT_EQ(countDefenders(), 5u);
}

TEST_F(BattlesAtTheServer, RerollsOfferEverybodyOnceAndComradesLast) {
    ServerPlayer& raider = AddVeteran();
    const ServerPlayer& stranger = AddVeteran(Weaken);
    Alliances alliances(Server.World());
    AllianceRecord& alliance = alliances.Found({}, raider);
    // Four comrades join the raider's alliance, and the stranger stays outside. The first request
    // must bring the stranger although the comrades outnumber him four to one.
    for (int32_t i = 0; i < 4; i++) alliances.Admit(alliance, AddVeteran());
    RequestOpponentOperation request;
    Do(raider, request);
    EXPECT_EQ(Present(StateOf(raider).Battling->RaidOpponent).Id, stranger.PlayerId);
    request.Reroll = true;
    // A set, so its size after four rerolls shows whether somebody was offered twice: four
    // different ids mean that each comrade came up exactly once. The stranger had his turn before
    // and must not be among them.
    std::set<std::string> comrades;
    for (int32_t i = 0; i < 4; i++) {
        Do(raider, request);
        comrades.insert(Present(StateOf(raider).Battling->RaidOpponent).Id);
    }
    EXPECT_EQ(comrades.size(), 4u);
    EXPECT_FALSE(comrades.contains(stranger.PlayerId));
}

TEST_F(BattlesAtTheServer, WhoIsShieldedIsPassedOverWhenEverybodyWasOffered) {
    ServerPlayer& raider = AddVeteran();
    for (int32_t i = 0; i < 3; i++) AddVeteran();
    RequestOpponentOperation request;
    request.Reroll = true;
    const auto findNext = [&] {
        Do(raider, request);
        return Present(StateOf(raider).Battling->RaidOpponent).Id;
    };
    // Kept as the player and not just the id, because Remake needs him for the shield. The two
    // calls after this one use up the other candidates, so the fourth would begin again with the
    // first.
    ServerPlayer& first = *Server.World().FindPlayer(findNext());
    const std::string second = findNext();
    findNext();
    Server.World().Remake(first,
                          [](GameProgress& state) { state.Battling->ActivateOrExtendPvpShield("shield", 3600); });
    // The round starts over with the one offered longest ago, but he is shielded now, so the
    // second comes in his place.
    EXPECT_EQ(findNext(), second);
}

TEST_F(BattlesAtTheServer, AShieldAlsoHoldsAgainstWhoeverHadFoundThePlayerBefore) {
    // Both rounds share one world, so in the second the players of the first can be found as well.
    // That is why the opponent's id is overwritten with the victim's; the search before it is
    // still needed, as Present wants an opponent to change.
    for (const bool shielded : {false, true}) {
        ServerPlayer& raider = AddVeteran();
        ServerPlayer& victim = AddVeteran(Weaken);
        Do(raider, RequestOpponentOperation());
        Server.World().Remake(raider,
                              [&](GameProgress& state) { Present(state.Battling->RaidOpponent).Id = victim.PlayerId; });
        if (shielded) {
            // The shield goes up after the raider has already found the victim and before the
            // battle starts, so skipping shielded players during a search would not be enough.
            Server.World().Remake(
                victim, [](GameProgress& state) { state.Battling->ActivateOrExtendPvpShield("shield", 3600); });
        }
        Do(raider, StartPvpBattleOperation());
        Do(raider, FinishBattleOperation());
        // The result waits with the victim as a pending operation and reaches his history only
        // now. Even a raid that the attacker lost leaves an entry, unless the victim was shielded.
        Do(victim, ApplyPendingOperationsOperation());
        EXPECT_EQ(StateOf(victim).RaidsHistory->GetAllResults().empty(), shielded);
    }
}

TEST_F(BattlesAtTheServer, WhoIsAwayIsRaidedOnlyAfterHisShieldHasRunOut) {
    AddVeteran();
    Server.Command("player veteran");
    TestPlayer player(Server, Now);
    BattlingState& battling = *player.State->Battling;
    player.Do(std::make_shared<RequestOpponentOperation>());
    battling.RaidOpponent = dynamic_cast<const OpponentDataResponse&>(*player.Results.back()).Data;
    player.Do(std::make_shared<StartPvpBattleOperation>());
    battling.BattleData->Reseed(dynamic_cast<const StartBattleResponse&>(*player.Results.at(0)).Random);
    player.Do(std::make_shared<FinishBattleOperation>());

    const auto shield = std::make_shared<PurchaseProductOperation>();
    shield->ProductId = "pvp_shield_day";
    player.Do(shield);
    // The product lasts a day, 86,400 seconds from the purchase. The absence of 30 hours therefore
    // has 24 under the shield and 6 without it, and the two defences must fall into those last 6.
    const int64_t shieldEnd = Now + 86'400;
    Now += 30 * 3600;
    player.Connect(Server);
    const auto& players = Server.World().Players();
    const ServerPlayer& known = **std::ranges::find(players, player.DeviceId, &ServerPlayer::DeviceId);
    int32_t defences = 0;
    // Pending operations can be of various kinds. The cast gives null for those that are no raid
    // results, and raids that are not defences are skipped too, so neither are counted or checked
    // for their time.
    for (const auto& pending : known.PendingOperations) {
        const auto* raid = dynamic_cast<const ApplyPvpBattleResultOperation*>(pending.get());
        if (!raid || !raid->Result->IsDefense) continue;
        EXPECT_GE(raid->Result->ServerTime, shieldEnd);
        defences++;
    }
    EXPECT_EQ(defences, 2);
}

TEST_F(BattlesAtTheServer, AnOutpostIsGuardedUntilItIsWon) {
    ServerPlayer& player = AddVeteran();
    const LevelId outpost{"province_3", 2};
    RequestOpponentOperation request;
    request.OutpostId = outpost;
    Do(player, request);
    const std::string guardId = StateOf(player).Battling->GetOpponentForOutpost(outpost).Id;
    // The changed name works as a marker. With the guard's own id the stored guard must be kept,
    // so the name survives another request; with the older form of id he must be replaced, so it
    // does not. Either way FindCommander has to know the id afterwards.
    for (const std::string& stored : {guardId, "outpost " + outpost.ToString()}) {  // as earlier builds stored it
        Server.World().Remake(player, [&](GameProgress& state) {
            // The getter gives a guard that can't be changed in place, so a copy is altered and
            // then set.
            auto guard = std::make_shared<OpponentData>(state.Battling->GetOpponentForOutpost(outpost));
            guard->Id = stored;
            guard->Name = "Ada";
            state.Battling->SetOpponentForOutpost(outpost, guard);
        });
        Do(player, request);
        const OpponentData& guard = StateOf(player).Battling->GetOpponentForOutpost(outpost);
        EXPECT_EQ(guard.Name == "Ada", stored == guardId);
        EXPECT_TRUE(FindCommander(Server.World(), guard.Id));
    }
    const int32_t power =
        StateOf(player).Heroes->GetTeamPower(StateOf(player).Battling->GetOpponentForOutpost(outpost).Team);
    // The guard's team need not match the level's configured power exactly, but may be no more
    // than 100 away from it.
    EXPECT_NEAR(power, StateOf(player).Config->Map->GetLevelConfiguration(outpost).OutpostTeamPower, 100);
    StartPvpBattleOperation start;
    start.LevelId = outpost;
    Do(player, start);
    // A defeat leaves the guard standing, so the next start needs no new request. Only the victory
    // that follows removes him.
    Do(player, FinishBattleOperation());
    EXPECT_TRUE(StateOf(player).Battling->TryGetOpponentForOutpost(outpost));
    Do(player, start);
    EXPECT_EQ(Fight(player), OperationResult::BattleVictory);
    EXPECT_FALSE(StateOf(player).Battling->TryGetOpponentForOutpost(outpost));
    request.OutpostId = LevelId("province_3", 99);  // new rules have taken it out
    // The level does not exist in the rules. The request must neither throw nor store a guard for
    // it.
    Do(player, request);
    EXPECT_FALSE(StateOf(player).Battling->TryGetOpponentForOutpost(*request.OutpostId));
}

TEST_F(BattlesAtTheServer, ATournamentBattleCostsAnAttackAndADefeatALife) {
    const PvpEventDefinition& tournament = Present(Server.World().Rules()->PvpEvents->GetNextEvent(Now));
    Now = tournament.StartTime() + 1;
    RegisterToPvpEventOperation registration;
    // Chooses the best team that the tournament's rarity and element allow, and uses it twice: for
    // the registration and as the attack team in the state. The registration is shared and written
    // again for each player, so it has to be played before the next one enters.
    const auto enter = [&](GameProgress& state) {
        registration.Team =
            state.Heroes->GetBestPvpEventDefenseTeam(tournament.RarityRequirementsId, tournament.ElementRequirementsId);
        state.Heroes->UpdateRequirementTeam(
            registration.Team,
            Heroes::GetPvpEventAttackTeamId(tournament.RarityRequirementsId, tournament.ElementRequirementsId));
    };
    ServerPlayer& player = AddVeteran(enter);
    Do(player, registration);
    ServerPlayer& rival = AddVeteran(enter);
    Do(rival, registration);
    // Registration is over by one second, and now opponents can be requested.
    Now = tournament.RegistrationEndTime + 1;
    Do(player, RequestPvpEventOpponentOperation());
    // A copy, as the attacks, lives and score are compared with these values after the state has
    // moved on.
    const PvpEventState before = *StateOf(player).PvpEvents;
    const auto addRealOne = [&](const std::string& token) -> ServerPlayer& {
        // Writing the state as JSON and reading it back gives a full copy, so the new player
        // shares no objects with the old one. He takes over the registration and the opponent
        // found so far, and the token lets a client sign in as him.
        const JsonNode state = JsonHandler::Write(StateOf(player));
        return Server.World().AddPlayer(JsonHandler::Read<std::shared_ptr<GameProgress>>(state), token);
    };
    const ServerPlayer& fighter = addRealOne("away");
    Server.Tick();
    TestPlayer client(Server, Now);
    client.DeviceId = fighter.DeviceId;
    client.AuthToken = "away";
    client.Connect(Server);
    client.Send(GetProgressRequest());
    // The fighter starts his battle and then loses the line with the battle still open on the
    // server. The reward checks further down depend on that.
    client.Do(std::make_shared<StartPvpEventBattleOperation>());
    client.State->Battling->BattleData->Reseed(dynamic_cast<const StartBattleResponse&>(*client.Results.at(0)).Random);
    client.Disconnect();
    Do(player, StartPvpEventBattleOperation());
    EXPECT_EQ(StateOf(player).Battling->CurrentBattle()->LevelProperties, std::vector{tournament.SpecialRuleId});
    EXPECT_EQ(StateOf(player).PvpEvents->AvailableAttacks, before.AvailableAttacks - 1);

    Now += 86'400;  // a new day takes away the opponent who waits
    Do(player, FinishBattleOperation());
    EXPECT_EQ(StateOf(player).PvpEvents->LivesLeft, before.LivesLeft - 1);
    EXPECT_LT(StateOf(player).PvpEvents->MatchmakingScore, before.MatchmakingScore);  // weaker opponents next
    // The history must still name the rival, though the opponent who waited was taken away when
    // the day changed during the battle.
    EXPECT_EQ(StateOf(player).PvpEvents->RaidHistory.at(0).Opponent.Id, rival.PlayerId);

    // Rewards wait for whoever may have won without a line.
    const ServerPlayer& idler = addRealOne("at rest");
    Now = tournament.QuarantineEndTime;
    Server.Tick();
    const auto isReward = [](const auto& pending) {
        return pending->OperationType() == PendingOperationType::PvpEventRewards;
    };
    // At the end of the quarantine the idler, who has no battle open, gets his rewards once. The
    // fighter gets none yet, because the outcome of his open battle is still to come.
    EXPECT_EQ(GLH::Count(idler.PendingOperations, isReward), 1);
    EXPECT_EQ(GLH::Count(fighter.PendingOperations, isReward), 0);

    // He signs up for the next one before the line is back.
    const PvpEventDefinition& next = Present(Server.World().Rules()->PvpEvents->GetNextEvent(Now));
    Now = next.StartTime() + 1;
    // Finished on the client while it is disconnected, and followed by the registration for the
    // next tournament. The server must accept both in this order after the line is back, and the
    // rewards of the old tournament come with the tick after that.
    client.Apply(std::make_shared<FinishBattleOperation>());
    client.SignUp(next);
    client.Connect(Server);
    client.Update();
    EXPECT_FALSE(client.Conflict);
    Now++;
    Server.Tick();
    EXPECT_EQ(GLH::Count(fighter.PendingOperations, isReward), 1);
}

TEST_F(BattlesAtTheServer, AnEventQuestIsScoredAndItsLineMovesOn) {
    const std::shared_ptr<const LogicConfiguration> rules = Server.World().Rules();
    const GenericEventDefinition heist =
        *rules->Events->GetFirstMatchingEvent([](const auto& event) { return event.Id == "heist"; }, Now);
    Now = heist.StartTime() + 10;
    ServerPlayer& player = AddVeteran([](GameProgress& state) {
        state.Heroes->UpdateRequirementTeam(state.Heroes->GetBestPvpEventDefenseTeam("rare", ""), "rare");
    });
    StartQuestLineOperation line;
    line.ActiveQuestLineInfos = {{7, "heist_easy", heist.EndTime()}};
    Do(player, line);
    StartQuestBattleOperation start;
    start.LevelId = {"quest_heist_easy", 0};
    start.ActiveQuestLineId = 7;
    for (const LevelId& outOfTurn : {LevelId("quest_heist_easy", 1), LevelId("quest_find_gems", 0)}) {
        StartQuestBattleOperation forged = start;
        forged.LevelId = outOfTurn;
        EXPECT_THROW(Do(player, forged), GameLogicException) << outOfTurn.ToString();
    }
    Do(player, start);
    EXPECT_EQ(StateOf(player).Battling->CurrentBattle()->BattleType(), BattleType::EventQuest);
    EXPECT_EQ(Fight(player), OperationResult::BattleVictory);
    EXPECT_EQ(StateOf(player).Quests->GetProgress(7)->NextQuestIndex, 1);
    const int32_t best = StateOf(player).Quests->GetProgress(7)->GetScore(0);
    EXPECT_GT(best, 0);
    // The next battles are for the second quest, which has no score yet. The total therefore rises
    // above the first quest's score just when one of them counts.
    start.LevelId.Index = 1;

    // Called away in the last moment: it scores hours later, for the time that it took. One in its middle does not.
    FinishBattleOperation leftOpen;
    leftOpen.BattleTimeMillis = -1;
    leftOpen.Interrupted = true;
    // The undecided battle must come first: once the decided one has scored, the total would stay
    // above best and the check for the undecided one could no longer fail.
    for (const bool isDecided : {false, true}) {
        Do(player, start);
        const std::shared_ptr<BattleLogic> logic = LogicOf(player);
        AutoPlayer hands(*logic, DeterministicRandom::WithSeed(1));
        // Strikes at least once. For the undecided battle that is the end of it; for the decided
        // one the loop goes on until the battle is finished.
        do Do(player, PerformBattleActionOperation(hands.NextAction()));
        while (isDecided && !logic->IsBattleFinished());
        // Two hours pass, and both the clock and the operation get the new time. For the decided
        // battle MillisInBattle must still stay below 60,000, whereas the undecided one comes to a
        // minute or more. It is asked before the operation is played, while the battle is still
        // there.
        leftOpen.Time = Now += 7200;
        EXPECT_EQ(MillisInBattle(Server.World(), player, *StateOf(player).Battling->BattleData, leftOpen) < 60'000,
                  isDecided);
        Do(player, leftOpen);
        EXPECT_EQ(StateOf(player).Quests->GetProgress(7)->TotalScore() > best, isDecided);
    }

    const int32_t total = StateOf(player).Quests->GetProgress(7)->TotalScore();
    Do(player, start);
    // The battle starts in time, but its blows and its finish come one second after the quarantine
    // has ended. The score must stay as it was.
    Now = heist.QuarantineEndTime + 1;
    Fight(player);
    EXPECT_EQ(StateOf(player).Quests->GetProgress(7)->TotalScore(), total) << "too late to count";
    start.LevelId.Index = 0;

    // Nine places of 30 seconds each; 1000 points for an enemy and 5000 for a boss.
    QuestBattleResult result;
    result.IsVictory = true;
    result.LevelId = start.LevelId;
    // The boss is among the three enemies and is counted by BossEnemiesKilled as well, yet scores
    // once: 2 times 1000 and 1 times 5000 make 7000.
    result.EnemiesKilled.Add(ElementType::Red, {"a", "b", "boss"});
    result.BossEnemiesKilled = 1;
    result.RemainingHeroHealth = 500;
    result.TotalHeroHealth = 1000;
    result.TurnsCount = 9;
    result.MatchesCount = 20;
    result.HeroesRevivedTimes = 3;
    // The time is in milliseconds: 270,000 are 270 seconds, as much as nine places of 30 seconds.
    const EventBattleScore score = StateOf(player).Battling->GetEventBattleScore(result, 270'000);
    EXPECT_EQ(score.KillScore, 7000);
    EXPECT_EQ(score.TimeBonusIncrementPerMil, 50);              // a tenth of 500
    EXPECT_EQ(score.HealthRemainingBonusIncrementPerMil, 150);  // half of 300
    EXPECT_EQ(score.MatchBonusIncrementPerMil, 150);            // 450 of 900: half of 300
    EXPECT_EQ(score.RevivesUsedPenaltyDecrementPerMil, 350);    // 1.75 times 200
}

TEST_F(BattlesAtTheServer, WhoeverPaysToFightOnInAnEventKeepsThePointsThatHeHad) {
    const GenericEventDefinition heist = *Server.World().Rules()->Events->GetFirstMatchingEvent(
        [](const auto& event) { return event.Id == "heist"; }, Now);
    Now = heist.StartTime() + 10;
    StartQuestBattleOperation start;
    start.LevelId = {"quest_heist_hard", 0};
    start.ActiveQuestLineId = 7;
    FinishBattleOperation cutOff;
    cutOff.BattleTimeMillis = -1;
    cutOff.Interrupted = true;
    const PerformBattleActionOperation revive(std::make_shared<ReviveHeroesAction>());
    // Fights normally until the first enemy is dead, so that there are points to lose. From then
    // on each round leaves the first hero with 1 health and the others with 0, as the comparison
    // turns into 1 or 0. Called again after a revive it loses soon, because the kill from before
    // still counts.
    const auto killOneAndLose = [&](ServerPlayer& player) {
        const std::shared_ptr<BattleLogic> logic = LogicOf(player);
        AutoPlayer hands(*logic, DeterministicRandom::WithSeed(1));
        while (!logic->IsBattleFinished()) {
            if (logic->GetBattleResult()->EnemiesKilledCount() > 0) {  // the last hero falls at the next blow
                for (HeroInstance* hero : logic->HeroInstances) hero->CurrentHealth = hero == logic->HeroInstances[0];
            }
            Do(player, PerformBattleActionOperation(hands.NextAction()));
        }
    };
    // Ways in which a battle can end after the heroes were revived. Some never reach a finish of
    // the battle that holds the points, and two lose a second time first.
    const std::pair<const char*, std::function<void(ServerPlayer&)>> endings[] = {
        {"cut off", [&](auto& player) { Do(player, cutOff); }},
        {"given up", [&](auto& player) { Do(player, FinishBattleOperation()); }},
        {"the next fight begins", [&](auto& player) { Do(player, start); }},
        {"the battle is dropped", [&](auto& player) { Do(player, ResetBattleDataOperation()); }},
        {"revived twice, and cut off",
         [&](auto& player) {
             killOneAndLose(player);
             Do(player, revive);
             Do(player, cutOff);
         }},
        {"lost again", [&](auto& player) {
             killOneAndLose(player);
             Do(player, FinishBattleOperation());
         }}};
    for (const auto& [ending, end] : endings) {
        ServerPlayer& player = AddVeteran([](GameProgress& state) {
            state.Heroes->UpdateRequirementTeam(state.Heroes->GetBestPvpEventDefenseTeam("legendary", ""), "legendary");
        });
        StartQuestLineOperation line;
        line.ActiveQuestLineInfos = {{7, "heist_hard", heist.EndTime()}};
        Do(player, line);
        Do(player, start);
        killOneAndLose(player);
        ASSERT_FALSE(LogicOf(player)->GetBattleResult()->IsVictory);
        auto& ledger = Server.World().Shared<EventLedger>();
        // Read after the defeat and before the revive, so these are the points that he would have
        // had by giving up. The ledger keeps them for the battle that is still open.
        const int32_t had = ledger.Find(heist, player.PlayerId, "heist_hard")->OfOpenBattle->TotalScore();
        ASSERT_GT(had, 0);
        Do(player, revive);
        end(player);
        // At least, not exactly, because the fight goes on after the revive and may add points.
        // The player's own progress and the ledger must both keep them, as each is stored
        // separately.
        EXPECT_GE(StateOf(player).Quests->GetProgress(7)->GetScore(0), had) << ending;
        EXPECT_GE(ledger.Find(heist, player.PlayerId, "heist_hard")->Scores.at(0), had) << ending;
    }
}

TEST_F(BattlesAtTheServer, AQuestIsFoughtOnlyWhileItsLineIsOn) {
    Server.Command("player veteran");
    const ActiveQuestLine line = ActiveQuestsAt(*Server.World().Rules(), Now).ActiveQuestLines.at(0);
    // One second before the line expires. Both clients begin the line now, so what differs later
    // is only when they start the battle.
    Now = line.ExpirationTime - 1;
    TestPlayer inTime(Server, Now), late(Server, Now);
    for (TestPlayer* const player : {&inTime, &late}) {
        StartQuestLineOperation begin;
        begin.ActiveQuestLineInfos = {{line.Id, line.QuestLineId, line.ExpirationTime}};
        player->Do(std::make_shared<StartQuestLineOperation>(begin));
    }
    StartQuestBattleOperation start;
    start.ActiveQuestLineId = line.Id;
    start.LevelId = Server.World().Rules()->Quests->GetQuestLineConfiguration(line.QuestLineId)->Quests.at(0).Level.Id;
    inTime.Do(std::make_shared<StartQuestBattleOperation>(start));
    EXPECT_FALSE(inTime.Conflict);
    // From one second before the end to 89 seconds after it. The late start must be refused
    // although the line itself was begun in time.
    Now += 90;
    late.Do(std::make_shared<StartQuestBattleOperation>(start));
    EXPECT_TRUE(late.Conflict);
}

TEST_F(BattlesAtTheServer, NewRulesTakeNoQuestFromWhoeverHasItOnHisMap) {
    Server.Command("player veteran");
    TestPlayer player(Server, Now);
    // Asks for the rules at each call, so after the config command it tells whether a line is
    // listed under the new ones.
    const auto isListed = [&](const ActiveQuestLine& line) {
        const auto now = ActiveQuestsAt(*Server.World().Rules(), Now).ActiveQuestLines;
        return std::ranges::count(now, line.Id, &ActiveQuestLine::Id) > 0;
    };
    const auto onHisMap = ActiveQuestsAt(*Server.World().Rules(), Now).ActiveQuestLines;
    // The answer carries a number after its equals sign, which is cut out below and applied by the
    // client, so that the player also goes over to the new rules.
    const std::string answer = Server.Command("config quests.uncommonQuestProbabilityPerMil 1000");
    player.Receive();
    player.Apply(std::make_shared<ConfigUpdatedOperation>(std::stoi(answer.substr(answer.find('=') + 1))));
    // Looks for a line that the player had on his map and that the new rules no longer list.
    // Without one the test would prove nothing, so the assertion comes before the iterator is
    // used.
    const auto gone = std::ranges::find_if_not(onHisMap, isListed);
    ASSERT_NE(gone, onHisMap.end());
    StartQuestLineOperation begin;
    begin.ActiveQuestLineInfos = {{gone->Id, gone->QuestLineId, gone->ExpirationTime}};
    player.Do(std::make_shared<StartQuestLineOperation>(begin));
    StartQuestBattleOperation start;
    start.ActiveQuestLineId = gone->Id;
    start.LevelId = Server.World().Rules()->Quests->GetQuestLineConfiguration(gone->QuestLineId)->Quests.at(0).Level.Id;
    player.Do(std::make_shared<StartQuestBattleOperation>(start));
    EXPECT_FALSE(player.Conflict);
}

TEST_F(BattlesAtTheServer, ItemsAndRevivesArePaidOnlyWhenTheyAct) {
    const std::shared_ptr<GameProgress> state = Server.World().NewState();
    MakeVeteran(*state);
    StartPveBattleOperation start;
    start.LevelId = {"province_1", 0};
    state->Apply(start);
    state->Battling->BattleData->ReplayIfNeeded(state->Config);
    BattleLogic& logic = *state->Battling->BattleData->Logic;
    const std::string itemId = logic.Items.Entries().front().Key;
    // Read after the battle has started, so that later differences come from the item and the
    // revives alone.
    const int32_t gems = state->Gold, items = state->Inventory->GetItemAmount(itemId);
    PerformBattleActionOperation revive(std::make_shared<ReviveHeroesAction>());
    PerformBattleActionOperation useItem(std::make_shared<UseItemAction>(0, 0, itemId, 0, false));

    // The heroes are still alive, so there is nobody to revive and nothing may be charged.
    EXPECT_THROW(state->Apply(revive), GameLogicException);
    state->Apply(useItem);
    // In each round the heroes are set to 0 health. Using the item then throws and must not cost
    // one, while the revive works and is paid. Over both rounds one item, used before the loop, is
    // gone, and the gold has fallen by the prices with index 0 and 1.
    for (int32_t time = 0; time < 2; time++) {
        for (HeroInstance* hero : logic.HeroInstances) hero->CurrentHealth = 0;
        EXPECT_THROW(state->Apply(useItem), GameLogicException);
        state->Apply(revive);
    }
    EXPECT_EQ(state->Inventory->GetItemAmount(itemId), items - 1);
    const ShopConfiguration& shop = *state->Config->Shop;
    EXPECT_EQ(state->Gold, gems - shop.ReviveHeroesGoldPrice(0) - shop.ReviveHeroesGoldPrice(1));
}

TEST_F(BattlesAtTheServer, LootTicketsWinACompletedLevelAgain) {
    ServerPlayer& player = AddVeteran([](GameProgress& state) {
        // Adds the difference to three, which ends at exactly 3 whatever a veteran starts with:
        // someone with 1 gets 2 more, and someone with 5 has 2 taken away.
        state.AddItem("misc_loot_ticket", 3 - state.Inventory->GetItemAmount("misc_loot_ticket"));
    });
    const LevelId won{"province_1", 4};
    const BattlingState& battling = *StateOf(player).Battling;
    // With three tickets owned, 0 is no valid amount and 4 is one too many. The last case has
    // enough tickets but a level that was not won.
    EXPECT_EQ(battling.CanUseLootTickets(won, 0), OperationResult::InvalidLootTicketAmount);
    EXPECT_EQ(battling.CanUseLootTickets(won, 4), OperationResult::NotEnoughLootTickets);
    EXPECT_EQ(battling.CanUseLootTickets({"province_10", 0}, 1), OperationResult::LevelNotCompleted);

    const LevelConfiguration& level = StateOf(player).Config->Map->GetLevelConfiguration(won);
    const int32_t energy = StateOf(player).PveEnergy.GetCurrentAmount(), food = StateOf(player).Food;
    // Kept by the test because playing the operation fills in its Results, which are read below.
    const auto tickets = std::make_shared<UseLootTicketsOperation>();
    tickets->LevelId = won;
    tickets->TicketAmount = 3;
    Server.World().Play(player, tickets);
    // One boss for each of the three tickets. Energy is charged per ticket too, while the food may
    // come to more than three times the level's reward.
    EXPECT_EQ(tickets->Results->BossEnemiesKilled, 3);
    EXPECT_EQ(StateOf(player).PveEnergy.GetCurrentAmount(), energy - 3 * level.EnergyCost);
    EXPECT_GE(StateOf(player).Food, food + 3 * level.FoodReward);
    EXPECT_EQ(StateOf(player).Inventory->GetItemAmount("misc_loot_ticket"), 0);
}

TEST_F(BattlesAtTheServer, TheOnboardingSkipsToItsLevelButNotToOneThatIsNotThere) {
    const std::shared_ptr<GameProgress> state = Server.World().NewState();
    StartPveBattleOperation start;
    start.LevelId = {"province_1", 99};
    // The refusal must come before the skipping: even the first level may not count as completed
    // after a start at a level that does not exist.
    EXPECT_THROW(state->Apply(start), GameLogicException);
    EXPECT_FALSE(state->Map->IsLevelCompleted({"province_1", 0}));
    // Starting at index 3 completes the levels before it, up to index 2. The level itself stays
    // open, as its battle has only begun.
    start.LevelId.Index = 3;
    state->Apply(start);
    EXPECT_TRUE(state->Map->IsLevelCompleted({"province_1", 2}));
    EXPECT_FALSE(state->Map->IsLevelCompleted({"province_1", 3}));
}

}  // namespace
}  // namespace morvik
