/*
 * Keeps the board playable and turns a switch into a chain of matches. SwitchElementsAndMatch
 * collects the first groups, and ActivateCombosAndContinueMatching reports them, fires, lets the
 * columns fall and refills them. It then calls MatchAllPossibleElements, which calls it back while
 * new groups turn up. The rounds talk to each other through the flags on the cells of _board and
 * through the _currentTurn counters, so the flags have to be read before the columns settle.
 */
#include <algorithm>
#include <iterator>
#include <numeric>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/configuration/battle_telemetry.h"

namespace morvik {

namespace {

// The limit is tested before a tile draws its properties: after the third special tile the rest of
// that attempt stay plain and draw nothing.
constexpr int32_t MaxSpecialTilesOnFirstBoard = 3;

// Reads the IsMatched flags, so it has to run before RemoveMatchesAndGenerateNewElements replaces
// the cells.
bool HasMatchedTriggeredTile(const Board& board) {
    for (int32_t number = 0; number < Board::TotalElements; number++) {
        const GridElementState& cell = board[Board::PositionOf(number)];
        if (cell.IsMatched && cell.Element.IsTriggeredType()) return true;
    }
    return false;
}

// A match does not take a frozen tile: it leaves it plain.
bool ThawIfFrozen(GridElementState& cell) {
    if (cell.Element.Special != SpecialElementType::Frozen) return false;
    cell.Element.Special = SpecialElementType::None;
    cell.IsMatched = false;
    return true;
}

}  // namespace

// ---- the first board ----

void BattleLogic::GenerateInitialElements() {
    // A board without a possible move is thrown away whole. The next attempt starts with its own
    // count of special tiles.
    do {
        int32_t specialTiles = 0;
        for (int32_t number = 0; number < TotalElements; number++) {
            const Position position = Board::PositionOf(number);
            ElementData tile{ChooseInitialElementForPosition(position.X, position.Y)};
            if (specialTiles < MaxSpecialTilesOnFirstBoard) ApplyLevelProperties(tile);
            if (tile.Special != SpecialElementType::None) specialTiles++;
            // With JustSpawned false, a bomb on the first board ages at the first full
            // UpdateBombGridElementsTurns, without the turn of grace that later bombs get.
            _board[position] = {.Element = tile, .JustSpawned = false};
        }
    } while (!_board.ThereAreValidMatches());
}

// Any colour that completes neither a line nor a square with the tiles that are there already.
ElementType BattleLogic::ChooseInitialElementForPosition(int32_t i, int32_t j) {
    // Works on a copy, since colours are struck out for this one position only.
    std::vector<ElementType> colors = Elements;
    const auto exclude = [&](ElementType color) {
        // Two rules may strike out the same colour, so a colour that is already gone is no error.
        const auto found = std::ranges::find(colors, color);
        if (found != colors.end()) colors.erase(found);
    };
    const auto at = [&](int32_t x, int32_t y) { return _board.ColorAt({x, y}); };
    if (j > 1 && at(i, j - 2) == at(i, j - 1)) exclude(at(i, j - 1));
    if (i > 1 && at(i - 2, j) == at(i - 1, j)) exclude(at(i - 1, j));
    // The square needs its two direct neighbours to be equal, and those are the colours the two
    // line rules strike out. So at most two different colours go, and Elements needs three for
    // Pick to have one left.
    if (i > 0 && j > 0 && at(i - 1, j) == at(i, j - 1) && at(i - 1, j) == at(i - 1, j - 1)) exclude(at(i - 1, j));
    return Pick(colors);
}

// Unlike the first board, a refill may complete a group at once. That is what feeds the next
// round.
ElementType BattleLogic::ChooseElement() { return Pick(Elements); }

// ---- a switch ----

BattleActionResultCode BattleLogic::CanSwitchElements(Position p1, Position p2) const {
    // It is enough that one of the two tiles ends up in a match. The geometry is tested first, so
    // the board is asked only about valid switches.
    const bool matches = Board::IsValidSwitch(p1, p2) &&
                         (_board.IsInMatchAfterSwitching(p1, p2) || _board.IsInMatchAfterSwitching(p2, p1));
    return matches ? BattleActionResultCode::Ok : BattleActionResultCode::NoMatches;
}

// Only the handler hears of a failed switch: _board and the turn counters stay as they are, and
// the user's turn starts again.
void BattleLogic::SendFailedSwitchEvent(Position p1, Position p2) const {
    Handler->SwitchElements(p1, p2, false);
    Handler->SwitchElements(p1, p2, true);
    Handler->OnUserTurnStarts(false);
}

// Expects a switch that CanSwitchElements has accepted. The tiles change places first, because the
// groups are looked up on the switched board.
void BattleLogic::SwitchElementsAndMatch(Position p1, Position p2) {
    _board.SwitchElements(p1, p2);
    Handler->SwitchElements(p1, p2, false);
    ResetTurnCounters();

    std::vector<Combo> combos;
    // Both ends can match. If p1 and p2 each complete a group, there are two combos and
    // _currentTurnMatchCombos is 2 before anything falls.
    for (const Position position : {p1, p2}) {
        SpecialElementType special = SpecialElementType::None;
        std::vector<Position> group;
        _board.FindMatchesAroundPosition(position, special, group);
        if (group.empty()) continue;
        GenerateSpecialShieldIfNeeded(position, special);
        combos.push_back({std::move(group)});
        _currentTurnMatchCombos++;
    }
    UpdateHighestCombo();
    AddExplodedElementsToCombos(combos);
    MatchAndPerformEnemiesTurn(combos);
}

void BattleLogic::ResetTurnCounters() {
    _currentTurnMatchCombos = 0;
    _currentTurnBlastCombos = 0;
    _currentTurnMatchRound = 0;
}

void BattleLogic::UpdateHighestCombo() { HighestCombo = std::max(HighestCombo, _currentTurnMatchCombos); }

// A frozen cell is passed over because SettleColumn thaws it and keeps it as a plain tile, so it
// cannot become the new special one.
void BattleLogic::GenerateSpecialShieldIfNeeded(Position position, SpecialElementType specialElementToGenerate) {
    GridElementState& cell = _board[position];
    if (SpecialShieldsEnabled() && cell.Element.Special != SpecialElementType::Frozen) {
        cell.SpecialElementToGenerate = specialElementToGenerate;
    }
}

void BattleLogic::AddExplodedElementsToCombos(std::vector<Combo>& combos) {
    // Blasts gather in a list of their own: adding to combos inside the loop could reallocate it
    // and leave the loop with dangling references.
    std::vector<Combo> blasts;
    for (const Combo& combo : combos) {
        for (const Position position : combo.Positions) ExplodeSpecialElement(position, blasts);
    }
    std::ranges::move(blasts, std::back_inserter(combos));
}

// ---- rounds ----

void BattleLogic::ActivateCombosAndContinueMatching(const std::vector<Combo>& combos, bool fromItem) {
    if (combos.empty()) return;
    // The round starts at 1 and the combo counters run on through the chain: one group from the
    // switch and two after the first fall make 3 combos in round 2.
    _currentTurnMatchRound++;
    Telemetry->RecordMatch(_currentTurnMatchRound == 1, HasMatchedTriggeredTile(_board));
    Handler->MatchElements(combos, _currentTurnMatchRound, _currentTurnMatchCombos, _currentTurnBlastCombos,
                           _extraElementalDamagePerMil);
    // The steps from here to the refill depend on their order: special tiles are collected while
    // their cells are still flagged, and enemies are removed after the weapons have fired.
    ApplyMatchedSpecialElements();
    FireWeapons(combos);
    RemoveEnemiesWithoutHealthPoints();
    RemoveMatchesAndGenerateNewElements();
    // A finished battle ends the chain, even if the refilled board holds new groups.
    if (!IsBattleFinished()) MatchAllPossibleElements(fromItem);
}

void BattleLogic::MatchAllPossibleElements(bool fromItem) {
    std::vector<Combo> combos;
    for (int32_t number = 0; number < TotalElements; number++) {
        SpecialElementType special = SpecialElementType::None;
        std::vector<Position> group;
        _board.FindMatchesAroundPosition(Board::PositionOf(number), special, group);
        if (group.empty()) continue;
        // No tile was moved by the player here, so one is picked from the group. This has to come
        // before the group is moved into its combo.
        GenerateSpecialShieldIfNeeded(Pick(group), special);
        combos.push_back({std::move(group)});
        _currentTurnMatchCombos++;
    }
    UpdateHighestCombo();
    if (combos.empty()) return;
    AddExplodedElementsToCombos(combos);
    ActivateCombosAndContinueMatching(combos, fromItem);
}

// ---- falling and refilling ----

struct BattleLogic::Refill {
    // The lists are read in pairs: index n of MarchFrom belongs to index n of MarchTo, and the
    // same holds for new tiles and new special tiles with their positions.
    std::vector<Position> MarchFrom;
    std::vector<Position> MarchTo;
    std::vector<ElementData> NewElements;
    std::vector<Position> NewPositions;
    std::vector<ElementData> NewSpecialElements;
    std::vector<Position> NewSpecialPositions;

    Refill() {
        for (auto* positions : {&MarchFrom, &MarchTo, &NewPositions}) positions->reserve(TotalElements);
        NewElements.reserve(TotalElements);
    }

    void March(Position from, Position to) {
        MarchFrom.push_back(from);
        MarchTo.push_back(to);
    }
};

void BattleLogic::RemoveMatchesAndGenerateNewElements() {
    Refill refill;
    for (int32_t x = 0; x < Columns; x++) {
        // SettleColumn gives the lowest empty row, and filling goes up from there: an answer of 2
        // fills rows 2, 1 and 0, and -1 fills none.
        for (int32_t y = SettleColumn(x, refill); y >= 0; y--) {
            ElementData tile{ChooseElement()};
            ApplyLevelProperties(tile);
            // Replaces the whole state, so no flag or age of the former tile survives.
            _board[{x, y}] = {tile};
            refill.NewElements.push_back(tile);
            refill.NewPositions.push_back({x, y});
        }
    }
    Handler->CreateNewElementsAndAdvance(refill.MarchFrom, refill.MarchTo, refill.NewElements, refill.NewPositions,
                                         refill.NewSpecialElements, refill.NewSpecialPositions);
}

// What stays falls towards the last row in its order, and a new special tile falls in the place of the tile that made
// it. Answers the lowest row that is left empty, -1 for none.
int32_t BattleLogic::SettleColumn(int32_t column, Refill& refill) {
    // In a column of five with only row 3 matched, row 4 stays, rows 2, 1 and 0 move to 3, 2 and
    // 1, and the answer is 0. Since free is never above row, a write cannot hit a tile that is
    // still to be read.
    int32_t free = Rows - 1;
    for (int32_t row = Rows - 1; row >= 0; row--) {
        const Position from{column, row};
        const Position to{column, free};
        GridElementState& cell = _board[from];
        // ThawIfFrozen changes the cell, and it runs only for cells that are matched or detonated.
        // Other frozen tiles fall as they are.
        if (!(cell.IsMatched || cell.Detonated) || ThawIfFrozen(cell)) {
            if (from != to) {
                _board[to] = cell;
                refill.March(from, to);
            }
            free--;
        } else if (cell.GeneratesSpecialElement()) {
            const ElementData tile{cell.Element.Color, cell.SpecialElementToGenerate};
            _board[to] = {tile};
            // Recorded even when the tile does not move, unlike for tiles that merely stay.
            refill.March(from, to);
            refill.NewSpecialElements.push_back(tile);
            refill.NewSpecialPositions.push_back(from);
            free--;
        }
    }
    return free;
}

// ---- there is always a move ----

void BattleLogic::MakeSureThereAreValidMatches(bool fromItem) {
    // A shuffle can complete groups by itself. They are played out at once, which changes the
    // board again, so the loop has to ask anew.
    while (!_board.ThereAreValidMatches()) {
        ShuffleElementsGrid();
        MatchAllPossibleElements(fromItem);
    }
}

void BattleLogic::ShuffleElementsGrid() {
    std::vector<int32_t> numbers(TotalElements);
    std::iota(numbers.begin(), numbers.end(), 0);
    std::vector<Position> origPositions;
    std::vector<Position> destPositions;
    // Numbers leave the list as they are drawn, so a tile moves at most once, and with an odd
    // count one tile stays. The pairs do not overlap, so the order of the switches makes no
    // difference.
    while (numbers.size() >= 2) {
        origPositions.push_back(Board::PositionOf(PickAndRemove(numbers)));
        destPositions.push_back(Board::PositionOf(PickAndRemove(numbers)));
        _board.SwitchElements(origPositions.back(), destPositions.back());
    }
    Handler->ShuffleElements(origPositions, destPositions);
}

bool BattleLogic::FindValidMove(Position& position1, Position& position2, IRandom& random) const {
    const int32_t startColumn = random.NextInt(Columns);
    const int32_t startRow = random.NextInt(Rows);
    position1 = position2 = {};
    bool found = false;
    for (int32_t number = 0; number < TotalElements; number++) {
        const Position offset = Board::PositionOf(number);
        // The scan starts at a random cell and wraps round the edges, so hints vary: in 7 columns,
        // start 5 with offset 3 gives column 1.
        const Position p1{(startColumn + offset.X) % Columns, (startRow + offset.Y) % Rows};
        // Two directions are enough: the other two neighbours meet this cell when their own turn
        // comes.
        for (const Position p2 : {Position{p1.X + 1, p1.Y}, Position{p1.X, p1.Y - 1}}) {
            if (!Board::Contains(p2) || !_board.HasMatchesAfterSwitching(p1, p2)) continue;
            found = true;
            // Kept as a fallback and overwritten by later finds. The search stops early only for a
            // move that can hit an enemy.
            position1 = p1;
            position2 = p2;
            if (MatchesCanHitEnemies(p1, p2, _board.ColorAt(p2)) || MatchesCanHitEnemies(p2, p1, _board.ColorAt(p1))) {
                return true;
            }
        }
    }
    return found;
}

bool BattleLogic::MatchesCanHitEnemies(Position p1, Position p2, ElementType element2) const {
    if (!_board.HasMatchesAfterSwitching(p1, p2, element2)) return false;
    if (HasEnemyInFront(p1)) return true;
    for (const int32_t step : {1, -1}) {
        // element2 is the colour that lands on p1. The board is not switched yet, so the walk
        // along the row must stop at p2, whose tile is the one that leaves.
        for (Position p{p1.X + step, p1.Y}; p != p2 && _board.HasColor(p, element2); p.X += step) {
            if (HasEnemyInFront(p)) return true;
        }
    }
    return false;
}

}  // namespace morvik
