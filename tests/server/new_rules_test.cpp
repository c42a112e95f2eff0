#include <gtest/gtest.h>

#include <filesystem>

#include "core/support/files.h"
#include "core/support/logging.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/configuration_files.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "server/alliance/war/wars.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

// The maker changes the rules while people play.

namespace morvik {
namespace {

class Complaints : public LogSink {
public:
    Complaints() { Logging::UseSink(this); }
    ~Complaints() override { Logging::UseSink(nullptr); }
    void LogInfo(std::string_view) override {}
    void LogWarning(std::string_view) override {}
    void LogException(std::string_view message, const std::exception& exception) override {
        Lines.push_back(std::string(message) + ": " + exception.what());
    }
    std::vector<std::string> Lines;
};

class NewRules : public testing::Test {
protected:
    NewRules() {
        std::filesystem::copy("assets/rules", Rules(), std::filesystem::copy_options::recursive);
        Start();
        Server->Command("player veteran");
        Ann.emplace(*Server, Now);
        Server->Command("alliance join 1");
    }
    std::string Rules() const { return (Folder.Path / "rules").string(); }
    void Start() {
        if (Ann) Ann->Disconnect();
        Server.reset();
        Server.emplace(GameServerSettings{(Folder.Path / "players").string(), Rules(), [this] { return Now; }});
    }
    void Pass(int64_t seconds) {
        Now += seconds;
        Server->Tick();
    }
    void Replace(const std::string& file, const std::string& old, const std::string& text) {
        std::string content = ReadFile(Rules() + "/" + file).value();
        const size_t at = content.find(old);
        ASSERT_NE(at, content.npos) << old;
        content.replace(at, old.size(), text);
        WriteFile(Rules() + "/" + file, content);
    }

    ScratchFolder Folder;
    int64_t Now = 830'000'000;
    std::optional<GameServer> Server;
    std::optional<TestPlayer> Ann;
    Complaints Log;
};

// A made-up player has come by a thing that was added. The next start must not ask the rules that he began under.
TEST_F(NewRules, WhatIsNewIsKnownAfterARestart) {
    const std::string id = Server->World().MadeUpPlayers().front()->PlayerId;
    WriteFile(Rules() + "/other/new.json", R"({"logic": {"inventory": {"items": [{"itemType": "ItemCrafting",
        "id": "item_new", "rarity": 1, "goldValue": 2, "firstProvince": 1, "provinceRewardWeight": 1000}]}}})");
    ASSERT_EQ(Server->Command("reload").find("error"), std::string::npos);
    const auto gift = std::make_shared<DonateOperation>();
    gift->ItemIds = {"item_new"};
    gift->ItemCount = 1;
    Server->World().Play(*Server->World().FindPlayer(id), gift);
    Pass(1);
    Start();
    EXPECT_EQ(Server->World().StateOf(*Server->World().FindPlayer(id)).Inventory->GetItemAmount("item_new"), 1);
    for (int32_t hour = 0; hour < 10; hour++) Pass(3600);
    EXPECT_EQ(Log.Lines, std::vector<std::string>());
}

TEST_F(NewRules, AWarWhoseRuleIsTakenOutGoesOn) {
    Server->Command("war match buff");
    Server->Command("war start");
    Pass(1);
    ASSERT_TRUE(Wars(Server->World()).Of(1));
    ASSERT_EQ(Wars(Server->World()).Of(1)->State->WarRuleConfigId, "buff");
    Replace("other/alliance.json", R"(,
        {"id": "buff", "enemySupportType": "Buff", "enemySupportStrengthPerMil": 100})", "");
    Server->Command("reload");
    Pass(Wars::BattleSeconds + 60);
    EXPECT_TRUE(Wars(Server->World()).Of(1)->State->Finished);
    EXPECT_EQ(Log.Lines, std::vector<std::string>());
}

// "versionSafe": false is how something new begins.
TEST_F(NewRules, ATournamentTakesPlayersThoughNewWeaponsAreNotForDefences) {
    Server->World().MadeUpPlayers();
    std::string weapons = ReadFile(Rules() + "/battle/weapons.json").value();
    for (const char* id : {"\"rocket_launcher\"", "\"minigun\"", "\"harpoon_rifle\"", "\"grenade_launcher\"", "\"lever_rifle\"", "\"bullpup_carbine\"", "\"assault_rifle_ak\"", "\"flamethrower\""}) {
        const size_t at = weapons.find("\"versionSafe\": true", weapons.find(id));
        weapons.replace(at, 19, "\"versionSafe\": false");
    }
    WriteFile(Rules() + "/battle/weapons.json", weapons);
    Server->Command("reload");
    Ann->Receive();
    Server->Command("tournament begin");
    Ann->Update();  // brings the time
    Ann->Conflict.reset();
    Ann->State->CatchUp(Server->World().Now());
    const PvpEventDefinition* event = Ann->State->PvpEvents->ActiveEvent();
    ASSERT_TRUE(event);
    Now += std::exchange(Server->World().ClockOffset, 0);
    const auto signUp = std::make_shared<RegisterToPvpEventOperation>();
    signUp->Team = Ann->State->Heroes->GetBestPvpEventDefenseTeam(event->RarityRequirementsId, event->ElementRequirementsId);
    for (TeamMemberDefinition& member : signUp->Team.TeamMembers) member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
    Ann->Do(signUp);
    EXPECT_FALSE(Ann->Conflict);
    EXPECT_EQ(Log.Lines, std::vector<std::string>());
}

TEST_F(NewRules, MadeUpExplorersGoOnWhenTeamsMayCostLess) {
    Server->World().MadeUpPlayers();
    Server->Command("hexmap begin");
    Now += std::exchange(Server->World().ClockOffset, 0);
    Replace("other/progression.json", "\"=48 + 2 * $l\"", "\"=30 + 2 * $l\"");
    Server->Command("reload");
    for (int32_t hour = 0; hour < 10; hour++) Pass(3600);
    EXPECT_EQ(Log.Lines, std::vector<std::string>());
}

TEST_F(NewRules, APrizeOnItsWayIsPaidThoughItsTableIsShorter) {
    ServerPlayer& stored =
        **std::ranges::find(Server->World().Players(), Ann->DeviceId, &ServerPlayer::DeviceId);
    auto prize = std::make_shared<TitanResultPendingOperation>();
    prize->EnemyConfigId = "titan_desert";
    prize->RewardTier = prize->PlayerVisibleRewardTier = 12;
    prize->RandomSeed = 1;
    Server->World().Push(stored, prize);
    Replace("other/alliance.json", R"("titanLootTiers": {"$rows": 12)", R"("titanLootTiers": {"$rows": 10)");
    ASSERT_EQ(Server->Command("reload").find("error"), std::string::npos);
    Ann->Receive();
    EXPECT_NO_THROW(Ann->TakeOver());
}

const std::string SeasonStart = R"("seasonStart": "=n * 2419200 + 777600")";

TEST_F(NewRules, ASeasonThatIsMovedKeepsItsPass) {
    GameProgress& state = *Ann->State;
    state.CatchUp(Now);
    StartNewChallengeSeasonOperation start;
    state.Apply(start);
    state.ChallengeSeason->ActivateSeasonPass({});
    state.ChallengeSeason->AddPoints(100);
    for (const char* move : {"+ 86400", "- 86400"}) {
        std::filesystem::copy("assets/rules", Rules(), std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        Replace("other/competitions.json", SeasonStart, SeasonStart.substr(0, SeasonStart.size() - 1) + move + "\"");
        ClientConfigAndId changed = ReadDefaultConfigAndId(Rules(), "", Now);
        changed.CalculateIds();
        const auto whole = changed.Apply();
        state.Init({whole, &whole->Logic}, false);
        ASSERT_TRUE(state.ChallengeSeason->CanStartNewChallengeSeason()) << move;
        state.Apply(start);
        EXPECT_TRUE(state.ChallengeSeason->SeasonPassPurchased) << move;
        EXPECT_EQ(state.ChallengeSeason->PointsEarned, 100) << move;
    }
    state.CatchUp(Now + 28 * 86'400);
    state.Apply(start);
    EXPECT_FALSE(state.ChallengeSeason->SeasonPassPurchased);
}

}  // namespace
}  // namespace morvik
