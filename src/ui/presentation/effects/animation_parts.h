#pragma once

#include "core/json/enum_names.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Graphic;
class Material;
}  // namespace engine

// One effect inside another.
class AnimationNode : public AnimationElement {
public:
    void Init(const AnimationProperties& properties, float timeOffset) override;
    void Clean();
    void OnLateFrame() override;

protected:
    void OnCreated() override { EnsureInstance(); }

private:
    void EnsureInstance();

    EffectRef _template;
    float _nestedStartTime = 0;  // how far into its life the nested effect begins
    float _opacity = 1;
    engine::Handle<AnimationRoot> _instance;
    engine::Handle<engine::CanvasGroup> _group;

    COMPONENT(AnimationNode, AnimationElement)
};

// Plays copies of an effect, one in every period of its own clock.
class AnimationSpawner : public AnimationElement {
public:
    float SpawnPeriod = 1;
    Vector2 PositionDelta;  // copies lie up to this far to either side

    void Init(const AnimationProperties& properties, float timeOffset) override;
    void SetTime(float offset, float delta);  // copies that were spawned after it end
    void Restart();
    bool Detached() const { return static_cast<bool>(_emitterRoot); }
    engine::Object& EmitterRoot() const { return _emitterRoot ? *_emitterRoot : Owner(); }

    void OnFrame() override;

protected:
    void OnDestroyed() override;

private:
    struct SpawnInfo {
        engine::Handle<AnimationRoot> Root;
        float StartTime, EndTime, ShowTime;
    };

    void CheckSpawn(float offset, float delta);
    void CheckDeath();
    void Spawn();
    AnimationRoot& TakeCopy();

    EffectRef _template;
    engine::Handle<engine::Object> _emitterRoot;
    float _spawnPeriodJitter = 0;
    bool _emitting = true;
    bool _inheritAngle = false;
    int32_t _averageParticleCount = 4;

    AnimationProperties _properties;
    float _time = 0;
    std::vector<SpawnInfo> _instances;
    std::vector<engine::Handle<AnimationRoot>> _unusedInstances;  // hidden, for the next spawn

    COMPONENT(AnimationSpawner, AnimationElement)
};

MORVIK_ENUM(AnimationMaterialType, Default, Additive, BattleFieldSprite, Remapped, RemappedAdditive)

// Gives a graphic of an effect its material. It takes the colour of the ColorOverride on its own object or on the
// element that holds its effect.
class AnimationMaterial : public engine::Component {
public:
    void Init(const AnimationProperties& properties);
    void OnLateFrame() override;

private:
    AnimationMaterialType _type = AnimationMaterialType::Default;
    std::string _gradient;
    float _spike = 0.5f;
    float _fuzziness = 0.5f;
    bool _mode = false;

    std::shared_ptr<engine::Material> _remappedMaterial;
    engine::Handle<engine::Graphic> _graphic;
    engine::Handle<ColorOverride> _colorOverride;

    COMPONENT(AnimationMaterial, engine::Component)
};

// The stretch of an effect that its player repeats, in seconds.
class AnimationLoopRange : public engine::Component {
public:
    float StartTime = 0;
    float EndTime = 0;

    COMPONENT(AnimationLoopRange, engine::Component)
};

}  // namespace morvik
