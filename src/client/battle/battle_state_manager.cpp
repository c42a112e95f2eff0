/*
 * Takes the player's and the auto player's input for one battle, stamps each action with its time
 * and performs it if the battle logic allows. Actions of a stored battle go through the progress
 * manager, those of a custom battle straight to its data. Initialize connects the handler that
 * receives the battle's events, and the destructor disconnects it. Two clocks run side by side: a
 * tick count that never pauses and BattleTimer, which can be held.
 */
#include "client/battle/battle_state_manager.h"

#include "client/progress/game_progress_manager_core.h"
#include "rules/battle/modes/battling_state.h"

namespace morvik {

namespace {

std::shared_ptr<BattleData> BattleInProgress(const GameProgress& progress) {
    // The replay comes before the data is handed out, because the constructor reads its logic
    // straight away.
    Present(progress.Battling->BattleData).ReplayIfNeeded(progress.Config);
    return progress.Battling->BattleData;
}

int32_t DeviceTickCount() { return static_cast<int32_t>(RealTimeQuery::MonotonicClockMilliSeconds()); }

}  // namespace

BattleStateManager::BattleStateManager(GameProgressManagerCore& progressManager)
    : BattleStateManager(BattleInProgress(progressManager.CurrentProgress()), &progressManager) {}

BattleStateManager::BattleStateManager(std::shared_ptr<morvik::BattleData> customBattle)
    : BattleStateManager(std::move(customBattle), nullptr) {}

BattleStateManager::BattleStateManager(std::shared_ptr<morvik::BattleData> battleData,
                                       GameProgressManagerCore* progressManager)
    : AutoPlayer(Present(Present(battleData).Logic), Present(battleData).GetRandomCopy()),
      _battleData(std::move(battleData)),
      _logic(_battleData->Logic),
      _progressManager(progressManager) {
    InitializeTimers(0);
}

BattleStateManager::~BattleStateManager() {
    // Cleared only if this manager set it, so that a handler set by somebody else on the same
    // logic survives.
    if (_hasHandler) _logic->SetBattleTransitionHandler(nullptr);
}

void BattleStateManager::Initialize(IBattleTransitionHandler& handler) {
    _hasHandler = true;
    // Must come before the initial events, which would otherwise miss the handler. Only its
    // address is kept, so the handler has to outlive this manager.
    _logic->SetBattleTransitionHandler(&handler);
    _logic->SendInitializeBattleEvents();
}

// A negative offset puts the start in the past. With -5000 and 2000 held, TickMillis begins at
// 5000 but BattleTimer at 3000, since held time counts for the ticks only. Any hold in force is
// dropped.
void BattleStateManager::InitializeTimers(int64_t offsetMillis, int64_t heldMillis) {
    _battleStartTickMillis = static_cast<int32_t>(DeviceTickCount() + offsetMillis);
    BattleTimer = RealTimer::StartWithOffset(offsetMillis + heldMillis);
    _heldAtMillis.reset();
}

void BattleStateManager::HoldTimer(bool held) {
    // Holding twice or releasing twice changes nothing, so the first recorded time stands.
    if (held == _heldAtMillis.has_value()) return;
    if (held) {
        _heldAtMillis = BattleTimer.ElapsedMillis();
    } else {
        // Restarts the timer at the recorded time: held at 7000 and released 4000 ms later, it
        // goes on from 7000, not 11000. The exchange ends the hold in the same step.
        BattleTimer = RealTimer::StartWithOffset(-*std::exchange(_heldAtMillis, std::nullopt));
    }
}

int32_t BattleStateManager::TickMillis() const { return DeviceTickCount() - _battleStartTickMillis; }

// ---- input ----

bool BattleStateManager::PerformAction(const std::shared_ptr<BattleAction>& action, std::function<void()> onSuccess) {
    // A refused action returns false and leaves the battle untouched. onSuccess is passed on only
    // for a stored battle.
    if (_logic->CanPerformAction(Present(action)) != BattleActionResultCode::Ok) return false;
    if (CustomBattle()) {
        _battleData->PerformAction(action);
        return true;
    }
    // The battle was finished, or the state replaced: the input was not meant for what is stored now.
    if (_progressManager->CurrentProgress().Battling->BattleData != _battleData) return false;
    _progressManager->PerformBattleAction(action, std::move(onSuccess));
    return true;
}

// The common way in for all input below. The times are written into the action before it is
// performed, so what gets recorded already carries them.
bool BattleStateManager::StampAndPerform(const std::shared_ptr<BattleAction>& action, std::function<void()> onSuccess) {
    action->UptimeMillis = UptimeMillis();
    action->TickMillis = TickMillis();
    return PerformAction(action, std::move(onSuccess));
}

void BattleStateManager::OnElementsSwitched(Position p1, Position p2, bool autoMove) {
    // A refused switch is reported back through the logic, while the other inputs ignore a refusal
    // or return it.
    if (!StampAndPerform(std::make_shared<SwitchElementsAction>(0, 0, p1.X, p1.Y, p2.X, p2.Y, autoMove))) {
        _logic->SendFailedSwitchEvent(p1, p2);
    }
}

void BattleStateManager::OnUseHeroSpecial(int32_t heroIndex, int32_t targetIndex, bool targetIsEnemy, bool autoMove) {
    StampAndPerform(std::make_shared<UseHeroSpecialAction>(0, 0, heroIndex, targetIndex, targetIsEnemy, autoMove));
}

void BattleStateManager::OnUseItem(const std::string& itemId, int32_t targetIndex, bool targetIsEnemy) {
    StampAndPerform(std::make_shared<UseItemAction>(0, 0, itemId, targetIndex, targetIsEnemy));
}

void BattleStateManager::ReviveHeroes(std::function<void()> onSuccess) {
    StampAndPerform(std::make_shared<ReviveHeroesAction>(), std::move(onSuccess));
}

void BattleStateManager::OnExplodeSpecialElement(Position position, bool autoMove) {
    StampAndPerform(std::make_shared<TriggerSpecialElementAction>(0, 0, position.X, position.Y, autoMove));
}

void BattleStateManager::OnUseEventSpecial(bool autoMove) {
    StampAndPerform(std::make_shared<UseEventSpecialAction>(0, 0, autoMove));
}

// ---- automatic play ----

void BattleStateManager::MakeNextAutoMove(int32_t targetEnemyIndex) {
    // No action means there is no move to make, and nothing happens.
    if (const auto action = NextAction(targetEnemyIndex)) StampAndPerform(action);
}

bool BattleStateManager::CastHeroSpecial(const CharacterInstance& hero, int32_t targetEnemyIndex, bool autoMove) {
    const auto action = HeroSpecialAction(hero, targetEnemyIndex, autoMove);
    // False covers both cases: no action could be built for the hero, or the battle refused it.
    return action && StampAndPerform(action);
}

}  // namespace morvik
