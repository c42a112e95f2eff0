#pragma once

#include <optional>
#include <string>

#include "core/json/model.h"

namespace morvik {

// Rewarded adverts. The low-resolution placements are for phones. The client reads nothing from ForceGdpr on.
class AdConfiguration {
public:
    bool AndroidAdsEnabled = false;
    bool IosAdsEnabled = false;
    std::optional<std::string> ChartBoostAndroidAppId;
    std::optional<std::string> ChartBoostIosAppId;
    std::optional<std::string> ChartBoostAndroidSignature;
    std::optional<std::string> ChartBoostIosSignature;
    std::optional<std::string> ChartBoostPlacementAndroid;
    std::optional<std::string> ChartBoostPlacementIos;
    std::optional<std::string> ChartBoostPlacementAndroidLowRes;
    std::optional<std::string> ChartBoostPlacementIosLowRes;
    bool ForceGdpr = false;
    std::string AdUnitAndroidPhone;
    std::string AdUnitAndroidTablet;
    std::string AdUnitIosPhone;
    std::string AdUnitIosTablet;
    bool FacebookAudienceNetworkEnabledAndroid = false;
    bool FacebookAudienceNetworkEnabledIos = false;
    bool EngineAdsEnabledAndroid = false;
    bool EngineAdsEnabledIos = false;

    MODEL(AdConfiguration)
};

}  // namespace morvik
