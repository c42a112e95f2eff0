#pragma once

#include <string>

#include "engine/drawing/graphic.h"
#include "engine/scene/object.h"

namespace morvik {

// All four corners lie at the vertex's position: a particle shader moves that, and then spreads them by Uv[1].
void AddParticleQuad(engine::Mesh& mesh, engine::Vertex vertex, const engine::Sprite* sprite, float size);

// A burst of one sprite, in the graphic's colour, that flies from here to a target: mana, loot, resources. The mesh is
// built once for each burst and moved by its shader.
class FlyingParticlesUi : public engine::Graphic {
public:
    FlyingParticlesUi() { SetPointerTarget(false); }

    std::shared_ptr<engine::Sprite> ParticleSprite;
    float ParticleLifeTime = 1;  // seconds of one flight
    std::string ParticleArrivalSound;
    bool DestroySoundEnabled = true;

    void SetTarget(engine::Object& target) { _target = target; }
    // Place it and set its target first. An amount that is none or too large is the largest.
    void Emit(float emissionDuration, int32_t particlesAmount, float startScale);
    void StopEmitting();

    std::shared_ptr<engine::Material> DrawingMaterial() const override;
    std::shared_ptr<engine::Texture> DrawingTexture() const override;
    void OnFrame() override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    int32_t _maxNumberOfParticles = 20;
    float _pathVariation = 0;  // how far to the side a path may bend
    float _finalScale = 1;
    Vector2 _particleMinMaxScale{5, 5};  // half the height
    Vector2 _initialPositionAreaSize;

    engine::Handle<engine::Object> _target;
    Vector2 _finalPosition;
    float _startScale = 1;
    double _startTime = 0;
    int32_t _numberOfParticles = 0;  // none while it rests
    float _emissionDuration = 0;
    float _simulationTime = 0;
    float _nextArrivalTime = 0;

    COMPONENT(FlyingParticlesUi, engine::Graphic)
};

}  // namespace morvik
