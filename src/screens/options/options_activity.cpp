/*
 * Runs the options screen: the activity holds the actions and the view shows their outcome. Enter
 * creates the view, prepares it and then subscribes to sign-in, sign-out and data-sharing events.
 * A tap on a switch goes from the view to the activity, which changes UserSettings and the service
 * behind it; the view then reads the settings back to redraw. Account, language and privacy texts
 * are redrawn the same way, from the current state of their services. Both classes keep their
 * subscriptions in a vector and drop them on leaving or disabling, since the handlers hold a raw
 * this.
 */
#include "screens/options/options_activity.h"

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/registry.h"
#include "client/services/achievements/achievements_helper.h"
#include "client/services/adverts/video_ads_manager.h"
#include "client/services/common_utils.h"
#include "client/services/notifications/notification_helper.h"
#include "client/services/support/helpshift_manager.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "client/session/server_settings.h"
#include "core/support/build_info.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/options/accounts/account_dialogs.h"
#include "screens/options/accounts/facebook_login_helper.h"
#include "screens/options/accounts/facebook_views.h"
#include "screens/options/accounts/social_login_helper.h"
#include "screens/options/openers.h"
#include "screens/social/chat/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/startup/language_picker_dialog.h"
#include "screens/startup/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/audio_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

// The handles listed here are not assigned anywhere in the class, so a new widget has to be both
// declared in the header and named here. _activity, _language and _subscriptions are absent
// because code sets them at run time.
COMPONENT_FIELDS(OptionsViewController) = {
    FIELD(_activityLayout),
    FIELD(_tabs),
    FIELD(_settings),
    FIELD(_support),
    FIELD(_about),
    FIELD(_accountCode),
    FIELD(_versionInfo),
    FIELD(_linkAccountText),
    FIELD(_sfxButton),
    FIELD(_musicButton),
    FIELD(_pushNotificationsButton),
    FIELD(_languagePickerButton),
    FIELD(_colorBlindModeButton),
    FIELD(_linkBetweenOsButton),
    FIELD(_linkBetweenOsHint),
    FIELD(_importProgressFromProduction),
    FIELD(_googlePlayButton),
    FIELD(_socialLoginInfoButton),
    FIELD(_facebookButton),
    FIELD(_supportButton),
    FIELD(_announcementsButton),
    FIELD(_reportBugButton),
    FIELD(_shareIdeaButton),
    FIELD(_blockedPlayersButton),
    FIELD(_recentActivityButton),
    FIELD(_deleteAccount),
    FIELD(_privacyPolicyButton),
    FIELD(_termsButton),
    FIELD(_ccpaButton),
    FIELD(_tcfConsentButton),
};

// The list is empty because Enter obtains _view through InstantiateView.
COMPONENT_FIELDS(OptionsActivity) = {};

namespace {

// Looks the service up in the registry on each call and returns a reference to the registered
// object, so callers work on the shared instance and not on a copy.
template <class T>
T& AppService() {
    return Registry::Instance().Get<T>();
}

// Owner is the button's own object and its parent is the whole row, so whatever else sits in the
// row disappears together with the button.
void ShowRowOf(GenericButton& button, bool shown) { button.Owner().Parent()->SetActive(shown); }

// Writes the new volume through the reference and also returns it, so the stored setting and the
// audio call get the same value. The earlier level is not kept: 0.4 becomes 0, and the next switch
// gives 1.
float SwitchVolume(float& volume) { return volume = volume > 0 ? 0 : 1; }

}  // namespace

// ---- the screen ----

void StartOptionsActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<OptionsActivity>()); }

// The view must exist before Prepare, and Prepare must have set its _activity before the view is
// enabled, or OnEnabled returns without wiring a button. The handlers subscribed afterwards use
// _view directly and rely on it being there.
void OptionsActivity::Enter() {
    InstantiateView(_view);
    _view->Prepare(*this);
    Activity::Enter();
    SocialLoginHelper& login = AppService<SocialLoginHelper>();
    _subscriptions.push_back(login.OnSignInSuccess.Subscribe([this] { OnSocialSignIn(); }));
    _subscriptions.push_back(login.OnSignOut.Subscribe([this] { _view->RefreshAccountTexts(); }));
    _subscriptions.push_back(
        Manager().ProgressManager().OnDataSharingSettingsChanged.Subscribe([this] { _view->RefreshDataSharing(); }));
}

// Clearing the vector ends the subscriptions. Without it a sign-in after leaving would still reach
// this activity, and entering again would add a second set of handlers.
void OptionsActivity::Leave() {
    Activity::Leave();
    _subscriptions.clear();
}

// The debug switch alone is enough. Otherwise two conditions must both hold: the configuration
// enables the act, and the server connection reports that this player falls under it. With the
// feature enabled but the connection flag false, the result is false.
bool OptionsActivity::IsUnderCaliforniaConsumerPrivacyAct() {
    const LegalConfiguration& legal = *Manager().Configurations().LogicConfiguration()->Legal;
    return legal.DebugForceCaliforniaConsumerPrivacyActForAllUsers ||
           (legal.CaliforniaConsumerPrivacyActEnabled &&
            Manager().Connector().ConnectionBasedConfig().UnderCaliforniaConsumerPrivacyAct);
}

// All three conditions are needed: the connection places the player under TCF, the consent service
// has started, and no first consent is still to be collected. The button changes a choice already
// made, so it stays hidden while that choice is outstanding. Prepare asks once, so a later change
// shows when the screen is next entered.
bool OptionsActivity::CanEnableTcfConsentButton() {
    const VideoAdsManager& adverts = AppService<VideoAdsManager>();
    return Manager().Connector().ConnectionBasedConfig().UnderTcf && adverts.ConsentServiceStarted() &&
           !adverts.ShouldCollectConsent();
}

// SwitchVolume runs first as the argument, so the setting is already updated when the audio layer
// receives the value.
void OptionsActivity::ToggleSfx() { ZorAudio::SetSfxVolume(SwitchVolume(UserSettings::Settings().SfxVolume)); }

void OptionsActivity::ToggleMusic() {
    ZorAudio::SetMusicVolume(SwitchVolume(UserSettings::Settings().MusicVolume));
    AppService<AudioManager>().UpdatePlaylist();  // what was asked for in silence was never loaded
}

// The reference points into the stored settings, so flipping it changes the setting itself, and
// the helper is then told the new value.
void OptionsActivity::TogglePushNotifications() {
    bool& enabled = UserSettings::Settings().PushNotificationsEnabled;
    enabled = !enabled;
    AppService<NotificationHelper>().EnableNotifications(enabled);
}

// When no one is logged in, the request is remembered in the flag and a sign-in is started.
// OnSocialSignIn then calls this method again, which this time takes the first branch.
void OptionsActivity::ShowAchievements() {
    SocialLoginHelper& login = AppService<SocialLoginHelper>();
    if (login.IsLoggedIn()) return AppService<AchievementsHelper>().ShowAchievements();
    // Set before the sign-in starts, so that a success reported during the call itself would still
    // find the request.
    _showAchievementsOnNextLogin = true;
    login.ForceSignIn(false);
    _view->RefreshAccountTexts();
}

void OptionsActivity::OnSocialSignIn() {
    _view->RefreshAccountTexts();
    // The flag is reset before ShowAchievements runs, because that method may set it again if the
    // login is not yet usable. Resetting it afterwards would lose the new request. A sign-in that
    // was not asked for through the achievements button finds false and opens nothing.
    if (std::exchange(_showAchievementsOnNextLogin, false)) ShowAchievements();
}

void OptionsActivity::OnFacebookButtonPressed() {
    using State = FacebookSocialLoginHelper::State;
    FacebookSocialLoginHelper& network = AppService<FacebookSocialLoginHelper>();
    // A logged-in player is signed out. In any state other than LoggedIn and NotLoggedIn the press
    // is ignored, so a second tap cannot start another sign-in on top of one under way.
    if (network.CurrentState() == State::LoggedIn) return network.SignOut();
    if (network.CurrentState() != State::NotLoggedIn) return;
    // A player who has already had the Facebook reward goes straight to signing in; one who has
    // not sees the connect dialog first.
    Manager().ProgressManager().CurrentProgress().Shop->FacebookRewardReceived ? network.SignIn()
                                                                               : ShowFacebookConnectDialog(Manager());
}

// ---- the view ----

void OptionsViewController::Prepare(OptionsActivity& activity) {
    // Everything below that asks the activity, RefreshDataSharing included, depends on this
    // handle, so it is set first.
    _activity = activity;
    ActivityManager& manager = activity.Manager();
    _tabs->Prepare({TabType::OptionsSettings, TabType::OptionsSupport, TabType::OptionsAbout});
    // The device id is wrapped against bidirectional reordering, which in a right-to-left language
    // could show its characters in a different order from the one support needs.
    _accountCode->SetFormatKey("options.account", L(Language::PreventBidiMangling(manager.Connector().DeviceId())));
    _versionInfo->SetFormatKey("options.version", L(BuildInfo::FullVersion()));

    const auto& client = *manager.Configurations().ClientConfiguration();
    // Row visibility is decided here once per entry. A row that is hidden keeps its button and its
    // handler, so BindSettings and BindSupportAndAbout need no checks of their own.
    ShowRowOf(*_colorBlindModeButton, client.ColorBlindModeEnabled);
    ShowRowOf(*_recentActivityButton, client.RecentActivityEnabled);
    ShowRowOf(*_importProgressFromProduction, BuildInfo::IsBeta);
    ShowRowOf(*_ccpaButton, activity.IsUnderCaliforniaConsumerPrivacyAct());
    ShowRowOf(*_tcfConsentButton, activity.CanEnableTcfConsentButton());
    // L marks text to be shown as it stands, unlike the plain strings passed elsewhere, which are
    // translation keys.
    _importProgressFromProduction->SetContents({L("Import Progress")});
    if (ServerSettings::Current().IsOwn) _linkBetweenOsHint->SetKey("options.row.transfer.hint.own_server");
    RefreshToggles();
    RefreshDataSharing();
}

// Runs each time the view is enabled. Click handlers are simply assigned anew, whereas
// subscriptions are appended and therefore have to be cleared in OnDisabled.
void OptionsViewController::OnEnabled() {
    if (!_activity) return;
    _activityLayout->SetCloseButtonAction([this] { _activity->Close(); });
    BindSettings();
    BindSupportAndAbout();
    _subscriptions.push_back(_tabs->OnTabSwitched.Subscribe([this](TabType tab) {
        _settings->SetActive(tab == TabType::OptionsSettings);
        _support->SetActive(tab == TabType::OptionsSupport);
        _about->SetActive(tab == TabType::OptionsAbout);
    }));
    _subscriptions.push_back(Language::LanguageChanged.Subscribe([this] { OnLanguageChanged(); }));
    // Comes after the subscription above so that the handler is in place for this first switch and
    // can leave the settings tab as the one visible page.
    _tabs->SwitchTab(TabType::OptionsSettings);
    RefreshAccountTexts();
    RefreshLanguage();
}

// The three switches share one wrapper, which calls the given activity method and then redraws the
// toggles. The inner lambda copies the member pointer, so it stays valid after the wrapper goes
// out of scope.
void OptionsViewController::BindSettings() {
    const auto toggling = [this](void (OptionsActivity::*toggle)()) {
        return [this, toggle] {
            ((*_activity).*toggle)();
            RefreshToggles();
        };
    };
    _sfxButton->OnClick = toggling(&OptionsActivity::ToggleSfx);
    _musicButton->OnClick = toggling(&OptionsActivity::ToggleMusic);
    _pushNotificationsButton->OnClick = toggling(&OptionsActivity::TogglePushNotifications);

    // Capturing this reference by reference binds to the manager itself and not to the local name,
    // so the handlers may outlive this method as long as the manager lives.
    ActivityManager& open = _activity->Manager();
    _languagePickerButton->OnClick = [&open] { ShowLanguagePickerDialog(open); };
    _colorBlindModeButton->OnClick = [&open] { ShowColorBlindModeDialog(open); };
    _linkBetweenOsButton->OnClick = [&open] { ShowLinkBetweenOSDialog(open); };
    _importProgressFromProduction->OnClick = [&open] { ShowImportProgressFromProductionDialog(open); };
    _googlePlayButton->OnClick = [this] { _activity->ShowAchievements(); };
    _facebookButton->Button().OnClick = [this] { _activity->OnFacebookButtonPressed(); };
    _socialLoginInfoButton->OnClick = [this, &open] {
        open.ShowInformationBox("options.linkaccount.label", WayToAnotherDevice("options.linkaccount.info.googleplay"),
                                _socialLoginInfoButton->Transform());
    };
}

void OptionsViewController::BindSupportAndAbout() {
    ActivityManager& open = _activity->Manager();
    HelpshiftManager& support = AppService<HelpshiftManager>();
    // Fetches the configuration at the moment of the tap, so a configuration replaced while the
    // screen is open is the one used. The handlers copy this small lambda, since the local one
    // ends with the method.
    const auto rules = [&open] { return open.Configurations().LogicConfiguration(); };
    _supportButton->OnClick = [&support] { support.OpenSupport(); };
    _announcementsButton->OnClick = [&support] { support.OpenAnnouncements(); };
    _reportBugButton->OnClick = [&support] { support.ReportBug(); };
    _deleteAccount->OnClick = [&support, rules] { support.OpenPage(rules()->AccountDeletionHelpshiftPage); };
    _shareIdeaButton->OnClick = [rules] { CommonUtils::OpenURL(rules()->ShareIdeaUrl.value_or("")); };
    _blockedPlayersButton->OnClick = [&open] { ShowBlockedPlayersDialog(open); };
    _recentActivityButton->OnClick = [&open] { ShowRecentActivityDialog(open); };

    _privacyPolicyButton->OnClick = [rules] { CommonUtils::OpenPrivacyPolicy(*rules()->Legal); };
    _termsButton->OnClick = [rules] { CommonUtils::OpenTermsOfService(*rules()->Legal); };
    _ccpaButton->OnClick = [&open] { ShowCCPADialog(open); };
    _tcfConsentButton->OnClick = [] { AppService<VideoAdsManager>().ShowConsentModifyPopup(); };
}

// Reads the stored settings and not the last tap, so the switches cannot drift from what is saved.
// Any volume above zero counts as on: 0.3 and 1 look the same.
void OptionsViewController::RefreshToggles() {
    const SettingsObject& settings = UserSettings::Settings();
    _sfxButton->SetToggle(settings.SfxVolume > 0);
    _musicButton->SetToggle(settings.MusicVolume > 0);
    _pushNotificationsButton->SetToggle(settings.PushNotificationsEnabled);
}

// One optional decides the label, the button text and its style together, so they always agree.
// With an account the button leads to achievements, without one it offers the sign-in in green.
void OptionsViewController::RefreshAccountTexts() {
    const std::optional<SocialCredentials>& account = AppService<SocialLoginHelper>().SocialCredentials;
    _linkAccountText->SetKey(
        account ? TextKey::Format("options.linkaccount.signedinas", L(DisableMarkup(account->PlayerName)))
                : TextKey("options.linkaccount.label"));
    _googlePlayButton->SetContents({account ? "options.button.achievements" : "options.button.sign_in"});
    _googlePlayButton->SetStyle(account ? ButtonStyle::Normal : ButtonStyle::Green);
}

void OptionsViewController::RefreshDataSharing() {
    // The stored flag is the opposite of what the button expresses. With NoSaleOfPersonalInfo
    // false, sharing is on and the ordinary key is used; with true, the button offers to enable
    // it.
    const bool isDataSharingOn = !_activity->Manager().ProgressManager().CurrentProgress().NoSaleOfPersonalInfo;
    _ccpaButton->SetContents({isDataSharingOn ? "options.button.ccpa" : "options.button.ccpa_enable"});
}

void OptionsViewController::RefreshLanguage() {
    _language = Language::Current();
    LanguagePickerDialog::SetLanguageButtonContents(*_languagePickerButton, _language);
}

// The stored _language is compared first, so a change event for the same language does not drop
// the chat connection. RefreshLanguage then updates _language, and the chat language is saved
// before the reconnect so that the new connection can use it.
void OptionsViewController::OnLanguageChanged() {
    if (_language == Language::Current()) return;  // only its texts or letters are new
    RefreshLanguage();
    UserSettings::SetChatLanguage(_language);
    _activity->Manager().Connector().Chat().ReconnectChatService("language_change", true);
}

}  // namespace morvik
