#pragma once

#include <string>
#include <vector>

#include "engine/scene/object.h"

namespace morvik {

class ITargetColorController;
namespace engine {
class Image;
}

// Moves and scales an element to a target, round after round. Start and target are fixed when it is created.
class UIElementTweener : public engine::Component {
public:
    void RunTween(float startDelay);
    Routine Tween(float startDelay);
    void SetPhase(float phase);

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    engine::Handle<engine::Object> _elementToBeAnimated;
    bool _playOnEnable = false;
    float _animationLengthInSeconds = 2;
    float _timeBetweenAnimations = 2;
    int32_t _animationCount = 0;  // one more than the rounds; 0: without end
    bool _pingPong = false;
    Vector2 _positionOffset;
    Vector2 _scaleOffset{1, 1};  // the target's scale

    Vector3 _originalScale, _originalPosition, _targetTweenPosition, _targetTweenScale;

    COMPONENT(UIElementTweener, engine::Component)
};

// Turns its object, in the game's time.
class Rotate : public engine::Component {
public:
    void OnFrame() override;

private:
    float _speed = 0;  // degrees a second

    COMPONENT(Rotate, engine::Component)
};

// The spinner of a wait: it turns in real time.
class RotatingIndicator : public engine::Component {
public:
    void OnFrame() override;

private:
    engine::Handle<engine::Object> _rotatingContainer;
    engine::Handle<engine::Object> _rotatingContainerShadow;
    float _rotationSpeed = -180;

    COMPONENT(RotatingIndicator, engine::Component)
};

// Dots of which one is lit.
class RowIndicator : public engine::Component {
public:
    void Highlight(int32_t row);

protected:
    void OnStart() override { Highlight(0); }

private:
    std::vector<engine::Handle<engine::Image>> _indicatorImages;

    COMPONENT(RowIndicator, engine::Component)
};

// Keeps a part of an effect on the line from its source to its target.
class SourceTargetPositionController : public engine::Component {
public:
    float Phase = 0;              // 0 at the source, 1 at the target
    bool MatchDirection = false;  // its up points to the target
    bool FlipDirection = false;   // mirrored when the target lies to the left

    // Each may be none; a missing end is the part's own place.
    void Init(engine::Object* source, engine::Object* target, ITargetColorController* sourceController,
              ITargetColorController* targetController, bool reverseTarget);

    // After the keyframes, which drive the phase.
    void OnLateFrame() override { UpdatePosition(); }

protected:
    void OnEnabled() override { UpdatePosition(); }

private:
    engine::Handle<engine::Object> ChooseTarget(engine::Object* target, bool sourceOnBattlefield, bool reverse) const;
    void UpdatePosition();

    engine::Handle<engine::Object> _sourceOverride;
    std::string _sourceChildOverride;     // a part of the source's view
    Vector3 _sourceFallbackDisplacement;  // where the view has no such part
    engine::Handle<engine::Object> _targetOverride;
    engine::Handle<engine::Object> _targetTeamOverride;
    std::string _targetChildOverride;
    Vector3 _targetFallbackDisplacement;
    bool _canReverseTarget = true;

    engine::Handle<engine::Object> _source, _target;
    bool _useSourceFallback = false;
    bool _useTargetFallback = false;
    Vector3 _cachedTargetScale{1, 1, 1};

    COMPONENT(SourceTargetPositionController, engine::Component)
};

// Sets the rotation about z as it is seen on the screen, whatever the ancestors' is.
void SetWorldRotation(engine::Transform& transform, float degrees);

}  // namespace morvik
