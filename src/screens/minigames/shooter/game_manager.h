#pragma once

#include <memory>
#include <vector>

#include "core/support/routine.h"
#include "screens/minigames/abstract_mini_game.h"
#include "screens/minigames/shooter/listener.h"

// The scene "MathShooter": a squad runs along a track, through gates that change its strength, to a boss.

namespace morvik::engine {
class Camera;
class Template;
}  // namespace morvik::engine

namespace morvik::MathShooter {

class LevelData;
class PlayerController;

struct StartGameInfo {
    int32_t LevelIndex = 0;
    bool ShowTutorial = false;
    bool Skippable = false;
    MiniGameTexts Localizations;
    std::function<void()> OnWon;
    std::function<void(bool)> OnCompleted;
};

class MathShooterMiniGame : public AbstractMiniGame {
public:
    void StartLevel(int32_t levelIndex, bool showTutorial, bool skippable, const MiniGameTexts& localizations,
                    std::function<void()> onWon, std::function<void(bool)> onCompleted) override;

    COMPONENT(MathShooterMiniGame, AbstractMiniGame)
};

// One run of a level, with its retries. Only the first end of a try counts, and nothing after the completion.
class GameManager : public Listener {
public:
    static inline Event<const StartGameInfo&> StartGame;
    static inline Event<bool> EndGame;  // won
    static inline Event<> Continue, Retry;

protected:
    void OnEnabled() override;

private:
    void OnStartGame(const StartGameInfo& info);
    void OnEndGame(bool win);
    void OnContinue();
    void OnRetry();

    StartGameInfo _info;
    bool _win = false;
    bool _ended = false;
    bool _completed = false;

    COMPONENT(GameManager, Listener)
};

class LevelManager : public Listener {
public:
    static inline Event<int32_t, bool> LoadLevel;  // its index; with the tutorial's hand

    std::vector<std::shared_ptr<LevelData>> Levels;

protected:
    void OnEnabled() override;

private:
    void OnLoadLevel(int32_t levelIndex, bool showTutorial);
    Routine SwapLevel(std::shared_ptr<const LevelData> levelData, bool showTutorial);

    engine::Handle<PlayerController> _playerController;
    int32_t _distanceBetweenObstacles = 12;
    std::shared_ptr<engine::Template> _levelTemplate;
    engine::Handle<engine::Object> _currentlyLoadedLevel;
    engine::RoutineHandle _swap;

    COMPONENT(LevelManager, Listener)
};

// Follows the squad from behind and above, but never sideways. A narrow screen gets a farther and steeper view.
class CameraController : public engine::Component {
public:
    void OnLateFrame() override;
    void OnScreenSizeChanged() override { FitToScreen(); }

protected:
    void OnCreated() override { FitToScreen(); }

private:
    void FitToScreen();

    engine::Handle<engine::Object> _player;
    engine::Handle<engine::Camera> _mainCamera;

    COMPONENT(CameraController, engine::Component)
};

void RegisterShooterTypes();

}  // namespace morvik::MathShooter
