/*
 * Leads on from a campaign battle by passing the request to the ActivityManager, with what the
 * next screen needs.
 */
#include "screens/battle/activity/campaign_route.h"

#include "client/services/user_settings.h"
#include "screens/teams/team_edit_type.h"
#include "ui/stack/activity_manager.h"

namespace morvik::CampaignRoute {

void ToMap(ActivityManager& manager, MapSeasons season, std::shared_ptr<const BattleResult> result, bool fled,
           std::function<void()> conclude) {
    // The difficulty is the one set in the user settings at this moment, not one taken from the
    // result.
    manager.StartMapActivity(season, UserSettings::Settings().ActiveLevelDifficultyMode, std::move(result), fled,
                             std::move(conclude));
}

void ToReplay(ActivityManager& manager, const LevelId& levelId) {
    manager.StartTeamEditingActivity(TeamEditType::PveBattlePreparation, levelId);
}

}  // namespace morvik::CampaignRoute
