/*
 * Declares a full-screen activity and the view it fills, for the moments after an event battle.
 * The activity holds the data, the state of the wait for the score and the right to leave; the
 * view holds nothing but handles to widgets. Calls run from the activity to the view, which gets
 * the activity and the battle result by reference in Prepare. Widget types are merely forward
 * declared, so including this header does not pull in theirs.
 */
#pragma once

#include <memory>
#include <string>

#include "ui/stack/activity.h"

namespace morvik {

namespace engine {
class Image;
}
class AnimatedRewardsList;
class CustomButton;
class EventBattleResultsActivity;
class EventBattleScore;
class EventTitle;
class LevelUpEvent;
class QuestBattleResult;
class QuestManager;
class StyledText;

class EventBattleResultsViewController : public engine::Component {
public:
    // Both arguments are references and the view has no member to keep them in, so the shared
    // result stays with the activity.
    void Prepare(EventBattleResultsActivity& activity, const QuestBattleResult& battleResult);
    void StartRewardsAnimations();
    // Scores arrive apart from Prepare, as the loot can be shown before the server has counted
    // anything.
    void PopulateScores(const EventBattleScore& battleScore, int32_t totalScore, bool isNewHighScore, bool eventIsOver);
    void ShowScoreIsLate();

private:
    void ShowLevel(EventBattleResultsActivity& activity, const QuestBattleResult& battleResult);
    void EnableButtons(bool enabled);

    engine::Handle<engine::Image> _background;
    engine::Handle<EventTitle> _bigTitle;
    engine::Handle<StyledText> _levelInfo, _outcome, _waitingText;
    engine::Handle<StyledText> _killScore, _matchBonus, _timeBonus, _healthBonus, _revivesPenalty, _totalScore;
    engine::Handle<CustomButton> _skipAnimationsButton, _replayButton, _continueButton;
    engine::Handle<AnimatedRewardsList> _rewardsPanel;
    engine::Handle<engine::Object> _noRewards, _newHighScore, _scores, _waitingIndicator;

    COMPONENT(EventBattleResultsViewController, engine::Component)
};

// After a battle of an event: its loot, and the score once the server has counted it.
class EventBattleResultsActivity : public Activity {
public:
    // Then the player may go on without it; it still counts when it comes.
    static constexpr float SecondsToWaitForScore = 20;

    std::string Name() const override { return "EventBattleResults"; }
    bool IsFullScreen() const override { return true; }
    // Shared pointers to const: the screen keeps both alive after the caller has let go of them,
    // and cannot change them.
    void Prepare(std::shared_ptr<const QuestBattleResult> battleResult,
                 std::shared_ptr<const LevelUpEvent> levelUpData);
    void Enter() override;
    void Leave() override;
    bool HandleBackAction() override;
    void OnFrame() override;

    void Continue();
    void Replay();

private:
    void CheckForResults();
    void StartQuestActivity();

    engine::Handle<EventBattleResultsViewController> _view;
    engine::Handle<QuestManager> _questManager;
    std::shared_ptr<const QuestBattleResult> _battleResult;
    std::shared_ptr<const LevelUpEvent> _levelUpData;
    bool _waitingForScore = false;
    bool _isNewHighScore = false;
    bool _mayLeave = false;
    double _waitingSince = 0;
    // A member, so the subscription ends with the activity at the latest.
    Subscription _highScore;

    COMPONENT(EventBattleResultsActivity, Activity)
};

}  // namespace morvik
