#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/war/wars.h"
#include "server/battle/battle_answers.h"

namespace morvik {

namespace {

void ReserveInWar(OperationCall& call, const ReserveWarOpponentOperation& operation) {
    Wars wars(call.World);
    WarRecord* war = wars.Of(call.Player);
    if (!war || !war->State->Started) return;
    const auto opponent = wars.ControllerOf(*war).ReserveOpponent(call.Player.PlayerId, operation.OpponentId);
    AnswerWarOpponent(call, opponent ? std::make_shared<WarOpponent>(*opponent) : nullptr);
}

// A reservation may have run out while the team was chosen or the line was down: the attack counts as long as the enemy
// is free. Else it is refused, so that nobody fights for nothing.
void StartInWar(OperationCall& call, const StartWarBattleOperation& operation) {
    const std::string& playerId = call.Player.PlayerId;
    const std::string& opponentId = Present(call.State.Battling->WarOpponent).Id;
    Wars wars(call.World);
    WarRecord* war = wars.WithAttackOf(call.Player);
    if (!war) war = wars.Of(call.Player);
    if (!war || !war->State->Started) throw GameLogicException("The attack is refused: there is no war");
    const WarBattleData* const reserved = war->State->CurrentBattles.TryGetValue(playerId);
    TeamDefinition team;
    team.TeamMembers = operation.TeamMembers;
    const bool allowed = !(reserved && reserved->Started()) &&  // beginning anew would be a second chance
                         std::ssize(team.TeamMembers) <= TeamDefinition::Size &&
                         call.State.Heroes->CanUseAllianceWarAttackTeam(team) == OperationResult::Ok;
    const std::string error =
        allowed ? wars.ControllerOf(*war).StartAllianceWarBattle(playerId, opponentId, team.TeamMembers)
                : "war.invalid_team";
    if (!error.empty()) throw GameLogicException("The attack is refused: " + error);
}

void FinishInWar(OperationCall& call, const BattleFinishedEvent& finished) {
    const auto* battle = dynamic_cast<const AllianceWarBattleData*>(finished.BattleData.get());
    if (battle)
        Wars(call.World)
            .FinishAttack(call.Player, *battle, dynamic_cast<const AllianceWarBattleResult&>(*finished.BattleResult));
}

void FollowAlliance(World& world, const AllianceChange& change) {
    using enum AllianceChange::Kind;
    Wars wars(world);
    if (change.What == Joined) wars.Connect(*change.Player);
    WarRecord* war = wars.Of(change.Alliance.Id);
    if (!war) return;
    // Whoever has stayed to the end gets his result, though the last fights take a while.
    if (change.What == Left && world.Now() < war->State->EndTime())
        wars.ControllerOf(*war).RemoveAllianceWarPlayer(change.Player->PlayerId);
    if (change.What == SettingsChanged) {
        (war->Alliance1.Id == change.Alliance.Id ? war->Alliance1 : war->Alliance2) = change.Alliance;
        wars.ControllerOf(*war).UpdateAllianceData(change.Alliance);
    }
    wars.RefreshPlayers(*war);
}

void RefreshWarOf(World& world, const ServerPlayer& player) {
    Wars wars(world);
    if (WarRecord* war = wars.Of(player)) wars.RefreshPlayers(*war);
}

// Who gets ready without a line tells it when the line is back.
void FollowPreparation(OperationCall& call, const Operation& operation) {
    Wars wars(call.World);
    WarRecord* war = wars.Of(call.Player);
    if (!war) return;
    wars.AdmitLate(*war, call.Player, operation.Time);
    wars.RefreshPlayers(*war);
}

}  // namespace

void AddWarAnswers(ServerTables& tables) {
    tables.OnTick.push_back([](World& world) {
        if (!Alliances(world).Existing().empty()) Wars(world).Tick();
    });
    tables.OnOnline.push_back([](World& world, ServerPlayer& player) { Wars(world).Connect(player); });
    tables.OnOffline.push_back(RefreshWarOf);
    tables.OnAllianceChange.push_back(FollowAlliance);
    tables.OnOperation<UpdateAllianceWarDefenseTeamOperation>(FollowPreparation);
    tables.OnOperation<UpdateWarParticipationOperation>(FollowPreparation);
    OnBattleFinished(tables, FinishInWar);
    tables.OnOperation<ReserveWarOpponentOperation>(ReserveInWar);
    tables.OnOperation<StartWarBattleOperation>(StartInWar);
    AddWarCommands(tables);
}

}  // namespace morvik
