/*
 * Converts between cell indexes and axial coordinates and measures distances in steps between
 * cells.
 */
#include "rules/hexmap/hex_coordinates.h"

#include <cstdlib>

#include "core/support/integers.h"

namespace morvik {

HexCoordinates HexCoordinates::FromIndex(int32_t index, int32_t mapWidth) {
    return FromOffsetCoordinates(Mod(index, mapWidth), mapWidth - 1 - Div(index, mapWidth));
}

int32_t HexCoordinates::HexCoordinatesToIndex(int32_t x, int32_t y, int32_t mapWidth) {
    const int32_t index = (mapWidth - 1 - y) * mapWidth + x + y / 2;
    // Converting back catches a column that spilled into the next row: at width 5, (4, 3) gives
    // index 10, which is really (-1, 2), so the answer is -1.
    return FromIndex(index, mapWidth) == HexCoordinates{x, y} ? index : -1;
}

int32_t HexCoordinates::DistanceTo(const HexCoordinates& other) const {
    const int32_t dx = X - other.X;
    const int32_t dy = Y - other.Y;
    return (std::abs(dx) + std::abs(dy) + std::abs(dx + dy)) / 2;
}

}  // namespace morvik
