/*
 * Builds the texts that praise an offer and the keys for the titles and descriptions of summons.
 * For an offer the contents are valued in gems and set against the gems that its price would buy;
 * the ratio is then shown as a multiple, as a discount or as a percentage. If it can't be worked
 * out, the text key stays empty or a dash is shown. For a summon the id is first tested against
 * the standing kinds and, failing that, the key is made from a scheduled kind or the rest of the
 * id.
 */
#include "ui/presentation/entities/shop_texts.h"

#include <cmath>

#include "client/content/localisation/language.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/shop/rewards/entity_values.h"

namespace morvik::CommonUtils {

namespace {

constexpr std::string_view PackagePrefix = "com.zorvane.morvik.";

// In the default rounding mode a half goes to the even number: 2.5 becomes 2 and 3.5 becomes 4.
int32_t Rounded(float value) { return static_cast<int32_t>(std::nearbyint(value)); }

// 257 is advertised as 250, 1234 as 1200.
int32_t AdvertisedPercent(int32_t percent) { return percent - percent % (percent <= 1000 ? 10 : 100); }

int32_t WorthInGems(const std::vector<EntityIdWithAmount>& contents, const LogicConfiguration& config,
                    bool discountBattleItems = false) {
    int32_t total = 0;
    for (const EntityIdWithAmount& entity : contents) {
        const int32_t worth = GetGoldValue(entity, config, true);
        // The type is tested before the inventory is asked, so only ids of items are looked up
        // there.
        const bool discounted = discountBattleItems && entity.Type == EntityType::Item &&
                                config.Inventory->GetItem(entity.Id.value_or("")).IsBattleItem();
        // The multiplier is in thousandths: a worth of 200 at 500 counts as 100. The division
        // drops the fraction for each entity, not once for the total.
        total += discounted ? worth * config.Shop->DiscountDetectorBattleItemsValueMultiplierPerMil / 1000 : worth;
    }
    return total;
}

// The contents' worth by the gems that the price would buy.
std::optional<float> ValueRatio(const OfferProductDefinition& product, const LogicConfiguration& config,
                                const OfferPrices& prices) {
    // Has to come before the lines below, which dereference both prices and divide by the
    // reference.
    if (prices.Reference.value_or(0) <= 0 || prices.Offer.value_or(0) <= 0) return {};
    const int32_t gems =
        GLH::Resolve(prices.ReferenceProductId, config.Shop->Products)->As<GoldProductDefinition>().Gold;
    const float gemsForThePrice = gems / static_cast<float>(*prices.Reference) * static_cast<float>(*prices.Offer);
    const int32_t worth = WorthInGems(product.Contents, config);
    if (gemsForThePrice <= 0 || worth <= 0) return {};
    return worth / gemsForThePrice;
}

bool IsSummonOf(const std::string& id, const std::string& kind) {
    return id.find("lottery_" + kind) != std::string::npos;
}

// Of the summons that are always there; empty for the others.
std::string StandingSummonKind(const std::string& id, const LotteryConfiguration& config,
                               std::initializer_list<const char*> kindsByName) {
    for (const char* kind : kindsByName) {
        if (IsSummonOf(id, kind)) return kind;
    }
    return id == config.EpicWeaponSummonId ? "weapon" : id == config.DailySummonId ? "magic" : "";
}

std::string AfterPrefix(const std::string& id, std::string_view prefix) {
    // Cuts by length and doesn't compare the text. min() keeps substr() from throwing on an id
    // shorter than the prefix, which gives an empty string.
    return id.substr(std::min(prefix.size(), id.size()));
}

}  // namespace

TextKey GetClosestWholeNumberValueKey(const OfferProductDefinition& product, const LogicConfiguration& config,
                                      const OfferPrices& prices) {
    // A missing ratio counts as 0 and so ends in an empty key, as does one that rounds to 1: 1.4
    // shows nothing, 1.6 shows 2.
    const int32_t times = Rounded(ValueRatio(product, config, prices).value_or(0));
    return times > 1 ? TextKey("events.shop.value_multiplier", times) : TextKey();
}

TextKey GetDiscountOffKey(const OfferProductDefinition& product, const LogicConfiguration& config,
                          const OfferPrices& prices) {
    const std::optional<float> ratio = ValueRatio(product, config, prices);
    if (!ratio) return {};
    // A ratio of 3 means paying a third of the worth: 100 - 33.3 is 66.7, cut to 66 and then down
    // to a step of five, 65.
    return {"starterpack.discount", static_cast<int32_t>(100 - 100.0 / *ratio) / 5 * 5};
}

TextKey GetDiscountValueKey(const OfferProductDefinition& product, const LogicConfiguration& config,
                            const OfferPrices& prices, bool digital) {
    const std::optional<float> ratio = ValueRatio(product, config, prices);
    if (!ratio) return {};
    // An override other than 0 is shown as it is, without rounding down. It still needs a ratio,
    // since the return above comes first.
    const int32_t percent = product.DisplayPercentageOverride != 0 ? product.DisplayPercentageOverride
                                                                   : AdvertisedPercent(Rounded(*ratio * 100));
    // FormattedPercentage() is given a fraction, so 250 per cent is passed as 2.5.
    return digital ? TextKey::Literal(Language::FormattedPercentage(static_cast<float>(percent) / 100))
                   : TextKey("events.shop.value", percent);
}

TextKey GetDiscountPercentage(const OfferProductDefinition& product, const LogicConfiguration& config,
                              const OfferPrices& prices, bool starter, bool digital) {
    // `digital` has no effect on a starter offer.
    return starter ? GetDiscountOffKey(product, config, prices) : GetDiscountValueKey(product, config, prices, digital);
}

// Gives the worth of the contents in per cent of the price, or -1 when there is no price to
// measure against.
int32_t GetExtraValuePercentage(const LogicConfiguration& config, int32_t gemPrice, int32_t dollarValue,
                                const std::vector<EntityIdWithAmount>& contents, bool forDiscountDetector) {
    float price = static_cast<float>(gemPrice);
    if (dollarValue > 0) {
        const auto& pack =
            GLH::Resolve(std::string(PackagePrefix) + "goldtier1", config.Shop->Products)->As<GoldProductDefinition>();
        // A dollar value replaces the gem price, changed to gems at the rate of this pack. If the
        // pack gave 500 gems for 5 dollars, 10 dollars would count as 1000 gems, and contents
        // worth 2500 would give 250.
        price = static_cast<float>(pack.Gold) / pack.DollarValue * dollarValue;
    }
    return price <= 0 ? -1 : Rounded(WorthInGems(contents, config, forDiscountDetector) / price * 100);
}

std::string GetDisplayedExtraValuePercentage(const LogicConfiguration& config, int32_t gemPrice, int32_t dollarValue,
                                             const std::vector<EntityIdWithAmount>& contents) {
    const int32_t percent = GetExtraValuePercentage(config, gemPrice, dollarValue, contents, false);
    // Tests for the -1 before rounding down, so that it never reaches the player as a percentage.
    return percent < 0 ? "-" : Language::FormattedPercentage(AdvertisedPercent(percent) / 100.0f);
}

std::string GetSummonTitleKey(const std::string& lotteryProductId, const LotteryConfiguration& lotteryConfig) {
    const std::string kind =
        StandingSummonKind(lotteryProductId, lotteryConfig, {"zombies", "hero", "legends", "costume"});
    return "lottery.title." + (kind.empty() ? "featured" : kind);
}

std::string GetFullLotteryDescriptionKey(const std::string& lotteryProductId,
                                         const LotteryConfiguration& lotteryConfig) {
    static constexpr std::pair<bool (*)(std::string_view), const char*> scheduledKinds[] = {
        {&LotteryConfiguration::IsMercenarySummon, "mercenary"},
        {&LotteryConfiguration::IsMasterworkSummon, "masterwork"},
        {&LotteryConfiguration::IsAllianceOpsSummon, "allops"},
        {&LotteryConfiguration::IsZombieSummon, "zombie"},
        {&LotteryConfiguration::IsSeason2Summon, "season2"},
        {&LotteryConfiguration::IsLegendsSummon, "legendssummon"},
        {&LotteryConfiguration::IsCostumeSummon, "costume"},
    };
    // Legends and costume are left out of the names here, so such ids go on to the table below,
    // where legends has a key name of its own.
    std::string kind = StandingSummonKind(lotteryProductId, lotteryConfig, {"zombies", "hero"});
    for (const auto& [matches, name] : scheduledKinds) {
        // Once a kind is set the rest of the table is passed over, so the order of its rows
        // decides when an id fits several.
        if (kind.empty() && matches(lotteryProductId)) kind = name;
    }
    return "lottery.description." +
           (kind.empty() ? AfterPrefix(lotteryProductId, "lottery_featured_") : "long." + kind);
}

std::string GetShortSummonDescriptionKey(const std::string& lotteryProductId,
                                         const LotteryConfiguration& lotteryConfig) {
    std::string kind = StandingSummonKind(lotteryProductId, lotteryConfig, {"zombies", "hero", "legends", "costume"});
    if (kind.empty()) {
        // The number of a season is joined to the word: "lottery_season_3" gives "season3".
        kind = IsSummonOf(lotteryProductId, "season") ? "season" + AfterPrefix(lotteryProductId, "lottery_season_")
                                                      : AfterPrefix(lotteryProductId, "lottery_featured_");
    }
    return "lottery.description." + kind;
}

}  // namespace morvik::CommonUtils
