/*
 * Keeps a component's active state in step with its own flag and its object's state in the tree,
 * and runs the hooks that belong to each change. Creation happens once, on the first activation,
 * and OnDestroyed answers only to a creation.
 */
#include "engine/scene/component.h"

#include "engine/scene/object.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

const ComponentType& Component::Type() {
    static const ComponentType type("Component", nullptr, nullptr, 0, {});
    return type;
}

Transform& Component::Transform() const { return _owner->Transform(); }

const std::string& Component::Name() const { return _owner->Name(); }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    UpdateActive();
}

bool Component::MayBeActive() const { return _enabled && !_ending && _owner->ActiveInTree(); }

// Brings the component in line with its own flag and its object's, with the hooks that belong to the change.
void Component::UpdateActive() {
    // OnCreated may destroy the component, so the handle is asked before a member is touched
    // again.
    const Handle<Component> self(this);
    if (!self) return;
    if (!_created && !_ending && _owner->ActiveInTree()) {
        _created = true;
        RunGuarded([this] { OnCreated(); });
        if (!self) return;
    }
    const bool active = _created && MayBeActive();
    if (!active) StopAllRoutines();  // OnCreated may have started some, too
    if (active == _active) return;
    // Set before the hooks, as _created is above: a nested call from inside one finds the new
    // state and does not run the same hook again.
    _active = active;
    if (active) {
        World::Current()._state->Enabled(*this);
        RunGuarded([this] { OnEnabled(); });
    } else {
        RunGuarded([this] { OnDisabled(); });
    }
}

void Component::TellDestroyed() {
    if (std::exchange(_created, false)) RunGuarded([this] { OnDestroyed(); });
}

RoutineHandle Component::StartRoutine(Routine routine) { return RoutineRunner::Start(*this, std::move(routine)); }

void Component::StopRoutine(const RoutineHandle& routine) { RoutineRunner::Stop(routine); }

void Component::StopAllRoutines() {
    if (_hasRoutines) RoutineRunner::StopAll(*this);
}

}  // namespace morvik::engine
