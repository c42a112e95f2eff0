#include "server/battle/battle_answers.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/events/event_standings.h"

namespace morvik {

namespace {

// The client cannot foresee this generator, as it can the state's. It does not wait for one in a tutorial's battle.
void SeedBattle(OperationCall& call, const Operation& operation) {
    if (!dynamic_cast<const StartBattleOperation*>(&operation)) return;
    call.Player.BattleSeenAt = call.World.Now();
    BattleData& battle = Present(call.State.Battling->BattleData);
    const auto* campaign = dynamic_cast<const StartPveBattleOperation*>(&operation);
    if (!campaign || !campaign->IsFree) battle.Reseed(DeterministicRandom::WithSeed(call.World.NewSeed()));
    const auto response = std::make_shared<StartBattleResponse>();
    response->Random = battle.Random;
    call.Response = response;
}

const BattleFinishedEvent* FinishedBattleOf(const OperationCall& call) {
    for (const auto& change : call.Changes) {
        if (const auto* finished = dynamic_cast<const BattleFinishedEvent*>(change.get())) return finished;
    }
    return nullptr;
}

void ScoreEventBattle(OperationCall& call, const FinishBattleOperation& finish) {
    const BattleData& battle = *Present(FinishedBattleOf(call)).BattleData;
    if (!dynamic_cast<const EventQuestBattleData*>(&battle) || finish.Interrupted) return;
    auto pending = std::make_shared<ApplyEventQuestBattleScoreOperation>();
    pending->Score = std::make_shared<EventBattleScore>(
        call.State.Battling->GetEventBattleScore(static_cast<const QuestBattleResult&>(*finish.BattleResult),
                                                 MillisInBattle(call.World, call.Player, battle, finish)));
    pending->EventIsOver = !EventScoring(call.World, call.State, pending->Score->ActiveQuestLineId);
    call.World.Push(call.Player, std::move(pending));
}

// A raid ends by itself at the client. Whoever fights on has another one.
void RefuseLateRaider(World& world, ServerPlayer& player, const PerformBattleActionOperation& action) {
    constexpr int64_t SecondsOnTheWay = 120;
    const GameProgress& state = world.StateOf(player);
    const BattleData* const battle = state.Battling->BattleData.get();
    if (player.IsMadeUp() || !battle || !battle->OpponentData()) return;
    const int64_t limit = state.Config->Battle->PvpBattleSecondsLimit + SecondsOnTheWay;
    if (SecondsInBattle(world, player, *battle, action) > limit) throw GameLogicException("The raid is over");
}

}  // namespace

int64_t SecondsInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                        const Operation& operation) {
    const int64_t seen = player.Online ? world.Now() - std::max(player.OnlineSince, player.BattleSeenAt) : 0;
    return std::max(seen, operation.Time - std::max(battle.StartTimeSeconds, player.BattleSeenAt));
}

int64_t MillisInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                       const FinishBattleOperation& finish) {
    constexpr int64_t SecondsOnTheWay = 20;
    const int64_t lastAction = battle.BattleActions.empty() ? 0 : battle.BattleActions.back()->UptimeMillis;
    const int64_t seconds = SecondsInBattle(world, player, battle, finish) - SecondsOnTheWay;
    return std::max({finish.BattleTimeMillis, lastAction, seconds * 1000, int64_t{0}});
}

void OnBattleFinished(ServerTables& tables,
                      std::function<void(OperationCall& call, const BattleFinishedEvent& battle)> handler) {
    tables.AfterOperation.push_back([handler = std::move(handler)](OperationCall& call, const Operation&) {
        if (const BattleFinishedEvent* battle = FinishedBattleOf(call)) handler(call, *battle);
    });
}

void AnswerWarOpponent(OperationCall& call, std::shared_ptr<WarOpponent> opponent) {
    const auto response = std::make_shared<WarOpponentResponse>();
    call.State.Battling->WarOpponent = response->Opponent = std::move(opponent);
    call.Response = response;
}

void AddBattleAnswers(ServerTables& tables) {
    tables.AfterOperation.push_back(SeedBattle);
    tables.OnBeforeOperation<PerformBattleActionOperation>(RefuseLateRaider);
    tables.OnOperation<FinishBattleOperation>(ScoreEventBattle);
    tables.OnOperation<ReserveWarOpponentOperation>([](OperationCall& call, const auto&) {
        if (call.Response == AckResponse::Ack()) AnswerWarOpponent(call, nullptr);
    });
}

}  // namespace morvik
