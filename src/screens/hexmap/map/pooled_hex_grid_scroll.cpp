/*
 * Places hexes on a plane and keeps views only for those near the screen. The layout functions
 * turn cell coordinates into positions in the content and back. Each Update works out which
 * indexes are near, hides those that have left and gives their views to those that have come in; a
 * record without a view stays in the list, at the place of its index. The shown indexes must stay
 * in rising order, because Update does a binary search in them.
 */
#include "screens/hexmap/map/pooled_hex_grid_scroll.h"

#include <algorithm>
#include <cmath>

#include "client/runtime/engine_tools.h"
#include "engine/scene/template.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"

namespace morvik {

// ---- the layout ----

Vector2 HexLayout::PositionOf(HexCoordinates cell) {
    const auto row = static_cast<float>(cell.Y);
    // Each row stands half a hex further right than the one below: cell (1, 2) gives (1 + 1) * 519
    // + 900 = 1938 and 2 * 450 + 1100 = 2000.
    return Vector2{static_cast<float>(cell.X) + 0.5f * row, row} * Pitch + Padding;
}

// Cube coordinates add up to 0; the one that rounding has moved most gives way.
HexCoordinates HexLayout::CoordinatesAt(Vector2 position) {
    const Vector2 steps = (position - Padding) / Pitch;
    const float a = steps.x - steps.y / 2, c = steps.y, b = -a - c;
    float ra = std::nearbyint(a), rc = std::nearbyint(c);
    const float rb = std::nearbyint(b);
    const float da = std::abs(a - ra), db = std::abs(b - rb), dc = std::abs(c - rc);
    // Say a = 1.45, c = 0.4 and b = -1.85: rounding gives 1, 0 and -2, which add up to -1. Here a
    // has moved most, so it becomes 2. When b has moved most nothing is mended, as it is not
    // returned.
    if (da > dc && da > db) {
        ra = -rc - rb;
    } else if (dc > db) {
        rc = -ra - rb;
    }
    return {static_cast<int32_t>(ra), static_cast<int32_t>(rc)};
}

Vector2 HexLayout::ContentSize(int32_t width) { return Pitch * static_cast<float>(width) + Padding * 2; }

std::string HexLayout::SectorAt(Vector2 position, Vector2 contentSize) {
    constexpr float Sectors = 9;
    // Halfway across is 4.5, so sector 4, letter E. The digit counts down from the bottom: the
    // topmost ninth is sector 8 and reads 1. The clamp puts places in the padding into the outer
    // sectors.
    const Vector2 place = (position - Padding) / (contentSize - Padding * 2) * Sectors;
    const auto sector = [](float along) {
        return static_cast<int32_t>(std::clamp(std::floor(along), 0.0f, Sectors - 1));
    };
    return {static_cast<char>('A' + sector(place.x)), static_cast<char>('9' - sector(place.y))};
}

// ---- a hex's record ----

void PooledHexCellItemConfig::AddPlayer(HexMapPlayer& player, const std::string& mainPlayerId) {
    if (player.CurrentCellIndex() != Index) return;
    RemovePlayer(player);
    const bool mainPlayerLeads = !Players.empty() && Players.front()->Id() == mainPlayerId;
    // The flag counts as 0 or 1: with the own player in front, B joins [own, A] as [own, B, A];
    // otherwise B goes first. The removal above keeps a second call from listing anyone twice.
    Players.emplace(Players.begin() + mainPlayerLeads, player);
}

void PooledHexCellItemConfig::RemovePlayer(const HexMapPlayer& player) {
    std::erase_if(Players, [&](const auto& listed) { return listed.Get() == &player; });
}

void PooledHexCellItemConfig::ShowHighlight(bool show, Color color) {
    Highlighted = show;
    HighlightColor = color;
}

// ---- the grid ----

bool HexMapGridItem::IsVisible() const { return static_cast<bool>(Component); }

PooledHexGridScroll::PooledHexGridScroll(std::shared_ptr<engine::Template> cellTemplate, engine::Object& scrollArea,
                                         engine::Object& hitArea)
    : _cellTemplate(std::move(cellTemplate)), _scrollArea(scrollArea), _hitArea(hitArea) {}

void PooledHexGridScroll::UpdateConfigurations(std::vector<PooledHexCellItemConfig> configurations, int32_t width) {
    // Hiding needs the old items, so it comes before they go, and the handler still finds their
    // records. Emptying _shown makes the next Update see a difference and give out views again,
    // even with the camera at rest.
    for (const int32_t index : std::exchange(_shown, {})) HideItem(_items[index]);
    _items.clear();
    _width = width;
    for (PooledHexCellItemConfig& config : configurations) {
        const Vector2 position = HexLayout::PositionOf(HexCoordinates::FromIndex(config.Index, width));
        _items.push_back({std::move(config), position, {}});
    }
    _scrollArea->Transform().SetSizeDelta(HexLayout::ContentSize(width));
}

void PooledHexGridScroll::Clear() {
    // Destroys shown and pooled views alike without firing OnHideItem, so the handles to them are
    // dropped as well.
    _hitArea->DestroyChildren();
    _items.clear();
    _shown.clear();
    _pool.clear();
}

HexMapGridItem* PooledHexGridScroll::GetItem(int32_t index) {
    return index >= 0 && index < std::ssize(_items) ? &_items[index] : nullptr;
}

void PooledHexGridScroll::RefreshConfigs() {
    for (const int32_t index : _shown)
        _items[index].Component->SetConfiguration(_items[index].Configuration, _items[index].Position);
}

Vector2 PooledHexGridScroll::MiddleOfView() const {
    const engine::Transform& content = _scrollArea->Transform();
    return content.Size() * 0.5f - content.LocalPosition().XY() / content.LocalScale().XY();
}

// With a band around the view, so that no hex pops in at its edge.
std::vector<int32_t> PooledHexGridScroll::IndexesNearView() const {
    const Vector2 view = _scrollArea->Parent()->Transform().Size() + Vector2{HexLayout::CellSize, HexLayout::CellSize};
    // Half the view in steps of the grid: a width of 1080 plus the band of 600 at scale 0.5
    // reaches 840 / 0.5 / 519, about 3.2 columns, to each side.
    const Vector2 reach = view * 0.5f / _scrollArea->Transform().LocalScale().XY() / HexLayout::Pitch;
    const Vector2 middle = (MiddleOfView() - HexLayout::Padding) / HexLayout::Pitch;
    const auto first = [](float from) { return std::max(static_cast<int32_t>(std::ceil(from)), 0); };
    const auto last = [this](float to) { return std::min(static_cast<int32_t>(std::floor(to)), _width - 1); };

    std::vector<int32_t> indexes;
    for (int32_t row = last(middle.y + reach.y); row >= first(middle.y - reach.y); row--) {
        // Odd rows are shifted right by half a hex, so the view's middle lies half a column
        // further left in them.
        const float x = middle.x - (row % 2 == 1 ? 0.5f : 0);
        for (int32_t column = first(x - reach.x); column <= last(x + reach.x); column++) {
            // Index 0 is at the left of the top row, so going down the rows gives rising indexes.
            // With a width of 10, row 9 starts at index 0 and row 8 at index 10.
            const int32_t index = (_width - 1 - row) * _width + column;
            if (index < std::ssize(_items)) indexes.push_back(index);
        }
    }
    return indexes;
}

void PooledHexGridScroll::Update() {
    std::vector<int32_t> near = IndexesNearView();
    if (near == _shown) return;
    const std::vector<int32_t> before = std::exchange(_shown, std::move(near));
    // Leavers are hidden first, so that their views are in the pool when the newcomers need one.
    for (const int32_t index : before) {
        if (!std::ranges::binary_search(_shown, index)) HideItem(_items[index]);
    }
    bool anyIsNew = false;
    for (const int32_t index : _shown) {
        if (_items[index].IsVisible()) continue;
        ShowItem(_items[index]);
        anyIsNew = true;
    }
    if (anyIsNew) Fire(OnNewItemsShown);
}

void PooledHexGridScroll::ShowItem(HexMapGridItem& item) {
    if (_pool.empty()) _pool.emplace_back(_cellTemplate->Instantiate<HexCell>(_hitArea.Get()));
    item.Component = _pool.back();
    _pool.pop_back();
    item.Component->Owner().SetName(std::to_string(item.Configuration.Index));
    item.Component->Transform().SetAnchoredPosition(item.Position);
    item.Component->SetConfiguration(item.Configuration, item.Position);
}

void PooledHexGridScroll::HideItem(HexMapGridItem& item) {
    // Fired while the item still has its view, so the handler can take things out before the view
    // is released and parked.
    Fire(OnHideItem, item.Configuration.Index);
    item.Component->Release();
    item.Component->Owner().SetName("(parked)");
    item.Component->Transform().SetAnchoredPosition(ParkingPosition);
    _pool.push_back(std::exchange(item.Component, {}));
}

}  // namespace morvik
