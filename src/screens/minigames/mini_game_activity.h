#pragma once

#include <functional>
#include <memory>

#include "core/support/routine.h"
#include "ui/stack/activity.h"

namespace morvik {

class AudioManager;
class LevelId;
class MiniGameConfiguration;
class MiniGameViewController;

// Stands for the minigame in the main game: it lists the levels, and for one of them loads the minigame's scene, hands
// it the screen, the input and the music, and takes them back. A level is completed when it is won; leaving it in
// mid-level completes nothing.
class MiniGameActivity : public Activity {
public:
    static constexpr const char* SceneName = "MathShooter";

    std::string Name() const override { return "MiniGame"; }
    bool IsFullScreen() const override { return true; }
    morvik::PlaylistType Playlist() const override { return PlaylistType::Menu; }

    void StartMiniGameLevelList();
    void ExitMiniGameLevelList();
    // `onLevelFinished` follows the news of the rewards, of a level that was won or skipped.
    void StartMiniGame(std::function<void()> onLevelFinished, const LevelId& levelId);

    const MiniGameConfiguration& Configuration();
    int32_t CompletedLevelIndex();

    void Suspend(bool isVisible) override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;

private:
    enum class Phase { None, Loading, Playing, Won };

    bool IsPlaying() const { return _phase == Phase::Playing || _phase == Phase::Won; }
    Routine StartLevel(int32_t index);
    void CompleteLevel();
    void Finish();
    Routine FinishLevel();
    void EndLevel();
    void ShowMainGame(bool shown);

    engine::Handle<MiniGameViewController> _view;
    engine::Handle<AudioManager> _audioManager;
    Phase _phase = Phase::None;
    int32_t _levelIndex = 0;
    std::shared_ptr<LoadingOperation> _sceneLoad;
    engine::RoutineHandle _levelRoutine;
    std::string _mainScene;
    std::function<void()> _onLevelFinished;

    COMPONENT(MiniGameActivity, Activity)
};

}  // namespace morvik
