/*
 * Lets other screens open the hero screens without including their activity classes. Each function
 * takes the activity manager and ids of owned things, and returns nothing; what happens later
 * reaches the caller through callbacks. The types are only declared ahead, so a caller that builds
 * a set, a cost or a list of amounts must include its full definition.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace morvik {

template <class T>
class OrderedSet;
// The underlying type has to match the one in the enum's definition, or the two declarations won't
// compile together.
enum class TabType : int32_t;
class ActivityManager;
class CompositeCost;
class CostumeItemConfiguration;
class EntityIdWithAmount;
class RosterActivity;
class TextKey;

// `conclude` may be left out. It is handed the roster itself, so a caller can go on to steer it,
// while `tab` is applied during preparation.
void StartRosterActivity(ActivityManager& screens, TabType tab, std::function<void(RosterActivity&)> conclude = {});
void StartHeroLevelUpActivity(ActivityManager& screens, const std::string& ownedHeroId,
                              const std::optional<std::string>& costumeId);
// The costume pointers own nothing; their configurations belong to someone else.
void StartHeroLevelUpResultsActivity(ActivityManager& screens, const std::string& leveledHeroOwnedId,
                                     const std::optional<std::string>& leveledCostumeId,
                                     const OrderedSet<std::string>& sacrificedHeroesOwnedIds,
                                     const std::vector<const CostumeItemConfiguration*>& costumeItemsToSacrifice,
                                     const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount,
                                     bool resumePreviousActivity);
void StartHeroAscensionActivity(ActivityManager& screens, const std::string& ownedHeroId,
                                const std::optional<std::string>& costumeId);
void StartHeroAscensionResultsActivity(ActivityManager& screens, const std::string& ownedHeroId,
                                       const std::optional<std::string>& costumeId, const CompositeCost& cost);
void StartSpecialSkillLearnActivity(ActivityManager& screens, const std::string& ownedHeroId,
                                    const std::optional<std::string>& costumeId);
void StartHeroTalentActivity(ActivityManager& screens, const std::string& ownedHeroId,
                             const std::optional<std::string>& costumeId);
void StartWeaponAscensionResultsActivity(ActivityManager& screens, const std::string& ownedWeaponId,
                                         const OrderedSet<std::string>& weaponsToSacrifice);
void ShowTalentsResetDialog(ActivityManager& screens, const std::string& ownedHeroId,
                            std::function<void()> onTreeReset);
// The call doesn't return the player's answer, so whatever depends on a yes has to go into
// onConfirmed.
void ShowSacrificeWarning(ActivityManager& screens, const TextKey& warningTitle, const TextKey& warningMessage,
                          std::function<void()> onConfirmed);

}  // namespace morvik
