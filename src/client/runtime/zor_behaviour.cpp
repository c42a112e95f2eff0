#include "client/runtime/zor_behaviour.h"

#include <algorithm>
#include <memory>
#include <set>

#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "core/support/logging.h"
#include "engine/scene/screen_resized.h"
#include "engine/scene/world.h"

namespace morvik {

COMPONENT_FIELDS(ZorBehaviour) = {};
COMPONENT_FIELDS(ZorSingletonBehavior) = {};

namespace {

// The hidden ones too: a screen that waits under another is shown again as it was left.
std::vector<engine::Handle<ZorBehaviour>> AllBehaviours() {
    std::vector<engine::Handle<ZorBehaviour>> all;
    for (const engine::Object* root : engine::World::Current().Roots()) {
        for (ZorBehaviour* behaviour : root->GetAllInDescendants<ZorBehaviour>()) all.emplace_back(behaviour);
    }
    return all;
}

}  // namespace

void ZorBehaviour::OnCreated() {
    static const Subscription followScreen = engine::ScreenResized.Subscribe([] {
        for (const engine::Handle<ZorBehaviour>& behaviour : AllBehaviours()) {
            if (!behaviour || !behaviour->_dependenciesInjected) continue;
            engine::RunGuarded([&] { behaviour->SetScreenSizeDependantElements(); });
        }
    });
    EnsureInjection();
    SetScreenSizeDependantElements();
}

void ZorBehaviour::Initialize() {
    _initialized = true;
    OnBehaviourInitialized.Fire();
}

void ZorBehaviour::EnsureInjection() {
    if (std::exchange(_dependenciesInjected, true)) return;

    std::vector<ZorBehaviour*> toWaitFor;
    // The class's own fields first, then those of its base classes.
    for (const engine::ComponentType* type = &ActualType(); type; type = type->Base()) {
        const std::vector<engine::FieldInfo>& fields = type->Fields();
        for (size_t i = type->Base() ? type->Base()->Fields().size() : 0; i < fields.size(); i++) {
            const engine::FieldInfo& field = fields[i];
            if (field.Flag == engine::FieldFlag::None) continue;
            engine::Entity& value = Registry::Instance().Get(*field.Type);
            field.Type->Refer(reinterpret_cast<char*>(this) + field.Offset, &value);
            auto* behaviour = dynamic_cast<ZorBehaviour*>(&value);
            if (behaviour && !behaviour->_initialized && field.Flag == engine::FieldFlag::Injected) {
                toWaitFor.push_back(behaviour);
            }
        }
    }
    PostAwake();
    if (toWaitFor.empty()) return Initialize();

    // Counts the events, not the components: one that two fields name is counted twice.
    auto remaining = std::make_shared<size_t>(toWaitFor.size());
    for (ZorBehaviour* behaviour : toWaitFor) {
        behaviour->OnBehaviourInitialized.SubscribeForever([remaining, self = engine::Handle<ZorBehaviour>(this)] {
            if (*remaining == 0 || --*remaining != 0 || !self) return;
            // One that fails to start must not keep the others behind it from starting.
            engine::RunGuarded([&] { self->Initialize(); });
        });
    }
}

void ZorSingletonBehavior::OnCreated() {
    // "Once in a process" means once in a world: tests make several.
    static int32_t worldOfClasses = 0;
    static std::set<const engine::ComponentType*> knownSingletonClasses;
    if (std::exchange(worldOfClasses, engine::World::Number()) != engine::World::Number())
        knownSingletonClasses.clear();
    if (!knownSingletonClasses.insert(&ActualType()).second) return Owner().Remove(*this);
    ZorBehaviour::OnCreated();
}

}  // namespace morvik
