#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "core/support/vectors.h"
#include "engine/scene/object.h"
#include "rules/hexmap/hex_coordinates.h"

namespace morvik {

namespace engine {
class Template;
}
class HexCell;
class HexMapPlayer;
class HexMapViewController;

// Hexes stand on a point and are 600 high. Positions count from the lower left corner of the map's content.
namespace HexLayout {
constexpr float CellSize = 600;
constexpr Vector2 Pitch{519, 450};
constexpr Vector2 Padding{900, 1100};  // to the middle of the first hex

Vector2 PositionOf(HexCoordinates cell);
HexCoordinates CoordinatesAt(Vector2 position);
Vector2 ContentSize(int32_t width);
std::string SectorAt(Vector2 position, Vector2 contentSize);  // "A1" at the upper left to "I9"
}  // namespace HexLayout

// What is shown of one hex. It lags behind the map's state while somebody is still on his way there.
struct PooledHexCellItemConfig {
    HexMapViewController* View = nullptr;
    int32_t Index = 0;
    int32_t TypeId = 0;
    bool Revealed = false;
    bool Unlocked = false;
    bool Highlighted = false;
    Color HighlightColor = Color::White;
    std::vector<engine::Handle<HexMapPlayer>> Players;  // the first is shown in full

    // Only one who stands here. The own player keeps the first place; else the newcomer takes it.
    void AddPlayer(HexMapPlayer& player, const std::string& mainPlayerId);
    void RemovePlayer(const HexMapPlayer& player);
    void ShowHighlight(bool show, Color color);
};

class HexMapGridItem {
public:
    PooledHexCellItemConfig Configuration;
    Vector2 Position;
    engine::Handle<HexCell> Component;  // only while it is near the screen

    bool IsVisible() const;
};

// A square of hexes in a content that scrolls and zooms, with views for those near the screen only. A frame costs the
// same however large the map is.
class PooledHexGridScroll {
public:
    static constexpr Vector2 ParkingPosition{50000, 0};

    std::function<void(int32_t index)> OnHideItem;  // before its view is parked
    std::function<void()> OnNewItemsShown;

    // The views are made in `hitArea`, whose pivot lies at the content's lower left corner.
    PooledHexGridScroll(std::shared_ptr<engine::Template> cellTemplate, engine::Object& scrollArea,
                        engine::Object& hitArea);

    void UpdateConfigurations(std::vector<PooledHexCellItemConfig> configurations,
                              int32_t width);  // in the order of the map
    void Clear();                              // of items and views
    void Update();                             // every frame
    void RefreshConfigs();

    std::vector<HexMapGridItem>& Items() { return _items; }
    HexMapGridItem* GetItem(int32_t index);                              // none outside the map
    const std::vector<int32_t>& ShownIndexes() const { return _shown; }  // in rising order
    Vector2 MiddleOfView() const;

private:
    std::vector<int32_t> IndexesNearView() const;
    void ShowItem(HexMapGridItem& item);
    void HideItem(HexMapGridItem& item);

    std::shared_ptr<engine::Template> _cellTemplate;
    engine::Handle<engine::Object> _scrollArea, _hitArea;
    std::vector<HexMapGridItem> _items;
    std::vector<int32_t> _shown;
    std::vector<engine::Handle<HexCell>> _pool;
    int32_t _width = 0;
};

}  // namespace morvik
