#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/social/alliance/war_state.h"

namespace morvik {

// A reservation, or the battle that it has become.
class WarBattleData {
public:
    std::string AttackerId;
    std::string DefenderId;
    int64_t AttackReservationTime = 0;
    int64_t StartTime = 0;

    bool Started() const { return StartTime != 0; }
    void StartBattle(int64_t startTime) { StartTime = startTime; }

    MODEL(WarBattleData)
};

// The war as the server keeps it. A new one is made by setting the sides, the times and the rule.
class AllianceWarPersistedState : public AllianceWarState {
public:
    using PlayerList = std::vector<std::shared_ptr<AllianceWarPlayer>>;

    AllianceWarStateType StateType() const override { return AllianceWarStateType::Server; }

    bool SecondBatchLivesAdded = false;
    IndexedDictionary<std::string, WarBattleData> CurrentBattles;  // by attacker

    // How the war was matched; no rule reads these.
    std::string AbSegmentName;
    int32_t Alliance1MemberCount = 0;
    int32_t Alliance2MemberCount = 0;
    float Alliance1WarScore = 0;
    float Alliance2WarScore = 0;

    bool AnyAllianceDisbanded() const { return Alliance1Players.Empty() || Alliance2Players.Empty(); }

    static PlayerList RemoveNonFullTeams(Players& players);
    void StartWar() override;
    void AddSecondBatchLives(int32_t lives);
    void ClearOnlinePlayers();
    // Teams whose time has come, and a whole side when none of it stands.
    PlayerList ReviveDeadPlayersIfNeeded(const AllianceConfiguration& allianceConfiguration);
    void Finish();

    static int32_t GetWarRewardTier(WarResultType result);
    WarResult GetWarResult(const AllianceSummary& alliance1, const AllianceSummary& alliance2,
                           int32_t warSecondBatchEnergy) const;

private:
    AllianceResult GetAllianceResult(const AllianceSummary& summary, const Players& players, int32_t points,
                                     WarResultType result, int32_t warSecondBatchEnergy) const;
    void FindTopPlayer(const Players& players, AllianceResult& result) const;

    int32_t _alliance1InitialHealth = 0;  // at the start
    int32_t _alliance2InitialHealth = 0;

    POLYMORPHIC_MODEL(AllianceWarPersistedState, AllianceWarState)
};

}  // namespace morvik
