#include "rules/configuration/ad_configuration.h"

namespace morvik {

MODEL_MEMBERS(AdConfiguration) = {
    MEMBER(AndroidAdsEnabled),
    MEMBER(IosAdsEnabled),
    MEMBER(ChartBoostAndroidAppId, Optional),
    MEMBER(ChartBoostIosAppId, Optional),
    MEMBER(ChartBoostAndroidSignature, Optional),
    MEMBER(ChartBoostIosSignature, Optional),
    MEMBER(ChartBoostPlacementAndroid, Optional),
    MEMBER(ChartBoostPlacementIos, Optional),
    MEMBER(ChartBoostPlacementAndroidLowRes, Optional),
    MEMBER(ChartBoostPlacementIosLowRes, Optional),
    MEMBER(ForceGdpr),
    MEMBER(AdUnitAndroidPhone),
    MEMBER(AdUnitAndroidTablet),
    MEMBER(AdUnitIosPhone),
    MEMBER(AdUnitIosTablet),
    MEMBER(FacebookAudienceNetworkEnabledAndroid),
    MEMBER(FacebookAudienceNetworkEnabledIos),
    MEMBER(EngineAdsEnabledAndroid),
    MEMBER(EngineAdsEnabledIos),
};

}  // namespace morvik
