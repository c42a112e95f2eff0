#pragma once

#include <cstdint>

#include "core/json/model.h"

namespace morvik {

class FacebookConfiguration {
public:
    int32_t ConnectGoldReward = 0;  // once for each player
    int32_t LikeUsPopupMinXpLevel = 0;

    MODEL(FacebookConfiguration)
};

}  // namespace morvik
