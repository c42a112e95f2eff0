/*
 * Opens and wires the dialogs on legal matters: the notice of a changed policy, the pages of legal
 * text, the consent to personalised adverts and the California switch. An opener makes the dialog,
 * configures it where needed and hands it to the ActivityManager. Answers go to the progress
 * manager, and what is shown or due is read back from the current progress, so the dialogs hold no
 * copy of the answer. RegisterLegalTypes connects all this to the screen table, to the start-up
 * sequence and to the event for opened addresses.
 */
#include "screens/options/legal/legal_dialogs.h"

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/common_utils.h"
#include "client/session/server_connector.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/game_progress.h"
#include "screens/options/legal/uk_age_gate_dialog.h"
#include "screens/options/openers.h"
#include "screens/startup/reconnect_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(LegalMigrationDialog) = {FIELD(_closeButton), FIELD(_linkButton), INJECT(_activityManager)};

COMPONENT_FIELDS(LegalPageDialog) = {FIELD(_text)};

COMPONENT_FIELDS(GdprConsentDialog) = {
    FIELD(_moreInfoButton),
    FIELD(_acceptButton),
    FIELD(_declineButton),
    INJECT(_activityManager),
};

COMPONENT_FIELDS(CCPADialog) = {
    FIELD(_genericContents),     FIELD(_confirmationContents), FIELD(_dataSharingButton),
    FIELD(_dataSharingOnButton), FIELD(_dataSharingOffButton), FIELD(_titleText),
    FIELD(_messageText),         FIELD(_confirmationText),     FIELD(_dataSharingText),
    INJECT(_activityManager),
};

namespace {

// Opens at most one prompt in a run. The policy notice comes first, so when both are due the age
// gate is left for a later run. The routine does not wait for the dialog to close; co_return is
// there to make it a coroutine.
Routine ShowLegalPromptIfDue(ReconnectActivity& screen) {
    ActivityManager& manager = screen.Manager();
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    if (progress.ShowPrivacyPolicyMigration()) {
        ShowLegalMigrationDialog(manager);
    } else if (manager.Connector().ConnectionBasedConfig().UnderUkAgeGate && !progress.UkAgeGate->AgeConfirmed()) {
        ShowUkAgeGateDialog(manager);
    }
    co_return;
}

// No browser finds the game's own site: its pages about the law are shown here, all others told.
void ShowWhatAddressOpens(ActivityManager& screens, const std::string& address) {
    const std::string_view site = std::string_view(address).substr(0, address.find_first_of("/?", sizeof "https://"));
    if (!site.ends_with(".example")) return;
    const LegalUrlConfiguration& pages =
        screens.Configurations().LogicConfiguration()->Legal->Localized(Language::Current());
    // The test for empty is needed because every address starts with an empty text, so a page that
    // is not configured would match them all. Comparing only the start lets a query or anchor
    // follow the page's address.
    const auto opens = [&](const std::string& page) { return !page.empty() && address.starts_with(page); };
    const bool terms = opens(pages.TermsOfServiceUrl);
    // Only the terms have a text of their own. The addresses about adverts and about the changed
    // policy fall through to the privacy text below.
    if (!terms && !opens(pages.PrivacyPolicyUrl) && !opens(pages.PersonalizedAdsUrl) &&
        !opens(pages.MigratingToPrivacyPolicyUrl)) {
        return screens.ShowLightweightNotification(TextKey::Format("legal.opens_on_phone", L(address)));
    }
    LegalPageDialog& dialog = screens.MakeDialog<LegalPageDialog>();
    dialog.ConfigureContent(terms ? "legal.terms.text" : "legal.privacy.text");
    screens.ShowDialog(terms ? "dialog.terms_of_service.terms" : "dialog.terms_of_service.privacy", dialog,
                       DialogType::Normal, {ButtonInfo("common.ok")});
}

void ShowOpenedAddresses(ActivityManager& screens) {
    // The listener holds screens by reference, so the subscription must not outlive that manager.
    screens.Keep(AppFlow::AddressOpened.Subscribe(
        [&screens](const std::string& address) { ShowWhatAddressOpens(screens, address); }));
}

}  // namespace

void RegisterLegalTypes() {
    ScreenTable::AddSetUp(&ShowOpenedAddresses);
    ScreenTable::AddDialog<LegalPageDialog>();
    ScreenTable::AddDialog<CCPADialog>();
    ScreenTable::AddDialog<GdprConsentDialog>();
    ScreenTable::AddDialog<LegalMigrationDialog>();
    ScreenTable::AddDialog<UkAgeGateDialog>();
    // This step can open the policy notice or the age gate. The consent and California dialogs are
    // registered above but are opened through their own functions.
    ReconnectActivity::AddStep(StartUpStage::Legal, &ShowLegalPromptIfDue);
}

// ---- the changed privacy policy ----

void ShowLegalMigrationDialog(ActivityManager& screens) {
    // The notice is recorded as seen before it opens, so neither of its buttons has to store
    // anything.
    screens.ProgressManager().UpdateSeenLegalMigration();
    screens.ShowDialogWithoutButtons({}, screens.MakeDialog<LegalMigrationDialog>(), DialogType::Normal);
}

void LegalMigrationDialog::OnEnabled() {
    _closeButton->OnClick = [this] { Close(); };
    _linkButton->OnClick = [this] { OpenLegalMigrationLink(); };
}

void LegalMigrationDialog::OpenLegalMigrationLink() {
    const auto configuration = _activityManager->Configurations().LogicConfiguration();
    // The callback captures the configuration and not this, so it does not depend on the dialog
    // that is being closed.
    Close([configuration] { CommonUtils::OpenLegalMigrationLink(*configuration->Legal); });
}

void LegalPageDialog::ConfigureContent(const TextKey& text) { _text->SetKey(text); }

// ---- personalised adverts ----

void ShowGdprConsentDialog(ActivityManager& screens, std::function<void()> onConcluded) {
    GdprConsentDialog& dialog = screens.MakeDialog<GdprConsentDialog>();
    dialog.ConfigureContent(std::move(onConcluded));
    // onConcluded runs after an acceptance or a confirmed refusal. Opening the page with more
    // information does not count as an answer.
    screens.ShowDialogWithoutButtons({}, dialog, DialogType::DecisionNeeded);
}

void GdprConsentDialog::ConfigureContent(std::function<void()> onConcluded) {
    // Kept in a member because two paths need it: the accept button, and the confirmation that
    // follows the decline button.
    _onConcluded = std::move(onConcluded);
    _moreInfoButton->OnClick = [this] {
        // The address is looked up at the click, so it follows the language and configuration of
        // that moment. The dialog stays open.
        const auto configuration = _activityManager->Configurations().LogicConfiguration();
        CommonUtils::OpenURL(configuration->Legal->Localized(Language::Current()).PersonalizedAdsUrl);
    };
    _acceptButton->OnClick = [this] {
        // The answer is stored before closing, so that code run by _onConcluded finds it in place.
        StoreAnswer(true);
        Close(_onConcluded);
    };
    _declineButton->OnClick = [this] { AskToConfirmDecline(); };
}

// A refusal needs a second dialog on top of this one. Going back passes an empty action to
// CloseThen, so the first question remains. Confirming stores the refusal, then closes the
// confirmation and after it this dialog, with _onConcluded.
void GdprConsentDialog::AskToConfirmDecline() {
    // The actions may run much later, so they hold a handle and test it before use. A bare this
    // could point to a dialog that is gone by then.
    const engine::Handle<GdprConsentDialog> self = this;
    const auto closeBoth = _activityManager->CloseThen([self] {
        if (self) self->Close(self->_onConcluded);
    });
    const auto decline = [self, closeBoth] {
        if (self) self->StoreAnswer(false);
        closeBoth();
    };
    _activityManager->ShowSimpleDialog(
        "GdprDeclineConfirmation", "gdprconsent.decline.confirmation.title", "gdprconsent.decline.confirmation.body",
        DialogType::DecisionNeeded,
        {{"gdprconsent.decline.confirmation.back", _activityManager->CloseThen({}), ButtonStyle::Highlighted},
         {"gdprconsent.decline.confirmation.confirm", decline, ButtonStyle::Red}});
}

void GdprConsentDialog::StoreAnswer(bool agreed) {
    // Both answers are stored together with the current version of the terms, so the record tells
    // which version the player answered.
    _activityManager->ProgressManager().UpdateGdprConsentStatus(
        agreed, _activityManager->Configurations().LogicConfiguration()->Legal->GdprTermsCurrentVersion);
}

// ---- California ----

void ShowCCPADialog(ActivityManager& screens) {
    CCPADialog& dialog = screens.MakeDialog<CCPADialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons({}, dialog, DialogType::Normal);
}

void CCPADialog::ConfigureContent() {
    // The switch itself changes no setting: it only leads to the confirmation page. RefreshUI puts
    // it back to the stored state, even if the click has moved it.
    _dataSharingButton->OnClick = [this] {
        RefreshUI(true);
        ActivityManager::LetPlayerLook();
    };
    // The argument means declined, so turning sharing on passes false and turning it off passes
    // true.
    _dataSharingOnButton->OnClick = [this] { UpdateSaleOfPersonalInformation(false); };
    _dataSharingOffButton->OnClick = [this] { UpdateSaleOfPersonalInformation(true); };
    RefreshUI(false);
}

// Read afresh on each call, so a refresh that follows an update shows the new state.
bool CCPADialog::Declined() const { return _activityManager->ProgressManager().CurrentProgress().NoSaleOfPersonalInfo; }

// Fills both pages whichever is visible. While sharing is on, declined is false: the switch is on,
// the message offers to opt out, and the second page's buttons read keep on and turn off. After a
// refusal all of these are reversed.
void CCPADialog::RefreshUI(bool showConfirmationPage) {
    const bool declined = Declined();
    _titleText->SetKey(showConfirmationPage ? "common.are_you_sure" : "ccpa.dialog.title");
    _genericContents->SetActive(!showConfirmationPage);
    _confirmationContents->SetActive(showConfirmationPage);
    _messageText->SetKey(declined ? "ccpa.dialog.message.opt_in" : "ccpa.dialog.message.opt_out");
    _confirmationText->SetKey(declined ? "ccpa.dialog.confirmation.opt_in" : "ccpa.dialog.confirmation.opt_out");
    _dataSharingText->SetKey(declined ? "ccpa.dialog.data_sharing_off" : "ccpa.dialog.data_sharing_on");
    _dataSharingButton->SetToggle(!declined);
    _dataSharingOnButton->SetContents({declined ? "button.turn_on" : "button.keep_on"});
    _dataSharingOffButton->SetContents({declined ? "button.keep_off" : "button.turn_off"});
}

void CCPADialog::UpdateSaleOfPersonalInformation(bool declined) {
    // Keeping the present state sends no update. If sharing is on and the player picks keep on,
    // false meets false and only the first page returns.
    if (declined != Declined()) _activityManager->ProgressManager().UpdateSaleOfPersonalInformation(declined);
    RefreshUI(false);
}

}  // namespace morvik
