#pragma once

#include <string>
#include <vector>

#include "client/content/story/story_step.h"
#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

struct HexCellClientData {
    SpriteRef Image;                 // the fog over it: square, and light enough to be tinted
    std::vector<SpriteRef> Grounds;  // what the fog hides; neighbours take different ones
    Color MinimapColor{0, 0, 0, 0};

    FIELD_STRUCT(HexCellClientData)
};

struct HexMapClientData {
    std::vector<StoryStep> StartStory;

    FIELD_STRUCT(HexMapClientData)
};

// "Configuration/HexMapConfig": how the island and its monsters look, and the story that leads there.
class HexMapClientConfiguration : public engine::DataFile {
public:
    static std::shared_ptr<const HexMapClientConfiguration> Load();

    ClientDataTable<HexCellClientData> CellTypesData;  // by the type's number
    ClientDataTable<HexMapClientData> HexMapsData;
    ClientDataTable<SpriteRef> EnemiesData;
    Color InvestigateModeInactiveColor{0.25f, 0.25f, 0.25f, 0.75f};
    Color UnlockedCellColor{0.25f, 0.25f, 0.25f, 0.75f};
    Color LockedCellColor{0.125f, 0.125f, 0.125f, 1};

    const HexCellClientData& GetCellTypeData(int32_t cellType) const;  // the first for an unknown one
    // None for an unknown id.
    const HexMapClientData* GetHexMapClientData(const std::string& id) const { return FindClientData(HexMapsData, id); }
    SpriteRef GetHexMapEnemySprite(const std::string& id) const;

protected:
    void OnLoaded() override;

    DATA_FILE(HexMapClientConfiguration)
};

}  // namespace morvik
