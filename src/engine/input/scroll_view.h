#pragma once

#include "core/support/event.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"

namespace morvik::engine {

MORVIK_ENUM(ScrollMovement, Unrestricted, Elastic, Clamped)

// Moves a content below a viewport with the pointer. Its handlers may be called by others that take the drags first.
// Others may also move or resize the content at any time: a drag goes on from there.
class ScrollView : public Component, public PotentialDragHandler, public DragHandler, public ScrollHandler {
public:
    // Units a second; a press only stops what the player has swung faster. What is slower moves on by less than a
    // finger's width in the fifth of a second between a look and the press.
    static constexpr float FastestForTaps = 600;

    Handle<Object> Content;
    Handle<Object> Viewport;  // none: its own rectangle
    bool Horizontal = true;
    bool Vertical = true;
    ScrollMovement Movement = ScrollMovement::Elastic;
    float Elasticity = 0.1f;  // seconds, about, for the way back
    bool Inertia = true;
    float DecelerationRate = 0.135f;  // what is left of the speed after a second
    float WheelSensitivity = 1;

    Vector2 Velocity() const { return _velocity; }  // units a second
    void StopMovement() { _velocity = {}; }
    bool Dragging() const { return _dragging; }

    // 0 left and bottom, 1 right and top.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    float VerticalPosition() const { return NormalizedPosition().y; }
    void SetVerticalPosition(float position) { SetNormalizedPosition({NormalizedPosition().x, position}); }
    float HorizontalPosition() const { return NormalizedPosition().x; }
    void SetHorizontalPosition(float position) { SetNormalizedPosition({position, NormalizedPosition().y}); }

    Event<Vector2> Changed;  // normalised position; once in a frame in which the content or the viewport changed

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;  // an event without movement puts the content within its bounds

    void OnLateFrame() override;

protected:
    void OnDisabled() override;

private:
    engine::Transform& View() const;
    Rect ContentRect() const;                 // in the view's space, and at least as large as it
    Vector2 WayBack(Vector2 movement) const;  // how far outside its bounds the content, moved so, would be
    void MoveContent(Vector2 movement);

    Vector2 _velocity;
    bool _dragging = false;
    bool _swung = false;  // by a drag, and not at rest since
    int32_t _dragPointer = 0;
    Vector2 _pointer;   // in the view, as the drag last saw it
    Vector2 _heldBack;  // by its bounds: how much further the pointer has gone than the content
    Vector2 _dragged;   // by the drag in this frame
    Rect _shownContent;
    Vector2 _shownView;

    COMPONENT(ScrollView, Component)
};

}  // namespace morvik::engine
