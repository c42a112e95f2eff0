/*
 * The shipped tutorial flows are loaded and walked through step by step. A flow must have steps
 * and start at a checkpoint, and its dialogs need an English text and, unless nobody speaks, the
 * data of the speaker. Types, world and language are set up before the flows are read.
 */
#include <gtest/gtest.h>

#include "app/registered_types.h"
#include "client/content/localisation/language.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "engine/assets/assets.h"
#include "engine/scene/world.h"

namespace morvik {
namespace {

TEST(TutorialFlows, EveryFlowCanBeResumedAndItsDialogsHaveWordsAndSpeakers) {
    RegisterAllTypes();
    const engine::World world;
    Language::Load(LanguageType::English);
    const auto flows = engine::Assets::Load<TutorialFlowConfiguration>("Configuration/TutorialConfig");
    ASSERT_TRUE(flows);
    EXPECT_EQ(flows->OnboardingSteps.at(0).Id, TutorialSteps::OnboardingFirstStep);
    EXPECT_EQ(flows->OnboardingSteps.at(2).LevelId, LevelId("tutorial", 0));

    using enum TutorialType;
    for (const TutorialType type :
         {Onboarding, BattleItems, WeaponLevelUp, WarPreparation, WarStarted, WarEnemySupport, Season2Available,
          Season2StageProperties, InviteAFriendUnlocked, ZombieBadge, SpecialLevelUp, BattleItems2, WeaponDisassemble2,
          HeroClassesUnlocked, MiniGamesTutorial}) {
        const auto& steps = flows->GetSteps(type);
        // Ends the test here, since front() of an empty list is undefined.
        ASSERT_FALSE(steps.empty()) << NameOf(type);
        EXPECT_TRUE(steps.front().IsCheckpoint) << NameOf(type);
        for (const StoryStep& step : steps) {
            // Other kinds of step are not held to a text or a speaker.
            if (step.Type != StoryStepType::TutorialStory) continue;
            // The step's id doubles as its text key, so renaming a step means renaming its text.
            EXPECT_TRUE(Language::HasText("tutorial." + step.Id)) << step.Id;
            EXPECT_TRUE(step.Character == StoryCharacter::Nobody || flows->GetStoryCharacterData(step.Character))
                << step.Id;
        }
    }
}

}  // namespace
}  // namespace morvik
