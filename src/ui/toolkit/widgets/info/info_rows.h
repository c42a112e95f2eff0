#pragma once

#include <memory>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class ActivityManager;
class ConfigurationManager;
class CustomButton;
class EntityIdWithAmount;
class GameProgressManager;
class StyledText;
class TextKey;
namespace engine {
class Image;
class Sprite;
}  // namespace engine

// One entry of a price: its icon, and its amount in a colour that tells whether the player has so many.
class EntityCost : public ZorBehaviour {
public:
    void Init(const EntityIdWithAmount& entityWithAmount, bool inactive = false);
    int32_t GetProgressTotal(const EntityIdWithAmount& entityWithAmount);  // food, iron and items only

private:
    engine::Handle<engine::Image> _icon;
    engine::Handle<StyledText> _costText;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ConfigurationManager> _configurationManager;

    COMPONENT(EntityCost, ZorBehaviour)
};

// An info button that explains bonus properties.
class BonusPropertiesInfo : public ZorBehaviour {
public:
    void ShowTooltip();

protected:
    void OnEnabled() override;

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(BonusPropertiesInfo, ZorBehaviour)
};

// An icon and its description, in a row.
class SpriteAndTextComponent : public engine::Component {
public:
    void Init(std::shared_ptr<engine::Sprite> sprite, const TextKey& description);

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<StyledText> _description;

    COMPONENT(SpriteAndTextComponent, engine::Component)
};

}  // namespace morvik
