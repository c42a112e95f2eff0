/*
 * Offers a supply drop on the base screen in return for watching an advert. The building refreshes
 * itself each frame from the player's count of due views and the state of the adverts, and a click
 * opens the dialog. The dialog closes itself before it starts the advert, and the callback of the
 * advert then has the game progress grant the drop. Time passes between these stages, so each
 * checks again that a view is still due.
 */
#include "screens/base/adverts/mystic_vision.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/adverts/video_ads_manager.h"
#include "client/services/analytics/analytics_manager.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(MysticVisionBuilding) = {
    FIELD(_parent),    FIELD(_nopeIcon),   FIELD(_button),           FIELD(_pictureButton),
    FIELD(_timerText), FIELD(_popupSound), INJECT(_videoAdsManager),
};

COMPONENT_FIELDS(MysticVisionDialog) = {
    FIELD(_watchButton), FIELD(_tokenButton),      FIELD(_refillButton),
    FIELD(_goldButton),  INJECT(_activityManager), INJECT(_videoAdsManager),
};

namespace {

constexpr const char* NotAvailableKey = "mysticvision.notavailable";

// The validity test comes first, so that the progress is not read when there is none.
bool IsViewDue(const GameProgressManager& game) {
    return game.HasValidGameProgress() && game.CurrentProgress().VideoAds.GetCurrentAmount() > 0;
}

void GrantSupplyDrop(ActivityManager& manager, AdNetworkId network) {
    // Tracked before the checks below, so a watched advert counts in the analytics even when no
    // drop is granted.
    AnalyticsManager::TrackVideoAdView();
    GameProgressManager& game = manager.ProgressManager();
    // The session has ended during the advert, say: the view is still to be had.
    if (!IsViewDue(game) || game.MustWait()) return;
    if (!manager.ArePopupsAllowed()) {
        // The view is used up all the same, but with an empty callback, as there is no dialog to
        // fill.
        return game.ViewVideoAd(network, AdPlacement::MysticVision, {});  // shown later
    }
    BaseActivity& base = manager.Screen<BaseActivity>();
    if (manager.CurrentActivity() == &base) base.PreventCollectButtonClicks = true;
    // The dialog opens without rewards and is filled when the operation comes back. It is held by
    // a handle, which the callback tests, because it may be gone by then; the collect clicks are
    // released in either case.
    const engine::Handle<CollectBundleItemsDialog> dialog =
        &ShowCollectBundleItemsDialog(manager, "mysticvision.completed", {}, {}, "common.rewardgiven", true,
                                      CollectItemsDialogStyle::Mystic, false, false);
    game.ViewVideoAd(network, AdPlacement::MysticVision, [dialog, &base](const ViewVideoAdOperation& operation) {
        if (dialog) dialog->RevealRewards(operation.EntitiesReceived, "common.empty");
        base.PreventCollectButtonClicks = false;
    });
}

}  // namespace

// ---- the building ----

void MysticVisionBuilding::Prepare(BaseActivity& activity) {
    // Injection and _activity must be in place before SetVisibility, which updates the display at
    // once and uses both.
    EnsureInjection();
    _activity = &activity;
    // _button is hidden while the player waits. The picture shares its handler, and a click on it
    // then shows the notification that nothing is available.
    _button->OnClick = _pictureButton->OnClick = [this] { OnClick(); };
    SetVisibility(true);
}

void MysticVisionBuilding::SetVisibility(bool shown) {
    _shown = shown;
    UpdateMysticVisionBuildingUi();
}

void MysticVisionBuilding::UpdateMysticVisionBuildingUi() {
    // Frames can come before Prepare has set _activity, or while no valid progress is loaded; the
    // display is then left as it is.
    if (!_activity || !_activity->GameProgressManager().HasValidGameProgress()) return;
    _parent->SetActive(_shown && _activity->OnboardingCompleted() && _videoAdsManager->AdsEnabled());
    if (!_parent->Active()) return;

    const bool due = IsViewDue(_activity->GameProgressManager());
    _timerText->Owner().Parent()->SetActive(!due);
    _button->Owner().SetActive(due);
    // Marks a view that is due but has no advert to show. During the wait the timer is shown
    // instead.
    _nopeIcon->SetActive(due && !_videoAdsManager->HasAdsToShow());
    const int64_t seconds = due ? 0 : _activity->Progress().VideoAds.GetSecondsToNextUpdate();
    // The text is set only when the second changes. If the last value is 0 and 120 seconds remain,
    // exchange returns 0 and the text is written; on the next frame it returns 120 and the text is
    // left alone.
    if (seconds > 0 && std::exchange(_lastSecondsToNextUnit, seconds) != seconds) {
        _timerText->SetFriendlyTime(seconds, 2);
    }
}

void MysticVisionBuilding::OnClick() {
    // Clicks during an advert are dropped without a notification.
    if (_videoAdsManager->WatchingAd()) return;
    ActivityManager& manager = _activity->Manager();
    if (!IsViewDue(manager.ProgressManager()) || !_videoAdsManager->HasAdsToShow()) {
        return manager.ShowLightweightNotification(NotAvailableKey);
    }
    ZorAudio::PlaySound(_popupSound);
    ShowMysticVision(manager);
}

// ---- the dialog ----

void ShowMysticVision(ActivityManager& screens) {
    screens.ShowDialogWithoutButtons({}, screens.MakeDialog<MysticVisionDialog>(), DialogType::Normal);
}

void MysticVisionDialog::OnEnabled() {
    // The title and message are captured by copy because the click comes after this call has
    // returned. The button is captured by reference, and its transform is passed along with the
    // information box.
    const auto explain = [this](CustomButton& button, TextKey title, TextKey message) {
        button.OnClick = [this, &button, title, message] {
            _activityManager->ShowInformationBox(title, message, button.Transform());
        };
    };
    const std::string refill = "refill_energy_pve_full";
    explain(*_tokenButton, "items.name.lottery_basic", "items.description.lottery_basic");
    explain(*_refillButton, Language::GetItemNameKey(refill),
            _activityManager->Configurations().GetItemDescription(refill));
    explain(*_goldButton, "resources.name.gold", "resources.description.gold");
    _watchButton->SetContents({CommonIcons::GetIcon(IconType::PlayVideo), "mysticvision.watch"});
    _watchButton->OnClick = [this] { ShowAd(); };
}

void MysticVisionDialog::ShowAd() {
    // Both managers are taken before Close, so that nothing after it reads the members of the
    // closed dialog. The advert's callback captures the manager and not the dialog for the same
    // reason.
    ActivityManager& manager = *_activityManager;
    VideoAdsManager& adverts = *_videoAdsManager;
    Close();
    // Checked again although OnClick has done so, since the dialog may have been open for a while.
    if (!adverts.HasAdsToShow() || !IsViewDue(manager.ProgressManager())) {
        return manager.ShowLightweightNotification(NotAvailableKey);
    }
    if (manager.ProgressManager().MustWait()) return;  // nobody watches an advert in vain
    adverts.Show([&manager](AdNetworkId network) { GrantSupplyDrop(manager, network); });
}

}  // namespace morvik
