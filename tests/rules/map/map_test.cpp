/*
 * Follows a player's progress over the map: levels and provinces done, the gates of hard mode and
 * the second season, rewards, and what becomes of saved progress when the rules change. Most tests
 * act on the one player state behind State(), through operations or directly on its MapState. To
 * change the rules, a test edits the configuration's JSON, builds it and calls Reload; to change
 * the progress, it writes the MapState as JSON, edits that, reads it back and has it initialised
 * again. The current level of each season and difficulty is what they mostly compare.
 */
#include <regex>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_operations.h"
#include "rules/map/map_state.h"
#include "rules/model/items/items_inventory.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

constexpr auto Season1 = MapSeasons::Season1;
constexpr auto Season2 = MapSeasons::Season2;
constexpr auto Normal = LevelDifficultyMode::Normal;
constexpr auto Hard = LevelDifficultyMode::Hard;

class MapTest : public PlayerTest {
protected:
    // Both helpers go through State() on each call, so a test holds no reference to a map or a
    // configuration that Reload or an assignment may replace.
    MapState& Map() { return *State().Map; }
    const MapConfiguration& Config() { return *State().Config->Map; }
    // The text is "province/index". An index of -1 means that the province is done and no further
    // one is open yet.
    std::string Current(MapSeasons season, LevelDifficultyMode difficulty) {
        return Map().GetCurrentLevelId(season, difficulty).ToString();
    }
    void CompleteProvinces(int32_t count) {
        while (count-- > 0) Map().CompleteNextProvince(Season1, Normal);
    }
};

TEST(LevelId, TellsSeasonAndDifficultyFromItsProvince) {
    // Asking twice for the same difficulty must not add the suffix twice.
    const LevelId hard = LevelId("s2_a", 3).WithDifficulty(Hard).WithDifficulty(Hard);
    EXPECT_EQ(hard.ToString(), "s2_a_hardmode/3");
    EXPECT_EQ(hard.GetSeason(), Season2);
    EXPECT_EQ(hard.GetDifficulty(), Hard);
    EXPECT_EQ(hard.WithDifficulty(Normal), LevelId("s2_a", 3));
    // The season is told by how the name begins, so "s2" at its end does not count.
    EXPECT_EQ(LevelId("quest_s2", 0).GetSeason(), Season1);
    EXPECT_THROW(hard.WithDifficulty(static_cast<LevelDifficultyMode>(2)), GameLogicException);
}

TEST_F(MapTest, OnlyTheCurrentLevelMovesOnAndTakesItsStoriesWithIt) {
    // Do takes the members of the operation's JSON without the braces around them.
    const char* story = R"("levelId": {"provinceId": "province_1", "index": 0}, "trigger": "BeforeTeamEdit")";
    Do<CompleteCurrentLevelStoryOperation>(story);
    EXPECT_THROW(Do<CompleteCurrentLevelStoryOperation>(story), GameLogicException);

    // The player still stands at index 0, so completing index 1 changes nothing and records
    // nothing. The loop then goes through the five levels in order, and each one counts.
    State().CompleteLevel({"province_1", 1});
    EXPECT_EQ(Recorded(GameProgressEventType::LevelCompleted), 0);
    for (int32_t index = 0; index < 5; index++) State().CompleteLevel({"province_1", index});
    EXPECT_EQ(Recorded(GameProgressEventType::LevelCompleted), 5);
    EXPECT_EQ(Current(Season1, Normal), "province_2/0");
    // Finished stories belong to the current level alone. The new level has the same index and
    // trigger as the old one, and still its story counts as not yet told.
    EXPECT_FALSE(Map().IsCurrentLevelStoryCompleted({"province_2", 0}, SeasonStoryTrigger::BeforeTeamEdit));
    EXPECT_TRUE(Map().IsLevelUnlocked({"province_2", 0}));
    EXPECT_FALSE(Map().IsLevelCompleted({"province_2", 0}));
    EXPECT_FALSE(Map().IsLevelUnlocked({"province_2", 1}));
    EXPECT_FALSE(Map().IsProvinceUnlocked("province_3"));
}

TEST_F(MapTest, HardModeAndTheSecondSeasonOpenWithProgress) {
    CompleteProvinces(5);
    EXPECT_EQ(Map().OwnedOutpostsCount, 3);
    // Five provinces are not enough for the second season: its tutorial has to be completed as
    // well. Hard mode opens with the sixth province and needs no tutorial here.
    EXPECT_FALSE(Map().IsProvinceUnlocked("s2_province_1"));
    Do<CompleteTutorialOperation>(R"("tutorial": "Season2Available")");
    EXPECT_TRUE(Map().IsProvinceUnlocked("s2_province_1"));

    EXPECT_FALSE(Map().IsLevelUnlocked({"province_1_hardmode", 0}));
    CompleteProvinces(1);
    EXPECT_TRUE(Map().IsLevelUnlocked({"province_1_hardmode", 0}));
    // Each hard map then goes on by its own progress: an open first province opens neither the
    // second one nor the hard map of the other season.
    EXPECT_FALSE(Map().IsProvinceUnlocked("province_2_hardmode"));
    EXPECT_FALSE(Map().IsProvinceUnlocked("s2_province_1_hardmode"));

    EXPECT_EQ(Config().GetCurrentlyVisibleProvinces(Map(), Season2, Normal), 5);
    Map().UnlockAllLevels();
    EXPECT_EQ(Config().GetCurrentlyVisibleProvinces(Map(), Season2, Normal), 10);
    EXPECT_EQ(Config().GetHiddenMapFeaturesStage(Map(), Season2), 2);
    EXPECT_EQ(Current(Season2, Hard), "s2_province_10_hardmode/-1");
    EXPECT_TRUE(Map().IsLevelCompleted({"province_10", 7}));
}

TEST_F(MapTest, WhoeverHasBegunAMapGoesOnThoughItOpensLaterNow) {
    // Six provinces and the tutorial pass both gates of the shipped rules, and one level done
    // behind each gate makes these maps begun. The gates then move to province_10, which the
    // player has not reached.
    CompleteProvinces(6);
    Do<CompleteTutorialOperation>(R"("tutorial": "Season2Available")");
    Map().CompleteNextLevel(Season1, Hard);
    Map().CompleteNextLevel(Season2, Normal);
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    for (const char* gate : {"hardModeUnlockAtProvince", "season2UnlockAtProvince"})
        record.MapConfig.SetField(gate, JsonNode("province_10"));
    // Only the house's rules leave a begun map open. The pass with the others' rules comes first,
    // so the second one also shows that locking did not erase the progress.
    for (const bool isOurs : {false, true}) {
        // Assemble gives a configuration that can still be changed, so the flag is set before Init
        // runs. A new one is made for each pass.
        const std::shared_ptr<ClientConfig> config = record.Assemble();
        config->Logic.HouseRules = isOurs;
        config->Logic.Init();
        // The pointer refers to Logic but shares ownership of the whole configuration, which
        // therefore lives as long as the state uses its part.
        Reload({config, &config->Logic});
        EXPECT_EQ(Map().IsLevelUnlocked({"province_1_hardmode", 1}), isOurs);
        EXPECT_EQ(Map().IsProvinceUnlocked("s2_province_1"), isOurs);
    }
}

TEST_F(MapTest, AProvinceGivesItsRewardsOnce) {
    const char* province = R"("provinceId": "province_1")";
    // Collecting fails before the province is done and again after the first time, so the 25 are
    // paid exactly once.
    EXPECT_THROW(Do<CollectProvinceCompletionRewardsOperation>(province), GameLogicException);
    CompleteProvinces(1);
    const int32_t gems = State().Gold;
    Do<CollectProvinceCompletionRewardsOperation>(province);
    EXPECT_EQ(State().Gold, gems + 25);
    EXPECT_THROW(Do<CollectProvinceCompletionRewardsOperation>(province), GameLogicException);
}

TEST_F(MapTest, AReleasedProvinceMovesTheHardMapOfTheSecondSeasonOn) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    // In a difference a new value stands inside an array of its own, hence the doubled brackets
    // around the list. The names "a", "b" and "c" match no province: how many are listed decides
    // how many open, in the order of the map.
    record.MapConfig =
        ApplyDifference(record.MapConfig, ParseJson(R"({"scheduledUnlocksSeasonHardMode": {"scheduledUnlocksEntries": [[
        {"startTime": 0, "provinces": ["a", "b"]}, {"startTime": 800000100, "provinces": ["c"]}]]}})"));
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    Reload({config, &config->Logic});

    // The entry from time 0 opens two provinces, with 5 and 6 levels; the third one is not counted
    // before its time.
    EXPECT_EQ(Config().AmountOfUnlockableLevels(Season2, Hard, State().Time), 5 + 6);
    Map().UnlockAllLevels();
    // The player's clock starts at 800000000, so this is one second too early. The next second is
    // the start time itself, and it already counts.
    Wait(99);
    EXPECT_EQ(Current(Season2, Hard), "s2_province_2_hardmode/-1");
    Wait(1);
    EXPECT_EQ(Current(Season2, Hard), "s2_province_3_hardmode/0");
    EXPECT_EQ(Recorded(GameProgressEventType::ScheduledProvinceUnlock), 1);
}

TEST_F(MapTest, QuestsDrawFromTheProvincesOfASeasonThatIsSwitchedOff) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    record.MapConfig.SetField("season2Enabled", JsonNode(false));
    const auto rules = record.Apply();
    // The province is gone from the map but can still be looked up by its id, which is what quests
    // need. An id that was never configured throws even so.
    EXPECT_FALSE(rules->Logic.Map->AllProvinces.ContainsKey("s2_province_1"));
    EXPECT_FALSE(rules->Logic.Map->GetProvinceConfiguration("s2_province_1").RewardHeroes.empty());
    EXPECT_THROW(rules->Logic.Map->GetProvinceConfiguration("s2_province_0"), GameLogicException);
}

TEST_F(MapTest, WhoeverHasDoneAProvinceGoesOnWhenItsLastLevelsGoOrAnotherOneComes) {
    const JsonNode begun = JsonHandler::Write(Map());
    // 40 is past the last level, as when levels were removed, and -1 is what is kept when no
    // province followed. Both mean that the province is done, so all four maps have to go on to
    // the first level of the next one.
    for (const int32_t index : {40, -1}) {
        JsonNode saved = begun;
        for (const char* member : {"currentLevelIdSeason1", "currentLevelIdSeason1Hard", "currentLevelIdSeason2",
                                   "currentLevelIdSeason2Hard"}) {
            const auto first = JsonHandler::Read<LevelId>(saved.GetField(member));
            // Only the index changes; the province stays the one where each map began.
            saved.SetField(member, JsonHandler::Write(LevelId(first.ProvinceId, index)));
        }
        Map() = JsonHandler::Read<MapState>(saved);
        Map().Init(State(), false);
        Wait(1);
        EXPECT_EQ(Current(Season1, Normal), "province_2/0");
        EXPECT_EQ(Current(Season1, Hard), "province_2_hardmode/0");
        EXPECT_EQ(Current(Season2, Normal), "s2_province_2/0");
        EXPECT_EQ(Current(Season2, Hard), "s2_province_2_hardmode/0");
        EXPECT_EQ(Recorded(GameProgressEventType::ScheduledProvinceUnlock), 1);
    }
}

// What their server does not do, each operation of a client that does it would be refused for.
TEST_F(MapTest, ByTheRulesOfOthersOneMapOfASeasonGoesOn) {
    // Both maps of the second season are saved as done with their first province. By these rules
    // only the hard one moves on, and the normal one stays at -1.
    JsonNode saved = JsonHandler::Write(Map());
    saved.SetField("currentLevelIdSeason2", JsonHandler::Write(LevelId("s2_province_1", -1)));
    saved.SetField("currentLevelIdSeason2Hard", JsonHandler::Write(LevelId("s2_province_1_hardmode", -1)));
    Map() = JsonHandler::Read<MapState>(saved);
    Reload(ConfigurationWith(R"({"houseRules": [false]})"));
    Wait(1);
    EXPECT_EQ(Current(Season2, Normal), "s2_province_1/-1");
    EXPECT_EQ(Current(Season2, Hard), "s2_province_2_hardmode/0");

    // A saved null is not a finished map: it starts at the first level of the season.
    saved.SetField("currentLevelIdSeason2", JsonNode());
    Map() = JsonHandler::Read<MapState>(saved);
    Reload(State().Config);
    EXPECT_EQ(Current(Season2, Normal), "s2_province_1/0") << "their state may lack a map that came later";
}

// Other servers hash an empty list, and nothing for one that is missing.
TEST_F(MapTest, ABattleNamesItsPropertiesAsTheRulesDo) {
    const char* level = R"("buildVersion": "916", "levelId": {"provinceId": "province_1", "index": 0},
                           "mainTeamIndex": 0)";
    Do<StartPveBattleOperation>(level);
    EXPECT_EQ(State().Battling->BattleData->LevelProperties, std::vector<std::string>());

    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    // The members are cut out of the JSON's text, which works only while it is written without
    // spaces and another member follows each of them. A missing list has to reach the battle as no
    // value, not as an empty one.
    record.MapConfig =
        ParseJson(std::regex_replace(ToJsonText(record.MapConfig), std::regex("\"levelPropertyIds\":\\[\\],"), ""));
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    Reload({config, &config->Logic});
    Do<StartPveBattleOperation>(level);
    EXPECT_EQ(State().Battling->BattleData->LevelProperties, std::nullopt);
}

TEST_F(MapTest, ALevelThatOnlyTutorialsKnowIsDoneWithItsProvince) {
    // Neither level exists: the first has an index past the end of a real province, the second a
    // province that is not there. The first is unlocked once its province is done, while the
    // second counts as unlocked from the start.
    const LevelId lost("province_2", 40), ofLostProvince("s2_province_40", 0);
    CompleteProvinces(1);
    EXPECT_FALSE(Map().IsLevelUnlocked(lost));
    EXPECT_TRUE(Map().IsLevelUnlocked(ofLostProvince));
    CompleteProvinces(1);
    EXPECT_TRUE(Map().IsLevelUnlocked(lost));
    Map().UnlockAllLevels();
    EXPECT_TRUE(Map().IsLevelUnlocked(lost));
}

TEST_F(MapTest, WhoeverStoodInAProvinceThatHasGoneGoesOnBehindThoseBeforeIt) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    // The text is replaced wherever it occurs, so the ids of the hard map and of the second season
    // change too. The first season then jumps from province_9 to province_12.
    record.MapConfig =
        ParseJson(std::regex_replace(ToJsonText(record.MapConfig), std::regex("province_10"), "province_12"));
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    Reload({config, &config->Logic});

    // With nothing before it, province_0 leads to the first province. 11 falls into the gap, so 12
    // comes next, and behind 13 there is nothing more, so the player has finished the last one.
    const std::pair<const char*, LevelId> cases[] = {
        {"province_0", {"province_1", 0}}, {"province_11", {"province_12", 0}}, {"province_13", {"province_12", -1}}};
    for (const auto& [lost, next] : cases) {
        JsonNode saved = JsonHandler::Write(Map());
        saved.SetField("currentLevelIdSeason1", JsonHandler::Write(LevelId(lost, 2)));
        saved.SetField("currentLevelIdSeason1Hard", JsonHandler::Write(LevelId(lost, 2).WithDifficulty(Hard)));
        // This is a map apart from the player's own, which stays as it was for the next case.
        auto map = JsonHandler::Read<MapState>(saved);
        map.Init(State(), false);
        for (const auto difficulty : {Normal, Hard}) {
            EXPECT_EQ(map.GetCurrentLevelId(Season1, difficulty), next.WithDifficulty(difficulty));
        }
    }
}

TEST_F(MapTest, ItemsDropFromTheirFirstProvinceOnAndMoreOftenWhereTheyAreAtHome) {
    const auto weight = [&](const char* province, int32_t rarity, const char* item) {
        const auto& pool = Config().GetProvinceConfiguration(province).GetPossibleAscensionIds(rarity);
        return GLH::RandomFirst(pool, [&](const auto& entry) { return entry.Id == item; }).Weight;
    };
    // The item begins at province_5. Hard mode and the second season count as later than that,
    // though their provinces are numbered from 1 again.
    EXPECT_EQ(weight("province_4", 3, "hero_binoculars"), 0);
    EXPECT_GT(weight("province_5", 3, "hero_binoculars"), 0);
    EXPECT_GT(weight("province_1_hardmode", 3, "hero_binoculars"), 0);
    EXPECT_GT(weight("s2_province_1", 4, "hero_medal"), 0);
    // The item is at home in province 4, where it weighs three times as much as in the province
    // before.
    EXPECT_EQ(weight("province_4", 1, "hero_canteen"), 3 * weight("province_3", 1, "hero_canteen"));
    EXPECT_EQ(*Config().GetProbableItemProvinceIndexes("hero_canteen", Season1, Normal), OrderedSet<int32_t>{4});
    EXPECT_TRUE(Config().HasHeroBoss({"province_3", 4}, *State().Config->Battle));
    EXPECT_FALSE(Config().HasHeroBoss({"province_3", 5}, *State().Config->Battle));
}

TEST_F(MapTest, NoLevelIsMuchHarderThanTheOneBefore) {
    for (const MapSeasons season : {Season1, Season2}) {
        for (const LevelDifficultyMode difficulty : {Normal, Hard}) {
            const auto& levels = Config().Levels(season, difficulty);
            // Neighbours are compared across the borders of provinces too, and a level may not be
            // easier than the one before it. Starting at 1 keeps i - 1 in range and skips an empty
            // list.
            for (size_t i = 1; i < levels.size(); i++) {
                EXPECT_THAT(levels[i]->CommonEnemiesLevel - levels[i - 1]->CommonEnemiesLevel, testing::AnyOf(0, 1, 2))
                    << levels[i]->Id.ToString();
            }
        }
    }
}

TEST(LevelProperties, GrowWithTheirFamilyAndWithBuffs) {
    StatsFamilyBoostPropertyConfiguration boost;
    boost.AttackMultiplierPerMil = 1100;
    boost.AttackMultiplierIncrementPerFamilyMemberPerMil = 50;
    boost.DefenseMultiplierPerMil = 1300;
    // Without a member there is no boost at all, not even the base.
    EXPECT_EQ(boost.GetAttackMultiplierPerMil(0), 0);
    EXPECT_EQ(boost.GetTextParameterForMembers("baseattack", 4), "+10");
    // The first member is already in the base: 10 % and twice 5 % give 20 for three, and three
    // times 5 % give 25 for four. Where the text names a number of members, the argument is
    // ignored.
    EXPECT_EQ(boost.GetTextParameterForMembers("3membersattack", 0), "+20");
    EXPECT_EQ(boost.GetTextParameterForMembers("attack", 4), "+25");
    // Defense has no increment, so five members get no more than the base of 30. A text for six
    // members gives nothing.
    EXPECT_EQ(boost.GetTextParameterForMembers("5membersdefense", 0), "+30");
    EXPECT_EQ(boost.GetTextParameterForMembers("6membersattack", 0), "");

    BuffsModifierLevelPropertyConfiguration buffs;
    buffs.AttackMultiplierPerBuffPerMil = 900;
    EXPECT_EQ(buffs.GetAttackMultiplierIncrementPerMil(0), 1000);
    // What a buff takes away is added up, not multiplied: 1000 - 2 * 100 = 800, where multiplying
    // would give 810.
    EXPECT_EQ(buffs.GetAttackMultiplierIncrementPerMil(2), 800);
}

}  // namespace
}  // namespace morvik
