#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/map/level_id.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation_result.h"

namespace morvik {

class BattleData;
class BattleResult;
class EventBattleScore;
class FinishBattleOperation;
class LogicConfiguration;
class OpponentData;
class PerformBattleActionOperation;
class PvpEventRaidResult;
class QuestBattleResult;
class QuestLineConfiguration;
class RaidResult;
class RequestOpponentOperation;
class SimpleCost;
class StartBattleOperation;
class StartHexMapBattleOperation;
class StartPveBattleOperation;
class StartPvpBattleOperation;
class StartPvpEventBattleOperation;
class StartQuestBattleOperation;
class StartTitanBattleOperation;
class StartWarBattleOperation;
class TeamData;
class TeamDefinition;
class UseLootTicketsOperation;
class WarOpponent;

class BattleFinishedEvent : public GameProgressEventOf<GameProgressEventType::BattleFinished> {
public:
    BattleFinishedEvent(std::shared_ptr<const morvik::BattleData> battleData,
                        std::shared_ptr<const morvik::BattleResult> battleResult)
        : BattleData(std::move(battleData)), BattleResult(std::move(battleResult)) {}

    std::shared_ptr<const morvik::BattleData> BattleData;
    std::shared_ptr<const morvik::BattleResult> BattleResult;
};

// The battle in progress, the opponents that wait for one, and the shield against raids.
//
// A battle is stored from its start operation until it is finished, reset, or replaced by the next start. The opponents
// and the battle's generator are not hashed: the server chooses them, and both sides write them here outside any
// operation.
class BattlingState {
public:
    std::shared_ptr<morvik::BattleData> BattleData;  // these four may be none
    std::shared_ptr<OpponentData> RaidOpponent;
    std::shared_ptr<OpponentData> RaidEventOpponent;
    std::shared_ptr<morvik::WarOpponent> WarOpponent;
    int32_t LastPveTeamUsed = 0;  // indices of main teams
    int32_t LastPvpTeamUsed = 0;
    int32_t LastTitanTeamUsed = 0;

    // Replays a stored battle. A failure of that is held, not thrown.
    void Init(GameProgress& progress, bool firstTime);
    void CatchUp() { _pvpShield.CatchUp(); }

    // ---- the battle (session/battling_state.cpp, session/finishes.cpp) ----

    const morvik::BattleData* CurrentBattle() const { return BattleData.get(); }
    bool BattleReplayFailed() const { return _replayFailure != nullptr; }

    void PerformBattleAction(const PerformBattleActionOperation& operation);
    OperationResult FinishBattle(FinishBattleOperation& operation);  // BattleVictory or BattleDefeat
    void ResetBattleData();

    // ---- starts (session/starts.cpp) ----

    bool IsTeamValidWithColorLimitations(const LevelId& levelId, int32_t mainTeamIndex) const;
    // Only a legends quest needs the team, and fails without it.
    bool IsQuestTeamValid(const LevelId& levelId, int32_t mainTeamIndex, const TeamDefinition* legendsQuestTeam) const;
    TeamDefinition GetQuestTeam(int32_t mainTeamIndex, const QuestLineConfiguration& questLine,
                                const TeamDefinition* legendsQuestTeam) const;

    void StartPveBattle(StartPveBattleOperation& operation);
    void StartTitanBattle(const StartTitanBattleOperation& operation);
    void StartWarBattle(const StartWarBattleOperation& operation);
    void StartHexMapBattle(const StartHexMapBattleOperation& operation);
    void StartPvpBattle(const StartPvpBattleOperation& operation);
    void StartPvpEventBattle(const StartPvpEventBattleOperation& operation);
    void StartQuestBattle(const StartQuestBattleOperation& operation);

    // ---- opponents, raids and the shield (session/opponents.cpp) ----

    const OpponentData& GetOpponentForOutpost(const LevelId& levelId) const;  // fails when there is none
    const OpponentData* TryGetOpponentForOutpost(const LevelId& levelId) const;
    void SetOpponentForOutpost(const LevelId& levelId, std::shared_ptr<OpponentData> opponent);  // none removes it

    const SimpleCost& GetRerollCost() const;
    OperationResult CanReroll() const;
    void RequestOpponent(const RequestOpponentOperation& operation);
    void RematchPvpRaid();
    void ApplyRaidResult(const RaidResult& raidResult);
    void ApplyPvpEventResult(const PvpEventRaidResult& result);

    const PvpShieldState& PvpShield() const { return _pvpShield; }
    void ActivateOrExtendPvpShield(const std::string& id, int32_t duration);
    void DisablePvpShield();

    // ---- without a battle (session/loot_tickets.cpp, session/event_score.cpp) ----

    OperationResult CanUseLootTickets(const LevelId& levelId, int32_t ticketAmount) const;
    void UseLootTicket(UseLootTicketsOperation& operation);
    EventBattleScore GetEventBattleScore(const QuestBattleResult& result, int64_t battleTimeMillis) const;

private:
    const LogicConfiguration& Config() const;
    morvik::BattleData& ReplayCurrentBattleActionsIfNeeded();
    void PayForRevive();

    void FinishPendingBattleAndLogErrorIfNeeded();
    void FinishPveBattle(const std::shared_ptr<BattleResult>& result);
    void FinishPvpBattle(const std::shared_ptr<BattleResult>& result);
    void FinishPvpEventBattle(const std::shared_ptr<BattleResult>& result);
    void FinishTitanBattle(const std::shared_ptr<BattleResult>& result);
    void FinishQuestBattle(const std::shared_ptr<BattleResult>& result);
    void FinishWarBattle(const std::shared_ptr<BattleResult>& result);

    // Seeds a new record and stores it; the caller fills in what its mode adds.
    template <class Record>
    Record& Begin(const StartBattleOperation& operation, TeamData team);
    void SkipOnboardingLevelsUpTo(const LevelId& levelId);
    void PayPveEnergy(int32_t amount);
    TeamData FieldTeam(const TeamDefinition& team) const;

    GameProgress* _progress = nullptr;
    std::exception_ptr _replayFailure;
    std::shared_ptr<OpponentData> _lastRaidOpponent;  // who has just beaten the player: for a rematch
    IndexedDictionary<std::string, std::shared_ptr<OpponentData>> _opponentsByOutpost;
    PvpShieldState _pvpShield;

    MODEL(BattlingState)
};

}  // namespace morvik
