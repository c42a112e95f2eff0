/*
 * Turns presses, moves, releases, wheel turns and keys into events for components. The Inject
 * functions put things in queues; State::Run empties these, brings the touches up to date and
 * takes the fingers through Press, Move and Release, which find the receivers by hit testing.
 * Begin makes a finger live and Cancel ends it without a click, whether it was lost, pressed anew
 * or input was switched off. Receivers are kept as handles between steps, since a handler may
 * destroy objects.
 */
#include "engine/input/pointer.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <limits>
#include <string>
#include <utility>

#include "core/support/clock.h"
#include "core/support/text.h"
#include "engine/device/device.h"
#include "engine/input/button.h"
#include "engine/input/keyboard.h"
#include "engine/input/press.h"
#include "engine/input/scroll_view.h"
#include "engine/input/window.h"
#include "engine/scene/world_service.h"

namespace morvik::engine {

namespace {

// ---- delivery ----

template <class Handler>
Handler* ActiveHandler(Component* component) {
    // Null both for an inactive component and for one without the interface, so that callers need
    // a single test.
    return component->IsActive() ? InterfaceOf<Handler>(component) : nullptr;
}

// The object itself or the nearest ancestor that takes this kind of event.
template <class Handler>
Object* TakerOf(Object* object) {
    // A null object gives null, so a hit on nothing can be passed straight in.
    for (; object; object = object->Parent()) {
        for (Component* component = object->FirstComponent(); component;
             component = Object::NextComponent(*component)) {
            if (ActiveHandler<Handler>(component)) return object;
        }
    }
    return nullptr;
}

// A list that scrolls one way only leaves the drags across it to whatever around it takes them, if anything does.
Object* TakerOfDrag(Object* nearest, Vector2 way) {
    // Of two equal parts the vertical one wins. A drag by (3, 12) is not sideways: a list that
    // scrolls sideways only is passed over, and a vertical list around it takes the drag.
    const bool sideways = std::abs(way.x) > std::abs(way.y);
    for (Object* taker = nearest; taker; taker = TakerOf<DragHandler>(taker->Parent())) {
        const ScrollView* const list = taker->Get<ScrollView>();
        if (!list || !list->IsActive() || (sideways ? list->Horizontal : list->Vertical)) return taker;
    }
    // Nobody around scrolls that way, so the first taker keeps the drag after all.
    return nearest;
}

// To all handlers of exactly this object. One that is destroyed by the handler before it is left out.
template <class Handler>
void Deliver(const Handle<Object>& target, void (Handler::*hook)(PointerEvent&), PointerEvent& event) {
    if (!target) return;
    for (Component* component = target->FirstComponent(); component; component = Object::NextComponent(*component)) {
        if (auto* handler = ActiveHandler<Handler>(component)) RunGuarded([&] { (handler->*hook)(event); });
    }
}

template <class Handler>
bool DeliverUpwards(Object& target, void (Handler::*hook)(PointerEvent&), PointerEvent& event) {
    Object* taker = TakerOf<Handler>(&target);
    if (taker) Deliver(taker, hook, event);
    return taker != nullptr;
}

// In pixels; the same length on every screen, since fingers are.
float DragThreshold() { return 10 * std::max(Device::Current().DotsPerInch / 160, 1.0f); }

constexpr float LongestDeafFrame = 0.1f;

// The same code as escape, so that one queue of typed characters serves both the keyboard and the
// back key.
constexpr char32_t Back = Keyboard::Escape;

}  // namespace

struct Input::State {
    struct Finger {
        // What Touches() reports. Event.Position stays behind it until Move delivers the
        // difference.
        Touch Seen;
        Vector2 PressPosition;
        bool Live = false;     // its events are delivered
        bool Unheard = false;  // it came while nobody listened: it may still become a drag
        bool Lost = false;
        // One event serves from Begin to Cancel and goes to handlers by reference, so what a
        // handler changes in it is still there for the later ones.
        PointerEvent Event;
        // Settled at the press; a release clicks only if it finds the same one.
        Handle<Object> ClickTaker;
        std::vector<Handle<Object>> Entered;  // the object under it, and all above that
    };

    struct Gesture {
        enum { Press, Move, Release, Loss } What;  // a loss is a release without a click
        int32_t Finger;
        Vector2 Position;
    };

    explicit State(const Input& input) : _input(input) {}

    void Run() {
        // The time since the last frame passed before Deafen was called, so the first frame takes
        // nothing off. Later ones take at most LongestDeafFrame: of 0.5 s, a frame that hangs for
        // 2 s leaves 0.4 s.
        const float passed = std::exchange(NewlyDeaf, false) ? 0 : Clock::Current().UnscaledDeltaTime();
        DeafSeconds -= std::min(passed, LongestDeafFrame);
        ReadWindowEvents();
        ReadKeys();
        ReadGestures();
        // The touches are up to date when the first handler looks at them.
        Touches.clear();
        for (const Finger& finger : Fingers) Touches.push_back(finger.Seen);
        // Press works at the press position and Move then catches up with the latest one, so a
        // finger that came and moved within one frame gets both. Release goes last to act where
        // the finger ended. Handlers that inject gestures add to the queue, not to Fingers, so the
        // references hold.
        for (Finger& finger : Fingers) {
            if (!_input.On || finger.Lost) Cancel(finger);
            if (finger.Seen.State == Touch::Phase::Began) Press(finger);
            Move(finger);
            if (finger.Seen.State == Touch::Phase::Ended) Release(finger);
        }
        // Emptied even while input is off, or old turns would arrive once it is on again.
        const Vector2 wheel = std::exchange(Wheel, {});
        WheelTurned = wheel != Vector2() && _input.On;
        if (WheelTurned) {
            PointerEvent event{.Position = PointerPosition, .ScrollDelta = wheel};
            event.Hit = _input.Hit(PointerPosition);
            if (event.Hit) DeliverUpwards(*event.Hit, &ScrollHandler::OnScroll, event);
        }
    }

    void ReadKeys() {
        BackPressed = false;
        const std::string typed = std::exchange(Typed, {});
        for (size_t position = 0; position < typed.size();) {
            const char32_t character = NextCharacter(typed, position);
            // An open keyboard takes escape for itself. Of two escapes in one frame the first
            // closes it and the second counts as back.
            if (!Keyboard::Type(character) && character == Back) BackPressed = true;
        }
        PressedKeys.reset();
        for (const auto& [key, down] : std::exchange(KeyChanges, {})) {
            // Pressed lasts for this frame even if the key is released within it; held follows the
            // last change.
            if (down && !Keyboard::IsOpen()) PressedKeys.set(key);
            HeldKeys.set(key, down && !Keyboard::IsOpen());
        }
    }

    // A finger is pressed or released at most once a frame; what comes after that waits for the next one.
    void ReadGestures() {
        // An ended finger stays for one frame, so that its end can be seen in Touches().
        std::erase_if(Fingers, [](const Finger& finger) { return finger.Seen.State == Touch::Phase::Ended; });
        for (Finger& finger : Fingers) finger.Seen.State = Touch::Phase::Stationary;
        size_t waiting = 0;
        // Press, release and press of one finger, all queued at once, take three frames: the
        // release waits because the finger has just begun, and the second press waits behind it.
        // The loop copies the gesture because the queue is packed in place, in its old order.
        for (const Gesture gesture : Gestures) {
            if (!Read(gesture, std::span(Gestures).first(waiting))) Gestures[waiting++] = gesture;
        }
        Gestures.resize(waiting);
    }

    bool Read(const Gesture& gesture, std::span<const Gesture> waiting) {
        const auto finger = std::ranges::find(Fingers, gesture.Finger, [](const Finger& f) { return f.Seen.Finger; });
        const bool known = finger != Fingers.end();
        const bool changed =
            known && (finger->Seen.State == Touch::Phase::Began || finger->Seen.State == Touch::Phase::Ended);
        // False means that the gesture must wait. A move may join a press in the same frame, but
        // not overtake a waiting gesture of its own finger.
        if ((changed && gesture.What != Gesture::Move) ||
            std::ranges::find(waiting, gesture.Finger, &Gesture::Finger) != waiting.end()) {
            return false;
        }
        const bool lifted = gesture.What == Gesture::Release || gesture.What == Gesture::Loss;
        // Releases carry no real position, so they must not move the pointer.
        if (!lifted && gesture.Finger == 0) PointerPosition = gesture.Position;
        if (gesture.What == Gesture::Press) {
            Finger& pressed = known ? *finger : Fingers.emplace_back();  // known: its release was lost
            pressed.Seen = {gesture.Finger, gesture.Position, Touch::Phase::Began};
            pressed.PressPosition = gesture.Position;
        } else if (known && finger->Seen.State != Touch::Phase::Ended) {
            if (lifted) {
                finger->Seen.State = Touch::Phase::Ended;
                if (gesture.What == Gesture::Loss) finger->Lost = true;
            } else if (finger->Seen.Position != gesture.Position) {
                finger->Seen.Position = gesture.Position;
                // A finger that has just begun stays so, or Run would miss its press.
                if (!changed) finger->Seen.State = Touch::Phase::Moved;
            }
        }
        return true;
    }

    void Press(Finger& finger) {
        // The record may still be live from a press whose release was lost; that one gets its up,
        // end of drag and exits first.
        Cancel(finger);
        // The finger is then neither live nor unheard, so it stays without effect until it is
        // pressed again.
        if (!_input.On) return;
        finger.Unheard = _input.IsDeaf(finger.PressPosition);
        if (!finger.Unheard) Begin(finger, true);
    }

    void Begin(Finger& finger, bool mayClick) {
        finger.Live = true;
        finger.Unheard = false;
        // Before the hit test, which therefore sees whatever the listeners change.
        PointerGoesDown().Fire();
        PointerEvent& event = finger.Event;
        // Begins at the press position even when Move calls this late. Pressed at (100, 100) and
        // now at (100, 130), the finger then has a way of (0, 30) for Move to deliver.
        event = {.Pointer = finger.Seen.Finger,
                 .Position = finger.PressPosition,
                 .PressPosition = finger.PressPosition,
                 .EligibleForClick = mayClick};
        Object* hit = _input.Hit(event.Position);
        event.Hit = hit;
        finger.ClickTaker = TakerOf<PointerClickHandler>(hit);
        // Whoever is pressed will get the up. An object that takes only clicks or only ups is
        // therefore found too, in this order.
        event.Pressed = TakerOf<PointerDownHandler>(hit);
        if (!event.Pressed) event.Pressed = finger.ClickTaker;
        if (!event.Pressed) event.Pressed = TakerOf<PointerUpHandler>(hit);
        event.Dragged = TakerOf<DragHandler>(hit);
        StopLists(hit, event);
        // A finger that can no longer click must not make a button look pressed; what is pressed
        // and dragged alike, as a slider may be, keeps both. A handler that clears the flag in
        // StopLists has the same effect.
        if (!event.EligibleForClick && event.Pressed != event.Dragged) event.Pressed = {};
        Enter(finger, hit);
        Deliver(event.Pressed, &PointerDownHandler::OnPointerDown, event);
        if (event.Dragged && event.Dragged->Get<ScrollView>()) return;  // has heard of it
        Deliver(event.Dragged, &PotentialDragHandler::OnPotentialDrag, event);
    }

    // All that the finger lies on, not only the nearest: a running list carries others, and sliders.
    static void StopLists(Object* hit, PointerEvent& event) {
        for (Object* above = hit; above; above = above->Parent()) {
            if (above->Get<ScrollView>()) {
                Deliver(above, &PotentialDragHandler::OnPotentialDrag, event);
            }
        }
    }

    void Move(Finger& finger) {
        // The threshold grows with the density of the screen: 20 pixels at 320 dots per inch, and
        // never below 10.
        if (finger.Unheard && Distance(finger.Seen.Position, finger.PressPosition) >= DragThreshold()) {
            Begin(finger, false);
        }
        PointerEvent& event = finger.Event;
        // A resting finger is not tested again: objects that move beneath it get no enter or exit
        // until it moves.
        if (!finger.Live || event.Position == finger.Seen.Position) return;
        event.Delta = finger.Seen.Position - event.Position;
        event.Position = finger.Seen.Position;
        Object* hit = _input.Hit(event.Position);
        event.Hit = hit;
        Enter(finger, hit);
        if (!event.Dragged) return;
        if (!event.Dragging) {
            if (event.UseDragThreshold && Distance(event.Position, event.PressPosition) < DragThreshold()) return;
            event.Dragging = true;
            // The direction is judged by the whole way since the press, not by the last step.
            Object* taker = TakerOfDrag(event.Dragged.Get(), event.Position - event.PressPosition);
            const bool isNew = taker != event.Dragged.Get() && !taker->Get<ScrollView>();  // lists have heard of it
            event.Dragged = taker;
            if (isNew) Deliver(event.Dragged, &PotentialDragHandler::OnPotentialDrag, event);
            // Once something else is dragged, the pressed object gets its up early and the click
            // is off. Pressed is emptied before the delivery, so that Cancel sends no second up.
            if (event.Pressed != event.Dragged) {
                event.EligibleForClick = false;
                Deliver(std::exchange(event.Pressed, {}), &PointerUpHandler::OnPointerUp, event);
            }
            // The drag begins where the finger was pressed, and the way up to the threshold is not
            // lost. From (50, 50) to (50, 62), OnBeginDrag sees (50, 50) with no delta, then
            // OnDrag sees (50, 62) with a delta of (0, 12).
            const Vector2 position = std::exchange(event.Position, event.PressPosition);
            event.Delta = {};
            Deliver(event.Dragged, &DragHandler::OnBeginDrag, event);
            event.Position = position;
            event.Delta = position - event.PressPosition;
        }
        Deliver(event.Dragged, &DragHandler::OnDrag, event);
    }

    void Release(Finger& finger) {
        if (!finger.Live) return;
        PointerEvent& event = finger.Event;
        event.Delta = {};
        // Tested anew, since the scene may have changed while the finger rested.
        Object* hit = _input.Hit(event.Position);
        event.Hit = hit;
        // Decided before the up is delivered, so that a change of scene by its handler does not
        // matter here. EligibleForClick is read after it, so that handler can still prevent the
        // click.
        const bool click = finger.ClickTaker && TakerOf<PointerClickHandler>(hit) == finger.ClickTaker.Get();
        Deliver(event.Pressed, &PointerUpHandler::OnPointerUp, event);
        if (click && event.EligibleForClick && _input.On) {
            Deliver(finger.ClickTaker, &PointerClickHandler::OnPointerClick, event);
        }
        // It has had its up; Cancel is left with the end of the drag and the exits.
        event.Pressed = {};
        Cancel(finger);
    }

    // In the next frame: a handler may ask for it.
    void LetGo() {
        // Gestures not yet read are dropped as well. Later moves of a lost finger find no record
        // and do nothing until it is pressed again.
        Gestures.clear();
        for (const Finger& finger : Fingers) Gestures.push_back({Gesture::Loss, finger.Seen.Finger, {}});
    }

    // Ends what was begun, without a click.
    void Cancel(Finger& finger) {
        finger.Unheard = false;
        // Makes a second call harmless: Run comes here in each frame while input is off.
        if (!std::exchange(finger.Live, false)) return;
        PointerEvent& event = finger.Event;
        event.EligibleForClick = false;
        Deliver(std::exchange(event.Pressed, {}), &PointerUpHandler::OnPointerUp, event);
        if (event.Dragging) Deliver(event.Dragged, &DragHandler::OnEndDrag, event);
        event.Dragging = false;
        Enter(finger, nullptr);
    }

    // Tells the objects that the finger has left or come to.
    void Enter(Finger& finger, Object* hit) {
        // A handle, because an exit handler may destroy the object that was hit.
        const Handle<Object> top(hit);
        for (Handle<Object>& entered : finger.Entered) {
            // The object hit and its ancestors remain entered. From one button to its neighbour in
            // the same panel, the first gets an exit and the second an enter, while the panel
            // hears nothing.
            if (!entered || (top && top->IsPartOf(*entered))) continue;
            Deliver(std::exchange(entered, {}), &PointerExitHandler::OnPointerExit, finger.Event);
        }
        std::erase(finger.Entered, Handle<Object>());
        for (Object* above = top.Get(); above; above = above->Parent()) {
            // What is above an entered object was entered along with it, so the climb can end
            // here.
            if (std::ranges::find(finger.Entered, Handle<Object>(above)) != finger.Entered.end()) break;
            finger.Entered.emplace_back(above);
            Deliver(above, &PointerEnterHandler::OnPointerEnter, finger.Event);
        }
    }

    std::vector<Finger> Fingers;
    std::vector<Touch> Touches;
    Vector2 PointerPosition;
    bool BackPressed = false;
    bool WheelTurned = false;
    std::bitset<256> HeldKeys, PressedKeys;
    // Below 0: for so long it has listened again.
    float DeafSeconds = std::numeric_limits<float>::lowest();
    bool NewlyDeaf = false;  // since the last frame

    // What hands did since the last frame.
    std::vector<Gesture> Gestures;
    Vector2 Wheel;
    std::string Typed;
    std::vector<std::pair<uint8_t, bool>> KeyChanges;

private:
    const Input& _input;
};

class InputService : public WorldService<InputService> {
public:
    static constexpr auto Stage = &World::Input;
    void Run() { Hands._state->Run(); }
    Input Hands;
};

// Made at the first call and shared by all worlds.
Event<>& PointerGoesDown() {
    static Event<> event;
    return event;
}

// The state keeps a reference to this Input, which must therefore stay where it is.
Input::Input() : _state(std::make_unique<State>(*this)) {}
// Defined here because State is complete only in this file.
Input::~Input() = default;

Input& Input::Current() { return InputService::Current().Hands; }

const std::vector<Touch>& Input::Touches() const { return _state->Touches; }

Vector2 Input::PointerPosition() const { return _state->PointerPosition; }

bool Input::PrimaryButton() const {
    // An ended finger is still listed for a frame, but no longer counts as down.
    return std::ranges::any_of(
        _state->Touches, [](const Touch& touch) { return touch.Finger == 0 && touch.State != Touch::Phase::Ended; });
}

bool Input::BackPressed() const { return _state->BackPressed; }

// Through an unsigned byte, since a negative char would be outside the 256 bits.
bool Input::KeyDown(char key) const { return _state->HeldKeys.test(static_cast<uint8_t>(key)); }

bool Input::WheelTurned() const { return _state->WheelTurned; }
bool Input::KeyPressed(char key) const { return _state->PressedKeys.test(static_cast<uint8_t>(key)); }

void Input::LetGoOfFingers() { _state->LetGo(); }

void Input::Deafen(float seconds) {
    // A shorter time does not cut a longer one: with 2 s left, Deafen(1) changes nothing but the
    // next frame's count.
    _state->DeafSeconds = std::max(_state->DeafSeconds, seconds);
    _state->NewlyDeaf = true;
}

bool Input::IsDeaf() const { return _state->DeafSeconds > 0; }

bool Input::IsDeaf(Vector2 screenPoint) const {
    if (IsDeaf()) return true;
    const Object* const taker = TakerOf<PointerClickHandler>(Hit(screenPoint));
    const Button* const button = taker ? taker->Get<Button>() : nullptr;
    // The count runs on below zero. With SecondsToLookLonger at 1, a button stays deaf until the
    // count reaches -1, a second after everything else listens again.
    return button && _state->DeafSeconds > -button->SecondsToLookLonger;
}

// Goes straight to the handlers: neither the fingers' records nor deafness nor the hit test has a
// say.
bool Input::Send(Object& target, Kind kind, PointerEvent& event) {
    switch (kind) {
        case Kind::Down: return DeliverUpwards(target, &PointerDownHandler::OnPointerDown, event);
        case Kind::Up: return DeliverUpwards(target, &PointerUpHandler::OnPointerUp, event);
        case Kind::Click: return DeliverUpwards(target, &PointerClickHandler::OnPointerClick, event);
        case Kind::Enter: return DeliverUpwards(target, &PointerEnterHandler::OnPointerEnter, event);
        case Kind::Exit: return DeliverUpwards(target, &PointerExitHandler::OnPointerExit, event);
        case Kind::PotentialDrag: return DeliverUpwards(target, &PotentialDragHandler::OnPotentialDrag, event);
        case Kind::BeginDrag: return DeliverUpwards(target, &DragHandler::OnBeginDrag, event);
        case Kind::Drag: return DeliverUpwards(target, &DragHandler::OnDrag, event);
        case Kind::EndDrag: return DeliverUpwards(target, &DragHandler::OnEndDrag, event);
        case Kind::Scroll: return DeliverUpwards(target, &ScrollHandler::OnScroll, event);
    }
    return false;
}

void Input::InjectPress(Vector2 position, int32_t finger) {
    _state->Gestures.push_back({State::Gesture::Press, finger, position});
}

void Input::InjectMove(Vector2 position, int32_t finger) {
    _state->Gestures.push_back({State::Gesture::Move, finger, position});
}

// The empty position is never used, because the finger ends where it was last seen.
void Input::InjectRelease(int32_t finger) { _state->Gestures.push_back({State::Gesture::Release, finger, {}}); }

// Queued among the typed text, so that it keeps its place in the order of keys.
void Input::InjectBack() { AppendCharacter(_state->Typed, Back); }

// Several turns within a frame add up to one scroll event.
void Input::InjectWheel(Vector2 delta) { _state->Wheel += delta; }

void Input::InjectText(std::string_view text) { _state->Typed += text; }

void Input::InjectKey(char key, bool down) { _state->KeyChanges.emplace_back(static_cast<uint8_t>(key), down); }

}  // namespace morvik::engine
