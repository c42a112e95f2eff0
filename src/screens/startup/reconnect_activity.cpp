/*
 * Keeps the player on the splash screen until connection, state and bundles are ready, then runs a
 * coroutine that leads to the first screen. Enter clears the ready flag; MarkReady sets it and
 * starts StartUpSequence, which asks IsReadyToGoOn again after its waits, because readiness can be
 * lost during a yield. Suspend and Leave stop the routines, while the flag survives a Suspend, so
 * that Resume can start the sequence again. Features add their own steps to one shared list, which
 * RunSteps filters by stage.
 */
#include "screens/startup/reconnect_activity.h"

#include <cstdio>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/background_downloads_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/session/server_connector.h"
#include "core/support/build_info.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/startup/conductor.h"
#include "screens/startup/openers.h"
#include "screens/startup/warm_up.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/audio_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(ReconnectViewController) = {
    FIELD(_text),
    FIELD(_accountCode),
    FIELD(_versionInfo),
    FIELD(_textObjects),
};

COMPONENT_FIELDS(ReconnectActivity) = {
    INJECT(_assetBundlesManager),
    INJECT_OPTIONAL(_audioManager),
    INJECT(_backgroundDownloadsManager),
};

namespace {

// Nothing here removes a step, so one added twice runs twice. Within a stage, steps run in the
// order they were added.
std::vector<std::pair<StartUpStage, ReconnectActivity::Step>> StartUpSteps;

bool IsLoggingInSocially() { return AppFlow::SocialLoginInProgress && AppFlow::SocialLoginInProgress(); }

}  // namespace

void ReconnectViewController::Prepare(const std::string& deviceId, bool isNewSession) {
    // The delay starts at 2, so the texts stay hidden until the second OnFrame. It is not set
    // back, so a later Prepare on the same view shows them at once.
    _textObjects->SetActive(_frameDelay == 0);
    _text->SetKey(isNewSession ? "common.connecting" : "common.reconnecting");
    _accountCode->Owner().SetActive(!deviceId.empty());
    _accountCode->SetFormatKey("options.account", L(deviceId));
    _versionInfo->SetFormatKey("options.version", L(BuildInfo::FullVersion()));
}

void ReconnectViewController::OnFrame() {
    if (_frameDelay > 0 && --_frameDelay == 0) _textObjects->SetActive(true);
}

// ---- the screen ----

void ActivityManager::StartReconnectActivity(bool isNewSession) {
    AllowUserInput();
    OnReconnect.Fire();
    GameTime::ForceResyncOnNextLogin();
    ReconnectActivity& screen = Screen<ReconnectActivity>();
    // True just while SwitchToActivity runs, for code that is called from inside the switch.
    SessionBeginsAnew = true;
    SwitchToActivity(screen, [&] { screen.IsNewSession = isNewSession; });
    SessionBeginsAnew = false;
    _assetBundlesManager->OnReconnect();
}

void ReconnectActivity::Initialize() {
    _connectionChanged = Manager().Connector().OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (!connected && Status == ActivityStatus::Active) GameTime::ForceResyncOnNextLogin();
    });
    Activity::Initialize();
}

void ReconnectActivity::Enter() {
    InstantiateView(_view);
    _view->Prepare(Manager().Connector().DeviceId(), IsNewSession);
    Activity::Enter();
    Manager().AllowUserInput();
    // A state from an earlier visit does not count: MarkReady has to come after Enter, or the
    // sequence does not start.
    _progressReady = false;
}

void ReconnectActivity::Suspend(bool isVisible) {
    Activity::Suspend(isVisible);
    StopAllRoutines();
}

void ReconnectActivity::Resume() {
    // In the next frame: the move that resumes it ends first.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        if (Conductor::IsPlayerBanned()) return Conductor::PlayerBanned();
        if (_progressReady) MarkReady();
    });
}

void ReconnectActivity::Leave() {
    Activity::Leave();
    StopAllRoutines();
}

void ReconnectActivity::MarkReady() {
    _progressReady = true;
    // The flag is already set here, so if something covers the screen now, Resume finds it and
    // calls this method again.
    if (Status != ActivityStatus::Active) return;
    // Without this, a second call would leave two sequences running side by side.
    StopAllRoutines();
    StartRoutine(StartUpSequence());
}

// ---- the start-up sequence ----

void ReconnectActivity::AddStep(StartUpStage stage, Step step) { StartUpSteps.emplace_back(stage, step); }

bool ReconnectActivity::IsReadyToGoOn() {
    return Status == ActivityStatus::Active && _progressReady && _assetBundlesManager->Ready() &&
           Manager().ProgressManager().HasValidGameProgress();
}

Routine ReconnectActivity::StartUpSequence() {
    while (!IsReadyToGoOn()) co_yield NextFrame();
    // The flag is not cleared in Enter, so this object shows the dialog once at most. After it
    // closes, the new run skips the test and goes on.
    if (!_outOfStorageDialogShown && IsDiskFull()) {
        _outOfStorageDialogShown = true;
        Manager().ShowSimpleDialog("OutOfStorage", "dialog.diskfull.title", "dialog.diskfull.message");
        co_return;
    }
    _backgroundDownloadsManager->PrepareMandatoryBundlesBasedOnProgress();
    if (StartDownloadingAssetsActivityIfNeeded(Manager())) co_return;
    // Not yielded, so the warm-up runs beside the rest of the sequence, which does not wait for
    // it.
    BehaviourExtension::StartTask(*this, "warm_up_resources", WarmUpResourcesRoutine(Manager()));

    const auto& tutorials = *Manager().ProgressManager().CurrentProgress().Tutorials;
    co_yield _audioManager->LoadCommonSounds(!tutorials.IsTutorialCompleted(TutorialType::Onboarding));
    co_yield RunSteps(StartUpStage::Loading);
    co_yield NextFrame();
    co_yield AskForTermsOfService();
    for (const StartUpStage stage : {StartUpStage::Legal, StartUpStage::Tracking, StartUpStage::DeepLink}) {
        co_yield RunSteps(stage);
    }
    while (!IsReadyToGoOn()) co_yield NextFrame();
    Manager().StartFirstActivity();
}

// A step that opens something has ended the sequence with that: its next yield is its last.
Routine ReconnectActivity::RunSteps(StartUpStage stage) {
    // The loop holds references into the list across yields, so no step may be added while it
    // runs: a growing vector moves its entries.
    for (const auto& [stepStage, step] : StartUpSteps) {
        if (stepStage != stage) continue;
        while (!IsReadyToGoOn()) co_yield NextFrame();
        co_yield step(*this);
    }
}

Routine ReconnectActivity::AskForTermsOfService() {
    const RealTimer timer = RealTimer::Start();
    // A continue also passes through the co_yield in the loop's head, so each undecided round
    // takes one frame. Frames in which the screen is not ready count towards the 15 seconds too.
    for (;; co_yield NextFrame()) {
        if (!IsReadyToGoOn()) continue;
        if (Manager().ProgressManager().CurrentProgress().HasAcceptedCurrentTerms()) co_return;
        // A login may bring another account, which has accepted them.
        if (!IsLoggingInSocially() || timer.ElapsedMillis() >= MaxSocialLoginWaitTimeMillis) break;
    }
    // Fires even if no login was running. A true second value means that the time ran out with the
    // login still open.
    AppFlow::WaitedForLogin.Fire(timer.ElapsedMillis(), IsLoggingInSocially());
    if (IsLoggingInSocially()) {
        Logging::LogInfo("Waiting for social login to complete timed out, showing Terms of Service popup.");
    }
    ShowTermsOfServiceDialog(Manager(), Manager().ProgressManager().CurrentProgress().AcceptedTermsLastVersion == 0);
}

bool ReconnectActivity::IsDiskFull() {
    const std::string path = engine::Folders::Private() + "/storage_test.bin";
    bool full = false;
    try {
        // Tries a real write of 1 MiB (0x100000 is 1,048,576 bytes). A failure that throws a
        // standard exception counts as a full disk, whatever its cause.
        morvik::WriteFile(path, std::string(0x100000, '\0'));
    } catch (const std::exception& error) {
        engine::EngineLog::Write(LogKind::Error, std::string("Out of storage test positive, reason ") + error.what());
        full = true;
    }
    std::remove(path.c_str());
    return full;
}

}  // namespace morvik
