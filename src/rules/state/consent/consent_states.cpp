/*
 * Stores the player's legal decisions and answers what he still has to be asked. The handlers turn
 * each consent operation into a call on the matching part of GameProgress, and the queries compare
 * what was stored with the legal configuration. GdprConsentState needs Init before it is asked,
 * since it reaches the configuration through the progress.
 */
#include "rules/state/consent/consent_states.h"

#include "rules/common/glh.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/consent/consent_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(GdprConsentState) = {MEMBER(_termsAccepted), MEMBER(LastUpdateTermsVersion)};
MODEL_MEMBERS(UkAgeGateState) = {MEMBER(AcceptTime)};
MODEL_MEMBERS(UserCentricsConsentState) = {MEMBER(ControllersId, Optional)};
MODEL_MEMBERS(SeenPrivacyPolicyMigrationState) = {MEMBER(TimeSeenAt)};
MODEL_MEMBERS(UpdateGdprConsentOperation) = {MEMBER(Version), MEMBER(Agreed)};
MODEL_MEMBERS(AcceptUkAgeGateOperation) = {};
MODEL_MEMBERS(UpdateConsentControllerOperation) = {MEMBER(ControllerId)};
MODEL_MEMBERS(UpdateSeenPrivacyPolicyMigrationOperation) = {};

void AddConsentOperations(OperationRules& rules) {
    rules.Add<UpdateGdprConsentOperation>([](GameProgress& state, auto& operation) {
        state.GdprConsent->UpdateConsent(operation.Version, operation.Agreed);
    });
    // The time is that of the state, not one sent with the operation.
    rules.Add<AcceptUkAgeGateOperation>([](GameProgress& state, auto&) { state.UkAgeGate->AcceptAgeGate(state.Time); });
    rules.Add<UpdateConsentControllerOperation>([](GameProgress& state, auto& operation) {
        state.UserCentricsConsent->UpdateControllerId(operation.ControllerId);
    });
    rules.Add<UpdateSeenPrivacyPolicyMigrationOperation>(
        [](GameProgress& state, auto&) { state.SeenPrivacyPolicyMigration->UpdateSeenLegalMigration(state.Time); });
}

// With version 3 stored and 4 current the player is asked again. With 4 stored he is not, even if
// he refused, because a refusal stores its version too.
bool GdprConsentState::ShouldAskForConsent() const {
    return LastUpdateTermsVersion < _progress->Config->Legal->GdprTermsCurrentVersion;
}

void GdprConsentState::UpdateConsent(int32_t version, bool agreed) {
    LastUpdateTermsVersion = version;
    _termsAccepted = agreed;
}

void UkAgeGateState::AcceptAgeGate(int64_t time) {
    // A second acceptance fails here, so the first time is never overwritten.
    GLH::Assert(AcceptTime == 0);
    AcceptTime = time;
}

// Both ends are exclusive. With a start of 100 and an end of 200 the notice shows at 101, but not
// at 100 or 200. Having seen it at 150 hides it; having seen one at 50 does not.
bool GameProgress::ShowPrivacyPolicyMigration() const {
    const int64_t start = Config->Legal->PrivacyPolicyMigrationNotificationStartDate;
    return start < Time && Time < Config->Legal->PrivacyPolicyMigrationNotificationEndDate &&
           !SeenPrivacyPolicyMigration->HasSeenLegalMigrationInfo(start);
}

}  // namespace morvik
