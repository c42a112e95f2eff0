/*
 * Turns finished battles, applied titan results and the end of the tutorial into calls on the
 * platform's half. PostAwake() subscribes to the progress manager, whose events lead to the two
 * private handlers; these count what happened and pass the amounts through
 * TryIncrementAchievement(), while unlocks go to their virtual methods directly. No totals are
 * kept here, and each path asks whether a player is signed in before it reports.
 */
#include "client/services/achievements/achievements_helper.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

COMPONENT_FIELDS(AchievementsHelper) = {
    INJECT(_progressManager),
};

namespace {

int32_t CountActions(const BattleData& battle, BattleActionType type) {
    return static_cast<int32_t>(std::count_if(battle.BattleActions.begin(), battle.BattleActions.end(),
                                              [&](const auto& action) { return action->ActionType() == type; }));
}

int32_t RecruitsOf(const BattleResult& result) {
    int32_t recruits = 0;
    for (const EntityIdWithAmount& reward : result.Rewards) {
        if (reward.Type == EntityType::Recruits) recruits += reward.Amount;
    }
    return recruits;
}

bool HasReachedLastProvince(const GameProgress& progress) {
    const MapConfiguration& map = *progress.Config->Map;
    const LevelId& current = progress.Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal);
    const auto provinces = map.Provinces(MapSeasons::Season1, LevelDifficultyMode::Normal).Count();
    // Indexes count from zero: with 20 provinces the test holds at index 19 only. It looks at
    // where the current level lies, not at whether the province is finished.
    return map.GetProvinceIndex(current.ProvinceId) == provinces - 1;
}

}  // namespace

void AchievementsHelper::PostAwake() {
    // The injected manager is filled by now, though it may not have initialised yet, so it is only
    // subscribed to here.
    _subscriptions = {
        _progressManager->OnBattleFinished.Subscribe(
            [this](const BattleFinishedEvent& event) { OnBattleFinished(event); }),
        _progressManager->PendingOperationApplied.Subscribe(
            [this](const PendingOperation& operation) { OnPendingOperationApplied(operation); }),
    };
}

void AchievementsHelper::TryIncrementAchievement(IncrementalAchievementType type, int32_t amount) {
    // A count of zero stops here, so a battle without hero specials makes no call for them.
    if (amount > 0 && IsPlatformSignedIn()) IncrementAchievement(type, amount);
}

void AchievementsHelper::OnTutorialCompleted() {
    // The progress must be checked before CurrentProgress() is read; && keeps that order.
    if (IsPlatformSignedIn() && _progressManager->HasValidGameProgress() &&
        _progressManager->CurrentProgress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding)) {
        CompletePlatformAchievementTutorial();
    }
}

void AchievementsHelper::OnBattleFinished(const BattleFinishedEvent& event) {
    using Kind = IncrementalAchievementType;
    const BattleData& battle = *event.BattleData;
    const BattleResult& result = *event.BattleResult;
    const BattleType type = battle.BattleType();
    if (type == BattleType::OnBoardingTutorial || !IsPlatformSignedIn()) return;

    TryIncrementAchievement(Kind::UseHeroSpecial, CountActions(battle, BattleActionType::UseHeroSpecial));
    TryIncrementAchievement(Kind::UseBattleItems, CountActions(battle, BattleActionType::UseItem));
    // Recruits and monsters count in these four battle types only; specials and items count in
    // each type but the onboarding tutorial.
    if (type == BattleType::PvE || type == BattleType::Quest || type == BattleType::EventQuest ||
        type == BattleType::MusicEvent) {
        TryIncrementAchievement(Kind::SaveRecruits, RecruitsOf(result));
        TryIncrementAchievement(Kind::KillMonsters, result.EnemiesKilledCount());
    }
    if (type == BattleType::PvP && result.IsVictory) TryIncrementAchievement(Kind::WinPvpBattles, 1);
    // Sent again after each later battle while the player's current level is in the last province,
    // since nothing here remembers the unlock.
    if (HasReachedLastProvince(_progressManager->CurrentProgress())) CompleteAchievementMapUnlocked();
}

void AchievementsHelper::OnPendingOperationApplied(const PendingOperation& operation) {
    const auto* const titan = dynamic_cast<const TitanResultPendingOperation*>(&operation);
    if (titan && !titan->Escaped()) TryIncrementAchievement(IncrementalAchievementType::KillTitans, 1);
}

}  // namespace morvik
