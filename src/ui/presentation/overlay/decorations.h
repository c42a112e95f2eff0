#pragma once

#include <memory>
#include <vector>

#include "engine/drawing/graphic.h"

// Small things that move by themselves.
namespace morvik {

class CanvasSprite;

// Switches the picture of its object on and off. It begins dark.
class LightBlink : public engine::Component {
public:
    float LitDuration = 1;  // seconds
    float UntilDuration = 1;
    float StartDelay = 0;

    void SetOpacity(float alpha);
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    double _nextShowTime = 0;

    COMPONENT(LightBlink, engine::Component)
};

// Turns up to two layers and lets a third pulse, in step with all others of that speed.
class GlowAnimator : public engine::Component {
public:
    void OnFrame() override;

private:
    engine::Handle<engine::Object> _rotatingContainer, _rotatingContainer2, _pulsingContainer;
    float _rotationSpeed = -60;  // degrees a second
    float _rotationSpeed2 = -60;
    float _pulsingSpeed = 5;
    float _pulsingScaleRange = 0.2f;
    Vector3 _startingScale{1, 1, 1};

    COMPONENT(GlowAnimator, engine::Component)
};

// The moving art of a hero, which the heroes' screens place and switch.
class CharacterAnimation : public engine::Component {
public:
    std::vector<engine::Handle<engine::Object>> OptionalExtraAnimators;
    bool FakeAnimation = false;

    // A scale of 0 keeps its own. `delayed`: switched in the next frame.
    void Configure(bool active, float x, float y, float scale, bool delayed);
    void SetAnimatorsActive(bool active);
    // The opposite now, so that what is switched off shows its first pose for a frame and keeps it.
    void SetAnimatorsActiveDelayed(bool active);
    std::vector<CanvasSprite*> GetHeroImages() const;

private:
    std::vector<engine::Object*> AnimatedObjects() const;

    COMPONENT(CharacterAnimation, engine::Component)
};

// Flakes that fall through its rectangle for ever. The mesh is built once and moved by its shader.
class SnowParticles : public engine::Graphic {
public:
    SnowParticles() { SetPointerTarget(false); }

    std::shared_ptr<engine::Sprite> ParticleSprite;
    float ParticleLifeTime = 1;  // seconds of one fall

    std::shared_ptr<engine::Material> DrawingMaterial() const override;
    std::shared_ptr<engine::Texture> DrawingTexture() const override;
    void OnFrame() override;

protected:
    void OnEnabled() override;
    void FillMesh(engine::Mesh& mesh) override;

private:
    int32_t _numberOfParticles = 20;
    float _pathVariation = 0;            // how far a flake sways
    Vector2 _particleMinMaxScale{5, 5};  // half the height
    float _spawnAreaHeight = 0;          // above the rectangle
    float _horizontalOffset = 0;         // the drift of one fall

    std::shared_ptr<engine::Material> _fall;
    float _phase = 0;  // in falls

    COMPONENT(SnowParticles, engine::Graphic)
};

}  // namespace morvik
