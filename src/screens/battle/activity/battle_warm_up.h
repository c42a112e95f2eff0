#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/support/routine.h"
#include "engine/scene/handle.h"
#include "rules/battle/modes/team_data.h"

namespace morvik {

class ActivityManager;
class LevelConfiguration;

// Loads what a battle will show before its screen opens, so that none of its frames waits for a picture. Run as tasks.
namespace BattleWarmUp {

// The titan alone, or else the level's bosses and common enemies, each once.
std::vector<std::string> GetEnemiesForNextBattle(const LevelConfiguration* levelConfig, const std::string& titan);

// When an enemy's art does not arrive, a download error is raised and `onFinished` is not called.
Routine WarmUpPveBattle(engine::Handle<ActivityManager> manager, TeamData ownTeam, std::vector<std::string> enemyIds,
                        std::string backgroundId, std::function<void()> onFinished,
                        std::vector<std::string> levelPropertyIds = {});
Routine WarmUpPvpBattle(engine::Handle<ActivityManager> manager, TeamData ownTeam, TeamData opponentTeam,
                        std::string backgroundId, std::function<void()> onFinished);

void ClearCaches();  // of specials, enemies and backgrounds

}  // namespace BattleWarmUp

}  // namespace morvik
