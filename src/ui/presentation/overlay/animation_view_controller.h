#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "engine/motion/curve.h"
#include "rules/state/resource_type.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Graphic;
class Sprite;
class Template;
}  // namespace engine
class ActivityManager;
class ConfigurationManager;
class FlyingParticlesUi;
class GameProgressManager;
class StyledText;
class TextKey;

// A notice that floats up and fades.
class LightweightNotification : public engine::Component {
public:
    void SetKey(const TextKey& key);
    void SetShadow(bool extraLightweight);
    void SetAlpha(float alpha);

private:
    engine::Handle<StyledText> _text;
    engine::Handle<engine::CanvasGroup> _canvasGroup;
    engine::Handle<engine::Graphic> _shadow;

    COMPONENT(LightweightNotification, engine::Component)
};

// Where a resource flies to: the topmost bar that shows it.
struct FlyInTarget {
    engine::Handle<engine::Object> ParticlesTarget;  // none while no bar shows it: nothing flies then
    std::function<void()> ExecuteDeliveryFlash;
};

// The layer above all screens: notices, and rewards that fly to where they are kept. Screens reach it through the
// ActivityManager. A change of screen ends the notices and the counting; what is in the air flies on.
class AnimationViewController : public ZorBehaviour {
public:
    static inline FlyInTarget (*FindTarget)(ResourceType resourceType) = nullptr;  // the resource bars set it

    // Dropped within a second of the last one.
    void ShowNotification(const TextKey& notificationKey, int32_t verticalOffset, bool extraLightweight);

    // For gems, food, iron and loot tickets that the state already holds. The label counts down for `duration`, then
    // the bar counts up for as long. `onFinished` runs once, however it ends.
    void AnimateResource(ResourceType resourceType, int32_t amount, StyledText* sourceLabel,
                         engine::Transform* sourceTransform, float duration, float startScale,
                         std::function<void()> onFinished);
    // Without a target: to the gems.
    void AnimateItemCollection(const std::string& itemId, int32_t amount, float duration,
                               engine::Transform& sourceTransform, engine::Transform* targetTransform);
    void AnimateSprite(std::shared_ptr<engine::Sprite> sprite, int32_t amount, float duration,
                       engine::Transform& sourceTransform, engine::Transform* targetTransform);

    static int32_t AmountToParticleCount(int32_t amount, bool gems);

protected:
    void Initialize() override;

private:
    struct Flight;
    Routine AnimateNotification(engine::Handle<LightweightNotification> toast, int32_t verticalOffset);
    Routine AnimateResourceTask(ResourceType resourceType, Flight flight, std::function<void()> onFinished);
    Routine AnimateCounted(ResourceType resourceType, Flight flight);
    FlyingParticlesUi* Launch(const engine::Template& look, const Flight& flight, int32_t particleCount);

    std::shared_ptr<engine::Template> _gemParticle, _foodParticle, _ironParticle, _lootTicketParticle,
        _itemCollectionParticles, _notificationTemplate;
    engine::Curve _notificationCurve, _notificationFadeCurve;
    float _notificationStartPos = 0;
    float _notificationMoveDistance = 0;
    float _notificationDuration = 1;
    std::string _resourceDeliverySound;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<ConfigurationManager> _configurationManager;

    int32_t _animationsCount = 0;  // of resources
    double _lastNotificationTimestamp = 0;
    TaskTag _animationsTag{"UIAnimations"};
    Subscription _activityChanged;

    COMPONENT(AnimationViewController, ZorBehaviour)
};

}  // namespace morvik
