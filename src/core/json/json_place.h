#pragma once

#include <cstddef>
#include <string_view>

namespace morvik {

// The line of a JSON text, counted from 1, on which the value of a path begins: "heroes[3].weapon.level", as the
// mapper's errors tell it. 1 when there is no such value.
size_t LineOfPath(std::string_view text, std::string_view path);

}  // namespace morvik
