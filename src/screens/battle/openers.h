/*
 * Declares the entry points for starting battles, returning to one after a revive, and showing
 * results and new levels. Each takes the ActivityManager whose screens it works on. The results
 * screen leads on through several of the others: the level-up, the revive and the return to the
 * battle.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/support/routine.h"

namespace morvik {

// Forward declarations are enough, since these types appear here just as references or template
// arguments; a caller that builds or reads one needs its own header.
class ActivityManager;
class AllianceWarBattleData;
class ContinueWithGemsDialog;
class LevelConfiguration;
class LevelId;
class LevelUpEvent;
class PveBattleResult;
class QuestBattleResult;
class ResourceValues;
class TeamData;
class TeamDefinition;

void StartPveBattleActivity(ActivityManager& screens, const LevelId& levelId, int32_t mainTeamIndex);
void StartQuestBattleActivity(ActivityManager& screens, const LevelId& levelId, int32_t activeQuestLineId,
                              int32_t mainTeamIndex, std::shared_ptr<const TeamDefinition> legendsQuestTeam = {});
void StartPvpBattleActivity(ActivityManager& screens, const std::optional<LevelId>& levelId, int32_t mainTeamIndex,
                            bool isRevenge);
void StartPvpEventBattleActivity(ActivityManager& screens);
void StartTitanBattleActivity(ActivityManager& screens, const std::string& titanId, int32_t mainTeamIndex);
void StartHexMapBattleActivity(ActivityManager& screens, const TeamData& team, const LevelConfiguration& levelConfig,
                               const std::string& backgroundId, const std::optional<std::string>& titanId,
                               std::function<void()> onFinished);
void StartAllianceWarBattleActivity(ActivityManager& screens, std::shared_ptr<const AllianceWarBattleData> battleData);
void StartTutorialBattleActivity(ActivityManager& screens, std::function<void()> onBattleFinished,
                                 const LevelId& levelId);
// The results screen closes itself in `onSuccess` and calls ResumeBattleAfterReviveHeroes from the
// callback of that closing, so the two calls belong together in this order.
void ReviveHeroes(ActivityManager& screens, std::function<void()> onSuccess);
void ResumeBattleAfterReviveHeroes(ActivityManager& screens);
bool ResumeBattleIfNeeded(ActivityManager& screens);
void ShowContinueWithGemsDialog(ActivityManager& screens, const std::string& messageKey, std::function<void()> onGiveUp,
                                std::function<void(ContinueWithGemsDialog&)> onContinue, int32_t price);
// `levelUpData` may be null. `previousResourceValues` must date from before the rewards, because
// the victory gauges count from it up to the current values.
void StartPveBattleResults(ActivityManager& screens, std::shared_ptr<const PveBattleResult> battleResult,
                           std::shared_ptr<const LevelUpEvent> levelUpData,
                           const ResourceValues& previousResourceValues);
void StartQuestBattleResults(ActivityManager& screens, std::shared_ptr<const QuestBattleResult> battleResult,
                             std::shared_ptr<const LevelUpEvent> levelUpData,
                             const ResourceValues& previousResourceValues);
void StartLevelUpActivity(ActivityManager& screens, std::shared_ptr<const LevelUpEvent> levelUpEvent,
                          std::function<void()> onLevelUpFinished);
void StartLevelHundredActivity(ActivityManager& screens, std::function<void()> onLevelUpFinished);

}  // namespace morvik
