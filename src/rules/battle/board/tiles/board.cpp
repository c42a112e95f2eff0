/*
 * Tests moves and marks matches and blasts on the grid. The move tests and the match search share
 * Surroundings, which sees the board only through a function that each caller supplies, so an
 * exchange can be judged without making it. Marking sets IsMatched and collects positions, but
 * removes no tile. The same flag ends the recursion of the search and of the blasts, so a cell
 * that is still marked from before is passed over.
 */
#include "rules/battle/board/tiles/board.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace morvik {

namespace {

// How far a blast reaches to each side of its centre.
struct BlastReach {
    int32_t Columns = 0;
    int32_t Rows = 0;
    bool IsTargetPractice = false;
};

BlastReach ReachOf(SpecialElementType kind) {
    switch (kind) {
        case SpecialElementType::Match4Horizontal: return {2, 0};
        case SpecialElementType::Match4Vertical: return {0, 2};
        case SpecialElementType::Match4Square: return {1, 1};
        // Four rows to each side cover the whole column of five from any centre; the cells off the
        // board are skipped by the blast.
        case SpecialElementType::TargetPracticeColumn: return {0, 4, true};
        case SpecialElementType::TargetPracticeMatch5: return {1, 4, true};
        default: return {};
    }
}

// A line of four earns a tile that blasts across it.
SpecialElementType SpecialOfLines(int32_t horizontal, int32_t vertical) {
    // Runs stop at two per side, so 5 is the longest line that can be seen. Lines of three that
    // cross in this cell, as in an L or a T, earn the same tile as a line of five.
    if (horizontal == 5 || vertical == 5 || (horizontal >= 3 && vertical >= 3)) return SpecialElementType::Match5;
    if (horizontal >= 4) return SpecialElementType::Match4Vertical;
    return vertical >= 4 ? SpecialElementType::Match4Horizontal : SpecialElementType::None;
}

// What lies around a cell in its own colour; isSame(dx, dy) tells it for a cell at that distance.
struct Surroundings {
    template <class IsSame>
    explicit Surroundings(const IsSame& isSame) {
        // Gives 0, 1 or 2. The farther cell counts only when the nearer one matches, so a gap ends
        // the run.
        const auto run = [&](int32_t dx, int32_t dy) { return !isSame(dx, dy) ? 0 : isSame(2 * dx, 2 * dy) ? 2 : 1; };
        Left = run(-1, 0);
        Right = run(1, 0);
        Up = run(0, -1);
        Down = run(0, 1);
        // A square needs the neighbour at the side, the one above or below, and the diagonal
        // between them. With Right and Down above 0, the cell at (1, 1) decides.
        const auto square = [&](int32_t dx) { return (Up > 0 && isSame(dx, -1)) || (Down > 0 && isSame(dx, 1)); };
        IsSquare = (Left > 0 && square(-1)) || (Right > 0 && square(1));
    }

    int32_t Horizontal() const { return Left + Right + 1; }
    int32_t Vertical() const { return Up + Down + 1; }
    bool IsMatch() const { return Horizontal() >= 3 || Vertical() >= 3 || IsSquare; }

    int32_t Left, Right, Up, Down;  // runs of at most two
    bool IsSquare;
};

}  // namespace

int32_t Board::GetTileCount(ElementType tileColor) const {
    int32_t count = 0;
    for (int32_t number = 0; number < TotalElements; number++) count += ColorAt(PositionOf(number)) == tileColor;
    return count;
}

void Board::SwitchElements(Position p1, Position p2) { std::swap((*this)[p1], (*this)[p2]); }

bool Board::IsValidSwitch(Position p1, Position p2) {
    return Contains(p1) && Contains(p2) && std::abs(p1.X - p2.X) + std::abs(p1.Y - p2.Y) == 1;
}

bool Board::IsInMatchAfterSwitching(Position p1, Position p2) const {
    const auto isSame = [&](int32_t dx, int32_t dy) {
        const Position other{p1.X + dx, p1.Y + dy};
        // The cell at p2 is read as p1, because p1's tile would lie there after the exchange.
        return HasColor(other == p2 ? p1 : other, ColorAt(p2));
    };
    return Surroundings(isSame).IsMatch();
}

bool Board::HasMatchesAfterSwitching(Position p1, Position p2) const {
    const ElementType color1 = ColorAt(p1);
    const ElementType color2 = ColorAt(p2);
    // Either tile can complete a match at its new place, so both ends are tested. Equal colours
    // are ruled out first, since the test for one end relies on it.
    return color1 != color2 && (HasMatchesAfterSwitching(p1, p2, color2) || HasMatchesAfterSwitching(p2, p1, color1));
}

bool Board::HasMatchesAfterSwitching(Position p1, Position p2, ElementType element2) const {
    const auto isSame = [&](int32_t dx, int32_t dy) {
        const Position other{p1.X + dx, p1.Y + dy};
        // After the exchange p2 holds p1's old colour, which the caller has found to be different,
        // so it never counts.
        return other != p2 && HasColor(other, element2);
    };
    return Surroundings(isSame).IsMatch();
}

bool Board::ThereAreValidMatches() const {
    for (int32_t y = Rows - 1; y >= 0; y--) {
        for (int32_t x = 0; x < Columns; x++) {
            // Looking only right and up tests each pair of neighbours once. The bounds come first
            // because reading a colour off the board throws.
            if (x < Columns - 1 && HasMatchesAfterSwitching({x, y}, {x + 1, y})) return true;
            if (y > 0 && HasMatchesAfterSwitching({x, y}, {x, y - 1})) return true;
        }
    }
    return false;
}

void Board::FindMatchesAroundPosition(Position position, SpecialElementType& specialElement,
                                      std::vector<Position>& group) {
    GridElementState& cell = (*this)[position];
    if (cell.IsMatched) return;
    const int32_t x = position.X;
    const int32_t y = position.Y;
    // Marks are ignored here, so a cell that is reached late still sees its whole line.
    const Surroundings same([&](int32_t dx, int32_t dy) { return HasColor({x + dx, y + dy}, cell.Element.Color); });
    if (!same.IsMatch()) return;

    // Must come before the recursion, or two neighbours would call each other without end.
    cell.IsMatched = true;
    group.push_back(position);
    // One cell may not see the full length. In a line of four an end cell counts 3 and an inner
    // one 4, so the best result is carried from cell to cell.
    specialElement = ElementData::Max(specialElement, SpecialOfLines(same.Horizontal(), same.Vertical()));
    if (same.IsSquare) specialElement = ElementData::Max(specialElement, SpecialElementType::Match4Square);
    if (MakesTargetPracticeTiles && specialElement != SpecialElementType::None) {
        specialElement = specialElement == SpecialElementType::Match5
                             ? SpecialElementType::TargetPracticeMatch5
                             : ElementData::Max(specialElement, SpecialElementType::TargetPracticeColumn);
    }

    // A run above 0 proves that the neighbour is on the board. It has the same colour but joins
    // the group only if it passes the match test itself.
    if (same.Left > 0) FindMatchesAroundPosition({x - 1, y}, specialElement, group);
    if (same.Right > 0) FindMatchesAroundPosition({x + 1, y}, specialElement, group);
    if (same.Up > 0) FindMatchesAroundPosition({x, y - 1}, specialElement, group);
    if (same.Down > 0) FindMatchesAroundPosition({x, y + 1}, specialElement, group);
}

int32_t Board::ExplodeSpecialElement(Position position, std::vector<Combo>& blasts) {
    const ElementData& tile = (*this)[position].Element;
    // Match5 clears by colour and has no entry in ReachOf, so it must be caught before the blasts
    // that go by distance.
    if (tile.Special == SpecialElementType::Match5) return ExplodeAllElementsOfType(tile.Color, 0, blasts);
    return tile.IsTriggeredType() ? ExplodeNearElements(position, 0, tile.Special, blasts) : 0;
}

int32_t Board::ExplodeNearElements(Position centre, int32_t chainIndex, SpecialElementType kind,
                                   std::vector<Combo>& blasts) {
    const BlastReach reach = ReachOf(kind);
    std::vector<Position> taken;
    for (int32_t x = centre.X - reach.Columns; x <= centre.X + reach.Columns; x++) {
        for (int32_t y = centre.Y - reach.Rows; y <= centre.Y + reach.Rows; y++) {
            const bool isBeside = std::abs(x - centre.X) + std::abs(y - centre.Y) == 1;
            // Leaves the centre and the four corners of the 3 by 3 block.
            if (!Contains({x, y}) || (kind == SpecialElementType::Match4Square && isBeside)) continue;
            GridElementState& cell = (*this)[{x, y}];
            if (reach.IsTargetPractice) cell.MatchedByTargetPracticeBomb = true;
            // The exchange marks the cell and tells whether it was free, so each cell lands in one
            // group only and chains of blasts come to an end.
            if (!std::exchange(cell.IsMatched, true)) taken.push_back({x, y});
        }
    }
    // Added before the tiles in it go off, so a blast precedes the ones that it causes. A blast
    // that takes nothing still adds an empty group and counts as 1.
    blasts.push_back({taken, chainIndex + 1});

    int32_t count = 1;
    for (const Position position : taken) {
        ElementData& tile = (*this)[position].Element;
        tile.MatchType = kind;
        if (tile.Special == SpecialElementType::Match5) {
            count += ExplodeAllElementsOfType(tile.Color, chainIndex + 1, blasts);
        } else if (tile.Special == SpecialElementType::TargetPracticeColumn) {
            count++;  // it counts, but does not blast
        } else if (tile.IsTriggeredType()) {
            count += ExplodeNearElements(position, chainIndex + 1, tile.Special, blasts);
        }
    }
    return count;
}

int32_t Board::ExplodeAllElementsOfType(ElementType color, int32_t chainIndex, std::vector<Combo>& blasts) {
    std::vector<Position> taken;
    for (int32_t x = 0; x < Columns; x++) {
        for (int32_t y = 0; y < Rows; y++) {
            GridElementState& cell = (*this)[{x, y}];
            if (cell.Element.Color == color && !std::exchange(cell.IsMatched, true)) taken.push_back({x, y});
        }
    }
    blasts.push_back({taken, chainIndex + 1});

    int32_t count = 1;
    for (const Position position : taken) {
        ElementData& tile = (*this)[position].Element;
        tile.MatchType = SpecialElementType::Match5;
        if (tile.Special == SpecialElementType::Match5) {
            // Target practice tiles are taken here without blasting or counting. A clear that
            // takes another Match5 and a Match4Square answers 1 + 1 + 1 = 3 if the square sets off
            // nothing more.
            count++;  // its colour is gone already
        } else if (tile.IsTriggeredType() && !ReachOf(tile.Special).IsTargetPractice) {
            count += ExplodeNearElements(position, chainIndex + 1, tile.Special, blasts);
        }
    }
    return count;
}

}  // namespace morvik
