/*
 * Hooks the server's checks and answers for battles into the server tables, and finds a player's
 * open battle for other code. A move has to pass RefuseLateRaider before it is applied, and may
 * stop the battle's clock afterwards. The handlers for all operations look for saved teams that
 * are too large and for a started battle, whose generator goes back in the response. They work on
 * the battle in the player's live state.
 */
#include "server/battle/battle_answers.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_definition.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/battle/battle_clock.h"

namespace morvik {

namespace {

// The client cannot foresee this generator, as it can the state's. It does not wait for one in a tutorial's battle.
void SeedBattle(OperationCall& call, const Operation& operation) {
    if (!dynamic_cast<const StartBattleOperation*>(&operation)) return;
    call.Player.Clock.OnBattle(call.World.Now());
    BattleData& battle = Present(call.State.Battling->BattleData);
    const auto* campaign = dynamic_cast<const StartPveBattleOperation*>(&operation);
    // A free campaign battle keeps the generator it was started with, and other starts get a fresh
    // seed. The response is filled only after that, so that the client draws from the same
    // generator as the server.
    if (!campaign || !campaign->IsFree) battle.Reseed(DeterministicRandom::WithSeed(call.World.NewSeed()));
    const auto response = std::make_shared<StartBattleResponse>();
    response->Random = battle.Random;
    call.Response = response;
}

// A raid ends by itself at the client. Whoever fights on has another one.
void RefuseLateRaider(World& world, ServerPlayer& player, const PerformBattleActionOperation& action) {
    const GameProgress& state = world.StateOf(player);
    const BattleData* const battle = state.Battling->BattleData.get();
    if (player.IsMadeUp() || !battle || !battle->OpponentData()) return;
    // With a configured limit of 180 seconds, a move at 300 still counts and one at 301 is
    // refused.
    const int64_t limit = state.Config->Battle->PvpBattleSecondsLimit + BattleClock::Raid;
    if (SecondsInBattle(world, player, *battle, action) > limit) throw GameLogicException("The raid is over");
}

// The rules ask who stands in a saved team, but not how many. It fights titans that are hunted together, and others.
void RefuseCrowd(OperationCall& call, const Operation&) {
    // Looks at what the operation has reported, not at its kind, so whatever sends this event is
    // covered. An id that names no team is skipped.
    for (const auto& change : call.Changes) {
        const auto* const updated = dynamic_cast<const TeamsUpdatedEvent*>(change.get());
        if (!updated) continue;
        for (const std::string& teamId : updated->TeamIds) {
            const TeamDefinition* const team = call.State.Heroes->HasTeam(teamId);
            if (team && std::ssize(team->TeamMembers) > TeamDefinition::Size)
                throw GameLogicException("Too many heroes for one team");
        }
    }
}

}  // namespace

// The first such event counts. The pointer belongs to the call's changes, so it must not be kept
// beyond them.
const BattleFinishedEvent* FinishedBattleOf(const OperationCall& call) {
    for (const auto& change : call.Changes) {
        if (const auto* finished = dynamic_cast<const BattleFinishedEvent*>(change.get())) return finished;
    }
    return nullptr;
}

// One in which nobody has moved yet is only set up by this, or by the first move.
const BattleData* OpenBattleOf(World& world, ServerPlayer& player) {
    const GameProgress& state = world.StateOf(player);
    BattleData* const battle = state.Battling->BattleData.get();
    if (!battle || battle->Initialized()) return battle;
    // Nothing here replays moves, so a battle with recorded moves but no logic counts as one that
    // cannot be played.
    if (!battle->BattleActions.empty()) return nullptr;
    try {
        battle->InitLogicIfNeeded(state.Config);
        return battle;
    } catch (const std::exception&) {
        return nullptr;  // its player is told
    }
}

const BattleData* FightOf(World& world, ServerPlayer& player, std::initializer_list<BattleType> types) {
    // The type is asked before OpenBattleOf, which may set up the logic in the player's state: a
    // battle of another type stays untouched.
    const BattleData* battle = player.IsMadeUp() ? nullptr : world.StateOf(player).Battling->CurrentBattle();
    return battle && std::ranges::count(types, battle->BattleType()) > 0 ? OpenBattleOf(world, player) : nullptr;
}

void OnBattleFinished(ServerTables& tables,
                      std::function<void(OperationCall& call, const BattleFinishedEvent& battle)> handler) {
    tables.AfterOperation.push_back([handler = std::move(handler)](OperationCall& call, const Operation&) {
        if (const BattleFinishedEvent* battle = FinishedBattleOf(call)) handler(call, *battle);
    });
}

void AnswerWarOpponent(OperationCall& call, std::shared_ptr<WarOpponent> opponent) {
    const auto response = std::make_shared<WarOpponentResponse>();
    // The state and the response get the same opponent. None is stored too, and takes the place of
    // an earlier one.
    call.State.Battling->WarOpponent = response->Opponent = std::move(opponent);
    call.Response = response;
}

void AddBattleAnswers(ServerTables& tables) {
    tables.AfterOperation.push_back(RefuseCrowd);
    tables.AfterOperation.push_back(SeedBattle);
    tables.OnBeforeOperation<PerformBattleActionOperation>(RefuseLateRaider);
    tables.OnOperation<PerformBattleActionOperation>([](OperationCall& call, const auto& action) {
        StopClockIfDecided(call.World, call.Player, Present(call.State.Battling->BattleData), action);
    });
    tables.OnOperation<ReserveWarOpponentOperation>([](OperationCall& call, const auto&) {
        // Only if the plain acknowledgement still stands: a handler that ran earlier may have put
        // its own response there, and this must not replace it with nobody.
        if (call.Response == AckResponse::Ack()) AnswerWarOpponent(call, nullptr);
    });
}

}  // namespace morvik
