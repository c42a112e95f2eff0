#pragma once

#include <functional>
#include <optional>

#include "client/runtime/task.h"
#include "engine/input/scroll_view.h"

namespace morvik {

// Lies on a scroll view's content and takes its drags: one finger goes on to the scroll view, two pinch. It also moves
// and zooms on request. A "content point" counts from the content's lower left corner, in the content's own units.
//
//     : ZoomGestureHandler contentRectangle=. scrollView=.. zoomBounds=../Bounds minScale=0.5 maxScale=1.2
class ZoomGestureHandler : public engine::Component,
                           public engine::PotentialDragHandler,
                           public engine::DragHandler,
                           public engine::ScrollHandler {
public:
    using Action = std::function<void()>;

    float MinScale = 0.25f;  // at rest; a pinch may overshoot a little
    float MaxScale = 1;
    bool AutoScrolling = false;  // a RepositionToPoint... is under way

    Event<> OnPotentialDragInitialized;  // a press, the wheel, and once more as a drag takes hold; also while locked
    Event<> OnZoom;                      // by a pinch or its way back; not by the calls below

    engine::Transform& Content() const { return _contentRectangle->Transform(); }
    engine::ScrollView& ScrollView() const { return *_scrollView; }
    float DefaultZoomLevel() const { return _defaultZoomLevel; }
    float CurrentScale() const;  // 0 at MinScale, 1 at MaxScale

    // A place in the world as a content point: from the content's lower left, wherever its pivot is.
    Vector2 ContentPoint(Vector3 worldPoint) const {
        return Content().ToLocal(worldPoint).XY() - Content().Rect().Min();
    }

    // Centre a content point. The speed is in pixels a second; with 0 all happens inside the call.
    void RepositionToPoint(Vector2 point, float speed, Action onFinish = {});
    void RepositionToPointWithScale(Vector2 point, Vector3 scale, float speed, Action onFinish = {});
    void RepositionToPointImmediately(Vector2 point);
    void StopAutoScrolling();
    void ApplyLimits();  // after the content was moved from outside

    // Fits a box of content points, `widthScale` times as wide, into the zoom bounds.
    void ShowBounds(Rect bounds, bool adjustZoom, float widthScale, bool animated);

    void LockView();
    void UnlockView(bool animated, bool restorePositionAndScale);  // an animated one always restores them

    void SetDefaultZoom() { SetScale({_defaultZoomLevel, _defaultZoomLevel}); }
    bool IsDefaultZoom() const;

    void OnPotentialDrag(engine::PointerEvent&) override { OnPotentialDragInitialized.Fire(); }
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    void OnScroll(engine::PointerEvent& event) override;  // the wheel zooms
    void OnFrame() override;

protected:
    void OnCreated() override { ApplyLimits(); }
    void OnDisabled() override;

private:
    Vector2 Scale() const { return Content().LocalScale().XY(); }
    void SetScale(Vector2 scale) { Content().SetLocalScale({scale.x, scale.y, 1}); }
    void ZoomAround(float scale, Vector2 localPivot, Vector2 screenPoint);
    void TakeHold(engine::PointerEvent& event);
    void Pinch(Vector2 first, Vector2 second);
    void LimitPinch(engine::PointerEvent& event, bool begins);
    void SetLocked(bool locked);
    Vector3 PositionToCentre(Vector2 point, Vector2 scale, const engine::Transform& area);
    Routine RepositionToPointTask(Vector2 point, Vector2 scale, float speed, Action onFinish);
    Routine RepositionContent(Vector2 targetScale, Vector2 targetPosition, Action finalizer);

    float _defaultZoomLevel = 1;
    float _overshootRatio = 1.1f;
    bool _lockHorizontal = false;
    engine::Handle<engine::Object> _contentRectangle;
    engine::Handle<engine::ScrollView> _scrollView;
    engine::Handle<engine::Object> _zoomBounds;

    bool _viewLocked = false;
    float _scaleBeforeLocking = 1;
    Vector2 _positionBeforeLocking;
    bool _zooming = false;
    bool _heldBack = false;  // a drag waits until the content no longer moves by itself
    float _startScale = 1;
    float _startDistance = 1;
    Vector2 _zoomLocalPivot;
    Vector2 _beyond;  // how far outside its limits the pinch holds the content
    std::optional<engine::PointerEvent> _lastEventData;
    int32_t _dragCount = 0;
    const TaskTag _repositionTag{"map_reposition"};
    const TaskTag _fitTag{"map_fit"};

    COMPONENT(ZoomGestureHandler, engine::Component)
};

}  // namespace morvik
