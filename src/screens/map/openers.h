/*
 * Declares the functions that open the map's screens, dialogs and stories, so callers need not
 * include the classes behind them. Each takes the activity manager first, and the other types are
 * only declared ahead. Work that must follow is handed over as a callback, since a story or screen
 * can outlast the call.
 */
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace morvik {

// The enums can be declared ahead because their underlying type is fixed; it has to match the one
// in their definitions.
enum class LevelDifficultyMode : int32_t;
enum class MapSeasons : int32_t;
enum class SeasonStoryTrigger : int32_t;
class ActivityManager;
class BattleResult;
class EntityIdWithAmount;
class LevelConfiguration;
class LevelId;
class QuestLineConfiguration;
// Enough for the declaration below, but a caller that builds a deque of steps needs the full type.
struct StoryStep;

void ShowLootTicketDialog(ActivityManager& screens, const LevelId& levelId);
void StartMapActivity(ActivityManager& screens, MapSeasons season, LevelDifficultyMode levelDifficulty,
                      std::shared_ptr<const BattleResult> battleResult = {}, bool fledFromBattle = false,
                      std::function<void()> conclude = {});
void GoToProvince(ActivityManager& screens, const LevelId& levelId, bool tutorialReset = false);
void StartMapSwipe(ActivityManager& screens, float duration, bool right);
void StartLevelInfoActivity(ActivityManager& screens, const LevelId& levelId);
void StartOutpostActivity(ActivityManager& screens, const LevelId& levelId);
void StartQuestActivity(ActivityManager& screens, std::function<void()> conclude = {});
// onFinished is called without a test for empty, so a real function must be passed.
void ShowSeasonStoryIfNeededAndContinue(ActivityManager& screens, const LevelId& levelId, SeasonStoryTrigger trigger,
                                        std::function<void()> onFinished);
void AdvanceStorySequence(ActivityManager& screens, std::deque<StoryStep> steps,
                          std::function<void()> onSequenceFinished);
void GoBackToEvent(ActivityManager& screens, const QuestLineConfiguration& questLineConfig);
// The rewards are taken by value because they are sorted for display.
void ShowClaimProvinceCompletedRewardsDialog(ActivityManager& screens, const std::string& provinceId,
                                             std::vector<EntityIdWithAmount> rewards, std::function<void()> onConcluded,
                                             bool canClaimRewards);
void ShowCampaignCompletionDialog(ActivityManager& screens, LevelDifficultyMode levelDifficultyMode);
void ShowSeason2BeginDialog(ActivityManager& screens);
void ShowEventQuestLevelInfoDialog(ActivityManager& screens, const LevelConfiguration& levelConfiguration);

}  // namespace morvik
