/*
 * Small behaviours for the map's scenery and markers: holding a size against the zoom, drifting
 * clouds, and two objects that react to taps. They work independently of one another, each driven
 * by its own engine callbacks, zoom events or button clicks.
 */
#include "screens/map/view/decorations.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(IgnoreZoomComponent) = {OPTIONAL_FIELD(_zoomGestureHandler)};
COMPONENT_FIELDS(CloudScroller) = {FIELD(_scrollSpeed), FIELD(_scrollLimit), FIELD(_scrollLeft)};
COMPONENT_FIELDS(SnowmanClicker) = {FIELD(_button), FIELD(_anim), FIELD(_delay)};
COMPONENT_FIELDS(SnowtreeClicker) = {FIELD(_button), FIELD(_object)};

void IgnoreZoomComponent::OnEnabled() {
    // The handler found is kept, so later enablings skip the search.
    if (!_zoomGestureHandler) _zoomGestureHandler = Owner().GetInAncestors<ZoomGestureHandler>();
    if (!_zoomGestureHandler) return;
    _zoomed = _zoomGestureHandler->OnZoom.Subscribe([this] { Apply(); });
    // The zoom may have changed while this was disabled and not subscribed.
    Apply();
}

void IgnoreZoomComponent::Apply() {
    if (!_zoomGestureHandler) return;
    const ZoomGestureHandler& zoom = *_zoomGestureHandler;
    // The inverse of the content's scale: with a default level of 1 and content at 2 this gives
    // 0.5, which cancels out on screen. A scale beyond the limits counts as the limit.
    const float scale =
        zoom.DefaultZoomLevel() / std::clamp(zoom.Content().LocalScale().x, zoom.MinScale, zoom.MaxScale);
    Transform().SetLocalScale({scale, scale, 1});
}

void CloudScroller::OnFrame() {
    const float direction = _scrollLeft ? -1 : 1;
    for (engine::Object* cloud : Owner().Children()) {
        Vector2 position = cloud->Transform().AnchoredPosition();
        position.x += direction * _scrollSpeed;
        // Multiplying by the direction lets one test serve both ways. Drifting right, a cloud
        // reaching 1600 restarts at -1600; drifting left, the reverse.
        if (position.x * direction >= _scrollLimit) position.x = -direction * _scrollLimit;
        cloud->Transform().SetAnchoredPosition(position);
    }
}

void SnowmanClicker::OnCreated() {
    _button->OnClick = [this] { Tapped(); };
}

// It rests in the animation's first pose.
void SnowmanClicker::OnEnabled() {
    _anim->Play();
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _anim->Stop(); });
}

void SnowmanClicker::Tapped() {
    const double now = Clock::Current().UnscaledTime();
    // An ignored tap does not restart the wait. With a delay of 2, taps at 10, 11 and 12.5 seconds
    // play the first and the third.
    if (_lastClickTime && now - *_lastClickTime < _delay) return;
    _lastClickTime = now;
    _anim->Play();
}

void SnowtreeClicker::OnCreated() {
    _button->OnClick = [this] { _object->SetActive(!_object->Active()); };
}

}  // namespace morvik
