#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/content/playlist_type.h"
#include "client/runtime/zor_behaviour.h"
#include "engine/assets/data_file.h"

namespace morvik {

class ActivityManager;
class GameProgressManager;

// The sound groups that are loaded at the start; all others come when they are first played.
class CommonBundledSounds : public engine::DataFile {
public:
    std::vector<std::string> SoundsUsedDuringTutorial;
    std::vector<std::string> CommonSounds;

    DATA_FILE(CommonBundledSounds)
};

// Chooses the music by the screen on top, or by the tutorial's step, and lets effects play once they are loaded.
class AudioManager : public ZorBehaviour {
public:
    static constexpr const char* ValuableItemReceived = "ui_collect_valuable";

    // Set by the tutorial, which calls UpdatePlaylist() when a step starts. It answers none while no step is active.
    std::function<std::optional<PlaylistType>()> TutorialPlaylist;

    static std::string PlaylistName(PlaylistType playlistType);  // empty for those that are none

    Routine LoadCommonSounds(bool onboardingActive);
    void ChangePlaylist(PlaylistType playlistType);  // once its bundle is there, unless another change comes first
    void UpdatePlaylist();

    // A mini-game has its own sound. The music comes back with the next change of screen.
    void MiniGameStarted();
    void MiniGameCompleted();

protected:
    void PostAwake() override;
    void OnStart() override;

private:
    std::shared_ptr<CommonBundledSounds> _commonBundledSounds;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ActivityManager> _activityManager;
    bool _miniGameMode = false;
    engine::RoutineHandle _playlistRoutine;
    std::vector<Subscription> _subscriptions;

    COMPONENT(AudioManager, ZorBehaviour)
};

}  // namespace morvik
