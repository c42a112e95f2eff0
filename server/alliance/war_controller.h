#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/war_messages.h"
#include "rules/social/alliance/war_persisted_state.h"

namespace morvik {

class AllianceWarBattleResult;
class LogicConfiguration;

// Whoever runs a war: stores it, and reaches its players. Players who have left keep an id of their own, which names
// nobody: what is for them is dropped.
class IAllianceWarControllerContext {
public:
    virtual ~IAllianceWarControllerContext() = default;

    virtual void SendMessage(const std::string& playerId, const AllianceWarServerToClientMessage& message) = 0;
    virtual void SendMessageToAll(const AllianceWarServerToClientMessage& message) = 0;
    virtual void SendAllianceEvent(int32_t allianceId, const std::string& eventType, const std::string& text) = 0;
    virtual void RequestImmediateSave() = 0;
    virtual void LogDebug(const std::string& message) = 0;
    virtual void LogWarning(const std::string& message) = 0;

    // Those who had no full team at the start.
    virtual void IncrementWarMissesAndOptOutIfNeeded(const AllianceWarPersistedState::PlayerList& alliance1Players,
                                                     const AllianceWarPersistedState::PlayerList& alliance2Players) = 0;
    // For an AllianceWarResultPendingOperation.
    virtual void SendWarResultAndUpdateWarStreak(const std::string& warId, const std::string& playerId,
                                                 const AllianceResult& ally, const AllianceResult& enemy,
                                                 bool hasAttacked, int32_t playerUnusedAttacks) = 0;
};

// The rules of one war, by the server's clock. Every change that players must see is sent when it happens. Players and
// alliances that are not in the war are ignored. It does not keep attacks from a war that has not started: its host
// does. One thread at a time.
class AllianceWarController {
public:
    static constexpr int64_t BattleDurationLimit = 900;  // seconds
    static constexpr int64_t BattleReservationDurationLimit = 180;

    // A refusal has the key of its text.
    struct Attack {
        std::string Error;
        std::shared_ptr<AllianceWarPlayer> Attacker;
        std::shared_ptr<AllianceWarPlayer> Defender;

        explicit operator bool() const { return Error.empty(); }
    };

    // Everybody is offline at first. The context must outlive the controller.
    AllianceWarController(IAllianceWarControllerContext& context, AllianceSummary alliance1, AllianceSummary alliance2,
                          std::shared_ptr<AllianceWarPersistedState> state,
                          std::shared_ptr<const LogicConfiguration> logicConfiguration);

    const AllianceWarPersistedState& State() const { return *_state; }
    // The war goes on by them, as it does at its players.
    void FollowRules(std::shared_ptr<const LogicConfiguration> newest) { _logicConfiguration = std::move(newest); }

    bool Tick();  // true once the war is over

    // ---- players and alliances ----

    std::optional<AllianceWarPushNotification> PlayerConnected(int32_t allianceId, const std::string& playerId);
    void PlayerDisconnected(const std::string& playerId) { OnPlayerOnlineStatusChanged(playerId, false); }
    void OnPlayerOnlineStatusChanged(const std::string& playerId, bool online);
    void UpdatePlayerData(const PlayerData& playerData);
    void UpdateMemberRank(const std::string& playerId, AllianceRank rank);
    void UpdateDefenseTeam(const std::string& playerId, const AllianceWarTeamData& newTeam);  // only before the start
    void UpdateAllianceData(const AllianceSummary& alliance);
    void UpdateWarTimes(int64_t startTime, int64_t duration);
    void AddAllianceWarPlayer(int32_t allianceId, const AllianceWarPlayer& player);  // fails after the start
    void RemoveAllianceWarPlayer(const std::string& memberId);                       // the team stays, without a name

    // ---- an attack: reserved, started, finished ----

    // When it can, the attacker's reservation of somebody else is released.
    Attack CanStartAttack(const std::string& playerId, const std::string& defenderId);
    std::optional<WarOpponent> ReserveOpponent(const std::string& playerId, const std::string& targetId);
    // Answers the key of a refusal, or an empty text.
    std::string StartAllianceWarBattle(const std::string& playerId, const std::string& opponentId,
                                       const std::vector<TeamMemberDefinition>& attackingTeamMembers);
    void HandleFinishAllianceWarBattle(const std::string& playerId, const std::string& opponentId,
                                       const AllianceWarBattleResult& battleResult);

private:
    const AllianceConfiguration& Rules() const;

    void StartWar();
    void AddSecondBatchIfDue();
    void ReviveTeams();
    void ExpireBattles();
    void FinishWar();
    void SendWarResults(const std::string& warId, const AllianceResult& ally, const AllianceResult& enemy);
    void SendTopAttackers(int32_t allianceId);

    std::shared_ptr<AllianceWarPlayer> FindForUpdate(const std::string& playerId, const char* what);
    void AddPlayer(int32_t allianceId, const AllianceWarPlayer& player);
    void AddAnonymizedPlayer(int32_t allianceId, AllianceWarPlayer player);
    void SendPlayerUpdated(const AllianceWarPlayer& player);
    void SendPlayerRemoved(const std::string& playerId);

    void RemoveAttackReservation(WarBattleData reservation);
    void FinishBattle(const std::string& attackerId, const std::string& defenderId, int32_t points);
    void SendBattleFinished(const std::string& attackerId, const AllianceWarPlayer& defender, int32_t points);

    IAllianceWarControllerContext& _context;
    AllianceSummary _alliance1;
    AllianceSummary _alliance2;
    std::shared_ptr<AllianceWarPersistedState> _state;
    std::shared_ptr<const LogicConfiguration> _logicConfiguration;
};

}  // namespace morvik
