#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "rules/common/text_key.h"
#include "ui/stack/stack_types.h"

// What the ActivityManager asks of the layers that features put on the canvas of the scene "Main". It looks for each
// interface among the components of that layer's object.

namespace morvik {

namespace engine {
enum class Alignment : int32_t;
class Sprite;
class Transform;
}  // namespace engine

// The HUD, on the object "Overlay".
class IOverlay {
public:
    virtual ~IOverlay() = default;
    virtual void SetLayout(OverlayLayoutMode layoutMode, std::function<void()> navigationButtonAction,
                           bool animateProvince, bool hideMissions) = 0;
    virtual void SetNewDailyOfferSeen(bool seen) = 0;
};

// The tutorials' hold on the player's input, on the object "ForcedInputMask". It is active when it is called.
class IForcedInputMask {
public:
    using Action = std::function<void()>;
    using Sprite = std::shared_ptr<engine::Sprite>;

    virtual ~IForcedInputMask() = default;
    virtual void BuildMaskTexture() = 0;
    virtual void ForceInput(engine::Transform& target, Action onClick, ArrowPosition arrowPosition,
                            const TextKey& descriptionKey, engine::Alignment descriptionAnchor, bool allowTargetInput,
                            bool dimmed, Sprite sprite) = 0;
    virtual void ForceInput(Action onClick, ArrowPosition arrowPosition, bool rebuildMaskOnTargetResize,
                            const TextKey& descriptionKey, engine::Alignment descriptionAnchor, bool dimmed,
                            MessageBoxAnchors boxAnchors, const std::vector<engine::Transform*>& targets) = 0;
    virtual void ForceDrag(HandOrientation handOrientation, const TextKey& descriptionKey,
                           engine::Alignment descriptionAnchor, bool dimmed, MessageBoxAnchors boxAnchors,
                           engine::Transform& origin, engine::Transform& target) = 0;
    virtual void ShowMessage(Action onClick, const TextKey& textKey, engine::Alignment textAlignment, Sprite sprite,
                             engine::Alignment anchor, bool dimmed, bool revealAnimation,
                             const std::vector<std::pair<TextKey, Sprite>>& middleDescriptionsToSprites,
                             bool smallMiddleSprites) = 0;
    virtual void StopAllInput() = 0;
    virtual bool InputAllowed() const = 0;
    virtual bool DismissMessage() = 0;  // as its button does; false when none is shown
};

}  // namespace morvik
