/*
 * Holds how the map of one season and difficulty is drawn, and fits it to the rules. Of() loads
 * the matching asset and calls UpdateLogicConfiguration() when the rules' map has changed, which
 * places the levels along each province's path. A map can take its geometry from another one in
 * OnLoaded(), which then adapts the province ids to its own difficulty. Mismatches between rules
 * and drawing are logged and do not stop the loading.
 */
#include "screens/map/map_client_configuration.h"

#include <algorithm>

#include "core/support/geometry/spline_utils.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"

namespace morvik {

FIELD_STRUCT_FIELDS(ProvinceData) = {
    FIELD(Id),
    FIELD(Color),
    FIELD(TitleGradientColor),
    FIELD(TitleOutlineColor),
    FIELD(Points),
    FIELD(AllowDifferentLockedPosition),
    FIELD(ProvinceInfoPosition),
    FIELD(ProvinceInfoPositionLocked),
    FIELD(LevelIconDistance),
    FIELD(LevelPath),
};

DATA_FILE_FIELDS(MapClientConfiguration) = {
    FIELD(Season),
    FIELD(LevelDifficulty),
    FIELD(ShowProgressOnMap),
    FIELD(ProvinceBorderColor),
    FIELD(ProvinceGlowColor),
    FIELD(CurrentProvincePin),
    FIELD(CompletedProvincePin),
    FIELD(CurrentLevelPin),
    FIELD(CompletedLevelPin),
    FIELD(OutpostTowerPin),
    FIELD(Points),
    FIELD(TitanSpawningPoints),
    FIELD(Outline),
    FIELD(Provinces),
    FIELD(_geometryOf),
};

Rect ProvinceData::GetBounds(const std::vector<Vector2>& mapPoints) const {
    // Without this, Points[0] below would read from an empty list. Points holds indices into
    // mapPoints, and at() throws for one that is out of range. Corners (1, 4) and (3, 2) give a
    // minimum of (1, 2) and a maximum of (3, 4).
    if (Points.empty()) return {};
    Vector2 min = mapPoints.at(Points[0]), max = min;
    for (const int32_t index : Points) {
        const Vector2 point = mapPoints.at(index);
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    return Rect::FromMinMax(min, max);
}

void ProvinceData::PlaceLevels(int32_t levelCount) {
    // With an icon distance of 100 these are 15 and 35. The pattern 35, 15, 15, 35 adds up to 100,
    // so four steps lead from one level to the next, with dots at 35, 50 and 65 between them.
    const float between = 0.15f * LevelIconDistance, besideLevel = 0.5f * LevelIconDistance - between;
    LevelPositions = SplineUtils::EquidistantPointsOnSpline(LevelPath, LevelIconDistance, levelCount);
    // Counts from the positions that were found, not from levelCount, since a short path may hold
    // fewer. Three positions have two gaps and ask for 8 points; a single one asks for none.
    DotPositions = SplineUtils::PointsOnSplineAtGivenDistances(LevelPath, {besideLevel, between, between, besideLevel},
                                                               4 * static_cast<int32_t>(LevelPositions.size()) - 4);
}

std::shared_ptr<const MapClientConfiguration> MapClientConfiguration::Of(
    MapSeasons season, LevelDifficultyMode difficulty, const std::shared_ptr<const LogicConfiguration>& rules) {
    const std::string path =
        "Configuration/Map" + NameOf(season) + (difficulty == LevelDifficultyMode::Hard ? "Hard" : "") + "Config";
    const auto map = engine::Assets::Load<MapClientConfiguration>(path);
    if (!map) throw GameLogicException("Unknown season " + NameOf(season));
    // Compares addresses, so levels are placed again just when the rules bring another map object.
    // The pointer passed on points to the map but shares ownership of the whole rules object,
    // which keeps that address from being reused while it is stored here.
    if (map->SharedConfiguration.get() != &*rules->Map) map->UpdateLogicConfiguration({rules, &*rules->Map});
    return map;
}

void MapClientConfiguration::OnLoaded() {
    if (!_geometryOf) return;
    Points = _geometryOf->Points;
    TitanSpawningPoints = _geometryOf->TitanSpawningPoints;
    Outline = _geometryOf->Outline;
    Provinces = _geometryOf->Provinces;
    // The provinces are copies, so changing their ids leaves the map they came from as it was.
    // FindProvince() and UpdateLogicConfiguration() look them up by these ids.
    for (ProvinceData& province : Provinces)
        province.Id = ProvinceConfiguration::GetIdForDifficulty(province.Id, LevelDifficulty);
}

const ProvinceData* MapClientConfiguration::FindProvince(std::string_view id) const {
    const auto found = std::ranges::find(Provinces, id, &ProvinceData::Id);
    // The pointer leads into Provinces, so it must not be kept beyond this configuration or a
    // change to that list. An unknown id gives null.
    return found == Provinces.end() ? nullptr : &*found;
}

void MapClientConfiguration::UpdateLogicConfiguration(std::shared_ptr<const MapConfiguration> mapConfiguration) {
    SharedConfiguration = std::move(mapConfiguration);
    for (const std::string& id : ProvincesOfSeason().Keys()) {
        const auto province = std::ranges::find(Provinces, id, &ProvinceData::Id);
        if (province == Provinces.end()) {
            Logging::LogWarning("Client map is missing province " + id + "!");
            // A province that is not drawn is passed over, and the others still get their levels.
            continue;
        }
        const auto levelCount =
            std::ranges::count_if(LevelsOfSeason(), [&](const auto& level) { return level->Id.ProvinceId == id; });
        province->PlaceLevels(static_cast<int32_t>(levelCount));
        // If 8 of 10 levels fit, LevelPositions keeps 8 entries, so an index taken from the rules
        // can lie beyond its end.
        if (std::ssize(province->LevelPositions) < levelCount) {
            Logging::LogWarning("The path in province " + id + " can only hold " +
                                std::to_string(province->LevelPositions.size()) + " levels on client but there are " +
                                std::to_string(levelCount) + " levels on server!");
        }
    }
}

}  // namespace morvik
