#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

enum class LevelDifficultyMode : int32_t;
enum class MapSeasons : int32_t;

// The operations that change the root of the state, or that only the server acts on.

// Gives things without a cost, for development. What is 0, false or empty is skipped.
class DonateOperation : public OperationOf<OperationType::Donate> {
public:
    int32_t Gems = 0;
    int32_t Food = 0;
    int32_t Iron = 0;
    int32_t Recruits = 0;
    int32_t Trophies = 0;
    int32_t Xp = 0;
    int32_t PveEnergy = 0;
    int32_t PvpEnergy = 0;
    int32_t AllianceEnergy = 0;
    int32_t PovPoints = 0;  // of the challenge season

    std::vector<std::string> ItemIds;
    int32_t ItemCount = 0;  // of each of them; at least 1
    std::vector<std::string> AvatarIds;
    std::vector<std::string> AvatarBackgroundIds;
    std::vector<std::string> AvatarPinIds;

    bool UnlockAllLevels = false;
    bool NextMapLevel = false;  // this and the next on the map that the two after them name
    bool NextProvince = false;
    MapSeasons MapSeasonContext{};
    LevelDifficultyMode MapDifficultyContext{};

    bool AllHeroes = false;  // as the next four say
    bool MaxPromote = false;
    bool MaxTalents = false;
    bool WithCostumes = false;
    bool InDevelopment = false;
    bool AllWeapons = false;
    bool AllMaxedWeapons = false;

    bool BuildingsMaxLevel = false;
    bool Research = false;
    bool WeaponParts = false;
    bool PiggyBankBag = false;

    // These two travel, but change nothing.
    int32_t DailyGoldChestCounter = 0;
    std::optional<std::string> DailyGoldOfferIdForCounter;

    POLYMORPHIC_MODEL(DonateOperation, Operation)
};

// Events, the tournament and the raid season begin anew, as for a new player.
class SoftResetOperation : public OperationOf<OperationType::SoftReset> {
    POLYMORPHIC_MODEL(SoftResetOperation, Operation)
};

// Once in a player's life.
class CollectJoinAllianceRewardsOperation : public OperationOf<OperationType::CollectJoinAllianceRewards> {
    POLYMORPHIC_MODEL(CollectJoinAllianceRewardsOperation, Operation)
};

class UpdateWarParticipationOperation : public OperationOf<OperationType::UpdateWarParticipation> {
public:
    bool WarsEnabled = false;

    POLYMORPHIC_MODEL(UpdateWarParticipationOperation, Operation)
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
