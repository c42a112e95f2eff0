#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "rules/map/map_configuration.h"

namespace morvik {

namespace engine {
class Sprite;
}

// Where one province lies on its map. Label and path count from the middle of its bounds.
struct ProvinceData {
    std::string Id;
    morvik::Color Color, TitleGradientColor, TitleOutlineColor;
    std::vector<int32_t> Points;  // its polygon: positions in the map's points
    bool AllowDifferentLockedPosition = false;
    Vector2 ProvinceInfoPosition, ProvinceInfoPositionLocked;
    float LevelIconDistance = 297.89127f;
    std::vector<Vector2> LevelPath;  // the levels stand on a curve through these

    // Follow from the path. Every fourth dot lies under a level.
    std::vector<Vector2> LevelPositions, DotPositions;

    Rect GetBounds(const std::vector<Vector2>& mapPoints) const;
    void PlaceLevels(int32_t levelCount);

    FIELD_STRUCT(ProvinceData)
};

// How one of the four maps is drawn: "Configuration/MapSeason1Config", "...MapSeason1HardConfig" and so on.
class MapClientConfiguration : public engine::DataFile {
public:
    // Bound to these rules, which it keeps alive.
    static std::shared_ptr<const MapClientConfiguration> Of(MapSeasons season, LevelDifficultyMode difficulty,
                                                            const std::shared_ptr<const LogicConfiguration>& rules);

    MapSeasons Season = MapSeasons::Season1;
    LevelDifficultyMode LevelDifficulty = LevelDifficultyMode::Normal;
    bool ShowProgressOnMap = false;  // the coins that were won
    Color ProvinceBorderColor, ProvinceGlowColor;
    std::shared_ptr<engine::Sprite> CurrentProvincePin, CompletedProvincePin, CurrentLevelPin, CompletedLevelPin,
        OutpostTowerPin;
    std::vector<Vector2> Points;
    std::vector<Vector2> TitanSpawningPoints;
    std::vector<int32_t> Outline;
    std::vector<ProvinceData> Provinces;
    std::shared_ptr<const MapConfiguration> SharedConfiguration;

    const MapConfiguration::ProvinceTable& ProvincesOfSeason() const {
        return SharedConfiguration->Provinces(Season, LevelDifficulty);
    }
    const MapConfiguration::LevelList& LevelsOfSeason() const {
        return SharedConfiguration->Levels(Season, LevelDifficulty);
    }
    const ProvinceData* FindProvince(std::string_view id) const;  // none for one that is not drawn

    // Places the levels. A province that is not drawn and a path that is too short are warnings.
    void UpdateLogicConfiguration(std::shared_ptr<const MapConfiguration> mapConfiguration);

protected:
    void OnLoaded() override;

private:
    std::shared_ptr<MapClientConfiguration> _geometryOf;  // a hard map is drawn like its twin

    DATA_FILE(MapClientConfiguration)
};

}  // namespace morvik
