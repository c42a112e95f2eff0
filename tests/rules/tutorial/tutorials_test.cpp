/*
 * Checks the tutorial flows and the gifts, free actions and won levels that come with them. A flow
 * is started by an operation, moves on by steps that name the completed and the next one, and ends
 * when the next step is empty. Other operations, such as a summon or a weapon's level-up, also
 * advance tutorials when they are applied. Several tests repeat a step or a whole flow, because a
 * gift must not be given twice.
 */
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/map/map_state.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/profile/player_statistics_state.h"
#include "rules/tutorial/tutorial_records.h"
#include "rules/tutorial/tutorials_state.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

class TutorialsTest : public PlayerTest {
protected:
    TutorialsState& Tutorials() { return *State().Tutorials; }
    // Goes through the operation's JSON fields, while Step fills in the operation's members
    // directly.
    void Start(TutorialType type) {
        Do<StartTutorialFlowOperation>(R"("firstStepId": "first", "tutorial": ")" + NameOf(type) + '"');
    }
    void Step(TutorialType type, const char* completed, const char* next, bool checkpoint = false) {
        UpdateCurrentTutorialStepOperation operation;
        operation.Tutorial = NameOf(type);
        operation.CompletedStepId = completed;
        operation.NextStepId = next;
        operation.Checkpoint = checkpoint;
        State().Apply(operation);
    }
    // Counts by the hero's configured id, since two copies of her are given under different owned
    // ids.
    int32_t NewHeroes() {
        return GLH::Count(State().Heroes->OwnedIdToHeroDefinitions.Values(),
                          [](const auto& hero) { return hero->HeroDefinition.Id == "combat_specialist"; });
    }
    int32_t CurrentLevel() {
        return State().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal).Index;
    }
};

TEST_F(TutorialsTest, OneFlowRunsAtATimeAndIsSavedAtItsCheckpoints) {
    using enum TutorialType;
    Start(BattleItems);
    EXPECT_TRUE(Tutorials().IsModifierEnabled(GameLogicModifier::FreeBattle));
    // A second flow is refused while one is running.
    EXPECT_THROW(Start(WarStarted), GameLogicException);
    // This step is a checkpoint and the following one is not, so the reload falls back from
    // "third" to "second".
    Step(BattleItems, "first", "second", true);
    Step(BattleItems, "second", "third");
    Reload();
    EXPECT_EQ(Tutorials().CurrentTutorialStep, "second");
    // The empty next step ends the flow, though the reloaded state still stands at "second". The
    // modifier goes with it.
    Step(BattleItems, "third", "");
    EXPECT_EQ(Recorded(GameProgressEventType::TutorialFlowCompleted), 1);
    EXPECT_FALSE(Tutorials().IsModifierEnabled(GameLogicModifier::FreeBattle));

    // Starting a completed flow again does not throw, but no flow runs afterwards.
    // WeaponDisassemble2 is different and can run repeatedly.
    Start(BattleItems);
    EXPECT_EQ(Tutorials().CurrentTutorialType, None);
    for (int32_t time = 0; time < 2; time++) {
        Start(WeaponDisassemble2);
        EXPECT_EQ(Tutorials().CurrentTutorialType, WeaponDisassemble2);
        Step(WeaponDisassemble2, "first", "");
    }
    Start(WarStarted);
    Do<AbortTutorialFlowOperation>(R"("tutorial": "WarStarted")");
    // An aborted flow does not count as completed, so it may be started anew.
    EXPECT_TRUE(Tutorials().CanStart(WarStarted));
    EXPECT_THROW(Start(None), GameLogicException);
}

TEST_F(TutorialsTest, TheOnboardingGivesWhatItShowsAndWinsTheFirstLevels) {
    using enum TutorialType;
    Step(Onboarding, "", "open_roster");
    EXPECT_EQ(NewHeroes(), 0) << "it does not run yet";
    Start(Onboarding);
    EXPECT_TRUE(State().PlayerStatistics->UniqueHeroesCollected.Contains("shotgun_guy"));

    PurchaseProductOperation summon;
    summon.ProductId = State().Config->Shop->Lottery.DailySummonId;
    // Noted before the summons, the upgrade and the skip, to show at the end that they cost no
    // gems on balance.
    const int32_t gems = State().Gold;
    State().Apply(summon);
    // The first summon uses up the free one and leaves the level where it was. The second brings
    // level 1, and the upgrade brings level 2.
    EXPECT_FALSE(Tutorials().IsModifierEnabled(GameLogicModifier::FreeDailyHeroSummon));
    EXPECT_EQ(CurrentLevel(), 0);
    State().Apply(summon);
    EXPECT_EQ(CurrentLevel(), 1);
    Do<UpgradeBuildingOperation>(R"("slot": "stronghold")");
    EXPECT_EQ(CurrentLevel(), 2);
    Do<SkipBuildingTimerOperation>(R"("slot": "stronghold")");
    EXPECT_GE(State().Gold, gems);

    // Three battles lead to the same next step, yet only one hero may come of them.
    for (const char* battle : {"battle_1_1", "battle_1_2", "battle_1_3"})
        Step(Onboarding, battle, "newhero_start_team_edit");
    EXPECT_EQ(NewHeroes(), 1);
    EXPECT_EQ(State().Missions->CanCollectMissionRewards("beat_enemies"), OperationResult::Ok);
    // This step brings the second copy, whose key is then the last in the dictionary. She can
    // ascend once there is food.
    Step(Onboarding, "", "open_roster_upgrade");
    EXPECT_EQ(NewHeroes(), 2);
    const std::string grown = State().Heroes->OwnedIdToHeroDefinitions.Keys().ToList().back();
    State().AddFood(2500, true);
    EXPECT_EQ(State().Heroes->CanAscendHero(grown, {}), OperationResult::Ok);

    const int32_t heroes = State().Heroes->OwnedIdToHeroDefinitions.Count();
    // The flow is aborted and restarted, which takes it through its opening again. The count must
    // not grow.
    Do<AbortTutorialFlowOperation>(R"("tutorial": "Onboarding")");
    Start(Onboarding);
    EXPECT_EQ(State().Heroes->OwnedIdToHeroDefinitions.Count(), heroes) << "its heroes come once";
}

TEST_F(TutorialsTest, TheNewHeroIsFullyGrownFromTheStartOfHerFirstRealBattle) {
    Start(TutorialType::Onboarding);
    Step(TutorialType::Onboarding, "", "newhero_start_team_edit");
    Heroes& heroes = *State().Heroes;
    // The hero just given has the last key, and she needs a place in the team to enter the battle.
    heroes.Teams.Item("main_1").TeamMembers[1].OwnedHeroId = heroes.OwnedIdToHeroDefinitions.Keys().ToList().back();
    // Taken after she joined the team, so the comparison below shows only what starting the battle
    // does.
    const int32_t power = heroes.DefenseTeamPower;
    Do<StartPveBattleOperation>(R"("buildVersion": "", "battleConfigId": 0, "mainTeamIndex": 0,
                                   "levelId": {"provinceId": "province_1", "index": 3})");
    // Index 1 is the place she was given above. She fights at level 20, while the stored power of
    // the team stays as it was.
    EXPECT_EQ(State().Battling->BattleData->OwnTeam.HeroDefinitions[1].Level, 20);
    EXPECT_EQ(heroes.DefenseTeamPower, power) << "until she ascends";
}

TEST_F(TutorialsTest, EightTimersAreSkippedForFree) {
    Start(TutorialType::Onboarding);
    for (int32_t skip = 0; skip < 8; skip++) {
        EXPECT_TRUE(Tutorials().IsModifierEnabled(GameLogicModifier::FreeSkipTimers));
        // Calls the tutorials' own hook, so no building has to have a running timer. The eighth
        // successful skip ends the free ones.
        Tutorials().PostApply(SkipBuildingTimerOperation(), OperationResult::Ok);
    }
    EXPECT_FALSE(Tutorials().IsModifierEnabled(GameLogicModifier::FreeSkipTimers));
}

TEST_F(TutorialsTest, TheFirstIronIsGivenOnceEvenWhenItDoesNotAllFit) {
    Start(TutorialType::Onboarding);
    Do<CollectResourcesOperation>(R"("slot": "stronghold")");
    // Collecting from the stronghold does not count as the first iron, so the gift stays open for
    // the mine.
    EXPECT_FALSE(Tutorials().OnboardingTutorialState->CollectIronCompleted);
    Do<CreateBuildingOperation>(R"("type": "Mine", "slot": "area1_a1")");
    Wait(86'400);
    // Room for a single unit is left after a day of production, so the collection reports
    // OutOfStorage. The step still counts as done, or the gift could be claimed again.
    State().Iron = State().Base->GetStorageCapacity(ResourceType::Iron) - 1;
    Do<CollectResourcesOperation>(R"("slot": "area1_a1")", 0, OperationResult::OutOfStorage);
    EXPECT_TRUE(Tutorials().OnboardingTutorialState->CollectIronCompleted);
}

TEST_F(TutorialsTest, TheWeaponFlowPaysForTheLevelThatCompletesIt) {
    EXPECT_FALSE(Tutorials().AreWeaponFeaturesUnlocked());
    Start(TutorialType::WeaponLevelUp);
    LevelUpWeaponOperation levelUp;
    levelUp.OwnedWeaponIdToLevelUp = State().Weapons->OwnedIdToWeaponDefinitions.Keys().ToList().back();
    // The test adds no resources and calls no further step: the level-up is covered by the flow
    // and completes it by itself.
    State().Apply(levelUp);
    EXPECT_TRUE(Tutorials().IsTutorialCompleted(TutorialType::WeaponLevelUp));
}

TEST_F(TutorialsTest, TheEmblemsAreMailedOnce) {
    Do<CompleteTutorialOperation>(R"("tutorial": "HeroClassesUnlocked")");
    ASSERT_EQ(State().Inbox->UnreadMails(), 1);
    EXPECT_EQ(static_cast<const DonationMail&>(*State().Inbox->GetMails()[0]).Donations.size(), 11u);
    // With the mail deleted, a second completion that sent it again would show up as unread.
    Do<DeleteMailOperation>(R"("mailId": "hero_class_tutorial_donation")");
    Do<CompleteTutorialOperation>(R"("tutorial": "HeroClassesUnlocked")");
    EXPECT_EQ(State().Inbox->UnreadMails(), 0);
}

TEST_F(TutorialsTest, TheConfigurationCanSkipTheOnboarding) {
    // Begins a new player under rules that skip the tutorial. It then counts as completed and can
    // no longer be started.
    Begin(R"({"profile": {"skipTutorial": [true]}})");
    EXPECT_TRUE(Tutorials().IsTutorialCompleted(TutorialType::Onboarding));
    EXPECT_FALSE(Tutorials().CanStart(TutorialType::Onboarding));
}

}  // namespace
}  // namespace morvik
