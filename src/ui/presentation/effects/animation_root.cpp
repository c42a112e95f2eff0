/*
 * Binds one play of an effect to its source and target and passes that binding down to the parts
 * in its tree. Init stores the properties, gathers the parts once, and then sets up elements,
 * materials and position controllers in that order. Seeking moves the clip and runs Init again
 * with the stored properties, so that clip and parts stand at the same time. While the root is
 * bound, each late frame writes flash and scale to the views, and the colours are released on
 * disabling or before a new binding.
 */
#include "ui/presentation/effects/animation_root.h"

#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/presentation/effects/animation_parts.h"
#include "ui/presentation/effects/flying_particles.h"
#include "ui/presentation/effects/particles.h"
#include "ui/presentation/effects/sparkles.h"
#include "ui/toolkit/animation/movers.h"
#include "ui/toolkit/graphics/gradients.h"

namespace morvik {

AnimationProperties AnimationProperties::Clone() const {
    AnimationProperties clone = *this;
    clone.MatchProperties.reset();
    return clone;
}

AnimationProperties AnimationProperties::WithGradient(std::string gradient) const {
    AnimationProperties clone = Clone();
    clone.TintGradient = std::move(gradient);
    return clone;
}

AnimationProperties AnimationProperties::WithColorOverride(morvik::ColorOverride& colorOverride) const {
    AnimationProperties clone = Clone();
    clone.ColorOverride = colorOverride;
    return clone;
}

AnimationProperties AnimationProperties::AsSpawned() const {
    AnimationProperties clone = Clone();
    clone.Spawned = true;
    return clone;
}

COMPONENT_FIELDS(AnimationRoot) = {
    FIELD(_targetFlashPhase), FIELD(_targetFlashTint),     FIELD(_targetScale),
    FIELD(_sourceFlashPhase), FIELD(_sourceScale),         FIELD(_autoInit),
    FIELD(_duration),         FIELD(_lastTargetFlashTime), FIELD(_defaultTintGradient),
};

// The template's root object must carry an AnimationRoot, because the result is dereferenced
// directly.
AnimationRoot& AnimationRoot::Of(const engine::Template& effect) { return *effect.Root().Get<AnimationRoot>(); }

void AnimationRoot::Init(bool isRoot, const Properties& properties, float startTime) {
    // This has to come first: it reads the old _isRoot and _properties to find the views that were
    // coloured by the previous play.
    ReleaseColors();
    _properties = properties;
    _isRoot = isRoot;
    _startTime = startTime;
    // A disabled root keeps the binding but leaves its parts alone. A later Seek runs Init again
    // with what was stored here.
    if (!Enabled()) return;
    Properties& bound = *_properties;
    // The default goes into the stored copy, so the elements, TintFor and TintGradient() all see
    // the same resolved name.
    if (bound.TintGradient.empty()) bound.TintGradient = _defaultTintGradient;
    // Gathering happens on the first enabled Init only. Parts added to the tree later are not
    // picked up, and parts destroyed since then leave empty handles, which the loops below skip.
    if (!std::exchange(_gathered, true)) GatherParts(Owner());

    for (const auto& element : _elements) {
        if (element) InitElement(*element, startTime);
    }
    for (const auto& material : _materialHandlers) {
        if (!material) continue;
        // The override gets its tint before the material's Init runs, so the material can already
        // find the right colour there.
        if (ColorOverride* own = material->Get<ColorOverride>()) own->Tint = TintFor(material->Owner());
        material->Init(bound);
    }
    // An unbound side falls back to this object, so a controller gets two real anchors even when
    // the view pointers passed along with them are null.
    engine::Object& source = bound.Source ? bound.Source->Anchor() : Owner();
    engine::Object& target = bound.Target ? bound.Target->Anchor() : Owner();
    for (const auto& controller : _positionControllers) {
        if (controller)
            controller->Init(&source, &target, bound.Source.Get(), bound.Target.Get(), bound.ReverseTargets);
    }
}

// The parts of a nested effect are its own root's.
void AnimationRoot::GatherParts(engine::Object& object) {
    // The three tests are independent, so a component that is of several of these kinds lands in
    // several lists.
    for (engine::Component* part = object.FirstComponent(); part; part = engine::Object::NextComponent(*part)) {
        if (auto* element = dynamic_cast<AnimationElement*>(part)) _elements.emplace_back(element);
        if (auto* material = dynamic_cast<AnimationMaterial*>(part)) _materialHandlers.emplace_back(material);
        if (auto* controller = dynamic_cast<SourceTargetPositionController*>(part))
            _positionControllers.emplace_back(controller);
    }
    for (engine::Object* child : object.Children()) {
        if (!child->Get<AnimationRoot>()) GatherParts(*child);
    }
}

void AnimationRoot::InitElement(AnimationElement& element, float startTime) const {
    // Works on a copy, so that an override on one element does not leak into the next. Both
    // With... calls go through Clone, so an element with an override of its own receives no
    // MatchProperties, while one without still does.
    Properties properties = *_properties;
    if (const GradientOverride* own = element.Get<GradientOverride>())
        properties = properties.WithGradient(own->Gradient);
    if (ColorOverride* own = element.Get<ColorOverride>()) {
        own->Tint = TintFor(element.Owner());
        properties = properties.WithColorOverride(*own);
    }
    // Turns the effect's time into the element's own. With a start time of 0.5, an element that
    // starts at 0.2 is given 0.3, and one that starts at 0.8 is given 0.
    element.Init(properties, std::max(0.0f, startTime - element.StartTime));
}

Color AnimationRoot::TintFor(engine::Object& part) const {
    // A maskable tint other than white beats all gradients. After it come the part's own gradient
    // and then the play's; a name that yields no gradient gives white.
    if (_properties->MaskableTint != Color::White) return _properties->MaskableTint;
    const GradientOverride* own = part.Get<GradientOverride>();
    const GradientDefinition* gradient =
        GradientDefinitions::GetGradient(own ? own->Gradient : _properties->TintGradient);
    return gradient ? gradient->Colors[1] : Color::White;
}

void AnimationRoot::OnLateFrame() {
    if (!_isRoot || !_properties) return;
    const Properties& bound = *_properties;
    // The source first: a view that is both shows the target's flash.
    if (bound.Source) bound.Source->SetMainColor(*this, Color::White.WithAlpha((_sourceFlashPhase + 1) / 2));
    // A special animation flashes its target only when it is anchored there. White as the override
    // means that the effect's own flash tint is used.
    if (bound.Target && (bound.AnchorToTarget || !bound.IsSpecialAnimation)) {
        const Color tint = bound.OverrideTargetFlash != Color::White ? bound.OverrideTargetFlash : _targetFlashTint;
        // Maps the phase from -1..1 to an alpha of 0..1: -1 gives 0, 0 gives 0.5 and 0.5 gives
        // 0.75.
        bound.Target->SetMainColor(*this, tint.WithAlpha((_targetFlashPhase + 1) / 2));
    }
    if (bound.SourceTransform) bound.SourceTransform->TargetTransform().SetLocalScale({_sourceScale, 1});
    if (bound.TargetTransform) bound.TargetTransform->TargetTransform().SetLocalScale({_targetScale, 1});
}

void AnimationRoot::ReleaseColors() {
    // A nested root never coloured the views in OnLateFrame, so it has nothing to release.
    if (!_isRoot || !_properties) return;
    if (_properties->Source) _properties->Source->ReleaseColor(*this);
    if (_properties->Target) _properties->Target->ReleaseColor(*this);
}

void AnimationRoot::OnEnabled() {
    ResetAnimationTime();
    if (_autoInit) Init(true, {}, 0);
}

// A copy that was shown before its Init has run a part of a frame, or none.
void AnimationRoot::OnStart() {
    // From here on ResetAnimationTime really seeks; before this, OnEnabled's call to it does
    // nothing.
    _started = true;
    if (_startTime > 0) ResetAnimationTime();
}

void AnimationRoot::ResetAnimationTime() {
    if (_started) Seek(_startTime);
}

void AnimationRoot::SetPlaybackPosition(float time) {
    if (Owner().ActiveInTree() && Get<engine::AnimationPlayer>()) Seek(time);
}

void AnimationRoot::Seek(float time) {
    engine::AnimationPlayer* player = Get<engine::AnimationPlayer>();
    if (player && player->IsActive() && player->Current() && player->Current()->Duration > 0) {
        // Play takes a fraction of the clip, so 0.5 seconds into a clip of 2 seconds is passed as
        // 0.25. The check for a positive duration keeps this from dividing by zero.
        player->Play(player->Current(), time / player->Current()->Duration);
        player->Advance(0);
    }
    // Init assigns to _properties, so it is handed a separate copy and not a reference into the
    // member it overwrites. It also stores the time as _startTime, which is where the next
    // ResetAnimationTime returns to.
    if (_properties) Init(_isRoot, Properties(*_properties), time);
}

float AnimationRoot::PlaybackPosition() const {
    const engine::AnimationPlayer* player = Get<engine::AnimationPlayer>();
    return player && player->Current() ? player->NormalizedTime() * player->Current()->Duration : 0;
}

void RegisterEffectTypes() {
    using engine::ComponentType;
    ComponentType::Register<AnimationRoot>();
    ComponentType::Register<AnimationNode>();
    ComponentType::Register<AnimationSpawner>();
    ComponentType::Register<AnimationMaterial>();
    ComponentType::Register<AnimationLoopRange>();
    ComponentType::Register<ParticleExplosion>();
    ComponentType::Register<ParticleStream>();
    ComponentType::Register<ProjectileBurst>();
    ComponentType::Register<FlyingParticlesUi>();
    ComponentType::Register<Sparkle>();
    ComponentType::Register<SparkleMover>();
}

}  // namespace morvik
