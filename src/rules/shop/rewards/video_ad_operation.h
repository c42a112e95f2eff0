#pragma once

#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

MORVIK_ENUM(AdPlacement, MysticVision, DailySummon)
MORVIK_ENUM(AdNetworkId, None, EngineAds, Facebook, MoPub, AdMob, ChartBoost, Vungle, Fyber, GoogleBidding, Editor)

// The reward for an advert that was watched to its end; drawn with the server's seed.
class ViewVideoAdOperation : public OperationOf<OperationType::ViewVideoAd> {
public:
    AdPlacement Placement = AdPlacement::MysticVision;
    AdNetworkId NetworkId = AdNetworkId::None;
    bool WasFallback = false;
    std::optional<std::string> MoPubNetworkName;
    std::optional<std::string> MoPubCountry;
    std::vector<EntityIdWithAmount> EntitiesReceived;  // the outcome; does not travel

    POLYMORPHIC_MODEL(ViewVideoAdOperation, Operation)
};

}  // namespace morvik
