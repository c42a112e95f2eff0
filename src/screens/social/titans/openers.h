/*
 * Lets other code open the titan screens and dialogs with no more than the ActivityManager and a
 * titan's id or a result. The types are only declared here, so callers don't have to include the
 * headers of the screens themselves.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace morvik {

class ActivityManager;
class TitanBattleResult;
class TitanResultPendingOperation;
class TitanState;

bool GetTitan(ActivityManager& screens, const std::string& titanId, bool requireAlive,
              std::function<void(const TitanState&)> onSuccess, bool goToMapIfNotFound);
void StartTitanInfoActivity(ActivityManager& screens, const std::string& titanId);
void StartTitanResultsActivity(ActivityManager& screens, std::shared_ptr<const TitanBattleResult> battleResult);
void StartProcessingTitanResults(ActivityManager& screens, std::shared_ptr<const TitanBattleResult> titanBattleResult);
void StartTitanHuntResults(ActivityManager& screens, const TitanResultPendingOperation& operation);
void ShowTitanTopDamageDialog(ActivityManager& screens, const std::string& titanId);

}  // namespace morvik
