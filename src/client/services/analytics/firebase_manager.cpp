/*
 * Follows the start of Firebase as one state shared by the whole class. OnStart asks for the
 * dependency check and starts a timer; the answer moves the state to DependenciesResolved or
 * Failed, and the next OnFrame turns the former into Initialized. If the timer ends first, the
 * state becomes TimeOut.
 */
#include "client/services/analytics/firebase_manager.h"

#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "engine/services/analytics.h"
#include "engine/services/services.h"

namespace morvik {

COMPONENT_FIELDS(FirebaseManager) = {};

void FirebaseManager::OnDependenciesChecked(const std::string& status) {
    // Any status other than "Available" is a failure, and so is a service without an instance
    // after a good status.
    if (status != "Available") {
        Logging::LogWarning("Firebase dependency resolution failed " + status);
        _initState = InitializationState::Failed;
    } else if (!engine::Services::Current().Analytics->HasInstance()) {
        Logging::LogWarning("Failed to get firebase instance after init");
        _initState = InitializationState::Failed;
    } else {
        _initState = InitializationState::DependenciesResolved;
        Logging::LogInfo("Firebase dependencies resolved");
    }
}

bool FirebaseManager::InitTimeOutOrFailed() {
    return _initState == InitializationState::Failed || _initState == InitializationState::TimeOut;
}

void FirebaseManager::OnStart() {
    engine::Services::Current().Analytics->CheckDependencies(
        [self = engine::Handle<FirebaseManager>(this)](const std::string& status) {
            // The handle lets a late answer be dropped once the component is gone; it would
            // otherwise change the shared state that OnDestroyed has reset.
            if (self) OnDependenciesChecked(status);
        });
    BehaviourExtension::ExecuteDelayedAction(*this, TimeoutSeconds, [] {
        // Once an answer has come, the timer must leave its result alone.
        if (_initState != InitializationState::AwaitingInitialization) return;
        Logging::LogWarning("Firebase initialization took over " + std::to_string(TimeoutSeconds) + " seconds");
        _initState = InitializationState::TimeOut;
    });
}

void FirebaseManager::OnFrame() {
    if (_initState != InitializationState::DependenciesResolved) return;
    _initState = InitializationState::Initialized;
    Logging::LogInfo("Firebase initialized");
}

void FirebaseManager::OnDestroyed() { _initState = InitializationState::AwaitingInitialization; }

}  // namespace morvik
