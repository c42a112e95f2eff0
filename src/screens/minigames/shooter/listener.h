#pragma once

#include <vector>

#include "core/support/event.h"
#include "engine/scene/component.h"

namespace morvik::MathShooter {

// The parts of the shooter talk through events that belong to their classes and outlive the scene. A part subscribes in
// OnEnabled(), and hears nothing more once it is disabled.
class Listener : public engine::Component {
protected:
    template <class... Arguments>
    void Listen(Event<Arguments...>& event, typename Event<Arguments...>::Handler handler) {
        _subscriptions.push_back(event.Subscribe(std::move(handler)));
    }

    void OnDisabled() override { _subscriptions.clear(); }

private:
    std::vector<Subscription> _subscriptions;

    COMPONENT(Listener, engine::Component)
};

}  // namespace morvik::MathShooter
