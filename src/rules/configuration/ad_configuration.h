#pragma once

#include <optional>
#include <string>

#include "core/json/model.h"

namespace morvik {

// Rewarded adverts. The low-resolution placements are for phones. The client reads nothing from ForceGdpr on.
class AdConfiguration {
public:
    bool AndroidAdsEnabled = false;
    std::optional<std::string> ChartBoostAndroidAppId;
    std::optional<std::string> ChartBoostAndroidSignature;
    std::optional<std::string> ChartBoostPlacementAndroid;
    std::optional<std::string> ChartBoostPlacementAndroidLowRes;

    MODEL(AdConfiguration)
};

}  // namespace morvik
