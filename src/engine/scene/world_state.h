#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "engine/scene/world.h"

// What the files of this folder share; nobody else includes it.

namespace morvik::engine {

class RoutineRunner {
public:
    static RoutineHandle Start(Component& owner, Routine routine);
    static void Stop(const RoutineHandle& routine);
    static void StopAll(Component& owner);

    void Step();  // those that wait for a frame, seconds, a load
    void StepEndOfFrame();

private:
    friend class RoutineHandle;
    struct Running;
    void Run(const std::shared_ptr<Running>& running);  // until it waits or ends
    void Sweep();

    std::vector<std::shared_ptr<Running>> _running;
};

struct World::State {
    struct Scene {
        std::string Name;
        Object* Root;  // hidden: its children are the scene's top-level objects
    };

    std::vector<Scene> Scenes;  // the first holds what survives all others
    std::string ActiveScene;
    RoutineRunner Routines;

    // Components come in when they are enabled and are dropped by the pass that finds them inactive.
    std::vector<Handle<Component>> ToStart;
    std::vector<Handle<Component>> Frame;
    std::vector<Handle<Component>> LateFrame;

    std::vector<std::function<void()>> EndOfFrame;
    static inline std::mutex PostedLock;  // threads that outlive a world may still post
    static inline std::vector<std::function<void()>> Posted;

    std::vector<Object*> DestroyedObjects;  // freed at the end of the frame
    std::vector<Component*> DestroyedComponents;

    static inline TreeListener* Listener = nullptr;

    Object& SceneRoot(const std::string& name);  // made when it is missing
    static Object* MakeSceneRoot();              // outside the world: nothing in it is active
    void DestroyScene(size_t index);
    void Enabled(Component& component);

    // The parts of a frame.
    static void RunPosted();
    void StartNewcomers();
    // False when some are inactive by now.
    static bool Step(const std::vector<Handle<Component>>& components, void (Component::*hook)());
    void DropInactive();
    void Free();
};

// Calls a hook of the object's active components that override it.
template <class Call>
void CallHooks(Object& object, Hook hook, const Call& call) {
    for (Component* component = object.FirstComponent(); component;) {
        Component* next = Object::NextComponent(*component);
        if (component->IsActive() && component->ActualType().Overrides(hook)) {
            RunGuarded([&] { call(*component); });
        }
        component = next;
    }
}

// All components of the subtree in tree order, as they are now. The hooks that are then called may change the tree.
std::vector<Handle<Component>> ComponentsBelow(const Object& object);

}  // namespace morvik::engine
