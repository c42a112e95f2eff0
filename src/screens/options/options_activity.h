/*
 * Declares the options screen as two cooperating parts: an activity that owns the state and
 * actions, and a view that owns the widgets. They hold handles to each other; the activity fills
 * its own on Enter and hands itself to the view in Prepare. The public refresh methods of the view
 * let the activity report a change without knowing which widgets are affected.
 */
#pragma once

#include <string>
#include <vector>

#include "rules/state/language_type.h"
#include "ui/stack/activity.h"

namespace morvik {

class ActivityLayout;
class FacebookButton;
class GenericButton;
class OptionsActivity;
class StyledText;
class Tabs;
class ToggleButton;

// Three tabs of rows. A row's button is its child, and a row that does not apply is hidden.
class OptionsViewController : public engine::Component {
public:
    // Has to run before the view is enabled, because OnEnabled does nothing while _activity is
    // empty.
    void Prepare(OptionsActivity& activity);
    void RefreshAccountTexts();
    void RefreshDataSharing();

protected:
    void OnEnabled() override;
    // Balances the subscriptions added in OnEnabled; without it each new enabling would make a tab
    // or language change run its handler once more.
    void OnDisabled() override { _subscriptions.clear(); }

private:
    void RefreshToggles();
    void RefreshLanguage();
    void BindSettings();
    void BindSupportAndAbout();
    void OnLanguageChanged();

    engine::Handle<OptionsActivity> _activity;
    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<Tabs> _tabs;
    engine::Handle<engine::Object> _settings, _support, _about;
    engine::Handle<StyledText> _accountCode, _versionInfo, _linkAccountText, _linkBetweenOsHint;
    engine::Handle<ToggleButton> _sfxButton, _musicButton, _pushNotificationsButton;
    engine::Handle<GenericButton> _languagePickerButton, _colorBlindModeButton, _linkBetweenOsButton,
        _importProgressFromProduction;
    engine::Handle<GenericButton> _googlePlayButton, _socialLoginInfoButton;
    engine::Handle<FacebookButton> _facebookButton;
    engine::Handle<GenericButton> _supportButton, _announcementsButton, _reportBugButton, _shareIdeaButton;
    engine::Handle<GenericButton> _blockedPlayersButton, _recentActivityButton, _deleteAccount;
    engine::Handle<GenericButton> _privacyPolicyButton, _termsButton, _ccpaButton, _tcfConsentButton;
    // Holds the language last shown, which OnLanguageChanged compares with the current one. It
    // stays Undefined until the first RefreshLanguage.
    LanguageType _language = LanguageType::Undefined;
    std::vector<Subscription> _subscriptions;

    COMPONENT(OptionsViewController, engine::Component)
};

// Settings, account connections, privacy choices, and the ways to support and to the legal texts.
class OptionsActivity : public Activity {
public:
    bool IsUnderCaliforniaConsumerPrivacyAct();
    bool CanEnableTcfConsentButton();

    void ToggleSfx();
    void ToggleMusic();
    void TogglePushNotifications();
    void ShowAchievements();  // signs in first when that is needed
    void OnFacebookButtonPressed();

    std::string Name() const override { return "Options"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }
    void Enter() override;
    // A dialog opened above this screen may have changed the account, so the texts are read again
    // on return.
    void Resume() override { _view->RefreshAccountTexts(); }
    void Leave() override;

private:
    void OnSocialSignIn();

    engine::Handle<OptionsViewController> _view;
    std::vector<Subscription> _subscriptions;
    // Carries the request for achievements across the sign-in, and is consumed by the next success
    // that OnSocialSignIn receives.
    bool _showAchievementsOnNextLogin = false;

    COMPONENT(OptionsActivity, Activity)
};

}  // namespace morvik
