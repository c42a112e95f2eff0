#pragma once

#include <string>

#include "engine/scene/object.h"

// What the toolkit's components know of effect animations, which are built on top of them.

namespace morvik {

class AnimationRoot;
struct AnimationProperties;  // AnimationRoot::Properties: what one play of an effect is bound to

// A part of an effect animation.
class AnimationElement : public engine::Component {
public:
    float StartTime = 0;  // seconds after the effect's start at which its clip shows it

    // The effect starts the part, `timeOffset` seconds into its life.
    virtual void Init(const AnimationProperties& properties, float timeOffset) = 0;

    COMPONENT(AnimationElement, engine::Component)
};

// A view that effects fly from, hit and flash.
class ITargetColorController {
public:
    virtual ~ITargetColorController() = default;
    virtual engine::Object* GetDescendant(const std::string& name) = 0;  // or none
    virtual engine::Object& Anchor() const = 0;
    virtual Color MainColor() const = 0;
    virtual void SetMainColor(Color color) = 0;
    virtual void SetMainColor(AnimationRoot& owner, Color color) = 0;  // for an effect, until it releases it
    virtual void ReleaseColor(AnimationRoot& owner) = 0;
    virtual bool IsOnBattlefield() const = 0;
};

// A view that effects squash and stretch.
class ITargetTransformController {
public:
    virtual ~ITargetTransformController() = default;
    virtual engine::Transform& TargetTransform() const = 0;
};

// The root of an effect, as the parts below it find it.
class ITintSource {
public:
    virtual ~ITintSource() = default;
    virtual std::string TintGradient() const = 0;  // empty until the effect is started
};

}  // namespace morvik
