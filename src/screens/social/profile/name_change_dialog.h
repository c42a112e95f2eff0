#pragma once

#include "ui/stack/dialogs/validated_input_dialog.h"

namespace morvik {

class AllianceManager;
class ProfileConfiguration;
class ProfileState;
class StyledText;

// Another name for the player: free at first, later for gems.
class NameChangeDialog : public ValidatedInputDialog {
public:
    std::string TrackingId() const override { return "NameChange"; }
    void Configure(const ProfileConfiguration& profileConfig);

protected:
    std::string InitialInput() const override;
    void OnInputModified() override;
    void OnConfirm() override;

private:
    const ProfileState& Profile() const;
    void RefreshConfirmButtonText();
    void Rename();

    engine::Handle<StyledText> _freeRenames;
    engine::Handle<AllianceManager> _allianceManager;

    COMPONENT(NameChangeDialog, ValidatedInputDialog)
};

}  // namespace morvik
