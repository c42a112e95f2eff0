/*
 * Decides whether the player has to wait for bundles, and runs that wait. The opener either fires
 * the callback at once or pushes the screen, which keeps the callback, and starts the downloads.
 * The view reads the progress from the bundle manager on each frame, while the screen listens for
 * failure and completion. When all is there it reports the time waited and closes with the
 * callback.
 */
#include "screens/startup/downloading_assets_activity.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "core/support/clock.h"
#include "engine/layout/slider.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/startup/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(DownloadAssetsViewController) = {
    FIELD(_progressBar),
    FIELD(_downloadSize),
};

COMPONENT_FIELDS(DownloadingAssetsActivity) = {
    INJECT(_assetBundlesManager),
};

void DownloadAssetsViewController::OnFrame() {
    const AssetBundlesManager& bundles = AssetBundlesManager::Instance();
    _progressBar->SetValue(bundles.CurrentDownloadProgress);
    _downloadSize->Owner().SetActive(bundles.TotalDownloads > 0);
    _downloadSize->SetFormatKey("common.value_and_max", bundles.FinishedDownloads, bundles.TotalDownloads);
}

// A new player is never held up: what the first minutes need ships with the app.
bool StartDownloadingAssetsActivityIfNeeded(ActivityManager& screens, std::function<void()> onFinished) {
    AssetBundlesManager& bundles = AssetBundlesManager::Instance();
    const TutorialsState& tutorials = *screens.ProgressManager().CurrentProgress().Tutorials;
    // Both tutorials must be done: a player with only Onboarding behind them goes on even while
    // bundles are pending.
    const bool needed = tutorials.IsTutorialCompleted(TutorialType::Onboarding) &&
                        tutorials.IsTutorialCompleted(TutorialType::MiniGamesTutorial) &&
                        (bundles.DownloadInProgress() || bundles.HasPendingDownloads());
    if (!needed) {
        Fire(onFinished);
        return false;
    }
    DownloadingAssetsActivity& screen = screens.Screen<DownloadingAssetsActivity>();
    // The lambda borrows `onFinished`, so it has to run before this function returns.
    screens.PushActivity(screen, [&] { screen.Prepare(onFinished); });
    // Started after the push, so that a quick end or failure does not come before the screen.
    bundles.StartDownloadsIfNeeded();
    return true;
}

void DownloadingAssetsActivity::Prepare(std::function<void()> onFinished) {
    InstantiateView(_view);
    _finishedAction = std::move(onFinished);
}

void DownloadingAssetsActivity::Enter() {
    Activity::Enter();
    // Unscaled, so that a slowed or halted game clock does not falsify the wait.
    _activityStartTime = Clock::Current().UnscaledTime();
    _subscriptions = {
        _assetBundlesManager->OnDownloadFailure.Subscribe([this](const std::string&) { ShowErrorDialog(); }),
        _assetBundlesManager->OnDownloadFinished.Subscribe([this] { Finish(); }),
    };
}

void DownloadingAssetsActivity::Leave() {
    Activity::Leave();
    // A late event must not close the screen again or open its dialog over another one.
    _subscriptions.clear();
}

// The wait cannot be skipped, so back leads out of the app instead of to the screen below.
bool DownloadingAssetsActivity::HandleBackAction() {
    Manager().ExecuteAndroidQuit();
    return true;
}

void DownloadingAssetsActivity::Finish() {
    // The fraction is cut off: 12.9 is reported as 12.
    AppFlow::WaitedForDownloads.Fire(static_cast<int32_t>(Clock::Current().UnscaledTime() - _activityStartTime));
    // The action is taken out of the field first, so it cannot be handed over twice.
    Close(std::exchange(_finishedAction, {}));
}

void DownloadingAssetsActivity::ShowErrorDialog() {
    const auto tryAgain = Manager().CloseThen([this] {
        // A download may have begun again while the dialog stood open, and then no second start is
        // asked for.
        if (!_assetBundlesManager->DownloadInProgress()) _assetBundlesManager->StartDownloads(true);
    });
    Manager().ShowSimpleDialog("DownloadError", "download.error.title", "download.error.message",
                               DialogType::DecisionNeeded, {{"button.ok", tryAgain}});
}

}  // namespace morvik
