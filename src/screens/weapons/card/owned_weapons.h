#pragma once

#include <string>

namespace morvik {

class ActivityManager;
class GameProgress;

// What the roster and the weapons' own screens both ask and show.

// With all its buttons, and swiped in the roster's order.
void ShowRosterWeaponCard(ActivityManager& manager, const std::string& ownedWeaponId);
// Names the province at which weapons can be improved and taken apart.
void ShowWeaponFeaturesLockedDialog(ActivityManager& manager, const std::string& titleKey);
// Of a tournament that the player has joined and that is not over.
bool IsWeaponInPvpEventDefenseTeam(const GameProgress& progress, const std::string& ownedWeaponId);

}  // namespace morvik
