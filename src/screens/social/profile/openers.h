/*
 * Declares the functions through which other screens open the profile pages and dialogs without
 * including their classes. The manager and the enum are only declared ahead, which suffices for
 * references and defaults.
 */
#pragma once

#include <cstdint>
#include <string>

namespace morvik {

enum class QuestLineDifficulty : int32_t;
class ActivityManager;

void ShowAvatarShopDialog(ActivityManager& screens);
// The default difficulty is the enum's zero value.
void StartPlayerInfoActivity(ActivityManager& screens, const std::string& playerId, bool isRaidEnemy = false,
                             QuestLineDifficulty eventTeamDifficulty = {}, bool fromAllianceDialog = false,
                             bool possiblyOnline = false);
void StartPlayerInfoPvpEventActivity(ActivityManager& screens, const std::string& playerId, int64_t pvpEventStartTime,
                                     bool animateDialog);
void StartEditProfileActivity(ActivityManager& screens);
void StartCommanderInfo(ActivityManager& screens);
void ShowRecentActivityDialog(ActivityManager& screens);
void ShowNameChangeDialog(ActivityManager& screens);

}  // namespace morvik
