#pragma once

#include "ui/stack/dialogs/validated_input_dialog.h"

namespace morvik {

class AllianceManager;
class ProfileState;
class StyledText;

// Another name for the player: free at first, later for gems.
class NameChangeDialog : public ValidatedInputDialog {
public:
    std::string TrackingId() const override { return "NameChange"; }
    void Configure();
    void Resume() override { RefreshConfirmButtonText(); }  // the shop may have sold the gems for it

protected:
    std::string InitialInput() const override;
    void OnInputModified() override;
    void OnConfirm() override;

private:
    const ProfileState& Profile() const;
    void ShowPrice();
    void RefreshConfirmButtonText();
    void Rename();

    engine::Handle<StyledText> _freeRenames;
    engine::Handle<AllianceManager> _allianceManager;
    Subscription _renewed;

    COMPONENT(NameChangeDialog, ValidatedInputDialog)
};

}  // namespace morvik
