#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/event.h"
#include "engine/device/engine_log.h"
#include "engine/scene/object.h"

namespace morvik::engine {

// What the renderer wants to know of the tree. Told once for the top of a changed subtree.
class TreeListener {
public:
    virtual ~TreeListener() = default;
    virtual void Moved(Object& subtree) = 0;         // place, scale or rotation; not again until the matrix was read
    virtual void OrderChanged(Object& subtree) = 0;  // another parent or another place among its siblings
};

// All loaded scenes and the frame that moves them. One exists at a time; tests make a fresh one each.
//
// A frame: clocks and posted actions -> contacts, pointer and keys -> OnFrame -> game tasks and component routines ->
// keyframes -> OnLateFrame -> layout -> meshes -> drawing -> end of frame: waiting routines go on, destroyed objects
// are freed.
class World {
public:
    World();
    ~World();
    World(const World&) = delete;

    static World& Current();
    static int32_t Number();  // of the present world: 1 for the first

    void RunFrame();

    // Every run takes the same frames: what other threads would do beside them (loading, downloading) is waited for
    // where it is begun, and a scene loads one top-level object a frame.
    static inline bool Lockstep = false;

    // Stages for services that work between the hooks, in the order of the frame.
    Event<> Begin;
    Event<> Input;
    Event<> GameTasks;
    Event<> Motion;
    Event<> Layout;
    Event<> Draw;

    // Once, at that point of this frame or, when it has passed, of the next.
    void AtEndOfFrame(std::function<void()> action);
    // From any thread, whether or not there is a world: runs on the main thread at the start of the next frame.
    static void Post(std::function<void()> action);

    // In all loaded scenes.
    Found<Object> FindByTag(std::string_view tag) const;  // active ones only
    Found<Object> FindByName(std::string_view name) const;
    template <class T>
    Found<T> FindFirst() const {  // the first T, in tree order, hidden objects included
        for (Object* root : Roots()) {
            if (T* found = root->GetInDescendants<T>()) return Found<T>(found);
        }
        return nullptr;
    }
    std::vector<Object*> Roots() const;

    void Listen(TreeListener* listener);  // none: nobody; it must outlive the world or be taken back

    // Tells the components of all active objects.
    void PauseApp(bool paused);
    void FocusApp(bool focused);
    void QuitApp();
    void ResizeScreen();

private:
    friend class Object;
    friend class Component;
    friend class RoutineRunner;
    friend class Scenes;
    friend class Template;
    friend class Transform;
    struct State;
    std::unique_ptr<State> _state;
};

// Runs code that belongs to one object: whatever escapes is written to the engine's log as an "Exception" line that
// begins with the error's type name. True when nothing escaped.
template <class Action>
bool RunGuarded(const Action& action) {
    try {
        action();
        return true;
    } catch (...) {
        EngineLog::WriteCurrentException();
        return false;
    }
}

}  // namespace morvik::engine
