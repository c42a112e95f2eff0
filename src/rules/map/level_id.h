#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "core/json/model.h"

namespace morvik {

MORVIK_ENUM(MapSeasons, Season1, Season2)
MORVIK_ENUM(LevelDifficultyMode, Normal, Hard)

// The moments of a campaign level at which a story can be told.
MORVIK_ENUM(SeasonStoryTrigger, OnLevelButtonClick, BeforeTeamEdit, OnLevelCompleted, OnLevelUnlocked)

// The address of a battle level: of the campaign ("province_1", "s2_province_1_hardmode"), of a quest line ("quest_"
// and the line's id), of a horde or of a tutorial. A plain value; one that can be absent is a std::optional.
class LevelId {
public:
    static constexpr std::string_view TitanId = "titan";  // a reserved province id

    LevelId() = default;
    LevelId(std::string provinceId, int32_t index) : ProvinceId(std::move(provinceId)), Index(index) {}

    std::string ProvinceId;
    int32_t Index = 0;  // within the province, from 0

    // Stands for "every level up to the end of this province is done, and no further one is open".
    static LevelId AfterLast(std::string provinceId) { return {std::move(provinceId), -1}; }
    bool IsAfterLast() const { return Index < 0; }

    // Told by the province id alone.
    LevelDifficultyMode GetDifficulty() const;
    MapSeasons GetSeason() const;

    LevelId WithDifficulty(LevelDifficultyMode difficulty) const;
    static LevelId WithDifficulty(std::string_view provinceId, int32_t index, LevelDifficultyMode difficulty);

    std::string ToString() const;  // "province_1/3"
    int32_t GetHashCode() const;
    bool operator==(const LevelId&) const = default;

    MODEL(LevelId)
};

}  // namespace morvik

template <>
struct std::hash<morvik::LevelId> {
    size_t operator()(const morvik::LevelId& id) const { return static_cast<uint32_t>(id.GetHashCode()); }
};
