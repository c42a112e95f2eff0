/*
 * Makes the crafting screens, their dialog, view components and client configuration known to the
 * engine and the screen table. Each type is named here by hand, so a further kind of crafting
 * screen needs its own line.
 */
#include "screens/crafting/crafting_view_controller.h"
#include "screens/crafting/forge_activity.h"
#include "screens/crafting/recipe_client_data.h"
#include "screens/crafting/recipe_dialog.h"
#include "screens/crafting/training_camp_activity.h"
#include "screens/crafting/weaponsmith_activity.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterCraftingTypes() {
    engine::DataFile::Register<RecipesClientConfiguration>();
    engine::ComponentType::Register<CraftingViewController>();
    engine::ComponentType::Register<RecipeItemView>();

    ScreenTable::AddScreen<ForgeActivity>();
    ScreenTable::AddScreen<TrainingCampActivity>();
    ScreenTable::AddScreen<WeaponsmithActivity>();
    ScreenTable::AddDialog<RecipeDialog>();
}

}  // namespace morvik
