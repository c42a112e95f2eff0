/*
 * Checks that both ways of naming a cell meet, that unset cells read 0 and that reads beyond the
 * edges throw.
 */
#include "core/collections/grid.h"

#include <gtest/gtest.h>

namespace morvik {
namespace {

TEST(Grid, HoldsTheCellsOfItsBoard) {
    Grid<int32_t> board(7, 5);
    board.Set(Position{2, 3}, 8);
    board.Set(6, 4, 9);
    EXPECT_EQ(board.Get(2, 3), 8);
    EXPECT_EQ(board.Get(Position{6, 4}), 9);
    EXPECT_EQ(board.Get(3, 2), 0);
    // The first coordinate runs from 0 to 6, the second from 0 to 4.
    for (const Position outside : {Position{7, 0}, Position{0, 5}, Position{-1, 0}}) {
        EXPECT_THROW(board.Get(outside), OutOfRangeException) << outside.ToString();
    }
}

}  // namespace
}  // namespace morvik
