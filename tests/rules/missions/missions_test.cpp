/*
 * Feeds deeds to missions as events and checks what they count, and how tracks, wanted slots,
 * quest missions, war chests and season missions pay and move on. Counted tries a goal on a
 * mission of its own, while most other tests use those in the player's state: events go in through
 * ProcessEvent, and rewards come out through collect operations, which throw when nothing is owed.
 * Several tests exchange the rules in between and expect that what was earned can still be
 * claimed.
 */
#include "rules/battle/board/records/element_type.h"
#include "rules/common/glh.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "tests/rules/other_servers.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

// Five enemies, with "a" under both elements, so that goals for one enemy can be told from goals
// for one element: Blue gives 3, "a" gives 2.
EnemiesByElement TwoRedThreeBlue() { return {{ElementType::Red, {"a", "b"}}, {ElementType::Blue, {"a", "c", "c"}}}; }

PveBattleFinishedMissionEvent MapBattle(bool victory) {
    return {victory,
            {{EntityType::Food, {}, 40}, {EntityType::Item, "item_cloth", 2}, {EntityType::Item, "hero_canteen", 1}},
            3,
            {"fog"},
            TwoRedThreeBlue(),
            1};
}

EnemiesByElement Enemies(size_t count) { return {{ElementType::Green, std::vector<std::string>(count, "a")}}; }

class MissionsTest : public PlayerTest {
protected:
    MissionsState& Missions() { return *State().Missions; }
    // Null while the track has no mission running, as when all are done or the next one waits for
    // the stronghold.
    const ActiveMissionState* Running(const char* track) {
        return Missions().MissionTracks.Item(track)->ActiveMission.get();
    }
    const WantedMissionState& Slot(int32_t index) { return *Missions().WantedMissions.GetAt(index).Value; }
    void Beat(size_t enemies) {
        Missions().ProcessEvent(PveBattleFinishedMissionEvent(true, {}, 0, {}, Enemies(enemies), 0));
    }
    bool IsListed(const char* track) {
        return GLH::Any(Missions().GetActiveMissions(), [&](const auto* mission) { return mission->TrackId == track; });
    }

    // What a mission with this goal makes of these deeds.
    template <class... Events>
    int32_t Counted(MissionGoal goal, const char* subject, const Events&... events) {
        // Belongs to no track of the player, so each call starts from zero and leaves his missions
        // alone. The events are handed over in the order given, which matters to goals that a
        // defeat resets.
        MissionDefinition definition;
        definition.Goal = goal;
        definition.GoalSubject = subject;
        ActiveMissionState mission;
        mission.Init(State(), "track", definition);
        (mission.ProcessEvent(events), ...);
        return mission.TotalAmount();
    }

    void StartSeason() {
        Do<CompleteTutorialOperation>(R"("tutorial": "Onboarding")");
        State().Progression->XpLevel = 20;
        Do<StartNewChallengeSeasonOperation>();
    }
    // The tracks are the text of a JSON array, and the duration is counted from now. The answer
    // lists the dailies in the order they are kept, so the tests check that order as well.
    std::string Dailies(const char* tracks, int64_t duration) {
        Do<UpdateChallengeSeasonDailyMissionsOperation>(std::string(R"("activeDailyMissionTracks": )") + tracks +
                                                        R"(, "endTime": )" + std::to_string(State().Time + duration));
        return ListUtils::Print(Missions().ChallengeSeasonDailyMissions.Keys());
    }
};

TEST_F(MissionsTest, GoalsCountTheirDeeds) {
    using enum MissionGoal;
    const auto won = MapBattle(true), lost = MapBattle(false);
    const PvpBattleFinishedMissionEvent raid(true, {{EntityType::Food, {}, 5}}, TwoRedThreeBlue());
    const PvpEventBattleFinishedMissionEvent tournament(true, {{EntityType::Food, {}, 700}}, TwoRedThreeBlue());
    const QuestBattleFinishedMissionEvent quest("quest_x", true, {}, 0, TwoRedThreeBlue(), 3, 2);
    const QuestBattleFinishedMissionEvent lostQuest("quest_x", false, {}, 0, TwoRedThreeBlue(), 3, 2);
    const AllianceWarBattleFinishedMissionEvent war(false, TwoRedThreeBlue());
    const TitanKilledMissionEvent titan(ElementType::Blue, "titan", 3, 1);
    const ResourceChangedMissionEvent gained(ResourceType::Food, 100, false), collected(ResourceType::Food, 100, true),
        spent(ResourceType::Food, -250, false), iron(ResourceType::Iron, 9, true);

    // Collecting counts just the change that is marked as collected. Accumulating also takes an
    // unmarked gain and does not subtract what was spent.
    EXPECT_EQ(Counted(CollectResource, "Food", gained, collected, spent, iron), 100);
    EXPECT_EQ(Counted(AccumulateResource, "Food", gained, spent, iron), 100);
    EXPECT_EQ(Counted(SpendResource, "Food", gained, spent), 250);
    EXPECT_EQ(Counted(CollectResourceFromBattles, "Food", won, raid, tournament), 45);
    EXPECT_EQ(Counted(CollectResourceFromPvpBattles, "Food", won, raid, tournament), 5);
    EXPECT_EQ(Counted(CollectItemsFromBattles, "ignored", won), 3);
    EXPECT_EQ(Counted(CollectItemsOfTypeFromBattles, "HeroCraftingItemConfiguration", won), 1);
    EXPECT_EQ(Counted(WinPveBattles, "", won, lost, quest, raid), 2);
    // The defeat sets the count of two back to zero, and the last victory makes it one.
    EXPECT_EQ(Counted(WinConsecutivePveBattles, "", won, won, lostQuest, won), 1);
    EXPECT_EQ(Counted(WinPveBattlesWithStageProperty, "fog", won, lost), 1);
    EXPECT_EQ(Counted(KillPveEnemies, "Blue", won, quest, raid), 6);
    // For this goal an empty subject matches nothing, and "All" has to be written out, whereas
    // KillPvpEnemies below counts with an empty one.
    EXPECT_EQ(Counted(KillPveEnemies, "", won), 0);
    // Five in each of the two battles and the titan make 11. The war battle was lost, so kills
    // count without a victory.
    EXPECT_EQ(Counted(KillEnemies, "All", won, war, titan), 11);
    EXPECT_EQ(Counted(KillPvpEnemies, "", won, raid, tournament, war), 10);
    EXPECT_EQ(Counted(KillPvpEnemiesInWar, "Red", raid, war), 2);
    // One boss from the lost map battle and two from the quest: a defeat does not matter here.
    EXPECT_EQ(Counted(KillEnemiesOfType, "Boss", lost, quest), 3);
    EXPECT_EQ(Counted(KillSpecificPveEnemy, "a", won), 2);
    EXPECT_EQ(Counted(KillQuestPveEnemy, "x", quest, lostQuest, won), 5);
    EXPECT_EQ(Counted(WinPvpBattles, "", raid, tournament), 2);
    EXPECT_EQ(Counted(WinPvpBattles, "no such tier", raid), 0);
    EXPECT_EQ(Counted(KillTitansOfStars, "3", titan) - Counted(KillTitansOfStars, "4", titan), 1);
    EXPECT_EQ(Counted(UseSummons, "Weapon", SummonUsedMissionEvent(9, 1)), 1);
    // Without a subject the 9 and the 1 are added up; "Weapon" takes the 1 alone.
    EXPECT_EQ(Counted(UseSummons, "", SummonUsedMissionEvent(9, 1)), 10);
    EXPECT_EQ(
        Counted(CraftBattleItems, "a", BattleItemsCraftedMissionEvent("a", 2), BattleItemsCraftedMissionEvent("b", 4)),
        2);
    EXPECT_EQ(Counted(UpgradeBuilding, "stronghold", BuildingChangedMissionEvent()), 1);

    const std::string red = State().Heroes->AddHero("combat_specialist", {}, false, false);
    const std::string blue = State().Heroes->AddHero("shotgun_guy", {}, false, false);
    State().Heroes->AddHero("trainer_red_rare", {}, false, true);
    using Hero = HeroUpdatedMissionEvent;
    EXPECT_EQ(Counted(LevelUpXHeroes, "Red", Hero(red, -1, -1), Hero(blue, -1, 2)), 0);
    EXPECT_EQ(Counted(LevelUpXHeroes, "Red", Hero(red, -1, 2), Hero(red, -1, 3)), 1);
    EXPECT_EQ(Counted(AscendXHeroes, "3", Hero(red, 3, -1), Hero(blue, 4, -1)), 1);
    EXPECT_EQ(Counted(LevelUpHero, "", Hero(red, -1, -1)), 1);

    State().Map->CompleteNextProvince(MapSeasons::Season1, LevelDifficultyMode::Normal);
    State().Map->CompleteNextLevel(MapSeasons::Season1, LevelDifficultyMode::Normal);
    // The battle event only gives the occasion to look. The six are read from the map: the levels
    // of the completed province and one more.
    EXPECT_EQ(Counted(CompleteSeason1Levels, "", won), 6);
}

TEST_F(MissionsTest, ATrackCarriesItsExcessOnAndWaitsForTheStronghold) {
    Begin(R"({"missions": {"missionTracks": [[{"id": "t", "missions": [
        {"id": "1", "icon": "", "goal": "KillPveEnemies", "goalSubject": "All", "goalAmount": 5, "goldReward": 9, "entities": []},
        {"id": "2", "icon": "", "goal": "KillPveEnemies", "goalSubject": "All", "goalAmount": 3, "entities": []},
        {"id": "3", "icon": "", "goal": "GainXp", "goalAmount": 1, "requiredStrongholdLevel": 2, "entities": []}]}]]}})");
    const char* track = R"("trackId": "t")";
    Beat(4);
    EXPECT_EQ(Recorded(GameProgressEventType::MissionsUpdated), 0);
    EXPECT_THROW(Do<CollectMissionRewardsOperation>(track), GameLogicException);
    Beat(3);
    Beat(50);  // a complete mission counts no further
    EXPECT_EQ(Recorded(GameProgressEventType::MissionsUpdated), 1);
    const int32_t gems = State().Gold;
    Do<CollectMissionRewardsOperation>(track);
    EXPECT_EQ(State().Gold, gems + 9);
    // 4 + 3 enemies are 2 more than the first mission asks for, and these go to the second. The 50
    // beaten after it was complete are lost.
    EXPECT_EQ(Running("t")->TotalAmount(), 2);

    Reload();
    // The 2 carried over and this one make the 3 that the second mission needs. The third asks for
    // a stronghold of level 2, so the track has no mission running after the claim.
    Beat(1);
    Do<CollectMissionRewardsOperation>(track);
    EXPECT_EQ(Running("t"), nullptr);
    State().Base->LevelUpAllBuildings();
    Missions().ProcessEvent(BuildingChangedMissionEvent());
    EXPECT_EQ(Running("t")->Definition().Id, "3");
}

TEST_F(MissionsTest, ATrackIsHiddenUntilItsProvinceOrQuestLineIsMet) {
    // Sent while the track is hidden, so it is not made up for: the amount is still 0 once the
    // completed province has brought the track to light.
    Missions().ProcessEvent(BattleItemsUsedMissionEvent("battle_bandage", 1));
    EXPECT_FALSE(IsListed("use_items"));
    State().Map->CompleteNextProvince(MapSeasons::Season1, LevelDifficultyMode::Normal);
    EXPECT_TRUE(IsListed("use_items"));
    EXPECT_EQ(Running("use_items")->TotalAmount(), 0);

    EXPECT_FALSE(IsListed("ghost_hunt"));
    Do<StartQuestLineOperation>(
        R"("activeQuestLineInfos": [{"id": 1, "configId": "ghost_town", "expirationTime": 900000000}])");
    EXPECT_TRUE(IsListed("ghost_hunt"));
}

TEST_F(MissionsTest, MissionsThatLeaveTheConfigurationDoNoHarm) {
    Reload(ConfigurationWith(R"({"houseRules": [false], "missions": {"questMissions": [[]]}})"));
    EXPECT_EQ(Missions().GetQuestMission("target_practice"), nullptr) << "though others leave it in the state";
    Reload(ConfigurationWith(R"({"missions": {"questMissions": [[]],
        "missionTracks": [[{"id": "new", "missions": [{"id": "1", "icon": "", "goal": "GainXp", "goalAmount": 1, "entities": []}]}]],
        "wantedMissions": [[{"id": "other", "cooldownDuration": 5, "lootTier": 1, "rare": false,
                             "mission": {"id": "other", "icon": "", "goal": "GainXp", "goalAmount": 1, "entities": []}}]]}})"));
    // The missions in the state are still those of the former rules here. Neither a battle nor a
    // refresh may fail on them before the tracks are updated.
    Beat(100);
    Missions().Refresh();
    EXPECT_TRUE(Missions().CanUpdateMissionTracks());
    Do<UpdateMissionTracksOperation>();
    EXPECT_FALSE(Missions().CanUpdateMissionTracks());
    EXPECT_EQ(ListUtils::Print(Missions().MissionTracks.Keys()) + ListUtils::Print(Missions().WantedMissions.Keys()),
              "[new][other]");
}

TEST_F(MissionsTest, AFinishedMissionIsPaidThoughItsTrackIsShorter) {
    const char* enemies = R"("trackId": "beat_enemies")";
    // The first mission takes 5 and passes 100 on, enough to finish the second as well. The new
    // rules have no second one, so its claim pays the 7 of the mission that is left, and then the
    // track is done.
    Beat(5 + 100);
    Do<CollectMissionRewardsOperation>(enemies);
    Reload(ConfigurationWith(R"({"missions": {"missionTracks": [[{"id": "beat_enemies", "missions": [
        {"id": "1", "icon": "", "goal": "KillPveEnemies", "goalSubject": "All", "goalAmount": 5, "goldReward": 7,
         "entities": []}]}]]}})"));
    Missions().Refresh();
    const int32_t gems = State().Gold;
    Do<CollectMissionRewardsOperation>(enemies);
    EXPECT_EQ(State().Gold, gems + 7);
    EXPECT_EQ(Running("beat_enemies"), nullptr);
}

TEST_F(MissionsTest, AWantedChestThatWasEarnedOutlastsNewRulesThatMoveItsSlot) {
    Beat(60);
    Reload(ConfigurationWith(R"({"missions": {"wantedMissions": [[
        {"id": "other", "cooldownDuration": 5, "lootTier": 1, "rare": false,
         "mission": {"id": "other", "icon": "", "goal": "GainXp", "goalAmount": 1, "entities": []}},
        {"id": "wanted_enemies", "cooldownDuration": 5, "lootTier": 1, "rare": false,
         "mission": {"id": "", "icon": "", "goal": "KillPveEnemies", "goalSubject": "All", "goalAmount": 60, "entities": []}}
        ]]}})"));
    // The slot has moved from the first place to the second, and the chest earned with 60 enemies
    // under the old rules goes with it.
    EXPECT_EQ(Slot(1).Index, 1);
    EXPECT_FALSE(
        DoWithSeed<CollectWantedMissionRewardsOperation>(R"("id": "wanted_enemies")").EntitiesReceived.empty());
}

TEST_F(MissionsTest, WantedChestsThatWereEarnedAreOpenedThoughTheirKindsHaveGone) {
    Beat(60);
    for (int32_t i = 0; i < 3; i++) Missions().ProcessEvent(TitanKilledMissionEvent(ElementType::Red, "titan", 1, 1));
    Reload(ConfigurationWith(R"({"missions": {"wantedMissions": [[
        {"id": "wanted_heroes", "cooldownDuration": 5, "lootTier": 1, "rare": false,
         "mission": {"id": "", "icon": "", "goal": "KillPvpEnemies", "goalAmount": 25, "entities": []}}]]}})"));
    Reload();
    // The new rules have neither of the two slots that were earned. Both are kept until their
    // chests are opened, after which only wanted_heroes is left.
    EXPECT_TRUE(Slot(1).Completed());
    EXPECT_FALSE(
        DoWithSeed<CollectWantedMissionRewardsOperation>(R"("id": "wanted_enemies")").EntitiesReceived.empty());
    const JsonNode live = JsonHandler::Write(State());
    Reload();
    EXPECT_TRUE(JsonHandler::Write(State()) == live);
    DoWithSeed<CollectWantedMissionRewardsOperation>(R"("id": "wanted_titans")");
    EXPECT_EQ(ListUtils::Print(Missions().WantedMissions.Keys()), "[wanted_heroes]");
}

TEST_F(MissionsTest, AWantedSlotCoolsDownAndEveryFewTimesShowsARareMission) {
    Begin(R"({"missions": {"rareWantedMissionInitialCooldown": [2]}})");
    const char* enemies = R"("id": "wanted_enemies")";
    EXPECT_THROW(Do<CollectWantedMissionRewardsOperation>(enemies), GameLogicException);
    Beat(60);
    EXPECT_FALSE(DoWithSeed<CollectWantedMissionRewardsOperation>(enemies).EntitiesReceived.empty());
    Beat(60);
    EXPECT_EQ(Slot(0).Mission()->TotalAmount(), 0);
    Wait(4 * 3600);
    Beat(60);
    // The second chest uses up the initial cooldown of 2, so a rare mission takes the slot, while
    // the slot beside it stays as it was.
    DoWithSeed<CollectWantedMissionRewardsOperation>(enemies);
    EXPECT_TRUE(Slot(0).Config().Rare);
    EXPECT_EQ(Slot(1).Id, "wanted_heroes");

    Reload();
    const int32_t gems = State().Gold;
    Do<SkipWantedMissionCooldownOperation>(R"("id": ")" + Slot(0).Id + '"');
    EXPECT_EQ(State().Gold, gems - 20);
    EXPECT_EQ(Missions().WantedMissionsSkips().GetCurrentAmount(), 1);
    EXPECT_TRUE(Slot(0).IsCounting());
}

TEST_F(MissionsTest, TitansDoNotCountForAWhileAfterLeavingAnAlliance) {
    const TitanKilledMissionEvent titan(ElementType::Red, "titan", 1, 1);
    Missions().ApplyWantedTitanAllianceHoppingCooldown();
    Missions().ProcessEvent(titan);
    EXPECT_TRUE(Slot(0).IsCounting());
    Wait(State().Config->Missions->WantedTitanAllianceHoppingCooldown);
    // Exactly at the end of the cooldown titans count again; the amount of 1 shows that the first
    // one was not made up for.
    Missions().ProcessEvent(titan);
    EXPECT_EQ(Slot(2).Mission()->TotalAmount(), 1);
}

TEST_F(MissionsTest, AQuestMissionIsCollectedOnceForEachGoalReached) {
    const char* line = R"("id": "target_practice")";  // 25 enemies
    // 60 enemies reach the goal of 25 twice, so two claims pass, the third throws and 10 remain
    // towards the next.
    Missions().ProcessEvent(QuestBattleFinishedMissionEvent("quest_target_practice", true, {}, 0, Enemies(60), 60, 0));
    DoWithSeed<CollectQuestMissionRewardsOperation>(line);
    EXPECT_FALSE(DoWithSeed<CollectQuestMissionRewardsOperation>(line).EntitiesReceived.empty());
    EXPECT_THROW(Do<CollectQuestMissionRewardsOperation>(line), GameLogicException);
    EXPECT_EQ(Missions().GetQuestMission("target_practice")->TotalAmount(), 10);
}

TEST_F(MissionsTest, AQuestMissionThatHasGoneStaysUntilItsChestIsOpened) {
    // 49 enemies earn one chest and leave 24. When that chest is opened the mission goes, since
    // the new rules lack it and 24 do not earn another.
    Missions().ProcessEvent(QuestBattleFinishedMissionEvent("quest_target_practice", true, {}, 0, Enemies(49), 49, 0));
    JsonNode rest = JsonNode::Array();
    rest.Add(JsonHandler::Write(*State().Config->Missions->QuestMissions.Item("ghost_town")));  // 30 enemies
    const auto rules = ConfigurationWith((R"({"missions": {"questMissions": [)" + ToJsonText(rest) + "]}}").c_str());
    State().Init(rules, false);
    Missions().ProcessEvent(QuestBattleFinishedMissionEvent("quest_ghost_town", true, {}, 0, Enemies(29), 29, 0));
    EXPECT_FALSE(
        DoWithSeed<CollectQuestMissionRewardsOperation>(R"("id": "target_practice")").EntitiesReceived.empty());
    EXPECT_EQ(ListUtils::Print(Missions().QuestMissions.Keys()), "[ghost_town]");
}

TEST_F(MissionsTest, TheWarChestGrowsWithThePlayersShare) {
    // Three tiers, which give 1, 2 and 5 gems.
    JsonNode tiers = JsonNode::Array();
    // The place of a weight in its list is the number of gems, and with a single weight above zero
    // the draw has one outcome: [0, 0, 1] gives 2.
    for (const char* gems : {"[0, 1]", "[0, 0, 1]", "[0, 0, 0, 0, 1]"}) {
        JsonNode tier = JsonHandler::Write(State().Config->Missions->WantedMissionLootTiers[0]);
        tier.SetField("goldRewardWeights", ParseJson(gems));
        tiers.Add(tier);
    }
    Begin((R"({"alliance": {"warChestLootTiers": [)" + ToJsonText(tiers) + "]}}").c_str());
    const auto fill = [&](int32_t playerPoints, int32_t alliancePoints) {
        auto chest = std::make_shared<WarChestCompletedPendingOperation>("chest");
        chest->PlayerPoints = playerPoints;
        chest->AlliancePoints = alliancePoints;
        Push(chest);
    };
    const auto open = [&] {
        const int32_t before = State().Gold;
        DoWithSeed<CollectWarChestOperation>();
        return State().Gold - before;
    };
    const auto gemsFor = [&](int32_t playerPoints, int32_t alliancePoints) {
        fill(playerPoints, alliancePoints);
        return open();
    };
    // The player's share of the alliance's points picks the tier: 33 of 100 is still within the
    // first third, 34 is in the second, and 150 of 100 stays with the last tier instead of running
    // past it.
    EXPECT_EQ(gemsFor(33, 100), 1);
    EXPECT_EQ(gemsFor(34, 100), 2);
    EXPECT_EQ(gemsFor(150, 100), 5);
    // Without points the opening is accepted but gives nothing. A total of zero for the alliance
    // must give nothing as well, though there is no share to work out.
    EXPECT_EQ(gemsFor(0, 100), 0);
    EXPECT_EQ(gemsFor(10, 0), 0);
    EXPECT_THROW(Do<CollectWarChestOperation>(), GameLogicException);

    // Unopened ones wait for each other, but for those that hold nothing.
    for (const int32_t points : {0, 34, 0, 150}) fill(points, 100);
    Reload();
    EXPECT_EQ(open(), 2);
    EXPECT_EQ(open(), 5);
    EXPECT_THROW(Do<CollectWarChestOperation>(), GameLogicException);

    // So does one that comes before the loot of the one that is being opened.
    fill(34, 100);
    // Stops at the request for a seed, so the chest with 2 gems is only half opened when the next
    // one arrives. The seed below must still go to the first.
    Do<CollectWarChestOperation>("", 0, OperationResult::NeedRandom);
    fill(150, 100);
    // Other servers keep no chest waiting behind another, so the one that waits must leave the
    // hash of the state as they would have it.
    EXPECT_EQ(JsonHandler::Hash(State()), JsonHandler::Hash(*AsOthersKeepIt(State())));
    const int32_t before = State().Gold;
    Do<CollectWarChestOperation>("", 7);
    EXPECT_EQ(State().Gold - before, 2);
    EXPECT_EQ(open(), 5);

    // On other servers the later one replaces it.
    std::const_pointer_cast<LogicConfiguration>(State().Config)->HouseRules = false;
    // The chest worth 5 comes first on purpose: getting 2 shows that the later one took its place
    // and not the better one.
    for (const int32_t points : {150, 34}) fill(points, 100);
    EXPECT_EQ(open(), 2);
    EXPECT_THROW(Do<CollectWarChestOperation>(), GameLogicException);
}

TEST_F(MissionsTest, ASeasonTrackMovesOnAtOnceAndItsPointsWait) {
    StartSeason();
    Missions().StartNewChallengeSeasonMissionTracks(ChallengeSeasonMissionType::Fixed, {"season_enemies"});
    const auto& track = *Missions().ChallengeSeasonFixedMissions.Item("season_enemies");
    // One battle finishes the missions of 120 and 240 and leaves 7 for the third, at index 2,
    // without a claim in between. Their points are then claimed one mission at a time, which gives
    // 60 and then 80.
    Beat(120 + 240 + 7);
    EXPECT_EQ(track.Index, 2);
    EXPECT_EQ(track.ActiveMission->TotalAmount(), 7);

    const char* points = R"("trackId": "season_enemies", "type": "Fixed", "invokedByPlayer": true)";
    EXPECT_EQ(Do<CollectChallengeSeasonMissionPointsOperation>(points).PointsCollected, 60);
    EXPECT_EQ(Do<CollectChallengeSeasonMissionPointsOperation>(points).PointsCollected, 80);
    EXPECT_THROW(Do<CollectChallengeSeasonMissionPointsOperation>(points), GameLogicException);
}

TEST_F(MissionsTest, DailiesKeepTheirProgressUntilTheirEnd) {
    StartSeason();
    Dailies(R"(["daily_xp", "daily_battles", "daily_food"])", 100);
    const auto victories = [&] {
        return Missions().ChallengeSeasonDailyMissions.Item("daily_battles")->ActiveMission->TotalAmount();
    };
    Beat(1);
    // daily_battles is in both lists, so it stays with its progress and comes first; the others of
    // the first list make way for the new ones.
    EXPECT_EQ(Dailies(R"(["daily_iron", "daily_battles", "daily_craft"])", 5000),
              "[daily_battles,daily_iron,daily_craft]");
    EXPECT_EQ(victories(), 1);

    // The first end, 100 after the start, still holds although the second call asked for 5000, so
    // the dailies stop counting battles now.
    Wait(100);
    State().PollPendingEvents();
    Beat(15);
    EXPECT_EQ(victories(), 1);
    EXPECT_EQ(Recorded(GameProgressEventType::MissionsUpdated), 1) << "the ordinary missions are still announced";
    EXPECT_EQ(Dailies(R"(["daily_battles"])", 100), "[daily_battles]");
    EXPECT_EQ(victories(), 0);
}

TEST_F(MissionsTest, ShippedMissionsHaveEveryGoalAndCanBeRun) {
    const MissionsConfiguration& config = *State().Config->Missions;
    OrderedSet<MissionGoal> goals;
    for (const auto* tracks : {&config.MissionTracks, &config.ChallengeSeasonMissionTracks}) {
        for (const auto& track : tracks->Values()) {
            for (const MissionDefinition& definition : track->Missions) {
                goals.Add(definition.Goal);
                ActiveMissionState mission;
                mission.Init(State(), track->Id, definition);
                mission.Refresh();
                mission.ProcessEvent(MapBattle(true));
                // Each shipped mission must be worth something, in gold value or in season points;
                // one that gives neither fails here.
                EXPECT_GT(mission.GetTotalGoldValue() + definition.ChallengeSeasonPointsReward, 0) << definition.Id;
                if (!definition.RequiredProvince.empty()) State().Map->IsProvinceUnlocked(definition.RequiredProvince);
            }
        }
    }
    // A goal added to the enum needs a shipped mission that uses it. The missions run above are
    // local ones, so none of the player's own counts as completed.
    EXPECT_EQ(goals.Count(), GLH::GetEnumSize<MissionGoal>());
    EXPECT_EQ(Missions().CompletedMissionsCount(), 0);
}

}  // namespace
}  // namespace morvik
