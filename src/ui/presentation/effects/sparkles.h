#pragma once

#include <vector>

#include "engine/drawing/image.h"

namespace morvik {

// Lets the image of its object twinkle now and then.
class Sparkle : public engine::Component {
public:
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    double _nextShowTime = 0;

    COMPONENT(Sparkle, engine::Component)
};

// The same for several images, which may turn and drift while they shine.
class SparkleMover : public engine::Component {
public:
    void OnFrame() override;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    struct State {
        Vector3 StartPosition;
        double StartTime;
        float MoveSpeed;
    };

    std::vector<engine::Handle<engine::Image>> _animatedElements;
    bool _enableRotation = false;
    float _rotateSpeed = 140;  // degrees a second
    bool _enableMovement = false;
    float _minMoveSpeed = 0.1f;  // units a frame
    float _maxMoveSpeed = 0.4f;
    Vector2 _moveDirection;
    std::vector<State> _states;

    COMPONENT(SparkleMover, engine::Component)
};

}  // namespace morvik
