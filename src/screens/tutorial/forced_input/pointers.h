#pragma once

#include "core/support/vectors.h"
#include "engine/scene/component.h"
#include "ui/stack/stack_types.h"

// What shows the player where to tap and how to drag. Points are in the space of their parent.

namespace morvik {

namespace engine {
class Image;
class Shadow;
}  // namespace engine

// Bounces beside a point. Its picture points to the right, with the tip at its pivot.
class TutorialArrow : public engine::Component {
public:
    void SetArrowTarget(Vector2 point, ArrowPosition position);  // fades in; None hides it
    void MoveTo(Vector2 point) { _targetPoint = point; }
    void OnLateFrame() override;

private:
    float _animationSpeed = 6;
    float _animationDistance = 48;
    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Shadow> _shadow;

    Vector2 _targetPoint;
    Vector2 _bounce;  // to the far point
    double _shownAt = 0;

    COMPONENT(TutorialArrow, engine::Component)
};

// Drags from one point to another, again and again until it is hidden.
class TutorialHand : public engine::Component {
public:
    void StartAnimation(Vector2 origin, Vector2 target, HandOrientation orientation);
    void MoveTo(Vector2 origin, Vector2 target);
    void OnLateFrame() override;

private:
    engine::Handle<engine::Image> _image;

    Vector2 _origin, _target;
    double _startedAt = 0;

    COMPONENT(TutorialHand, engine::Component)
};

}  // namespace morvik
