#pragma once

#include <functional>

#include "core/support/event.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class AnimationController;
class Image;
}  // namespace engine
enum class IconType : int32_t;

// A chest that drops in, rattles until its contents are known, and opens: "templates/rewards/chest".
class RewardChest : public engine::Component {
public:
    void SetLook(IconType icon);  // the colours of the one that was tapped; a wooden one for all other icons
    void Open(std::function<void()> onOpen);  // as soon as it has come down and rattled once
    void ShowOpen();                          // at once
    bool IsOpen() const { return _isOpen; }
    engine::Transform& Mouth() const;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    engine::AnimationController& Motion() const;

    engine::Handle<engine::Image> _box, _lid;
    engine::Handle<engine::Object> _mouth;
    std::function<void()> _onOpen;
    bool _isOpen = false;
    Subscription _events;

    COMPONENT(RewardChest, engine::Component)
};

}  // namespace morvik
