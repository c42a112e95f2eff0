/*
 * Feeds the sign's animator and leaves the drawing to it. It passes on whether the main service is
 * connected, whether it has been connected at least once, and whether the reconnect screen is up.
 * Subscriptions made on waking carry those changes, and a return from a pause adds a one-shot
 * trigger.
 */
#include "screens/startup/bad_connection.h"

#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "engine/motion/animation.h"
#include "screens/startup/reconnect_activity.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(BadConnection) = {
    FIELD(_animator),
    INJECT(_serverConnector),
    INJECT(_activityManager),
};

void BadConnection::PostAwake() {
    const auto connectionChanged = [this](bool connected) {
        _animator->SetFlag("Connected", connected);
        if (!connected) return;
        _animator->SetFlag("InitialConnectionEstablished", true);
        // A resume trigger that is still waiting is withdrawn once the connection stands, so it
        // cannot fire at a later loss.
        _animator->ResetTrigger("Unpaused");
    };
    const auto screenChanged = [this](Activity*) {
        const ActivityStatus status = _activityManager->Screen<ReconnectActivity>().Status;
        _animator->SetFlag("ReconnectActivity", status != ActivityStatus::Inactive);
    };
    _subscriptions = {_serverConnector->OnMainServiceConnectionChanged.Subscribe(connectionChanged),
                      _activityManager->ActivityChanged.Subscribe(screenChanged)};
}

void BadConnection::OnAppPaused(bool paused) {
    if (!paused) _animator->SetTrigger("Unpaused");
}

}  // namespace morvik
