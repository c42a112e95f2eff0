/*
 * Shows one hex map and keeps it in step with the state held by the activity. Prepare binds the
 * controls, empties what was there, then builds the cell records, the markers and the camera's
 * place. After that OnFrame gives views to the hexes near the screen, and OnLateFrame refreshes
 * the tracker, the sector and the minimap. The handlers read the changed state again and pass it
 * on to records, views and counters. Cells have to be built before markers, because a marker is
 * placed by its cell's record.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "engine/input/pointer.h"
#include "rules/hexmap/hex_cell_state.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/pooled_hex_grid_scroll.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

namespace engine {
class Texture;
}
class GenericButton;
class HexMapActivity;
class HexMapClientConfiguration;
class HexMapClientState;
class HexMapPlayerTracker;
class ResourceBar;
class ResourceCount;
class TextKey;
class ZoomGestureHandler;

// The island under its fog with the members' markers, and the HUD over it. The handlers named On... are called after
// the map's state has changed.
class HexMapViewController : public CompositeView, public engine::PointerClickHandler {
public:
    using Id = const std::string&;
    using Path = std::vector<int32_t>;  // of cells, the start first

    engine::Handle<HexMapPlayer> Player;  // none for a spectator
    bool IsInvestigateModeActive = false;

    HexMapActivity& Screen() const { return *_activity; }
    const HexMapClientConfiguration& Looks() const { return *_looks; }
    // True while the activity has input switched off or a jump of the camera holds the scroll
    // lock.
    bool InputDisabled() const;

    // ---- cells, markers and the camera (view_map.cpp) ----

    void Prepare(HexMapActivity& activity);
    void Clean();
    void OnFrame() override;
    void OnLateFrame() override;
    void OnHexMapChanged();

    // None for an index outside the map. A record may have no view, so test its Component before
    // touching one. The pointer goes stale when the grid's UpdateConfigurations or Clear empties
    // the items.
    HexMapGridItem* GetPooledCell(int32_t index) const { return _cellsPooledScroll->GetItem(index); }
    HexMapPlayer* GetPlayer(Id playerId) const;
    Vector3 WorldPositionOf(int32_t cellIndex) const;
    void PutInPlayersLayer(HexMapPlayer& marker, Vector2 position);  // the own one above the others, they below
    bool BlockedByNearbyEnemy(const PooledHexCellItemConfig& config) const;
    void GotToPlayer(HexMapPlayer* marker);
    void LockScroll(bool locked);
    void ShowPlayerInfo(Id playerId);

    void UpdateMainPlayer();
    void OnPlayerUpdated(Id playerId);
    void OnPlayerRemoved(Id playerId);
    void OnPlayerOnlineStatusChanged(Id playerId, bool online);
    void OnPlayerEnergyChanged(Id playerId);
    // The start of an attack matters only for the attacker's energy, so the cell is left unnamed.
    void OnPlayerAttackStarts(int32_t, Id attackerId) { OnPlayerEnergyChanged(attackerId); }
    void OnPlayerAttackFinishes(int32_t cellIndex, Id attackerId, bool keyCollected);
    void OnChestCollected(int32_t cellIndex);
    void OnEnemyRespawned(const HexCellState& cell);

    // ---- taps and walks (view_moves.cpp) ----

    void OnPointerClick(engine::PointerEvent& event) override;
    void UpdateNextActionButton();
    void OnPlayerMoved(Id playerId, const Path& path, int32_t pathCost, const std::vector<HexCellState>& updatedCells,
                       bool itemsRefilled);

    // ---- the HUD (view_hud.cpp) ----

    void Enter();
    void OnTick();
    void OnHexMapFinished();
    void ShowLoadingIndicator(bool show);
    void ShowButtonLoadingIndicator(bool show);
    void HideLoadingIndicators();
    void ToggleChatHistory();
    void UpdateKeysCollected();
    std::string GetCellSector(int32_t cellIndex) const;
    TextKey DescribeEvent(const HexMapEventData& event) const;

protected:
    void OnEnabled() override;
    // Dropping the subscription ends the drag handling while the view is off; OnEnabled subscribes
    // again.
    void OnDisabled() override { _dragStart = {}; }
    void SetScreenSizeDependantElements() override;

private:
    // The arguments of one OnPlayerMoved in a bundle. MovePlayerTask takes it by value, so the
    // task has its own copy for as long as it runs.
    struct Move {
        Path Cells;
        int32_t Cost = 0;
        std::vector<HexCellState> UpdatedCells;
        bool ItemsRefilled = false;
    };

    // view_map.cpp
    std::shared_ptr<HexMapClientState> Map() const;
    // None outside the map and also for a hex away from the screen, so a valid index still needs a
    // check.
    HexCell* ShownCell(int32_t index) const;
    void CreateOrUpdateCells();
    void CreatePlayers();
    void RefreshPlayersOf(int32_t cellIndex);
    void OnHidePooledCell(int32_t index);
    void SortCellsRenderingOrder();
    void MoveToPosition(Vector3 worldPosition, float speed, std::function<void()> onFinish = {});
    void JumpTo(Vector3 worldPosition);
    void OnDragStart();
    void UpdateCellsVisibility(int32_t centre);
    void UpdateNeighborCellsBlock(const HexCellState& centre);
    void RemoveNeighborsBlockIfNeeded(int32_t index);

    // view_moves.cpp
    void OnCellClicked(int32_t index);
    void OnOwnCellClicked(int32_t index);
    void HandleInvestigateCell(HexMapGridItem& item);
    void SelectPathTo(int32_t index);
    void UnselectCurrentPath();
    void Highlight(int32_t index, bool show, Color color);
    int32_t GetPathEnergyCost() const;
    void ShowNextAction(bool show);
    void StartWalk(HexMapPlayer& marker, const Move& move);
    Routine MovePlayerTask(engine::Handle<HexMapPlayer> marker, Move move);
    void FinishWalk(HexMapPlayer& marker, const Move& move);

    // view_hud.cpp
    void BindControls();
    bool IsInSpectatorMode() const;
    void UpdateUi();
    void UpdateTimers();
    void UpdateEnergy();
    void UpdateScore();
    void UpdateTreasureChestsCollected();
    void UpdateLocationText(int32_t cellIndex);
    void UpdateSector();
    void UpdateEventsHistory();
    void SetChatHistoryVisibility(bool visible);
    void SetInvestigationMode(bool on);

    // view_minimap.cpp
    void ShowMinimap(bool show);
    Vector2 MapExtent() const;  // without its padding
    Vector2 OnMinimap(Vector2 position) const;
    void UpdateMinimap(bool regenerateMarkers);
    void RegenerateMinimapMarkers();
    void DrawMinimapLand();
    void UpdateMinimapMaskIfNeeded();
    void OnMinimapTapped(Vector2 share);

    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;
    engine::Handle<engine::Object> _cellsLayer, _playersLayer, _minimap, _nextActionRow;
    engine::Handle<HexMapPlayerTracker> _playerTracker;
    engine::Handle<ResourceCount> _moveCost;
    engine::Handle<ResourceBar> _energyBar;
    engine::Handle<GenericButton> _nextActionButton;
    std::shared_ptr<engine::Template> _cellTemplate, _playerTemplate, _historyEntryTemplate, _blessingEntryTemplate,
        _minimapTitan, _minimapHorde, _minimapTreasureChest, _minimapRelicChest;

    engine::Handle<HexMapActivity> _activity;
    std::shared_ptr<const HexMapClientConfiguration> _looks;
    // Made by the first Prepare and kept from then on; Clean only empties it. Whatever reads a
    // cell needs Prepare to have run.
    std::unique_ptr<PooledHexGridScroll> _cellsPooledScroll;
    // Only members whose cell lies on the map have an entry. CreatePlayers fills it anew at each
    // rebuild.
    std::map<std::string, engine::Handle<HexMapPlayer>> _playerIdToPlayer;
    // The last cell is the goal. OnHexMapChanged keeps just that and selects a new path to it once
    // the cells are rebuilt.
    Path _selectedPath;
    // At zero a place is brought exactly to the middle. MoveToPosition can only shrink it, so
    // exact centring needs it set to zero first.
    Vector2 _maxDistance;  // of a followed marker from the middle, at the largest zoom
    bool _scrollLocked = false;
    // GotToPlayer sets it when the own marker is walking; the start of a drag clears it, so the
    // player's hand wins over the camera.
    bool _shouldCameraFollow = false;
    // Lets Clean and OnHexMapChanged stop every walk before the markers are destroyed.
    const TaskTag _movePlayerTaskTag{"hexmap_move_player"};
    Subscription _dragStart;

    // The player's own choice. Investigation mode hides the chat without changing this, so the
    // chat comes back as it was.
    bool _chatHistoryToggledOn = true;
    bool _wasNextActionEnabled = false;
    bool _minimapEnabled = false;
    bool _minimapMaskDirty = true;
    // The sector last written to the label. UpdateSector compares with it every late frame and
    // writes only on a change.
    std::string _shownSector;

    COMPONENT(HexMapViewController, CompositeView)
};

}  // namespace morvik
