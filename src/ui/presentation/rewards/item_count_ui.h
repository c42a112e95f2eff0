/*
 * Declares a tile for one reward, whose whole look is set in one go by Configure; the Init methods
 * look up what it needs from an item or a resource. SetAmount can later change the number alone,
 * without touching the picture or the name.
 */
#pragma once

#include <string>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Image;
}
class ConfigurationManager;
class StyledText;
class TextKey;
enum class ResourceType : int32_t;

// One item or resource with its amount: "templates/ui/item_count". All parts but the picture are optional.
class ItemCountUi : public CustomButton {
public:
    // Rarity 0 hides the stars, allowed = false shows the mark for a forbidden item, and
    // numberOnly leaves out the wording around the number.
    void InitItem(const std::string& itemId, int32_t amount, int32_t rarity = 0, bool allowed = true,
                  bool numberOnly = false);
    void InitResource(ResourceType resource, int32_t amount);
    void InitResourcePvp(ResourceType resource, int32_t amount, bool lostResource);  // a change of trophies
    void Configure(SpriteRef sprite, const TextKey& titleKey, int32_t amount, bool isPvp = false,
                   bool lostResource = false, int32_t rarity = 0, bool allowed = true, bool numberOnly = false);
    void SetAmount(int32_t amount, bool isPvp = false, bool lostResource = false, bool numberOnly = false);
    void SetIconMaterial(std::shared_ptr<engine::Material> material);
    void SetEmpty();
    void SetMaxExplosion(bool active);

    // Derived from the image's sprite, so no separate flag can fall out of step with the picture.
    bool IsEmpty() const;
    engine::Transform& ImageTransform() const;
    PreciseButton* Button() override { return _button.Get(); }
    // The field is optional, so a caller has to reckon with a template that has no such button.
    CustomButton* InfoButton() const { return _infoButton.Get(); }

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _image, _stars;
    engine::Handle<StyledText> _titleText, _amountText;
    engine::Handle<CustomButton> _infoButton;
    engine::Handle<engine::Object> _notAllowedObject, _emptyObjects, _maxExplosion;
    engine::Handle<ConfigurationManager> _configurationManager;

    COMPONENT(ItemCountUi, CustomButton)
};

}  // namespace morvik
