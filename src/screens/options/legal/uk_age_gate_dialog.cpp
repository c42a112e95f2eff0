/*
 * Asks for the player's age and holds back those who answered that they are under 18.
 * ConfigureContent binds the buttons and picks the page, using the confirmed state in the progress
 * and an answer time in the device's preferences. On the question page SelectAge must come before
 * Continue, which stores the time for a minor and passes the result to the action given by
 * ShowUkAgeGateDialog. On the second page OnFrame drives the countdown, and when it is over a
 * button leads back to the question.
 */
#include "screens/options/legal/uk_age_gate_dialog.h"

#include <algorithm>
#include <charconv>

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/common_utils.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "engine/device/preferences.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/game_progress.h"
#include "screens/options/openers.h"
#include "screens/social/inbox/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(UkAgeGateDialog) = {
    FIELD(_verificationContent),
    FIELD(_tryAgainContent),
    FIELD(_ageButtons),
    FIELD(_continueButton),
    FIELD(_verificationPrivacyPolicyButton),
    FIELD(_updateAgeButton),
    FIELD(_tryAgainPrivacyPolicyButton),
    FIELD(_tryAgainTermsOfServiceButton),
    FIELD(_tryAgainSupportButton),
    FIELD(_tryAgainDeletePlayerButton),
    FIELD(_tryAgainInboxButton),
    FIELD(_ageCooldownText),
    FIELD(_playerIdText),
    INJECT(_activityManager),
};

namespace {

// What is no time counts as no answer: this dialog stands between the player and the game.
int64_t StoredAnswerTime(const std::string& key) {
    const std::string text = engine::Preferences::Current().GetString(key, "");
    int64_t time = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), time);
    // The whole text must be one number. "12x" is refused because reading stops at the x, a number
    // too large for 64 bits gives an error, and "-5" is raised to 0.
    return error == std::errc() && end == text.data() + text.size() ? std::max<int64_t>(time, 0) : 0;
}

// Hiding the button is what keeps an unset action from being clicked, as the action is assigned in
// either case.
void OfferIf(bool offered, CustomButton& button, std::function<void()> action) {
    button.Owner().SetActive(offered);
    button.OnClick = std::move(action);
}

}  // namespace

void ShowUkAgeGateDialog(ActivityManager& screens) {
    UkAgeGateDialog& dialog = screens.MakeDialog<UkAgeGateDialog>();
    // Closes after either answer. A minor does not go straight to the second page: it appears when
    // a later ConfigureContent finds the stored time.
    const auto goOn = [&screens, &dialog](bool isAdult) {
        if (isAdult) screens.ProgressManager().AcceptUkAgeGate();
        dialog.Close();
    };
    const std::function<void()> openInbox = [&screens] {
        StartInboxActivityReadOnly(screens, screens.ProgressManager().GetMailsFromPendingOperations());
    };
    dialog.ConfigureContent(goOn, openInbox);
    screens.ShowDialogWithoutButtons({}, dialog, DialogType::DecisionNeeded);
}

void UkAgeGateDialog::ConfigureContent(std::function<void(bool)> continueAction, std::function<void()> openInbox) {
    _continueAction = std::move(continueAction);
    _continueButton->OnClick = [this] { Continue(); };
    _updateAgeButton->OnClick = [this] { ShowVerificationPage(); };
    for (size_t i = 0; i < _ageButtons.size(); i++) {
        // The index is the age group, so button 0 must be the one for Under18. It is captured by
        // value because the loop variable is gone when the click comes.
        _ageButtons[i]->OnClick = [this, i] { SelectAge(static_cast<AgeGroup>(i)); };
    }
    BindLinks(std::move(openInbox));

    _lastUpdateTime = StoredAnswerTime(AnswerTimeKey());
    const bool confirmed = _activityManager->ProgressManager().CurrentProgress().UkAgeGate->AgeConfirmed();
    // A confirmed age without a stored time also leads to the second page. The wait then counts as
    // 0, and the player may change the answer at once.
    confirmed || _lastUpdateTime > 0 ? ShowTryAgainPage() : ShowVerificationPage();
}

void UkAgeGateDialog::BindLinks(std::function<void()> openInbox) {
    const auto configuration = _activityManager->Configurations().LogicConfiguration();
    const LegalUrlConfiguration& urls = configuration->Legal->Localized(Language::Current());
    // Copies each address into its action, because urls refers into a configuration that this
    // function holds only until it returns.
    const auto opener = [](const std::string& url) { return [url] { CommonUtils::OpenURL(url); }; };
    _verificationPrivacyPolicyButton->OnClick = opener(urls.PrivacyPolicyUrl);
    _tryAgainPrivacyPolicyButton->OnClick = opener(urls.PrivacyPolicyUrl);
    _tryAgainTermsOfServiceButton->OnClick = opener(urls.TermsOfServiceUrl);
    OfferIf(bool(AppFlow::OpenSupport), *_tryAgainSupportButton, AppFlow::OpenSupport);
    OfferIf(bool(AppFlow::OpenSupportPage), *_tryAgainDeletePlayerButton,
            [page = configuration->AccountDeletionHelpshiftPage] { AppFlow::OpenSupportPage(page); });
    _tryAgainInboxButton->OnClick = std::move(openInbox);
}

std::string UkAgeGateDialog::AnswerTimeKey() const {
    // Gives each player on a shared device a separate wait: for the id "abc" the key is
    // "uk_age_gate_time-abc". The inner brackets are needed, since two plain C strings cannot be
    // added.
    return LastUpdateTimePrefsKey + ("-" + _activityManager->Connector().PlayerId());
}

// ---- the question ----

void UkAgeGateDialog::ShowVerificationPage() {
    // An empty value stops OnFrame from refreshing the countdown, which would otherwise resize the
    // frame under the question. It also makes the next visit to the second page draw afresh.
    _lastSecondsLeft.reset();
    _tryAgainContent->SetActive(false);
    _verificationContent->SetActive(true);
    Frame().SetSize(DialogSize::LargeMinus);
    SelectAge(std::nullopt);
}

void UkAgeGateDialog::SelectAge(std::optional<AgeGroup> ageGroup) {
    // Without a choice no button equals the empty value, so all are darkened and the player cannot
    // continue.
    _ageGroup = ageGroup;
    for (size_t i = 0; i < _ageButtons.size(); i++) {
        _ageButtons[i]->SetStyle(ageGroup == static_cast<AgeGroup>(i) ? ButtonStyle::Claim : ButtonStyle::Darkened);
    }
    _continueButton->SetInteractable(ageGroup.has_value());
}

void UkAgeGateDialog::Continue() {
    if (!_ageGroup) return Logging::LogWarning("UkAgeGate continue button clicked, but age was not selected!");
    // Every group but the first counts as adult; the finer steps make no difference here.
    const bool isAdult = _ageGroup != AgeGroup::Under18;
    // An adult whose answer never reaches the server is asked again, and need not wait for it.
    if (!isAdult)
        engine::Preferences::Current().SetString(AnswerTimeKey(), std::to_string(GameTime::ServerTimeSeconds()));
    // The copy keeps the function alive while it runs, even if closing destroys the member.
    const auto goOn = _continueAction;  // it closes this dialog
    goOn(isAdult);
}

// ---- the wait ----

void UkAgeGateDialog::ShowTryAgainPage() {
    _verificationContent->SetActive(false);
    _tryAgainContent->SetActive(true);
    const std::string playerId = Language::PreventBidiMangling("#" + _activityManager->Connector().DeviceId());
    _playerIdText->SetFormatKey("ukagegate.tryagain.player_id", L(playerId));
    RefreshCooldown();
}

void UkAgeGateDialog::OnFrame() {
    if (_lastSecondsLeft) RefreshCooldown();
}

void UkAgeGateDialog::RefreshCooldown() {
    const int64_t cooldown = _activityManager->Configurations().LogicConfiguration()->Legal->UkAgeGateCooldownSeconds;
    const int64_t waited = GameTime::ServerTimeSeconds() - _lastUpdateTime;
    // With a cooldown of 100 and an answer at 1000, the time 1030 leaves 70 seconds, and from 1100
    // on the result stays 0. Without a stored answer there is no wait.
    const int64_t secondsLeft = _lastUpdateTime < 1 ? 0 : std::max<int64_t>(cooldown - waited, 0);
    // Stores the new value and compares the old one, so a call in each frame redraws only when the
    // second changes. The first call always draws, as an empty value differs even from 0.
    if (std::exchange(_lastSecondsLeft, secondsLeft) == secondsLeft) return;

    const bool over = secondsLeft == 0;
    _updateAgeButton->Owner().SetActive(over);
    _tryAgainContent->Transform().SetSizeDelta({0, over ? 1250.f : 1100.f});
    Frame().SetSize(over ? DialogSize::LargeMinus : DialogSize::MediumPlus);
    if (over) return _ageCooldownText->SetKey("ukagegate.tryagain.wrong_age_cooldown_over");
    _ageCooldownText->SetKey("ukagegate.tryagain.wrong_age", Language::GetFriendlyTime(secondsLeft, 3));
}

}  // namespace morvik
