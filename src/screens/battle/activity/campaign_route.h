#pragma once

#include <functional>
#include <memory>

#include "rules/map/level_id.h"

namespace morvik {

class ActivityManager;
class BattleResult;

// Where a battle of the campaign leads: to the map and to the choice of a team. A game without these screens goes from
// one battle straight to the next.
namespace CampaignRoute {

void ToMap(ActivityManager& manager, MapSeasons season, std::shared_ptr<const BattleResult> result, bool fled, std::function<void()> conclude = {});
void ToReplay(ActivityManager& manager, const LevelId& levelId);
bool StartNextLevel(ActivityManager& manager);  // false when there is a map to choose from

inline bool BeginsWithBattle = true;  // without a map; tours open their screens themselves

}  // namespace CampaignRoute

}  // namespace morvik
