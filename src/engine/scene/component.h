#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/support/routine.h"
#include "engine/scene/fields.h"
#include "engine/scene/handle.h"

namespace morvik::engine {

class Transform;

// Names a routine that a component runs; stays valid, and says nothing more once the routine has ended.
class RoutineHandle {
public:
    RoutineHandle() = default;
    bool Running() const;

private:
    friend class RoutineRunner;
    std::weak_ptr<void> _running;
};

// A part of an object, with its behaviour in the hooks below. All hooks run inside the exception boundary: an error
// that escapes becomes a line of the engine's log and never reaches whoever activated the object.
//
// Activating an object, adding a component to an active one and copying a template run OnCreated and OnEnabled of the
// whole subtree before the call returns; deactivating runs OnDisabled and ends the routines. Methods may be called on a
// component whose object was never activated: it is filled before it is first shown.
class Component : public Entity {
public:
    static const ComponentType& Type();
    virtual const ComponentType& ActualType() const { return Type(); }

    Object& Owner() const { return *_owner; }  // the object; valid until the end of the frame of its destruction
    engine::Transform& Transform() const;
    const std::string& Name() const;  // the object's

    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    // Enabled, on an object that is active in the tree.
    bool IsActive() const { return _active; }

    // Runs the first step inside the call, then one a frame. The routine waits for what it yields: frames, seconds, the
    // end of the frame, another routine, a load. It is dropped when the component is disabled or destroyed,
    // and does not start on an inactive one: that is a line in the log.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();  // may be called from inside one of them

    // Another component of the same object, or none.
    template <class T>
    Found<T> Get() const;

protected:
    // In this order. Created once, at the first activation in the tree.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}  // before the first OnFrame
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}  // only when it was created

public:  // the engine looks at which of these a class overrides
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}  // after every OnFrame, all game tasks and all routines of the frame
    virtual void OnRectResized() {}
    virtual void OnChildrenChanged() {}  // one came, went, was shown, hidden or moved among its siblings
    virtual void OnScreenSizeChanged() {}
    virtual void OnAppPaused(bool) {}
    virtual void OnAppFocused(bool) {}
    virtual void OnAppQuit() {}

protected:
    virtual void OnBeforeParentChanged() {}
    virtual void OnParentChanged() {}
    virtual void OnCanvasChanged() {}  // other canvases may lie above it now
    virtual void OnFieldsChanged() {}  // keyframes or CopyFields() have written them

private:
    friend class Object;
    friend class Template;
    friend class World;
    friend class RoutineRunner;
    friend class AnimationPlayer;

    bool MayBeActive() const;
    void UpdateActive();
    void TellDestroyed();

    Object* _owner = nullptr;
    Component* _next = nullptr;  // of the same object
    bool _enabled = true;
    bool _created = false;
    bool _started = false;
    bool _active = false;
    bool _ending = false;  // from the start of its destruction on
    bool _hasRoutines = false;
    bool _inFrameLists = false;
};

// The component as an interface that its class implements, or none. A dynamic_cast searches the whole class; here each
// class is searched once, because the interface lies at the same place in all its components.
template <class T>
T* InterfaceOf(Component* component) {
    constexpr ptrdiff_t Unknown = PTRDIFF_MIN, Absent = PTRDIFF_MAX;
    static std::vector<ptrdiff_t> places;  // by class
    const uint32_t type = component->ActualType().Index();
    if (type >= places.size()) places.resize(type + 1, Unknown);
    ptrdiff_t& place = places[type];
    if (place == Unknown) {
        T* found = dynamic_cast<T*>(component);
        place = found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(component) : Absent;
    }
    return place == Absent ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(component) + place);
}

}  // namespace morvik::engine
