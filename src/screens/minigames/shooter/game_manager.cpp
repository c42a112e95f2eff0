/*
 * Leads a game from its start to its completion and swaps the levels in between. StartLevel packs
 * its arguments into an event; the game manager keeps them and asks the level manager for the
 * level. An EndGame event then stops the squad's try and brings up the end screen, whose buttons
 * lead either to the completion callback or to a fresh load of the same level. The camera runs
 * beside this and just follows the player object.
 */
#include "screens/minigames/shooter/game_manager.h"

#include <algorithm>
#include <utility>

#include "engine/device/engine_log.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/solid/solid.h"
#include "screens/minigames/shooter/audio_manager.h"
#include "screens/minigames/shooter/bullets.h"
#include "screens/minigames/shooter/end_screen.h"
#include "screens/minigames/shooter/enemy_unit.h"
#include "screens/minigames/shooter/level.h"
#include "screens/minigames/shooter/obstacles.h"
#include "screens/minigames/shooter/player_controller.h"
#include "screens/minigames/shooter/player_unit.h"
#include "screens/minigames/shooter/tester.h"
#include "screens/minigames/shooter/world_label.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(Listener) = {};
COMPONENT_FIELDS(MathShooterMiniGame) = {};
COMPONENT_FIELDS(GameManager) = {};
COMPONENT_FIELDS(LevelManager) = {FIELD(Levels), FIELD(_playerController), FIELD(_distanceBetweenObstacles),
                                  FIELD(_levelTemplate)};
COMPONENT_FIELDS(CameraController) = {FIELD(_player), FIELD(_mainCamera)};

void MathShooterMiniGame::StartLevel(int32_t levelIndex, bool showTutorial, bool skippable,
                                     const MiniGameTexts& localizations, std::function<void()> onWon,
                                     std::function<void(bool)> onCompleted) {
    GameManager::StartGame.Fire(
        StartGameInfo{levelIndex, showTutorial, skippable, localizations, std::move(onWon), std::move(onCompleted)});
}

// ---- the run ----

void GameManager::OnEnabled() {
    Listen(StartGame, [this](const StartGameInfo& info) { OnStartGame(info); });
    Listen(EndGame, [this](bool win) { OnEndGame(win); });
    Listen(Continue, [this] { OnContinue(); });
    Listen(Retry, [this] { OnRetry(); });
}

void GameManager::OnStartGame(const StartGameInfo& info) {
    // A copy, because the sender's object lives only for the call, while the callbacks and every
    // retry need the data later.
    _info = info;
    _completed = false;
    LevelManager::LoadLevel.Fire(_info.LevelIndex, _info.ShowTutorial);
}

void GameManager::OnEndGame(bool win) {
    // Victory and defeat can both be reported in one try, as a boss reports its death a second
    // late. The first report wins.
    if (std::exchange(_ended, true)) return;
    _win = win;
    // Called at the moment of victory, before the end screen shows; OnCompleted waits for the
    // click on continue.
    if (win && _info.OnWon) _info.OnWon();
    PlayerUnit::GameEnd.Fire();
    AudioManager::EndGame.Fire(win);
    EndScreenController::Show.Fire(win, _info.Skippable, _info.Localizations);
}

void GameManager::OnContinue() {
    if (!_info.OnCompleted)
        return engine::EngineLog::Write(LogKind::Error, "GameManager: EndGame: complete callback not set!");
    // A second click finds the flag set, so the owner hears of the completion once.
    if (!std::exchange(_completed, true)) _info.OnCompleted(_win);
}

void GameManager::OnRetry() {
    if (_completed) return;
    // Cleared before the level is loaded, or the end of the new try would be ignored.
    _ended = false;
    EndScreenController::Hide.Fire();
    // The squad is reset before the load, which will hand it the new level through LevelLoaded.
    PlayerController::Reset.Fire();
    LevelManager::LoadLevel.Fire(_info.LevelIndex, _info.ShowTutorial);
}

// ---- the level ----

void LevelManager::OnEnabled() {
    Listen(LoadLevel, [this](int32_t levelIndex, bool showTutorial) { OnLoadLevel(levelIndex, showTutorial); });
}

void LevelManager::OnLoadLevel(int32_t levelIndex, bool showTutorial) {
    // With 5 levels, 0 to 4 pass. A wrong index is logged and leaves the present level as it is.
    if (levelIndex < 0 || levelIndex >= std::ssize(Levels)) {
        return engine::EngineLog::Write(
            LogKind::Error, "LevelManager: LoadLevel: level index \"" + std::to_string(levelIndex) + "\" out of range");
    }
    // A load that comes while another still waits replaces it, so the abandoned one builds no
    // level.
    StopRoutine(_swap);
    _swap = StartRoutine(SwapLevel(Levels[levelIndex], showTutorial));
}

// Takes the pointer by value: the routine goes on after its caller has returned, and its own copy
// keeps the data alive until then.
Routine LevelManager::SwapLevel(std::shared_ptr<const LevelData> levelData, bool showTutorial) {
    if (_currentlyLoadedLevel) _currentlyLoadedLevel->Destroy();
    // Keeps the removal of the old level and the making of the new one apart.
    co_yield WaitForEndOfFrame{};
    Level& level = _levelTemplate->Instantiate<Level>(&Owner());
    _currentlyLoadedLevel = level.Owner();
    // The level is fully set up by Init before the event goes out. Music and tutorial follow, so
    // they start with a level in place.
    PlayerController::LevelLoaded.Fire(
        level.Init(*_playerController, _distanceBetweenObstacles, engine::Existing(levelData.get())));
    AudioManager::StartGame.Fire();
    if (showTutorial) TutorialController::Show.Fire();
}

// ---- the camera ----

void CameraController::FitToScreen() {
    const float aspect = _mainCamera->Aspect();
    // Distance and tilt reach their limits together at an aspect of 0.5625, where 52 - 27 = 25 and
    // 55 - 18 = 37; wider screens keep these values. At 0.5 the camera stands 28 away and tilts by
    // 39 degrees.
    _mainCamera->Transform().SetLocalPosition({0, 0, -std::max(52 - 48 * aspect, 25.0f)});
    Transform().SetLocalRotation({std::max(55 - 32 * aspect, 37.0f), 0, 0});
}

void CameraController::OnLateFrame() {
    const Vector3 anchor = _player->Transform().Position();
    // Looks at a point 5 ahead of the player, with x held at 0 so that steering does not swing the
    // view.
    Transform().SetPosition({0, anchor.y, anchor.z + 5});
}

void RegisterShooterTypes() {
    engine::DataFile::Register<LevelData>();
    // A new component of the shooter needs an entry here. The list holds the Type functions
    // themselves, and the loop calls them.
    for (const auto type : {MathShooterMiniGame::Type,
                            GameManager::Type,
                            LevelManager::Type,
                            CameraController::Type,
                            Level::Type,
                            Roadside::Type,
                            LevelEnd::Type,
                            GateGroup::Type,
                            Gate::Type,
                            Saw::Type,
                            PlayerController::Type,
                            PlayerUnit::Type,
                            StrengthBadge::Type,
                            BulletManager::Type,
                            BulletController::Type,
                            EnemyUnit::Type,
                            HealthBarController::Type,
                            Exploder::Type,
                            EnemyCircle::Type,
                            EndScreenController::Type,
                            TutorialController::Type,
                            AudioManager::Type,
                            WorldLabel::Type,
                            Tester::Type}) {
        engine::ComponentType::Register(type());
    }
}

}  // namespace morvik::MathShooter
