#include "client/services/analytics/firebase_manager.h"

#include <atomic>

#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "engine/services/analytics.h"
#include "engine/services/services.h"

namespace morvik {

COMPONENT_FIELDS(FirebaseManager) = {};

namespace {

std::atomic<InitializationState> InitState = InitializationState::AwaitingInitialization;

void OnDependenciesChecked(const std::string& status) {
    if (status != "Available") {
        Logging::LogWarning("Firebase dependency resolution failed " + status);
        InitState = InitializationState::Failed;
    } else if (!engine::Services::Current().Analytics->HasInstance()) {
        Logging::LogWarning("Failed to get firebase instance after init");
        InitState = InitializationState::Failed;
    } else {
        InitState = InitializationState::DependenciesResolved;
        Logging::LogInfo("Firebase dependencies resolved");
    }
}

}  // namespace

bool FirebaseManager::Initialized() { return InitState == InitializationState::Initialized; }

bool FirebaseManager::InitTimeOutOrFailed() {
    return InitState == InitializationState::Failed || InitState == InitializationState::TimeOut;
}

void FirebaseManager::OnStart() {
    engine::Services::Current().Analytics->CheckDependencies(
        [self = engine::Handle<FirebaseManager>(this)](const std::string& status) {
            if (self) OnDependenciesChecked(status);
        });
    BehaviourExtension::ExecuteDelayedAction(*this, TimeoutSeconds, [] {
        if (InitState != InitializationState::AwaitingInitialization) return;
        Logging::LogWarning("Firebase initialization took over " + std::to_string(TimeoutSeconds) + " seconds");
        InitState = InitializationState::TimeOut;
    });
}

void FirebaseManager::OnFrame() {
    if (InitState != InitializationState::DependenciesResolved) return;
    InitState = InitializationState::Initialized;
    Logging::LogInfo("Firebase initialized");
}

void FirebaseManager::OnDestroyed() { InitState = InitializationState::AwaitingInitialization; }

}  // namespace morvik
