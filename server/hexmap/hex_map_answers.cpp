#include <algorithm>

#include "net/messages/leaderboard_messages.h"
#include "net/messages/player_messages.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "server/battle/battle_answers.h"
#include "server/hexmap/expeditions.h"

// What members do on the map, and what they ask about it.

namespace morvik {

namespace {

constexpr const char* NoExplorer = "hexmap.player.unknown";

// The controller's own checks do not ask whether the event has begun.
std::string TryDeed(OperationCall& call, const std::function<std::string(Expedition&)>& deed) {
    const auto expedition = Expedition::Of(call.World, call.Player);
    if (!expedition) return NoExplorer;
    if (!expedition->Map.Started) return "hexmap.not_started";
    expedition->Record->LastBattles.Remove(call.Player.PlayerId);  // he has been on the island since
    return deed(*expedition);
}

void AnswerDeed(OperationCall& call, std::string refusal) {
    const auto response = std::make_shared<HexMapActionResponse>();
    if (!refusal.empty()) response->Error = std::move(refusal);
    call.Response = response;
}

// The battle's rule takes the client's word for the foe. It may have missed the latest blows of others, no more.
bool IsFoeOf(const HexCellState& cell, const StartHexMapBattleOperation& start) {
    return start.LevelId == cell.LevelId && start.EnemyId == cell.EnemyId && start.TitanLevel == cell.TitanLevel &&
           start.TitanMaxHealth == cell.TitanMaxHealth && start.TitanDamageReceived >= 0 &&
           start.TitanDamageReceived <= cell.TitanDamageReceived && start.HordeEnemiesLeft >= cell.HordeEnemiesLeft;
}

// Likewise for the bonuses from which a hero's carried health is worked out.
bool CarriesItsOwnWounds(const HexMapPlayerState& explorer, const std::vector<HexMapTeamMember>& team) {
    return std::ranges::all_of(team, [&](const HexMapTeamMember& slot) {
        const HexMapTeamMember known = explorer.GetTeamMemberDefinitions({slot.OwnedIds}).front();
        return JsonHandler::Write(slot) == JsonHandler::Write(known);
    });
}

// Nor does the battle's rule count the heroes.
bool IsTeam(const GameProgress& state, const std::vector<HexMapTeamMember>& slots) {
    TeamDefinition team;
    for (const HexMapTeamMember& slot : slots) team.TeamMembers.push_back(slot.OwnedIds);
    state.Heroes->ValidateTeam(team);
    return std::ssize(slots) <= TeamDefinition::Size;
}

std::string BeginMapBattle(Expedition& expedition, const std::string& playerId,
                           const StartHexMapBattleOperation& start) {
    const HexMapAction attack = expedition.Map.CanStartAttack(expedition.Rules(), playerId);
    if (!attack) return attack.Error;
    if (!IsFoeOf(*attack.Cell, start)) return "hexmap.target.unknown";
    if (!CarriesItsOwnWounds(*attack.Player, start.TeamMembers)) return "hexmap.invalid_team";
    return expedition.Controller.StartBattle(playerId, start.TeamMembers, start.BattleItemIds,
                                             start.BlessingsToAmounts);
}

// The player's state has begun the battle in any case; the client drops one that is refused.
void OnMapBattleStart(OperationCall& call, const StartHexMapBattleOperation& start) {
    const std::string& id = call.Player.PlayerId;
    const std::string refusal = TryDeed(call, [&](Expedition& expedition) {
        const std::string error = IsTeam(call.State, start.TeamMembers) ? BeginMapBattle(expedition, id, start)
                                                                        : std::string("hexmap.invalid_team");
        std::erase(expedition.Record->RefusedBattles, id);
        if (!error.empty()) expedition.Record->RefusedBattles.push_back(id);
        return error;
    });
    if (!refusal.empty()) AnswerDeed(call, refusal);
}

// Negative when nobody has measured it.
int64_t MapBattleMillis(const OperationCall& call, const BattleData& battle, const Operation& ending) {
    const auto* finish = dynamic_cast<const FinishBattleOperation*>(&ending);
    if (!finish || finish->BattleTimeMillis < 0) return -1;
    return MillisInBattle(call.World, call.Player, battle, *finish);
}

// Whoever is away for long gets what he had done by then. If he ends his fight after all, the rest counts too.
void FinishMapBattle(Expedition& on, const std::string& playerId, const HexMapBattleResult& result, int64_t millis) {
    const auto before = GLH::Lookup(on.Record->LastBattles, playerId);
    if (!before || on.Map.CurrentBattles.ContainsKey(playerId))
        return on.Controller.HandleFinishBattle(playerId, result, millis);
    const bool hasDoneMore =
        result.HordeEnemiesKilled > before->EnemiesKilled || result.TitanHealthDamageDone > before->DamageDone;
    if (on.Map.Finished || !hasDoneMore || !on.Map.GetPlayer(playerId)) return;  // a member who only watches by now
    on.Map.CurrentBattles.SetItem(playerId, {playerId, before->CellState.Index, before->BattleStartTime});
    on.Controller.HandleFinishBattle(playerId, result, millis, *before);
}

void FinishMapBattles(OperationCall& call, const Operation& operation) {
    for (const auto& change : call.Changes) {
        const auto* finished = dynamic_cast<const BattleFinishedEvent*>(change.get());
        const auto* result = finished ? dynamic_cast<const HexMapBattleResult*>(finished->BattleResult.get()) : nullptr;
        const auto expedition = result ? Expedition::FoughtOnBy(call.World, call.Player) : nullptr;
        if (!expedition || std::erase(expedition->Record->RefusedBattles, call.Player.PlayerId) > 0) continue;
        FinishMapBattle(*expedition, call.Player.PlayerId, *result,
                        MapBattleMillis(call, *finished->BattleData, operation));
    }
}

// Only of fellow explorers.
void TellExplorersTeam(RequestCall& call, const GetHexMapPlayerInfoRequest& request) {
    const auto expedition = Expedition::Of(call.World, call.Player);
    ServerPlayer* fellow =
        expedition && expedition->Map.GetPlayer(request.PlayerId) ? call.World.FindPlayer(request.PlayerId) : nullptr;
    if (!fellow) return call.Refuse(NoExplorer);
    GetHexMapPlayerInfoResponse response;
    response.PlayerId = request.PlayerId;
    response.SameVersion = true;
    response.TeamData = HexMapTeamData::OfAttackTeam(call.World.StateOf(*fellow));
    call.Answer(response);
}

void TellBestExpeditions(RequestCall& call, const GetHexMapLeaderboardRequest& request) {
    const ExpeditionDirectory& directory = ExpeditionDirectory::Of(call.World);
    const Alliances alliances(call.World);
    const int64_t latestStart = directory.Records.empty() ? 0 : directory.Records.back()->Map->StartTime;
    TopAlliancesLeaderboardResponse response;
    for (const auto& record : directory.Ranking(latestStart, request.Difficulty)) {
        EventLeaderboardAllianceData& row = response.TopAlliances.emplace_back();
        static_cast<AllianceData&>(row) = alliances.DataOf(Present(alliances.Find(record->AllianceId)));
        row.CombinedScore = record->Map->GetTotalPoints();
    }
    call.Answer(response);
}

void TellExpeditionsRank(RequestCall& call, const GetHexMapRankingRequest& request) {
    const auto expedition = Expedition::Of(call.World, call.Player);
    AllianceRankingResponse response;
    if (expedition && expedition->Map.Difficulty == request.Difficulty) {
        response.Rank = ExpeditionDirectory::Of(call.World).RankOf(*expedition->Record);
        response.CombinedScore = expedition->Map.GetTotalPoints();
    }
    call.Answer(response);
}

}  // namespace

// The two debug operations do nothing: revealing the map and giving relics are commands of the server.
void AddHexMapAnswers(ServerTables& tables) {
    tables.OnOperation<HexMapMovePlayerOperation>([](OperationCall& call, const auto& move) {
        AnswerDeed(call, TryDeed(call, [&](Expedition& on) {
                       return on.Controller.MovePlayer(call.Player.PlayerId, move.Path);
                   }));
    });
    tables.OnOperation<CollectHexMapChestOperation>([](OperationCall& call, const auto&) {
        AnswerDeed(call,
                   TryDeed(call, [&](Expedition& on) { return on.Controller.CollectChest(call.Player.PlayerId); }));
    });
    tables.AfterOperation.push_back(FinishMapBattles);  // first: a start ends the battle before it
    tables.OnOperation<StartHexMapBattleOperation>(OnMapBattleStart);
    tables.OnRequest<GetHexMapPlayerInfoRequest>(TellExplorersTeam);
    tables.OnRequest<GetHexMapLeaderboardRequest>(TellBestExpeditions);
    tables.OnRequest<GetHexMapRankingRequest>(TellExpeditionsRank);
    AddMadeUpExplorers(tables);  // first: they have turns to make up for before an event ends
    AddExpeditionLife(tables);
    AddHexMapCommands(tables);
}

}  // namespace morvik
