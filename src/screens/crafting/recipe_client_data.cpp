/*
 * Looks up the picture and border colour of a training camp or weaponsmith recipe in that
 * building's data file.
 */
#include "screens/crafting/recipe_client_data.h"

#include "engine/assets/assets.h"
#include "engine/device/engine_log.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

FIELD_STRUCT_FIELDS(RecipeClientData) = {FIELD(Image), FIELD(BorderColor)};
DATA_FILE_FIELDS(RecipesClientConfiguration) = {FIELD(RecipesData)};

SpriteRef RecipeClientData::GetImage() const { return CommonIcons::OrPlaceholder(Image); }

// A file that fails to load and a recipe absent from it end alike: one error line and a default
// entry, whose white border and empty Image GetImage turns into the placeholder.
RecipeClientData RecipesClientConfiguration::Find(BuildingType campOrSmith, const std::string& recipeId) {
    const auto file =
        engine::Assets::Load<RecipesClientConfiguration>("Configuration/" + NameOf(campOrSmith) + "Config");
    if (file && file->RecipesData.contains(recipeId)) return file->RecipesData.at(recipeId);
    engine::EngineLog::Write(LogKind::Error, "No picture for the recipe " + recipeId);
    return {};
}

}  // namespace morvik
