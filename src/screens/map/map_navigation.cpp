// The ways to the map, and the stories that are told on the way.

#include "client/content/story/season_story_configuration.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/debug_manager.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/map/map_activity.h"
#include "screens/map/openers.h"
#include "screens/tutorial/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

// The map is chosen first, then the story of its current level is told if one is due, and only
// then does the screen change. The switch is the story's continuation, so without a story it
// follows at once. The result and conclude are captured by value because a story can outlast this
// call.
void StartMapActivity(ActivityManager& screens, MapSeasons season, LevelDifficultyMode levelDifficulty,
                      std::shared_ptr<const BattleResult> battleResult, bool fledFromBattle,
                      std::function<void()> conclude) {
    MapActivity& map = screens.Screen<MapActivity>();
    if (map.ChooseMap(season, levelDifficulty)) map.ResetToCurrentProvince();

    const LevelId current = map.Progress().Map->GetCurrentLevelId(season, levelDifficulty);
    ShowSeasonStoryIfNeededAndContinue(screens, current, SeasonStoryTrigger::OnLevelUnlocked, [=, &screens, &map] {
        screens.SwitchToActivity(
            map, [&] { map.Prepare(season, levelDifficulty, battleResult, fledFromBattle); }, conclude);
    });
}

void GoToProvince(ActivityManager& screens, const LevelId& levelId, bool tutorialReset) {
    screens.Screen<MapActivity>().ResetToCurrentProvince();
    const MapSeasons season = screens.ProgressManager().CurrentProgress().Config->Map->GetSeasonFromLevelId(levelId);
    // Opening the province is passed on as the map's conclude callback, so it waits for a story
    // and the switch. A tutorial reset comes before the province is opened.
    StartMapActivity(screens, season, levelId.GetDifficulty(), nullptr, false, [&screens, levelId, tutorialReset] {
        if (tutorialReset) screens.Screen<MapActivity>().ResetForTutorial();
        screens.Screen<MapActivity>().OpenProvince(levelId);
    });
}

void StartMapSwipe(ActivityManager& screens, float duration, bool right) {
    screens.Screen<MapActivity>().AnimateMapSwipe(duration, right);
}

void ShowSeasonStoryIfNeededAndContinue(ActivityManager& screens, const LevelId& levelId, SeasonStoryTrigger trigger,
                                        std::function<void()> onFinished) {
    // The caller's next step lives in onFinished, so leaving early still has to call it.
    if (DebugManager::SkipStories) return onFinished();
    const auto stories = SeasonStoryConfiguration::Of(levelId.GetSeason());
    const SeasonStorySteps* story = stories->GetStory(levelId, trigger);
    // A level without a story at its own difficulty borrows the one for normal. The completion
    // check and the record below still use the id as it was given.
    if (!story) story = stories->GetStory(levelId.WithDifficulty(LevelDifficultyMode::Normal), trigger);
    if (!story || story->Steps.empty() ||
        screens.ProgressManager().CurrentProgress().Map->IsCurrentLevelStoryCompleted(levelId, trigger))
        return onFinished();

    AdvanceStorySequence(screens, {story->Steps.begin(), story->Steps.end()}, [&screens, levelId, trigger, onFinished] {
        // Recorded only after the last step, so a story that is broken off midway does not count
        // as told.
        screens.ProgressManager().CompleteCurrentLevelStory(levelId, trigger);
        screens.ResumeParentActivity(onFinished);
    });
}

// Shows one step and passes the rest to itself through the callback. Of three steps, the first two
// are shown with false as the last argument and the third with true; a fourth call finds the queue
// empty and finishes.
void AdvanceStorySequence(ActivityManager& screens, std::deque<StoryStep> steps,
                          std::function<void()> onSequenceFinished) {
    if (steps.empty()) return onSequenceFinished();
    const StoryStep step = std::move(steps.front());
    steps.pop_front();
    ShowStoryScreen(
        screens, step,
        [&screens, steps, onSequenceFinished] { AdvanceStorySequence(screens, steps, onSequenceFinished); },
        steps.empty());
}

}  // namespace morvik
