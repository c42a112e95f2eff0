/*
 * Collects the device's identifiers and reports them to the server. Two events lead to Report: the
 * identifiers becoming known and the main service connecting. Report returns early until both
 * hold, so their order does not matter. A preference written after the server confirms keeps the
 * same report from being sent again.
 */
#include "client/services/tracking/ads_helper.h"

#include "client/runtime/device_info.h"
#include "client/runtime/inject.h"
#include "client/services/tracking/tracking_manager.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/device/preferences.h"
#include "engine/services/attribution.h"
#include "engine/services/services.h"
#include "net/messages/account_messages.h"

namespace morvik {

COMPONENT_FIELDS(AdsHelper) = {
    INJECT(_serverConnector),
    INJECT(_trackingManager),
};

// Permission is checked at each call, so a later refusal hides an id that _advertisingId still
// holds.
std::string AdsHelper::AdvertisingId() const { return _trackingManager->CanBeTracked() ? _advertisingId : ""; }

void AdsHelper::Initialize() {
    _connectionChanged = _serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (connected) Report();
    });
    StartRoutine(SetUp());
    ZorSingletonBehavior::Initialize();
}

Routine AdsHelper::SetUp() {
    while (!_trackingManager->IsTrackingStatusKnown()) co_yield NextFrame();
    // Read before the permission check, because both branches report it.
    _idForVendor = DeviceInfo::UniqueId();
    if (!_trackingManager->CanBeTracked()) {
        Logging::LogInfo("AdsHelper: Tracking not allowed, skipping requesting advertising identifier");
        // A refusal also settles the ids: Report can then send the vendor id with an empty
        // advertising id.
        _idsKnown = true;
        Report();
        co_return;
    }
    Logging::LogInfo("AdsHelper: Requesting google advertising ID");
    // The answer may come after this component is gone, so the callback tests a handle instead of
    // using a bare this.
    engine::Services::Current().Attribution->RequestAdvertisingId(
        [self = engine::Handle<AdsHelper>(this)](const std::string& id, const std::string& error) {
            if (self) self->OnAdvertisingId(id, error);
        });
}

void AdsHelper::OnAdvertisingId(const std::string& id, const std::string& error) {
    if (!error.empty()) Logging::LogInfo("Exception while requesting the google advertising id: " + error);
    // An error leaves the id empty but still counts as an answer. Otherwise Report would stay
    // blocked and the vendor id would not be sent either.
    _advertisingId = error.empty() ? id : "";
    _idsKnown = true;
    Logging::LogInfo(_advertisingId.empty() ? "AdsHelper: No advertising ID received, zorId: " + _idForVendor
                                            : "AdsHelper: initialized, IDFA: " + id + " zorId: " + _idForVendor);
    Report();
}

// Without a connection it is left to the next one.
void AdsHelper::Report() {
    // The pending flag allows one request at a time, so a reconnect while one is under way does
    // not send a second.
    if (!_idsKnown || _requestPending || !_serverConnector->MainServiceConnected()) return;
    const std::string& playerId = _serverConnector->PlayerId();
    TrackingIdentifierRequest request;
    request.AdvertisingId = AdvertisingId();
    request.IdForVendor = _idForVendor;
    // For player "p1", advertising id "a" and vendor id "v" the key is "trackId2-p1-a-v". A new
    // player or a changed id gives a new key and so a new report. The parentheses make a
    // std::string first, as two character pointers cannot be added.
    const std::string key = PrefsPrefixKey + ("-" + playerId) + "-" + request.AdvertisingId + "-" + _idForVendor;
    const bool noIds = request.AdvertisingId.empty() && _idForVendor.empty();
    if (playerId.empty() || noIds || engine::Preferences::Current().Has(key)) {
        return engine::EngineLog::Write(LogKind::Log, "AdsHelper: Skipped reporting advertising id");
    }

    Logging::LogInfo("AdsHelper: Reporting IDFA " + request.AdvertisingId + " and IDFV: " + _idForVendor);
    _requestPending = true;
    const engine::Handle<AdsHelper> self = this;
    _serverConnector->SendMainServiceRequest<TrackingIdentifierResponse>(
        request,
        [self, key](const TrackingIdentifierResponse&) {
            Logging::LogInfo("AdsHelper: TrackingIdentifierRequest confirmed");
            // The captured key names the ids that were sent, even if they have changed since. It
            // is written without testing self, as the confirmation holds without the component.
            engine::Preferences::Current().SetInt(key, 1);
            if (self) self->_requestPending = false;
        },
        [self](const std::string& code) {
            engine::EngineLog::Write(LogKind::Warning,
                                     "AdsHelper: Error response from TrackingIdentifier request: " + code);
            // Nothing is resent here. With no key stored, the next connection reports again.
            if (self) self->_requestPending = false;
        });
}

}  // namespace morvik
