#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/events/leaderboard_manager.h"
#include "rules/events/event_definition.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "ui/stack/activity.h"

namespace morvik {

class ActiveQuestLine;
class AllianceEventRankingResponse;
class AllianceManager;
class EventView;
class GameProgress;
class LeaderboardManager;
class LogicConfiguration;
class QuestLineConfiguration;
class QuestManager;

// One event: its levels, board, rewards and rules. When the event ends, the screen closes and opens again in the
// aftermath, where only the board is left.
class EventActivity : public Activity {
public:
    std::string Name() const override { return "Event"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }

    bool ResolveEvent(const std::string& eventId);           // false when it is neither running nor in its aftermath
    void Prepare(QuestLineDifficulty initialTabDifficulty);  // None keeps the last one
    void Enter() override;
    void Resume() override;
    void Leave() override;

    const GenericEventDefinition& CurrentEvent() const { return _currentEvent; }
    const GameProgress& CurrentProgress() const;
    LeaderboardManager& Leaderboards() const { return *_leaderboardManager; }
    bool InAftermathMode() const { return _aftermathModeActive; }

    // Of the view's difficulty.
    int32_t SelectedQuestLineId() const;          // -1 for none
    const ActiveQuestLine* SelectedLine() const;  // these two may be none
    const QuestLineConfiguration* SelectedLineConfiguration() const;
    bool HasLine(QuestLineDifficulty difficulty) const { return _difficultyToQuestLineId.contains(difficulty); }

    void StartQuest(int32_t activeQuestLineId, int32_t index);
    void CloseAndShowEventFinished();

    // The lines of an alliance event open with the alliance's score, and only to those who were members at its start.
    void RequestAllianceEventRanking(std::function<void(const AllianceEventRankingResponse&)> onSuccess);
    bool EligibleForAllianceQuestBattle() const;
    int32_t GetMinimumAllianceScoreForDifficulty(QuestLineDifficulty difficulty) const;
    bool IsQuestLineUnlocked(const QuestLineConfiguration& line) const;
    bool IsQuestLineDifficultyUnlocked(QuestLineDifficulty difficulty) const;

private:
    bool IsAftermath() const;
    bool IsScoreReached(int32_t minimumAllianceScore) const;
    int32_t LineIdOf(QuestLineDifficulty difficulty) const;
    bool MapQuestLines();  // whether they, or the rules that they are played by, have changed
    void RefreshQuests();
    void ReopenInAftermath();
    void TakeFinalResults();
    void ShowEndStoryIfNeeded();
    void ConcludeQuestLines();
    void CollectQuestLineRewardsIfNeeded();

    engine::Handle<EventView> _view;
    engine::Handle<QuestManager> _questManager;
    engine::Handle<LeaderboardManager> _leaderboardManager;
    engine::Handle<AllianceManager> _allianceManager;

    GenericEventDefinition _currentEvent;  // a copy: the configuration may be replaced
    std::map<QuestLineDifficulty, int32_t> _difficultyToQuestLineId;
    std::shared_ptr<const LogicConfiguration> _shownRules;
    bool _aftermathModeActive = false;
    int32_t _allianceCombinedScore = 0;
    std::vector<Subscription> _whileEntered;

    COMPONENT(EventActivity, Activity)
};

}  // namespace morvik
