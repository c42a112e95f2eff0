// The island's cells, the members' markers and the camera.
#include <cmath>

#include "client/runtime/engine_tools.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/hex_map_client_configuration.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(HexMapViewController) = {
    FIELD(_zoomGestureHandler),    FIELD(_cellsLayer),    FIELD(_playersLayer),   FIELD(_minimap),
    FIELD(_nextActionRow),         FIELD(_playerTracker), FIELD(_moveCost),       FIELD(_energyBar),
    FIELD(_nextActionButton),      FIELD(_cellTemplate),  FIELD(_playerTemplate), FIELD(_historyEntryTemplate),
    FIELD(_blessingEntryTemplate), FIELD(_minimapTitan),  FIELD(_minimapHorde),   FIELD(_minimapTreasureChest),
    FIELD(_minimapRelicChest),
};

// Asked from the activity each time, so a replaced state is seen at once.
std::shared_ptr<HexMapClientState> HexMapViewController::Map() const { return _activity->HexMapState(); }
bool HexMapViewController::InputDisabled() const { return _activity->InputDisabled || _scrollLocked; }

HexCell* HexMapViewController::ShownCell(int32_t index) const {
    const HexMapGridItem* item = GetPooledCell(index);
    return item ? item->Component.Get() : nullptr;
}

HexMapPlayer* HexMapViewController::GetPlayer(Id playerId) const {
    const auto found = _playerIdToPlayer.find(playerId);
    return found == _playerIdToPlayer.end() ? nullptr : found->second.Get();
}

Vector3 HexMapViewController::WorldPositionOf(int32_t cellIndex) const {
    // Uses the position in the record, so it works for a hex without a view as well.
    return _cellsLayer->Transform().ToWorld(Present(GetPooledCell(cellIndex)).Position);
}

// ---- coming and going ----

void HexMapViewController::Prepare(HexMapActivity& activity) {
    _activity = &activity;
    // The grid and the looks are made once; a later Prepare reuses them and does not reset the
    // zoom.
    if (!_cellsPooledScroll) {
        _looks = HexMapClientConfiguration::Load();
        _cellsPooledScroll =
            std::make_unique<PooledHexGridScroll>(_cellTemplate, _zoomGestureHandler->Content().Owner(), *_cellsLayer);
        _cellsPooledScroll->OnHideItem = [this](int32_t index) { OnHidePooledCell(index); };
        _cellsPooledScroll->OnNewItemsShown = [this] { SortCellsRenderingOrder(); };
        _zoomGestureHandler->SetDefaultZoom();
    }
    BindControls();
    Clean();
    CreateOrUpdateCells();
    // After the cells, because each marker is entered in its cell's record.
    CreatePlayers();
    // With an empty box the move below brings the start exactly to the middle, and speed 0 does it
    // at once.
    _maxDistance = {};
    _zoomGestureHandler->ScrollView().StopMovement();
    MoveToPosition(
        Player ? Player->Transform().Position() : WorldPositionOf(At(activity.HexMapConfig().StartCellIds, 0)), 0);
    // Only after the camera has moved, since the choice of hexes that get views depends on where
    // the content stands.
    _cellsPooledScroll->Update();
}

void HexMapViewController::Clean() {
    SetInvestigationMode(false);
    // Walks are stopped before the markers they move are destroyed below.
    TaskManager::KillAllWithTag(_movePlayerTaskTag);
    _zoomGestureHandler->StopAutoScrolling();
    // A jump cut short by the line above must not leave its lock behind.
    LockScroll(false);
    UnselectCurrentPath();
    _playersLayer->DestroyChildren();
    _playerIdToPlayer.clear();
    _cellsPooledScroll->Clear();
    Part("Hud/History/Lines").DestroyChildren();
}

void HexMapViewController::OnEnabled() {
    _dragStart = _zoomGestureHandler->OnPotentialDragInitialized.Subscribe([this] { OnDragStart(); });
}

void HexMapViewController::OnFrame() { _cellsPooledScroll->Update(); }

// When the camera has come to its place for this frame.
void HexMapViewController::OnLateFrame() {
    if (Player) _playerTracker->UpdateTracker(Player->Transform().Position().XY());
    UpdateSector();
    // False spares the minimap a new set of markers on every frame; events that change them pass
    // true.
    UpdateMinimap(false);
}

void HexMapViewController::OnHexMapChanged() {
    TaskManager::KillAllWithTag(_movePlayerTaskTag);
    // Only the goal is saved, since the way to it may be another one on the changed map.
    const std::optional<int32_t> goal = _selectedPath.empty() ? std::nullopt : std::optional(_selectedPath.back());
    UnselectCurrentPath();
    // Has to come before the players' layer is emptied. Hiding the old hexes moves their markers
    // back into that layer; in the other order these would be left over beside the new ones.
    CreateOrUpdateCells();
    _playersLayer->DestroyChildren();
    CreatePlayers();
    _cellsPooledScroll->Update();
    if (goal && Player && Player->CurrentCellIndex() != *goal) SelectPathTo(*goal);
    UpdateUi();
}

// ---- cells and markers ----

void HexMapViewController::CreateOrUpdateCells() {
    const HexMapConfiguration& rules = _activity->HexMapConfig();
    const auto map = Map();
    std::vector<PooledHexCellItemConfig> records;
    for (int32_t index = 0; index < rules.TotalCellCount(); index++) {
        // Records start without highlight or players, so CreatePlayers must follow. They are added
        // in rising index, because the grid finds a record by its place in the list.
        records.push_back(
            {this, index, At(rules.CellTypes, index), map->IsCellRevealed(index), map->IsCellUnlocked(index, rules)});
    }
    _cellsPooledScroll->UpdateConfigurations(std::move(records), rules.HexMapWidth);
    _minimapMaskDirty = true;
}

void HexMapViewController::CreatePlayers() {
    _playerIdToPlayer.clear();
    const bool alive = _activity->IsPlayerTeamAlive();
    for (const auto& [id, member] : Map()->Players) {
        HexMapGridItem* item = GetPooledCell(member->CurrentCellIndex);
        // A member whose cell is not on the map gets no marker, and GetPlayer then finds none.
        if (!item) continue;
        HexMapPlayer& marker = _playerTemplate->Instantiate<HexMapPlayer>(_playersLayer.Get());
        marker.Owner().SetName(member->Name);
        marker.UpdateInfo(member, id == _activity->PlayerId(), alive);
        PutInPlayersLayer(marker, item->Position);
        // AddPlayer compares the marker's own cell with the record's, so the marker gets its
        // member's state first.
        item->Configuration.AddPlayer(marker, _activity->PlayerId());
        _playerIdToPlayer.emplace(id, marker);
    }
    Player = GetPlayer(_activity->PlayerId());
    if (!Player) return _playerTracker->Disable();
    _playerTracker->Configure(*Player->State, [this] {
        // Empties the box, so that the marker comes to the very middle and not just inside the
        // box.
        _maxDistance = {};
        GotToPlayer(Player.Get());
    });
}

void HexMapViewController::PutInPlayersLayer(HexMapPlayer& marker, Vector2 position) {
    engine::Object& object = marker.Owner();
    if (object.Parent() != _playersLayer.Get()) object.SetParent(_playersLayer.Get());
    marker.Id() == _activity->PlayerId() ? object.SetAsLastSibling() : object.SetAsFirstSibling();
    // Set last, as it counts from the parent chosen above.
    object.Transform().SetLocalPosition(position);
}

void HexMapViewController::RefreshPlayersOf(int32_t cellIndex) {
    HexCell* cell = ShownCell(cellIndex);
    // Without a view the record is enough: ShowItem configures a view from it when the hex comes
    // near.
    if (!cell) return;
    const HexMapGridItem& item = *GetPooledCell(cellIndex);
    cell->UpdatePlayers(item.Position);
    if (IsInvestigateModeActive && item.Configuration.Revealed) cell->OnToggleInvestigationMode(true);
}

void HexMapViewController::OnHidePooledCell(int32_t index) {
    const HexMapGridItem& item = *GetPooledCell(index);
    // Runs before the view is parked. A marker that hangs below the view would otherwise go to the
    // parking place with it.
    for (const auto& marker : item.Configuration.Players) PutInPlayersLayer(*marker, item.Position);
}

// Nearer rows lie over those behind them.
void HexMapViewController::SortCellsRenderingOrder() {
    int32_t place = 0;
    // Shown indexes rise from the upper row down, so lower rows become later siblings and are
    // drawn on top.
    for (const int32_t index : _cellsPooledScroll->ShownIndexes()) ShownCell(index)->Owner().SetSiblingIndex(place++);
}

void HexMapViewController::ShowPlayerInfo(Id playerId) {
    // Does nothing without a map or for somebody who is no longer on it.
    if (const auto member = Map() ? Map()->GetPlayer(playerId) : nullptr)
        _activity->ShowPlayerInfo(playerId, member->CurrentCellIndex);
}

// ---- the camera ----

// It moves only as far as it must to have the place in its box, and the box shrinks as the place comes nearer.
void HexMapViewController::MoveToPosition(Vector3 worldPosition, float speed, std::function<void()> onFinish) {
    const Vector2 target = _zoomGestureHandler->ContentPoint(worldPosition);
    const Vector2 offset = target - _cellsPooledScroll->MiddleOfView();
    // Gives 1 at scale 1 and 1.25 at scale 0.5, so the box covers more of the content when zoomed
    // out.
    const float widening = 1 / (0.4f * _zoomGestureHandler->CurrentScale() + 0.6f);
    const auto keptOf = [widening](float distance, float& box) {
        // With a widening of 1.25 and a box of 100, an offset of 300 keeps 125 and the camera
        // moves 175. An offset of 50 shrinks the box to 40, keeps all 50 and moves nothing. The
        // box is a part of _maxDistance, so the shrinking lasts.
        box = std::min(box, std::abs(distance) / widening);
        return std::copysign(box * widening, distance);
    };
    const Vector2 centre = target - Vector2{keptOf(offset.x, _maxDistance.x), keptOf(offset.y, _maxDistance.y)};
    // Hidden below another screen it would never arrive.
    if (speed > 0 && IsActive()) return _zoomGestureHandler->RepositionToPoint(centre, speed, std::move(onFinish));
    _zoomGestureHandler->RepositionToPointImmediately(centre);
    // Fired on the immediate way too, so that a caller such as JumpTo gets its lock released in
    // either case.
    Fire(onFinish);
}

void HexMapViewController::JumpTo(Vector3 worldPosition) {
    constexpr float Speed = 8000;
    // Locked first, because the move may report its end before MoveToPosition returns; the other
    // order would then leave the lock on.
    LockScroll(true);
    MoveToPosition(worldPosition, Speed, [this] { LockScroll(false); });
}

void HexMapViewController::GotToPlayer(HexMapPlayer* marker) {
    if (InputDisabled() || !marker) return;
    // Another member, or the own marker at rest, is a fixed goal for a jump. The own walking
    // marker would have moved on by the end of one, so the camera goes there at once and follows.
    if (marker != Player.Get() || !marker->Moving) return JumpTo(marker->Transform().Position());
    MoveToPosition(marker->Transform().Position(), 0);
    _shouldCameraFollow = true;
}

void HexMapViewController::LockScroll(bool locked) {
    _scrollLocked = locked;
    locked ? _zoomGestureHandler->LockView() : _zoomGestureHandler->UnlockView(false, false);
}

void HexMapViewController::OnDragStart() {
    // A jump holds the scroll lock and so counts as disabled input; a drag does not break it off.
    if (InputDisabled()) return;
    _shouldCameraFollow = false;
    _zoomGestureHandler->StopAutoScrolling();
    _zoomGestureHandler->ScrollView().Movement = engine::ScrollMovement::Elastic;
    _zoomGestureHandler->ScrollView().Inertia = true;
}

// ---- fog and blocks ----

void HexMapViewController::UpdateCellsVisibility(int32_t centre) {
    const HexMapConfiguration& rules = _activity->HexMapConfig();
    for (const int32_t index : rules.GetNeighbors(centre, 1)) {
        PooledHexCellItemConfig& record = GetPooledCell(index)->Configuration;
        HexCell* cell = ShownCell(index);
        if (Map()->IsCellRevealed(index)) {
            // The record is changed even when the hex has no view. Only the first time counts as
            // new, so a hex is uncovered once.
            const bool isNew = !std::exchange(record.Revealed, true);
            if (cell && isNew) cell->ShowAsRevealed(true, true);
            if (cell && isNew) cell->ShowAsBlocked(false);
            // A revealed goal is selected afresh, so that the path fits what is now known, but not
            // while the own player walks or input is off.
            if (!_selectedPath.empty() && _selectedPath.back() == index && !Player->Moving && !InputDisabled())
                SelectPathTo(index);
        } else if (Map()->IsCellUnlocked(index, rules) && !std::exchange(record.Unlocked, true) && cell) {
            // The exchange stands before the test for a view, so hexes away from the screen are
            // marked in their records as well.
            cell->ShowAsUnlocked(true);
        }
    }
}

void HexMapViewController::UpdateNeighborCellsBlock(const HexCellState& centre) {
    constexpr float FirstDelay = 0.3f, DelayBetween = 0.2f;
    if (!centre.HasAliveEnemy() || !GetPooledCell(centre.Index)->Configuration.Revealed) return;
    const HexCell* origin = ShownCell(centre.Index);
    float delay = FirstDelay;
    for (const int32_t index : _activity->HexMapConfig().GetNeighbors(centre.Index, 1)) {
        HexCell* cell = ShownCell(index);
        if (!cell || GetPooledCell(index)->Configuration.Revealed || !_activity->HexMapConfig().IsWalkable(index))
            continue;
        cell->ShowAsBlocked(true, true, delay, origin ? &origin->Transform() : nullptr);
        // Grows only for hexes that are really blocked: they follow at 0.3, 0.5 and 0.7, without
        // gaps for the skipped ones.
        delay += DelayBetween;
    }
}

// As far as it is shown: a foe whom a walker has yet to reach blocks nothing.
bool HexMapViewController::BlockedByNearbyEnemy(const PooledHexCellItemConfig& config) const {
    return !config.Revealed &&
           std::ranges::any_of(_activity->HexMapConfig().GetNeighbors(config.Index, 1), [this](int32_t index) {
               // The record tells what the player can see, the activity's cell whether the enemy
               // lives; both must hold for the same neighbour.
               return GetPooledCell(index)->Configuration.Revealed && _activity->CellAt(index).HasAliveEnemy();
           });
}

void HexMapViewController::RemoveNeighborsBlockIfNeeded(int32_t centre) {
    for (const int32_t index : _activity->HexMapConfig().GetNeighbors(centre, 1)) {
        HexCell* cell = ShownCell(index);
        // Each neighbour is tested against all of its own neighbours, since a second living enemy
        // may still block it.
        if (cell && !BlockedByNearbyEnemy(GetPooledCell(index)->Configuration)) cell->ShowAsBlocked(false);
    }
}

// ---- what the server tells ----

void HexMapViewController::UpdateMainPlayer() { OnPlayerUpdated(_activity->PlayerId()); }

void HexMapViewController::OnPlayerUpdated(Id playerId) {
    HexMapPlayer* marker = GetPlayer(playerId);
    if (marker) marker->UpdateInfo(marker->State, marker == Player.Get(), _activity->IsPlayerTeamAlive());
}

void HexMapViewController::OnPlayerRemoved(Id playerId) {
    HexMapPlayer* marker = GetPlayer(playerId);
    if (!marker) return;
    // The walk goes first, as it works on the marker that is destroyed below.
    if (marker->Walk) marker->Walk->Kill();
    if (marker == Player.Get()) {
        UnselectCurrentPath();
        _playerTracker->Disable();
    }
    // Read while the marker still exists, for the refresh at the end.
    const int32_t cellIndex = marker->CurrentCellIndex();
    // All records are searched, because during a walk the marker may still be listed at another
    // cell than its current one.
    for (HexMapGridItem& item : _cellsPooledScroll->Items()) item.Configuration.RemovePlayer(*marker);
    marker->Owner().Destroy();
    _playerIdToPlayer.erase(playerId);
    RefreshPlayersOf(cellIndex);
}

void HexMapViewController::OnPlayerOnlineStatusChanged(Id playerId, bool online) {
    if (HexMapPlayer* marker = GetPlayer(playerId)) marker->MarkAsActive(online);
}

void HexMapViewController::OnPlayerEnergyChanged(Id playerId) {
    if (playerId != _activity->PlayerId()) return;
    UpdateEnergy();
    // Selecting the same goal again has the path worked out with the new energy. A walk under way
    // or disabled input leaves it alone.
    if (!_selectedPath.empty() && !Player->Moving && !InputDisabled()) SelectPathTo(_selectedPath.back());
}

void HexMapViewController::OnPlayerAttackFinishes(int32_t cellIndex, Id attackerId, bool keyCollected) {
    if (attackerId == _activity->PlayerId()) {
        _activity->ShowAttackFinishedDialogIfNeeded();
        UpdateMainPlayer();
    }
    if (keyCollected) UpdateKeysCollected();
    if (HexCell* cell = ShownCell(cellIndex)) cell->ShowContentIfNeeded(true);
    // Only a defeat lifts blocks and renews the minimap, the history and the next action; after
    // another attack the cell's content and the score are enough.
    if (_activity->CellAt(cellIndex).EnemyDefeated()) {
        UpdateMinimap(true);
        UpdateEventsHistory();
        RemoveNeighborsBlockIfNeeded(cellIndex);
        UpdateNextActionButton();
    }
    UpdateScore();
}

void HexMapViewController::OnChestCollected(int32_t cellIndex) {
    // The hex may have no view; the counters, the minimap and the history are updated all the
    // same.
    if (HexCell* cell = ShownCell(cellIndex)) cell->ShowContentIfNeeded(true);
    UpdateTreasureChestsCollected();
    UpdateMinimap(true);
    UpdateEventsHistory();
    UpdateScore();
    UpdateNextActionButton();
}

void HexMapViewController::OnEnemyRespawned(const HexCellState& cell) {
    // A cell outside the map is left out here, since UpdateNeighborCellsBlock reads its record
    // without a check.
    if (!GetPooledCell(cell.Index)) return;
    if (HexCell* shown = ShownCell(cell.Index)) shown->ShowContentIfNeeded(true);
    // Blocks neighbours only if the enemy is alive and its hex is shown as revealed, so a return
    // in the fog changes nothing around it.
    UpdateNeighborCellsBlock(cell);
    UpdateMinimap(true);
    UpdateEventsHistory();
    UpdateNextActionButton();
}

}  // namespace morvik
