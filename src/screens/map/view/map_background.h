#pragma once

#include <optional>

#include "engine/drawing/graphic.h"
#include "rules/map/level_id.h"

namespace morvik {

// The painted map: one quad that reaches beyond the map's square, whose lower left corner is the object's pivot.
class MapBackground : public engine::Graphic {
public:
    int32_t Size() const { return _innerSize; }
    int32_t Padding() const { return _padding; }

    // Loads that season's pictures, in the active difficulty, behind a black cover; nothing happens when it has them.
    void SetSeason(MapSeasons season);
    // The mask covers the map's square: clouds of that colour lie over its red, their shadow over its green. None
    // covers nothing.
    void UpdateMask(std::shared_ptr<engine::Texture> mask, morvik::Color glowColor);

    std::shared_ptr<engine::Material> DrawingMaterial() const override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    struct Pictures;
    static Routine LoadSeasonMap(engine::Handle<MapBackground> self, Pictures pictures, int32_t load);
    engine::Material& MapMaterial();
    engine::Object& MakeCover();

    int32_t _innerSize = 10000;
    int32_t _padding = 3075;
    std::shared_ptr<engine::Material> _mapMaterial;  // its own copy
    std::optional<std::pair<MapSeasons, LevelDifficultyMode>> _shown;
    int32_t _newestLoad = 0;

    COMPONENT(MapBackground, engine::Graphic)
};

}  // namespace morvik
