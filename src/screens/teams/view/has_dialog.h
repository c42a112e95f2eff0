#pragma once

#include <algorithm>
#include <string_view>

#include "ui/stack/screen_table.h"

namespace morvik {

// What leads to a dialog that the game lacks is not offered.
inline bool GameHasDialog(std::string_view className) {
    return std::ranges::any_of(ScreenTable::Current().Dialogs, [&](const auto* type) { return type->Name() == className; });
}

}  // namespace morvik
