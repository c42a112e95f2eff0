// The ways to the map, and the stories that are told on the way.

#include "client/content/story/season_story_configuration.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/debug_manager.h"
#include "client/services/user_settings.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/map/map_activity.h"
#include "screens/map/openers.h"
#include "screens/tutorial/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

void StartMapActivity(ActivityManager& screens, MapSeasons season, LevelDifficultyMode levelDifficulty,
                      std::shared_ptr<const BattleResult> battleResult, bool fledFromBattle,
                      std::function<void()> conclude) {
    // The hard mode may have been looked at in the other season, and be closed in this one.
    const GameProgress& progress = screens.ProgressManager().CurrentProgress();
    const MapConfiguration& rules = *progress.Config->Map;
    if (!rules.Season2Enabled) season = MapSeasons::Season1;
    if (!rules.IsHardModeOpen(*progress.Map, season)) levelDifficulty = LevelDifficultyMode::Normal;
    SettingsObject& settings = UserSettings::Settings();
    if (season != settings.ActiveMapSeason || levelDifficulty != settings.ActiveLevelDifficultyMode)
        screens.Screen<MapActivity>().ResetToCurrentProvince();
    settings.ActiveMapSeason = season;
    settings.ActiveLevelDifficultyMode = levelDifficulty;

    const LevelId current = progress.Map->GetCurrentLevelId(season, levelDifficulty);
    ShowSeasonStoryIfNeededAndContinue(screens, current, SeasonStoryTrigger::OnLevelUnlocked, [=, &screens] {
        MapActivity& map = screens.Screen<MapActivity>();
        screens.SwitchToActivity(
            map, [&] { map.Prepare(season, levelDifficulty, battleResult, fledFromBattle); }, conclude);
    });
}

void GoToProvince(ActivityManager& screens, const LevelId& levelId, bool tutorialReset) {
    screens.Screen<MapActivity>().ResetToCurrentProvince();
    const MapSeasons season = screens.ProgressManager().CurrentProgress().Config->Map->GetSeasonFromLevelId(levelId);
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
    if (DebugManager::SkipStories) return onFinished();
    const auto stories = SeasonStoryConfiguration::Of(levelId.GetSeason());
    const SeasonStorySteps* story = stories->GetStory(levelId, trigger);
    if (!story) story = stories->GetStory(levelId.WithDifficulty(LevelDifficultyMode::Normal), trigger);
    if (!story || story->Steps.empty() ||
        screens.ProgressManager().CurrentProgress().Map->IsCurrentLevelStoryCompleted(levelId, trigger))
        return onFinished();

    AdvanceStorySequence(screens, {story->Steps.begin(), story->Steps.end()}, [&screens, levelId, trigger, onFinished] {
        screens.ProgressManager().CompleteCurrentLevelStory(levelId, trigger);
        screens.ResumeParentActivity(onFinished);
    });
}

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
