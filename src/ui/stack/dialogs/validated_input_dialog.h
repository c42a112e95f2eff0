#pragma once

#include <functional>
#include <optional>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

class ActivityManager;
class CheckNameResponse;
class ServerConnector;

// SameName: it is the initial one. NotValidated: the check got no answer.
enum class NameValidationStatus { Valid, Invalid, Validating, SameName, NotValidated };

// Base of the dialogs in which the player types a name. It asks the server whenever the typing ends, and lets the
// subclass act only on a name that was accepted. Build their templates on "templates/ui/name_dialog":
//
//     : NameChangeDialog inputField=Frame/Contents/Input confirmButton=Frame/Contents/Confirm
//                        invalidIcon=Frame/Contents/Invalid validating=Frame/Contents/Validating
class ValidatedInputDialog : public AbstractDialog {
public:
    void Configure();  // before it is shown
    void Reset();
    void Confirm();
    void ValidateInput(const std::string& newValue);

protected:
    virtual std::string InitialInput() const = 0;
    virtual void OnConfirm() = 0;    // acts on LastValidInput, and closes the dialog
    virtual void OnInputModified();  // overrides call it first
    virtual void CheckName(const std::string& name, std::function<void(const CheckNameResponse&)> onAnswer,
                           std::function<void()> onFailure);

    void OnEnabled() override;
    std::string CurrentInputValue() const;  // trimmed, and without markup
    GenericButton& ConfirmButton() const { return *_confirmButton; }
    ZorInputField& InputField() const { return *_inputField; }

    std::string LastValidInput;
    engine::Handle<ActivityManager> _activityManager;

private:
    struct Verdict {
        std::string Name;
        std::string Error;
        NameValidationStatus Status;
    };

    void UpdateStatus(NameValidationStatus status);
    void OnValidationFinished(const CheckNameResponse& response);
    void OnValidationFailed();

    engine::Handle<ZorInputField> _inputField;
    engine::Handle<GenericButton> _confirmButton;
    engine::Handle<CustomButton> _invalidIcon;
    engine::Handle<engine::Object> _validating;
    engine::Handle<ServerConnector> _serverConnector;

    std::optional<Verdict> _lastVerdict;
    NameValidationStatus _status = NameValidationStatus::SameName;
    bool _submitting = false;  // confirm was pressed before the answer

    COMPONENT(ValidatedInputDialog, AbstractDialog)
};

}  // namespace morvik
