#pragma once

#include <optional>
#include <string_view>

#include "core/support/vectors.h"

namespace morvik::engine {

// The named colours that the pictures are painted with: "night", "red-dark", "cream-light". Templates, data files and
// materials write "$night", and "$night:0.6" for an opacity.
class Palette {
public:
    static std::optional<Color> Find(std::string_view name);
    static Color Get(std::string_view name);  // fails for an unknown name
};

}  // namespace morvik::engine
