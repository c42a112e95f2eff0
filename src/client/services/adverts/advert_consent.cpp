/*
 * Brings the consent service in line with the current player and passes the answers on to the
 * advert service. Refresh() starts a first initialisation, whose callback resets the service and
 * sets _hasReset; the next Tick() then starts a second one. That one either restores the session
 * of the controller id in the player's state or, without an id, notes whether consent has still to
 * be collected. Restored sessions and both dialog layers end in ApplyConsents(), so partners get
 * their flags by one path. The callbacks hold weak references, so the object must be owned by a
 * shared_ptr.
 */
#include "client/services/adverts/advert_consent.h"

#include "client/progress/game_progress_manager.h"
#include "client/services/service_settings.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/services/adverts.h"
#include "engine/services/consent.h"
#include "engine/services/services.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

using engine::ConsentAnswer;

// The consent service's template of each partner of the advert service.
constexpr std::pair<const char*, const char*> PartnersByTemplateId[] = {
    {"r7rvuoyDz", "admob"},         {"IEbRp3saT", "chartboost"},
    {"XX-JdeS24Gxyiq", "fyber"},    {"S1_9Vsuj-Q", "google_googlebidding"},
    {"ax0Nljnj2szF_r", "facebook"}, {"hpb62D82I", "engine_ads"},
    {"jk3jF2tpw", "vungle"},
};

engine::ConsentService& ConsentService() { return *engine::Services::Current().Consent; }

void ApplyConsents(const ConsentAnswer& answer) {
    std::map<std::string, bool> partners;
    for (const auto& [templateId, partner] : PartnersByTemplateId) {
        const auto given = answer.Consents.find(templateId);
        // A template without an answer is left out, not passed as refused: answers for two of the
        // seven give a map of two.
        if (given != answer.Consents.end()) partners[partner] = given->second;
    }
    engine::Services::Current().Adverts->SetPartnerConsents(partners);
}

void OnConsentError(const std::string& error) {
    Logging::LogWarning("VAM: UserCentrics initialization error: " + error);
    // An empty answer matches no template, so the advert service is handed an empty map.
    ApplyConsents({});
}

}  // namespace

AdvertConsent::AdvertConsent(GameProgressManager& progress, ServerConnector& connector)
    : _progress(&progress), _connector(&connector) {}

bool AdvertConsent::UnderTcf() const { return _connector->ConnectionBasedConfig().UnderTcf; }

void AdvertConsent::Refresh() {
    Logging::LogInfo("VAM: Is user under TCF: " + TextForm(UnderTcf()));
    if (UnderTcf()) InitializeService(true);
}

void AdvertConsent::Tick() {
    // The flag is cleared as it is read, so one reset leads to one further initialisation however
    // many ticks follow.
    if (std::exchange(_hasReset, false)) InitializeService(false);
}

void AdvertConsent::InitializeService(bool reset) {
    ConsentService().Initialize(
        ServiceSettings::TcfConfigurationId(),
        [weak = weak_from_this(), reset](const std::string& error, bool shouldCollect, const ConsentAnswer&) {
            const auto self = weak.lock();
            if (self) error.empty() ? self->OnInitialized(shouldCollect, reset) : OnConsentError(error);
        });
}

// The service first forgets whoever was here before.
void AdvertConsent::OnInitialized(bool shouldCollect, bool reset) {
    Logging::LogInfo("VAM: UserCentrics INITIALIZED. Should collect consent: " + TextForm(shouldCollect));
    // Stays false between the two passes, so MustAskFirst() cannot act on the former player's flag
    // meanwhile.
    _initialized = !reset;
    if (reset) {
        ConsentService().Reset();
        _hasReset = true;
        return;
    }
    Logging::LogInfo("VAM: UserCentrics RESET. Should collect consent: " + TextForm(shouldCollect));
    if (!_progress->HasValidGameProgress()) return;  // the next state brings another refresh
    const std::string controllerId = _progress->CurrentProgress().UserCentricsConsent->ControllersId.value_or("");
    if (controllerId.empty()) {
        // No id means that no earlier session is known for this account, so the service's own
        // verdict stands.
        _shouldCollectConsent = shouldCollect;
    } else if (UnderTcf()) {
        RestoreSession(controllerId);
    }
}

void AdvertConsent::RestoreSession(const std::string& controllerId) {
    ConsentService().RestoreSession(
        controllerId,
        [weak = weak_from_this()](const std::string& error, bool shouldCollect, const ConsentAnswer& present) {
            const auto self = weak.lock();
            if (!self) return;
            if (!error.empty()) return OnConsentError(error);
            Logging::LogInfo("VAM: UserCentrics session restored, should collect consent: " + TextForm(shouldCollect));
            self->_shouldCollectConsent = shouldCollect;
            ApplyConsents(present);
        });
}

void AdvertConsent::ShowFirstLayer(std::function<void()> then) {
    ConsentService().ShowFirstLayer([weak = weak_from_this(), then = std::move(then)](const ConsentAnswer& answer) {
        const auto self = weak.lock();
        if (!self) return;
        // Set before then() runs: the viewing that waits there calls MustAskFirst() again.
        self->_shouldCollectConsent = answer.Interaction == engine::ConsentInteraction::NoInteraction;
        self->TakeAnswer("First", answer);
        then();
    });
}

void AdvertConsent::ShowSecondLayer() {
    ConsentService().ShowSecondLayer([weak = weak_from_this()](const ConsentAnswer& answer) {
        if (const auto self = weak.lock()) self->TakeAnswer("Second", answer);
    });
}

void AdvertConsent::TakeAnswer(const char* layer, const ConsentAnswer& answer) {
    Logging::LogInfo(std::string("VAM: ") + layer + " consent layer dismissed. User interaction: $" +
                     NameOf(answer.Interaction));
    // The id goes to the progress manager, as OnInitialized() looks for one in the player's state
    // to restore the session.
    if (_progress->HasValidGameProgress()) _progress->UpdateConsentController(answer.ControllerId);
    ApplyConsents(answer);
}

}  // namespace morvik
