#include "server/battle/battle_answers.h"

#include <algorithm>

#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/quest_battle.h"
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

// The client's stopwatch counts, but no battle is shorter than its actions say.
void ScoreEventBattle(OperationCall& call, const FinishBattleOperation& finish) {
    const BattleData& battle = *Present(FinishedBattleOf(call)).BattleData;
    if (!dynamic_cast<const EventQuestBattleData*>(&battle) || finish.Interrupted) return;
    const int64_t lastAction = battle.BattleActions.empty() ? 0 : battle.BattleActions.back()->UptimeMillis;
    const int64_t millis = std::max({finish.BattleTimeMillis, lastAction, int64_t{0}});
    auto pending = std::make_shared<ApplyEventQuestBattleScoreOperation>();
    pending->Score = std::make_shared<EventBattleScore>(
        call.State.Battling->GetEventBattleScore(static_cast<const QuestBattleResult&>(*finish.BattleResult), millis));
    pending->EventIsOver = !EventScoring(call.World, call.State, pending->Score->ActiveQuestLineId);
    call.World.Push(call.Player, std::move(pending));
}

}  // namespace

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
    tables.OnOperation<FinishBattleOperation>(ScoreEventBattle);
    tables.OnOperation<ReserveWarOpponentOperation>([](OperationCall& call, const auto&) {
        if (call.Response == AckResponse::Ack()) AnswerWarOpponent(call, nullptr);
    });
}

}  // namespace morvik
