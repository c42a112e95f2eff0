/*
 * Builds particle meshes whose motion is left to shaders. The base class makes the material and
 * one quad per particle, while the derived classes supply the random values of a particle, the
 * fixed settings and the time. Build does the costly work once; afterwards each late frame changes
 * only opacity and time on the material. Explosions keep a clock of their own, whereas streams and
 * bursts follow a phase and a displacement towards their target.
 */
#include "ui/presentation/effects/particles.h"

#include <numbers>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/graphics/gradients.h"

namespace morvik {

namespace {

// A random offset centred on zero: a width of 10 gives -5 to 5.
float Around(float width) { return UiMath::RandomRange(-0.5f, 0.5f) * width; }

}  // namespace

COMPONENT_FIELDS(ParticleElement) = {FIELD(_particleSprite), FIELD(_particleCount), FIELD(_particleSize),
                                     FIELD(_opacity),        FIELD(_initialScale),  FIELD(_finalScale)};

void ParticleElement::Init(const AnimationProperties& properties, float) {
    // Stored before the activity check, so that a Build that comes later still uses the gradient
    // of this play.
    _gradient = properties.TintGradient;
    if (!IsActive()) return;
    // A spawned play draws its particles anew, so that copies do not all look alike. Any other
    // play keeps its mesh and only has its material tinted again.
    properties.Spawned ? Build() : GradientDefinitions::UpdateTintedMaterial(_gradient, _material);
}

void ParticleElement::Build() {
    // The material is made once and kept, so a rebuild changes its settings in place.
    if (!_material) _material = std::make_shared<engine::Material>(ShaderName());
    GradientDefinitions::UpdateTintedMaterial(_gradient, _material);
    _material->SetVector("_InitialFinalScale", {_initialScale.x, _initialScale.y, _finalScale.x, _finalScale.y});
    WriteSettings(*_material);

    engine::Mesh mesh;
    // Without a sprite the loop adds nothing and the mesh stays empty. AddQuad relies on this, as
    // it reads the sprite unchecked.
    for (int32_t i = 0; _particleSprite && i < _particleCount; i++) AddQuad(mesh, DrawParticle(i));
    // Has to follow the quads, because the reach is measured from their vertices.
    MarkReach(mesh);
    engine::MeshImage* image = Get<engine::MeshImage>();
    if (!image) image = &Owner().Add<engine::MeshImage>();
    image->SetPointerTarget(false);
    image->SetMaterial(_material);
    image->SetTexture(_particleSprite ? _particleSprite->Texture() : nullptr);
    image->SetMesh(std::move(mesh));
}

// The normals hold the corners, and the second texture coordinates the direction.
void ParticleElement::AddQuad(engine::Mesh& mesh, const Particle& particle) const {
    const float radians = particle.Angle * std::numbers::pi_v<float> / 180;
    // The angle is in degrees, with 0 pointing up and positive values turning counterclockwise: 90
    // gives an up of (-1, 0) and a right of (0, 1).
    const Vector2 up{-std::sin(radians), std::cos(radians)}, right{up.y, -up.x};
    // A flip of -1 negates the half extent on that axis. The corners trade places while their
    // texture coordinates stay, which mirrors the sprite.
    const Vector2 half =
        particle.Flip * Vector2{_particleSprite->Size().x / _particleSprite->Size().y, 1} * _particleSize;
    const Rect uv = _particleSprite->UvRect();
    const int32_t first = mesh.VertexCount();
    for (const Vector2 corner : {Vector2{-1, 1}, {1, 1}, {-1, -1}, {1, -1}}) {
        engine::Vertex vertex;
        // All four corners share the particle's start, whose third coordinate holds its offset in
        // time or phase. Their spread lies in the normal.
        vertex.Position = particle.Start;
        // The third component differs between the upper and the lower pair of corners, which lets
        // a derived class treat the two ends of a quad differently.
        vertex.Normal = {right * (corner.x * half.x) + up * (corner.y * half.y),
                         corner.y > 0 ? particle.Upper : particle.Lower};
        vertex.Tangent = {0, 0, 0, particle.LateralOffset};
        vertex.Uv[0] = {corner.x < 0 ? uv.XMin() : uv.XMax(), corner.y < 0 ? uv.YMin() : uv.YMax()};
        vertex.Uv[1] = {up.x, up.y};
        mesh.AddVertex(vertex);
    }
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first + 2, first + 1, first + 3);
}

void ParticleElement::OnLateFrame() {
    _material->SetFloat("_Opacity", _opacity);
    WriteTime(*_material);
}

// ---- explosions ----

COMPONENT_FIELDS(ParticleExplosion) = {
    FIELD(_startArea),
    FIELD(_spreadAngle),
    FIELD(_travelDistance),
    FIELD(_particleSpeed),
    FIELD(_slowDownStartPhase),
    FIELD(_fadeoutStartPhase),
    FIELD(_finalSpeedRatio),
    FIELD(_travelDistanceJitterRatio),
    FIELD(_particleTimeOffsetMin),
    FIELD(_particleTimeOffsetMax),
    FIELD(_initialFinalWiggleAmplitude),
    FIELD(_wiggleSpeed),
};

void ParticleExplosion::Init(const AnimationProperties& properties, float timeOffset) {
    // Starting the clock at the offset lets an explosion that is initialised partway through its
    // effect appear partway through its flight. A negative offset counts as 0.
    _time = std::max(timeOffset, 0.0f);
    ParticleElement::Init(properties, timeOffset);
}

ParticleElement::Particle ParticleExplosion::DrawParticle(int32_t) const {
    // A jitter ratio of 0.2 gives a factor between 0.8 and 1.2. Upper and lower corners get the
    // same one, so it does not pull the quad apart.
    const float reach = 1 + Around(2 * _travelDistanceJitterRatio);
    return {.Start = {Around(_startArea.x), Around(_startArea.y),
                      UiMath::RandomRange(_particleTimeOffsetMin, _particleTimeOffsetMax)},
            .Angle = Around(_spreadAngle),
            .Upper = reach,
            .Lower = reach};
}

void ParticleExplosion::WriteSettings(engine::Material& material) const {
    // A distance of 200 at a speed of 100 gives a lifespan of 2 seconds. The speed must not be
    // zero.
    material.SetFloat("_ParticleLifespan", _travelDistance / _particleSpeed);
    material.SetVector("_ParticleSpeed", {_particleSpeed, _slowDownStartPhase, _finalSpeedRatio, _fadeoutStartPhase});
    material.SetVector("_WiggleParameters",
                       {_initialFinalWiggleAmplitude.x, _initialFinalWiggleAmplitude.y, _wiggleSpeed});
}

// Two vertices of no triangle tell the renderer where the particles can get, so that it may draw what lies elsewhere in
// any order around them.
void ParticleExplosion::MarkReach(engine::Mesh& mesh) const {
    // The box below starts from the first vertex, so there has to be one.
    if (mesh.VertexCount() == 0) return;
    const auto most = [](Vector2 pair) { return std::max(std::abs(pair.x), std::abs(pair.y)); };
    const float scale = std::max(most(_initialScale), most(_finalScale));
    // Using at least 1 keeps the distance from shrinking below the plain travel distance when the
    // final speed is lower than the initial one.
    const float distance = _travelDistance * std::max(_finalSpeedRatio, 1.0f);
    Vector2 low = mesh.Vertices()[0].Position.XY(), high = low;
    for (const engine::Vertex& vertex : mesh.Vertices()) {
        const Vector2 start = vertex.Position.XY(), ahead{vertex.Uv[1].x, vertex.Uv[1].y};
        // The corner's distance from the centre at the largest scale, plus the widest wiggle. As a
        // radius it holds for a quad at whatever angle.
        const float around = std::hypot(vertex.Normal.x, vertex.Normal.y) * scale + most(_initialFinalWiggleAmplitude);
        // Takes in both ends of the path. From (0, 0) along (1, 0), with a distance of 100, a
        // factor of 1.2 and a radius of 13, the box spans -13 to 133 across and -13 to 13 up and
        // down.
        for (const Vector2 end : {start, start + ahead * (distance * vertex.Normal.z)}) {
            low = {std::min(low.x, end.x - around), std::min(low.y, end.y - around)};
            high = {std::max(high.x, end.x + around), std::max(high.y, end.y + around)};
        }
    }
    // Added only after the loop above, since adding to the mesh while walking its vertices could
    // invalidate the walk.
    for (const Vector2 corner : {low, high}) {
        engine::Vertex vertex;
        vertex.Position = {corner, 0};
        mesh.AddVertex(vertex);
    }
}

void ParticleExplosion::WriteTime(engine::Material& material) {
    // Written before the clock advances, so the first frame shows exactly the offset given to
    // Init.
    material.SetFloat("_SimulationTime", _time);
    _time += Clock::Current().UnscaledDeltaTime();
}

// ---- streams and bursts ----

COMPONENT_FIELDS(TravellingParticles) = {FIELD(_phase), FIELD(_phaseJitter), OPTIONAL_FIELD(_target),
                                         FIELD(_travelDistance)};

// The shaders work in the element's own space.
void TravellingParticles::WriteTime(engine::Material& material) {
    // Worked out anew each frame, so the particles follow a target that moves. Without a target
    // the way leads straight up by the travel distance.
    const Vector2 way =
        _target ? Transform().ToLocal(_target->Transform().Position()).XY() : Vector2{0, _travelDistance};
    const Vector2 direction = Normalized(way);
    material.SetVector("_Displacement", {way.x, way.y, direction.x, direction.y});
    material.SetFloat("_SimulationPhase", SimulationPhase());
}

COMPONENT_FIELDS(ParticleStream) = {FIELD(_additiveTintable), FIELD(_randomFlipHorizontal), FIELD(_randomFlipVertical),
                                    FIELD(_particleLifespan), FIELD(_positionJitter),       FIELD(_spreadAngle)};

ParticleElement::Particle ParticleStream::DrawParticle(int32_t index) const {
    // The lifespan is a fraction of the whole phase and must lie above 0 and at most at 1. A value
    // of 0.25 gives a lead of 3; above 1 the lead would turn negative and break the clamp below.
    const float lead = (1 - _particleLifespan) / _particleLifespan;  // of the first one over the last
    const bool isEnd = index == 0 || index == _particleCount - 1;
    // Spreads the offsets evenly: four particles with a lead of 3 get 0, 1, 2 and 3 before jitter.
    // The two ends take no jitter, so the stream keeps its full length, and the clamp holds the
    // others between them. A single particle divides by 1 and gets 0.
    const float offset = lead * static_cast<float>(index) / static_cast<float>(std::max(_particleCount - 1, 1)) +
                         (isEnd ? 0 : Around(_phaseJitter));
    const auto side = [](bool flips) { return flips && Around(1) < 0 ? -1.0f : 1.0f; };
    return {.Start = {Around(_positionJitter), Around(_positionJitter), std::clamp(offset, 0.0f, lead)},
            .Angle = Around(_spreadAngle),
            .Flip = {side(_randomFlipHorizontal), side(_randomFlipVertical)}};
}

void ParticleStream::WriteSettings(engine::Material& material) const {
    material.SetFloat("_Tinted", _additiveTintable ? 1 : 0);
}

float ParticleStream::SimulationPhase() const {
    // The range mirrors the lead in DrawParticle. With a lifespan of 0.25 the result runs from -3
    // to 1, and a _phase of 0.5 gives -1. Added to the offsets, the largest one thus begins at 0
    // and the smallest one ends at 1.
    return Lerp((_particleLifespan - 1) / _particleLifespan, 1.0f, std::clamp(_phase, 0.0f, 1.0f));
}

COMPONENT_FIELDS(ProjectileBurst) = {FIELD(_lateralSpread), FIELD(_positionJitter), FIELD(_bendingFactor),
                                     FIELD(_turningFactor), FIELD(_finalSpeedRatio)};

ParticleElement::Particle ProjectileBurst::DrawParticle(int32_t index) const {
    // Puts each projectile in the middle of an equal share of the width: four of them get -0.375,
    // -0.125, 0.125 and 0.375, so a lateral spread of 80 places them at -30, -10, 10 and 30 before
    // jitter. A single one gets 0.
    const float across = (static_cast<float>(index) + 0.5f) / static_cast<float>(_particleCount) - 0.5f;
    // The sideways jitter goes into the lateral offset and not into the start, whose first
    // coordinate stays 0. Upper and lower corners get opposite halves of the turning factor.
    return {.Start = {0, Around(_positionJitter.y), UiMath::RandomRange(0, _phaseJitter)},
            .Upper = _turningFactor / 2,
            .Lower = -_turningFactor / 2,
            .LateralOffset = Around(_positionJitter.x) + across * _lateralSpread};
}

void ProjectileBurst::WriteSettings(engine::Material& material) const {
    material.SetVector("_PathParameters", {_bendingFactor, _finalSpeedRatio});
}

}  // namespace morvik
