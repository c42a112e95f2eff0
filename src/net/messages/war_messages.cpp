/*
 * Brings a client's copy of a war up to date from what the server sends. The member lists say what
 * each message carries, AddWarMessages enters the types into the server-to-client family, and
 * ApplyTo writes the contents into the AllianceWarClientState it is given. Several messages look
 * up a player first and change nothing if the id is unknown; others pass their values straight on
 * to a method of the state.
 */
#include "net/messages/war_messages.h"

namespace morvik {

MODEL_MEMBERS(AllianceWarServerToClientMessage) = {};
MODEL_MEMBERS(AllianceWarPushNotification) = {MEMBER(WarState, Optional), MEMBER(NextWarStartTime, Optional)};
MODEL_MEMBERS(AllianceWarDisconnectedNotification) = {};
MODEL_MEMBERS(StartAllianceWarNotification) = {};
MODEL_MEMBERS(FinishAllianceWarNotification) = {
    MEMBER(Alliance1Id),
    MEMBER(Alliance1Result),
    MEMBER(Alliance2Id),
    MEMBER(Alliance2Result),
};
MODEL_MEMBERS(AllianceWarLivesAddedNotification) = {MEMBER(LivesAdded)};
MODEL_MEMBERS(ReserveAttackAllianceWarResponse) = {};
MODEL_MEMBERS(ReserveAttackAllianceWarNotification) = {MEMBER(AttackerId), MEMBER(DefenderId)};
MODEL_MEMBERS(RemoveReserveAttackAllianceWarNotification) = {MEMBER(DefenderId)};
MODEL_MEMBERS(StartAllianceWarBattleNotification) = {MEMBER(AttackerId), MEMBER(DefenderId)};
MODEL_MEMBERS(FinishAllianceWarBattleResponse) = {MEMBER(DefenderId), MEMBER(DefenderTeamData), MEMBER(PointsWon)};
MODEL_MEMBERS(FinishAllianceWarBattleNotification) = {
    MEMBER(AttackerId),
    MEMBER(DefenderId),
    MEMBER(DefenderTeamData),
    MEMBER(AttackerPointsWon),
    MEMBER(AttackerWarEnergyLeft),
};
MODEL_MEMBERS(AllianceWarPlayerOnlineNotification) = {MEMBER(PlayerId), MEMBER(Online)};
MODEL_MEMBERS(AllianceWarPlayerUpdatedNotification) = {MEMBER(Player)};
MODEL_MEMBERS(AllianceWarPlayerAddedNotification) = {MEMBER(AllianceId), MEMBER(Player)};
MODEL_MEMBERS(AllianceWarPlayerRemovedNotification) = {MEMBER(MemberId)};
MODEL_MEMBERS(AllianceWarAllianceUpdateNotification) = {MEMBER(Alliance)};

// The common base AllianceWarServerToClientMessage is left out on purpose of the chain: only its
// concrete descendants are entered. A new war message needs an entry here besides its member list.
void AddWarMessages() {
    ModelFamilyOf<ServerToClientMessage>()
        .Add<AllianceWarPushNotification>()
        .Add<AllianceWarDisconnectedNotification>()
        .Add<StartAllianceWarNotification>()
        .Add<FinishAllianceWarNotification>()
        .Add<AllianceWarLivesAddedNotification>()
        .Add<ReserveAttackAllianceWarResponse>()
        .Add<ReserveAttackAllianceWarNotification>()
        .Add<RemoveReserveAttackAllianceWarNotification>()
        .Add<StartAllianceWarBattleNotification>()
        .Add<FinishAllianceWarBattleResponse>()
        .Add<FinishAllianceWarBattleNotification>()
        .Add<AllianceWarPlayerOnlineNotification>()
        .Add<AllianceWarPlayerUpdatedNotification>()
        .Add<AllianceWarPlayerAddedNotification>()
        .Add<AllianceWarPlayerRemovedNotification>()
        .Add<AllianceWarAllianceUpdateNotification>();
}

namespace {

// Shared by both messages that end a battle. The team data replaces the defender's old data as a
// whole, so it must be the complete state after the battle and not a difference.
void FreeDefender(AllianceWarClientState& war, const std::string& defenderId, const AllianceWarTeamData& team) {
    const auto defender = war.GetPlayer(defenderId);
    if (!defender) return;
    defender->ClearAttacker();
    defender->TeamData = team;
}

}  // namespace

void StartAllianceWarNotification::ApplyTo(AllianceWarClientState& war) const { war.StartWar(); }

// The message names both sides, and the client picks the result of the one it holds as
// Alliance1Id. With 7 in the copy, a message with 7 as its first alliance gives Alliance1Result;
// one with 9 first and 7 second gives Alliance2Result. Alliance2Id itself is not compared, so the
// message must belong to this war.
void FinishAllianceWarNotification::ApplyTo(AllianceWarClientState& war) const {
    war.FinishWar(war.Alliance1Id == Alliance1Id ? Alliance1Result : Alliance2Result);
}

void AllianceWarLivesAddedNotification::ApplyTo(AllianceWarClientState& war) const { war.AddEnergy(LivesAdded); }

void ReserveAttackAllianceWarNotification::ApplyTo(AllianceWarClientState& war) const {
    if (const auto defender = war.GetPlayer(DefenderId)) defender->AttackerId = AttackerId;
}

// Takes back only the reservation: IsUnderAttack stays as it is, and the team data is not touched.
void RemoveReserveAttackAllianceWarNotification::ApplyTo(AllianceWarClientState& war) const {
    if (const auto defender = war.GetPlayer(DefenderId)) defender->AttackerId.reset();
}

// Sets the attacker again and does not rely on an earlier reservation, so the copy is right even
// if that message never came.
void StartAllianceWarBattleNotification::ApplyTo(AllianceWarClientState& war) const {
    const auto defender = war.GetPlayer(DefenderId);
    if (!defender) return;
    defender->AttackerId = AttackerId;
    defender->IsUnderAttack = true;
}

// PointsWon is not entered here. The battle is added to the copy by
// FinishAllianceWarBattleNotification, and adding it here too would enter it twice.
void FinishAllianceWarBattleResponse::ApplyTo(AllianceWarClientState& war) const {
    FreeDefender(war, DefenderId, DefenderTeamData);
}

// An unknown defender ends only FreeDefender, so the battle and the attacker's energy are still
// recorded. The energy is what the attacker has left, not what the battle cost: 2 is passed on as
// 2, with no subtraction.
void FinishAllianceWarBattleNotification::ApplyTo(AllianceWarClientState& war) const {
    FreeDefender(war, DefenderId, DefenderTeamData);
    war.AddBattle(AttackerId, DefenderId, AttackerPointsWon);
    war.SetWarEnergy(AttackerId, AttackerWarEnergyLeft);
}

void AllianceWarPlayerOnlineNotification::ApplyTo(AllianceWarClientState& war) const {
    war.MarkPlayerAsOnline(PlayerId, Online);
}

// Updates a player already in the copy and never adds one; that takes
// AllianceWarPlayerAddedNotification, which also names the alliance.
void AllianceWarPlayerUpdatedNotification::ApplyTo(AllianceWarClientState& war) const {
    if (const auto player = war.GetPlayer(Player.Id)) player->Update(Player);
}

void AllianceWarPlayerAddedNotification::ApplyTo(AllianceWarClientState& war) const {
    war.AddAlliancePlayer(AllianceId, Player);
}

void AllianceWarPlayerRemovedNotification::ApplyTo(AllianceWarClientState& war) const { war.RemovePlayer(MemberId); }

// Only the summary of the enemy alliance is replaced. An update about any other alliance, the
// client's own included, leaves this copy unchanged.
void AllianceWarAllianceUpdateNotification::ApplyTo(AllianceWarClientState& war) const {
    if (Alliance.Id == war.EnemyAlliance.Id) war.EnemyAlliance = Alliance;
}

}  // namespace morvik
