#pragma once

#include <cstdint>

namespace morvik {

// Axial coordinates on the square map. Y is the row; X is the column less half the row. Cell 0 begins the row with the
// highest Y, and odd rows sit half a cell further along.
struct HexCoordinates {
    int32_t X = 0;
    int32_t Y = 0;

    static HexCoordinates FromIndex(int32_t index, int32_t mapWidth);
    static HexCoordinates FromOffsetCoordinates(int32_t x, int32_t y) { return {x - y / 2, y}; }
    // -1 for a column outside the row. A row outside the map may give an index that is outside it too.
    static int32_t HexCoordinatesToIndex(int32_t x, int32_t y, int32_t mapWidth);

    int32_t DistanceTo(const HexCoordinates& other) const;
    bool operator==(const HexCoordinates&) const = default;
};

}  // namespace morvik
