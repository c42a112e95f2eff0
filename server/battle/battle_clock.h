#pragma once

#include <cstdint>

#include "core/json/model.h"

// How long a battle has lasted. The client's word counts, but no battle is shorter than the server has seen.

namespace morvik {

class BattleData;
class FinishBattleOperation;
class Operation;
class PerformBattleActionOperation;
class ServerPlayer;
class World;

// When the server has heard of a player, in game time. Not stored: after a restart the client's clock counts alone.
class BattleClock {
public:
    // How many seconds a client may be behind. Who runs is heard every few seconds: after a longer silence a machine
    // has slept, perhaps with a message on its way.
    enum Tolerance : int64_t {
        Silence = 60,
        EventScore = 20,    // on the way, of the time that brings points
        Raid = 120,         // it ends by itself at the client
        TitanFight = 1800,  // likewise, however slowly it began
        Lessons = 1800,     // that have covered the board: the battle's time stood still
    };

    void OnSession(int64_t now) { _session = _here = _heard = now; }
    void OnMessage(int64_t now);
    void OnBattle(int64_t now) { _battle = now; }

    int64_t SecondsSeen(int64_t now) const;  // of the battle, without a break
    int64_t BattleCame() const { return _battle; }
    bool IsBattleOfSession() const { return _battle >= _session; }

private:
    int64_t _session = 0, _here = 0, _heard = 0, _battle = 0;
};

// Whoever is still there fights on, however late: a lesson may have covered the board, also before he could begin.
bool IsAwaited(const ServerPlayer& player, const BattleData& battle);

// Until that operation, since the battle's start has come here.
int64_t SecondsInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                        const Operation& operation);

// Whoever is called away from a decided battle may finish it hours later: it has lasted until then.
void StopClockIfDecided(World& world, ServerPlayer& player, const BattleData& battle,
                        const PerformBattleActionOperation& action);
int64_t MillisInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                       const Operation& ending);

}  // namespace morvik
