/*
 * Keeps the state of a war between two alliances: the players, the points, the battles fought and
 * the war energy left. Players are looked up by id on side 1 and then on side 2. A finished battle
 * enters through AddBattle, which raises the total of the attacker's side and extends the history
 * from which the points per player are later counted. The client's state is built from a whole war
 * by putting its own alliance on side 1 and giving it its own player objects.
 */
#include "rules/social/alliance/war_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/common/seconds_until.h"
#include "rules/configuration/alliance_configuration.h"

namespace morvik {

MODEL_MEMBERS(AllianceWarPlayer) = {
    MEMBER(TeamData),      MEMBER(UsedOwnedHeroIds), MEMBER(AttackerId, Optional), MEMBER(Anonymized, Optional),
    MEMBER(IsUnderAttack), MEMBER(MissedWars),       MEMBER(WarEnergyLeft),
};
MODEL_MEMBERS(WarBattleEntry) = {
    MEMBER(AttackerId),
    MEMBER(DefenderId),
    MEMBER(PointsWon),
    MEMBER(BattleFinishedTime, Optional),
};
MODEL_MEMBERS(AllianceWarState) = {
    TYPE_TAG(StateType),     MEMBER(Alliance1Id),   MEMBER(Alliance1Players), MEMBER(Alliance1Points),
    MEMBER(Alliance1Result), MEMBER(Alliance2Id),   MEMBER(Alliance2Players), MEMBER(Alliance2Points),
    MEMBER(Alliance2Result), MEMBER(StartTime),     MEMBER(Duration),         MEMBER(Started),
    MEMBER(Finished),        MEMBER(BattleHistory), MEMBER(WarRuleConfigId),
};
MODEL_MEMBERS(AllianceWarClientState) = {MEMBER(EnemyAlliance)};

// ---- a player ----

AllianceWarPlayer::AllianceWarPlayer(const AllianceMember& member, AllianceWarTeamData teamData,
                                     int32_t initialWarEnergy, int32_t missedWars)
    : AllianceMember(member), TeamData(std::move(teamData)), MissedWars(missedWars), WarEnergyLeft(initialWarEnergy) {
    // The copied member may have been online, so the flag is cleared until MarkPlayerAsOnline sets
    // it.
    IsOnline = false;
}

// An attacker without a running fight is a reservation; once IsUnderAttack is set, the same
// AttackerId means a battle.
bool AllianceWarPlayer::IsReserved() const { return !IsNullOrEmpty(AttackerId) && !IsUnderAttack; }
bool AllianceWarPlayer::CanBeAttacked() const { return IsNullOrEmpty(AttackerId) && !IsUnderAttack && !IsDead(); }

int64_t AllianceWarPlayer::TimeToRevival(const AllianceConfiguration& allianceConfiguration) const {
    return TeamData.RevivalTime(allianceConfiguration) - GLH::ServerTimeSeconds();
}

// Works in place, so those who hold a pointer to this player see the new values.
void AllianceWarPlayer::Update(const AllianceWarPlayer& other) {
    UpdateFrom(other);
    TeamData = other.TeamData;
    UsedOwnedHeroIds = other.UsedOwnedHeroIds;
    AttackerId = other.AttackerId;
    IsUnderAttack = other.IsUnderAttack;
    WarEnergyLeft = other.WarEnergyLeft;
}

// Both fields go together, since either one alone would still keep CanBeAttacked false.
void AllianceWarPlayer::ClearAttacker() {
    AttackerId.reset();
    IsUnderAttack = false;
}

// ---- reading the war ----

int32_t AllianceWarState::TimeToStart() const { return SecondsUntil(StartTime); }
int32_t AllianceWarState::TimeToFinish() const { return SecondsUntil(EndTime()); }

// The share is in thousandths of the duration: with 500 and a duration of 7200, the second batch
// comes 3600 seconds after the start.
int32_t AllianceWarState::TimeToSecondBatchLives(const AllianceConfiguration& allianceConfiguration) const {
    return SecondsUntil(StartTime + allianceConfiguration.WarSecondBatchEnergyTimePerMil * Duration / 1000);
}

std::shared_ptr<AllianceWarPlayer> AllianceWarState::GetPlayer(const std::string& playerId) const {
    return GLH::Lookup(Alliance1Players.ContainsKey(playerId) ? Alliance1Players : Alliance2Players, playerId);
}

// The plain id is tried first; for "p7" the second lookup is "anon_p7", which finds the team of
// someone who has left.
std::shared_ptr<AllianceWarPlayer> AllianceWarState::GetPlayerOrAnonymized(const std::string& playerId) const {
    const auto player = GetPlayer(playerId);
    return player ? player : GetPlayer(AllianceWarPlayer::AnonymizedPlayerPrefix + playerId);
}

int32_t AllianceWarState::GetAllianceId(const std::string& playerId) const {
    if (Alliance1Players.ContainsKey(playerId)) return Alliance1Id;
    return Alliance2Players.ContainsKey(playerId) ? Alliance2Id : -1;
}

int32_t AllianceWarState::GetWarEnergy(const std::string& playerId) const {
    const auto player = GetPlayer(playerId);
    return player ? player->WarEnergyLeft : 0;
}

// Sums the side opposite the player as it stands now, so adding or removing players changes what
// the same damage is worth.
int32_t AllianceWarState::GetEnemyAllianceCurrentInitialHealth(const std::string& playerId) const {
    if (Alliance1Players.ContainsKey(playerId)) return GetInitialHealth(Alliance2Players);
    return Alliance2Players.ContainsKey(playerId) ? GetInitialHealth(Alliance1Players) : 0;
}

bool AllianceWarState::HasAttacked(const std::string& playerId) const {
    return GLH::Any(BattleHistory, [&](const WarBattleEntry& battle) { return battle.AttackerId == playerId; });
}

// Totals are rebuilt from the history on each call. Battles for 30 and 12 points by one attacker
// become a single entry of 42.
IndexedDictionary<std::string, int32_t> AllianceWarState::PointsByAttacker() const {
    IndexedDictionary<std::string, int32_t> points;
    for (const WarBattleEntry& battle : BattleHistory) {
        points.SetItem(battle.AttackerId, GLH::Lookup(points, battle.AttackerId) + battle.PointsWon);
    }
    return points;
}

// Players without a battle get a row with 0 points. An anonymized player has no name and is
// skipped, though the side's total still holds the points won.
std::vector<WarPointsByPlayer> AllianceWarState::GetPointsByPlayer(int32_t allianceId) const {
    if (allianceId != Alliance1Id && allianceId != Alliance2Id) return {};
    const auto points = PointsByAttacker();
    std::vector<WarPointsByPlayer> rows;
    for (const auto& [id, player] : allianceId == Alliance1Id ? Alliance1Players : Alliance2Players) {
        if (!player->Name.empty()) rows.push_back({player, GLH::Lookup(points, id)});
    }
    return rows;
}

// ---- points ----

int32_t AllianceWarState::GetInitialHealth(const Players& players) {
    return GLH::Sum(players, [](const Players::Pair& player) { return player.Value->TeamData.InitialHealth(); });
}

// The damage's share of the whole enemy side, rounded up.
int32_t AllianceWarState::GetAlliancePoints(int32_t damageDone, int32_t initialAllianceHealth) {
    // Without health on the enemy side there is nothing to divide by.
    if (initialAllianceHealth < 1) return 0;
    // Adding the divisor less one rounds up: 1 damage against 3000 health gives (1000 + 2999) /
    // 3000 = 1 point, where plain division would give 0.
    return (damageDone * PointsPerFullAllianceHealth + initialAllianceHealth - 1) / initialAllianceHealth;
}

// The configured minimum applies even when the share is 0. With a minimum of 5, a share of 1 point
// becomes 5.
int32_t AllianceWarState::GetAllianceVictoryPoints(int32_t damageDone, int32_t initialAllianceHealth,
                                                   const AllianceConfiguration& allianceConfiguration) {
    return std::max(GetAlliancePoints(damageDone, initialAllianceHealth),
                    allianceConfiguration.WarMinPointsPerBattleVictory);
}

int32_t AllianceWarState::GetVictoryBonus(const AllianceWarTeamData& team, int32_t initialAllianceHealth,
                                          const AllianceConfiguration& allianceConfiguration) {
    // The team's health is scaled in thousandths and then valued like damage. A team of 2000 at
    // 500 per mil is worth 1000, which against a side of 30000 gives 34 points before the minimum.
    const int32_t worth = team.InitialHealth() * allianceConfiguration.WarPointsMultiplierPerVictoryPerMil / 1000;
    return GetAllianceVictoryPoints(worth, initialAllianceHealth, allianceConfiguration);
}

// ---- changing the war ----

bool AllianceWarState::AddAlliancePlayer(int32_t allianceId, const AllianceWarPlayer& warPlayer) {
    // GetPlayer searches both sides, so nobody can be added to one side while already on the
    // other.
    if ((allianceId != Alliance1Id && allianceId != Alliance2Id) || GetPlayer(warPlayer.Id)) return false;
    Players& side = allianceId == Alliance1Id ? Alliance1Players : Alliance2Players;
    // The war stores its own copy; later changes to the argument don't reach it.
    side.Add(warPlayer.Id, std::make_shared<AllianceWarPlayer>(warPlayer));
    return true;
}

// Side 2 is tried only when side 1 had no such player. Points and battle history stay as they are.
bool AllianceWarState::RemovePlayer(const std::string& playerId) {
    return Alliance1Players.Remove(playerId) || Alliance2Players.Remove(playerId);
}

// True means that the player was found, also when the flag already had this value.
bool AllianceWarState::MarkPlayerAsOnline(const std::string& playerId, bool online) {
    const auto player = GetPlayer(playerId);
    if (player) player->IsOnline = online;
    return player != nullptr;
}

// Points for someone on neither side are dropped.
void AllianceWarState::AddAlliancePoints(const std::string& playerId, int32_t points) {
    if (Alliance1Players.ContainsKey(playerId)) {
        Alliance1Points += points;
    } else if (Alliance2Players.ContainsKey(playerId)) {
        Alliance2Points += points;
    }
}

// The side's total and the history must grow together, because the leaderboard counts from the
// history alone. The entry is written even when the attacker is on neither side.
void AllianceWarState::AddBattle(const std::string& attackerId, const std::string& defenderId, int32_t points) {
    AddAlliancePoints(attackerId, points);
    BattleHistory.push_back({attackerId, defenderId, points, GLH::ServerTimeSeconds()});
}

// Adds to what is left, without an upper limit here; SetWarEnergy replaces the value instead.
void AllianceWarState::AddEnergy(int32_t energy) {
    for (const Players* side : {&Alliance1Players, &Alliance2Players}) {
        for (const auto& player : side->Values()) player->WarEnergyLeft += energy;
    }
}

// ---- one side's view ----

AllianceWarClientState::AllianceWarClientState(const AllianceWarState& war, const AllianceSummary& enemyAlliance)
    : AllianceWarState(war), EnemyAlliance(enemyAlliance) {
    // The viewers' alliance must be side 1, since Allies, AllyPoints and WarResult read that side.
    // The result is copied rather than swapped, because side 2's is overwritten next.
    if (Alliance1Id == enemyAlliance.Id) {
        std::swap(Alliance1Id, Alliance2Id);
        std::swap(Alliance1Players, Alliance2Players);
        std::swap(Alliance1Points, Alliance2Points);
        Alliance1Result = Alliance2Result;
    }
    // The enemy's result is not passed on; this is just the default value.
    Alliance2Result = WarResultType::Lose;
    // Copying the war copied only the shared pointers. Each player is cloned here, or changes to
    // this view would also change the war it came from.
    for (Players* side : {&Alliance1Players, &Alliance2Players}) {
        for (const std::string& id : side->Keys())
            side->Item(id) = std::make_shared<AllianceWarPlayer>(*side->Item(id));
    }
}

// The second lookup still recognizes a former member by the original id, after the entry has moved
// to the prefixed one.
bool AllianceWarClientState::IsAlly(const std::string& playerId) const {
    return Allies().ContainsKey(playerId) || Allies().ContainsKey(AllianceWarPlayer::AnonymizedPlayerPrefix + playerId);
}

int32_t AllianceWarClientState::AlliancePoints(bool ally) const {
    if ((ally ? Allies() : Enemies()).Empty()) return 0;
    return ally ? AllyPoints() : EnemyPoints();
}

std::vector<WarPointsByPlayer> AllianceWarClientState::GetLeaderboard() const {
    std::vector<WarPointsByPlayer> rows = GetPointsByPlayer(Alliance1Id);
    for (WarPointsByPlayer& row : rows) row.IsAlly = true;
    for (const WarPointsByPlayer& row : GetPointsByPlayer(Alliance2Id)) rows.push_back(row);
    // The sort is stable, so on equal points allies stay ahead of enemies and each side keeps its
    // own order.
    std::stable_sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.WarPoints > b.WarPoints; });
    return rows;
}

// The result is that of side 1, the viewers' own; the enemy's stays untouched.
void AllianceWarClientState::FinishWar(WarResultType result) {
    Finished = true;
    Alliance1Result = result;
}

void AllianceWarClientState::SetWarEnergy(const std::string& playerId, int32_t warEnergy) {
    if (const auto player = GetPlayer(playerId)) player->WarEnergyLeft = warEnergy;
}

}  // namespace morvik
