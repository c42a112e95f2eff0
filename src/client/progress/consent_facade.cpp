/*
 * Records the player's legal decisions as operations on the game state, and answers whether data
 * use must be limited. Each setter fills one operation and hands it to Apply(), which changes the
 * state before it returns. Where others must react, an event is fired after that, so handlers read
 * the new state; if the rule throws, the event is not fired.
 */
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager_core.h"
#include "client/session/server_connector_core.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/state/consent/consent_operations.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/root_operations.h"

// Legal decisions of the player, and what serves tests and development.

namespace morvik {

void GameProgressManagerCore::AcceptTermsOfService(int32_t version) {
    auto operation = std::make_shared<AcceptTermsOfServiceOperation>();
    operation->Version = version;
    // The time comes from the state itself, not from the device's clock.
    operation->AcceptedTime = CurrentProgress().Time;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateGdprConsentStatus(bool agreed, int32_t version) {
    auto operation = std::make_shared<UpdateGdprConsentOperation>();
    operation->Agreed = agreed;
    operation->Version = version;
    Apply(std::move(operation));
    // Listeners get what the state makes of the answer, which takes the current terms into
    // account, and not the bare `agreed`.
    OnGdprConsentChanged.Fire(CurrentProgress().GdprConsent->HasAcceptedCurrentTerms());
}

void GameProgressManagerCore::AcceptUkAgeGate() { Apply(std::make_shared<AcceptUkAgeGateOperation>()); }

void GameProgressManagerCore::UpdateConsentController(const std::string& controllerId) {
    auto operation = std::make_shared<UpdateConsentControllerOperation>();
    operation->ControllerId = controllerId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateSeenLegalMigration() {
    Apply(std::make_shared<UpdateSeenPrivacyPolicyMigrationOperation>());
}

// Whoever shares data with others listens to the event and asks below.
void GameProgressManagerCore::UpdateSaleOfPersonalInformation(bool declined) {
    auto operation = std::make_shared<DeclineSaleOfPersonalInformationOperation>();
    operation->DeclineSaleOfPersonalInformation = declined;
    Apply(std::move(operation));
    OnDataSharingSettingsChanged.Fire();
}

bool GameProgressManagerCore::IsDataUsageLimitedForCalifornia() const {
    // Holding this pointer keeps the configuration alive while `legal` refers into it.
    const std::shared_ptr<const LogicConfiguration> configuration = Surroundings().Configuration->LogicConfiguration();
    const LegalConfiguration& legal = *configuration->Legal;
    // This switch overrides everything below, including the player's own choice.
    if (legal.DebugForceCaliforniaConsumerPrivacyActForAllUsers) return true;
    // All three must hold: the configuration enables the act, the server's data for this
    // connection puts the player under it, and the player has declined the sale. With the first
    // two true and no refusal, the result is false.
    return legal.CaliforniaConsumerPrivacyActEnabled &&
           Surroundings().Server->ConnectionBasedConfig().UnderCaliforniaConsumerPrivacyAct &&
           CurrentProgress().NoSaleOfPersonalInfo;
}

void GameProgressManagerCore::StartAutomaticTesting() { Apply(std::make_shared<StartAutomaticTestingOperation>()); }

// The operation is a copy, so the caller's `gifts` need not outlive the call.
void GameProgressManagerCore::Donate(const DonateOperation& gifts) { Apply(std::make_shared<DonateOperation>(gifts)); }

}  // namespace morvik
