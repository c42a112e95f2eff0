#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/battle/modes/hex_map_team.h"
#include "rules/map/level_id.h"
#include "rules/model/teams/team_definition.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

// All that a battle does to the player's state. The rules are BattlingState's.

namespace morvik {

class BattleAction;
class BattleResult;
class HexCellState;
class OperationRules;
class PveBattleResult;
class TitanState;

// The rule seeds the battle from the state's own generator; the server's answer brings the one that it is played with.
class StartBattleOperation : public Operation {
public:
    std::string BuildVersion;  // only the build and the rules that began a battle resume it
    int32_t BattleConfigId = 0;

    bool RequiresRollback() const final { return true; }

    POLYMORPHIC_MODEL(StartBattleOperation, Operation)
};

template <OperationType TheType>
class StartBattleOperationOf : public StartBattleOperation {
public:
    static constexpr morvik::OperationType Type = TheType;
    morvik::OperationType OperationType() const final { return TheType; }
};

class StartPveBattleOperation : public StartBattleOperationOf<OperationType::StartPveBattle> {
public:
    morvik::LevelId LevelId;
    int32_t MainTeamIndex = 0;

    bool IsFree = false;  // filled by the rule: a tutorial's battle, which keeps the state's seed

    POLYMORPHIC_MODEL(StartPveBattleOperation, StartBattleOperation)
};

class StartTitanBattleOperation : public StartBattleOperationOf<OperationType::StartTitanBattle> {
public:
    StartTitanBattleOperation() = default;
    StartTitanBattleOperation(const TitanState& titan, int32_t mainTeamIndex);

    std::string TitanId;
    int32_t InitialHealthDamage = 0;
    int32_t InitialArmorDamage = 0;
    int32_t MainTeamIndex = 0;

    std::shared_ptr<const TitanState> Titan;  // does not travel: the server puts its own here

    POLYMORPHIC_MODEL(StartTitanBattleOperation, StartBattleOperation)
};

class StartPvpBattleOperation : public StartBattleOperationOf<OperationType::StartPvpBattle> {
public:
    std::optional<morvik::LevelId> LevelId;  // of an outpost; none for a raid
    int32_t MainTeamIndex = 0;

    POLYMORPHIC_MODEL(StartPvpBattleOperation, StartBattleOperation)
};

class StartPvpEventBattleOperation : public StartBattleOperationOf<OperationType::StartPvpEventBattle> {
    POLYMORPHIC_MODEL(StartPvpEventBattleOperation, StartBattleOperation)
};

class StartQuestBattleOperation : public StartBattleOperationOf<OperationType::StartQuestBattle> {
public:
    morvik::LevelId LevelId;
    int32_t ActiveQuestLineId = 0;
    int32_t MainTeamIndex = 0;
    std::optional<TeamDefinition> LegendsQuestTeam;

    POLYMORPHIC_MODEL(StartQuestBattleOperation, StartBattleOperation)
};

class StartWarBattleOperation : public StartBattleOperationOf<OperationType::StartWarBattle> {
public:
    std::vector<TeamMemberDefinition> TeamMembers;

    POLYMORPHIC_MODEL(StartWarBattleOperation, StartBattleOperation)
};

class StartHexMapBattleOperation : public StartBattleOperationOf<OperationType::StartHexMapBattle> {
public:
    StartHexMapBattleOperation() = default;
    explicit StartHexMapBattleOperation(const HexCellState& cell);

    std::optional<morvik::LevelId> LevelId;
    std::optional<std::string> EnemyId;
    int32_t TitanLevel = 0;
    int32_t TitanMaxHealth = 0;
    int32_t TitanDamageReceived = 0;
    int32_t HordeEnemiesLeft = 0;
    std::vector<HexMapTeamMember> TeamMembers;
    IndexedDictionary<std::string, int32_t> BattleItemIds;  // how many of each the player wants to bring
    IndexedDictionary<std::string, int32_t> BlessingsToAmounts;

    POLYMORPHIC_MODEL(StartHexMapBattleOperation, StartBattleOperation)
};

class PerformBattleActionOperation : public OperationOf<OperationType::PerformBattleAction> {
public:
    PerformBattleActionOperation() = default;
    explicit PerformBattleActionOperation(std::shared_ptr<morvik::BattleAction> action)
        : BattleAction(std::move(action)) {}

    std::shared_ptr<morvik::BattleAction> BattleAction;

    POLYMORPHIC_MODEL(PerformBattleActionOperation, Operation)
};

// Carries no result: both sides work it out from the stored battle.
class FinishBattleOperation : public OperationOf<OperationType::FinishBattle> {
public:
    int64_t BattleTimeMillis = 0;  // -1 for a battle that was abandoned or replaced
    bool Interrupted = false;

    std::shared_ptr<morvik::BattleResult> BattleResult;  // filled by the rule

    POLYMORPHIC_MODEL(FinishBattleOperation, Operation)
};

// Drops a battle that cannot be replayed.
class ResetBattleDataOperation : public OperationOf<OperationType::ResetBattleData> {
    POLYMORPHIC_MODEL(ResetBattleDataOperation, Operation)
};

class UseLootTicketsOperation : public OperationOf<OperationType::UseLootTickets> {
public:
    morvik::LevelId LevelId;
    int32_t TicketAmount = 0;

    std::shared_ptr<PveBattleResult> Results;  // filled by the rule: all tickets together

    bool RequiresRollback() const override { return true; }

    POLYMORPHIC_MODEL(UseLootTicketsOperation, Operation)
};

// The opponent comes with the server's answer.
class RequestOpponentOperation : public OperationOf<OperationType::RequestOpponent> {
public:
    bool Reroll = false;
    std::optional<LevelId> OutpostId;
    bool Revenge = false;
    int32_t RevengeIndex = 0;  // into the raids' history
    bool Free = false;

    POLYMORPHIC_MODEL(RequestOpponentOperation, Operation)
};

class RematchPvpRaidOperation : public OperationOf<OperationType::RematchPvpRaid> {
    POLYMORPHIC_MODEL(RematchPvpRaidOperation, Operation)
};

// With the records of all modes.
void AddBattleOperations(OperationRules& rules);

}  // namespace morvik
