/*
 * Scales and moves a scroll view's content by pinch, wheel or request, and leaves one-finger drags
 * and the limits of the position to the scroll view. A pinch may overshoot the scale, and OnFrame
 * eases it back once _zooming is cleared. AutoScrolling holds drags back during a move to a point,
 * and _viewLocked shuts out drags and the wheel. Moves that take time run as tasks under two tags,
 * one for centring a point, one for fitting and unlocking.
 */
#include "ui/toolkit/lists/zoom_gesture_handler.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "core/support/geometry/screen_math.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_animations.h"

namespace morvik {

COMPONENT_FIELDS(ZoomGestureHandler) = {FIELD(MinScale),        FIELD(MaxScale),        FIELD(_defaultZoomLevel),
                                        FIELD(_overshootRatio), FIELD(_lockHorizontal), FIELD(_contentRectangle),
                                        FIELD(_scrollView),     FIELD(_zoomBounds)};

float ZoomGestureHandler::CurrentScale() const { return ScreenMath::MapClampedTo01(Scale().x, MinScale, MaxScale); }

bool ZoomGestureHandler::IsDefaultZoom() const {
    return SquaredLength(Content().LocalScale() - Vector3(_defaultZoomLevel, _defaultZoomLevel, 1)) < 1e-10f;
}

void ZoomGestureHandler::ApplyLimits() {
    engine::PointerEvent withoutMovement;
    if (_scrollView) _scrollView->OnScroll(withoutMovement);
}

// ---- the fingers ----

void ZoomGestureHandler::OnBeginDrag(engine::PointerEvent& event) {
    // Counted while locked too, as OnEndDrag counts down before it looks at the lock.
    _dragCount++;
    if (!_viewLocked) TakeHold(event);
}

// The press may have come while the content moved by itself, when whoever hears of it takes no notice.
void ZoomGestureHandler::TakeHold(engine::PointerEvent& event) {
    _heldBack = AutoScrolling;
    if (_heldBack) return;
    OnPotentialDragInitialized.Fire();
    _scrollView->OnBeginDrag(event);
}

void ZoomGestureHandler::OnEndDrag(engine::PointerEvent& event) {
    _dragCount--;
    if (_viewLocked) return;
    // A pinch lasts until the last finger goes; OnDrag handles the step from two fingers to one.
    // OnDisabled may end a drag that never began, hence the reset of a count below 0.
    if (_dragCount <= 0) {
        _zooming = false;
        _dragCount = 0;
    }
    if (_scrollView) _scrollView->OnEndDrag(event);
}

void ZoomGestureHandler::OnDrag(engine::PointerEvent& event) {
    if (_viewLocked) return;
    // Also catches a move to a point that starts in mid-drag. Each later movement tries again, and
    // the first one after the move begins the drag afresh.
    if (_heldBack || AutoScrolling) TakeHold(event);
    if (_heldBack) return;
    const auto& touches = engine::Input::Current().Touches();
    if (touches.size() == 2) {
        // Read before Pinch, which sets _zooming.
        const bool begins = !_zooming;
        Pinch(touches[0].Position, touches[1].Position);
        _scrollView->StopMovement();
        LimitPinch(event, begins);
        _lastEventData = event;
        return;
    }
    // After a pinch the scroll view gets an end and a new beginning, so its drag starts from this
    // event. _lastEventData is filled whenever Pinch has set _zooming, so it holds a value here.
    if (std::exchange(_zooming, false)) {
        _scrollView->OnEndDrag(*_lastEventData);
        _scrollView->OnBeginDrag(event);
    }
    _scrollView->OnDrag(event);
}

void ZoomGestureHandler::Pinch(Vector2 first, Vector2 second) {
    // At least one pixel, since later calls divide by _startDistance.
    const float distance = std::max(Distance(first, second), 1.0f);
    const Vector2 middle = (first + second) / 2;
    if (std::exchange(_zooming, true)) {
        // Begun 200 pixels apart at scale 0.5, fingers 300 apart give 0.75. With the default
        // limits and ratio the clamp runs from about 0.227 to 1.1.
        const float scale = distance / _startDistance * _startScale;
        ZoomAround(std::clamp(scale, MinScale / _overshootRatio, MaxScale * _overshootRatio), _zoomLocalPivot, middle);
        return;
    }
    // The first call only notes the start. Later ones hold the noted content point under the
    // middle of the fingers, so a pinch also carries the content along.
    _startScale = Scale().x;
    _startDistance = distance;
    _zoomLocalPivot = Content().ToLocal(middle).XY();
}

// What two fingers catch outside its limits comes back with them, or springs back after them.
void ZoomGestureHandler::LimitPinch(engine::PointerEvent& event, bool begins) {
    const Vector2 wanted = Content().AnchoredPosition();
    _scrollView->OnScroll(event);
    const Vector2 within = Content().AnchoredPosition(), beyond = wanted - within;
    const auto nearer = [](float now, float before) {
        return std::clamp(now, std::min(before, 0.0f), std::max(before, 0.0f));
    };
    // The overhang at the start is taken whole; afterwards each axis can only shrink towards 0.
    // From 40, a new 60 stays 40, 25 becomes 25 and is the next bound, and -10 becomes 0.
    _beyond = begins ? beyond : Vector2{nearer(beyond.x, _beyond.x), nearer(beyond.y, _beyond.y)};
    Content().SetAnchoredPosition(within + _beyond);
}

// Scales first, then moves the content by as much as the pivot has slipped from screenPoint.
// OnZoom fires in between, so its listeners see the new scale with the old position.
void ZoomGestureHandler::ZoomAround(float scale, Vector2 localPivot, Vector2 screenPoint) {
    SetScale({scale, scale});
    OnZoom.Fire();
    Content().SetPosition(Content().Position() + Vector3(screenPoint - Content().ToWorld(localPivot).XY()));
}

// Eases an overshot scale back, the slower the nearer it is.
void ZoomGestureHandler::OnFrame() {
    const float scale = Scale().x;
    if (_zooming || AutoScrolling || _viewLocked || (scale >= MinScale && scale <= MaxScale)) return;

    const float rest = scale < MinScale ? MinScale : MaxScale;
    const float furthest = scale < MinScale ? MinScale / _overshootRatio : MaxScale * _overshootRatio;
    const float way = rest - scale;
    // The way and the divisor share a sign, so the step is positive. With the default limits and
    // ratio, scale 1.05 in a frame of 0.02 s gives 0.02 * 3 * 0.75 * 0.5 = 0.0225, so 1.0275 is
    // next.
    const float step = Clock::Current().UnscaledDeltaTime() * 3 * (MaxScale - MinScale) * way / (rest - furthest);
    // The step shrinks with the way, so the last 1e-4 is jumped; a long frame cannot run past the
    // limit.
    const bool arrives = std::abs(way) <= step || std::abs(way) < 1e-4f;
    const Vector2 centre = _scrollView->Transform().ToWorld(_scrollView->Transform().Rect().Center()).XY();
    ZoomAround(arrives ? rest : scale + std::copysign(step, way), Content().ToLocal(centre).XY(), centre);
    if (_lockHorizontal) Content().SetLocalPosition({0, Content().LocalPosition().y, 0});
}

void ZoomGestureHandler::OnDisabled() {
    AutoScrolling = false;
    if (_lastEventData) OnEndDrag(*_lastEventData);
}

// ---- moves on request ----

// Where the content must lie, at that scale, for the point to be in the middle of the area.
Vector3 ZoomGestureHandler::PositionToCentre(Vector2 point, Vector2 scale, const engine::Transform& area) {
    // The new scale is set for a moment so that the transform itself tells where the point would
    // lie. Rect().Min() makes a content point local: 1000 units wide with a central pivot, 700
    // becomes 200.
    const Vector2 before = Scale();
    SetScale(scale);
    const Vector3 shownAt = Content().ToWorld(point + Content().Rect().Min());
    SetScale(before);
    // With the area's centre at 400, the content at 100 and the point shown at 250, the content
    // goes to 250.
    return area.ToWorld(area.Rect().Center()) + Content().Position() - shownAt;
}

void ZoomGestureHandler::RepositionToPoint(Vector2 point, float speed, Action onFinish) {
    RepositionToPointWithScale(point, Content().LocalScale(), speed, std::move(onFinish));
}

void ZoomGestureHandler::RepositionToPointWithScale(Vector2 point, Vector3 scale, float speed, Action onFinish) {
    BehaviourExtension::StartTask(*this, RepositionToPointTask(point, scale.XY(), speed, std::move(onFinish)),
                                  {_repositionTag});
}

void ZoomGestureHandler::RepositionToPointImmediately(Vector2 point) {
    Content().SetPosition(PositionToCentre(point, Scale(), _scrollView->Transform()));
}

void ZoomGestureHandler::StopAutoScrolling() {
    TaskManager::KillAllWithTag(_repositionTag);
    // A killed task does not reach its last line, which clears this flag, and drags would stay
    // held back.
    AutoScrolling = false;
}

Routine ZoomGestureHandler::RepositionToPointTask(Vector2 point, Vector2 scale, float speed, Action onFinish) {
    constexpr float PixelsPerScale = 1000;
    AutoScrolling = true;
    const Vector2 startScale = Scale();
    const Vector3 start = Content().Position();
    const Vector3 target = PositionToCentre(point, scale, _scrollView->Transform());
    // A change of scale counts as way too, so a zoom on the spot takes time: 0.5 to 1 on both axes
    // is about 707 pixels, or 0.7 s at a speed of 1000.
    const float length = std::max(Distance(start.XY(), target.XY()), PixelsPerScale * Distance(startScale, scale));
    const std::function<void(float)> show = [=, this](float phase) {
        SetScale(Lerp(startScale, scale, phase));
        Content().SetPosition(Lerp(start, target, phase));
    };
    if (speed <= 0 || length == 0) {
        show(1);
        Fire(onFinish);
    } else {
        co_yield Task::GenericTween(length / speed, show);
        // onFinish runs while AutoScrolling is still set, here and in the branch above.
        co_yield NextFrame{};
        Fire(onFinish);
        co_yield NextFrame{};
    }
    AutoScrolling = false;
}

Routine ZoomGestureHandler::RepositionContent(Vector2 targetScale, Vector2 targetPosition, Action finalizer) {
    const Vector2 startScale = Scale(), start = Content().Position().XY();
    const std::function<void(float)> show = [=, this](float phase) {
        SetScale(Lerp(startScale, targetScale, phase));
        Content().SetPosition(Lerp(start, targetPosition, phase));
    };
    // Sets the exact end, as the curve need not end at 1, and then applies the limits. It holds a
    // handle, since the component or its content may be gone by then.
    Task::Current().AddFinalizer([self = engine::Handle(this), show, finalizer] {
        if (!self || !self->_contentRectangle) return;
        show(1);
        self->ApplyLimits();
        Fire(finalizer);
    });
    const AnimationData& motion = UiAnimations::Instance().ProvinceZoomAnimation;
    const std::function<void(float)> step = [&](float phase) {
        show(std::clamp(motion.AnimationCurve.Evaluate(phase), 0.0f, 1.0f));
    };
    co_yield Task::GenericTween(motion.Duration, step);
}

void ZoomGestureHandler::ShowBounds(Rect bounds, bool adjustZoom, float widthScale, bool animated) {
    TaskManager::KillAllWithTag(_fitTag);
    const engine::Transform& area = _zoomBounds->Transform();
    Vector2 scale = Scale();
    // The tighter side decides: an area of 800 by 600 and a box of 400 by 200 with widthScale 1.5
    // give 600 / 200 = 3 and 800 / 600 = 1.33, so 1.33.
    if (adjustZoom)
        scale.x = scale.y = std::min(area.Size().y / bounds.Height, area.Size().x / (bounds.Width * widthScale));
    const Vector3 target = PositionToCentre(bounds.Center(), scale, area);
    if (animated) {
        BehaviourExtension::StartTask(*this, RepositionContent(scale, target.XY(), {}), {_fitTag});
        return;
    }
    SetScale(scale);
    Content().SetPosition(target);
    ApplyLimits();
}

// A desktop has no second finger.
void ZoomGestureHandler::OnScroll(engine::PointerEvent& event) {
    constexpr float ZoomPerUnit = 0.001f;
    OnPotentialDragInitialized.Fire();
    if (_viewLocked || AutoScrolling) return;
    if (_lockHorizontal) return _scrollView->OnScroll(event);
    Vector2 pivot;
    Content().ScreenToLocal(event.Position, pivot);
    // The exponent makes equal turns equal ratios: 100 units give about 1.105 times the scale, and
    // -100 undo that. Unlike a pinch, the wheel cannot overshoot.
    ZoomAround(std::clamp(Scale().x * std::exp(event.ScrollDelta.y * ZoomPerUnit), MinScale, MaxScale), pivot,
               event.Position);
    ApplyLimits();
}

// ---- the lock ----

void ZoomGestureHandler::SetLocked(bool locked) {
    _viewLocked = locked;
    _scrollView->Inertia = _scrollView->Horizontal = _scrollView->Vertical = !locked;
}

void ZoomGestureHandler::LockView() {
    TaskManager::KillAllWithTag(_fitTag);  // an unlocking that is still on its way would undo this lock
    // A second lock must not overwrite the place saved by the first.
    if (_viewLocked) return;
    StopAutoScrolling();
    _scaleBeforeLocking = Scale().x;
    _positionBeforeLocking = Content().Position().XY();
    _zooming = false;
    SetLocked(true);
}

void ZoomGestureHandler::UnlockView(bool animated, bool restorePositionAndScale) {
    TaskManager::KillAllWithTag(_fitTag);
    if (!_viewLocked || !_contentRectangle) return;
    const Vector2 scale{_scaleBeforeLocking, _scaleBeforeLocking};
    if (animated) {
        // The lock holds until the finalizer runs, so drags and the wheel cannot disturb the way
        // back.
        BehaviourExtension::StartTask(
            *this, RepositionContent(scale, _positionBeforeLocking, [this] { SetLocked(false); }), {_fitTag});
        return;
    }
    if (restorePositionAndScale) {
        SetScale(scale);
        Content().SetPosition(_positionBeforeLocking);
    }
    SetLocked(false);
}

}  // namespace morvik
