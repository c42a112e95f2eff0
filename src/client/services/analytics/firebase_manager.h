#pragma once

#include <atomic>
#include <string>

#include "core/json/enum_names.h"
#include "engine/scene/component.h"

namespace morvik {

MORVIK_ENUM(InitializationState, AwaitingInitialization, DependenciesResolved, Initialized, Failed, TimeOut)

// Starts the platform of analytics and crash reports. One that comes late, after the time-out, still counts.
class FirebaseManager : public engine::Component {
public:
    static constexpr int32_t TimeoutSeconds = 120;

    static bool Initialized() { return _initState == InitializationState::Initialized; }  // from any thread
    static bool InitTimeOutOrFailed();

    void OnFrame() override;

protected:
    void OnStart() override;
    void OnDestroyed() override;

private:
    static void OnDependenciesChecked(const std::string& status);

    static inline std::atomic<InitializationState> _initState = InitializationState::AwaitingInitialization;

    COMPONENT(FirebaseManager, engine::Component)
};

}  // namespace morvik
