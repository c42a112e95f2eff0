/*
 * Answers and shows what several weapon screens need about an owned weapon, working from the
 * current progress each time and keeping no state of its own. One function looks up the weapon and
 * opens its card, one tells the player where the weapon features unlock, and one tests for a place
 * in a running event's defence team.
 */
#include "screens/weapons/card/owned_weapons.h"

#include "client/progress/game_progress_manager.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"

namespace morvik {

void ShowRosterWeaponCard(ActivityManager& manager, const std::string& ownedWeaponId) {
    const WeaponsState& weapons = *manager.ProgressManager().CurrentProgress().Weapons;
    // ScrollerActive makes StartWeaponInfoActivity fill in the roster's order itself, so no list
    // is passed here.
    manager.StartWeaponInfoActivity(weapons.GetOwnedWeaponDefinition(ownedWeaponId), {.OwnedWeaponId = ownedWeaponId,
                                                                                      .ScrollerActive = true,
                                                                                      .HasLevelUpButtons = true,
                                                                                      .ShowDisassembleButton = true});
}

void ShowWeaponFeaturesLockedDialog(ActivityManager& manager, const std::string& titleKey) {
    const MapConfiguration& map = *manager.ProgressManager().CurrentProgress().Config->Map;
    // The province index is raised by one for display: index 4 is shown as 5.
    manager.ShowSimpleDialog("WeaponFeaturesLocked", titleKey,
                             {"map.province.feature_locked", map.GetProvinceIndex(map.WeaponsUnlockAtProvince) + 1});
}

bool IsWeaponInPvpEventDefenseTeam(const GameProgress& progress, const std::string& ownedWeaponId) {
    const PvpEventState& event = *progress.PvpEvents;
    // The weapons state is asked only once the event is joined and unfinished, as the team is
    // picked by that event's rarity and element requirements.
    return event.IsRegisteredForCurrentEvent() && !event.IsFinished() &&
           progress.Weapons->IsWeaponInPvpEventDefense(ownedWeaponId, event.RarityRequirementsId(),
                                                       event.ElementRequirementsId());
}

}  // namespace morvik
