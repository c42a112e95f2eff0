/*
 * Lets other screens open the minigame, its list of levels, the note on a locked level and the
 * casino without including the activities behind them.
 */
#pragma once

#include <functional>

namespace morvik {

namespace engine {
class Transform;
}

class ActivityManager;
class LevelId;

void StartMiniGameActivity(ActivityManager& screens, std::function<void()> onLevelFinished, const LevelId& levelId);
void StartMiniGameLevelView(ActivityManager& screens);
void ShowMiniGameLevelLockedInfoDialog(ActivityManager& screens, engine::Transform& buttonPosition);
void StartCasinoActivity(ActivityManager& screens);

}  // namespace morvik
