#pragma once

#include <optional>

#include "ui/toolkit/animation/animation_element.h"

namespace morvik {

// Makes a part of an effect restless. It stands still until it is started, and at a speed of 0.
class Wiggle : public AnimationElement {
public:
    float Speed = 0;  // through the noise

    void Init(const AnimationProperties&, float) override { Start(); }
    void Start();
    void OnFrame() override;

protected:
    virtual void Refresh(Vector2 noise) = 0;  // two independent values, about 0 to 1

private:
    void RefreshNow();

    std::optional<float> _time;

    COMPONENT(Wiggle, AnimationElement)
};

MORVIK_ENUM(ActingAxis, X, Y, Both)

class PositionWiggle : public Wiggle {
public:
    float Amplitude = 0;
    ActingAxis Axis = ActingAxis::Both;

private:
    void Refresh(Vector2 noise) override;

    COMPONENT(PositionWiggle, Wiggle)
};

class ScaleWiggle : public Wiggle {
    void Refresh(Vector2 noise) override;

    Vector2 _xRange{1, 1};  // lowest, highest
    Vector2 _yRange{1, 1};
    bool _onlyExtremeValues = false;

    COMPONENT(ScaleWiggle, Wiggle)
};

class RotationWiggle : public Wiggle {
public:
    float BaseAngle = 0;
    float Deviation = 0;

private:
    void Refresh(Vector2 noise) override;

    COMPONENT(RotationWiggle, Wiggle)
};

class OpacityWiggle : public Wiggle {
public:
    float BaseValue = 0;
    float Deviation = 0;

private:
    void Refresh(Vector2 noise) override;

    COMPONENT(OpacityWiggle, Wiggle)
};

}  // namespace morvik
