/*
 * Sets up and opens two dialogs for the team screens: one renames a team, the other shows which
 * hero carries a wanted weapon. Each opener makes its dialog through the ActivityManager, fills it
 * and then shows it. The rename dialog stores the new name itself, while the weapon dialog leaves
 * the decision to the buttons its caller passes in.
 */
#include "screens/teams/widgets/team_dialogs.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/teams/openers.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(TeamNameChangeDialog) = {FIELD(_teamPower)};
COMPONENT_FIELDS(EquipWeaponDialog) = {FIELD(Portrait), FIELD(Message)};

// InitialInput returns _currentName, so the name has to be stored before the base class is
// configured.
void TeamNameChangeDialog::Configure(std::string currentName, std::string teamId,
                                     std::function<void(const std::string&)> onSubmit, int32_t teamPower) {
    _currentName = std::move(currentName);
    _teamId = std::move(teamId);
    _onSubmit = std::move(onSubmit);
    _teamPower->SetText(std::to_string(teamPower));
    ValidatedInputDialog::Configure();
}

// Progress gets the name before the callback runs, so the callback can rely on the update having
// been requested. The callback may be empty.
void TeamNameChangeDialog::OnConfirm() {
    _activityManager->ProgressManager().UpdateTeamName(LastValidInput, _teamId);
    if (_onSubmit) _onSubmit(LastValidInput);
    Close();
}

void ShowTeamNameChangeDialog(ActivityManager& screens, const std::string& currentName, const std::string& teamId,
                              std::function<void(const std::string&)> onNameChanged, int32_t teamPower) {
    TeamNameChangeDialog& dialog = screens.MakeDialog<TeamNameChangeDialog>();
    dialog.Configure(currentName, teamId, std::move(onNameChanged), teamPower);
    screens.ShowDialogWithoutButtons("teamedit.rename", dialog, DialogType::Normal);
}

// Portrait and message both use the hero's active definition, so they agree when a costume is
// worn.
void ShowDialogEquipWeapon(ActivityManager& screens, const std::string& ownedHeroId, std::vector<ButtonInfo> buttons) {
    const HeroDefinition& hero =
        screens.ProgressManager().CurrentProgress().Heroes->GetOwnedHero(ownedHeroId).ActiveHeroDefinition();
    EquipWeaponDialog& dialog = screens.MakeDialog<EquipWeaponDialog>();
    dialog.Portrait->SetValues(hero, ownedHeroId, hero.Id, {.Size = HeroPortraitSize::Compact, .ClickEnabled = false});
    dialog.Message->SetKey("teamedit.equiptoother.message", TextKey(Language::GetHeroNameKey(hero.Id)));
    screens.ShowDialog("teamedit.equiptoother.title", dialog, DialogType::Normal, std::move(buttons));
}

}  // namespace morvik
