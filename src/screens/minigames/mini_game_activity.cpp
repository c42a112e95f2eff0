/*
 * Takes a level from its start to its rewards, with _phase telling how far it has come.
 * StartMiniGame begins an additive load, and the StartLevel routine waits for it, finds the game
 * in the scene and hands it two callbacks. Winning records the level at once; the end of the game
 * leads through Finish and FinishLevel to the rewards, or back to the list. Finishing, failing to
 * start and leaving pass through EndLevel, which undoes what StartMiniGame and StartLevel have set
 * up.
 */
#include "screens/minigames/mini_game_activity.h"

#include <utility>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/support/logging.h"
#include "engine/layout/canvas.h"
#include "engine/scene/scenes.h"
#include "engine/scene/world.h"
#include "engine/solid/solid.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/minigames/mini_game_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/minigames/abstract_mini_game.h"
#include "screens/minigames/mini_game_view.h"
#include "screens/minigames/openers.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/audio_manager.h"

namespace morvik {

COMPONENT_FIELDS(MiniGameActivity) = {INJECT_OPTIONAL(_audioManager)};

namespace {

// That is 50 contact steps a second during a level and one a second otherwise.
constexpr double ContactStepInLevel = 0.02, ContactStepAtRest = 1;

MiniGameTexts TextsOfMiniGame(bool canLeave) {
    MiniGameTexts texts;
    for (const std::string key : {"continue", "lose", "retry", "skip", "win"})
        texts[key] = Language::GetText("minigame." + key);
    // Left out in a tutorial, when HandleBackAction does not let go of a level either.
    if (canLeave) texts["leave"] = Language::GetText("minigame.leave");
    return texts;
}

// A load cannot be stopped.
Routine UnloadWhenLoaded(std::shared_ptr<LoadingOperation> load) {
    while (!load->IsDone()) co_yield NextFrame{};
    engine::Scenes::Unload(MiniGameActivity::SceneName);
}

}  // namespace

void StartMiniGameActivity(ActivityManager& screens, std::function<void()> onLevelFinished, const LevelId& levelId) {
    MiniGameActivity& screen = screens.Screen<MiniGameActivity>();
    screens.SwitchToActivity(screen, [&] { screen.StartMiniGame(onLevelFinished, levelId); });
}

void StartMiniGameLevelView(ActivityManager& screens) {
    MiniGameActivity& screen = screens.Screen<MiniGameActivity>();
    screens.SwitchToActivity(screen, [&] { screen.StartMiniGameLevelList(); });
}

void ShowMiniGameLevelLockedInfoDialog(ActivityManager& screens, engine::Transform& buttonPosition) {
    screens.ShowInformationBox(TextKey("minigame.level.locked"), TextKey("minigame.level.locked_info"), buttonPosition);
}

const MiniGameConfiguration& MiniGameActivity::Configuration() {
    return *Manager().ProgressManager().CurrentProgress().Config->MiniGame;
}

int32_t MiniGameActivity::CompletedLevelIndex() {
    return Manager().ProgressManager().CurrentProgress().MiniGame->CompletedLevelIndex;
}

// ---- the list ----

void MiniGameActivity::StartMiniGameLevelList() {
    InstantiateView(_view);
    _view->SetupLevelListView(*this);
    ViewRoot->SetActive(true);
}

void MiniGameActivity::ExitMiniGameLevelList() { StartBaseActivity(Manager()); }

// ---- a level ----

void MiniGameActivity::StartMiniGame(std::function<void()> onLevelFinished, const LevelId& levelId) {
    if (_phase != Phase::None) return;
    // Only a warning: the level can be replayed, and CompleteLevel will not record it a second
    // time.
    if (CompletedLevelIndex() >= levelId.Index) {
        Logging::LogWarning("Starting mini game level " + std::to_string(levelId.Index) +
                            " even though the last completed level is " + std::to_string(CompletedLevelIndex()));
    }
    InstantiateView(_view);
    ViewRoot->SetActive(true);
    _phase = Phase::Loading;
    _onLevelFinished = std::move(onLevelFinished);
    _mainScene = engine::Scenes::Active();
    // A level left during loading may still have UnloadWhenLoaded waiting. Stopping it lets this
    // level take over the load that is under way; otherwise the scene would be unloaded as soon as
    // it arrived.
    StopAllRoutines();
    if (!_sceneLoad || _sceneLoad->IsDone()) {
        // The stopped routine may not have got round to unloading, so the old scene goes before a
        // fresh one is loaded.
        engine::Scenes::Unload(SceneName);
        _sceneLoad = engine::Scenes::LoadAsync(SceneName, engine::Scenes::Mode::Additive);
    }
    engine::Contacts::SetStepSeconds(ContactStepInLevel);
    _audioManager->MiniGameStarted();
    _view->LoadingStarted();
    _levelRoutine = StartRoutine(StartLevel(levelId.Index));
}

Routine MiniGameActivity::StartLevel(int32_t index) {
    co_yield _sceneLoad;
    AbstractMiniGame* const game = engine::World::Current().FindFirst<AbstractMiniGame>();
    if (!game || index < 0 || index >= Configuration().Levels.Count()) {
        engine::EngineLog::Write(LogKind::Error, "Mini game level " + std::to_string(index) + " cannot be played");
        // EndLevel must come before goOn, as StartMiniGame turns down a call in any phase but
        // None. The copy keeps the function alive should it start a level that replaces
        // _onLevelFinished.
        const std::function<void()> goOn = _onLevelFinished;
        EndLevel();
        goOn();
        co_return;
    }
    _phase = Phase::Playing;
    engine::Scenes::SetActive(SceneName);
    _view->LoadingCompleted();
    // If another screen came on top during the load, the main canvas stays on until Resume.
    ShowMainGame(Status != ActivityStatus::Active);
    _levelIndex = index;
    const bool skippable = Configuration().Levels.GetAt(index).Value.Skippable;
    const auto won = [this] {
        _phase = Phase::Won;
        CompleteLevel();
    };
    const auto onCompleted = [this, skippable](bool win) {
        // A lost level that cannot be skipped goes back to the list, unless a tutorial holds it; a
        // skippable one counts as finished even without a win.
        if (!win && !skippable) return BehaviourExtension::ExecuteDelayedAction(*this, [this] { HandleBackAction(); });
        Finish();
    };
    game->StartLevel(index, true, skippable, TextsOfMiniGame(!Manager().IsTutorialRunning()), won, onCompleted);
}

// The rewards are the player's from now on, whatever becomes of the screens that show them.
void MiniGameActivity::CompleteLevel() {
    GameProgressManager& progress = Manager().ProgressManager();
    if (_levelIndex >= Configuration().Levels.Count()) return;  // new rules have taken it out
    // Reached on winning and again from FinishLevel. With level 4 played and 3 completed it
    // records; once 4 is completed it does nothing.
    if (CompletedLevelIndex() < _levelIndex && progress.HasValidGameProgress())
        progress.CompleteMiniGameLevel(_levelIndex);
}

void MiniGameActivity::Finish() {
    // StartLevel and FinishLevel share one handle, so repeated calls during the frame of waiting
    // start no second FinishLevel.
    if (!_levelRoutine.Running()) _levelRoutine = StartRoutine(FinishLevel());
}

Routine MiniGameActivity::FinishLevel() {
    co_yield NextFrame{};  // not from inside the scene's own button
    const std::function<void()> goOn = _onLevelFinished;
    CompleteLevel();  // of one that was skipped
    EndLevel();
    _audioManager->ChangePlaylist(Playlist());
    const auto& levels = Configuration().Levels;
    // The rules are read afresh at each call and may have lost the level meanwhile; there are then
    // no rewards to show.
    if (_levelIndex >= levels.Count()) {
        goOn();
    } else {
        ShowCollectBundleItemsDialog(Manager(), "minigame.rewards", levels.GetAt(_levelIndex).Value.Rewards, goOn);
    }
}

// Gives all back to the main game, however the level ends.
void MiniGameActivity::EndLevel() {
    // Only the first call after a start does the work, so Leave may call it whether or not a level
    // is running.
    if (std::exchange(_phase, Phase::None) == Phase::None) return;
    StopRoutine(_levelRoutine);
    StartRoutine(UnloadWhenLoaded(_sceneLoad));
    _view->Unloaded();
    engine::Scenes::SetActive(_mainScene);
    ShowMainGame(true);
    engine::Contacts::SetStepSeconds(ContactStepAtRest);
    _audioManager->MiniGameCompleted();
    Manager().AllowUserInput();
}

// Without its canvas the main game is neither seen nor touched.
void MiniGameActivity::ShowMainGame(bool shown) {
    ViewRoot->Parent()->GetInAncestors<engine::Canvas>()->SetEnabled(shown);
}

// ---- moves ----

// What the game has to say in mid-level, such as a lost connection, must be seen.
void MiniGameActivity::Suspend(bool isVisible) {
    Activity::Suspend(isVisible);
    // While loading, the main canvas has not been switched off yet.
    if (IsPlaying()) ShowMainGame(true);
}

void MiniGameActivity::Resume() {
    if (IsPlaying()) ShowMainGame(false);
}

void MiniGameActivity::Leave() {
    EndLevel();
    Activity::Leave();
}

bool MiniGameActivity::HandleBackAction() {
    // In a tutorial the back action is used up without effect while a level is on, even a won one.
    if (Manager().IsTutorialRunning() && _phase != Phase::None) return true;
    if (_phase == Phase::None) {
        ExitMiniGameLevelList();
    } else if (_phase == Phase::Won) {
        Finish();
    } else {
        StartMiniGameLevelView(Manager());
    }
    return true;
}

}  // namespace morvik
