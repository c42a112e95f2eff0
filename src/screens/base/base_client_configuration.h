#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "rules/model/base/building_type.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

// Something that moves on a building. Scales and positions are by look; the last holds for all later looks.
struct BuildingAnimationData {
    TemplateRef Template;
    int32_t MinBuildingLevel = 0;
    std::vector<Vector2> LocalScales;
    std::vector<Vector2> Positions;
    FIELD_STRUCT(BuildingAnimationData)
};

struct ExtraAnimationData {
    TemplateRef Template;
    Vector2 LocalScale;
    Vector2 Position;
};

struct BuildingClientData {
    std::vector<int32_t> LevelsForSprites;  // the first level of each look
    std::vector<SpriteRef> Sprites;
    std::vector<BuildingAnimationData> ExtraAnimations;
    SpriteRef ConstructInProgress, UpgradeInProgress, ShadowSprite;

    size_t GetLevelIndex(int32_t level) const;
    SpriteRef GetSpriteForLevel(int32_t level) const;
    std::vector<ExtraAnimationData> GetExtraAnimations(int32_t level) const;
    FIELD_STRUCT(BuildingClientData)
};

struct BuildingSlotClientData {
    std::string Id;
    Vector2 Position;
    FIELD_STRUCT(BuildingSlotClientData)
};

struct BaseSectionData {
    std::string Id;
    int32_t StrongholdLevelRequirement = 0;
    Vector2 NextUnlockPosition;
    std::vector<Vector2> FogPoints;  // around all that is clear once it is unlocked
    FIELD_STRUCT(BaseSectionData)
};

MORVIK_ENUM(LittlePersonState, Down, DownRight, Right, UpRight, Up, UpLeft, Left, DownLeft, Waving)

// How the island looks: "Configuration/BaseConfig". Places count from its lower left corner.
class BaseClientConfiguration : public engine::DataFile {
public:
    std::map<BuildingType, BuildingClientData> BuildingsClientData;
    std::vector<BuildingSlotClientData> BuildingSlotsClientData;
    std::vector<BaseSectionData> BaseSectionsData;  // in the order in which they unlock
    std::map<LittlePersonState, std::vector<SpriteRef>> LittlePeopleData;

    const BuildingSlotClientData& Slot(const std::string& id) const;  // fails for an unknown one
    SpriteRef GetSlotSprite(BuildingSlotType slotType) const;         // of an empty slot, or none

private:
    std::map<BuildingSlotType, SpriteRef> _buildingSlotTypesData;

    DATA_FILE(BaseClientConfiguration)
};

}  // namespace morvik
