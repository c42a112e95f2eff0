/*
 * Reaches through a subtree of scene objects to set masking or gather tagged ones, and starts
 * tweens outside tasks.
 */
#include "client/runtime/ui_tools.h"

namespace morvik {

void UiTools::SetMaskable(engine::Object& object, bool maskable) {
    for (engine::Graphic* graphic : object.GetAllInDescendants<engine::Graphic>()) graphic->SetMaskable(maskable);
}

engine::RoutineHandle UiTools::GenericTween(engine::Component& component, float duration,
                                            std::function<void(float)> action) {
    if (TaskManager::Active()) {
        throw InvalidOperationException("You should use Task.GenericTween instead. Running task: " +
                                        Task::Current().DebugId());
    }
    return component.StartRoutine(Task::GenericTween(duration, std::move(action)));
}

std::vector<engine::Object*> UiTools::FindChildrenWithTag(const engine::Object& parent, std::string_view tag) {
    std::vector<engine::Object*> found;
    // The lambda is handed itself as self, since it cannot name itself while its type is deduced.
    // The search goes on below a match, so nested tagged objects are found too; the parent's own
    // tag is not tested.
    const auto search = [&](const auto& self, const engine::Object& object) -> void {
        for (engine::Object* child : object.Children()) {
            if (child->Tag() == tag) found.push_back(child);
            self(self, *child);
        }
    };
    search(search, parent);
    return found;
}

}  // namespace morvik
