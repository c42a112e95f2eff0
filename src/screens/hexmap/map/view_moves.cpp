// Taps on the island, the path that they choose, and the members' walks.
#include <cmath>
#include <numbers>

#include "client/alliance/alliance_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/palette.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/state/resource_type.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// How far the camera may be from the player, per axis, once his own walk has been announced; a tap
// on the minimap lifts the limit.
constexpr Vector2 PlayerCameraMaxDistance{300, 500};
constexpr float CameraSpeedBeforeWalk = 4000, HopHeight = 100;
constexpr Color StepColor{1, 1, 1, 0.5f};

}  // namespace

// ---- taps ----

void HexMapViewController::OnPointerClick(engine::PointerEvent& event) {
    // Taps are ignored during the player's own walk, since a path chosen then would start from a
    // cell that he is leaving.
    if (!Player || Player->Moving || InputDisabled() || !event.Hit ||
        !event.Hit->IsPartOf(_zoomGestureHandler->Owner()))
        return;
    // The tap goes from world to layer position, then to hex coordinates, then to an index. Where
    // no pooled item answers to that index, the tap is dropped.
    const HexCoordinates place = HexLayout::CoordinatesAt(_cellsLayer->Transform().ToLocal(event.Position).XY());
    HexMapGridItem* item = GetPooledCell(_activity->HexMapConfig().HexCoordinatesToIndex(place.X, place.Y));
    if (!item) return;
    IsInvestigateModeActive ? HandleInvestigateCell(*item) : OnCellClicked(item->Configuration.Index);
}

void HexMapViewController::HandleInvestigateCell(HexMapGridItem& item) {
    // Only the flash needs a component; the dialog works from the item and the cell's state.
    if (item.Component) item.Component->Flash();
    ZorAudio::PlaySound("ui_tap");
    _activity->TryShowInvestigationDialog(item, _activity->CellAt(item.Configuration.Index));
}

// The first tap on a reachable cell chooses a path to it and the second one, on the same cell,
// walks it. An unreachable cell drops the choice. The next-action button calls this too, with the
// path's end or the player's own cell, so pressing it equals tapping there.
void HexMapViewController::OnCellClicked(int32_t index) {
    const HexMapConfiguration& rules = _activity->HexMapConfig();
    if (!Map()->IsCellReachable(index, rules)) {
        UnselectCurrentPath();
        return UpdateNextActionButton();
    }
    if (HexCell* cell = ShownCell(index)) cell->Flash();
    ZorAudio::PlaySound("ui_tap");
    if (index == Player->CurrentCellIndex()) return OnOwnCellClicked(index);
    // The path stays selected and highlighted while the request is under way; FinishWalk clears it
    // when the main player arrives.
    if (!_selectedPath.empty() && _selectedPath.back() == index) return _activity->MoveMainPlayer(_selectedPath);
    if (Map()->BlockedByNearbyEnemy(index, rules)) return _activity->ShowLightweightNotification("hexmap.blocked_cell");
    SelectPathTo(index);
}

void HexMapViewController::OnOwnCellClicked(int32_t index) {
    // With a path chosen, a tap on the own cell only takes the choice back. It takes another tap
    // to act on what the cell holds.
    if (!_selectedPath.empty()) {
        UnselectCurrentPath();
        return UpdateNextActionButton();
    }
    const HexCellState cell = _activity->CellAt(index);
    if (cell.HasChest()) return _activity->CollectChest(cell);
    cell.HasAliveEnemy() ? _activity->StartBattle(cell) : _activity->ShowPlayerInfo(Player->Id(), index);
}

// ---- the chosen path ----

int32_t HexMapViewController::GetPathEnergyCost() const {
    // A path counts its starting cell, so fewer than two cells mean no step and no cost.
    return _selectedPath.size() < 2 ? 0 : Map()->GetMoveCost(_activity->HexMapConfig(), _selectedPath);
}

// The highlight is kept in the item's configuration, which exists whether or not the cell is on
// screen; a shown cell is then told to redraw from it. The index must belong to a pooled item.
void HexMapViewController::Highlight(int32_t index, bool show, Color color) {
    GetPooledCell(index)->Configuration.ShowHighlight(show, color);
    if (HexCell* cell = ShownCell(index)) cell->UpdateHighlight();
}

void HexMapViewController::SelectPathTo(int32_t goal) {
    // Must come before the assignment, because it finds the highlights to remove through the old
    // path.
    UnselectCurrentPath();
    // Without a route the path is empty, the cost is 0 and the price label stays hidden.
    _selectedPath = Map()->FindPath(Player->CurrentCellIndex(), goal, _activity->HexMapConfig()).value_or(Path());
    const int32_t cost = GetPathEnergyCost();
    // Having exactly enough is green: with a cost of 6, 6 energy left gives green and 5 gives red.
    // The path is selected either way.
    const Color goalColor = engine::Palette::Get(Player->EnergyLeft() < cost ? "red" : "green");
    for (const int32_t index : _selectedPath) Highlight(index, true, index == goal ? goalColor : StepColor);
    if (cost > 0) {
        _moveCost->Owner().Parent()->SetActive(true);
        _moveCost->Owner().Parent()->Transform().SetLocalPosition(GetPooledCell(goal)->Position);
        _moveCost->Configure(ResourceType::HexMapEnergy, cost, false, false, true);
    }
    UpdateNextActionButton();
}

void HexMapViewController::UnselectCurrentPath() {
    _moveCost->Owner().Parent()->SetActive(false);
    // The member is emptied before the highlights go, and the loop runs over the old value that
    // exchange returns.
    for (const int32_t index : std::exchange(_selectedPath, {})) Highlight(index, false, Color::White);
}

// ---- the button that does the obvious ----

void HexMapViewController::ShowNextAction(bool show) {
    // Keeps what was asked for, even when investigate mode holds the row back, so the wish is not
    // lost with the mode.
    _wasNextActionEnabled = show;
    const bool comes = show && !IsInvestigateModeActive;
    if (comes && !_nextActionRow->Active()) ActivityManager::LetPlayerLook();  // it tells the price of a walk
    _nextActionRow->SetActive(comes);
}

// Chooses the label for the path's end or, without a path, for the cell the player stands on. The
// row is hidden when the event is not active, when there is no player, while he walks, and when
// his cell offers nothing to do.
void HexMapViewController::UpdateNextActionButton() {
    if (!_activity->Alliance().TimeOfHexMapEventActive() || !Player || Player->Moving) return ShowNextAction(false);
    if (_activity->InputDisabled) return;  // it waits for an answer
    const int32_t target = _selectedPath.empty() ? Player->CurrentCellIndex() : _selectedPath.back();
    const HexCellState cell = _activity->CellAt(target);
    if (!_selectedPath.empty()) {
        const int32_t cost = GetPathEnergyCost();
        const TextColor color =
            Player->EnergyLeft() < cost ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable;
        _nextActionButton->SetContents(
            {"hexmap.move", CommonIcons::GetResourceIcon(ResourceType::HexMapEnergy), color, L(cost)});
    } else if (cell.HasAliveEnemy() || cell.HasValidChest() || _activity->HexMapConfig().IsCampsite(target)) {
        _nextActionButton->SetContents({cell.HasAliveEnemy()   ? "hexmap.attack"
                                        : cell.HasValidChest() ? "hexmap.open_chest"
                                                               : "hexmap.open_camp"});
    } else {
        return ShowNextAction(false);
    }
    ShowNextAction(true);
    // The target is captured by value and bound anew at each update, so a press acts on the cell
    // that the label spoke of. Input is checked again because it may have been disabled since.
    _nextActionButton->OnClick = [this, target] {
        if (!InputDisabled()) OnCellClicked(target);
    };
    UpdateLocationText(target);
}

// ---- walks ----

void HexMapViewController::OnPlayerMoved(Id playerId, const Path& path, int32_t pathCost,
                                         const std::vector<HexCellState>& updatedCells, bool itemsRefilled) {
    // One index that is not on the map discards the whole update. The walk relies on this, as it
    // uses the pooled items of the path without checking them again.
    const auto isOnMap = [this](int32_t index) { return GetPooledCell(index) != nullptr; };
    if (path.empty() || !std::ranges::all_of(path, isOnMap) ||
        !std::ranges::all_of(updatedCells, isOnMap, &HexCellState::Index))
        return;
    HexMapPlayer* marker = GetPlayer(playerId);
    if (!marker) return;
    if (marker->Walk) marker->Walk->Kill();
    // Set after the old walk is killed, so that an ending of that walk which clears the flag
    // cannot undo it.
    marker->Moving = true;
    const Move move{path, pathCost, updatedCells, itemsRefilled};
    if (marker != Player.Get()) return StartWalk(*marker, move);

    // For the main player the camera first travels to his marker with scrolling locked, and the
    // walk starts on its arrival. Other players' walks start at once and leave the camera alone.
    _shouldCameraFollow = true;
    ShowNextAction(false);
    ShowButtonLoadingIndicator(false);
    LockScroll(true);
    _maxDistance = PlayerCameraMaxDistance;
    MoveToPosition(marker->Transform().Position(), CameraSpeedBeforeWalk,
                   [this, walker = engine::Handle(marker), move] {
                       LockScroll(false);
                       if (walker)
                           StartWalk(*walker, move);  // else the markers were made anew, and his stands at the goal
                   });
}

void HexMapViewController::StartWalk(HexMapPlayer& marker, const Move& move) {
    // The task is kept on the marker so that a newer move can kill it.
    marker.Walk =
        BehaviourExtension::StartTask(*_activity, MovePlayerTask(engine::Handle(marker), move), {_movePlayerTaskTag});
}

Routine HexMapViewController::MovePlayerTask(engine::Handle<HexMapPlayer> marker, Move move) {
    // Registered before the first yield, so the arrival is settled by the end of the task and not
    // by the last step of the loop. It does nothing if the marker or the map is gone by then.
    Task::Current().AddFinalizer([this, marker, move] {
        if (marker && Map()) FinishWalk(*marker, move);
    });
    const bool isMain = marker == Player;
    HexMapGridItem& start = *GetPooledCell(move.Cells.front());
    // From here until FinishWalk the marker belongs to no cell and lives in the players' layer.
    // The start is refreshed after the removal, so that it is laid out without him.
    start.Configuration.RemovePlayer(*marker);
    PutInPlayersLayer(*marker, start.Position);
    marker->ShowFullVersion(true);
    RefreshPlayersOf(move.Cells.front());

    // The part of the cost not yet shown as spent. With 10 energy left, a cost of 6 and 2 for each
    // step, the bar shows 16, 14 and 12 during three steps.
    int32_t unpaid = move.Cost;
    float t = 0;
    // Taking 1 off instead of starting at 0 carries the overshoot along: a step that ends at t =
    // 1.2 begins the next at 0.2, so the pace does not depend on the frame rate. A path of one
    // cell has no steps and ends at once.
    for (size_t step = 1; step < move.Cells.size(); step++, t -= 1) {
        if (isMain) {
            _energyBar->SetValues(marker->EnergyLeft() + unpaid, _activity->HexMapConfig().MaxEnergy);
            unpaid -= _activity->HexMapConfig().MoveToRevealedCellEnergyCost;
            ZorAudio::PlaySound("hexmap_step");
        }
        const Vector2 from = GetPooledCell(move.Cells[step - 1])->Position,
                      to = GetPooledCell(move.Cells[step])->Position;
        for (; t < 1; t += HexMapPlayer::TravelSpeed * Clock::Current().UnscaledDeltaTime()) {
            const Vector2 ground = Lerp(from, to, t);
            if (isMain && _shouldCameraFollow) MoveToPosition(_playersLayer->Transform().ToWorld(ground), 0);
            // The hop is half a sine wave: 0 at both hexes and the full HopHeight of 100 at t =
            // 0.5.
            marker->Transform().SetLocalPosition(ground +
                                                 Vector2{0, std::sin(t * std::numbers::pi_v<float>) * HopHeight});
            co_yield NextFrame{};
        }
    }
}

void HexMapViewController::FinishWalk(HexMapPlayer& marker, const Move& move) {
    HexMapGridItem& goal = *GetPooledCell(move.Cells.back());
    // The last frame of the walk is drawn with t still below 1, so the marker is put exactly on
    // the goal here.
    marker.Transform().SetLocalPosition(goal.Position);
    // Has to be cleared before UpdateNextActionButton below, which hides the button while the main
    // player is moving.
    marker.Moving = false;
    goal.Configuration.AddPlayer(marker, _activity->PlayerId());
    RefreshPlayersOf(move.Cells.back());
    const bool foundSomething = std::ranges::any_of(move.UpdatedCells, &HexCellState::HasContents);
    if (&marker == Player.Get()) {
        _shouldCameraFollow = false;
        UnselectCurrentPath();
        UpdateNextActionButton();
        UpdateEnergy();
        if (move.ItemsRefilled) _activity->ShowLightweightNotification("hexmap.items_refilled");
        if (!move.UpdatedCells.empty()) ZorAudio::PlaySound(foundSomething ? "hexmap_found" : "hexmap_reveal");
    }

    // Both ends are refreshed even if the move uncovered nothing, since a player has left one and
    // entered the other.
    UpdateCellsVisibility(move.Cells.front());
    UpdateCellsVisibility(move.Cells.back());
    if (move.UpdatedCells.empty()) return;
    // Set ahead of UpdateMinimap, which rebuilds the mask when it finds the flag set.
    _minimapMaskDirty = true;
    for (const HexCellState& cell : move.UpdatedCells) {
        UpdateCellsVisibility(cell.Index);
        // Uses the activity's present state of the cell, not the copy that came with the move,
        // which may have aged during the walk.
        UpdateNeighborCellsBlock(_activity->CellAt(cell.Index));
    }
    if (foundSomething) {
        UpdateMinimap(true);
        UpdateEventsHistory();
    }
    UpdateScore();
}

}  // namespace morvik
