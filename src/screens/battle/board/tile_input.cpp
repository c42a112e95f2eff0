/*
 * Creates and removes the board's tiles, turns their swipes and taps into moves, and pulses pairs
 * of tiles as hints. Swipes and taps meet in one request that asks BeginMove before the activity
 * hears of it. A tap may first select a tile, and the selected position decides what the next tap
 * means. Hints share a single stop flag, so a new one must first end the older one and then clear
 * the flag for itself.
 */
#include <cmath>
#include <numbers>

#include "client/progress/configuration_manager.h"
#include "client/services/color_blind_helper.h"
#include "core/support/clock.h"
#include "engine/scene/template.h"
#include "rules/configuration/client_config.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/lists/pool_manager.h"

namespace morvik {

namespace {

constexpr Vector2 OutOfSight{-10000, -10000};
constexpr float HintDelay = 5;  // seconds without a move

// The selector becomes a child of the tile and so travels with it; stretch and scale are set again
// after each change of parent.
void PutSelectorOn(engine::Object& selector, GridElement& tile) {
    selector.SetParent(&tile.Owner());
    selector.Transform().StretchToParent();
    selector.Transform().SetLocalScale(1);
}

}  // namespace

// ---- tiles ----

GridElement& BattleViewController::CreateNewGridElement(const ElementData& elementData, Position position) {
    GridElement& tile =
        *PoolManager::GetFromPool(*Templates().GridElement->Root().Get<GridElement>(), _elementsGrid.Get());
    // The tile waits far off the board until someone moves it to its cell; its grid position is
    // already the final one.
    tile.Transform().SetAnchoredPosition(OutOfSight);
    tile.Transform().SetSizeDelta(_gridElementSize);
    tile.Transform().SetLocalScale(1);
    tile.Owner().SetAsFirstSibling();
    tile.Initialize(*this, position, elementData, _gridElementsMaterialInstance);
    _elements.Set(position, tile);
    return tile;
}

void BattleViewController::RemoveTile(Position position) {
    // Empties the cell first, so GetTile no longer finds the tile and a second call ends at the
    // check.
    const Handle<GridElement> tile = std::exchange(_elements.Get(position), nullptr);
    if (!tile) return;
    // The loop and sparkles belong to other pools and must leave before the tile goes back to its
    // own.
    tile->Clean();
    ReturnToPoolWithoutReparenting(*tile, Templates().GridElement);
}

GridElement* BattleViewController::GetTile(Position position) const { return _elements.Get(position).Get(); }

Vector2 BattleViewController::GridPositionToAnchoredPosition(Position position) const {
    // Cell {0, 0} lies at the origin; with tiles of 100 by 90, cell {2, 3} lies at {200, 270}.
    return {_gridElementSize.x * position.X, _gridElementSize.y * position.Y};
}

Color BattleViewController::GetColorBlindAdjustments(ElementType element) const {
    const bool enabled = _activity->ConfigurationManager().ClientConfiguration()->ColorBlindModeEnabled;
    // Without the mode this is 0.5, which shows the picture unchanged; a grey level of 0.8 gives
    // 0.4.
    const float grey = 0.5f * (enabled ? ColorBlindHelper::GreyLevel(element) : 1);
    return {grey, grey, grey, 1};
}

// ---- swipes and taps ----

void BattleViewController::OnElementSwitched(Position position, Position direction) {
    const Position target{position.X + direction.X, position.Y + direction.Y};
    // A refused swipe leaves the current selection standing.
    if (!Board::IsValidSwitch(position, target) || _activity->IsSwitchBlocked(position, target)) return;
    HideHeraldSelectorsIfNeeded();
    RequestSwitch(position, target);
}

void BattleViewController::OnElementClicked(Position position) {
    const Position selected = _selectedHeraldPosition;
    // Exactly one step along one axis; a diagonal neighbour gives 2. This is asked before the
    // special type, so tapping a special tile beside the selected one switches the two instead of
    // setting it off. NoSelection must not be next to a real cell, or a first tap would count as a
    // switch.
    if (std::abs(position.X - selected.X) + std::abs(position.Y - selected.Y) == 1) {
        PutSelectorOn(*_gridElementSelector2, Present(GetTile(position)));
        RequestSwitch(selected, position);
    } else if (_activity->GetElementData(position).IsTriggeredType()) {
        ExplodeSpecialElement(position);
    } else if (position != selected) {
        ZorAudio::PlaySound("ui_tap");
        _selectedHeraldPosition = position;
        PutSelectorOn(*_gridElementSelector1, Present(GetTile(position)));
    }
}

void BattleViewController::RequestSwitch(Position p1, Position p2) {
    if (BeginMove()) _activity->OnElementsSwitched(p1, p2);
}

void BattleViewController::ExplodeSpecialElement(Position position) {
    if (!BeginMove()) return;
    // Reset only once the move is accepted, so a refused tap leaves the running wave's number
    // alone.
    _currentWeaponWave = 0;
    _activity->OnExplodeSpecialElement(position);
}

void BattleViewController::HideHeraldSelectorsIfNeeded() {
    // The second selector is placed only while a tile is selected, so an empty selection means
    // that neither needs taking back.
    if (std::exchange(_selectedHeraldPosition, NoSelection) == NoSelection) return;
    _gridElementSelector1->SetParent(_gridElementSelectorsTransform.Get());
    _gridElementSelector2->SetParent(_gridElementSelectorsTransform.Get());
}

// ---- hints and tutorials ----

void BattleViewController::ForceSwitchElements(Position p1, Position p2, HandOrientation handOrientation,
                                               const TextKey& descriptionKey) {
    _activity->ForceSwitchElements(handOrientation, descriptionKey, p1, p2);
    _activity->StartRoutine(PulseHeraldsRoutine(p1, p2));
}

void BattleViewController::ForceClickElement(Position position, ArrowPosition arrowPosition,
                                             std::function<void()> onClick, const TextKey& descriptionKey) {
    _activity->ForcedInput(std::move(onClick), arrowPosition, true, true, descriptionKey,
                           {Present(GetTile(position)).Owner()});
    _stopNextMoveHintRoutine = true;
}

// An older hint or pulse sees the flag within two frames and ends.
Routine BattleViewController::StopOlderHint() {
    _stopNextMoveHintRoutine = true;
    co_yield NextFrame{};
    co_yield NextFrame{};
    // Without this the caller's own hint would end at its first look at the flag.
    _stopNextMoveHintRoutine = false;
}

Routine BattleViewController::ShowNextMoveHintRoutine() {
    co_yield StopOlderHint();
    for (float waited = 0; waited <= HintDelay; waited += Clock::Current().UnscaledDeltaTime()) {
        if (_stopNextMoveHintRoutine) co_return;
        co_yield NextFrame{};
    }
    Position p1, p2;
    // Input may have been switched off during the wait, so it is asked again here.
    if (UserInputEnabled && _activity->FindValidMove(p1, p2)) co_yield PulseHeraldsRoutine(p1, p2);
}

// Two beats in a second, then a second of rest.
Routine BattleViewController::PulseHeraldsRoutine(Position p1, Position p2) {
    co_yield StopOlderHint();
    // Looked up after the two frames, in which the board may have changed; the handles let the
    // loop notice a tile that is gone.
    const Handle<GridElement> first = GetTile(p1), second = GetTile(p2);
    if (!first || !second) co_return;
    first->Owner().SetAsLastSibling();
    second->Owner().SetAsLastSibling();

    for (float phase = 0; first && second; phase = std::fmod(phase + Clock::Current().UnscaledDeltaTime(), 2.0f)) {
        // The sine's absolute value peaks at phases 0.25 and 0.75 and is 0 at 0.5 and 1; the min
        // holds it there until the phase wraps at 2.
        const float glow =
            _stopNextMoveHintRoutine ? 0 : std::abs(std::sin(2 * std::numbers::pi_v<float> * std::min(phase, 1.0f)));
        for (GridElement* tile : {first.Get(), second.Get()}) {
            tile->SetImageScale(1 + 0.2f * glow);
            tile->SetGlow(glow);
        }
        // Leaves only after the tiles were set with a glow of 0, so they end at normal size and
        // resting grey.
        if (_stopNextMoveHintRoutine) break;
        co_yield NextFrame{};
    }
}

}  // namespace morvik
