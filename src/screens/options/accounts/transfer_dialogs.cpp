/*
 * Moves an account between devices by a short code, and brings one into a beta build in a similar
 * way. Linking takes several steps: ApplyCode sends the code and gets the other account, the
 * player compares the two and confirms, and ConfirmLinking sends the same code again to make the
 * switch. The dialog with the input field closes at the first step, so the later ones work with
 * the ActivityManager and copied values. A success in either dialog ends in Conductor's
 * SwitchAccount.
 */
#include "screens/options/accounts/transfer_dialogs.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "client/services/support/helpshift_manager.h"
#include "client/session/server_connector.h"
#include "client/session/server_settings.h"
#include "core/support/string_utils.h"
#include "core/support/white_space.h"
#include "net/messages/account_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/options/accounts/account_dialogs.h"
#include "screens/options/openers.h"
#include "screens/startup/conductor.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

COMPONENT_FIELDS(LinkBetweenOsDialog) = {
    FIELD(_tabs),
    FIELD(_generateContent),
    FIELD(_inputContent),
    FIELD(_generateInfoText),
    FIELD(_generateCodeButton),
    FIELD(_codeText),
    FIELD(_codePlaceholder),
    FIELD(_inputWarningText),
    FIELD(_inputField),
    FIELD(_attemptLinkButton),
    FIELD(_otherGameButton),
    FIELD(_infoButton),
    INJECT(_activityManager),
};

COMPONENT_FIELDS(ImportProgressFromProductionDialog) = {FIELD(_inputField), FIELD(_importButton),
                                                        INJECT(_activityManager)};

namespace {

// Used for the length check as well as for the request, so both see the same code: \" ab12cd \"
// becomes \"AB12CD\" and counts six characters.
std::string CurrentInputValue(const ZorInputField& field) {
    return StringUtils::ToUpperInvariant(WithoutOuterWhiteSpace(field.Text()));
}

// The button starts disabled and follows each change of the text, counted in UTF-16 units: with a
// length of 6, five or seven leave it disabled. The handler keeps references, so button and field
// must live as long as it can be called.
void EnableForCodesOfLength(GenericButton& button, ZorInputField& field, size_t length) {
    button.SetInteractable(false);
    field.OnInputModified = [&button, &field, length] {
        button.SetInteractable(ToUtf16(CurrentInputValue(field)).size() == length);
    };
}

// With the present player's name and level.
TextKey AboutThisAccount(const char* key, ActivityManager& manager) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    return TextKey::Format(key, L(DisableMarkup(progress.Profile->Name)), progress.Progression->XpLevel);
}

// Each server has its own reasons.
TextKey TransferFailure(const std::optional<std::string>& reason) {
    // A reason with a text of its own gives the key of that text, the prefix followed by the
    // reason; one that the language lacks gives \"linkbetweenos.error.message.generic\".
    const std::string prefix = "linkbetweenos.error.message.";
    return prefix + (Language::HasText(prefix + reason.value_or("")) ? *reason : "generic");
}

void ShowLinkingFailedDialog(ActivityManager& manager, const TextKey& message) {
    manager.ShowSimpleDialog("LinkingFailed", "linkbetweenos.input.error.title", message, DialogType::DecisionNeeded,
                             {{"common.ok", {}, ButtonStyle::Normal}});
}

// The dialog in which the code was typed is gone by now.
void ConfirmLinking(ActivityManager& manager, const std::string& code, const std::string& newPlayerId) {
    ConfirmTransferRequest request;
    request.TransferCode = code;
    // Taken before sending, while the confirmation is the current dialog; on failure it is closed
    // before the error is shown, if it still exists.
    const engine::Handle<AbstractDialog> question = manager.CurrentDialog();
    manager.Connector().SendMainServiceRequest<ConfirmTransferResponse>(
        request, [&manager, question, newPlayerId](const ConfirmTransferResponse& response) {
            if (response.TransferSucceeded) {
                // Comes before the switch, while the connector still has the id of the account
                // being left. The ids stand as the social login will compare them afterwards: the
                // account gained as the player's own, the one left as the other.
                RememberChosenGame(newPlayerId, manager.Connector().PlayerId());
                return Conductor::Instance().SwitchAccount();
            }
            if (question) question->Close();
            ShowLinkingFailedDialog(manager, TransferFailure(response.FailureReason));
        });
}

void ShowConfirmDialog(ActivityManager& manager, const std::string& code, const std::string& newPlayerId) {
    manager.ShowSimpleDialog(
        "LinkBetweenOsConfirmation", "linkbetweenos.title",
        AboutThisAccount("linkbetweenos.input.confirmation", manager), DialogType::Normal,
        {{"common.no", {}, ButtonStyle::Normal},
         {"common.yes", [=, &manager] { ConfirmLinking(manager, code, newPlayerId); }, ButtonStyle::Red}});
}

}  // namespace

void ShowLinkBetweenOSDialog(ActivityManager& screens) {
    LinkBetweenOsDialog& dialog = screens.MakeDialog<LinkBetweenOsDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons("linkbetweenos.title", dialog, DialogType::Normal);
}

void LinkBetweenOsDialog::ConfigureContent() {
    _generateCodeButton->OnClick = [this] { GenerateTransferCode(); };
    _attemptLinkButton->OnClick = [this] { ApplyCode(CurrentInputValue(*_inputField)); };
    // Other servers would take its word for a wrong code.
    _otherGameButton->Owner().SetActive(ServerSettings::Current().IsOwn ||
                                        _activityManager->ProgressManager().CurrentProgress().Config->HouseRules);
    // Takes the same path as a typed code, with a fixed word in its place, so comparison and
    // confirmation follow here too.
    _otherGameButton->OnClick = [this] { ApplyCode(ApplyTransferCodeRequest::OtherGame); };
    _infoButton->OnClick = [] { Registry::Instance().Get<HelpshiftManager>().OpenLinkAccountGuide(); };
    EnableForCodesOfLength(*_attemptLinkButton, *_inputField, CodeLength);
    _generateInfoText->SetKey(WayToAnotherDevice(AboutThisAccount("linkbetweenos.generate.info", *_activityManager)));
    _inputWarningText->SetKey(AboutThisAccount("linkbetweenos.input.warning", *_activityManager));

    _tabs->Prepare({TabType::LinkDevicesGenerate, TabType::LinkDevicesInput});
    // Subscribed before the SwitchTab below, so that the first switch already shows one content
    // and hides the other.
    _tabSwitched = _tabs->OnTabSwitched.Subscribe([this](TabType tab) {
        _generateContent->SetActive(tab == TabType::LinkDevicesGenerate);
        _inputContent->SetActive(tab == TabType::LinkDevicesInput);
    });
    _tabs->SwitchTab(TabType::LinkDevicesGenerate);
}

void LinkBetweenOsDialog::GenerateTransferCode() {
    _generateCodeButton->SetInteractable(false);  // a second code would end the first
    // The dialog may be closed before the answer comes, hence the handle.
    _activityManager->Connector().SendMainServiceRequest<GenerateTransferCodeResponse>(
        GenerateTransferCodeRequest(), [self = engine::Handle(*this)](const GenerateTransferCodeResponse& response) {
            if (!self) return;
            // A missing reason and an empty one both mean that the code was made.
            if (!response.FailureReason.value_or("").empty()) {
                return self->_activityManager->ShowSimpleDialog("LinkingFailed", "linkbetweenos.generate.error.title",
                                                                TransferFailure(response.FailureReason));
            }
            // Literal, because the code is shown as it is and not looked up as a text key.
            self->_codeText->SetKey(TextKey::Literal(response.Code.value_or("")));
            self->_codeText->Owner().SetActive(true);
            self->_codePlaceholder->SetActive(false);
        });
}

void LinkBetweenOsDialog::ApplyCode(const std::string& code) {
    // Fetched before Close, after which the dialog may be gone; from there on the method uses
    // locals and its argument, not its members.
    ActivityManager& manager = *_activityManager;
    ApplyTransferCodeRequest request;
    request.TransferCode = code;
    Close();
    manager.Connector().SendMainServiceRequest<ApplyTransferCodeResponse>(
        request, [&manager, code](const ApplyTransferCodeResponse& response) {
            // An answer without the other account counts as a failure too, since there would be
            // nothing to compare.
            if (!response.ApplySucceeded || !response.OtherAccount)
                return ShowLinkingFailedDialog(manager, TransferFailure(response.FailureReason));
            // Nothing is linked yet: the player first picks in the comparison, then confirms. The
            // id is copied out because the response need not outlive this callback.
            ShowLinkBetweenOSCompareDialog(
                manager, *response.OtherAccount,
                [&manager, code, id = response.OtherAccount->Id] { ShowConfirmDialog(manager, code, id); });
        });
}

// ---- beta builds ----

void ShowImportProgressFromProductionDialog(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<ImportProgressFromProductionDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons(TextKey::Literal("Import Progress"), dialog, DialogType::Normal);
}

void ImportProgressFromProductionDialog::ConfigureContent() {
    EnableForCodesOfLength(*_importButton, *_inputField, CodeLength);
    _importButton->OnClick = [this] { Import(); };
}

void ImportProgressFromProductionDialog::Import() {
    ActivityManager& manager = *_activityManager;
    // Closes the failure message and then this dialog, if it still exists, so a failed import has
    // to be opened anew for another try.
    const auto closeBoth = manager.CloseThen([dialog = engine::Handle(*this)] {
        if (dialog) dialog->Close();
    });
    ImportProgressFromProductionRequest request;
    request.TransferCode = CurrentInputValue(*_inputField);
    // Prevents a second request while the first is under way.
    _importButton->SetInteractable(false);
    manager.Connector().SendMainServiceRequest<ImportProgressFromProductionResponse>(
        request, [&manager, closeBoth](const ImportProgressFromProductionResponse& response) {
            if (response.ImportSuccessful) return Conductor::Instance().SwitchAccount();
            // The server's reason is shown word for word here, whereas linking looks up a
            // translated text for it.
            manager.ShowSimpleDialog("ProgressImportToBetaFailed", TextKey::Literal("Import failed"),
                                     TextKey::Literal(response.FailureReason.value_or("")), DialogType::Normal,
                                     {{"common.ok", closeBoth, ButtonStyle::Normal}});
        });
}

}  // namespace morvik
