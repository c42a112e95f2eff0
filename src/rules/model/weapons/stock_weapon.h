#pragma once

#include <string_view>

namespace morvik {

// What a hero carries while he is given no weapon. It has no card, and is never summoned.
inline bool IsStockWeapon(std::string_view weaponId) {
    const auto has = [&](std::string_view part) { return weaponId.find(part) != std::string_view::npos; };
    return has("_default") && !has("_common_default");
}

}  // namespace morvik
