#pragma once

#include "client/progress/resource_values.h"
#include "client/runtime/task.h"
#include "screens/pvp/parts/pvp_view.h"
#include "ui/stack/activity.h"

namespace morvik {

class OpponentData;
class PvpBattleResult;
class PvpBattleResultsActivity;
class RaidResult;

// The two sides of a battle that is over, and who has won: the parts of "templates/pvp/duel".
class DuelView : public PvpView {
protected:
    void ShowSides(const OpponentData& opponent);  // with the outcome still open
    void ShowWinner(const PvpBattleResult& result, bool fledFromBattle);

    COMPONENT(DuelView, PvpView)
};

class PvpBattleResultsViewController : public DuelView {
public:
    void Prepare(PvpBattleResultsActivity& activity, const OpponentData& opponent,
                 const ResourceValues& previousResourceValues);
    void ConfigureRaidTierChange(const std::string& currentTierId, const std::string& previousTierId);
    void OnResultsReceived(const PvpBattleResult& battleResult, bool fledFromBattle);
    void Leave() { TaskManager::KillAllWithTag(_animationTag); }

private:
    void ShowLoot(const PvpBattleResult& result);
    void ShowTrophies(const PvpBattleResult& result);
    void ShowRematch(const PvpBattleResult& result);

    ResourceValues _previousResourceValues;
    std::string _counterSound;
    TaskTag _animationTag{"BattleResultsAnimation"};
    COMPONENT(PvpBattleResultsViewController, DuelView)
};

// After a raid or the fight for an outpost. What it has brought is the server's to say: the screen waits for that.
class PvpBattleResultsActivity : public Activity {
public:
    std::string Name() const override { return "PvpBattleResults"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const PvpBattleResult& battleResult, bool isRevenge, const ResourceValues& previousResourceValues,
                 bool fledFromBattle);
    void Enter() override;
    void Leave() override;
    bool HandleBackAction() override;
    void OnFrame() override;

    void Continue();
    void RematchPvp();

private:
    void CheckForResults();
    void TakeOver(const RaidResult& raid);

    engine::Handle<PvpBattleResultsViewController> _view;
    std::shared_ptr<PvpBattleResult> _battleResult;
    bool _isRevenge = false;
    bool _fledFromBattle = false;
    bool _waitingForResults = false;
    COMPONENT(PvpBattleResultsActivity, Activity)
};

class PvpEventBattleResultsViewController : public DuelView {
public:
    void ShowResult(const PvpBattleResult& battleResult, bool fledFromBattle, std::function<void()> onContinue);

    COMPONENT(PvpEventBattleResultsViewController, DuelView)
};

// After a battle of the tournament: its points, and the lives that are left.
class PvpEventBattleResultsActivity : public Activity {
public:
    std::string Name() const override { return "PvpEventBattleResults"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const PvpBattleResult& battleResult, bool fledFromBattle);
    bool HandleBackAction() override;
    void Continue();

private:
    engine::Handle<PvpEventBattleResultsViewController> _view;
    COMPONENT(PvpEventBattleResultsActivity, Activity)
};

}  // namespace morvik
