#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "core/support/errors.h"

namespace morvik {

// A cell of the board: X is its column, Y its row.
struct Position {
    int32_t X = 0;
    int32_t Y = 0;

    std::string ToString() const { return "(" + std::to_string(X) + ", " + std::to_string(Y) + ")"; }
    bool operator==(const Position&) const = default;
};

// A board of cells whose size never changes. A cell outside it is an OutOfRangeException.
template <class T>
class Grid {
public:
    Grid(int32_t columns, int32_t rows)
        : _columns(columns), _rows(rows), _elements(static_cast<size_t>(columns) * static_cast<size_t>(rows)) {}

    const T& Get(int32_t x, int32_t y) const { return _elements[IndexOf({x, y})]; }
    const T& Get(Position position) const { return _elements[IndexOf(position)]; }
    T& Get(Position position) { return _elements[IndexOf(position)]; }
    void Set(int32_t x, int32_t y, T value) { _elements[IndexOf({x, y})] = std::move(value); }
    void Set(Position position, T value) { _elements[IndexOf(position)] = std::move(value); }

private:
    size_t IndexOf(Position position) const {
        const auto [x, y] = position;
        if (x < 0 || x >= _columns || y < 0 || y >= _rows) FailOutside(position);
        return static_cast<size_t>(x) * static_cast<size_t>(_rows) + static_cast<size_t>(y);
    }
    [[noreturn, gnu::cold]] void FailOutside(Position position) const {
        throw OutOfRangeException("Cell " + position.ToString() + " of " + std::to_string(_columns) + " x " +
                                  std::to_string(_rows));
    }

    int32_t _columns;
    int32_t _rows;
    std::vector<T> _elements;  // column by column
};

}  // namespace morvik
