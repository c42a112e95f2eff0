#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/battle/modes/war_team.h"
#include "rules/social/alliance/alliance_member.h"
#include "rules/social/alliance/war_result.h"

namespace morvik {

class AllianceConfiguration;

MORVIK_ENUM(AllianceWarStateType, Client, Server)

class AllianceWarPlayer : public AllianceMember {
public:
    // Who leaves the alliance leaves the team behind, without a name and with this before the id.
    static constexpr const char* AnonymizedPlayerPrefix = "anon_";

    AllianceWarPlayer() = default;
    AllianceWarPlayer(const AllianceMember& member, AllianceWarTeamData teamData, int32_t initialWarEnergy,
                      int32_t missedWars);  // offline

    AllianceWarTeamData TeamData;
    OrderedSet<std::string> UsedOwnedHeroIds;  // each hero attacks once in a war
    std::optional<std::string> AttackerId;     // who has reserved this player, or is fighting the team
    bool Anonymized = false;
    bool IsUnderAttack = false;
    int32_t MissedWars = 0;
    int32_t WarEnergyLeft = 0;

    bool IsDead() const { return TeamData.IsDead(); }
    bool IsFull() const { return TeamData.IsFull(); }
    bool IsReserved() const;
    bool CanBeAttacked() const;
    int64_t TimeToRevival(const AllianceConfiguration& allianceConfiguration) const;  // 0 or less: it is due

    void Update(const AllianceWarPlayer& other);  // all but Anonymized and MissedWars
    void ClearAttacker();

    POLYMORPHIC_MODEL(AllianceWarPlayer, AllianceMember)
};

// A finished battle.
class WarBattleEntry {
public:
    std::string AttackerId;
    std::string DefenderId;
    int32_t PointsWon = 0;
    int64_t BattleFinishedTime = 0;

    MODEL(WarBattleEntry)
};

struct WarPointsByPlayer {
    std::shared_ptr<AllianceWarPlayer> Player;
    int32_t WarPoints = 0;
    bool IsAlly = false;
};

// A war between two alliances. The server has the true one (war_persisted_state.h); a client gets a copy when it
// connects, which only the server's pushes change. Times are by the server's clock.
class AllianceWarState {
public:
    using Players = IndexedDictionary<std::string, std::shared_ptr<AllianceWarPlayer>>;

    static constexpr int32_t PointsPerFullAllianceHealth = 1000;

    virtual ~AllianceWarState() = default;
    virtual AllianceWarStateType StateType() const = 0;
    virtual void StartWar() { Started = true; }

    int32_t Alliance1Id = 0;
    Players Alliance1Players;
    int32_t Alliance1Points = 0;
    WarResultType Alliance1Result = WarResultType::Lose;
    int32_t Alliance2Id = 0;
    Players Alliance2Players;
    int32_t Alliance2Points = 0;
    WarResultType Alliance2Result = WarResultType::Lose;
    int64_t StartTime = 0;  // before it, the war is being prepared
    int64_t Duration = 0;
    bool Started = false;
    bool Finished = false;
    std::vector<WarBattleEntry> BattleHistory;
    std::string WarRuleConfigId;

    int64_t EndTime() const { return StartTime + Duration; }
    int32_t TimeToStart() const;  // these three never below 0
    int32_t TimeToFinish() const;
    int32_t TimeToSecondBatchLives(const AllianceConfiguration& allianceConfiguration) const;
    bool TimeOut() const { return TimeToFinish() < 1; }

    // For a player who is on neither side: null, -1, 0 and 0.
    std::shared_ptr<AllianceWarPlayer> GetPlayer(const std::string& playerId) const;
    int32_t GetAllianceId(const std::string& playerId) const;
    int32_t GetWarEnergy(const std::string& playerId) const;
    int32_t GetEnemyAllianceCurrentInitialHealth(const std::string& playerId) const;
    std::shared_ptr<AllianceWarPlayer> GetPlayerOrAnonymized(const std::string& playerId) const;

    bool HasAttacked(const std::string& playerId) const;
    std::vector<WarPointsByPlayer> GetPointsByPlayer(int32_t allianceId) const;  // without those who have left

    static int32_t GetInitialHealth(const Players& players);
    static int32_t GetAlliancePoints(int32_t damageDone, int32_t initialAllianceHealth);
    static int32_t GetAllianceVictoryPoints(int32_t damageDone, int32_t initialAllianceHealth,
                                            const AllianceConfiguration& allianceConfiguration);
    // What finishing off a team wins, besides the points for the damage.
    static int32_t GetVictoryBonus(const AllianceWarTeamData& team, int32_t initialAllianceHealth,
                                   const AllianceConfiguration& allianceConfiguration);

    // False when nothing has changed: the alliance or the player is unknown, or the player is there already.
    bool AddAlliancePlayer(int32_t allianceId, const AllianceWarPlayer& warPlayer);
    bool RemovePlayer(const std::string& playerId);
    bool MarkPlayerAsOnline(const std::string& playerId, bool online);
    void AddAlliancePoints(const std::string& playerId, int32_t points);
    void AddBattle(const std::string& attackerId, const std::string& defenderId, int32_t points);
    void AddEnergy(int32_t energy);  // for everybody

protected:
    IndexedDictionary<std::string, int32_t> PointsByAttacker() const;  // in the order of their first battles

    POLYMORPHIC_MODEL(AllianceWarState)
};

// The war as the members of one alliance see it: they are side 1.
class AllianceWarClientState : public AllianceWarState {
public:
    AllianceWarClientState() = default;
    // A copy of its own, for the side that is not the enemy's.
    AllianceWarClientState(const AllianceWarState& war, const AllianceSummary& enemyAlliance);

    AllianceWarStateType StateType() const override { return AllianceWarStateType::Client; }

    AllianceSummary EnemyAlliance;

    const Players& Allies() const { return Alliance1Players; }
    const Players& Enemies() const { return Alliance2Players; }
    int32_t AllyPoints() const { return Alliance1Points; }
    int32_t EnemyPoints() const { return Alliance2Points; }
    WarResultType WarResult() const { return Alliance1Result; }

    bool IsAlly(const std::string& playerId) const;  // also one who has left
    int32_t AlliancePoints(bool ally) const;         // 0 for a side without players
    std::vector<WarPointsByPlayer> GetLeaderboard() const;

    void FinishWar(WarResultType result);
    void SetWarEnergy(const std::string& playerId, int32_t warEnergy);

    POLYMORPHIC_MODEL(AllianceWarClientState, AllianceWarState)
};

}  // namespace morvik
