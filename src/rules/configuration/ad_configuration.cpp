/*
 * Lists the members of the advert settings for the model; the four texts are marked Optional, the
 * switch is not.
 */
#include "rules/configuration/ad_configuration.h"

namespace morvik {

MODEL_MEMBERS(AdConfiguration) = {
    MEMBER(AndroidAdsEnabled),
    MEMBER(ChartBoostAndroidAppId, Optional),
    MEMBER(ChartBoostAndroidSignature, Optional),
    MEMBER(ChartBoostPlacementAndroid, Optional),
    MEMBER(ChartBoostPlacementAndroidLowRes, Optional),
};

}  // namespace morvik
