/*
 * Lists the fields of the island's configuration and picks the sprite, scale and position that fit
 * a building's level. GetLevelIndex turns a level into a look, and the lookups use that look as an
 * index into their own lists through OfLook.
 */
#include "screens/base/base_client_configuration.h"

#include <algorithm>

#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/glh.h"

namespace morvik {

FIELD_STRUCT_FIELDS(BuildingAnimationData) = {FIELD(Template), FIELD(MinBuildingLevel), FIELD(LocalScales),
                                              FIELD(Positions)};
FIELD_STRUCT_FIELDS(BuildingClientData) = {FIELD(LevelsForSprites),    FIELD(Sprites),           FIELD(ExtraAnimations),
                                           FIELD(ConstructInProgress), FIELD(UpgradeInProgress), FIELD(ShadowSprite)};
FIELD_STRUCT_FIELDS(BuildingSlotClientData) = {FIELD(Id), FIELD(Position)};
FIELD_STRUCT_FIELDS(BaseSectionData) = {FIELD(Id), FIELD(StrongholdLevelRequirement), FIELD(NextUnlockPosition),
                                        FIELD(FogPoints)};
DATA_FILE_FIELDS(BaseClientConfiguration) = {FIELD(BuildingsClientData), FIELD(BuildingSlotsClientData),
                                             FIELD(BaseSectionsData), FIELD(LittlePeopleData),
                                             FIELD(_buildingSlotTypesData)};

namespace {

// Looks past the end get the last value: with two scales, look 3 becomes min(3, 1) = 1. For an
// empty list size() - 1 wraps to a huge number, so at() throws.
template <class T>
const T& OfLook(const std::vector<T>& values, size_t look) {
    return values.at(std::min(look, values.size() - 1));
}

}  // namespace

// LevelsForSprites must ascend for the binary search. With {1, 5, 10}, level 7 stops before the 10
// at index 2, which gives look 1. A level below the first entry gets look 0.
size_t BuildingClientData::GetLevelIndex(int32_t level) const {
    const auto reached =
        std::upper_bound(LevelsForSprites.begin(), LevelsForSprites.end(), level) - LevelsForSprites.begin();
    return reached > 0 ? reached - 1 : 0;
}

SpriteRef BuildingClientData::GetSpriteForLevel(int32_t level) const { return OfLook(Sprites, GetLevelIndex(level)); }

std::vector<ExtraAnimationData> BuildingClientData::GetExtraAnimations(int32_t level) const {
    const size_t look = GetLevelIndex(level);
    std::vector<ExtraAnimationData> animations;
    for (const BuildingAnimationData& data : ExtraAnimations) {
        // Compared with the building's level, not its look, so an animation can begin in the
        // middle of a look.
        if (data.MinBuildingLevel > level) continue;
        animations.push_back({data.Template, OfLook(data.LocalScales, look), OfLook(data.Positions, look)});
    }
    return animations;
}

const BuildingSlotClientData& BaseClientConfiguration::Slot(const std::string& id) const {
    const auto slot = std::ranges::find(BuildingSlotsClientData, id, &BuildingSlotClientData::Id);
    GLH::AssertWithContext(slot != BuildingSlotsClientData.end(), id);
    return *slot;
}

SpriteRef BaseClientConfiguration::GetSlotSprite(BuildingSlotType slotType) const {
    const auto entry = _buildingSlotTypesData.find(slotType);
    return entry == _buildingSlotTypesData.end() ? nullptr : entry->second;
}

}  // namespace morvik
