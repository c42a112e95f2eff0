#pragma once

#include "engine/drawing/mesh.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {

namespace engine {
class MeshImage;
}

// Many copies of a sprite in one mesh, built once for each showing: every particle is a quad that carries its random
// start, and a shader moves them all by one time. They take the second and third colour of the effect's gradient.
class ParticleElement : public AnimationElement {
public:
    void Init(const AnimationProperties& properties, float timeOffset) override;
    void OnLateFrame() override;
    const SpriteRef& ParticleSprite() const { return _particleSprite; }

protected:
    struct Particle {
        Vector3 Start;  // z: its delay
        float Angle = 0;
        Vector2 Flip{1, 1};
        float Upper = 0, Lower = 0;  // the z of its corners' normals
        float LateralOffset = 0;
    };

    virtual const char* ShaderName() const = 0;
    virtual Particle DrawParticle(int32_t index) const = 0;
    virtual void WriteTime(engine::Material& material) = 0;  // once a frame
    virtual void WriteSettings(engine::Material&) const {}
    virtual void MarkReach(engine::Mesh&) const {}
    void OnEnabled() override { Build(); }

    int32_t _particleCount = 10;
    Vector2 _initialScale{1, 1};
    Vector2 _finalScale{1, 1};

private:
    void Build();
    void AddQuad(engine::Mesh& mesh, const Particle& particle) const;

    SpriteRef _particleSprite;
    float _particleSize = 10;  // half its height
    float _opacity = 1;
    std::string _gradient;
    std::shared_ptr<engine::Material> _material;

    COMPONENT(ParticleElement, AnimationElement)
};

// A burst that flies apart from a point.
class ParticleExplosion : public ParticleElement {
public:
    ParticleExplosion() { _particleCount = 20; }
    void Init(const AnimationProperties& properties, float timeOffset) override;

protected:
    const char* ShaderName() const override { return "Custom/Particle Explosion Tintable"; }
    Particle DrawParticle(int32_t index) const override;
    void WriteTime(engine::Material& material) override;
    void WriteSettings(engine::Material& material) const override;
    void MarkReach(engine::Mesh& mesh) const override;

private:
    Vector2 _startArea;
    float _spreadAngle = 90;
    float _travelDistance = 100;
    float _particleSpeed = 100;
    float _slowDownStartPhase = 0;
    float _fadeoutStartPhase = 0;
    float _finalSpeedRatio = 1;
    float _travelDistanceJitterRatio = 0.3f;
    float _particleTimeOffsetMin = 0;
    float _particleTimeOffsetMax = 0;
    Vector2 _initialFinalWiggleAmplitude;
    float _wiggleSpeed = 1;
    float _time = 0;

    COMPONENT(ParticleExplosion, ParticleElement)
};

// Particles on their way to a target, or straight up; the effect's clip drives the phase.
class TravellingParticles : public ParticleElement {
protected:
    void WriteTime(engine::Material& material) override;
    virtual float SimulationPhase() const { return _phase; }

    float _phase = 0;
    float _phaseJitter = 0;

private:
    engine::Handle<engine::Object> _target;
    float _travelDistance = 0;

    COMPONENT(TravellingParticles, ParticleElement)
};

// One after the other.
class ParticleStream : public TravellingParticles {
protected:
    const char* ShaderName() const override { return "Custom/Particle Stream"; }
    Particle DrawParticle(int32_t index) const override;
    void WriteSettings(engine::Material& material) const override;
    float SimulationPhase() const override;

private:
    bool _additiveTintable = true;
    bool _randomFlipHorizontal = false;
    bool _randomFlipVertical = false;
    float _particleLifespan = 0.5f;  // share of the stream's run
    float _positionJitter = 0;
    float _spreadAngle = 0;

    COMPONENT(ParticleStream, TravellingParticles)
};

// Side by side, on bent paths.
class ProjectileBurst : public TravellingParticles {
protected:
    const char* ShaderName() const override { return "Custom/Projectile Burst"; }
    Particle DrawParticle(int32_t index) const override;
    void WriteSettings(engine::Material& material) const override;

private:
    float _lateralSpread = 0;
    Vector2 _positionJitter;
    float _bendingFactor = 0;
    float _turningFactor = 0;
    float _finalSpeedRatio = 1;

    COMPONENT(ProjectileBurst, TravellingParticles)
};

}  // namespace morvik
