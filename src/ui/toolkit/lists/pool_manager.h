#pragma once

#include <concepts>
#include <unordered_map>
#include <vector>

#include "engine/scene/object.h"

namespace morvik {

// The scene's one pool of copies of templates. An `original` is the root of a template, or a component on it; it must
// stay the same object, so keep its template loaded. A copy is the caller's from taking it to giving it back, once.
class PoolManager : public engine::Component {
public:
    // Tops the pool up to so many idle copies.
    static void CreatePool(const engine::Object& original, int32_t initialSize);
    // An active copy under the parent; none, with a warning, when CreatePool() was never called.
    static engine::Object* GetFromPool(const engine::Object& original, engine::Object* parent = nullptr,
                                       bool worldPositionStays = false);
    // With `keepParent` it stays where it is, hidden unless `leaveInstanceEnabled`.
    static void ReturnToPool(engine::Object* instance, const engine::Object& original, bool keepParent = false,
                             bool leaveInstanceEnabled = false);
    static void ReparentToPool(engine::Object* instance);  // parks it out of sight; it joins no pool

    // The same by components.
    static void CreatePool(const engine::Component& original, int32_t initialSize) {
        CreatePool(original.Owner(), initialSize);
    }
    template <std::derived_from<engine::Component> T>
    static engine::Found<T> GetFromPool(const T& original, engine::Object* parent = nullptr,
                                        bool worldPositionStays = false) {
        const engine::Object* instance = GetFromPool(original.Owner(), parent, worldPositionStays);
        return instance ? instance->Get<T>() : nullptr;
    }
    static void ReturnToPool(engine::Component* instance, const engine::Component& original, bool keepParent = false,
                             bool leaveInstanceEnabled = false) {
        if (instance) ReturnToPool(&instance->Owner(), original.Owner(), keepParent, leaveInstanceEnabled);
    }
    static void ReparentToPool(engine::Component* instance) {
        if (instance) ReparentToPool(&instance->Owner());
    }

private:
    static PoolManager& Instance();
    engine::Object& MakeInstance(const engine::Object& original, engine::Object* parent);

    std::unordered_map<int32_t, std::vector<engine::Handle<engine::Object>>> _objectPools;  // the last is taken first

    COMPONENT(PoolManager, engine::Component)
};

}  // namespace morvik
