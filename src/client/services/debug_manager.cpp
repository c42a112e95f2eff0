/*
 * Builds an indented text of an object and all below it by recursion, with a parent's line before
 * those of its children.
 */
#include "client/services/debug_manager.h"

#include "engine/scene/object.h"

namespace morvik {

std::string DebugManager::PrintHierarchy(const engine::Object& object, bool includeComponents, int32_t depth) {
    // Five blanks a level: a grandchild at depth 2 starts after ten.
    std::string text = std::string(5 * depth, ' ') + (object.Active() ? "1-" : "0-") + object.Name();
    if (includeComponents) {
        text += " -> ";
        for (auto* component = object.FirstComponent(); component; component = object.NextComponent(*component)) {
            text += component->ActualType().Name() + "; ";
        }
    }
    text += "\n";
    for (const engine::Object* child : object.Children()) text += PrintHierarchy(*child, true, depth + 1);
    return text;
}

}  // namespace morvik
