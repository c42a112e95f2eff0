#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/drawing/material.h"
#include "engine/scene/component.h"
#include "engine/scene/matrix.h"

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

struct SolidPart {
    BodyShape Shape = BodyShape::Box;
    Vector3 Size{1, 1, 1};
    Vector3 Position, Rotation;
    morvik::Color Color = morvik::Color::White;
    bool Tinted = false;    // its colour is multiplied by the model's tint
    bool Mirrored = false;  // it has a twin on the other side of x = 0
    bool Outlined = true;

    FIELD_STRUCT(SolidPart)
};

// Many bodies that move as one: a figure, a tree. It costs one object, and nothing while it is out of sight.
class SolidModel : public Component {
public:
    std::vector<SolidPart> Parts;  // read when it is created
    morvik::Color Tint = morvik::Color::White;
    float Outline = 0;  // width of the line around the whole
    morvik::Color OutlineColor = morvik::Color::Black;
    std::shared_ptr<engine::Material> Material;  // none: "solid"

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class SolidScene;
    struct PlacedPart {
        size_t Index;
        Matrix Place;
    };

    std::vector<PlacedPart> _placedParts;
    float _reach = 0;  // from its origin

    COMPONENT(SolidModel, Component)
};

// All that is done for a picture before the device draws it. For tests and measurements: answers the number of bodies.
size_t CollectSolidBodies();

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
