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
#include "ui/stack/activity_manager.h"

namespace morvik {

void ActivityManager::StartMapActivity(MapSeasons season, LevelDifficultyMode levelDifficulty,
                                       Shared<BattleResult> battleResult, bool fledFromBattle, Action conclude) {
    // The hard mode may have been looked at in the other season, and be closed in this one.
    const GameProgress& progress = ProgressManager().CurrentProgress();
    if (!progress.Config->Map->IsProgressEnoughToAccessHardMode(*progress.Map, season))
        levelDifficulty = LevelDifficultyMode::Normal;
    SettingsObject& settings = UserSettings::Settings();
    if (season != settings.ActiveMapSeason || levelDifficulty != settings.ActiveLevelDifficultyMode)
        Screen<MapActivity>().ResetToCurrentProvince();
    settings.ActiveMapSeason = season;
    settings.ActiveLevelDifficultyMode = levelDifficulty;

    const LevelId current = progress.Map->GetCurrentLevelId(season, levelDifficulty);
    ShowSeasonStoryIfNeededAndContinue(current, SeasonStoryTrigger::OnLevelUnlocked, [=, this] {
        MapActivity& map = Screen<MapActivity>();
        SwitchToActivity(
            map, [&] { map.Prepare(season, levelDifficulty, battleResult, fledFromBattle); }, conclude);
    });
}

void ActivityManager::GoToProvince(const LevelId& levelId, bool tutorialReset) {
    Screen<MapActivity>().ResetToCurrentProvince();
    const MapSeasons season = ProgressManager().CurrentProgress().Config->Map->GetSeasonFromLevelId(levelId);
    StartMapActivity(season, levelId.GetDifficulty(), nullptr, false, [this, levelId, tutorialReset] {
        if (tutorialReset) Screen<MapActivity>().ResetForTutorial();
        Screen<MapActivity>().OpenProvince(levelId);
    });
}

void ActivityManager::StartMapSwipe(float duration, bool right) {
    Screen<MapActivity>().AnimateMapSwipe(duration, right);
}

void ActivityManager::ShowSeasonStoryIfNeededAndContinue(const LevelId& levelId, SeasonStoryTrigger trigger,
                                                         Action onFinished) {
    if (DebugManager::SkipStories) return onFinished();
    const auto stories = SeasonStoryConfiguration::Of(levelId.GetSeason());
    const SeasonStorySteps* story = stories->GetStory(levelId, trigger);
    if (!story) story = stories->GetStory(levelId.WithDifficulty(LevelDifficultyMode::Normal), trigger);
    if (!story || story->Steps.empty() ||
        ProgressManager().CurrentProgress().Map->IsCurrentLevelStoryCompleted(levelId, trigger))
        return onFinished();

    AdvanceStorySequence({story->Steps.begin(), story->Steps.end()}, [this, levelId, trigger, onFinished] {
        ProgressManager().CompleteCurrentLevelStory(levelId, trigger);
        ResumeParentActivity(onFinished);
    });
}

void ActivityManager::AdvanceStorySequence(std::deque<StoryStep> steps, Action onSequenceFinished) {
    if (steps.empty()) return onSequenceFinished();
    const StoryStep step = std::move(steps.front());
    steps.pop_front();
    ShowStoryScreen(
        step, [this, steps, onSequenceFinished] { AdvanceStorySequence(steps, onSequenceFinished); }, steps.empty());
}

}  // namespace morvik
