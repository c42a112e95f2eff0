#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/common/text_key.h"

namespace morvik {

class LogicConfiguration;
class LotteryConfiguration;
class OfferProductDefinition;

namespace CommonUtils {

// ---- what an offer is worth ----

// In the player's currency; none while the store has not told them. The texts are empty then.
struct OfferPrices {
    std::string ReferenceProductId;  // ShopClientConfiguration::GemsReferenceProduct
    std::optional<double> Reference, Offer;
};

// "3x value"; empty below two.
TextKey GetClosestWholeNumberValueKey(const OfferProductDefinition& product, const LogicConfiguration& config,
                                      const OfferPrices& prices);
// "35% off"
TextKey GetDiscountOffKey(const OfferProductDefinition& product, const LogicConfiguration& config,
                          const OfferPrices& prices);
// "250% value", or only "250%" when `digital`.
TextKey GetDiscountValueKey(const OfferProductDefinition& product, const LogicConfiguration& config,
                            const OfferPrices& prices, bool digital);
TextKey GetDiscountPercentage(const OfferProductDefinition& product, const LogicConfiguration& config,
                              const OfferPrices& prices, bool starter, bool digital);

// The contents' worth in per cent of the price in dollars, or else in gems; -1 for what is free.
int32_t GetExtraValuePercentage(const LogicConfiguration& config, int32_t gemPrice, int32_t dollarValue,
                                const std::vector<EntityIdWithAmount>& contents, bool forDiscountDetector);
std::string GetDisplayedExtraValuePercentage(const LogicConfiguration& config, int32_t gemPrice, int32_t dollarValue,
                                             const std::vector<EntityIdWithAmount>& contents);

// ---- the keys of a summon's texts ----

std::string GetSummonTitleKey(const std::string& lotteryProductId, const LotteryConfiguration& lotteryConfig);
std::string GetFullLotteryDescriptionKey(const std::string& lotteryProductId,
                                         const LotteryConfiguration& lotteryConfig);
std::string GetShortSummonDescriptionKey(const std::string& lotteryProductId,
                                         const LotteryConfiguration& lotteryConfig);

}  // namespace CommonUtils
}  // namespace morvik
