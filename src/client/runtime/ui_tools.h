#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "client/runtime/task.h"
#include "core/collections/list_utils.h"
#include "core/support/vectors.h"
#include "engine/drawing/graphic.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"

namespace morvik {

class UiTools {
public:
    // Whether masks clip the graphics below, hidden ones included.
    static void SetMaskable(engine::Object& object, bool maskable);

    // A linear tween on the component's own routine runner: phase 0 first, exactly 1 last. Inside a task it is refused:
    // use Task::GenericTween there.
    static engine::RoutineHandle GenericTween(engine::Component& component, float duration,
                                              std::function<void(float)> action);

    // Descendants in tree order, each before its own.
    static std::vector<engine::Object*> FindChildrenWithTag(const engine::Object& parent, std::string_view tag);
    // That of the first tagged child found; a tagged child without one ends the search below it with none.
    template <class T>
    static T* FindComponentInChildWithTag(const engine::Object& parent, std::string_view tag) {
        for (engine::Object* child : parent.Children()) {
            if (child->Tag() == tag) return child->Get<T>();
            if (T* found = FindComponentInChildWithTag<T>(*child, tag)) return found;
        }
        return nullptr;
    }

    // In another order each time.
    template <class T>
    static std::vector<T> Randomize(std::vector<T> sequence) {
        for (size_t left = sequence.size(); left > 1; left--) {
            std::swap(sequence[left - 1], sequence[ListUtils::RandomPosition(left)]);
        }
        return sequence;
    }

    // ---- lists of views ----
    template <class View>
    static void DestroyViews(std::vector<engine::Handle<View>>& views) {
        for (const engine::Handle<View>& view : std::exchange(views, {})) {
            if (view) view->Owner().Destroy();
        }
    }
};

}  // namespace morvik
