#pragma once

#include <string>

#include "ui/stack/activity.h"

namespace morvik {

class AssetBundlesManager;
class AudioManager;
class BackgroundDownloadsManager;
class ReconnectActivity;
class StyledText;

// The splash picture with a line that says what is going on.
class ReconnectViewController : public engine::Component {
public:
    void Prepare(const std::string& deviceId, bool isNewSession);
    void OnFrame() override;

private:
    engine::Handle<StyledText> _text;
    engine::Handle<StyledText> _accountCode;
    engine::Handle<StyledText> _versionInfo;
    engine::Handle<engine::Object> _textObjects;
    int32_t _frameDelay = 2;  // the picture stands before the first letters are rendered

    COMPONENT(ReconnectViewController, engine::Component)
};

// Where features have their say in the start-up sequence, in this order. The terms of service come before Legal.
enum class StartUpStage { Loading, Legal, Tracking, DeepLink };

// Stands alone on the stack while the connection and the player's state are made ready, and then runs the start-up
// sequence, which ends with the first screen. Whatever is opened over it ends the sequence; when that closes, the
// sequence begins again from its top.
class ReconnectActivity : public Activity {
public:
    static constexpr int64_t MaxSocialLoginWaitTimeMillis = 15000;

    using Step = Routine (*)(ReconnectActivity&);
    static void AddStep(StartUpStage stage, Step step);  // once, from a Register...Types()

    bool IsNewSession = false;

    void MarkReady();  // the player's state was set
    static bool IsDiskFull();

    std::string Name() const override { return "Reconnect"; }
    bool IsFullScreen() const override { return true; }
    bool PauseGameTime() const override { return true; }
    void Enter() override;
    void Suspend(bool isVisible) override;
    void Resume() override;
    void Leave() override;
    void TakeNewRules() override {}

protected:
    void Initialize() override;

private:
    Routine StartUpSequence();
    Routine RunSteps(StartUpStage stage);
    Routine AskForTermsOfService();
    bool IsReadyToGoOn();

    engine::Handle<ReconnectViewController> _view;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;
    engine::Handle<AudioManager> _audioManager;
    engine::Handle<BackgroundDownloadsManager> _backgroundDownloadsManager;
    Subscription _connectionChanged;
    bool _progressReady = false;
    bool _outOfStorageDialogShown = false;

    COMPONENT(ReconnectActivity, Activity)
};

}  // namespace morvik
