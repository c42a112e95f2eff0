/*
 * Shows the state of the social network connection and leads the player through connecting and
 * collecting the reward. The button redraws itself from two sources, the login helper's state and
 * the player's progress, whenever either reports a relevant change. One dialog class serves both
 * before and after connecting, with a flag choosing its texts and its visible button. Connecting
 * is handed to the login helper, whose progress returns to the button through OnStateChange and
 * not through the dialog.
 */
#include "screens/options/accounts/facebook_views.h"

#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/inject.h"
#include "client/services/common_utils.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/facebook_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/resource_type.h"
#include "screens/options/accounts/facebook_login_helper.h"
#include "screens/options/accounts/social_client_configuration.h"
#include "screens/options/accounts/social_login_helper.h"
#include "screens/options/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(FacebookButton) = {
    FIELD(_button),     FIELD(_statusText),       FIELD(_rewardObjects),
    FIELD(_rewardGems), INJECT(_progressManager), INJECT(_facebookSocialLoginHelper),
};

COMPONENT_FIELDS(FacebookConnectDialog) = {
    FIELD(_connectButton),
    FIELD(_collectButton),
    FIELD(_message),
    FIELD(_gemReward),
    FIELD(_reminderText),
    INJECT(_activityManager),
    INJECT(_socialLoginHelper),
    INJECT(_facebookSocialLoginHelper),
};

COMPONENT_FIELDS(FacebookLikeUsDialog) = {FIELD(_visitButton)};

void FacebookButton::OnEnabled() {
    _subscriptions.push_back(_facebookSocialLoginHelper->OnStateChange.Subscribe([this] { Refresh(); }));
    _subscriptions.push_back(
        _progressManager->PendingOperationApplied.Subscribe([this](const PendingOperation& operation) {
            // Whether the reward is still on offer depends on the progress, so the operation that
            // concerns it calls for a redraw; others are ignored.
            if (operation.OperationType() == PendingOperationType::FacebookReward) Refresh();
        }));
    // Changes made while the button was disabled were not heard, as OnDisabled drops the
    // subscriptions, so it catches up here.
    Refresh();
}

void FacebookButton::Refresh() {
    using enum FacebookSocialLoginHelper::State;
    const auto state = _facebookSocialLoginHelper->CurrentState();
    // A tap makes sense in the two settled states alone; during initialization or a running login
    // it would cut across what is under way.
    _button->SetInteractable(state == NotLoggedIn || state == LoggedIn);
    // Below this, progress is read, so without it the texts and the reward stay as they were. The
    // line above has already set whether the button can be tapped.
    if (state == NotInitialized || state == Initializing || !_progressManager->HasValidGameProgress()) return;

    const GameProgress& progress = _progressManager->CurrentProgress();
    // The offer disappears as soon as a login starts and comes back if it fails, as long as the
    // reward has not been received.
    const bool offersReward = state == NotLoggedIn && !progress.Shop->FacebookRewardReceived;
    _rewardObjects->SetActive(offersReward);
    _rewardGems->SetText("+" + std::to_string(progress.Config->Facebook->ConnectGoldReward));
    _button->SetStyle(offersReward ? ButtonStyle::Green : ButtonStyle::Normal);
    if (state == LoggedIn) {
        _button->SetContents({"button.facebook_disconnect"});
        // The user can be read without a test: the helper sets it before it reports LoggedIn. The
        // name comes from outside, so its markup is disabled.
        _statusText->SetFormatKey("facebook.status.connected",
                                  L(DisableMarkup(_facebookSocialLoginHelper->User->Name)));
    } else {
        _button->SetContents({state == LoggingIn ? "common.connecting" : "button.facebook_connect"});
        _statusText->SetKey(offersReward ? "facebook.getrewards" : "facebook.status.disconnected");
    }
}

// ---- connecting ----

void ShowFacebookConnectDialog(ActivityManager& screens) {
    FacebookConnectDialog& dialog = screens.MakeDialog<FacebookConnectDialog>();
    dialog.ConfigureContent(false);
    screens.ShowDialogWithoutButtons("dialog.facebook.title", dialog, DialogType::Normal);
}

void ShowFacebookRewardDialog(ActivityManager& screens) {
    FacebookConnectDialog& dialog = screens.MakeDialog<FacebookConnectDialog>();
    // Content comes before showing; with true this also reserves the gems.
    dialog.ConfigureContent(true);
    screens.ShowDialogWithoutButtons("facebook.connected", dialog, DialogType::DecisionNeeded);
}

void FacebookConnectDialog::ConfigureContent(bool giveReward) {
    GameProgressManager& game = _activityManager->ProgressManager();
    // Kept in a field, so that the amount shown, reserved and later animated is the same even if
    // the configuration changes meanwhile. A reward of 50 reads "+50".
    _rewardValue = game.CurrentProgress().Config->Facebook->ConnectGoldReward;
    _gemReward->SetText("+" + std::to_string(_rewardValue));
    _message->SetKey(giveReward ? "dialog.facebook.thanks" : "dialog.facebook.message");
    // The reminder concerns the other login, that of SocialLoginHelper, and is hidden once the
    // player is signed in there.
    _reminderText->Owner().SetActive(!_socialLoginHelper->IsLoggedIn());
    _connectButton->Owner().SetActive(!giveReward);
    _connectButton->OnClick = [this] { Connect(); };
    _collectButton->Owner().SetActive(giveReward);
    _collectButton->OnClick = [this] { AnimateRewardAndClose(); };
    // Sets the reward aside in the visible progress until AnimateRewardAndClose releases it; the
    // plain offer has nothing to reserve.
    if (giveReward) game.VisibleProgress().GetGemReserveSlot(_rewardValue);
}

void FacebookConnectDialog::Connect() {
    _connectButton->SetInteractable(false);
    // SignIn changes the state and so runs listeners before it returns, and one of them could take
    // this dialog down. The handle shows whether it still exists. The dialog closes without
    // waiting for the login's outcome.
    const engine::Handle dialog(*this);
    _facebookSocialLoginHelper->SignIn();
    if (dialog) dialog->Close();
}

void FacebookConnectDialog::AnimateRewardAndClose() {
    // A second tap during the animation must not collect again.
    _collectButton->OnClick = nullptr;
    // Released before the animation starts, so the gems that arrive are no longer held back. This
    // frees all reservations, not just the one made here.
    _activityManager->ProgressManager().VisibleProgress().ReleaseAll();
    ZorAudio::PlaySound("ui_collect_valuable");
    // The gems start from the reward text, so the dialog stays open until the animation ends. The
    // handle covers the case that it has been closed by then.
    _activityManager->AnimateResource(ResourceType::Gold, _rewardValue, _gemReward.Get(), &_gemReward->Transform(),
                                      0.5f, 1, [dialog = engine::Handle(*this)] {
                                          if (dialog) dialog->Close();
                                      });
}

// ---- the game's page ----

void ShowFacebookLikeUsDialog(ActivityManager& screens) {
    screens.ShowDialogWithoutButtons("dialog.likeus.title", screens.MakeDialog<FacebookLikeUsDialog>(),
                                     DialogType::Normal);
}

void FacebookLikeUsDialog::OnEnabled() {
    _visitButton->OnClick = [this] {
        // The page opens from the callback given to Close, which captures nothing of the dialog.
        // The link is read at the tap, so it is the one configured at that moment.
        Close([] { CommonUtils::OpenURL(SocialClientConfiguration::Get().FacebookLink); });
    };
}

}  // namespace morvik
