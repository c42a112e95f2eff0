/*
 * Flies a burst of sprites to a target with a mesh that is built once per burst. Emit fixes the
 * count, the destination and the start time and then marks the mesh dirty; FillMesh writes each
 * particle's departure, path and size into its vertices. After that OnFrame only advances the
 * shader's clock, plays arrival sounds and ends the burst.
 */
#include "ui/presentation/effects/flying_particles.h"

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

COMPONENT_FIELDS(FlyingParticlesUi) = {
    FIELD(ParticleSprite),      FIELD(ParticleLifeTime),      FIELD(ParticleArrivalSound),
    FIELD(DestroySoundEnabled), FIELD(_maxNumberOfParticles), FIELD(_pathVariation),
    FIELD(_finalScale),         FIELD(_particleMinMaxScale),  FIELD(_initialPositionAreaSize),
};

std::shared_ptr<engine::Texture> FlyingParticlesUi::DrawingTexture() const {
    return ParticleSprite ? ParticleSprite->Texture() : nullptr;
}

std::shared_ptr<engine::Material> FlyingParticlesUi::DrawingMaterial() const {
    // One material serves all instances, so whatever differs between bursts has to travel in the
    // vertices and not in material settings.
    static const auto flight = std::make_shared<engine::Material>("Custom/Flying Particles");
    return flight;
}

void FlyingParticlesUi::Emit(float emissionDuration, int32_t particlesAmount, float startScale) {
    // With a maximum of 20, an amount of 50 gives 20, and so does 0 or a negative one.
    _numberOfParticles =
        particlesAmount >= 1 ? std::min(particlesAmount, _maxNumberOfParticles) : _maxNumberOfParticles;
    _emissionDuration = std::min(emissionDuration, ParticleLifeTime);
    _simulationTime = 0;
    _nextArrivalTime = ParticleLifeTime;

    // The target's centre goes through world space into this object's space. It is read once, so a
    // target that moves later does not bend the flight.
    _finalPosition = Transform().ToLocal(_target->Transform().ToWorld(_target->Transform().Rect().Center())).XY();
    _startScale = startScale;
    // Must come from the same unscaled clock that OnFrame writes to _Time, since departures in the
    // mesh are counted from it.
    _startTime = Clock::Current().UnscaledTime();
    MarkMaterialDirty();
    MarkMeshDirty();
}

void FlyingParticlesUi::StopEmitting() {
    _numberOfParticles = 0;
    MarkMeshDirty();
}

void FlyingParticlesUi::OnFrame() {
    if (_numberOfParticles == 0) return;
    _simulationTime += Clock::Current().UnscaledDeltaTime();
    DrawingMaterial()->SetFloat("_Time", static_cast<float>(Clock::Current().UnscaledTime()));
    // The last particles need a full flight after the emission: a lifetime of 1 and an emission of
    // 0.5 end the burst after 1.5 seconds.
    if (_simulationTime > ParticleLifeTime + _emissionDuration) return StopEmitting();
    if (_simulationTime < _nextArrivalTime) return;
    // Counted from the current time, so a slow frame plays one sound and does not catch up on
    // missed ones. Ten particles over 0.5 seconds leave at least 0.05 seconds between sounds.
    _nextArrivalTime = _simulationTime + _emissionDuration / static_cast<float>(_numberOfParticles);
    if (DestroySoundEnabled && !ParticleArrivalSound.empty()) ZorAudio::PlaySound(ParticleArrivalSound);
}

// The shader tells what a vertex holds.
void AddParticleQuad(engine::Mesh& mesh, engine::Vertex vertex, const engine::Sprite* sprite, float size) {
    const Rect uv = sprite ? sprite->UvRect() : Rect{0, 0, 1, 1};
    const float aspect = sprite ? sprite->Size().x / sprite->Size().y : 1;
    const int32_t first = mesh.VertexCount();
    for (const Vector2 corner : {Vector2{-1, 1}, {1, 1}, {-1, -1}, {1, -1}}) {
        vertex.Uv[0] = {corner.x < 0 ? uv.XMin() : uv.XMax(), corner.y < 0 ? uv.YMin() : uv.YMax()};
        // Size is half the height: a sprite of 20 by 10 at size 5 gets corners at 10 to either
        // side and 5 up and down.
        vertex.Uv[1] = {corner.x * aspect * size, corner.y * size};
        mesh.AddVertex(vertex);
    }
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first + 2, first + 1, first + 3);
}

void FlyingParticlesUi::FillMesh(engine::Mesh& mesh) {
    for (int32_t left = _numberOfParticles - 1; left >= 0; left--) {
        engine::Vertex vertex;
        // Ten particles over 0.5 seconds leave at 0, 0.05 and so on up to 0.45. Counting down puts
        // the earliest one last in the mesh.
        const float delay = static_cast<float>(left) / static_cast<float>(_numberOfParticles) * _emissionDuration;
        // The third coordinate is the departure time, not a depth.
        vertex.Position = {
            _initialPositionAreaSize * Vector2{UiMath::RandomRange(-0.5f, 0.5f), UiMath::RandomRange(-0.5f, 0.5f)},
            static_cast<float>(_startTime) + delay};
        vertex.Tangent = {_finalPosition.x, _finalPosition.y, ParticleLifeTime,
                          UiMath::RandomRange(-_pathVariation, _pathVariation)};
        vertex.Uv[2] = {_startScale, _finalScale};
        vertex.Tint = Color();
        const float size = UiMath::RandomRange(_particleMinMaxScale.x, _particleMinMaxScale.y);
        AddParticleQuad(mesh, vertex, ParticleSprite.get(), size);
    }
}

}  // namespace morvik
