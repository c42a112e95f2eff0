/*
 * Starts the gaming services for the build's release stage and, once they report success, has
 * TrackingManager bring them in line with the player's choice.
 */
#include "client/services/tracking/gaming_services_manager.h"

#include "client/runtime/inject.h"
#include "client/services/tracking/tracking_manager.h"
#include "core/support/build_info.h"
#include "core/support/errors.h"
#include "core/support/logging.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"

namespace morvik {

COMPONENT_FIELDS(GamingServicesManager) = {
    INJECT(_trackingManager),
};

void GamingServicesManager::OnStart() {
    engine::Services::Current().Gaming->Start(
        BuildInfo::ReleaseStage(), [tracking = _trackingManager](const std::string& error) {
            if (!tracking) return;
            if (!error.empty()) return Logging::LogException("Gaming services failed to initialize", Exception(error));
            // TrackingManager skips services that have not started, so without this call their
            // data collection would stay unset until some later update.
            tracking->UpdateTrackingLimits();
            Logging::LogInfo("Gaming services started");
        });
}

}  // namespace morvik
