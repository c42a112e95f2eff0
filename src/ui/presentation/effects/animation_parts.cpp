/*
 * Provides the parts an effect is assembled from: a node that plays another effect inside it, a
 * spawner that emits copies of a template, and a component that sets up a graphic's material. Each
 * is started by Init with the effect's AnimationProperties and then updates itself every frame.
 * The spawner's copies circulate: Spawn takes one that is parked or from the pool, CheckDeath
 * parks it when its time is up, and Restart hands the active ones back to the pool.
 */
#include "ui/presentation/effects/animation_parts.h"

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/effects/effect_pool.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/graphics/gradients.h"

namespace morvik {

// ---- a nested effect ----

COMPONENT_FIELDS(AnimationNode) = {FIELD(_template), FIELD(_nestedStartTime), FIELD(_opacity)};

// Can be called repeatedly, as it does nothing once the instance exists. The canvas group is what
// _opacity acts on, and it is made deaf to input so that the effect doesn't catch touches meant
// for what lies beneath.
void AnimationNode::EnsureInstance() {
    if (_instance || !_template) return;
    _instance = _template->Instantiate<AnimationRoot>(&Owner());
    _group = _instance->Get<engine::CanvasGroup>();
    if (!_group) _group = _instance->Owner().Add<engine::CanvasGroup>();
    _group->Interactable = _group->BlocksPointers = false;
    _instance->Owner().SetActive(true);
}

void AnimationNode::Init(const AnimationProperties& properties, float timeOffset) {
    EnsureInstance();
    if (!_instance) return;
    _instance->Init(false, properties, _nestedStartTime + timeOffset);
    _instance->ResetAnimationTime();
}

void AnimationNode::Clean() {
    if (_instance) _instance->Owner().Destroy();
}

// Copies _opacity over in each late frame, so a value changed earlier in the frame still shows in
// it.
void AnimationNode::OnLateFrame() {
    if (_group) _group->SetAlpha(_opacity);
}

// ---- the spawner ----

COMPONENT_FIELDS(AnimationSpawner) = {
    FIELD(_template),          OPTIONAL_FIELD(_emitterRoot), FIELD(SpawnPeriod),
    FIELD(_spawnPeriodJitter), FIELD(PositionDelta),         FIELD(_emitting),
    FIELD(_inheritAngle),      FIELD(_averageParticleCount),
};

// The pool has to exist before SetTime, which may already spawn the first copy.
void AnimationSpawner::Init(const AnimationProperties& properties, float timeOffset) {
    _properties = properties.AsSpawned();
    PoolManager::CreatePool(_template->Root(), _averageParticleCount);
    SetTime(timeOffset, 0);
}

// A step counts for one second at most, so a long stall doesn't release a flood: with a
// SpawnPeriod of 0.25, ten seconds' pause yields about 4 copies, not 40.
void AnimationSpawner::OnFrame() { SetTime(_time, std::min(Clock::Current().UnscaledDeltaTime(), 1.0f)); }

// Spawning comes first because it moves _time, against which CheckDeath then measures the copies.
void AnimationSpawner::SetTime(float offset, float delta) {
    CheckSpawn(offset, delta);
    CheckDeath();
}

// The list is emptied before the copies go back. Parked copies and the clock are left as they are.
void AnimationSpawner::Restart() {
    for (const SpawnInfo& spawn : std::exchange(_instances, {})) {
        if (spawn.Root) PutBackInPool(*spawn.Root, _template, false);
    }
}

// Its children go with it; only what it put elsewhere is left.
void AnimationSpawner::OnDestroyed() {
    if (!Detached()) return;
    for (const SpawnInfo& spawn : _instances) _unusedInstances.push_back(spawn.Root);
    for (const auto& copy : _unusedInstances) {
        if (copy) copy->Owner().Destroy();
    }
}

// Spawns one copy for each multiple of SpawnPeriod that the clock passes. With a period of 0.5,
// going from 0.9 to 1.6 crosses 1.0 and 1.5: floor(3.2) - floor(1.8) = 2. SpawnPeriod is a divisor
// and must be above zero.
void AnimationSpawner::CheckSpawn(float offset, float delta) {
    const float before = std::exchange(_time, _emitting ? offset + delta : offset);
    if (!_emitting) {
        // Its clock stands, but what is in the air still ends.
        for (SpawnInfo& spawn : _instances) spawn.EndTime -= delta;
        return;
    }
    const int32_t crossed = static_cast<int32_t>(std::floor(_time / SpawnPeriod) - std::floor(before / SpawnPeriod));
    // Starting from zero or earlier gives at least one copy, so the effect doesn't open with an
    // empty period. A clock set back from a positive time gives no positive count and spawns
    // nothing.
    for (int32_t count = before > 0 ? crossed : std::max(1, crossed); count > 0; count--) Spawn();
}

// Reuses the copy parked last and drops handles whose object is gone; the pool is asked only when
// nothing usable is parked.
AnimationRoot& AnimationSpawner::TakeCopy() {
    while (!_unusedInstances.empty()) {
        AnimationRoot* parked = _unusedInstances.back().Get();
        _unusedInstances.pop_back();
        if (parked) return *parked;
    }
    return TakeFromPool<AnimationRoot>(_template, EmitterRoot());
}

void AnimationSpawner::Spawn() {
    AnimationRoot& copy = TakeCopy();
    // The jitter delays both showing and ending, so a copy keeps its full duration: spawned at 2
    // with jitter 0.3 and duration 1, it shows at 2.3 and ends at 3.3.
    const float jitter = UiMath::RandomRange(0, _spawnPeriodJitter);
    _instances.push_back({copy, _time, _time + jitter + copy.Duration(), _time + jitter});

    const Vector2 offset = PositionDelta * Vector2{UiMath::RandomRange(-1, 1), UiMath::RandomRange(-1, 1)};
    // A reused copy still has its former placement, so position, rotation and scale are all set
    // anew. A detached one takes the angle explicitly, if it is to inherit it.
    engine::Transform& place = copy.Transform();
    place.SetPosition(Transform().ToWorld(offset));
    place.SetLocalRotation(Detached() && _inheritAngle ? Transform().LocalRotation().z : 0);
    place.SetLocalScale(1);
    copy.Init(false, _properties, 0);
    copy.Owner().SetActive(jitter <= 0);
}

// Shows, hides and retires copies. One ends when its time is up, or when the clock was set back to
// before its start; it is then hidden and parked for TakeCopy. Entries whose object was destroyed
// are just dropped.
void AnimationSpawner::CheckDeath() {
    std::erase_if(_instances, [this](const SpawnInfo& spawn) {
        if (!spawn.Root) return true;
        const bool ended = spawn.EndTime <= _time || _time < spawn.StartTime;
        spawn.Root->Owner().SetActive(!ended && spawn.ShowTime <= _time);
        if (ended) _unusedInstances.push_back(spawn.Root);
        return ended;
    });
}

// ---- materials ----

COMPONENT_FIELDS(AnimationMaterial) = {FIELD(_type), FIELD(_gradient), FIELD(_spike), FIELD(_fuzziness), FIELD(_mode)};

// A gradient or ColorOverride of the component's own goes before the one in the properties.
void AnimationMaterial::Init(const AnimationProperties& properties) {
    _graphic = Get<engine::Graphic>();
    _colorOverride = Get<ColorOverride>();
    if (!_colorOverride) _colorOverride = dynamic_cast<ColorOverride*>(properties.ColorOverride.Get());
    const std::string& gradient = _gradient.empty() ? properties.TintGradient : _gradient;

    switch (_type) {
        case AnimationMaterialType::Default:
            // White means no tint. Otherwise the graphic keeps its own alpha and takes only the
            // colour.
            if (properties.MaskableTint != Color::White)
                _graphic->SetColor(properties.MaskableTint.WithAlpha(_graphic->Color().a));
            break;
        case AnimationMaterialType::Additive:
            _graphic->SetMaterial(GradientDefinitions::GetTintedMaterial(gradient));
            break;
        case AnimationMaterialType::BattleFieldSprite:
            _graphic->SetMaterial(GradientDefinitions::BattleFieldSpriteMaterial());
            break;
        case AnimationMaterialType::Remapped:
        case AnimationMaterialType::RemappedAdditive:
            // The material is this graphic's own because OnLateFrame keeps writing _Spike and
            // _Fuzziness to it; on a shared one they would show on other graphics too.
            _remappedMaterial = std::make_shared<engine::Material>(GradientDefinitions::RemappedGradientShader());
            GradientDefinitions::UpdateTintedMaterial(gradient, _remappedMaterial);
            // The first pair is the blending for premultiplied alpha; the second is a screen
            // blend, which brightens without going past white.
            _remappedMaterial->SetBlend(engine::Blend::One, _type == AnimationMaterialType::Remapped
                                                                ? engine::Blend::OneMinusSourceAlpha
                                                                : engine::Blend::OneMinusSourceColor);
            _remappedMaterial->SetFloat("_Mode", _mode ? 1 : 0);
            _graphic->SetMaterial(_remappedMaterial);
    }
    // Applies the colour override and the material's values at once, without waiting for the next
    // late frame.
    OnLateFrame();
}

// The override's colour replaces the graphic's whole colour, alpha included, and so also the tint
// that Init set for the Default type.
void AnimationMaterial::OnLateFrame() {
    if (_colorOverride && _graphic) _graphic->SetColor(_colorOverride->Color());
    if (!_remappedMaterial) return;
    _remappedMaterial->SetFloat("_Spike", _spike);
    _remappedMaterial->SetFloat("_Fuzziness", _fuzziness);
}

COMPONENT_FIELDS(AnimationLoopRange) = {FIELD(StartTime), FIELD(EndTime)};

}  // namespace morvik
