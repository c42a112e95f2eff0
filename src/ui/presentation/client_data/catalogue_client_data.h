#pragma once

#include <string>
#include <vector>

#include <vector>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "engine/scene/component.h"
#include "ui/presentation/client_data/client_data_types.h"

// How avatars and the shop's products look. The ConfigurationManager hands both tables out.
namespace morvik {

namespace engine {
class Image;
}
class OfferClientData;

// A picture, background or pin in a tooltip.
class AvatarPreview : public engine::Component {
public:
    void Configure(SpriteRef sprite);

private:
    engine::Handle<engine::Image> _image;

    COMPONENT(AvatarPreview, engine::Component)
};

// "Configuration/AvatarsConfig". A picture is the sprite named like its id, a pin "avatar_pin_ID".
class AvatarsClientConfiguration : public engine::DataFile {
public:
    static constexpr const char* DefaultBackgroundId = "default";

    ClientDataTable<SpriteRef> AvatarBackgroundsClientData;

    SpriteRef GetAvatarCharacter(const std::string& id) const;   // the placeholder for an unknown one
    SpriteRef GetAvatarPin(const std::string& id) const;         // the same
    SpriteRef GetAvatarBackground(const std::string& id) const;  // the default one, and a warning
    engine::Object& MakePreview(SpriteRef sprite) const;         // at the top level

private:
    TemplateRef _preview;

    DATA_FILE(AvatarsClientConfiguration)
};

MORVIK_ENUM(ShopItemLabel, None, BestValue, MostPopular)

struct ShopItemClientData {
    SpriteRef Image;
    ShopItemLabel LabelType = ShopItemLabel::None;
    TemplateRef Template;  // the moving art of a pack of gems

    SpriteRef GetImage() const;  // the placeholder when it has none
    FIELD_STRUCT(ShopItemClientData)
};

struct ShopBundleItemClientData {
    TemplateRef ArtTemplate;
    TemplateRef ButtonArtTemplate;  // a smaller one for buttons and dialogs; may be none
    Color MainColor, FrameColor, LabelColor;
    SpriteRef CustomFrameSprite;  // none: the row's own
    SpriteRef ItemSprite;

    FIELD_STRUCT(ShopBundleItemClientData)
};

struct DailyGoldClientData {
    SpriteRef GoldIcon, ChestIcon;

    FIELD_STRUCT(DailyGoldClientData)
};

// "Configuration/ShopConfig"
class ShopClientConfiguration : public engine::DataFile {
public:
    std::string GemsReferenceProduct;  // the pack that the worth of every offer is measured against
    ClientDataTable<ShopItemClientData> ShopItemsClientData;
    ClientDataTable<ShopBundleItemClientData>
        ShopBundleItemsClientData;                // "bundle_emblem" is for all bundles of emblems
    std::vector<std::string> OrderedBattleItems;  // their products, as the shop lists them
    ClientDataTable<DailyGoldClientData> DailyGoldItemsClientData;

    const ShopItemClientData& GetItem(const std::string& productId) const;  // a plain one for one without a row
    // None, with a warning, for an offer without a file. The last one is kept.
    std::shared_ptr<const OfferClientData> OffersClientData(const std::string& offerId) const;

private:
    mutable std::string _lastOfferId;
    mutable std::shared_ptr<const OfferClientData> _lastOffer;

    DATA_FILE(ShopClientConfiguration)
};

}  // namespace morvik
