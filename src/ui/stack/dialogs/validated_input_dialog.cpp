/*
 * Runs the entry of a name from the first key press to the accepted result. When typing ends, the
 * cleaned text goes to the server, and the answer becomes _lastVerdict, which sets the status and
 * with it the icon, the progress sign and the confirm button. Confirm acts on that verdict if it
 * is for the text now in the field; otherwise it notes the wish in _submitting, and the answer
 * takes it up. Configure must run before the dialog is shown.
 */
#include "ui/stack/dialogs/validated_input_dialog.h"

#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "core/support/white_space.h"
#include "net/messages/player_messages.h"
#include "rules/common/formatting_tags.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

COMPONENT_FIELDS(ValidatedInputDialog) = {
    FIELD(_inputField), FIELD(_confirmButton),    FIELD(_invalidIcon),
    FIELD(_validating), INJECT(_activityManager), INJECT(_serverConnector),
};

void ShowInvalidNameDialog(ActivityManager& screens, const std::string& error, std::optional<ButtonInfo> button) {
    // Without a button of the caller's own the dialog gets a plain OK.
    screens.ShowSimpleDialog("InvalidName", "commanderinfo.invalidname.title", Language::GetInvalidNameMessage(error),
                             DialogType::DecisionNeeded, {button.value_or(ButtonInfo("common.ok"))});
}

void ValidatedInputDialog::Configure() {
    EnsureInjection();
    _confirmButton->SetContents({"common.confirm"});
    Reset();
}

void ValidatedInputDialog::Reset() {
    _submitting = false;
    _inputField->SetText(InitialInput());
    UpdateStatus(NameValidationStatus::SameName);
}

void ValidatedInputDialog::OnEnabled() {
    _invalidIcon->OnClick = [this] {
        _activityManager->ShowInformationBox("commanderinfo.invalidname.title",
                                             "commanderinfo.invalidname.message.invalid", _invalidIcon->Transform());
    };
    _confirmButton->OnClick = [this] { Confirm(); };
    Frame().SetDismissable(true);
    Frame().Dismissed = [this] { Close(); };

    // The text is read when the delayed action runs, not when the event comes. An event that
    // reaches an inactive dialog starts no check.
    const auto validateSoon = [this] {
        if (IsActive()) BehaviourExtension::ExecuteDelayedAction(*this, [this] { ValidateInput(CurrentInputValue()); });
    };
    _inputField->OnSubmit = [validateSoon](const std::string&) { validateSoon(); };
    _inputField->OnKeyboardClosed = validateSoon;
    _inputField->OnInputModified = [this] { OnInputModified(); };
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _inputField->StartEdit(CurrentInputValue()); });
}

// This cleaned form is what gets sent, written back and compared with a verdict, so a space typed
// after the name does not make it a new one.
std::string ValidatedInputDialog::CurrentInputValue() const {
    return RemoveFormattingTags(WithoutOuterWhiteSpace(_inputField->Text()));
}

// NotValidated shows neither icon nor progress and leaves the button off, until the text is
// modified or a new check succeeds.
void ValidatedInputDialog::UpdateStatus(NameValidationStatus status) {
    _status = status;
    _invalidIcon->Owner().SetActive(status == NameValidationStatus::Invalid);
    _validating->SetActive(status == NameValidationStatus::Validating);
    _confirmButton->SetInteractable(status == NameValidationStatus::Valid);
}

// A pending confirm is dropped, as it was meant for the former text. The button may be pressed
// before the new text is checked, because Confirm then asks the server first. _status is left
// alone.
void ValidatedInputDialog::OnInputModified() {
    _submitting = false;
    _invalidIcon->Owner().SetActive(false);
    _confirmButton->SetInteractable(CurrentInputValue() != InitialInput());
}

void ValidatedInputDialog::CheckName(const std::string& name, std::function<void(const CheckNameResponse&)> onAnswer,
                                     std::function<void()> onFailure) {
    _serverConnector->CheckName(name, std::move(onAnswer), [onFailure](const std::string&) { onFailure(); });
}

void ValidatedInputDialog::ValidateInput(const std::string& newValue) {
    _inputField->SetText(newValue);
    // The same name again, such as when the keyboard closes without a change, is answered from the
    // last verdict without a request.
    if (_lastVerdict && _lastVerdict->Name == newValue) return UpdateStatus(_lastVerdict->Status);
    // Editing is off while the request runs, so that the answer still fits the text. Both outcomes
    // must turn it on again.
    _inputField->SetEditingEnabled(false);
    UpdateStatus(NameValidationStatus::Validating);
    // The answer may come after the dialog is gone; the handle tells, where a captured this could
    // not.
    const engine::Handle<ValidatedInputDialog> dialog = this;
    CheckName(
        newValue,
        [dialog](const CheckNameResponse& response) {
            if (dialog) dialog->OnValidationFinished(response);
        },
        [dialog] {
            if (dialog) dialog->OnValidationFailed();
        });
}

void ValidatedInputDialog::OnValidationFailed() {
    _submitting = false;
    // With no verdict left, the next attempt asks the server again, even for the same name.
    _lastVerdict.reset();
    _inputField->SetEditingEnabled(true);
    UpdateStatus(NameValidationStatus::NotValidated);
}

void ValidatedInputDialog::OnValidationFinished(const CheckNameResponse& response) {
    using enum NameValidationStatus;
    // An answer for another text than the one in the field counts as no answer.
    if (response.Name != CurrentInputValue()) return OnValidationFailed();
    _inputField->SetEditingEnabled(true);

    const std::string error = response.Error.value_or("");
    // A blank name is refused even if the server reports no error.
    const bool refused = !error.empty() || WithoutOuterWhiteSpace(response.Name).empty();
    // With "Ann" as the initial input, an accepted "Ann" gives SameName and an accepted "Bob"
    // gives Valid. Refusal is tested first, so a refused "Ann" is Invalid.
    _lastVerdict = {response.Name, error, refused ? Invalid : response.Name == InitialInput() ? SameName : Valid};
    if (!refused) LastValidInput = response.Name;
    UpdateStatus(_lastVerdict->Status);
    if (refused) ShowInvalidNameDialog(*_activityManager, error);
    // The wish is cleared before Confirm runs, so it is carried out once. Confirm now finds a
    // valid verdict for this very text and goes on to OnConfirm.
    if (std::exchange(_submitting, false) && _status == Valid) Confirm();
}

void ValidatedInputDialog::Confirm() {
    using enum NameValidationStatus;
    if (_status == Validating) {
        _submitting = true;
    } else if (!_lastVerdict || _lastVerdict->Name != CurrentInputValue()) {
        // Set before the check starts, so that even an answer given at once by an override of
        // CheckName would find it.
        _submitting = true;
        ValidateInput(CurrentInputValue());
    } else if (_lastVerdict->Status == Invalid) {
        ShowInvalidNameDialog(*_activityManager, _lastVerdict->Error);
    } else if (_lastVerdict->Status == SameName) {
        Close();
    } else {
        OnConfirm();
    }
}

}  // namespace morvik
