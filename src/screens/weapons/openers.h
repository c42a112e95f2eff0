/*
 * Declares the functions that open the weapon screens and dialogs, so that a caller needs neither
 * the screens' classes nor their headers.
 */
#pragma once

#include <functional>
#include <string>

namespace morvik {

template <class T>
class OrderedSet;
class ActivityManager;
class WeaponConfiguration;
class WeaponDefinition;
class WeaponLevelUpConfiguration;

void StartWeaponLevelUpActivity(ActivityManager& screens, const std::string& ownedWeaponId);
void StartWeaponAscensionActivity(ActivityManager& screens, const std::string& ownedWeaponId);
// Both callbacks belong to the confirm button: after a cancel neither is called. The set is
// copied, so the caller's own may change or go away.
void ShowDisassemblyDialog(ActivityManager& screens, const OrderedSet<std::string>& weaponsToDisassemble,
                           std::function<void()> onBegin, std::function<void()> onDone);
void ShowWeaponMaxLevelReached(ActivityManager& screens, const WeaponDefinition& weaponDefinition,
                               const std::string& ownedWeaponId, const WeaponConfiguration& weaponConfiguration,
                               const WeaponLevelUpConfiguration& levelUpConfig);

}  // namespace morvik
