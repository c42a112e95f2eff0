#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/state/operation.h"

namespace morvik {

// The operations that change the root of the state, or that only the server acts on.

// Gives resources without a cost, for development.
class DonateOperation : public OperationOf<OperationType::Donate> {
public:
    int32_t Gems = 0;
    int32_t Food = 0;
    int32_t Iron = 0;
    int32_t Recruits = 0;
    int32_t Xp = 0;
    int32_t PveEnergy = 0;
    int32_t PvpEnergy = 0;
    int32_t AllianceEnergy = 0;
    bool AllHeroes = false;
    bool MaxPromote = false;  // this and the next three say in which state the heroes come
    bool MaxTalents = false;
    bool WithCostumes = false;
    bool InDevelopment = false;
    bool AllWeapons = false;
    bool AllMaxedWeapons = false;

    POLYMORPHIC_MODEL(DonateOperation, Operation)
};

// From here on the client uses another configuration; the server changes its rules at the same place of the log.
class ConfigUpdatedOperation : public OperationOf<OperationType::ConfigUpdated> {
public:
    ConfigUpdatedOperation() = default;
    explicit ConfigUpdatedOperation(int32_t configId) : ConfigId(configId) {}
    int32_t ConfigId = 0;

    POLYMORPHIC_MODEL(ConfigUpdatedOperation, Operation)
};

class AcceptTermsOfServiceOperation : public OperationOf<OperationType::AcceptTermsOfService> {
public:
    int32_t Version = 0;
    int64_t AcceptedTime = 0;

    POLYMORPHIC_MODEL(AcceptTermsOfServiceOperation, Operation)
};

// Makes the state's own chance repeatable.
class StartAutomaticTestingOperation : public OperationOf<OperationType::StartAutomaticTesting> {
    POLYMORPHIC_MODEL(StartAutomaticTestingOperation, Operation)
};

class DeclineSaleOfPersonalInformationOperation : public OperationOf<OperationType::DeclineSaleOfPersonalInformation> {
public:
    bool DeclineSaleOfPersonalInformation = false;

    POLYMORPHIC_MODEL(DeclineSaleOfPersonalInformationOperation, Operation)
};

class RequestPvpEventOpponentOperation : public OperationOf<OperationType::RequestPvpEventOpponent> {
    POLYMORPHIC_MODEL(RequestPvpEventOpponentOperation, Operation)
};

class ReserveWarOpponentOperation : public OperationOf<OperationType::ReserveWarOpponent> {
public:
    std::string OpponentId;

    POLYMORPHIC_MODEL(ReserveWarOpponentOperation, Operation)
};

class HexMapMovePlayerOperation : public OperationOf<OperationType::HexMapMove> {
public:
    std::vector<int32_t> Path;  // indices of cells, the player's own first

    POLYMORPHIC_MODEL(HexMapMovePlayerOperation, Operation)
};

class CollectHexMapChestOperation : public OperationOf<OperationType::CollectHexMapChest> {
    POLYMORPHIC_MODEL(CollectHexMapChestOperation, Operation)
};

class DebugRevealHexMapOperation : public OperationOf<OperationType::DebugRevealHexMap> {
    POLYMORPHIC_MODEL(DebugRevealHexMapOperation, Operation)
};

class DebugDonateHexMapRelicsOperation : public OperationOf<OperationType::DebugDonateHexMapRelics> {
    POLYMORPHIC_MODEL(DebugDonateHexMapRelicsOperation, Operation)
};

}  // namespace morvik
