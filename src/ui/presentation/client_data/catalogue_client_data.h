#pragma once

#include <string>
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

// "Configuration/ShopConfig"
class ShopClientConfiguration : public engine::DataFile {
public:
    std::string GemsReferenceProduct;  // the pack that the worth of every offer is measured against
    ClientDataTable<ShopItemClientData> ShopItemsClientData;

    const ShopItemClientData& GetItem(const std::string& productId) const;  // fails for one without a row

    DATA_FILE(ShopClientConfiguration)
};

}  // namespace morvik
