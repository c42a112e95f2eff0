/*
 * Shows the outcome of a raid and leads the player onward. For ordinary raids the screen opens
 * before the outcome is known: it checks on Enter and on each active frame until the matching
 * pending operation arrives, applies it to the progress, and passes rewards, trophies and tier to
 * the view. Until then leaving is blocked. Tournament battles skip the waiting and show the given
 * result at once.
 */
#include "screens/pvp/battle/pvp_battle_results.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/progress/resource_values.h"
#include "client/services/user_settings.h"
#include "engine/scene/field_types.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/map/map_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/map/openers.h"
#include "screens/pvp/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(PvpBattleResultsActivity) = {};
COMPONENT_FIELDS(PvpEventBattleResultsActivity) = {};

namespace {

// Gives null for other operations, for one without a result and for a defence. The pointer leads
// into the operation, so it is valid no longer than the operation's result.
const RaidResult* OwnAttackIn(const PendingOperation& operation) {
    const auto* raid = dynamic_cast<const ApplyPvpBattleResultOperation*>(&operation);
    return raid && raid->Result && !raid->Result->IsDefense ? &*raid->Result : nullptr;
}

// A result carries the count of trophies after it: a defence that came before the attack must not be applied after it.
void ApplyEarlierDefenses(GameProgressManager& game) {
    bool attackReached = false;
    game.ApplyMatchingPendingOperations([&attackReached](const PendingOperation& pending) {
        // The predicate remembers what it has seen and so relies on being called in queue order.
        // For defence, attack, defence, the first is applied, the attack sets the flag and is
        // refused, and the last stays in the queue.
        attackReached |= OwnAttackIn(pending) != nullptr;
        return !attackReached && pending.OperationType() == PendingOperationType::ApplyPvpBattleResult;
    });
}

// The raids screen opens from the action, once the base activity is there beneath it.
void ReturnToRaids(ActivityManager& manager, TabType tab) {
    BattleWarmUp::ClearCaches();
    StartBaseActivityIfNeededAndPerformAction(manager,
                                              [&manager, tab](BaseActivity&) { StartRaidsActivity(manager, tab); });
}

}  // namespace

// ---- raids ----

void PvpBattleResultsActivity::Prepare(const PvpBattleResult& battleResult, bool isRevenge,
                                       const ResourceValues& previousResourceValues, bool fledFromBattle) {
    InstantiateView(_view);
    // Copied because TakeOver and CheckForResults write into it; it is shared so that Continue can
    // pass it to the map.
    _battleResult = std::make_shared<PvpBattleResult>(battleResult);
    _isRevenge = isRevenge;
    _fledFromBattle = fledFromBattle;
    _waitingForResults = true;
    _view->Prepare(*this, battleResult.OpponentData, previousResourceValues);
}

// Checks at once, so a result that is already there does not wait for the next frame.
void PvpBattleResultsActivity::Enter() {
    Activity::Enter();
    CheckForResults();
}

void PvpBattleResultsActivity::Leave() {
    _view->Leave();
    Activity::Leave();
}

bool PvpBattleResultsActivity::HandleBackAction() {
    // While the result is outstanding the back action is swallowed, since Continue would leave
    // before it had been applied. True is returned in both cases, so no default handling follows.
    if (!_waitingForResults) Continue();
    return true;
}

void PvpBattleResultsActivity::OnFrame() {
    // The status test keeps the result from being applied while the screen is not active.
    if (Status == ActivityStatus::Active && _waitingForResults) CheckForResults();
}

void PvpBattleResultsActivity::CheckForResults() {
    GameProgressManager& game = Manager().ProgressManager();
    if (!game.HasValidGameProgress() || !game.HasPendingOperationsOfType(PendingOperationType::ApplyPvpBattleResult))
        return;
    // Must come before the two readings below. Say 500 trophies, a defence that brings them to
    // 480, then an attack that brings them to 510: read after the defence, the attack is worth 30;
    // read before it, 10.
    ApplyEarlierDefenses(game);
    // Taken as a copy, because applying the attack may change the tier in the progress.
    const std::string previousTier = game.CurrentProgress().RaidTier();
    const int32_t previousTrophies = game.CurrentProgress().SeasonTrophies();
    const auto applied = game.ApplyMatchingPendingOperations(
        [](const PendingOperation& pending) { return OwnAttackIn(pending) != nullptr; });
    // Battle results were pending but none was an own attack; the waiting goes on.
    if (applied.empty()) return;

    // The pointer cannot be null here, as the predicate above let through own attacks alone.
    TakeOver(*OwnAttackIn(*applied.front()));
    // Stores the size of the change without its sign: going from 510 to 495 gives 15, and
    // IsVictory tells the direction apart.
    _battleResult->SeasonTrophies = std::abs(game.CurrentProgress().SeasonTrophies() - previousTrophies);
    // Ends the polling in OnFrame and lets the back action through.
    _waitingForResults = false;
    _view->ConfigureRaidTierChange(game.CurrentProgress().RaidTier(), previousTier);
    _view->OnResultsReceived(*_battleResult, _fledFromBattle);
}

void PvpBattleResultsActivity::TakeOver(const RaidResult& raid) {
    BattleLoot loot;
    // Losses are cut off at zero, since these are rewards: a delta of -40 gives 0, one of 25 stays
    // 25.
    loot.FoodReward = std::max(0, raid.FoodDelta);
    loot.IronReward = std::max(0, raid.IronDelta);
    loot.RecruitsReward = std::max(0, raid.RecruitsReward);
    _battleResult->Rewards = loot.Entities();
    _battleResult->IsVictory = raid.Victory;
    _battleResult->IsDuringCooldown = raid.IsDuringCooldown;
}

// Three ways out: a battle with a level id returns to the map in that level's season, a revenge to
// the watchtower, and any other raid to the classic raids tab.
void PvpBattleResultsActivity::Continue() {
    if (const std::optional<LevelId> outpost = _battleResult->LevelId) {
        BattleWarmUp::ClearCaches();
        const MapSeasons season =
            Manager().ProgressManager().CurrentProgress().Config->Map->GetSeasonFromLevelId(*outpost);
        return StartMapActivity(Manager(), season, UserSettings::Settings().ActiveLevelDifficultyMode, _battleResult);
    }
    _isRevenge ? StartBaseActivityAndGoToWatchtower(Manager(), true) : ReturnToRaids(Manager(), TabType::RaidsClassic);
}

void PvpBattleResultsActivity::RematchPvp() {
    // Only raids that are not on an outpost register the rematch with the progress manager; both
    // kinds then open the opponent screen.
    if (!_battleResult->IsOutpost()) Manager().ProgressManager().RematchPvpRaid();
    StartRaidOpponentActivity(Manager(), _battleResult->LevelId, true);
}

// ---- tournaments ----

void PvpEventBattleResultsActivity::Prepare(const PvpBattleResult& battleResult, bool fledFromBattle) {
    InstantiateView(_view);
    // The result is complete on arrival, so the way onward is handed over at once and the back
    // action needs no guard.
    _view->ShowResult(battleResult, fledFromBattle, [this] { Continue(); });
}

bool PvpEventBattleResultsActivity::HandleBackAction() {
    Continue();
    return true;
}

void PvpEventBattleResultsActivity::Continue() { ReturnToRaids(Manager(), TabType::RaidsEvent); }

// ---- openers ----

void StartPvpBattleResults(ActivityManager& screens, std::shared_ptr<const PvpBattleResult> battleResult,
                           bool isRevenge, const ResourceValues& previousResourceValues, bool fledFromBattle) {
    auto& screen = screens.Screen<PvpBattleResultsActivity>();
    // The resource values are copied into the lambda, so the screen is prepared with the amounts
    // as they stood at this call.
    screens.SwitchToActivity(screen, [&, before = previousResourceValues] {
        screen.Prepare(*battleResult, isRevenge, before, fledFromBattle);
    });
}

void StartPvpEventBattleResults(ActivityManager& screens, std::shared_ptr<const PvpBattleResult> battleResult,
                                const ResourceValues&, bool fledFromBattle) {
    auto& screen = screens.Screen<PvpEventBattleResultsActivity>();
    screens.SwitchToActivity(screen, [&] { screen.Prepare(*battleResult, fledFromBattle); });
}

}  // namespace morvik
