#include "screens/battle/activity/campaign_route.h"

#include "client/progress/game_progress_manager.h"
#include "client/services/user_settings.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/startup/home_activity.h"
#include "screens/teams/team_edit_type.h"
#include "ui/stack/activity_manager.h"

namespace morvik::CampaignRoute {

namespace {

bool HasMap(const ActivityManager& manager) { return manager.FindScreen("MapActivity") != nullptr; }

// The furthest open level that needs no opponent.
LevelId NextLevel(const GameProgress& progress) {
    LevelId next;
    for (const auto& level : progress.Config->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Normal)) {
        if (!level->IsOutpost() && progress.Map->IsLevelUnlocked(level->Id)) next = level->Id;
    }
    return next;
}

void StartLevel(ActivityManager& manager, const LevelId& levelId) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    if (progress.PveEnergy.GetCurrentAmount() >= progress.Config->Map->GetLevelConfiguration(levelId).EnergyCost) {
        manager.StartPveBattleActivity(levelId, progress.Battling->LastPveTeamUsed);
        return;
    }
    // The wait is spent on the home screen: the start's screen holds the game's time still.
    manager.SwitchToActivity(manager.Screen<HomeActivity>(), {}, [&manager, levelId] {
        const ButtonInfo again("battle.rest.again",
                               manager.CloseThen([&manager, levelId] { StartLevel(manager, levelId); }),
                               ButtonStyle::Green);
        manager.ShowSimpleDialog("OutOfPveEnergy", "battle.rest.title", "battle.rest.message",
                                 DialogType::DecisionNeeded, {again});
    });
}

}  // namespace

void ToMap(ActivityManager& manager, MapSeasons season, std::shared_ptr<const BattleResult> result, bool fled,
           std::function<void()> conclude) {
    if (StartNextLevel(manager)) return;
    manager.StartMapActivity(season, UserSettings::Settings().ActiveLevelDifficultyMode, std::move(result), fled,
                             std::move(conclude));
}

void ToReplay(ActivityManager& manager, const LevelId& levelId) {
    HasMap(manager) ? manager.StartTeamEditingActivity(TeamEditType::PveBattlePreparation, levelId)
                    : StartLevel(manager, levelId);
}

bool StartNextLevel(ActivityManager& manager) {
    if (HasMap(manager)) return false;
    StartLevel(manager, NextLevel(manager.ProgressManager().CurrentProgress()));
    return true;
}

}  // namespace morvik::CampaignRoute
