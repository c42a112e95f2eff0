/*
 * Takes the server's war from its start to its report. StartWar records each side's initial
 * health, Finish judges both sides by that and by their points, and GetWarResult turns the outcome
 * into a result for each side, so it has to come after Finish. In between, lives are added and
 * dead teams revived on the same two player dictionaries.
 */
#include "rules/social/alliance/war_persisted_state.h"

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(WarBattleData) = {
    MEMBER(AttackerId),
    MEMBER(DefenderId),
    MEMBER(AttackReservationTime),
    MEMBER(StartTime),
};
MODEL_MEMBERS(AllianceWarPersistedState) = {
    MEMBER(_alliance1InitialHealth), MEMBER(_alliance2InitialHealth), MEMBER(SecondBatchLivesAdded),
    MEMBER(CurrentBattles),          MEMBER(AbSegmentName),           MEMBER(Alliance1MemberCount),
    MEMBER(Alliance2MemberCount),    MEMBER(Alliance1WarScore),       MEMBER(Alliance2WarScore),
};

namespace {

// Health at the start is judged before points: a side without any loses and its enemy wins by
// default, while two such sides draw. Otherwise 120 points against 90 is a win.
WarResultType ResultOfSide(int32_t ownHealth, int32_t enemyHealth, int32_t ownPoints, int32_t enemyPoints) {
    using enum WarResultType;
    if (enemyHealth < 1) return ownHealth < 1 ? Draw : WinByDefault;
    if (ownHealth < 1) return Lose;
    if (ownPoints == enemyPoints) return Draw;
    return ownPoints > enemyPoints ? Win : Lose;
}

}  // namespace

AllianceWarPersistedState::PlayerList AllianceWarPersistedState::RemoveNonFullTeams(Players& players) {
    // Collected first and removed after, so the dictionary does not change while it is walked. The
    // returned list shares ownership, which keeps the removed players alive.
    const PlayerList removed =
        GLH::Where(players.Values().ToList(), [](const auto& player) { return !player->IsFull(); });
    for (const auto& player : removed) players.Remove(player->Id);
    return removed;
}

void AllianceWarPersistedState::StartWar() {
    Started = true;
    // Players removed later do not lower these values.
    _alliance1InitialHealth = GetInitialHealth(Alliance1Players);
    _alliance2InitialHealth = GetInitialHealth(Alliance2Players);
}

// Call it once in a war, as each call adds the lives. The flag tells GetAllianceResult that the
// batch is already in the energy left.
void AllianceWarPersistedState::AddSecondBatchLives(int32_t lives) {
    AddEnergy(lives);
    SecondBatchLivesAdded = true;
}

void AllianceWarPersistedState::ClearOnlinePlayers() {
    for (const Players* side : {&Alliance1Players, &Alliance2Players}) {
        for (const auto& player : side->Values()) player->IsOnline = false;
    }
}

AllianceWarPersistedState::PlayerList AllianceWarPersistedState::ReviveDeadPlayersIfNeeded(
    const AllianceConfiguration& allianceConfiguration) {
    PlayerList revived;
    for (const Players* side : {&Alliance1Players, &Alliance2Players}) {
        // Taken before anybody is revived. Checked inside the loop, the first revival would make
        // the rest of the side wait for their time.
        const bool wipedOut = !GLH::Any(*side, [](const Players::Pair& player) { return !player.Value->IsDead(); });
        for (const auto& player : side->Values()) {
            if (!player->IsDead() || (!wipedOut && player->TimeToRevival(allianceConfiguration) > 0)) continue;
            player->TeamData.ReviveHeroes();
            revived.push_back(player);
        }
    }
    return revived;
}

void AllianceWarPersistedState::Finish() {
    Finished = true;
    // A side that began with health but has no players left forfeits its points before the results
    // are worked out: 120 against 90 becomes 0 against 90, a loss.
    if (_alliance1InitialHealth >= 1 && _alliance2InitialHealth >= 1) {
        if (Alliance1Players.Empty()) Alliance1Points = 0;
        if (Alliance2Players.Empty()) Alliance2Points = 0;
    }
    Alliance1Result = ResultOfSide(_alliance1InitialHealth, _alliance2InitialHealth, Alliance1Points, Alliance2Points);
    Alliance2Result = ResultOfSide(_alliance2InitialHealth, _alliance1InitialHealth, Alliance2Points, Alliance1Points);
}

int32_t AllianceWarPersistedState::GetWarRewardTier(WarResultType result) {
    switch (result) {
        // A win by default ranks below a draw; a loss falls through to tier 1.
        case WarResultType::WinByDefault: return 2;
        case WarResultType::Draw: return 3;
        case WarResultType::Win: return 4;
        default: return 1;
    }
}

WarResult AllianceWarPersistedState::GetWarResult(const AllianceSummary& alliance1, const AllianceSummary& alliance2,
                                                  int32_t warSecondBatchEnergy) const {
    // Alliances 12 and 34 with start time 5000 give the id war_12_34_5000.
    return {"war_" + std::to_string(Alliance1Id) + "_" + std::to_string(Alliance2Id) + "_" + std::to_string(StartTime),
            GetAllianceResult(alliance1, Alliance1Players, Alliance1Points, Alliance1Result, warSecondBatchEnergy),
            GetAllianceResult(alliance2, Alliance2Players, Alliance2Points, Alliance2Result, warSecondBatchEnergy)};
}

AllianceResult AllianceWarPersistedState::GetAllianceResult(const AllianceSummary& summary, const Players& players,
                                                            int32_t points, WarResultType result,
                                                            int32_t warSecondBatchEnergy) const {
    AllianceResult side;
    side.AllianceSummary = summary;
    side.Result = result;
    side.RewardTier = GetWarRewardTier(result);
    // Finish leaves the points alone when either side began without health, so an empty side is
    // set to 0 here.
    side.AlliancePoints = players.Empty() ? 0 : points;
    FindTopPlayer(players, side);
    for (const auto& [id, player] : players) {
        // With 2 energy left and a batch of 3 not yet added, 5 attacks count as unused; once the
        // batch is added, only the energy left counts.
        side.PlayersUnusedAttacks.Add(id, player->WarEnergyLeft + (SecondBatchLivesAdded ? 0 : warSecondBatchEnergy));
        if (HasAttacked(id)) side.HaveAttackedPlayers.push_back(id);
    }
    return side;
}

// Of equal points, who has begun to attack later.
void AllianceWarPersistedState::FindTopPlayer(const Players& players, AllianceResult& result) const {
    for (const auto& [id, points] : PointsByAttacker()) {
        // Equal points replace the earlier pick. Attackers who are not in this side's dictionary,
        // such as the enemy's, are passed over.
        if (points < result.TopPlayerAlliancePointsStolen || !players.ContainsKey(id)) continue;
        result.TopPlayer = players.Item(id)->AsPlayerData();
        result.TopPlayerAlliancePointsStolen = points;
    }
}

}  // namespace morvik
