/*
 * Defines the operations that carry a player's legal decisions into the state, each bound to its
 * own OperationType. Two of them have no members, because their handlers need only the time, which
 * they take from the state.
 */
#pragma once

#include <cstdint>
#include <string>

#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class UpdateGdprConsentOperation : public OperationOf<OperationType::UpdateGdprConsent> {
public:
    int32_t Version = 0;
    bool Agreed = false;

    POLYMORPHIC_MODEL(UpdateGdprConsentOperation, Operation)
};

class AcceptUkAgeGateOperation : public OperationOf<OperationType::AcceptUkAgeGate> {
    POLYMORPHIC_MODEL(AcceptUkAgeGateOperation, Operation)
};

class UpdateConsentControllerOperation : public OperationOf<OperationType::UpdateConsentController> {
public:
    std::string ControllerId;

    POLYMORPHIC_MODEL(UpdateConsentControllerOperation, Operation)
};

class UpdateSeenPrivacyPolicyMigrationOperation : public OperationOf<OperationType::UpdateSeenPrivacyPolicyMigration> {
    POLYMORPHIC_MODEL(UpdateSeenPrivacyPolicyMigrationOperation, Operation)
};

// Registers one handler for each of the four operations above, so a new one has to be added there
// too.
void AddConsentOperations(OperationRules& rules);

}  // namespace morvik
