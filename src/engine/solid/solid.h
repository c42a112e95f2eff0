#pragma once

#include <cstdint>
#include <memory>

#include "engine/drawing/material.h"
#include "engine/scene/component.h"

// Just enough of three dimensions for one minigame: a perspective camera, plain bodies, and contacts that are told but
// push nothing. z points forward, y up.

namespace morvik::engine {

class Camera : public Component {
public:
    float FieldOfView = 60;  // degrees, vertical
    float Near = 0.3f;
    float Far = 1000;
    Color Background{0, 0, 0, 1};

    static Camera* Main();  // the first active one
    float Aspect() const;
    // Pixels, for labels in the world; far off the screen for what lies behind the camera.
    Vector2 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector2 point, float distance) const;  // along the camera's z

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(Camera, Component)
};

MORVIK_ENUM(BodyShape, Box, Capsule)

// Shown as a shaded box or capsule with the size given.
class SolidImage : public Component {
public:
    BodyShape Shape = BodyShape::Box;
    Vector3 Size{1, 1, 1};
    morvik::Color Color = morvik::Color::White;
    std::shared_ptr<engine::Material> Material;  // none: "solid"

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(SolidImage, Component)
};

class Collider;

// Implemented by components that want to know. Both sides are told, once, when they begin to touch.
class ContactHandler {
public:
    virtual ~ContactHandler() = default;
    virtual void OnContactEnter(Collider& other) = 0;
};

class Collider : public Component {
public:
    BodyShape Shape = BodyShape::Box;
    Vector3 Size{1, 1, 1};
    Vector3 Center;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(Collider, Component)
};

// Contacts are looked for in steps of fixed length, before the frame's hooks; works without drawing. A side that was
// switched off by an earlier contact of the step is not told any more.
class Contacts {
public:
    static double StepSeconds();
    static void SetStepSeconds(double seconds);  // 0.02 at first
};

}  // namespace morvik::engine
