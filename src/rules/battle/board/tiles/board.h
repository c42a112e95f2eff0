#pragma once

#include <cstdint>
#include <vector>

#include "core/collections/grid.h"
#include "rules/battle/board/records/tiles.h"

namespace morvik {

// The tiles of a battle and what can be told or marked by looking at them alone: matches, moves and blasts. It draws
// no chance and tells nobody. Tiles settle towards row 4; a cell off the board is an OutOfRangeException.
class Board {
public:
    static constexpr int32_t Columns = 7;
    static constexpr int32_t Rows = 5;
    static constexpr int32_t TotalElements = Columns * Rows;

    static constexpr bool Contains(Position p) { return p.X >= 0 && p.X < Columns && p.Y >= 0 && p.Y < Rows; }
    // Cells are numbered row by row.
    static constexpr Position PositionOf(int32_t number) { return {number % Columns, number / Columns}; }

    GridElementState& operator[](Position position) { return _elementsGrid.Get(position); }
    const GridElementState& operator[](Position position) const { return _elementsGrid.Get(position); }
    ElementType ColorAt(Position position) const { return (*this)[position].Element.Color; }
    // False off the board.
    bool HasColor(Position position, ElementType color) const {
        return Contains(position) && ColorAt(position) == color;
    }
    int32_t GetTileCount(ElementType tileColor) const;

    // Exchanges two cells with all their flags.
    void SwitchElements(Position p1, Position p2);

    // ---- moves ----

    // Both on the board, and next to each other.
    static bool IsValidSwitch(Position p1, Position p2);
    // Whether p1 would be part of a line or a square once it is exchanged with p2, even if that changes nothing.
    bool IsInMatchAfterSwitching(Position p1, Position p2) const;
    // Whether exchanging them would make a new match.
    bool HasMatchesAfterSwitching(Position p1, Position p2) const;
    // Whether p1 would be part of a line or a square with the colour that it gets from its neighbour p2.
    bool HasMatchesAfterSwitching(Position p1, Position p2, ElementType element2) const;
    bool ThereAreValidMatches() const;

    // ---- marking ----

    // Marks the group of lines and squares that the cell belongs to and appends its cells; nothing when there is none.
    // The special tile that the group's shape earns is raised in specialElement.
    void FindMatchesAroundPosition(Position position, SpecialElementType& specialElement, std::vector<Position>& group);

    // Marks what the tile at a matched cell blasts, and what those tiles blast in turn, depth first. Appends one group
    // for each blast and answers how many blasts count for the turn's combo.
    int32_t ExplodeSpecialElement(Position position, std::vector<Combo>& blasts);

    bool MakesTargetPracticeTiles = false;  // in place of the usual special tiles: in levels with limited turns

private:
    int32_t ExplodeNearElements(Position centre, int32_t chainIndex, SpecialElementType kind,
                                std::vector<Combo>& blasts);
    int32_t ExplodeAllElementsOfType(ElementType color, int32_t chainIndex, std::vector<Combo>& blasts);

    Grid<GridElementState> _elementsGrid{Columns, Rows};
};

}  // namespace morvik
