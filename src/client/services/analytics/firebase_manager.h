#pragma once

#include "core/json/enum_names.h"
#include "engine/scene/component.h"

namespace morvik {

MORVIK_ENUM(InitializationState, AwaitingInitialization, DependenciesResolved, Initialized, Failed, TimeOut)

// Starts the platform of analytics and crash reports. One that comes late, after the time-out, still counts.
class FirebaseManager : public engine::Component {
public:
    static constexpr int32_t TimeoutSeconds = 120;

    static bool Initialized();  // from any thread
    static bool InitTimeOutOrFailed();

    void OnFrame() override;

protected:
    void OnStart() override;
    void OnDestroyed() override;

    COMPONENT(FirebaseManager, engine::Component)
};

}  // namespace morvik
