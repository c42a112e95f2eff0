/*
 * Plays the steps that fill, exchange, shuffle, advance and dim the board. The steps that move
 * tiles turn their parallel lists of cells into TileMoves, each a tile with its start and end, and
 * one tween then shows all of them at the same phase. A switch and a shuffle share ExchangeTiles,
 * while the first filling and the advance make new tiles below the board, a few per frame, before
 * anything moves.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "client/runtime/engine_tools.h"
#include "engine/drawing/material.h"
#include "engine/layout/canvas.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/hud/battle_widgets.h"
#include "ui/toolkit/audio/zor_audio.h"

// Each step brings `_elements` to the new board at once, and then moves the tiles to where it says they are.
namespace morvik {

namespace {

struct TileMove {
    engine::Handle<GridElement> Tile;
    Vector2 From, To;

    // Phase 0 is the start and 1 the end. The handle is tested because a tile can go while its
    // move is still being shown.
    void Show(float phase) const {
        if (Tile) Tile->Transform().SetAnchoredPosition(Lerp(From, To, phase));
    }
};

// The last sibling is drawn on top. This has to wait until all tiles of the step exist, and each
// move must still have its tile.
void BringMatch5ToFront(const std::vector<TileMove>& moves) {
    for (const TileMove& move : moves) {
        if (move.Tile->Special == SpecialElementType::Match5) move.Tile->Owner().SetAsLastSibling();
    }
}

}  // namespace

void BattleViewController::InitializeGrid(std::vector<ElementData> elements, std::vector<Position> positions) {
    BehaviourExtension::StartTask(*this, InitializeGridTask(std::move(elements), std::move(positions)),
                                  {_battleInitGridTag});
    if (_activity->IsPvPBattle()) _pvpOverlay->AnimatePvpInfo(_battleInitGridTag);
}

// The tiles rise from below the board, the middle column first.
Routine BattleViewController::InitializeGridTask(std::vector<ElementData> elements, std::vector<Position> positions) {
    constexpr float Duration = 0.8f;
    const auto offCentre = [](Position cell) { return std::abs(cell.X - BattleLogic::Columns / 2); };
    // Shared with the finalizer, which therefore also sees the tiles added after it was registered
    // and sets each on its cell when the task ends.
    const auto moves = std::make_shared<std::vector<TileMove>>();
    Task::Current().AddFinalizer([moves] {
        for (const TileMove& move : *moves) move.Show(1);
    });
    for (size_t i = 0; i < elements.size(); i++) {
        const Position cell = positions[i];
        // Rows start two apart and close up on the way. In the middle column, row 4 starts at 8 -
        // 10 = -2 and row 0 at -10; the outermost columns start three rows lower.
        const Vector2 start = GridPositionToAnchoredPosition({cell.X, 2 * cell.Y - 10 - offCentre(cell)});
        moves->push_back({CreateNewGridElement(elements[i], cell), start, GridPositionToAnchoredPosition(cell)});
        if (i % 2 == 0) co_yield NextFrame{};
    }
    BringMatch5ToFront(*moves);

    _checkerboardCanvas->Owner().SetActive(true);
    ZorAudio::PlaySound(Sounds().ShieldsAppear);
    // Capturing by reference works here because the routine's locals stay alive while it waits for
    // the tween.
    const std::function<void(float)> rise = [&](float phase) {
        _checkerboardCanvas->SetAlpha(phase);
        // The outermost columns are 3 from the centre and take the full 0.8 s. The middle one
        // divides by 0.8 - 0.15 = 0.65 and arrives after 0.65 s, where the minimum holds it on its
        // cell.
        for (size_t i = 0; i < moves->size(); i++) {
            (*moves)[i].Show(std::min(phase * Duration / (Duration + 0.05f * (offCentre(positions[i]) - 3)), 1.0f));
        }
    };
    co_yield Task::GenericTween(Duration, rise);
}

// The n-th cell of one list with the n-th of the other.
Routine BattleViewController::ExchangeTiles(std::vector<Position> from, std::vector<Position> to, float duration) {
    std::vector<TileMove> moves;
    for (size_t i = 0; i < from.size(); i++) {
        std::swap(_elements.Get(from[i]), _elements.Get(to[i]));
        // After the swap, to[i] holds the tile that came from from[i]. It is handled second and so
        // ends up in front.
        for (const Position cell : {from[i], to[i]}) {
            GridElement& tile = Present(GetTile(cell));
            tile.UpdatePosition(cell);
            tile.Owner().SetAsLastSibling();  // the one that was swiped passes in front
            // Starts from where the tile is now, not from its old cell, so a tile that is still
            // moving does not jump.
            moves.push_back({tile, tile.Transform().AnchoredPosition(), GridPositionToAnchoredPosition(cell)});
        }
    }
    // The moves are copied into the function, because this method returns before the tween has
    // run.
    return Task::GenericTween(duration, [moves](float phase) {
        for (const TileMove& move : moves) move.Show(phase);
    });
}

Routine BattleViewController::SwitchElements(Position p1, Position p2, bool isReturnMove) {
    _lastMoveWasInvalidSwitch = isReturnMove;
    ZorAudio::PlaySound(isReturnMove ? Sounds().WrongMatch : Sounds().ShieldsMatchPre);
    Routine exchange = ExchangeTiles({p1}, {p2}, 0.15f);
    co_yield std::move(exchange);
    HideHeraldSelectorsIfNeeded();
    _currentWeaponWave = 0;
}

Routine BattleViewController::ShuffleElements(std::vector<Position> origPositions,
                                              std::vector<Position> destPositions) {
    co_yield WaitForUnscaledSeconds(0.4f);
    HideHeraldSelectorsIfNeeded();
    ZorAudio::PlaySound(Sounds().ShieldsAppear);
    co_yield ExchangeTiles(origPositions, destPositions, 0.5f);
}

void BattleViewController::CreateSpecialElements(const std::vector<ElementData>& elements,
                                                 const std::vector<Position>& positions) {
    for (size_t i = 0; i < elements.size(); i++) {
        RemoveTile(positions[i]);  // only one that freezes is still there
        GridElement& tile = CreateNewGridElement(elements[i], positions[i]);
        tile.Transform().SetAnchoredPosition(GridPositionToAnchoredPosition(positions[i]));
    }
    // Each group sounds once, however many of its tiles appear: two of Match4Horizontal and one
    // Match5 give two sounds.
    const auto announce = [&](const std::string& sound, std::initializer_list<SpecialElementType> kinds) {
        const auto isOfKind = [&](const ElementData& tile) {
            return std::find(kinds.begin(), kinds.end(), tile.Special) != kinds.end();
        };
        if (std::any_of(elements.begin(), elements.end(), isOfKind)) ZorAudio::PlaySound(sound);
    };
    using enum SpecialElementType;
    announce(Sounds().Match4Appear, {Match4Horizontal, Match4Vertical, TargetPracticeColumn});
    announce(Sounds().Match4SquareAppear, {Match4Square});
    announce(Sounds().Match5Appear, {Match5, TargetPracticeMatch5});
}

Routine BattleViewController::CreateNewElementsAndAdvance(std::vector<Position> oldPositions,
                                                          std::vector<Position> newPositions,
                                                          std::vector<ElementData> newElements,
                                                          std::vector<Position> newElementsPositions,
                                                          std::vector<ElementData> newSpecialElements,
                                                          std::vector<Position> newSpecialElementsPositions) {
    CreateSpecialElements(newSpecialElements, newSpecialElementsPositions);
    co_yield NextFrame{};

    std::vector<TileMove> moves;
    // The order counts, as a tile overwrites whatever is on its new cell. With rows 3 to 4 and 2
    // to 3 in one column, row 3 must come first; otherwise its tile would drop out of the grid and
    // the other would be moved twice.
    for (size_t i = 0; i < oldPositions.size(); i++) {
        const Handle<GridElement> tile = std::exchange(_elements.Get(oldPositions[i]), nullptr);
        tile->UpdatePosition(newPositions[i]);
        _elements.Set(newPositions[i], tile);
        moves.push_back(
            {tile, GridPositionToAnchoredPosition(oldPositions[i]), GridPositionToAnchoredPosition(newPositions[i])});
    }

    // The highest newcomer of each column starts two rows below the board.
    std::array<int32_t, BattleLogic::Columns> top{};
    // With newcomers for rows 0 to 2 the top is 2, so they start at rows -4, -3 and -2 and all
    // travel four rows.
    for (const Position cell : newElementsPositions) top[cell.X] = std::max(top[cell.X], cell.Y);
    for (size_t i = 0; i < newElements.size(); i++) {
        const Position cell = newElementsPositions[i];
        const Vector2 start = GridPositionToAnchoredPosition({cell.X, cell.Y - top[cell.X] - 2});
        moves.push_back({CreateNewGridElement(newElements[i], cell), start, GridPositionToAnchoredPosition(cell)});
        // Pauses after every fifth tile, so twelve newcomers are spread over three frames.
        if (i % 5 == 4) co_yield NextFrame{};
    }
    BringMatch5ToFront(moves);

    const std::function<void(float)> advance = [&](float phase) {
        for (const TileMove& move : moves) move.Show(std::clamp(_shieldAppearCurve.Evaluate(phase), 0.0f, 1.0f));
    };
    ZorAudio::PlaySound("board_land", 0.3f);  // when the curve reaches the cells
    co_yield Task::GenericTween(0.5f, advance);
}

void BattleViewController::ShowElementsAsActive(bool active) {
    // The running fade has to stop before the colour is read, or two fades would write to the same
    // material.
    TaskManager::KillAllWithTag(_elementsActivationTag);
    // The copy in the fade keeps the material alive even if the view lets go of it.
    const std::shared_ptr<engine::Material> material = _gridElementsMaterialInstance;
    const Color from = material->GetColor("_Color"), to = active ? Color::White : _disabledElementsColor;
    const auto dim = [material, from, to](float phase) { material->SetColor("_Color", Lerp(from, to, phase)); };
    BehaviourExtension::StartTask(*this, Task::GenericTween(0.1f, dim), {_elementsActivationTag});
}

void BattleViewController::GlowElements() {
    // These tests come before the flag is set, so a refused call does not block the next one.
    if (_glowing || !IsActive() || _elementsGrid->ChildCount() == 0) return;
    _glowing = true;
    for (int32_t x = 0; x < BattleLogic::Columns; x++) {
        for (int32_t y = 0; y < BattleLogic::Rows; y++) {
            if (GridElement* tile = GetElementAt(x, y)) tile->Glow();
        }
    }
    BehaviourExtension::ExecuteDelayedAction(*this, GridElement::TotalGlowDuration, [this] { _glowing = false; });
}

Routine BattleViewController::AddCodeElement(ElementType codeElement) {
    _battleCodeElementContainer->AddCodeElement(codeElement);
    co_return;
}

Routine BattleViewController::ClearCodeElements() {
    _battleCodeElementContainer->ClearCodeElements();
    co_return;
}

Routine BattleViewController::UpdateBombGridElements(std::vector<Position> bombPositions, std::vector<int32_t> turns) {
    // turns[i] belongs to bombPositions[i], and each of these cells must hold a tile.
    for (size_t i = 0; i < bombPositions.size(); i++) Present(GetTile(bombPositions[i])).UpdateTurns(turns[i]);
    co_return;
}

}  // namespace morvik
