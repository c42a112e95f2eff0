/*
 * Moves small ornaments frame by frame: a blinking light, a turning and pulsing glow, the
 * animators of a hero's art and falling snow. The light, the glow and the snow run on unscaled
 * time, so they keep going when game time is slowed or stopped. Each component works alone and
 * shares no state with the others. The snow differs in that its flakes are placed once in a mesh,
 * after which each frame just hands new numbers to its material.
 */
#include "ui/presentation/overlay/decorations.h"

#include <cmath>

#include "client/runtime/engine_tools.h"
#include "client/runtime/time_provider.h"
#include "core/support/clock.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/effects/flying_particles.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/graphics/canvas_sprite.h"

namespace morvik {

COMPONENT_FIELDS(LightBlink) = {FIELD(LitDuration), FIELD(UntilDuration), FIELD(StartDelay)};
COMPONENT_FIELDS(GlowAnimator) = {
    OPTIONAL_FIELD(_rotatingContainer),
    OPTIONAL_FIELD(_rotatingContainer2),
    OPTIONAL_FIELD(_pulsingContainer),
    FIELD(_rotationSpeed),
    FIELD(_rotationSpeed2),
    FIELD(_pulsingSpeed),
    FIELD(_pulsingScaleRange),
    FIELD(_startingScale),
};
COMPONENT_FIELDS(CharacterAnimation) = {OPTIONAL_FIELD(OptionalExtraAnimators), FIELD(FakeAnimation)};
COMPONENT_FIELDS(SnowParticles) = {
    FIELD(ParticleSprite),       FIELD(ParticleLifeTime), FIELD(_numberOfParticles), FIELD(_pathVariation),
    FIELD(_particleMinMaxScale), FIELD(_spawnAreaHeight), FIELD(_horizontalOffset),
};

// ---- LightBlink ----

void LightBlink::OnEnabled() {
    // StartDelay is added here and nowhere else, so it lengthens the first dark spell alone.
    _nextShowTime = TimeProvider::Instance().UnscaledTimeSinceStartup() + UntilDuration + StartDelay;
    SetOpacity(0);
}

void LightBlink::OnFrame() {
    const double now = TimeProvider::Instance().UnscaledTimeSinceStartup();
    // _nextShowTime is the start of the lit spell, which lasts for LitDuration. Enabled at 10 with
    // the default values, the light is on from 11 to 12 and then waits for 13. The next start is
    // counted from now, so a long frame shifts the rhythm instead of causing a burst of catching
    // up. Moving it before the opacity is set makes the light go dark in this same frame.
    if (now >= _nextShowTime + LitDuration) _nextShowTime = now + UntilDuration;
    SetOpacity(now >= _nextShowTime ? 1 : 0);
}

void LightBlink::SetOpacity(float alpha) { Get<engine::Graphic>()->SetAlpha(alpha); }

// ---- GlowAnimator ----

void GlowAnimator::OnFrame() {
    for (const auto& [layer, speed] :
         {std::pair(_rotatingContainer, _rotationSpeed), std::pair(_rotatingContainer2, _rotationSpeed2)}) {
        if (!layer) continue;
        // The angle is read back from the layer, so turning continues from whatever rotation it
        // has. The remainder keeps the number small and keeps its sign: -350 with a step of -30
        // becomes -20.
        const float angle = layer->Transform().LocalRotation().z + speed * Clock::Current().UnscaledDeltaTime();
        layer->Transform().SetLocalRotation(std::fmod(angle, 360.0f));
    }
    if (!_pulsingContainer) return;
    // Taken from the time since startup, not from a sum of its own, which is what keeps equal
    // speeds in step. The pulse only shrinks: with a range of 0.2 it swings between 0.8 and 1. At
    // speed 0 the sine would rest at 0 and leave the layer at 0.9, hence the separate case for
    // full size.
    const double wave = std::sin(_pulsingSpeed * TimeProvider::Instance().UnscaledTimeSinceStartup());
    const float pulse = _pulsingSpeed == 0 ? 1 : 1 - _pulsingScaleRange * static_cast<float>(1 - wave) / 2;
    _pulsingContainer->Transform().SetLocalScale({_startingScale.x * pulse, _startingScale.y * pulse, 1});
}

// ---- CharacterAnimation ----

void CharacterAnimation::Configure(bool active, float x, float y, float scale, bool delayed) {
    Transform().SetLocalPosition({x, y, 0});
    if (scale > 0) Transform().SetLocalScale({scale, scale, 1});
    if (!delayed) return SetAnimatorsActive(active);
    // Place and scale have already changed; until this runs the animators stay as they were.
    BehaviourExtension::ExecuteDelayedAction(*this, [this, active] { SetAnimatorsActive(active); });
}

void CharacterAnimation::SetAnimatorsActive(bool active) {
    for (engine::Object* object : AnimatedObjects()) object->Get<engine::AnimationController>()->SetEnabled(active);
}

void CharacterAnimation::SetAnimatorsActiveDelayed(bool active) {
    // A pose is applied by a running animator, so one that is to be switched off runs for a frame,
    // rewound to its start, before it stops.
    SetAnimatorsActive(!active);
    if (!active) {
        for (engine::Object* object : AnimatedObjects())
            object->Get<engine::AnimationController>()->SetNormalizedTime(0);
    }
    BehaviourExtension::ExecuteDelayedAction(*this, [this, active] { SetAnimatorsActive(active); });
}

std::vector<CanvasSprite*> CharacterAnimation::GetHeroImages() const {
    return Owner().GetAllInDescendants<CanvasSprite>();
}

std::vector<engine::Object*> CharacterAnimation::AnimatedObjects() const {
    std::vector<engine::Object*> objects = {&Owner()};
    for (const auto& extra : OptionalExtraAnimators) objects.push_back(extra.Get());
    // Drops empty handles and objects without an AnimationController, so callers can use the
    // controller unchecked. The list is built anew for each call because its plain pointers should
    // not be kept across frames.
    std::erase_if(objects,
                  [](engine::Object* object) { return !object || !object->Get<engine::AnimationController>(); });
    return objects;
}

// ---- SnowParticles ----

void SnowParticles::OnEnabled() {
    // Each component makes its own material, once, since OnFrame writes values into it that belong
    // to this rectangle. Enabling it again reuses the material and starts the fall from the
    // beginning.
    if (!_fall) _fall = std::make_shared<engine::Material>("Custom/Snow Particles");
    _phase = 0;
    Graphic::OnEnabled();
}

std::shared_ptr<engine::Material> SnowParticles::DrawingMaterial() const {
    return _fall ? _fall : Graphic::DrawingMaterial();
}

std::shared_ptr<engine::Texture> SnowParticles::DrawingTexture() const {
    return ParticleSprite ? ParticleSprite->Texture() : nullptr;
}

void SnowParticles::OnFrame() {
    _fall->SetFloat("_SimulationTime", _phase);
    _fall->SetFloat("_HorizontalOffset", _horizontalOffset);
    // The way includes the spawn area, so that even the highest flake gets to the bottom edge:
    // with a height of 400 and a spawn area of 100 it starts at 500 and falls 500.
    _fall->SetFloat("_TravelDistance", Transform().Size().y + _spawnAreaHeight);
    // Advanced after it was handed over, so the first frame shows phase 0. It wraps at 1, one
    // whole fall, and ParticleLifeTime must be above zero.
    _phase = std::fmod(_phase + Clock::Current().UnscaledDeltaTime() / ParticleLifeTime, 1.0f);
}

// A position's z is the flake's lead in falls; uv1 holds the corner, and the tangent how far it sways.
void SnowParticles::FillMesh(engine::Mesh& mesh) {
    const Rect area = Transform().Rect();
    for (int32_t flake = 0; flake < _numberOfParticles; flake++) {
        engine::Vertex vertex;
        // The leads are spread evenly, so the flakes do not fall as one block: 20 flakes get 0,
        // 0.05 and so on up to 0.95. The cast is needed, as whole-number division would make each
        // of them 0.
        vertex.Position = {UiMath::RandomRange(area.XMin(), area.XMax()),
                           area.YMax() + UiMath::RandomRange(0, _spawnAreaHeight),
                           static_cast<float>(flake) / _numberOfParticles};
        vertex.Tangent = {0, 0, 0, UiMath::RandomRange(-_pathVariation, _pathVariation)};
        vertex.Tint = Color();
        const float size = UiMath::RandomRange(_particleMinMaxScale.x, _particleMinMaxScale.y);
        AddParticleQuad(mesh, vertex, ParticleSprite.get(), size);
    }
}

}  // namespace morvik
