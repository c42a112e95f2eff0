#include "screens/battle/activity/campaign_route.h"

#include "client/progress/game_progress_manager.h"
#include "client/services/user_settings.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/teams/team_edit_type.h"
#include "ui/stack/activity_manager.h"

namespace morvik::CampaignRoute {

namespace {

void StartLevel(ActivityManager& manager, const LevelId& levelId) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    if (progress.PveEnergy.GetCurrentAmount() >= progress.Config->Map->GetLevelConfiguration(levelId).EnergyCost) {
        manager.StartPveBattleActivity(levelId, progress.Battling->LastPveTeamUsed);
        return;
    }
    manager.ShowSimpleDialog("OutOfPveEnergy", "battle.rest.title", "battle.rest.message");
}

}  // namespace

void ToMap(ActivityManager& manager, MapSeasons season, std::shared_ptr<const BattleResult> result, bool fled, std::function<void()> conclude) {
    manager.StartMapActivity(season, UserSettings::Settings().ActiveLevelDifficultyMode, std::move(result), fled, std::move(conclude));
}

void ToReplay(ActivityManager& manager, const LevelId& levelId) {
    manager.FindScreen("TeamEditingActivity") ? manager.StartTeamEditingActivity(TeamEditType::PveBattlePreparation, levelId) : StartLevel(manager, levelId);
}

}  // namespace morvik::CampaignRoute
