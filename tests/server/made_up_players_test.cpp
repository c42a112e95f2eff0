/*
 * Starts game servers on scratch folders and checks the players whom the world makes up: that they
 * can raid, field a proper defence, come back alike after a restart, cope with changed rules and
 * train when strong real players arrive. A test that builds its own server supplies the clock
 * function, so time stands still unless the test moves it. State is read back through StateOf or a
 * command's reply. The fixture at the end looks from the other side and counts raids on a real
 * player who has disconnected.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <numeric>
#include <set>

#include "core/support/files.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "server/game_server.h"
#include "server/population/careers.h"
#include "server/pvp/raids.h"
#include "tests/server/alliance_member_test.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

TEST(MadeUpPlayers, CanRaidEachOtherAndAreTheSameAfterARestart) {
    const ScratchFolder folder;
    const GameServerSettings settings{folder.Path, "assets/rules", [] { return 830'000'000; }, 1};
    // Kept in the order of MadeUpPlayers, so the comparison after the restart demands the same
    // order as well as the same hashes.
    std::vector<int32_t> hashes;
    {
        // The inner block destroys this server before the second one opens the same folder.
        GameServer server(settings);
        World& world = server.World();
        for (ServerPlayer* player : world.MadeUpPlayers()) {
            SCOPED_TRACE(world.StateOf(*player).Profile->Name);
            world.Play(*player, std::make_shared<RequestOpponentOperation>());
            const GameProgress& state = world.StateOf(*player);
            EXPECT_NE(Present(state.Battling->RaidOpponent).Id, player->PlayerId);
            EXPECT_EQ(state.Heroes->CanUpdateTeam(state.Heroes->GetMainDefenseTeam()), OperationResult::Ok);
            EXPECT_EQ(state.Heroes->GetTeamData(state.Heroes->GetAllianceWarDefenseTeam()).HeroDefinitions.size(), 5u);
            hashes.push_back(player->Hash);
        }
        server.Tick();
    }
    GameServer server(settings);
    std::vector<int32_t> again;
    for (ServerPlayer* player : server.World().MadeUpPlayers()) again.push_back(player->Hash);
    EXPECT_EQ(again, hashes);
    // Nobody besides the made-up players may be there, so a restart that made a second set would
    // fail here.
    EXPECT_EQ(server.World().Players().size(), hashes.size());
}

TEST(MadeUpPlayers, FieldFiveDifferentHeroesWithRealWeapons) {
    const ScratchFolder folder;
    GameServer server({folder.Path, "assets/rules", [] { return 830'000'000; }, 1});
    for (ServerPlayer* player : server.World().MadeUpPlayers()) {
        const GameProgress& state = server.World().StateOf(*player);
        SCOPED_TRACE(state.Profile->Name);
        const TeamDefinition team = state.Heroes->GetMainDefenseTeam();
        // A set drops repeats: a team of five with one hero twice would give 4.
        std::set<std::string> heroes;
        for (const HeroDefinition& hero : state.Heroes->GetTeamData(team).HeroDefinitions) heroes.insert(hero.Id);
        EXPECT_EQ(heroes.size(), 5u);
        EXPECT_TRUE(std::ranges::none_of(team.TeamMembers, &TeamMemberDefinition::HasDefaultWeapon));
    }
}

TEST(MadeUpPlayers, DoWithoutTheBuildingsThatNewRulesMakeDear) {
    // Each change gets a folder and a server of its own, so the three never add up.
    for (const char* change : {"base.slots.1.levelRequirement 5", "base.buildings.8.upgradeCosts.0.iron 8000",
                               "base.initialIronStorageCapacity 500"}) {
        SCOPED_TRACE(change);
        const ScratchFolder folder;
        GameServer server({folder.Path, "assets/rules", [] { return 830'000'000; }, 1});
        // A reply that begins with ConfigId= means that the change was taken; without it the rest
        // would test the old rules.
        ASSERT_TRUE(server.Command(std::string("config other.logic.") + change).starts_with("ConfigId="));
        World& world = server.World();
        const auto players = world.MadeUpPlayers();
        const auto withTower =
            GLH::Count(players, [&](ServerPlayer* player) { return world.StateOf(*player).Base->HasWatchtower(); });
        EXPECT_GT(withTower, 10) << "there is somebody to raid";
        LetMadeUpPlayersRaid(world, 10);
        server.Tick();
    }
}

TEST(MadeUpPlayers, KeepTheirHeroesInTheRules) {
    const ScratchFolder folder;
    GameServer server({folder.Path, "assets/rules", [] { return 830'000'000; }, 1});
    // Called for its effect: the players must exist before the rename, since their heroes are what
    // the refusal is about.
    server.World().MadeUpPlayers();
    EXPECT_THAT(server.Command("config battle.heroes.army_cook.id 'army_chef'"),
                testing::HasSubstr("HeroConfiguration for army_cook"));
}

TEST(MadeUpPlayers, HoldUpNoChangeForWhatTheyLostWhileTheServerWasOff) {
    const ScratchFolder folder;
    const std::string rules = folder.Path / "rules";
    // The rules are copied because this test edits them on disk between two runs.
    std::filesystem::copy("assets/rules", rules, std::filesystem::copy_options::recursive);
    const auto start = [&] {
        return std::make_unique<GameServer>(GameServerSettings{folder.Path, rules, [] { return 830'000'000; }, 1});
    };
    auto server = start();
    server->World().MadeUpPlayers();
    server->Tick();
    // The first server must be gone before its successor opens the same folder.
    server.reset();
    std::string heroes = ReadFile(rules + "/battle/heroes.json").value();
    // Replaces the first occurrence only; 9 is the length of army_cook. If the name were not
    // found, replace would throw and the test would fail.
    heroes.replace(heroes.find("army_cook"), 9, "army_chef");
    folder.Write("rules/battle/heroes.json", heroes);
    server = start();
    // Without loaded players the command below would have nobody to trip over and would prove
    // nothing.
    ASSERT_FALSE(server->World().Players().empty());
    EXPECT_THAT(server->Command("config other.logic.initialGemAmount 1"), testing::StartsWith("ConfigId="));
}

// The defences of the made-up players after real ones of such powers have come, one at each training.
std::vector<int32_t> PowersAfterMeeting(const std::vector<int32_t>& realPlayers) {
    const ScratchFolder folder;
    int64_t clock = 830'000'000;
    // The clock is captured by reference, so adding to it in the loop moves the server's time too.
    GameServer server({folder.Path, "assets/rules", [&] { return clock; }, 1});
    World& world = server.World();
    world.MadeUpPlayers();
    // An empty list skips the loop and yields the powers that the players begin with, which serves
    // as the baseline.
    for (const int32_t power : realPlayers) {
        const std::shared_ptr<GameProgress> state = world.NewState();
        DeterministicRandom random = DeterministicRandom::WithSeed(1);
        MakeRival(*state, {.Name = "Real One", .Level = 50, .Stronghold = 15, .Provinces = 9, .Gems = 10}, power,
                  random);
        world.AddPlayer(state, "token");
        // One day passes for each real player, and the tick lets the server act on it before the
        // next one comes.
        clock += 86'400;
        server.Tick();
    }
    std::vector<int32_t> powers;
    for (ServerPlayer* player : world.MadeUpPlayers()) powers.push_back(DefensePowerOf(world, *player));
    return powers;
}

TEST(MadeUpPlayers, TrainNoFurtherInManyStepsThanInOne) {
    std::vector<int32_t> risingPlayers;
    // Gives 21 powers, 3600, 3720 and so on up to 6000, hence 21 days of training against one day
    // for the single strongest player.
    for (int32_t power = 3600; power <= 6000; power += 120) risingPlayers.push_back(power);
    const auto sum = [](const std::vector<int32_t>& powers) { return std::reduce(powers.begin(), powers.end()); };
    const int32_t atOnce = sum(PowersAfterMeeting({risingPlayers.back()}));
    // First shows that training happens at all: the sum must grow by more than a quarter. The many
    // small steps may then differ from the single one by 5 percent at most.
    EXPECT_GT(atOnce, sum(PowersAfterMeeting({})) * 5 / 4);
    EXPECT_NEAR(sum(PowersAfterMeeting(risingPlayers)), atOnce, atOnce * 0.05);
}

class RaidsOnTheAbsent : public AllianceMemberTest {
protected:
    int64_t Raids() {
        return GLH::Count(Stored().PendingOperations, [](const auto& pending) {
            return pending->OperationType() == PendingOperationType::ApplyPvpBattleResult;
        });
    }
    // Returns the difference, so raids still pending from an earlier break are not counted again.
    int64_t RaidsInABreakOf(int64_t seconds) {
        const int64_t before = Raids();
        _player->Disconnect();
        Pass(seconds);
        _player->Connect(*_server);
        return Raids() - before;
    }
};

TEST_F(RaidsOnTheAbsent, ComeByNightWhateverBattleIsLeftOpenAndNeverInAShortBreak) {
    _player->Do(std::make_shared<RequestOpponentOperation>());
    // The opponent comes back as the operation's result and has to be put into the player's own
    // state before the battle can start against him.
    _player->State->Battling->RaidOpponent = dynamic_cast<const OpponentDataResponse&>(*_player->Results.at(0)).Data;
    _player->Do(std::make_shared<StartPvpBattleOperation>());
    TakeSeed();
    FightAndFinish();
    Pass(3600);
    // The first round leaves a requested opponent open, the second a started battle against a
    // level.
    for (const bool isInBattle : {false, true}) {
        const auto start = std::make_shared<StartPveBattleOperation>();
        start->LevelId = {"province_3", 1};
        isInBattle ? _player->Do(start) : _player->Do(std::make_shared<RequestOpponentOperation>());
        ASSERT_FALSE(_player->Conflict);
        EXPECT_EQ(RaidsInABreakOf(300), 0);
        // Twelve hours away bring exactly three raids, while the five minutes before bring none.
        EXPECT_EQ(RaidsInABreakOf(12 * 3600), 3);
    }
}

}  // namespace
}  // namespace morvik
