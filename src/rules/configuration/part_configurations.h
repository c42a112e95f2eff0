#pragma once

#include "core/json/model.h"

namespace morvik {

// The rules that travel as parts of their own beside the rest. Their features fill them.

class ShopConfiguration {
    MODEL(ShopConfiguration)
};

}  // namespace morvik
