#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "client/runtime/task.h"
#include "engine/input/pointer.h"
#include "engine/layout/layout.h"
#include "rules/state/resource_type.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

class GameProgressManager;
class StyledText;
namespace engine {
class Image;
class Slider;
class Sprite;
}  // namespace engine

MORVIK_ENUM(ResourceBarDisplayType, ValueAndFill, ValueOnly, ValueAndMaxValue, ValueMaxAndFill)

void ShowAmountOnBar(StyledText& label, engine::Slider& slider, ResourceBarDisplayType displayType,
                     int32_t currentValue, int32_t maxValue, bool longerNumber = false);

// The bar of one resource or energy. It follows the player's state by itself, explains itself when tapped, and is where
// rewards fly to.
//
//     : ResourceBar resourceType=Food textSize=Size40
class ResourceBar : public engine::Component,
                    public engine::LayoutController,
                    public engine::PointerDownHandler,
                    public engine::PointerUpHandler,
                    public engine::PointerClickHandler {
public:
    // The bar of that type that was shown last. The only one stays the target while it is hidden; none without any.
    static engine::Found<ResourceBar> GetAnimationTarget(morvik::ResourceType resourceType);
    static engine::Object& Make(engine::Object& parent, morvik::ResourceType resourceType);  // hidden

    morvik::ResourceType ResourceType() const { return _resourceType; }
    void SetResourceType(morvik::ResourceType resourceType);
    void SetTextSize(TextSize size);
    // Grey and empty. The bars of wars and tournaments decide that themselves.
    bool IsDisabled() const { return _isDisabled; }
    void SetDisabled(bool disabled);

    void OnResourceChanged();
    void SetValues(int32_t currentValue, int32_t maxValue, bool longerNumber = false);

    engine::Transform& ParticlesTarget();
    void ExecuteDeliveryFlash();

    void SetLayout(engine::Axis) override { FitContents(); }
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent&) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Object& Part(std::string_view path);
    StyledText& Label();
    engine::Image& Fill();
    bool HasProgress() const;
    void Customize();
    void FitContents();
    void Listen();
    void OnTick();
    void ShowShield();
    void BecomeTarget();

    TextSize _textSize = TextSize::Size35;
    ResourceBarDisplayType _displayType = ResourceBarDisplayType::ValueAndFill;
    morvik::ResourceType _resourceType = morvik::ResourceType::Gold;
    bool _isOverlayEnergy = false;
    std::shared_ptr<engine::Sprite> _borderSprite;  // in place of the style's

    bool _isDisabled = false;
    engine::Handle<GameProgressManager> _progressManager;  // none in the gallery
    std::vector<Subscription> _subscriptions;
    TaskTag _deliveryFlashTag{"delivery_flash"};

    COMPONENT(ResourceBar, engine::Component)
};

}  // namespace morvik
