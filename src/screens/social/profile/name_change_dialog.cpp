/*
 * Lets the player type a new name and takes him through paying for it. The opener configures the
 * dialog before it is shown; after that the button text is worked out from the current profile on
 * edits and on resuming, and together with the count of free renames when the progress is renewed.
 * Confirming renames at once if the price is 0, reports a lack of gold, or asks before gold is
 * spent. Both ways to a new name end in Rename, which also closes the dialog.
 */
#include "screens/social/profile/name_change_dialog.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(NameChangeDialog) = {FIELD(_freeRenames), INJECT(_allianceManager)};

void ShowNameChangeDialog(ActivityManager& screens) {
    NameChangeDialog& dialog = screens.MakeDialog<NameChangeDialog>();
    dialog.Configure();
    screens.ShowDialogWithoutButtons("editprofile.namechange", dialog, DialogType::Normal);
}

void NameChangeDialog::Configure() {
    InputField().SetIgnoreEmoji(true);  // as everybody reads the name
    ValidatedInputDialog::Configure();
    ShowPrice();
    // It stays open under new rules, with what has been typed. Another state may have closed it just now.
    _renewed = _activityManager->ProgressManager().OnRenewed.Subscribe([self = engine::Handle(this)] {
        if (self) self->ShowPrice();
    });
}

void NameChangeDialog::ShowPrice() {
    const std::vector<SimpleCost>& costs =
        _activityManager->ProgressManager().CurrentProgress().Config->Profile->RenameCosts;
    // Counts the leading entries that cost nothing. With costs of 0, 0 and 500 the first paid one
    // is at index 2, so two renames are free, and after one rename the label says 1. If no entry
    // has a price, the whole list counts as free. The maximum with 0 keeps the label from going
    // negative once RenameCounter has passed the free ones.
    const auto firstPaid = std::ranges::find_if(costs, [](const SimpleCost& cost) { return cost.Amount != 0; });
    const int32_t freeRenames = static_cast<int32_t>(firstPaid - costs.begin());
    _freeRenames->SetKey("editprofile.freerename", std::max(0, freeRenames - Profile().RenameCounter));
    RefreshConfirmButtonText();
}

const ProfileState& NameChangeDialog::Profile() const {
    return *_activityManager->ProgressManager().CurrentProgress().Profile;
}

std::string NameChangeDialog::InitialInput() const { return FreetypeText::RemoveEmojiBreakers(Profile().Name); }

void NameChangeDialog::OnInputModified() {
    ValidatedInputDialog::OnInputModified();
    RefreshConfirmButtonText();
}

void NameChangeDialog::RefreshConfirmButtonText() {
    const int32_t price = Profile().RenameCost().Amount;
    if (price < 1) return ConfirmButton().SetContents({"common.confirm"});
    const TextColor color = Profile().CanRename() ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable;
    ConfirmButton().SetContents(
        {"common.confirm", CommonIcons::GetIcon(IconType::Gold), color, L(std::to_string(price))});
}

void NameChangeDialog::OnConfirm() {
    const int32_t price = Profile().RenameCost().Amount;
    if (price == 0) return Rename();
    if (!Profile().CanRename()) return ShowOutOfGoldDialog(*_activityManager);
    // The answer may come after this dialog has gone, so the callback holds a handle and does
    // nothing when it is empty. The sound belongs to the paid way only.
    ShowConsumeGoldConfirmationDialog(*_activityManager, price, [dialog = engine::Handle<NameChangeDialog>(this)] {
        if (!dialog) return;
        ZorAudio::PlaySound("ui_collect_valuable");
        dialog->Rename();
    });
}

void NameChangeDialog::Rename() {
    _activityManager->ProgressManager().UpdateProfileName(LastValidInput);
    _allianceManager->MarkAllianceMembersAsDirty();
    Close();
}

}  // namespace morvik
