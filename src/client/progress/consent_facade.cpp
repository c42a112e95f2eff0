#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager_core.h"
#include "client/session/server_connector_core.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/state/root_operations.h"

// Legal decisions of the player, and the switch of automatic tests.

namespace morvik {

void GameProgressManagerCore::AcceptTermsOfService(int32_t version) {
    auto operation = std::make_shared<AcceptTermsOfServiceOperation>();
    operation->Version = version;
    operation->AcceptedTime = CurrentProgress().Time;
    Apply(std::move(operation));
}

// Whoever shares data with others listens to the event and asks below.
void GameProgressManagerCore::UpdateSaleOfPersonalInformation(bool declined) {
    auto operation = std::make_shared<DeclineSaleOfPersonalInformationOperation>();
    operation->DeclineSaleOfPersonalInformation = declined;
    Apply(std::move(operation));
    OnDataSharingSettingsChanged.Fire();
}

bool GameProgressManagerCore::IsDataUsageLimitedForCalifornia() const {
    const std::shared_ptr<const LogicConfiguration> configuration = Surroundings().Configuration->LogicConfiguration();
    const LegalConfiguration& legal = *configuration->Legal;
    if (legal.DebugForceCaliforniaConsumerPrivacyActForAllUsers) return true;
    return legal.CaliforniaConsumerPrivacyActEnabled &&
           Surroundings().Server->ConnectionBasedConfig().UnderCaliforniaConsumerPrivacyAct &&
           CurrentProgress().NoSaleOfPersonalInfo;
}

void GameProgressManagerCore::StartAutomaticTesting() { Apply(std::make_shared<StartAutomaticTestingOperation>()); }

}  // namespace morvik
