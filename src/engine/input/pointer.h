#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "core/support/vectors.h"
#include "engine/scene/object.h"

namespace morvik::engine {

// One finger's, or the mouse's, way from press to release.
struct PointerEvent {
    int32_t Pointer = 0;  // finger number; the mouse is 0
    Vector2 Position;     // screen pixels, lower left origin
    Vector2 PressPosition;
    Vector2 Delta;           // since the last event
    Vector2 ScrollDelta;     // the wheel's: units of the canvas, upwards and to the right
    Handle<Object> Pressed;  // what took the press
    Handle<Object> Dragged;  // what takes the drag, once it begins
    Handle<Object> Hit;      // the topmost object under the pointer
    bool Dragging = false;
    bool EligibleForClick = true;
    bool UseDragThreshold = true;  // false, set at the press: every movement is a drag
};

// Implemented by components. An event goes to the topmost object that is hit or to its nearest ancestor with a handler;
// every handler of that object is called, disabled components excepted. As on a phone, there is no pointer before the
// press: enter comes with it, exit when the finger leaves or is lifted, and both are told to all ancestors.
//
// A release reaches the pressed object wherever it happens; a click needs press and release over the same object. A
// drag begins, at the place of the press, once the pointer has left a small threshold. When another object than the
// pressed one takes it, as a scrolled list takes it from its rows, the pressed one is released and gets no click.
//
// Every list that the finger lies on is told of the potential drag before anything is pressed. One that runs comes to
// rest and takes the click away; what would then get neither click nor drag is not pressed at all.
class PointerDownHandler {
public:
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
class PointerUpHandler {
public:
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
class PointerClickHandler {
public:
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
class PointerEnterHandler {
public:
    virtual ~PointerEnterHandler() = default;
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
class PointerExitHandler {
public:
    virtual ~PointerExitHandler() = default;
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
class PotentialDragHandler {  // at the press, before anybody knows whether it becomes a drag
public:
    virtual ~PotentialDragHandler() = default;
    virtual void OnPotentialDrag(PointerEvent& event) = 0;
};
class DragHandler {
public:
    virtual ~DragHandler() = default;
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnEndDrag(PointerEvent&) {}
};
class ScrollHandler {  // the mouse's wheel
public:
    virtual ~ScrollHandler() = default;
    virtual void OnScroll(PointerEvent& event) = 0;
};

struct Touch {
    int32_t Finger = 0;
    Vector2 Position;
    enum class Phase : uint8_t { Began, Moved, Stationary, Ended } State = Phase::Began;
};

// All that the player's hands do. Real input and injected input take the same way.
class Input {
public:
    static Input& Current();
    ~Input();

    // A pressed mouse button counts as one finger. Each is seen for a frame at least, and for one more when it is up.
    const std::vector<Touch>& Touches() const;
    Vector2 PointerPosition() const;  // the mouse's or the first finger's
    bool PrimaryButton() const;
    bool BackPressed() const;         // in this frame: the back key, escape on a desktop
    bool KeyDown(char key) const;     // held: 'T'; for developers' tools. Not while text is entered
    bool KeyPressed(char key) const;  // in this frame
    bool WheelTurned() const;         // in this frame

    // Off: no component gets pointer events any more; what is pressed is released, without a click. The questions above
    // are answered all the same.
    bool On = true;

    // In the next frame all that is pressed is released, without a click, and nobody hears of these fingers until they
    // are pressed again.
    void LetGoOfFingers();

    // For so long no press begins: one that tries is lost with its release and its click, while what is held already
    // goes on. A swipe is meant for what it moves: once the finger has gone as far as a drag, it is one. The time
    // starts with the next frame, and no frame counts for more than a tenth of a second: nobody sees anything while a
    // slow one is made.
    void Deafen(float seconds);
    bool IsDeaf() const;
    bool IsDeaf(Vector2 screenPoint) const;  // there, where a button may want a longer look (SecondsToLookLonger)

    // What a pointer would hit: the topmost first. Masks, groups, hit tests and canvas orders count.
    std::vector<Object*> HitAll(Vector2 screenPoint) const;
    Object* Hit(Vector2 screenPoint) const;

    // From code: delivers one event to an object's nearest handler. True when there was one.
    enum class Kind { Down, Up, Click, Enter, Exit, PotentialDrag, BeginDrag, Drag, EndDrag, Scroll };
    bool Send(Object& target, Kind kind, PointerEvent& event);

    // As if by hand, for tests, scripts and tools; takes effect in the next frame. When a finger is pressed and
    // released before a frame, the release waits for the frame after.
    void InjectPress(Vector2 position, int32_t finger = 0);
    void InjectMove(Vector2 position, int32_t finger = 0);
    void InjectRelease(int32_t finger = 0);
    void InjectBack();
    void InjectWheel(Vector2 delta);
    void InjectText(std::string_view text);  // "\b" deletes, "\n" is the return key
    void InjectKey(char key, bool down);

private:
    friend class InputService;
    Input();
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace morvik::engine
