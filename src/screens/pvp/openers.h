/*
 * Free functions that open the raid and tournament screens and dialogs, so that a caller needs
 * neither the activity classes nor their headers. Each takes the ActivityManager it works on as
 * its first argument. The parameter types are only declared here, so code that builds or reads one
 * of them includes its header itself.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace morvik {

// The fixed underlying type is what lets TabType be passed by value without its definition; it has
// to stay the same as in the definition.
enum class TabType : int32_t;
class ActivityManager;
class ApplyPvpEventRewardsPendingOperation;
class ApplyRaidSeasonRewardsPendingOperation;
class LevelId;
class PvpBattleResult;
class PvpEventRaidResult;
class ResourceValues;

void UpdateSelectedRaidAttackTeam(ActivityManager& screens, int32_t teamIndex);
void StartPvpBattleResults(ActivityManager& screens, std::shared_ptr<const PvpBattleResult> battleResult,
                           bool isRevenge, const ResourceValues& previousResourceValues, bool fledFromBattle);
void StartPvpEventBattleResults(ActivityManager& screens, std::shared_ptr<const PvpBattleResult> battleResult,
                                const ResourceValues& previousResourceValues, bool fledFromBattle);
bool ShowDefenseResultsIfNeeded(ActivityManager& screens);
void StartPvpEventRewards(ActivityManager& screens, const ApplyPvpEventRewardsPendingOperation& pendingOperation);
void StartRaidsActivity(ActivityManager& screens, TabType initialTab);
void StartRaidOpponentActivity(ActivityManager& screens, const std::optional<LevelId>& levelId, bool isRematch);
// revengeIndex is the raid's place in RaidsHistory->GetAllResults() at the moment of the call.
// Look it up right before calling, as RaidResultItemView::Revenge does, because places shift when
// new raids arrive.
void StartRevengeRaidActivity(ActivityManager& screens, const std::string& opponentName, int32_t revengeIndex);
void StartPvpEventRaidOpponentActivity(ActivityManager& screens);
void ShowRaidTournamentRewardsList(ActivityManager& screens, int32_t currentLootTierThreshold, bool isRegistered);
void ShowRaidTournamentHistory(ActivityManager& screens, const std::vector<PvpEventRaidResult>& raidResults,
                               const std::string& currentDefenseGrade, int32_t currentDefenseScore,
                               int32_t defenseWinPermil);
void ShowRaidTournamentRules(ActivityManager& screens);
void ShowRaidSeasonStartedDialog(ActivityManager& screens);
void ShowRaidSeasonEndedDialog(ActivityManager& screens, const ApplyRaidSeasonRewardsPendingOperation& operation);
void ShowRaidSeasonRewardsDialog(ActivityManager& screens);

}  // namespace morvik
