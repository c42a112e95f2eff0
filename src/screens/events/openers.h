/*
 * Declares the functions that open the event screens, the leaderboards and the dialog for a
 * started event. Callers pass the ActivityManager to open on, and the other types are forward
 * declared, so including this header pulls in none of their definitions.
 */
#pragma once

#include <memory>
#include <string>

namespace morvik {

template <class TK, class TV>
class IndexedDictionary;
// The underlying type must match the one in the enum's definition. It lets the functions below
// take these enums by value without it.
enum class QuestLineDifficulty : int32_t;
enum class TabType : int32_t;
class ActivityManager;
class ApplyAllianceEventFinalResultsPendingOperation;
class EventResult;
class LevelUpEvent;
class QuestBattleResult;

void StartEventBattleResults(ActivityManager& screens, std::shared_ptr<const QuestBattleResult> battleResult,
                             std::shared_ptr<const LevelUpEvent> levelUpData);
void StartEventResultsActivity(ActivityManager& screens, const std::string& eventId,
                               const IndexedDictionary<QuestLineDifficulty, EventResult>& results);
void StartAllianceEventResultsActivity(ActivityManager& screens,
                                       const ApplyAllianceEventFinalResultsPendingOperation& operation);
void StartEventActivity(ActivityManager& screens, const std::string& eventId, QuestLineDifficulty initialTabDifficulty);
// Picks the most recent active major event itself, and shows nothing when there is none.
void ShowEventStartedDialog(ActivityManager& screens);
void ShowEventStartedDialog(ActivityManager& screens, const std::string& eventId);
void StartLeaderboardActivity(ActivityManager& screens, TabType tab, TabType initialPlayersTab);

}  // namespace morvik
