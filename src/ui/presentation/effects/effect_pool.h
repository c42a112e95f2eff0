#pragma once

#include "engine/scene/template.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pool_manager.h"

namespace morvik {

// An active copy of the template under that parent. A template that has no pool gets one.
template <class T>
T& TakeFromPool(const TemplateRef& from, engine::Object& parent) {
    const engine::Object& original = engine::Existing(from.get()).Root();
    PoolManager::CreatePool(original, 0);
    return *engine::Existing(PoolManager::GetFromPool(original, &parent)).Get<T>();
}

inline void PutBackInPool(engine::Component& instance, const TemplateRef& from, bool keepParent) {
    PoolManager::ReturnToPool(&instance.Owner(), from->Root(), keepParent);
}

}  // namespace morvik
