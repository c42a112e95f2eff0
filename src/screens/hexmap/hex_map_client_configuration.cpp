/*
 * Names the fields of the island's client configuration, gives its story steps their type and id
 * once they are loaded, and answers lookups by cell type and enemy id with a fallback for those
 * the tables lack.
 */
#include "screens/hexmap/hex_map_client_configuration.h"

#include "engine/assets/assets.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"

namespace morvik {

FIELD_STRUCT_FIELDS(HexCellClientData) = {FIELD(Image), FIELD(Grounds), FIELD(MinimapColor)};
FIELD_STRUCT_FIELDS(HexMapClientData) = {FIELD(StartStory)};
DATA_FILE_FIELDS(HexMapClientConfiguration) = {
    FIELD(CellTypesData),     FIELD(HexMapsData),     FIELD(EnemiesData), FIELD(InvestigateModeInactiveColor),
    FIELD(UnlockedCellColor), FIELD(LockedCellColor),
};

std::shared_ptr<const HexMapClientConfiguration> HexMapClientConfiguration::Load() {
    return engine::Assets::Load<HexMapClientConfiguration>("Configuration/HexMapConfig");
}

// A step's text is found by its id: "monster_island.start.0".
void HexMapClientConfiguration::OnLoaded() {
    for (auto& [id, map] : HexMapsData) {
        // The number is the step's place in the list, so inserting or reordering steps changes
        // which text the later ones get.
        for (size_t i = 0; i < map.StartStory.size(); i++) {
            map.StartStory[i].Type = StoryStepType::QuestStory;
            map.StartStory[i].Id = id + ".start." + std::to_string(i);
        }
    }
}

// The table is keyed by text, so type 3 is looked up as "3"; the fallback needs at least one
// entry.
const HexCellClientData& HexMapClientConfiguration::GetCellTypeData(int32_t cellType) const {
    const HexCellClientData* data = FindClientData(CellTypesData, std::to_string(cellType));
    return data ? *data : CellTypesData.begin()->second;
}

SpriteRef HexMapClientConfiguration::GetHexMapEnemySprite(const std::string& id) const {
    const SpriteRef* sprite = FindClientData(EnemiesData, id);
    return sprite ? *sprite : nullptr;
}

}  // namespace morvik
