/*
 * Keeps the looks of avatars and shop products in data files and answers lookups by id. The two
 * ConfigurationManager getters at the end load each file on first use and hold on to it, so later
 * calls only dereference a pointer. Rows are found through FindClientData, which gives a pointer
 * into the table or null, and the lookups turn null into a logged warning and a fallback. A
 * missing file is treated more strictly than a missing row: it throws.
 */
#include "ui/presentation/client_data/catalogue_client_data.h"

#include "client/progress/configuration_manager.h"
#include "core/collections/indexed_dictionary.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(AvatarPreview) = {FIELD(_image)};
DATA_FILE_FIELDS(AvatarsClientConfiguration) = {FIELD(AvatarBackgroundsClientData), FIELD(_preview)};
FIELD_STRUCT_FIELDS(ShopItemClientData) = {FIELD(Image), FIELD(LabelType), OPTIONAL_FIELD(Template)};
FIELD_STRUCT_FIELDS(ShopBundleItemClientData) = {
    OPTIONAL_FIELD(ArtTemplate), OPTIONAL_FIELD(ButtonArtTemplate), FIELD(MainColor), FIELD(FrameColor),
    FIELD(LabelColor),           OPTIONAL_FIELD(CustomFrameSprite), FIELD(ItemSprite)};
FIELD_STRUCT_FIELDS(DailyGoldClientData) = {FIELD(GoldIcon), FIELD(ChestIcon)};
DATA_FILE_FIELDS(ShopClientConfiguration) = {FIELD(GemsReferenceProduct), FIELD(ShopItemsClientData),
                                             FIELD(ShopBundleItemsClientData), FIELD(OrderedBattleItems),
                                             FIELD(DailyGoldItemsClientData)};

namespace {

// Fills the caller's pointer on first use and returns what it points to, so the reference lives as
// long as that pointer keeps its object. A failed load leaves the pointer null, which means the
// next call tries the load again before it throws.
template <class Looks>
const Looks& LoadLooksOnce(std::shared_ptr<const Looks>& looks, const std::string& path) {
    if (!looks) looks = engine::Assets::Load<Looks>(path);
    if (!looks) throw InvalidOperationException("There is no " + path);
    return *looks;
}

}  // namespace

void AvatarPreview::Configure(SpriteRef sprite) { _image->SetSprite(std::move(sprite)); }

SpriteRef AvatarsClientConfiguration::GetAvatarCharacter(const std::string& id) const {
    return CommonIcons::OrPlaceholder(engine::Assets::Load<engine::Sprite>(id));
}

SpriteRef AvatarsClientConfiguration::GetAvatarPin(const std::string& id) const {
    return CommonIcons::OrPlaceholder(engine::Assets::Load<engine::Sprite>("avatar_pin_" + id));
}

// Tries the id, then the row "default". Both lookups point into the table, so the sprite is not
// copied until the return.
SpriteRef AvatarsClientConfiguration::GetAvatarBackground(const std::string& id) const {
    const SpriteRef* image = FindClientData(AvatarBackgroundsClientData, id);
    if (!image) {
        Logging::LogWarning("Avatar background id not recognized: " + id);
        image = FindClientData(AvatarBackgroundsClientData, DefaultBackgroundId);
    }
    // The default row can be absent too; image is then still null, and a null sprite goes in to be
    // replaced by the placeholder.
    return CommonIcons::OrPlaceholder(image ? *image : nullptr);
}

engine::Object& AvatarsClientConfiguration::MakePreview(SpriteRef sprite) const {
    AvatarPreview& preview = _preview->Instantiate<AvatarPreview>();
    preview.Configure(std::move(sprite));
    return preview.Owner();
}

SpriteRef ShopItemClientData::GetImage() const { return CommonIcons::OrPlaceholder(Image); }

const ShopItemClientData& ShopClientConfiguration::GetItem(const std::string& productId) const {
    // Static because a reference to it is returned and must outlive the call. Products without a
    // row all share this one object, so its address says nothing about the product.
    static const ShopItemClientData plain;
    if (const ShopItemClientData* item = FindClientData(ShopItemsClientData, productId)) return *item;
    Logging::LogWarning("The shop has no looks for " + productId);
    return plain;
}

const AvatarsClientConfiguration& ConfigurationManager::AvatarsConfiguration() {
    return LoadLooksOnce(_avatarLooks, "Configuration/AvatarsConfig");
}

const ShopClientConfiguration& ConfigurationManager::ShopClientConfiguration() {
    return LoadLooksOnce(_shopLooks, "Configuration/ShopConfig");
}

}  // namespace morvik
