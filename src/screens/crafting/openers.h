/*
 * Lets other screens open the crafting screens and recipe dialogs without including their headers,
 * as it needs nothing but forward declarations and ButtonInfo. Screens are named by building slot;
 * the dialogs take the recipe or talent itself and what a tap should do.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

// The underlying type is spelled out so the enum can be passed by value while incomplete; it has
// to agree with the full definition.
enum class RecipeDialogType : int32_t;
class ActivityManager;
class ForgeRecipe;
class HeroConfiguration;
class TalentTreeNodeConfiguration;
class TextKey;
class TrainingCampRecipe;
class WeaponsmithRecipe;

void StartForgeActivity(ActivityManager& screens, const std::string& slot, bool switching = false);
void StartTrainingCampActivity(ActivityManager& screens, const std::string& slot, bool switching = false);
void StartWeaponsmithActivity(ActivityManager& screens, const std::string& slot, bool switching = false);
// With an empty onClick the dialog still opens, but its button cannot be tapped.
void ShowForgeRecipeDialog(ActivityManager& screens, const TextKey& title, const ForgeRecipe& recipe,
                           RecipeDialogType type, std::function<void()> onClick);
void ShowTrainingRecipeDialog(ActivityManager& screens, const TextKey& title, const TrainingCampRecipe& recipe,
                              RecipeDialogType type, std::function<void()> onClick);
void ShowWeaponsmithRecipeDialog(ActivityManager& screens, const TextKey& title, const WeaponsmithRecipe& recipe,
                                 RecipeDialogType type, std::function<void()> onClick);
void ShowHeroTalentDialog(ActivityManager& screens, const TextKey& title, const TextKey& description,
                          const TalentTreeNodeConfiguration& nodeConfig, const HeroConfiguration& heroConfig,
                          std::vector<ButtonInfo> buttons);

}  // namespace morvik
