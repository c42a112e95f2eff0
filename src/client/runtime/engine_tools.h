#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "core/support/routine.h"
#include "core/support/vectors.h"
#include "engine/drawing/texture.h"
#include "engine/scene/object.h"
#include "engine/scene/world.h"

namespace morvik {

class EngineTools {
public:
    // The instance in the holder; else the first T of the loaded scenes; else a new one on an object of its own that
    // survives all scenes.
    template <class T>
    static T& EnsureSingleton(engine::Handle<T>& holder) {
        if (!holder) holder = engine::World::Current().FindFirst<T>();
        if (!holder) {
            // The holder is filled before T's own hooks look for the instance.
            engine::Object& object = MakeHiddenObject(T::Type().Name());
            T& made = object.Add<T>();
            holder = &made;
            object.SetActive(true);
        }
        return *holder;
    }

    // Fails when the object has no such component.
    template <class T>
    static T& GetComponentOrDie(engine::Object& object) {
        if (T* component = object.Get<T>()) return *component;
        throw InvalidOperationException("No component of type " + T::Type().Name() + " in game object " +
                                        object.Name());
    }

    // The geometry of a sprite with what effects need of it.
    class SpriteData {
    public:
        explicit SpriteData(const engine::Sprite& sprite);

        std::vector<Vector2> Vertices;
        std::vector<Vector2> UV;
        std::vector<uint16_t> Triangles;
        // uv = UVOffset + position * UVScale; zero when there is no such map.
        Vector2 UVOffset;
        Vector2 UVScale;

        // The two halves of the vertices' convex hull.
        const std::vector<Vector2>& ConvexHullLeft() const;
        const std::vector<Vector2>& ConvexHullRight() const;

        static bool IsInside(Vector2 a, Vector2 b, Vector2 c) {
            return (a.x - c.x) * (b.y - c.y) <= (a.y - c.y) * (b.x - c.x);
        }

    private:
        void FindUvMap();
        void FindConvexHull() const;
        mutable std::vector<Vector2> _convexHullLeft;
        mutable std::vector<Vector2> _convexHullRight;
    };
    static const SpriteData& GetSpriteData(const engine::Sprite& sprite);  // made once, kept until ClearSpriteData()
    static void ClearSpriteData();

    static Routine DelayedActionRoutine(std::function<void()> action);  // in the next frame
    // By the monotonic clock, which goes on in the background: an action that falls due there comes with the first
    // frame after the return. A delay of 0 acts at once.
    static Routine DelayedActionRoutine(float delayInSeconds, std::function<void()> action);

private:
    static engine::Object& MakeHiddenObject(const std::string& name);  // inactive
};

// What components do with routines and tasks.
class BehaviourExtension {
public:
    static void ExecuteDelayedAction(engine::Component& component, std::function<void()> action) {
        component.StartRoutine(EngineTools::DelayedActionRoutine(std::move(action)));
    }
    static void ExecuteDelayedAction(engine::Component& component, float delayInSeconds, std::function<void()> action) {
        component.StartRoutine(EngineTools::DelayedActionRoutine(delayInSeconds, std::move(action)));
    }
    // The task ends with the component.
    static std::shared_ptr<Task> StartTask(engine::Component& component, std::string debugId, Routine routine,
                                           std::vector<TaskTag> tags = {}) {
        return TaskManager::Run(std::move(debugId), &component, std::move(routine), std::move(tags));
    }
    static std::shared_ptr<Task> StartTask(engine::Component& component, Routine routine,
                                           std::vector<TaskTag> tags = {}) {
        return StartTask(component, "", std::move(routine), std::move(tags));
    }
    // Runs a routine to its end at once; a yield that is neither nothing nor a routine ends the whole run.
    static void SynchronousTask(Routine routine);
};

// Calls a callback when it is set. The callback may clear itself meanwhile.
template <class Callback, class... Arguments>
void Fire(const Callback& callback, Arguments&&... arguments) {
    if (!callback) return;
    const Callback copy = callback;
    copy(std::forward<Arguments>(arguments)...);
}

}  // namespace morvik
