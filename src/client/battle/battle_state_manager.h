#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/time/real_timer.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"

namespace morvik {

class GameProgressManagerCore;

// Drives the battle that a screen shows: it stamps each input with the battle's clocks, drops it when the rules refuse
// it, and else has it applied and recorded. It keeps the record and its logic alive, also after the finish.
//
// As an AutoPlayer it chooses targets and finds the move for a hint.
class BattleStateManager : public AutoPlayer {
public:
    // The battle in progress of the player's state; its actions are operations. Make it once the start has succeeded.
    explicit BattleStateManager(GameProgressManagerCore& progressManager);
    // A custom battle, which has its logic and is no part of the state: nothing is sent.
    explicit BattleStateManager(std::shared_ptr<morvik::BattleData> customBattle);
    ~BattleStateManager();
    BattleStateManager(const BattleStateManager&) = delete;

    const morvik::BattleData& BattleData() const { return *_battleData; }
    const BattleLogic& Logic() const { return *_logic; }
    const std::vector<std::shared_ptr<BattleAction>>& BattleActions() const { return _battleData->BattleActions; }
    bool CustomBattle() const { return _progressManager == nullptr; }

    // Tells the handler how the battle stands, and from then on every step, as long as this manager lives.
    void Initialize(IBattleTransitionHandler& handler);

    // ---- the clocks: both count from the battle's start ----

    RealTimer BattleTimer;
    // The offset is negative for a battle that began earlier. The timer may have stood still since.
    void InitializeTimers(int64_t offsetMillis, int64_t heldMillis = 0);
    // While it is held, the timer stands still; the ticks go on, so that the server sees by how much.
    void HoldTimer(bool held);
    int64_t UptimeMillis() const { return _heldAtMillis.value_or(BattleTimer.ElapsedMillis()); }
    int32_t TickMillis() const;

    // ---- input ----

    void OnElementsSwitched(Position p1, Position p2, bool autoMove);  // a refused one is shown, there and back
    void OnUseHeroSpecial(int32_t heroIndex, int32_t targetIndex, bool targetIsEnemy, bool autoMove);
    void OnUseItem(const std::string& itemId, int32_t targetIndex, bool targetIsEnemy);
    void ReviveHeroes(std::function<void()> onSuccess);
    void OnExplodeSpecialElement(Position position, bool autoMove);
    void OnUseEventSpecial(bool autoMove);

    // False when the rules refuse it. `onSuccess` follows the server's answer, so never in a custom battle.
    bool PerformAction(const std::shared_ptr<BattleAction>& action, std::function<void()> onSuccess = {});

    // ---- automatic play; the enemy's index is that of the one whom the player has marked, or -1 ----

    void MakeNextAutoMove(int32_t targetEnemyIndex);
    bool CastHeroSpecial(const CharacterInstance& hero, int32_t targetEnemyIndex, bool autoMove);

private:
    BattleStateManager(std::shared_ptr<morvik::BattleData> battleData, GameProgressManagerCore* progressManager);
    bool StampAndPerform(const std::shared_ptr<BattleAction>& action, std::function<void()> onSuccess = {});

    std::shared_ptr<morvik::BattleData> _battleData;
    std::shared_ptr<BattleLogic> _logic;
    GameProgressManagerCore* _progressManager;
    int32_t _battleStartTickMillis = 0;
    std::optional<int64_t> _heldAtMillis;
    bool _hasHandler = false;
};

}  // namespace morvik
