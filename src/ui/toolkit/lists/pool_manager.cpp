/*
 * Keeps idle copies of templates for reuse, in one list for each original's instance id.
 * CreatePool() fills a list, GetFromPool() takes from its end or makes a new copy, and
 * ReturnToPool() puts a copy back. The lists hold handles, which can outlive their objects, so
 * dead ones are dropped on the way. All calls go through Instance(), which finds or makes the
 * manager.
 */
#include "ui/toolkit/lists/pool_manager.h"

#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace morvik {

COMPONENT_FIELDS(PoolManager) = {};

PoolManager& PoolManager::Instance() {
    // The handle turns empty when the manager is destroyed, and the next call then finds or makes
    // another, whose lists start empty.
    static engine::Handle<PoolManager> instance;
    if (instance) return *instance;

    engine::Object* canvas = engine::World::Current().FindByTag("MainCanvas");
    if (canvas) instance = canvas->GetInDescendants<PoolManager>();
    if (instance) {
        instance->Owner().DestroyChildren();
        return *instance;
    }
    // What lies below it is hidden without being deactivated itself.
    engine::Object& root = engine::Object::Create("PoolManager", canvas);
    root.SetActive(false);
    root.Transform().SetLocalPosition({-5000, 0, 0});
    instance = root.Add<PoolManager>();
    return *instance;
}

engine::Object& PoolManager::MakeInstance(const engine::Object& original, engine::Object* parent) {
    engine::Object& instance = engine::Template::Copy(original, parent ? parent : &Owner());
    instance.Transform().SetLocalScale(1);
    return instance;
}

// Counts idle copies only: with 2 idle and an `initialSize` of 5 it makes 3 more, however many are
// in use. A pool that is already large enough is not cut down.
void PoolManager::CreatePool(const engine::Object& original, int32_t initialSize) {
    PoolManager& self = Instance();
    auto& pool = self._objectPools[original.InstanceId()];
    std::erase_if(pool, [](const auto& idle) { return !idle; });  // gone with the screen that they were left in
    while (std::ssize(pool) < initialSize) pool.emplace_back(self.MakeInstance(original, nullptr));
}

engine::Object* PoolManager::GetFromPool(const engine::Object& original, engine::Object* parent,
                                         bool worldPositionStays) {
    PoolManager& self = Instance();
    const auto found = self._objectPools.find(original.InstanceId());
    if (found == self._objectPools.end()) {
        Logging::LogWarning("This prefab is not pooled: " + original.Name());
        return nullptr;
    }
    for (auto& pool = found->second; !pool.empty();) {
        engine::Object* instance = pool.back().Get();
        // Removed before the check, so a dead handle is dropped and the loop goes on to the next.
        pool.pop_back();
        if (!instance) continue;
        using enum engine::Object::Keep;
        // A copy given back with `keepParent` may still lie under the wanted parent and then is
        // not moved.
        if (instance->Parent() != parent)
            instance->SetParent(parent, worldPositionStays ? WorldPlacement : LocalPlacement);
        instance->SetActive(true);
        return instance;
    }
    // An empty pool sets no limit: the new copy joins the list when it is given back.
    return &self.MakeInstance(original, parent);
}

void PoolManager::ReturnToPool(engine::Object* instance, const engine::Object& original, bool keepParent,
                               bool leaveInstanceEnabled) {
    if (!instance || !instance->Exists()) return;
    PoolManager& self = Instance();
    // An original without a pool gets one of 3 here, so 4 copies are idle after this return.
    if (!self._objectPools.contains(original.InstanceId())) CreatePool(original, 3);
    // A copy moved to the pool is not deactivated itself, so `leaveInstanceEnabled` matters only
    // together with `keepParent`.
    if (!keepParent) {
        ReparentToPool(instance);
    } else if (!leaveInstanceEnabled) {
        instance->SetActive(false);
    }
    // A copy must not be in the list already, or two callers would be handed the same object.
    self._objectPools[original.InstanceId()].emplace_back(instance);
}

void PoolManager::ReparentToPool(engine::Object* instance) {
    if (instance && instance->Exists()) instance->SetParent(&Instance().Owner(), engine::Object::Keep::WorldPlacement);
}

}  // namespace morvik
