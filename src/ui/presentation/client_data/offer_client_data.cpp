/*
 * Finds the look of a shop offer by its id and answers questions about it, such as which gold icon
 * suits an amount and which bundles its art needs. ShopClientConfiguration keeps the last offer it
 * loaded, and GetOfferBundleDependencies goes through that same cache.
 */
#include "ui/presentation/client_data/offer_client_data.h"

#include "client/progress/configuration_manager.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/art/art_dependencies.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

FIELD_STRUCT_FIELDS(OfferGoldThresholdToIcon) = {FIELD(GoldThreshold), FIELD(CustomIcon)};
DATA_FILE_FIELDS(OfferClientData) = {FIELD(Icon),
                                     FIELD(OfferDialog),
                                     OPTIONAL_FIELD(OfferArt),
                                     FIELD(ShowDiscountText),
                                     FIELD(UseCustomTitle),
                                     FIELD(CustomTimerPosition),
                                     FIELD(ColorTheme),
                                     FIELD(TabOfferSprites),
                                     FIELD(_customGoldThresholdToIcons),
                                     FIELD(UseLargeDialog),
                                     OPTIONAL_FIELD(CustomOfferDialog)};

SpriteRef OfferClientData::GetIcon() const { return CommonIcons::OrPlaceholder(Icon); }

// Picks the entry with the highest threshold not above the amount, whatever the order of the list.
// With thresholds 100, 500 and 1000, an amount of 700 gives the icon of 500. Between equal
// thresholds the later entry wins. If none fits, best keeps its initial threshold of 0 and the
// GoldOfferItem icon.
SpriteRef OfferClientData::GetGoldIcon(int32_t goldAmount) const {
    OfferGoldThresholdToIcon best;
    for (const OfferGoldThresholdToIcon& entry : _customGoldThresholdToIcons) {
        if (entry.GoldThreshold >= best.GoldThreshold && entry.GoldThreshold <= goldAmount) best = entry;
    }
    return CommonIcons::GetIcon(best.CustomIcon);
}

// Remembers a single offer, so switching between two ids loads each time. A failed load is not
// remembered: asking again tries again and warns again. Callers share ownership, so their offer
// survives being replaced here.
std::shared_ptr<const OfferClientData> ShopClientConfiguration::OffersClientData(const std::string& offerId) const {
    if (_lastOffer && _lastOfferId == offerId) return _lastOffer;
    const std::string path = "Configuration/OffersData/" + offerId;
    _lastOffer = engine::Assets::Load<OfferClientData>(path);
    _lastOfferId = offerId;
    if (!_lastOffer) Logging::LogWarning("Trying to load a resource that doesn't exist: " + path);
    return _lastOffer;
}

std::vector<std::string> CommonUtils::GetOfferBundleDependencies(const std::string& offerId,
                                                                 ConfigurationManager& configManager) {
    const auto looks = configManager.ShopClientConfiguration().OffersClientData(offerId);
    if (!looks || !looks->OfferArt) return {};
    // The set leaves each bundle name once and in sorted order. The local looks pointer keeps the
    // art alive meanwhile.
    const std::set<std::string> bundles = GetBundleDependencies(*looks->OfferArt);
    return {bundles.begin(), bundles.end()};
}

}  // namespace morvik
