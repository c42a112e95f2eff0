/*
 * Names what a recipe dialog shows; the weaponsmith values stay last, as RecipeDialog compares
 * against WeaponsmithResearch.
 */
#pragma once

#include "core/json/enum_names.h"

namespace morvik {

MORVIK_ENUM(RecipeDialogType, ForgeResearch, ForgeCraft, ForgeMissingResources, TrainingCampResearch, TrainingCampTrain,
            TrainingCampMissingResources, HeroTalent, WeaponsmithResearch, WeaponsmithTrain,
            WeaponsmithMissingResources)

}  // namespace morvik
