/*
 * Checks that the story's configuration is complete and that its screens advance properly. The
 * first test walks through characters, backgrounds and season stories and looks up the art, texts
 * and levels they refer to. The others play a sequence with taps at fixed times, and the
 * commander's name dialog. StoryTest starts the game in its constructor, so configurations and
 * screens are there before a test body runs.
 */
#include <gtest/gtest.h>

#include "client/content/localisation/language_keys.h"
#include "client/content/story/season_story_configuration.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "devtools/tours/screen_steps.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "screens/map/openers.h"
#include "screens/tutorial/story/story_activity.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {
namespace {

class StoryTest : public PlayedGameTest {
protected:
    StoryTest() { Start(); }
};

TEST_F(StoryTest, EveryNameHasItsArtAndEveryLineItsTextAndLevel) {
    ConfigurationManager& configurations = ScreensOfTour().Configurations();
    const TutorialFlowConfiguration& flows = configurations.TutorialFlowConfiguration();
    for (int32_t value = 1; value < 200; value++) {
        // Tries the numbers 1 to 199 as enum values. NameOf gives a value without a name back as
        // its number, "57" for 57, so a differing text marks a character that really exists.
        if (const auto who = static_cast<StoryCharacter>(value); NameOf(who) != std::to_string(value)) {
            ASSERT_TRUE(flows.GetStoryCharacterData(who)) << NameOf(who);
            EXPECT_TRUE(Language::HasText("heroes.name." + flows.GetStoryCharacterData(who)->HeroIdOrCustomKey))
                << NameOf(who);
        }
        if (const auto where = static_cast<StoryBackground>(value); NameOf(where) != std::to_string(value)) {
            // The background is asked for twice and must yield one bundle: it has art, and a
            // repeated one isn't loaded twice.
            EXPECT_EQ(
                CommonUtils::GetStoryBundlesDependencies({{.Background = where}, {.Background = where}}, configurations)
                    .size(),
                1u)
                << NameOf(where);
        }
    }
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        const auto stories = SeasonStoryConfiguration::Of(season);
        for (const SeasonStorySteps& story : stories->SeasonStories) {
            EXPECT_TRUE(configurations.LogicConfiguration()->Map->AllLevels.ContainsKey(story.LevelId))
                << story.Description;
            for (const StoryStep& step : story.Steps)
                EXPECT_TRUE(Language::HasText(Language::GetSeasonStoryKey(step.Id))) << step.Id;
        }
    }
}

TEST_F(StoryTest, ADoubleTapIsOneStepAndTheLastLineEndsOnceInBlack) {
    const auto stories = SeasonStoryConfiguration::Of(MapSeasons::Season1);
    const std::vector<StoryStep>& steps = stories->SeasonStories.front().Steps;
    int ends = 0;
    AdvanceStorySequence(ScreensOfTour(), {steps.begin(), steps.end()}, [&] { ends++; });
    // The second tap follows after 0.1, while the first is still being carried out. The story must
    // then stand at the second step, not the third.
    Play("wait 2; tap 540,900; wait 0.1; tap 540,900; wait 1");
    EXPECT_EQ(ScreensOfTour().CurrentActivity()->Name(), "Story" + steps[1].Id);

    Play("tap 540,900; wait 1; tap 540,900; wait 0.6; tap 540,900");
    // The end is not reported at the moment of the last tap. It follows within the next 0.5, and
    // the extra tap just before must not make it two.
    EXPECT_EQ(ends, 0);
    Play("wait 0.5");
    EXPECT_EQ(ends, 1);
}

TEST_F(StoryTest, AnEmptiedNameComesBackAndIsAccepted) {
    // Remembers the name before the field is touched; the last step compares the saved profile
    // with it.
    Play("open commander; remember name text Card/Input/Resizer; tap Card/Input; back; tap :SimpleDialog/\"~OK\"");
    Play("back; tap @CommanderInfoView.ConfirmButton; expect top Base; expect state profileState.name == \"$name\"");
}

}  // namespace
}  // namespace morvik
