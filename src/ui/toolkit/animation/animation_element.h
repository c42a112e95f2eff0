#pragma once

#include <string>
#include <string_view>

#include "engine/scene/object.h"

// What the toolkit's components know of effect animations, which are built on top of them.

namespace morvik {

class AnimationRoot;
struct AnimationRootProperties;  // AnimationRoot::Properties: what one play of an effect is bound to

// A part of an effect animation.
class AnimationElement : public engine::Component {
public:
    // The effect starts the part, `timeOffset` seconds into its life.
    virtual void Init(const AnimationRootProperties& properties, float timeOffset) = 0;

    COMPONENT(AnimationElement, engine::Component)
};

// A view that effects fly from, hit and flash.
class ITargetColorController {
public:
    virtual ~ITargetColorController() = default;
    virtual engine::Object* GetDescendant(std::string_view name) = 0;  // or none
    virtual engine::Object& Anchor() = 0;
    virtual Color MainColor() const = 0;
    virtual void SetMainColor(Color color) = 0;
    virtual void SetMainColor(AnimationRoot& owner, Color color) = 0;  // on behalf of an effect, until it releases it
    virtual void ReleaseColor(AnimationRoot& owner) = 0;
    virtual bool IsOnBattlefield() const = 0;
};

// A view that effects squash and stretch.
class ITargetTransformController {
public:
    virtual ~ITargetTransformController() = default;
    virtual engine::Transform& TargetTransform() = 0;
};

// The root of an effect, as the parts below it find it.
class ITintSource {
public:
    virtual ~ITintSource() = default;
    virtual std::string TintGradient() const = 0;  // empty until the effect is started
};

}  // namespace morvik
