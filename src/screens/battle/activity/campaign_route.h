#pragma once

#include <functional>
#include <memory>

#include "rules/map/level_id.h"

namespace morvik {

class ActivityManager;
class BattleResult;

// Where a battle of the campaign leads: to the map and to the choice of a team.
namespace CampaignRoute {

void ToMap(ActivityManager& manager, MapSeasons season, std::shared_ptr<const BattleResult> result, bool fled,
           std::function<void()> conclude = {});
void ToReplay(ActivityManager& manager, const LevelId& levelId);

}  // namespace CampaignRoute

}  // namespace morvik
