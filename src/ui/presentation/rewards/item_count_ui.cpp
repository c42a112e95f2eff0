/*
 * Fills one tile with a picture, a name, an amount and a few marks. The Init methods turn an item
 * id or a resource into a sprite and a name key and hand them to Configure; SetEmpty takes the
 * same road without a sprite. Whether the tile is empty is read back from the image, so the
 * picture has to be set before anything that asks. Optional parts are tested before they are used,
 * so templates without them share this code.
 */
#include "ui/presentation/rewards/item_count_ui.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ItemCountUi) = {
    FIELD(_button),
    FIELD(_image),
    OPTIONAL_FIELD(_stars),
    OPTIONAL_FIELD(_titleText),
    OPTIONAL_FIELD(_amountText),
    OPTIONAL_FIELD(_infoButton),
    OPTIONAL_FIELD(_notAllowedObject),
    OPTIONAL_FIELD(_emptyObjects),
    OPTIONAL_FIELD(_maxExplosion),
    INJECT(_configurationManager),
};

void ItemCountUi::InitItem(const std::string& itemId, int32_t amount, int32_t rarity, bool allowed, bool numberOnly) {
    // The injected manager is read on the next line. The resource variants do without it and skip
    // this.
    EnsureInjection();
    Configure(_configurationManager->ItemsConfiguration().GetImage(itemId), Language::GetItemNameKey(itemId), amount,
              false, false, rarity, allowed, numberOnly);
}

void ItemCountUi::InitResource(ResourceType resource, int32_t amount) {
    Configure(CommonIcons::GetResourceIcon(resource), Language::GetResourceNameKey(resource), amount);
}

void ItemCountUi::InitResourcePvp(ResourceType resource, int32_t amount, bool lostResource) {
    Configure(CommonIcons::GetResourceIcon(resource), Language::GetResourceNameKey(resource), amount, true,
              lostResource);
}

void ItemCountUi::Configure(SpriteRef sprite, const TextKey& titleKey, int32_t amount, bool isPvp, bool lostResource,
                            int32_t rarity, bool allowed, bool numberOnly) {
    _image->SetSprite(std::move(sprite));
    // Tests the sprite set just above, so the two lines cannot be swapped; a null sprite switches
    // the image off.
    _image->SetEnabled(!IsEmpty());
    SetAmount(amount, isPvp, lostResource, numberOnly);
    if (_titleText) _titleText->SetKey(titleKey);
    if (_notAllowedObject) _notAllowedObject->SetActive(!allowed);
    if (_emptyObjects) _emptyObjects->SetActive(IsEmpty());
    if (_stars) {
        _stars->Owner().SetActive(rarity != 0);
        // One native sprite width for each point of rarity: a sprite 20 wide at rarity 3 makes the
        // image 60 wide.
        _stars->Transform().SetSize(engine::Axis::Horizontal, _stars->Sprite()->NativeSize().x * rarity);
    }
}

void ItemCountUi::SetAmount(int32_t amount, bool isPvp, bool lostResource, bool numberOnly) {
    if (!_amountText) return;
    const std::string number = Language::ShortenedNumber(amount);
    // Trophies come first: with isPvp set, numberOnly is not looked at.
    if (isPvp)
        return _amountText->SetKey(
            lostResource ? "battleresults.defeat.trophieslost" : "battleresults.victory.trophies", number);
    numberOnly ? _amountText->SetText(number) : _amountText->SetKey("common.amount", number);
}

void ItemCountUi::SetEmpty() {
    // Configure writes the amount 0 as text, so the text has to be cleared after it, not before.
    Configure(nullptr, {}, 0);
    if (_amountText) _amountText->SetText("");
}

void ItemCountUi::SetMaxExplosion(bool active) {
    if (_maxExplosion) _maxExplosion->SetActive(active);
}

void ItemCountUi::SetIconMaterial(std::shared_ptr<engine::Material> material) {
    _image->SetMaterial(std::move(material));
}
bool ItemCountUi::IsEmpty() const { return !_image->Sprite(); }
engine::Transform& ItemCountUi::ImageTransform() const { return _image->Transform(); }

}  // namespace morvik
