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
#include "server/battle/battle_clock.h"
#include "server/events/event_standings.h"

namespace morvik {

namespace {

// The client cannot foresee this generator, as it can the state's. It does not wait for one in a tutorial's battle.
void SeedBattle(OperationCall& call, const Operation& operation) {
    if (!dynamic_cast<const StartBattleOperation*>(&operation)) return;
    call.Player.Clock.OnBattle(call.World.Now());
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

// One that was broken off in its middle scores nothing.
void ScoreEventBattle(OperationCall& call, const Operation& ending) {
    const BattleFinishedEvent* const finished = FinishedBattleOf(call);
    if (!finished || !dynamic_cast<const EventQuestBattleData*>(finished->BattleData.get())) return;
    const auto* finish = dynamic_cast<const FinishBattleOperation*>(&ending);
    const bool isBrokenOff = !finish || finish->Interrupted;
    if (isBrokenOff && !Present(finished->BattleData->Logic).IsBattleFinished()) return;
    auto pending = std::make_shared<ApplyEventQuestBattleScoreOperation>();
    pending->Score = std::make_shared<EventBattleScore>(
        ScoreOfEventBattle(call, *finished->BattleData, *finished->BattleResult, ending));
    pending->EventIsOver = !EventScoring(call, pending->Score->ActiveQuestLineId);
    call.World.Push(call.Player, std::move(pending));
}

// A raid ends by itself at the client. Whoever fights on has another one.
void RefuseLateRaider(World& world, ServerPlayer& player, const PerformBattleActionOperation& action) {
    const GameProgress& state = world.StateOf(player);
    const BattleData* const battle = state.Battling->BattleData.get();
    if (player.IsMadeUp() || !battle || !battle->OpponentData()) return;
    const int64_t limit = state.Config->Battle->PvpBattleSecondsLimit + BattleClock::Raid;
    if (SecondsInBattle(world, player, *battle, action) > limit) throw GameLogicException("The raid is over");
}

}  // namespace

EventBattleScore ScoreOfEventBattle(const OperationCall& call, const BattleData& battle, const BattleResult& result,
                                    const Operation& ending) {
    return call.State.Battling->GetEventBattleScore(static_cast<const QuestBattleResult&>(result),
                                                    MillisInBattle(call.World, call.Player, battle, ending));
}

// One in which nobody has moved yet is only set up by this, or by the first move.
const BattleData* OpenBattleOf(World& world, ServerPlayer& player) {
    const GameProgress& state = world.StateOf(player);
    BattleData* const battle = state.Battling->BattleData.get();
    if (!battle || battle->Initialized()) return battle;
    if (!battle->BattleActions.empty()) return nullptr;
    try {
        battle->InitLogicIfNeeded(state.Config);
        return battle;
    } catch (const std::exception&) {
        return nullptr;  // its player is told
    }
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
    tables.OnOperation<PerformBattleActionOperation>([](OperationCall& call, const auto& action) {
        StopClockIfDecided(call.World, call.Player, Present(call.State.Battling->BattleData), action);
    });
    tables.AfterOperation.push_back(ScoreEventBattle);
    tables.OnOperation<ReserveWarOpponentOperation>([](OperationCall& call, const auto&) {
        if (call.Response == AckResponse::Ack()) AnswerWarOpponent(call, nullptr);
    });
}

}  // namespace morvik
