/*
 * Declares the dialog that renames a team and the one that shows who carries a weapon.
 */
#pragma once

#include "ui/stack/dialogs/validated_input_dialog.h"

namespace morvik {

class HeroPortrait;
class StyledText;

class TeamNameChangeDialog : public ValidatedInputDialog {
public:
    std::string TrackingId() const override { return "NameChange"; }
    // The name is saved under teamId, and onSubmit, which may be empty, then receives it.
    void Configure(std::string currentName, std::string teamId, std::function<void(const std::string&)> onSubmit,
                   int32_t teamPower);

protected:
    std::string InitialInput() const override { return _currentName; }
    void OnConfirm() override;

private:
    engine::Handle<StyledText> _teamPower;
    std::string _currentName, _teamId;
    std::function<void(const std::string&)> _onSubmit;

    COMPONENT(TeamNameChangeDialog, ValidatedInputDialog)
};

// Shows who carries a weapon that the player wants for another hero.
class EquipWeaponDialog : public AbstractDialog {
public:
    // ShowDialogEquipWeapon fills these two directly, which is why they are public and the class
    // has no Configure of its own.
    engine::Handle<HeroPortrait> Portrait;
    engine::Handle<StyledText> Message;

    std::string TrackingId() const override { return "EquipWeapon"; }

    COMPONENT(EquipWeaponDialog, AbstractDialog)
};

}  // namespace morvik
