/*
 * Answers requests for a type with the first registered object that fits and remembers the answer
 * for that type. One registry, held in Current, serves everybody; Instance() finds it on first
 * use, which may be before its OnCreated(). Registries that come later pour their lists into it
 * through TakeOver() and are removed.
 */
#include "client/runtime/registry.h"

#include "engine/scene/scenes.h"
#include "engine/scene/world.h"

namespace morvik {

COMPONENT_FIELDS(Registry) = {
    FIELD(StaticComponents),
    FIELD(StaticData),
};

namespace {
engine::Handle<Registry> Current;
}

Registry& Registry::Instance() {
    if (!Current) {
        Current = engine::World::Current().FindFirst<Registry>();
        if (!Current) throw NullReferenceException("No loaded scene holds a registry");
        Current->TakeOver(*Current);
    }
    return *Current;
}

void Registry::OnCreated() {
    Registry& first = Instance();
    if (&first == this) {
        engine::Scenes::KeepAlive(Owner());
    } else {
        first.TakeOver(*this);
        Owner().Remove(*this);
    }
}

void Registry::TakeOver(Registry& other) {
    // Both OnCreated() and a search in Get() may bring the same registry here; a second pass would
    // enter its objects twice.
    if (other._staticComponentsAdded) return;
    other._staticComponentsAdded = true;
    for (const auto& component : other.StaticComponents) {
        if (component) _components.emplace_back(component);
    }
    for (const auto& data : other.StaticData) _components.emplace_back(data.get());
    // The handles above own nothing, so the shared pointers move in with them before the other
    // registry goes.
    if (&other != this) StaticData.insert(StaticData.end(), other.StaticData.begin(), other.StaticData.end());
}

void Registry::RegisterComponent(engine::Entity& component) { _components.emplace_back(component); }

engine::Entity* Registry::Find(const engine::FieldType& type) {
    for (const auto& component : _components) {
        if (component && type.Accepts(*component)) return component.Get();
    }
    return nullptr;
}

engine::Entity& Registry::Get(const engine::FieldType& type) {
    engine::Handle<engine::Entity>& known = _componentsByType[&type];
    // Empty on the first request and again once the object is gone; then the search starts anew.
    if (known) return *known;

    engine::Entity* found = Find(type);
    if (!found) {
        // Components of a scene that was just loaded may ask before its registry had its turn.
        for (const engine::Object* root : engine::World::Current().Roots()) {
            for (Registry* other : root->GetAllInDescendants<Registry>()) TakeOver(*other);
        }
        found = Find(type);
    }
    if (!found) throw InvalidOperationException("Asked for unregistered object of type " + type.Name());
    if (const auto* asset = dynamic_cast<const engine::DataAsset*>(found)) {
        // The copy is remembered under the type asked for, so two types that fit one asset get
        // separate copies.
        found = _copies.emplace_back(asset->Copy()).get();
    }
    known = found;
    return *found;
}

}  // namespace morvik
