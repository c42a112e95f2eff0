// The screens that the tracker opens for the steps of a flow.

#include "client/progress/configuration_manager.h"
#include "client/session/server_connector.h"
#include "engine/device/engine_log.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/minigames/mini_game_configuration.h"
#include "screens/base/openers.h"
#include "screens/battle/openers.h"
#include "screens/crafting/openers.h"
#include "screens/heroes/openers.h"
#include "screens/map/openers.h"
#include "screens/minigames/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "screens/tutorial/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

bool TutorialTracker::CanPlayMiniGame() const {
    return _configurationManager->LogicConfiguration()->MiniGame->Enabled &&
           _activityManager->Connector().ConnectionBasedConfig().MiniGameSupported;
}

bool TutorialTracker::ShowStory(const StoryStep& step) {
    const std::vector<StoryStep>& steps = GetCurrentTutorialSteps();
    // The end of the list is tested first, which keeps the index in the second test within range.
    // In a flow of TutorialStory, TutorialStory, Map the second step counts as the last, because
    // the story screen has nothing more to tell after it.
    const bool isLastStep = _activeStepIndex + 1 == std::ssize(steps) || steps[_activeStepIndex + 1].Type != step.Type;
    ShowStoryScreen(
        *_activityManager, step, [this] { StartNextStep(); }, isLastStep);
    return true;
}

// Tells whether the step has been dealt with, either by opening a screen for it or by completing
// it. False means that nothing was opened here: there is no active step, the step has no screen,
// or a handler is there to answer it.
bool TutorialTracker::StartActivityForActiveStep() {
    if (!ActiveStep()) return false;
    const StoryStep& step = *ActiveStep();
    ActivityManager& manager = *_activityManager;
    switch (step.Type) {
        case StoryStepType::TutorialStory: return ShowStory(step);
        case StoryStepType::Base: return StartBaseActivityForTutorial(manager);
        case StoryStepType::Profile: StartCommanderInfo(manager); return true;
        case StoryStepType::Menu:
            // Of the menu steps just this one opens a screen, the info of the first level of
            // Season 1 in normal mode.
            if (step.Id != TutorialSteps::StartTeamEdit) return false;
            StartLevelInfoActivity(manager, _configurationManager->LogicConfiguration()
                                                ->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Normal)
                                                .at(0)
                                                ->Id);
            return true;
        case StoryStepType::MiniGameLevel:
            if (!CanPlayMiniGame()) {  // nothing else leads on from the story before it
                CompleteActiveStep(false);
                return true;
            }
            // Input stops before the level is opened, so that no further tap reaches the screen
            // that is being left.
            manager.StopAllUserInput();
            StartMiniGameActivity(
                manager, [this] { StartNextStep(); }, step.LevelId);
            return true;
        case StoryStepType::MiniGameStory:
            // The story is passed over in one case: the connection supports the game but the
            // configuration has it switched off. Without that support it is still told, and it is
            // the level step that completes itself.
            if (CanPlayMiniGame() || !manager.Connector().ConnectionBasedConfig().MiniGameSupported)
                return ShowStory(step);
            CompleteActiveStep(false);
            return true;  // the following step has been broadcast
        case StoryStepType::SeasonStory:
        case StoryStepType::QuestStory:
            // Stories of seasons and quests are not opened by the tracker, so such a step in a
            // flow is reported as an error.
            engine::EngineLog::Write(LogKind::Error, "No activity to start for tutorial step: " + step.Id);
            return false;
        // A current handler takes precedence: the test stops there and the result is false, so
        // that no second screen is opened over the one that answers the step.
        default: return !CurrentHandler() && OpenScreenWithoutHandler(step);
    }
}

// The steps that a screen on top would answer by itself.
bool TutorialTracker::OpenScreenWithoutHandler(const StoryStep& step) {
    ActivityManager& manager = *_activityManager;
    // An empty action opens just the map. The hero menu and the team editor pass one that opens
    // their own screen, so that the map lies below it.
    const auto openMap = [&](Action conclude) {
        StartMapActivity(manager, MapSeasons::Season1, LevelDifficultyMode::Normal, {}, false, std::move(conclude));
    };
    switch (step.Type) {
        case StoryStepType::OnBoardingBattle:
            manager.StopAllUserInput();
            // The battle gets a callback instead of completing the step here, as the flow may move
            // on only when the battle reports back.
            StartTutorialBattleActivity(
                manager, [this] { StartNextStep(); }, step.LevelId);
            return true;
        case StoryStepType::Map: openMap({}); return true;
        case StoryStepType::HeroMenu:
            openMap([&manager] { StartRosterActivity(manager, TabType::RosterHeroes); });
            return true;
        case StoryStepType::ForgeMenu:
            // The forge and the training camp are opened from within the base, so the base is
            // started first if needed and the action follows once it is there.
            StartBaseActivityIfNeededAndPerformAction(manager, [&manager](BaseActivity&) {
                StartForgeActivity(manager, std::string(TutorialSteps::ForgeSlot));
            });
            return true;
        case StoryStepType::TrainingMenu:
            StartBaseActivityIfNeededAndPerformAction(manager, [&manager](BaseActivity&) {
                StartTrainingCampActivity(manager, std::string(TutorialSteps::TrainingCampSlot));
            });
            return true;
        case StoryStepType::TeamEdit: {
            // After a restart there is nothing below it to go back to.
            const auto editTeam = [&manager, levelId = step.LevelId] {
                StartTeamEditingActivity(manager, TeamEditType::PveBattlePreparation, levelId);
            };
            openMap(editTeam);
            return true;
        }
        default: return false;
    }
}

}  // namespace morvik
