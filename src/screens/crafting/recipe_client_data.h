#pragma once

#include <map>
#include <string>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "rules/model/base/building_type.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

struct RecipeClientData {
    SpriteRef Image;
    Color BorderColor{1, 1, 1, 1};

    SpriteRef GetImage() const;  // the placeholder when it has none
    FIELD_STRUCT(RecipeClientData)
};

// How the recipes of one building look: "Configuration/TrainingCampConfig" and "Configuration/WeaponsmithConfig".
class RecipesClientConfiguration : public engine::DataFile {
public:
    std::map<std::string, RecipeClientData> RecipesData;

    // An unknown recipe gets the placeholder, and an error line.
    static RecipeClientData Find(BuildingType campOrSmith, const std::string& recipeId);
    DATA_FILE(RecipesClientConfiguration)
};

}  // namespace morvik
