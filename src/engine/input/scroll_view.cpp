#include "engine/input/scroll_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/support/clock.h"
#include "engine/engine.h"
#include "engine/input/button.h"
#include "engine/scene/field_types.h"

namespace morvik::engine {

COMPONENT_FIELDS(ScrollView) = {
    FIELD(Content),    OPTIONAL_FIELD(Viewport), FIELD(Horizontal),       FIELD(Vertical),         FIELD(Movement),
    FIELD(Elasticity), FIELD(Inertia),           FIELD(DecelerationRate), FIELD(WheelSensitivity),
};

namespace {

// How far the content may be seen to leave its bounds when it is pulled that far: ever less, never a whole view.
float Stretch(float pull, float viewSize) {
    return viewSize > 0 ? std::copysign((1 - 1 / (std::abs(pull) * 0.55f / viewSize + 1)) * viewSize, pull) : 0;
}

// How far it was pulled when it is seen to be that far outside. No finger pulls it out of sight: from there, where only
// others can have moved it, it comes back into it.
float Pull(float stretch, float viewSize) {
    const float rest = viewSize > 0 ? 1 - std::abs(stretch) / viewSize : 0;
    return rest > 0.02f ? std::copysign((1 / rest - 1) * viewSize / 0.55f, stretch) : stretch;
}

// One step of a critically damped spring, whatever the length of the frame: x(t) = (x + (v + wx) t) e^-wt.
void Spring(float& distance, float& velocity, float seconds, float dt) {
    const float w = 2 / std::max(seconds, 0.001f), pull = velocity + w * distance, rest = std::exp(-w * dt);
    distance = (distance + pull * dt) * rest;
    velocity = (velocity - w * pull * dt) * rest;
    if (std::abs(distance) < 0.01f && std::abs(velocity) < 1) distance = velocity = 0;
}

}  // namespace

Transform& ScrollView::View() const { return Viewport ? Viewport->Transform() : Transform(); }

Rect ScrollView::ContentRect() const {
    const engine::Transform& content = Content->Transform();
    const std::array<Vector3, 4> corners = content.WorldCorners();
    Rect rect = Rect::FromMinMax(View().ToLocal(corners[0]).XY(), View().ToLocal(corners[2]).XY());
    // What is smaller than the view rests where its pivot says.
    const Vector2 gap = View().Size() - rect.Size();
    if (gap.x > 0) rect = {rect.X - gap.x * content.Pivot().x, rect.Y, View().Size().x, rect.Height};
    if (gap.y > 0) rect = {rect.X, rect.Y - gap.y * content.Pivot().y, rect.Width, View().Size().y};
    return rect;
}

Vector2 ScrollView::WayBack(Vector2 movement) const {
    if (Movement == ScrollMovement::Unrestricted) return {};
    const Rect view = View().Rect(), content = ContentRect();
    const auto way = [](float viewMin, float viewMax, float contentMin, float contentMax) {
        const float gap = contentMin > viewMin ? viewMin - contentMin : std::max(viewMax - contentMax, 0.0f);
        return std::abs(gap) > 0.001f ? gap : 0;
    };
    return {Horizontal ? way(view.XMin(), view.XMax(), content.XMin() + movement.x, content.XMax() + movement.x) : 0,
            Vertical ? way(view.YMin(), view.YMax(), content.YMin() + movement.y, content.YMax() + movement.y) : 0};
}

void ScrollView::MoveContent(Vector2 movement) {
    engine::Transform& content = Content->Transform();
    content.SetAnchoredPosition(content.AnchoredPosition() + movement);
}

// ---- position ----

Vector2 ScrollView::NormalizedPosition() const {
    if (!Content) return {};
    const Rect view = View().Rect(), content = ContentRect();
    const auto share = [](float viewMin, float contentMin, float hidden) {
        return hidden > 0.001f ? (viewMin - contentMin) / hidden : viewMin > contentMin ? 1.0f : 0.0f;
    };
    return {share(view.X, content.X, content.Width - view.Width),
            share(view.Y, content.Y, content.Height - view.Height)};
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    if (!Content) return;
    const Rect view = View().Rect(), content = ContentRect();
    const Vector2 movement = view.Min() - position * (content.Size() - view.Size()) - content.Min();
    if (std::abs(movement.x) > 0.01f) {
        MoveContent({movement.x, 0});
        _velocity.x = 0;
    }
    if (std::abs(movement.y) > 0.01f) {
        MoveContent({0, movement.y});
        _velocity.y = 0;
    }
}

// ---- pointer ----

// Who stops a running list has not seen yet what comes to lie under his finger.
void ScrollView::OnPotentialDrag(PointerEvent& event) {
    if (std::exchange(_swung, false) && Length(_velocity) > FastestForTaps) event.EligibleForClick = false;
    _velocity = {};
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!IsActive() || !Content) return;
    View().ScreenToLocal(event.Position, _pointer);
    _heldBack = {};
    _dragPointer = event.Pointer;
    _dragging = true;
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!IsActive() || !Content) return;
    if (!_dragging) OnBeginDrag(event);  // another finger let go
    if (event.Pointer != _dragPointer) return;
    const Vector2 size = View().Size();
    const bool elastic = Movement == ScrollMovement::Elastic;
    if (elastic) {  // it goes on from where it is seen, whatever has brought it outside its bounds
        const Vector2 back = WayBack({});
        _heldBack = back - Vector2{Pull(back.x, size.x), Pull(back.y, size.y)};
    }
    Vector2 pointer;
    View().ScreenToLocal(event.Position, pointer);
    Vector2 wanted = pointer - std::exchange(_pointer, pointer) + _heldBack;
    if (!Horizontal) wanted.x = 0;
    if (!Vertical) wanted.y = 0;
    const Vector2 back = WayBack(wanted);
    Vector2 movement = wanted + back;
    if (elastic) movement -= {Stretch(back.x, size.x), Stretch(back.y, size.y)};
    MoveContent(movement);
    _heldBack = wanted - movement;
    _swung = true;
    _dragged += movement;
}

void ScrollView::OnEndDrag(PointerEvent& event) {
    if (event.Pointer == _dragPointer) _dragging = false;
}

void ScrollView::OnScroll(PointerEvent& event) {
    if (!IsActive() || !Content) return;
    Vector2 movement = event.ScrollDelta * -WheelSensitivity;
    if (!Vertical) movement = {Horizontal ? movement.x - movement.y : 0, 0};
    if (!Horizontal) movement.x = 0;
    MoveContent(movement);
    MoveContent(WayBack({}));
}

// ---- on its own ----

void ScrollView::OnLateFrame() {
    if (!Content) return;
    const float dt = Clock::Current().UnscaledDeltaTime();
    const Vector2 dragged = std::exchange(_dragged, {});
    if (!Horizontal && !Vertical) _dragging = false;  // locked, and not told when the finger is lifted
    // It does not begin to spring back under a finger, whose tap or long press would miss what it is meant for.
    const bool held = _velocity == Vector2() && !Input::Current().Touches().empty();
    if (_dragging) {
        if (Inertia && dt > 0) _velocity = Lerp(_velocity, dragged / dt, std::min(dt * 10, 1.0f));
    } else if (const Vector2 back = held ? Vector2() : WayBack({}); back != Vector2() || _velocity != Vector2()) {
        const auto step = [&](float way, float& velocity) {
            if (way != 0 && Movement == ScrollMovement::Elastic) {
                float distance = -way;
                Spring(distance, velocity, Elasticity, dt);
                return distance + way;
            }
            velocity = Inertia ? velocity * std::pow(DecelerationRate, dt) : 0;
            if (std::abs(velocity) < 1) velocity = 0;
            return velocity * dt;
        };
        Vector2 movement{step(back.x, _velocity.x), step(back.y, _velocity.y)};
        if (Movement == ScrollMovement::Clamped) {
            const Vector2 stop = WayBack(movement);
            if (stop.x != 0) _velocity.x = 0;
            if (stop.y != 0) _velocity.y = 0;
            movement += stop;
        }
        MoveContent(movement);
    } else {
        _swung = false;
    }
    const Rect content = ContentRect();
    if (content == _shownContent && View().Size() == _shownView) return;
    _shownContent = content;
    _shownView = View().Size();
    Changed.Fire(NormalizedPosition());
}

void ScrollView::OnDisabled() {
    _dragging = false;
    _velocity = {};
}

void RegisterInputTypes() {
    ComponentType::Register<Button>();
    ComponentType::Register<ScrollView>();
}

}  // namespace morvik::engine
