/*
 * Declares the screen for choosing a name and an avatar, split into an activity that decides and a
 * view that shows. The view reports input to the activity through the handle it gets in Prepare,
 * and the activity answers by calling the view's update methods, so Prepare has to run before the
 * others.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "ui/stack/activity.h"
#include "ui/stack/dialogs/validated_input_dialog.h"

namespace morvik {

class AvatarFullPreview;
class AvatarSelectionButton;
class CommanderInfoActivity;

class CommanderInfoView : public ZorBehaviour {
public:
    void Prepare(CommanderInfoActivity& activity);
    void UpdateAvatar();
    void ConfigureAvatarSelection();
    void UpdateValidationStatusIcons(NameValidationStatus status);
    // Locked while a name check runs, so the text cannot be edited under it.
    void EnableInputField(bool enabled) { _inputField->SetEditingEnabled(enabled); }
    void ContinueEdit();
    std::string CurrentInputText() const;  // trimmed, and without markup

protected:
    void SetScreenSizeDependantElements() override;

private:
    void SetUpInput();
    void SuggestName(const std::string& name);
    void CloseKeyboard();

    engine::Handle<ZorInputField> _inputField;
    engine::Handle<CustomButton> _currentAvatarButton, _invalidIcon;
    engine::Handle<AvatarFullPreview> _currentAvatar;
    engine::Handle<GenericButton> _confirmButton;
    engine::Handle<engine::Object> _validating, _avatarTiles;

    engine::Handle<CommanderInfoActivity> _activity;
    // Empty until the first Prepare, so code that scales it has to test it.
    engine::Handle<engine::Object> _storyBackground;

    COMPONENT(CommanderInfoView, ZorBehaviour)
};

// Where a new player chooses a name and a face. Confirming completes the tutorial's step.
class CommanderInfoActivity : public Activity {
public:
    // The choice so far, read by the view for the preview and the tiles; it starts from the
    // profile and is saved on submit.
    std::string SelectedAvatar, SelectedAvatarBackground;

    std::string Name() const override { return "CommanderInfo"; }
    bool IsFullScreen() const override { return true; }
    void Enter() override;
    void Leave() override;

    void Confirm();
    void UpdatePlayerName(const std::string& name);  // asks the server, unless it is known to be valid
    // Makes no request itself, so the caller vouches for the name.
    void SetValidName(const std::string& name);
    void OnAvatarClicked(const std::string& avatarId, const std::string& backgroundId);
    void ShowInvalidNameTooltip(engine::Transform& target);
    std::string RandomCommanderName();

private:
    void SetStatus(NameValidationStatus status);
    void GiveUpValidation();
    void OnValidationFinished(const CheckNameResponse& response);
    void ShowInvalidNameDialog();
    void Submit();

    engine::Handle<CommanderInfoView> _view;
    // Held from Enter to Leave.
    Subscription _connection;
    // Unset until a name has been suggested or approved during this visit.
    std::optional<std::string> _lastValidName;
    // Empty when the last answer carried no error.
    std::string _lastError;
    NameValidationStatus _status = NameValidationStatus::NotValidated;
    // Reset on each Enter, so it counts per visit.
    bool _firstValidSent = false;
    bool _pendingSubmission = false;  // confirm was pressed before the answer

    COMPONENT(CommanderInfoActivity, Activity)
};

}  // namespace morvik
