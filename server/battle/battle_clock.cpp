/*
 * Measures a battle by two clocks, the server's own and the time that the client's operations
 * carry, and lets the longer one count, less the time for which the board was held.
 * StopClockIfDecided notes that length with the player once the logic is decided, and
 * MillisInBattle uses the note if the battle ends by something other than its regular finish.
 */
#include "server/battle/battle_clock.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "server/player_store.h"
#include "server/world.h"

namespace morvik {

namespace {

// Of the latest battle that was decided.
class DecisionNote {
public:
    int64_t BattleStart = 0;
    int64_t Seconds = 0;

    MODEL(DecisionNote)
};
MODEL_MEMBERS(DecisionNote) = {MEMBER(BattleStart), MEMBER(Seconds)};

const BattleAction* LastActionOf(const BattleData& battle, const Operation& operation) {
    if (const auto* action = dynamic_cast<const PerformBattleActionOperation*>(&operation))
        return action->BattleAction.get();
    return battle.BattleActions.empty() ? nullptr : battle.BattleActions.back().get();
}

}  // namespace

void BattleClock::OnMessage(int64_t now) {
    // Heard at 100 and again at 160, he has been here without a break; at 161 the count begins
    // anew.
    if (now - std::exchange(_heard, now) > Silence) _here = now;
}

int64_t BattleClock::SecondsSeen(int64_t now) const { return now - std::max(_here, _battle); }

bool IsAwaited(const ServerPlayer& player, const BattleData& battle) {
    return player.Online || battle.BattleActions.empty();
}

int64_t SecondsInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                        const Operation& operation) {
    const int64_t seen = player.Online ? player.Clock.SecondsSeen(world.Now()) : 0;
    const int64_t came = std::max(battle.StartTimeSeconds, player.Clock.BattleCame());
    const BattleAction* const last = LastActionOf(battle, operation);
    // What was held before the battle came here is outside the count already. Started at 1000,
    // came at 1100, held for 400: 300 are taken off, so an offline player's operation at 1700
    // gives 600 - 300 = 300 seconds.
    const int64_t held = (last ? last->MillisHeld() / 1000 : 0) - (came - battle.StartTimeSeconds);
    return std::max(seen, operation.Time - came) - std::clamp<int64_t>(held, 0, BattleClock::Lessons);
}

void StopClockIfDecided(World& world, ServerPlayer& player, const BattleData& battle,
                        const PerformBattleActionOperation& action) {
    if (Present(battle.Logic).IsBattleFinished())
        world.SetNote(player, DecisionNote{battle.StartTimeSeconds, SecondsInBattle(world, player, battle, action)});
}

int64_t MillisInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                       const Operation& ending) {
    const auto* finish = dynamic_cast<const FinishBattleOperation*>(&ending);
    const auto decision = world.NoteOf<DecisionNote>(player);
    // The battle's start must match, as the note may be of an earlier battle.
    const bool wasLeft = (!finish || finish->Interrupted) && Present(battle.Logic).IsBattleFinished() &&
                         decision.BattleStart == battle.StartTimeSeconds;
    const int64_t seconds = wasLeft ? decision.Seconds : SecondsInBattle(world, player, battle, ending);
    const int64_t lastAction = battle.BattleActions.empty() ? 0 : battle.BattleActions.back()->UptimeMillis;
    // A client that tells 70000 after 95 seconds gets at least (95 - 20) * 1000 = 75000; had it
    // told 90000, that would stand.
    return std::max(
        {finish ? finish->BattleTimeMillis : 0, lastAction, (seconds - BattleClock::EventScore) * 1000, int64_t{0}});
}

}  // namespace morvik
