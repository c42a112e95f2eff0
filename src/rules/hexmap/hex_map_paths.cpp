/*
 * Finds a shortest walk between two cells by expanding the most promising cell first. FindPath
 * keeps one HexCellSearch for each map cell and a bucket queue of cells to expand, and its reach
 * lambda changes both together. Once the goal leaves the queue, GetPath follows the PathFrom links
 * back to the start. An empty result means that the ends were refused or that the queue ran dry.
 */
#include <algorithm>
#include <limits>
#include <vector>

#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_state.h"

// The search for a walk: A* with steps of equal cost.

namespace morvik {

namespace {

struct HexCellSearch {
    int32_t Distance = std::numeric_limits<int32_t>::max();  // from the start; this for a cell not met yet
    int32_t PathFrom = -1;
    int32_t SearchHeuristic = 0;

    // Steps taken plus the distance to the goal. A start 3 away has 0 + 3 = 3, a neighbour one
    // nearer has 1 + 2 = 3, and one further off has 1 + 4 = 5 and waits. Use it only after reach
    // has set Distance, as the initial maximum leaves no room to add.
    size_t SearchPriority() const { return static_cast<size_t>(Distance + SearchHeuristic); }
};

// Cells in a bucket for each priority. Within a bucket, the last in is the first out.
class HexCellPriorityQueue {
public:
    void Enqueue(int32_t cell, size_t priority) {
        if (priority >= _priorityToCell.size()) _priorityToCell.resize(priority + 1);
        _priorityToCell[priority].push_back(cell);
        // Dequeue may have moved past this bucket already, and would then miss the cell.
        _minimumPriority = std::min(_minimumPriority, priority);
    }
    void Remove(int32_t cell, size_t priority) { std::erase(_priorityToCell[priority], cell); }

    std::optional<int32_t> Dequeue() {
        for (; _minimumPriority < _priorityToCell.size(); _minimumPriority++) {
            std::vector<int32_t>& bucket = _priorityToCell[_minimumPriority];
            if (bucket.empty()) continue;
            const int32_t cell = bucket.back();
            bucket.pop_back();
            return cell;
        }
        return {};
    }

private:
    std::vector<std::vector<int32_t>> _priorityToCell;
    size_t _minimumPriority = std::numeric_limits<size_t>::max();
};

std::vector<int32_t> GetPath(const std::vector<HexCellSearch>& nodes, int32_t goal) {
    std::vector<int32_t> path;
    for (int32_t cell = goal; cell >= 0; cell = At(nodes, cell).PathFrom) path.push_back(cell);
    std::reverse(path.begin(), path.end());
    return path;
}

}  // namespace

std::optional<std::vector<int32_t>> HexMapClientState::FindPath(int32_t fromCellIndex, int32_t toCellIndex,
                                                                const HexMapConfiguration& hexMapConfig) const {
    if (!hexMapConfig.IsOnMap(fromCellIndex) || !IsCellReachable(toCellIndex, hexMapConfig)) return {};
    std::vector<HexCellSearch> nodes(static_cast<size_t>(hexMapConfig.TotalCellCount()));
    HexCellPriorityQueue queue;
    const auto reach = [&](int32_t cell, int32_t distance, int32_t from) {
        HexCellSearch& node = nodes[static_cast<size_t>(cell)];
        if (distance >= node.Distance) return;
        // Must come before node is overwritten, because the old priority tells which bucket holds
        // the cell.
        if (node.PathFrom >= 0) queue.Remove(cell, node.SearchPriority());
        node = {distance, from, hexMapConfig.HexCoordinatesDistance(cell, toCellIndex)};
        queue.Enqueue(cell, node.SearchPriority());
    };

    reach(fromCellIndex, 0, -1);
    while (const std::optional<int32_t> current = queue.Dequeue()) {
        if (*current == toCellIndex) return GetPath(nodes, toCellIndex);
        for (const int32_t next : hexMapConfig.GetNeighbors(*current, 1)) {
            // The goal skips both tests, since IsCellReachable has judged it before the search.
            const bool mayEnter = next == toCellIndex || (IsCellRevealed(next) && hexMapConfig.IsWalkable(next));
            if (mayEnter) reach(next, At(nodes, *current).Distance + 1, *current);
        }
    }
    return {};
}

}  // namespace morvik
