#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

class ConfigurationManager;

MORVIK_ENUM(OfferDialogType, SmallOffer = 0, LargeOffer = 10, LargeOfferNew = 15, TripleOffer = 20, CalendarOffer = 30,
            QuintupleOfferCyberMonday = 40, DoubleOffer = 50, DoubleOfferBig = 55, AllianceGiftOffer = 60,
            GridOfferBig = 70, ChooseYourItem = 80, QuintupleOffer = 90, DoubleValueOffer = 100,
            TripleOfferStarterpack = 110, TripleOfferItemPromo = 115, MultipleSmallOffer = 120, Custom = 10000)

struct OfferGoldThresholdToIcon {
    int32_t GoldThreshold = 0;
    IconType CustomIcon = IconType::GoldOfferItem;

    FIELD_STRUCT(OfferGoldThresholdToIcon)
};

// "Configuration/OffersData/<offer id>": the dialog, the art and the colour of one offer.
class OfferClientData : public engine::DataFile {
public:
    SpriteRef Icon;  // on the HUD
    OfferDialogType OfferDialog = OfferDialogType::SmallOffer;
    TemplateRef OfferArt;  // its bundles are fetched before the offer starts; may be none
    bool ShowDiscountText = false;
    bool UseCustomTitle = false;  // the art has the title
    Vector2 CustomTimerPosition;  // zero: the dialog's own
    Color ColorTheme{0.5f, 0.5f, 0.5f, 1};
    std::vector<SpriteRef> TabOfferSprites;  // selected, not selected, selected and sold out
    bool UseLargeDialog = false;             // of a triple offer
    TemplateRef CustomOfferDialog;           // of the kind Custom

    SpriteRef GetIcon() const;                        // the placeholder when it has none
    SpriteRef GetGoldIcon(int32_t goldAmount) const;  // of the highest threshold that the amount reaches

private:
    std::vector<OfferGoldThresholdToIcon> _customGoldThresholdToIcons;

    DATA_FILE(OfferClientData)
};

namespace CommonUtils {
std::vector<std::string> GetOfferBundleDependencies(const std::string& offerId, ConfigurationManager& configManager);
}

}  // namespace morvik
