/*
 * Hands the server's answers to the battling state and plays an open battle with the moves of an
 * AutoPlayer. Each move goes through Try, so it is checked on a reloaded copy and against the
 * server like other operations.
 */
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/state/root_operations.h"
#include "tests/soak/tireless_player.h"

namespace morvik {

// As the manager does.
void TirelessPlayer::TakeAnswer(const Operation& operation, const OperationResponse& answer) {
    BattlingState& battling = *State().Battling;
    if (const auto* start = dynamic_cast<const StartBattleResponse*>(&answer))
        battling.BattleData->Reseed(start->Random);
    if (const auto* war = dynamic_cast<const WarOpponentResponse*>(&answer)) battling.WarOpponent = war->Opponent;
    const auto* found = dynamic_cast<const OpponentDataResponse*>(&answer);
    if (!found) return;
    const auto* request = dynamic_cast<const RequestOpponentOperation*>(&operation);
    // An outpost's opponent is set even when the answer holds none, while the other two then keep
    // what they had. An answer to another type of operation goes to the raid event.
    if (request && request->OutpostId) {
        battling.SetOpponentForOutpost(*request->OutpostId, found->Data);
    } else if (found->Data) {
        (request ? battling.RaidOpponent : battling.RaidEventOpponent) = found->Data;
    }
}

// Most are left after a few moves, and some stay open for whatever comes next.
void TirelessPlayer::PlayBattleIfAny() {
    const std::shared_ptr<BattleData> battle = State().Battling->BattleData;
    if (!battle) return;
    // A battle that the reloaded copy could not replay gets no more moves and is reset.
    if (Reloaded()->Battling->BattleReplayFailed()) {
        Try(ResetBattleDataOperation());
        return;
    }
    battle->ReplayIfNeeded(State().Config);
    AutoPlayer player(*battle->Logic, _random);
    // One battle in four gets up to 30 moves, the others 2 at most.
    for (int32_t moves = _random.NextInt(4) == 0 ? 30 : 2; moves > 0 && !battle->Logic->IsBattleFinished(); moves--) {
        if (!Try(PerformBattleActionOperation(player.NextAction())))
            throw InvalidOperationException("A move was refused");
    }
    if (_random.NextInt(4) != 0) Try(FinishBattleOperation());
}

}  // namespace morvik
