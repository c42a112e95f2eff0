// The whole island in a corner of the screen.
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/hex_map_client_configuration.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"

namespace morvik {

// The island's size in the content's own units, with the padding taken off on both sides. Zoom is
// not in it, so what is compared with it must first be divided by the content's scale.
Vector2 HexMapViewController::MapExtent() const {
    return _zoomGestureHandler->Content().Size() - HexLayout::Padding * 2;
}

// From the minimap's lower left corner.
Vector2 HexMapViewController::OnMinimap(Vector2 position) const {
    // Scales by the ratio of minimap to map, on each axis by itself. With a padding of 50, an
    // extent of 2000 and a minimap 200 wide, x = 550 becomes 200 * 500 / 2000 = 50.
    return _minimap->Transform().Size() * (position - HexLayout::Padding) / MapExtent();
}

void HexMapViewController::ShowMinimap(bool show) {
    // Set before UpdateMinimap, which returns at once when the flag is false.
    _minimapEnabled = Show("Hud/Chart", show);
    if (show) DrawMinimapLand();
    UpdateMinimap(true);
}

void HexMapViewController::UpdateMinimap(bool regenerateMarkers) {
    if (!_minimapEnabled) return;
    engine::Object& own = *_minimap->Find("Player");
    own.SetActive(static_cast<bool>(Player));
    if (Player)
        own.Transform().SetAnchoredPosition(
            OnMinimap(_playersLayer->Transform().ToLocal(Player->Transform().Position()).XY()));
    if (regenerateMarkers) RegenerateMinimapMarkers();

    engine::Transform& frame = _minimap->Find("Frame")->Transform();
    // Dividing by the zoom gives the part of the map in view: a view 1000 wide at scale 2 shows
    // 500 units, which is a frame 50 wide on a minimap of 200 for an extent of 2000.
    const Vector2 inSight = Transform().Size() / _zoomGestureHandler->Content().LocalScale().XY();
    frame.SetSize(_minimap->Transform().Size() * inSight / MapExtent());
    frame.SetAnchoredPosition(OnMinimap(_cellsPooledScroll->MiddleOfView()));
    UpdateMinimapMaskIfNeeded();
}

void HexMapViewController::RegenerateMinimapMarkers() {
    engine::Object& layer = *_minimap->Find("Markers");
    // The markers are made anew from the map's state, so the old ones must go first or they would
    // pile up.
    layer.DestroyChildren();
    for (const auto& [index, cell] : Map()->RevealedCellsWithContents) {
        const HexMapGridItem* item = GetPooledCell(index);
        if (!item || !item->Configuration.Revealed || !(cell->HasAliveEnemy() || cell->HasValidChest())) continue;
        // A cell with a living enemy gets the enemy's marker even if it holds a chest as well.
        const auto& foe = cell->HasTitan() ? _minimapTitan : _minimapHorde;
        const auto& chest = cell->HasTreasureChest ? _minimapTreasureChest : _minimapRelicChest;
        (cell->HasAliveEnemy() ? foe : chest)
            ->Instantiate(&layer)
            .Transform()
            .SetAnchoredPosition(OnMinimap(item->Position));
    }
}

// Puts the hexes into one mesh, leaving out cell types whose minimap colour is fully transparent.
void HexMapViewController::DrawMinimapLand() {
    const Vector2 side = _minimap->Transform().Size() * HexLayout::CellSize / MapExtent();
    engine::Mesh mesh;
    for (const HexMapGridItem& item : _cellsPooledScroll->Items()) {
        const Color color = _looks->GetCellTypeData(item.Configuration.TypeId).MinimapColor;
        // OnMinimap gives the middle of the hex, but the rectangle starts at its corner, hence
        // half a side less.
        const Vector2 corner = OnMinimap(item.Position) - side * 0.5f;
        if (color.a > 0) HexagonGraphic::AddHexagon(mesh, {corner.x, corner.y, side.x, side.y}, {}, color);
    }
    _minimap->Find("Land")->Get<engine::MeshImage>()->SetMesh(std::move(mesh));
}

// A pixel for each hex.
void HexMapViewController::UpdateMinimapMaskIfNeeded() {
    constexpr Color32 Clear{0, 0, 0, 0}, Dark{0, 0, 0, 128};
    // Reading the flag also clears it. UpdateMinimap does not come this far while the minimap is
    // hidden, so a change made meanwhile waits for the next showing.
    if (!std::exchange(_minimapMaskDirty, false)) return;
    const HexMapConfiguration& rules = _activity->HexMapConfig();
    engine::Picture mask{rules.HexMapWidth, rules.HexMapWidth, {}};
    // Rows outside and columns inside, because the pixels are appended row by row.
    for (int32_t y = 0; y < mask.Height; y++) {
        for (int32_t x = 0; x < mask.Width; x++) {
            const HexCoordinates cell = HexCoordinates::FromOffsetCoordinates(x, y);
            mask.Pixels.push_back(
                GetPooledCell(rules.HexCoordinatesToIndex(cell.X, cell.Y))->Configuration.Revealed ? Clear : Dark);
        }
    }
    engine::TextureImage& fog = *_minimap->Find("Fog")->Get<engine::TextureImage>();
    const auto width = static_cast<float>(mask.Width);
    fog.SetUvRect({0.25f / width, 0.5f / width, 1, 1});  // the pixels' middles over the hexes'
    fog.SetTexture(std::make_shared<engine::Texture>(std::move(mask)));
}

void HexMapViewController::OnMinimapTapped(Vector2 share) {
    if (InputDisabled()) return;
    // A walk in progress checks this on each frame, and would otherwise pull the camera back to
    // the player.
    _shouldCameraFollow = false;
    _maxDistance = {};
    JumpTo(_zoomGestureHandler->Content().ToWorld(share * MapExtent()));
}

}  // namespace morvik
