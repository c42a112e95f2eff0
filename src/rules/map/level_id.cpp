/*
 * Reads season and difficulty out of a level's address and moves an address to another difficulty
 * by changing its province id alone.
 */
#include "rules/map/level_id.h"

#include "rules/map/province_configuration.h"

namespace morvik {

MODEL_MEMBERS(LevelId) = {MEMBER(ProvinceId), MEMBER(Index)};

LevelDifficultyMode LevelId::GetDifficulty() const { return ProvinceConfiguration::GetDifficulty(ProvinceId); }

// Whatever lacks the prefix counts as the first season, ids of quests and tutorials included.
MapSeasons LevelId::GetSeason() const {
    return ProvinceId.starts_with("s2") ? MapSeasons::Season2 : MapSeasons::Season1;
}

LevelId LevelId::WithDifficulty(LevelDifficultyMode difficulty) const {
    return WithDifficulty(ProvinceId, Index, difficulty);
}

LevelId LevelId::WithDifficulty(std::string_view provinceId, int32_t index, LevelDifficultyMode difficulty) {
    // The index is carried over untouched, so the -1 of AfterLast survives the change.
    return {ProvinceConfiguration::GetIdForDifficulty(provinceId, difficulty), index};
}

std::string LevelId::ToString() const { return ProvinceId + "/" + std::to_string(Index); }

int32_t LevelId::GetHashCode() const {
    return (static_cast<int32_t>(KeyHash<std::string>()(ProvinceId)) * 397) ^ Index;
}

}  // namespace morvik
