#pragma once

#include <optional>

#include "core/support/event.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class AnimationPlayer;
}
class CustomButton;
class ZoomGestureHandler;

// Keeps its object at one size on the screen while the player zooms.
class IgnoreZoomComponent : public engine::Component {
public:
    void Apply();  // after a zoom that was not the player's

protected:
    void OnEnabled() override;
    void OnDisabled() override { _zoomed = {}; }

private:
    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;  // none: the nearest above
    Subscription _zoomed;

    COMPONENT(IgnoreZoomComponent, engine::Component)
};

// Lets its children drift sideways, round and round.
class CloudScroller : public engine::Component {
public:
    void OnFrame() override;

private:
    float _scrollSpeed = 0.2f;  // units a frame
    float _scrollLimit = 1600;
    bool _scrollLeft = false;

    COMPONENT(CloudScroller, engine::Component)
};

// Scenery that plays its animation when it is tapped.
class SnowmanClicker : public engine::Component {
protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void Tapped();

    engine::Handle<CustomButton> _button;
    engine::Handle<engine::AnimationPlayer> _anim;
    float _delay = 0;  // seconds between two taps that count
    std::optional<double> _lastClickTime;

    COMPONENT(SnowmanClicker, engine::Component)
};

// Scenery whose lights a tap switches on and off.
class SnowtreeClicker : public engine::Component {
protected:
    void OnCreated() override;

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Object> _object;

    COMPONENT(SnowtreeClicker, engine::Component)
};

}  // namespace morvik
