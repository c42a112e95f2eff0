// Stories and names in tours.

#include "client/content/story/season_story_configuration.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/services/debug_manager.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "screens/map/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// All that the level has to tell, whether it is due or not.
void OpenLevelStories(Tour&, Tour::Words words) {
    // The province stays a word, while the index must begin with a number or std::stoi throws.
    // Both words are needed.
    const LevelId level{words[0], std::stoi(words[1])};
    const auto stories = SeasonStoryConfiguration::Of(level.GetSeason());
    // The steps of all the level's stories are copied into one queue, in the order the
    // configuration gives them, and play as a single sequence.
    std::deque<StoryStep> steps;
    for (const SeasonStorySteps* story : stories->GetAllStories(level))
        steps.insert(steps.end(), story->Steps.begin(), story->Steps.end());
    // Fails the tour by name instead of starting a sequence with nothing in it.
    if (steps.empty()) throw ArgumentException(level.ToString() + " has no story");
    // The end comes much later, so the callback asks for the screens again and keeps no reference.
    AdvanceStorySequence(ScreensOfTour(), steps, [] { ScreensOfTour().ResumeParentActivity(); });
}

}  // namespace

void AddStorySteps() {
    // Every word but "on" skips the stories.
    Tour::AddStep({"stories", "on|off", "those of levels and quest lines; off at first",
                   [](Tour&, Tour::Words words) { DebugManager::SkipStories = words[0] != "on"; }});
    Tour::AddStep({"base-popups", "on|off|TYPE ...",
                   "the news and adverts that the base queues, or those of these types; off at first",
                   [](Tour&, Tour::Words words) {
                       DebugManager::SkipBasePopups = words[0] != "on";
                       // Replaces the earlier list. With "News Offer" the first word is not "on",
                       // so popups are skipped, and both types are kept as exceptions.
                       DebugManager::BasePopupsNotSkipped.assign(words.begin(), words.end());
                   }});
    Tour::AddScreen("story PROVINCE INDEX", OpenLevelStories);
    Tour::AddScreen("commander", [](Tour&, Tour::Words) { StartCommanderInfo(ScreensOfTour()); });
    Tour::AddScreen("rename", [](Tour&, Tour::Words) { ShowNameChangeDialog(ScreensOfTour()); });
    Tour::AddScreen("campaign-won", [](Tour&, Tour::Words) {
        ShowCampaignCompletionDialog(ScreensOfTour(), LevelDifficultyMode::Normal);
    });
}

}  // namespace morvik
