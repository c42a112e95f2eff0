/*
 * Checks how a started quest line is won, paid, expired and carried over to changed rules. Stages
 * are advanced directly on the quests state, while starting, concluding and collecting go through
 * operations, so a refusal shows up as a GameLogicException. Chests open while the line is being
 * won, but the final rewards come only after a conclude operation. The last tests need no player:
 * they walk the shipped configuration and look up the ids it names.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/social/profile/profile_state.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

class QuestsTest : public PlayerTest {
protected:
    QuestsState& Quests() { return *State().Quests; }
    // A refused start throws out of this helper, which the tests rely on. The expiration is an
    // absolute time, so callers who care about it derive it from State().Time.
    void Start(int32_t id, const std::string& line, int64_t expirationTime = 900'000'000) {
        StartQuestLineOperation operation;
        operation.ActiveQuestLineInfos = {{id, line, expirationTime}};
        State().Apply(operation);
    }
    void Win(int32_t id, int32_t quests) {
        while (quests-- > 0) Quests().AdvanceQuestLine(id);
    }
};

TEST_F(QuestsTest, ALineGivesItsChestsOnTheWayAndItsRewardsAfterItsStory) {
    Start(5, "ghost_town");  // six quests, three chests
    EXPECT_THROW(Start(5, "gather_food"), GameLogicException);
    EXPECT_THROW(Start(6, "nowhere"), GameLogicException);
    const char* chest = R"("activeQuestLineId": 5, "chestIndex": 0)";
    Win(5, 1);
    // Six quests over three chests make two wins for each, so chest 0 is still closed after one
    // win and chest 1 after two.
    EXPECT_THROW(Do<CollectQuestLineProgressChestOperation>(chest), GameLogicException);
    Win(5, 1);
    EXPECT_FALSE(Quests().CanCollectQuestLineProgressChest(5, 1));
    EXPECT_FALSE(DoWithSeed<CollectQuestLineProgressChestOperation>(chest).EntitiesReceived.empty());
    // Opening the same chest again is accepted but gives nothing, whereas a chest that is not yet
    // earned throws.
    EXPECT_TRUE(Do<CollectQuestLineProgressChestOperation>(chest, 7).EntitiesReceived.empty());

    // With all six won the last chest, index 2, is open. Index 3 does not exist and has to be
    // answered with false.
    Win(5, 4);
    EXPECT_TRUE(Quests().CanCollectQuestLineProgressChest(5, 2));
    EXPECT_FALSE(Quests().CanCollectQuestLineProgressChest(5, 3));
    EXPECT_FALSE(Quests().CanCollectQuestLineRewards(5));
    Do<ConcludeQuestLineOperation>(R"("activeQuestLineIds": [5])");
    Do<CollectQuestLineRewardsOperation>(R"("activeQuestLineId": 5)");
    EXPECT_TRUE(State().Profile->OwnedAvatars.Contains("avatar_zombie_trooper"));
    EXPECT_THROW(Do<CollectQuestLineRewardsOperation>(R"("activeQuestLineId": 5)"), GameLogicException);
}

TEST_F(QuestsTest, ALineThatHasLeftTheRulesGoesOnAsTheLastOfItsKind) {
    Start(5, "ghost_town");  // six quests and three chests, as the other special line has
    Start(6, "heist_easy");
    Win(5, 2);
    Win(6, 6);
    Reload(RulesWithoutQuestLines({"ghost_town", "heist_easy"}));
    // The new rules know neither id, so LineOf answers with another line that they still have,
    // while the event origin stays that of the line that was started.
    EXPECT_EQ(State().Config->Quests->LineOf(*Quests().GetProgress(5))->Id, "code_breakers");
    EXPECT_EQ(State().Config->Quests->LineOf(*Quests().GetProgress(6))->Id, "museum_easy");
    EXPECT_EQ(Quests().GetEventOrigin(6), "heist");
    // The state holds its configuration as const, hence the cast. The reference points into the
    // configuration in use here and must not be touched after the next Reload, which puts another
    // in its place.
    bool& isHouse = std::const_pointer_cast<LogicConfiguration>(State().Config)->HouseRules;
    isHouse = false;
    EXPECT_FALSE(Quests().CanCollectQuestLineProgressChest(5, 0)) << "others have none";
    isHouse = true;
    // The two wins from the former line count in its replacement as well: two of six open chest 0
    // and leave chest 1 closed.
    const char* chest = R"("activeQuestLineId": 5, "chestIndex": 0)";
    EXPECT_FALSE(DoWithSeed<CollectQuestLineProgressChestOperation>(chest).EntitiesReceived.empty());
    EXPECT_FALSE(Quests().CanCollectQuestLineProgressChest(5, 1));
    Do<ConcludeQuestLineOperation>(R"("activeQuestLineIds": [6])");
    Do<CollectQuestLineRewardsOperation>(R"("activeQuestLineId": 6)");

    Reload(RulesWithoutQuestLines({"ghost_town", "code_breakers"}));
    EXPECT_FALSE(Quests().CanCollectQuestLineProgressChest(5, 0)) << "nothing of its kind is left";
    // The started line is found again once the rules have it back, so the progress must keep its
    // own id and not take over that of the replacement.
    Reload(SampleConfiguration());
    EXPECT_EQ(State().Config->Quests->LineOf(*Quests().GetProgress(5))->Id, "ghost_town");
}

TEST_F(QuestsTest, WhatWasEarnedStaysOpenWhenALineGetsOtherStagesAndChests) {
    using Line = QuestLineConfiguration;
    const std::pair<const char*, void (*)(Line&)> changes[] = {
        {"more stages", [](Line& line) { line.Quests.resize(9); }},
        {"more chests", [](Line& line) { line.ProgressChests.resize(4); }},
        {"fewer chests", [](Line& line) { line.ProgressChests.resize(1); }},
    };
    for (const int32_t won : {2, 4}) {  // of six, and each two have earned one of the three chests
        Start(won, "ghost_town");
        Win(won, won);
        for (const auto& [name, change] : changes) {
            Line line = *State().Config->Quests->GetQuestLineConfiguration("ghost_town");
            change(line);
            int32_t open = 0;
            for (int32_t chest = 0; chest < 5; chest++)
                open += Quests().GetProgress(won)->CanCollectQuestLineProgressChest(line, chest);
            // Two wins keep one chest open and four keep two. That holds even for the variant with
            // a single chest left: after four wins a second index is open too, although the line
            // no longer has a chest there.
            EXPECT_EQ(open, won / 2) << name;
        }
    }
}

TEST_F(QuestsTest, ProgressIsKeptForAWhileAfterItsLineHasExpired) {
    Start(1, "gather_food", State().Time);
    Wait(State().Config->Quests->QuestProgressExpirationDelay);
    Start(2, "gather_iron");
    EXPECT_TRUE(Quests().HasProgress(1));
    Wait(1);
    Start(3, "find_gems");
    EXPECT_FALSE(Quests().HasProgress(1));
}

TEST_F(QuestsTest, AnEventKeepsItsLinesExceptByTheRulesOfOthers) {
    for (const bool isOurs : {true, false}) {
        Begin(isOurs ? "{}" : R"({"houseRules": [false]})");
        const GenericEventDefinition& summer = *State().Config->Events->GetFirstMatchingEvent(
            [](const auto& event) { return event.Id == "summer"; }, State().Time);
        Wait(summer.StartTime() - State().Time);
        Start(1, "summer_easy", State().Time + 1);
        Wait(State().Config->Quests->QuestProgressExpirationDelay + 2);
        ASSERT_LT(State().Time, summer.EndTime());
        Start(2, "gather_food");
        EXPECT_EQ(Quests().HasProgress(1), isOurs);
    }
}

TEST_F(QuestsTest, TheBestScoreOfAQuestStaysAndNoneCountsAfterTheEvent) {
    const GenericEventDefinition event = *State().Config->Events->GetFirstMatchingEvent(
        [](const auto& candidate) { return candidate.Id == "heist"; }, State().Time);
    Wait(event.StartTime() - State().Time);
    Start(1, "heist_easy", event.EndTime());
    bool isOver = false;
    const auto score = [&](int32_t line, int32_t quest, int32_t kills) {
        auto pending = std::make_shared<ApplyEventQuestBattleScoreOperation>("score");
        pending->EventIsOver = isOver;
        pending->Score = std::make_shared<EventBattleScore>(EventBattleScore{line, quest, kills, 100});
        Push(pending);
        return Recorded(GameProgressEventType::NewEventHighscoreAchieved);
    };
    EXPECT_EQ(score(1, 2, 1000), 1);
    EXPECT_EQ(score(1, 2, 1000), 0);
    EXPECT_EQ(score(1, 2, 500), 0);
    EXPECT_EQ(score(1, 0, 200), 1);
    EXPECT_EQ(score(1, 99, 200) + score(2, 0, 200), 0);
    isOver = true;
    EXPECT_EQ(score(1, 0, 300), 0);
    // Each best score counts with a tenth on top, so 1000 becomes 1100 and 200 becomes 220. The
    // 500 and the late 300 have left no trace.
    EXPECT_EQ(Quests().GetProgress(1)->TotalScore(), 1100 + 220);
}

TEST_F(QuestsTest, AScoreBelongsToTheRunInWhichItsLineWasBegun) {
    const auto beginHeist = [&] {
        const GenericEventDefinition& event = *State().Config->Events->GetFirstMatchingEvent(
            [](const auto& candidate) { return candidate.Id == "heist"; }, State().Time);
        Wait(event.StartTime() - State().Time);
        Do<StartChallengeEventsOperation>();
        return event.EndTime();
    };
    const auto hasBegun = [&](int32_t line) {
        const auto score = std::make_shared<ApplyEventQuestBattleScoreOperation>("score");
        score->Score = std::make_shared<EventBattleScore>(EventBattleScore{line, 0, 1000, 100});
        Push(score);
        return State().Events->GetChallengeEventState("heist")->HasStarted;
    };
    for (const bool isOurs : {true, false}) {
        Begin(isOurs ? "{}" : R"({"houseRules": [false]})");  // other servers do not look
        Do<CompleteTutorialOperation>(R"("tutorial": "Onboarding")");
        Start(1, "heist_easy", beginHeist());
        const int64_t end = beginHeist();
        EXPECT_EQ(hasBegun(1), !isOurs);
        Start(2, "heist_easy", end);
        EXPECT_TRUE(hasBegun(2));
    }
}

TEST_F(QuestsTest, AWeaponCoolsDownAfterItsBoostedBattles) {
    Start(1, "masterwork_express");
    const auto& boost = static_cast<const MasterworkBoostPropertyConfiguration&>(
        *State().Config->Battle->LevelProperties.Item("masterwork_boost"));
    // The empty second slot gets no entry in the results, which is why four slots give three
    // effects. The last member carries no weapon and gets an empty string.
    const std::vector<TeamMemberDefinition> team = {
        {"1", State().Weapons->AddWeapon("masterwork_long_rifle", {}, false), {}},
        {},
        {"2", State().Weapons->AddWeapon("nail_gun", {}, false), {}},
        {"3", "default", {}}};
    QuestLineProgress& line = *Quests().GetProgress(1);
    // One battle leaves the boost in place; the second mark turns both weapons to cooldown.
    line.MarkWeaponsAsUsed(team);
    EXPECT_THAT(line.GetMasterworkStatusEffects(team, boost, State()),
                testing::ElementsAre("masterwork_weapon_boost_major", "masterwork_weapon_boost", ""));
    line.MarkWeaponsAsUsed(team);
    EXPECT_THAT(line.GetMasterworkStatusEffects(team, boost, State()),
                testing::ElementsAre("masterwork_weapon_cooldown", "masterwork_weapon_cooldown", ""));
}

TEST(QuestConfiguration, ShowsWhatItGives) {
    QuestConfiguration quest;
    quest.Level.FoodReward = 70;
    quest.GoldReward = 3;
    quest.RecommendedTeamPower = 12345;
    quest.ItemRewardsAlternative = {{EntityType::Item, "rope", 2}};
    quest.AlternativeRewardsCustomChance = 1000;
    // The output follows the order of this list: the drawn rope fills the first Item, and the
    // second is left out because nothing remains for it. With the chance at 1000 the alternative
    // reward is the one drawn.
    quest.DisplayedEntities = {EntityType::Food, EntityType::Item, EntityType::Item, EntityType::Gold};
    DeterministicRandom random = QuestConfiguration::Random(4, 1);
    EXPECT_EQ(ListUtils::Print(quest.GetDisplayedRewards(quest.DrawLoot(random))), "[Food 70 ,Item 2 rope,Gold 3 ]");
    quest.DisplayedEntities = {EntityType::Hero};
    EXPECT_TRUE(quest.GetDisplayedRewards({}).empty());

    QuestLineConfiguration line;
    // Equal multipliers of 1000 per mil are a factor of one, so the only change left is the cut
    // from 12345 to 12340.
    line.MinDifficultyMultiplierPerMil = line.MaxDifficultyMultiplierPerMil = 1000;
    EXPECT_EQ(quest.GetRecommendedTeamPower(4, 1, line), "12340");
}

// Most of these ids are looked up only when a player gets there.
TEST(ShippedLevels, NameOnlyWhatExists) {
    const auto rules = SampleConfiguration();
    const BattleConfiguration& battle = *rules->Battle;
    const auto checkRewards = [&](const std::vector<EntityIdWithAmount>& rewards) {
        for (const EntityIdWithAmount& reward : rewards) GetGoldValue(reward, *rules, true);
    };
    for (const auto& level : rules->Map->AllLevels.Values())
        GLH::AssertAllExist(level->PropertyIds(), battle.LevelProperties);
    for (const auto& province : rules->Map->AllProvinces.Values()) {
        checkRewards(province->ProvinceCompletionRewards);
        for (const auto& item : province->IncreasedProbabilityItems) rules->Inventory->GetItem(item.Id);
    }
    OrderedSet<QuestLineDifficulty> kinds;
    for (const auto* lines :
         {&rules->Quests->QuestLines, &rules->Quests->ClassQuestLines, &rules->Quests->LegendsQuestLines}) {
        for (const auto& line : lines->Values()) {
            kinds.Add(line->Difficulty);
            checkRewards(line->CompletionRewards);
            GLH::AssertAllExist(line->ProgressChests, rules->Shop->LootChests);
            rules->Map->GetProvinceConfiguration(line->LootProvince);
            for (const QuestConfiguration& quest : line->Quests) {
                checkRewards(quest.GetDisplayedRewards(quest.ItemRewards));
                checkRewards(quest.ItemRewardsAlternative);
                GLH::AssertAllExist(quest.Level.PropertyIds(), battle.LevelProperties);
                GLH::AssertAllExist(quest.Level.CommonEnemyIds, battle.Enemies);
                for (const auto& enemy : quest.Level.BossEnemyDefinitions())
                    GLH::AssertExists(enemy->Id, battle.Enemies);
                // Compares addresses, not contents: the lookup by level id must lead back to this
                // very quest. If two quests shared an id, it could not do so for both.
                EXPECT_EQ(&rules->Quests->GetQuestConfiguration(quest.Level.Id), &quest);
            }
        }
    }
    // All difficulties but one occur in the shipped lines, so a new enum value that no line uses
    // breaks this.
    EXPECT_EQ(kinds.Count(), GLH::GetEnumSize<QuestLineDifficulty>() - 1);
}

// The levels of events that score them may be played again and again, and pay each time.
TEST(ShippedLevels, GiveAnEventsSummonForTheWholeLineAndNoneForLittleEnergy) {
    const auto rules = SampleConfiguration();
    for (const auto& line : rules->Quests->QuestLines.Values()) {
        if (!EventTypeUtils::IsChallengeEvent(rules->Events->GetEventType(line->EventOrigin))) continue;
        SCOPED_TRACE(line->Id);
        // The badge is taken from the first reward of the first quest. A line without quests,
        // without rewards or without an id there fails by exception.
        const std::string badge = line->Quests.at(0).ItemRewards.at(0).Id.value();
        const int32_t forSummon =
            Present(rules->Inventory->GetItem(badge).As<LotteryTokenItemConfiguration>()).AmountForSummon;
        const auto badgesIn = [&](const std::vector<EntityIdWithAmount>& rewards) {
            return GLH::Sum(rewards, [&](const auto& reward) { return reward.Id == badge ? reward.Amount : 0; });
        };
        const int32_t prize = badgesIn(line->CompletionRewards);
        int32_t all = prize;
        for (const QuestConfiguration& quest : line->Quests) {
            // The badges for one summon must cost at least 250 energy; multiplying both sides
            // avoids a division. If a summon took 100 badges, a quest that gives 2 would have to
            // cost at least 5 energy, since 5 * 100 equals 250 * 2.
            EXPECT_GE(quest.Level.EnergyCost * forSummon, 250 * badgesIn(quest.ItemRewards)) << quest.Level.Id.Index;
            all += badgesIn(quest.ItemRewards);
        }
        EXPECT_TRUE(prize == 0 || all >= forSummon) << all;
    }
}

}  // namespace
}  // namespace morvik
