#pragma once

#include "core/support/event.h"
#include "engine/scene/component.h"

namespace morvik {

// Base of nearly every service and screen component. Its injected fields are filled from the registry when it is
// created, and its Initialize() runs once every service it waits for has run its own: that is the start order of the
// whole app.
//
//     class ProfileView : public ZorBehaviour {
//         engine::Handle<GameProgressManager> _gameProgressManager;
//         engine::Handle<SocialLoginHelper> _socialLoginHelper;
//         COMPONENT(ProfileView, ZorBehaviour)
//     };
//     COMPONENT_FIELDS(ProfileView) = {                    // includes "client/runtime/inject.h"
//         INJECT(_gameProgressManager),
//         INJECT_OPTIONAL(_socialLoginHelper),             // filled, but not waited for
//     };
class ZorBehaviour : public engine::Component {
public:
    // Fills the injected fields if that has not happened yet. Call it first in every method that may be called before
    // the component is created, such as those that configure a dialog before it is shown.
    void EnsureInjection();

    bool IsInitialized() const { return _initialized; }
    Event<> OnBehaviourInitialized;

protected:
    // After the fields are filled and before Initialize().
    virtual void PostAwake() {}
    // At creation and after every resize, hidden or not: lays out what depends on the screen's size.
    virtual void SetScreenSizeDependantElements() {}
    // Start-up work; call the base, as a rule as the last step. Only then the component counts as initialised.
    virtual void Initialize();

    // A subclass that replaces it calls EnsureInjection() and SetScreenSizeDependantElements() itself.
    void OnCreated() override;

private:
    bool _dependenciesInjected = false;
    bool _initialized = false;

    COMPONENT(ZorBehaviour, engine::Component)
};

// Base of the process-wide services: the first instance of a class is the only one; a later one removes itself when it
// is created.
class ZorSingletonBehavior : public ZorBehaviour {
protected:
    void OnCreated() override;

    COMPONENT(ZorSingletonBehavior, ZorBehaviour)
};

}  // namespace morvik
