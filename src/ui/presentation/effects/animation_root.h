#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/collections/grid.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/presentation/effects/effect_targets.h"

namespace morvik {

class AnimationMaterial;
class ColorOverride;
class SourceTargetPositionController;

// Where on the board the match lay that caused an effect.
struct SpecialMatchProperties {
    Position ComboPosition;

    bool IsTop() const { return ComboPosition.Y == 4; }
    bool IsNearTop() const { return ComboPosition.Y == 3; }
    bool IsVerticalCenter() const { return ComboPosition.Y == 2; }
    bool IsNearBottom() const { return ComboPosition.Y == 1; }
    bool IsBottom() const { return ComboPosition.Y == 0; }
    bool IsLeft() const { return ComboPosition.X == 0; }
    bool IsNearLeft() const { return ComboPosition.X == 1; }
    bool IsNearRight() const { return ComboPosition.X == 5; }
    bool IsRight() const { return ComboPosition.X == 6; }
};

// What one play of an effect is bound to.
struct AnimationProperties {
    EffectTarget Source = {};
    EffectTarget Target = {};
    ViewHandle<ITargetTransformController> SourceTransform = {};
    ViewHandle<ITargetTransformController> TargetTransform = {};
    std::string TintGradient = {};  // empty: the effect's own
    Color MaskableTint = Color::White;
    engine::Handle<engine::Component> ColorOverride = {};  // of the element that is being initialised
    Color OverrideTargetFlash = Color::White;
    bool Spawned = false;
    bool ReverseTargets = false;
    bool AnchorToTarget = false;
    bool IsSpecialAnimation = false;
    std::optional<SpecialMatchProperties> MatchProperties = {};

    // These leave the match behind.
    AnimationProperties Clone() const;
    AnimationProperties WithGradient(std::string gradient) const;
    AnimationProperties WithColorOverride(morvik::ColorOverride& colorOverride) const;
    AnimationProperties AsSpawned() const;
};

// The top of an effect: a tree of objects that the AnimationPlayer of the same object moves. The root binds one play to
// its source and target, hands the tint down, and flashes and scales both until it is disabled.
//
// Place a copy, Init(true, properties, 0), show it, and take it away after Duration(). See assets/effects/README.md.
class AnimationRoot : public engine::Component, public ITintSource {
public:
    using Properties = morvik::AnimationProperties;

    static AnimationRoot& Of(const engine::Template& effect);  // to read its times

    virtual void Init(bool isRoot, const Properties& properties, float startTime);
    void ResetAnimationTime();
    void SetPlaybackPosition(float time);  // nothing while hidden
    float PlaybackPosition() const;

    float Duration() const { return _duration; }
    float LastTargetFlashTime() const { return _lastTargetFlashTime; }
    const std::optional<Properties>& AnimationProperties() const { return _properties; }
    std::string TintGradient() const override { return _properties ? _properties->TintGradient : ""; }

    void OnLateFrame() override;  // after the clip has written the flashes

protected:
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override { ReleaseColors(); }

private:
    void GatherParts(engine::Object& object);
    void InitElement(AnimationElement& element, float startTime) const;
    Color TintFor(engine::Object& part) const;
    void Seek(float time);
    void ReleaseColors();

    float _targetFlashPhase = 0;  // -1 gone, 0 as it is, 1 all of the tint
    Color _targetFlashTint = Color::White;
    Vector2 _targetScale{1, 1};
    float _sourceFlashPhase = 0;
    Vector2 _sourceScale{1, 1};
    bool _autoInit = false;
    float _duration = 0;
    float _lastTargetFlashTime = 0;
    std::string _defaultTintGradient;

    bool _gathered = false;
    std::vector<engine::Handle<AnimationElement>> _elements;
    std::vector<engine::Handle<SourceTargetPositionController>> _positionControllers;
    std::vector<engine::Handle<AnimationMaterial>> _materialHandlers;
    std::optional<Properties> _properties;
    float _startTime = 0;
    bool _started = false;
    bool _isRoot = true;

    COMPONENT(AnimationRoot, engine::Component)
};

// How a view asks the battle to play an effect at an anchor.
using PlayEffect = std::function<void(const EffectRef&, const AnimationProperties&, engine::Object& anchor)>;

void RegisterEffectTypes();

}  // namespace morvik
