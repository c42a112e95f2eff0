#pragma once

#include "client/runtime/task.h"
#include "rules/battle/modes/team_data.h"
#include "rules/map/level_id.h"
#include "screens/pvp/parts/pvp_view.h"
#include "ui/stack/activity.h"

namespace morvik {

class OpponentData;
class OpponentDataResponse;
class RaidOpponentActivity;
class TeamDefinition;

// The player's team under the opponent's, and what is at stake.
class RaidOpponentViewController : public PvpView {
public:
    void Prepare(RaidOpponentActivity& activity);
    void ShowSearchingForOpponentView(bool show);
    void OnOpponentFound(const OpponentData& opponent);
    void AllowClosing();  // a search has failed
    void RefreshResources();
    void RefreshOwnTeam();

    bool PreparingForBattle() { return Part("Buttons/Battle/Loading").Active(); }
    void SetPreparingForBattle(bool preparing);

protected:
    void OnEnabled() override;

private:
    void RequestOwnRank();
    void ShowLoot(const OpponentData& opponent);
    void ShowTrophiesAtStake(const OpponentData& opponent);

    engine::Handle<RaidOpponentActivity> _activity;
    bool _searching = false;
    COMPONENT(RaidOpponentViewController, PvpView)
};

// Finds whom the player fights in a raid, a revenge, a tournament or at an outpost, and starts that battle.
class RaidOpponentActivity : public Activity {
public:
    enum class Mode { Raid, Rematch, Revenge, Tournament };

    int32_t SelectedTeamIndex = 0;

    std::string Name() const override { return "RaidOpponent"; }
    bool IsFullScreen() const override { return true; }
    bool IsPvpEvent() const { return _mode == Mode::Tournament; }
    bool OffersReroll() const { return _mode == Mode::Raid; }
    bool IsOutpost() const { return _levelId.has_value(); }
    TeamDefinition AttackTeam();

    void Prepare(const std::optional<LevelId>& levelId, bool isRematch);
    void PrepareForRevenge(const std::string& opponentName, int32_t revengeIndex);
    void PrepareForPvpEvent();

    void Enter() override;
    void Resume() override;
    void ConcludeResume() override;
    void Leave() override;
    bool HandleBackAction() override { return _view->PreparingForBattle(); }

    void Continue();
    void RerollOpponent();
    void EditTeam(int32_t initialMemberIndex);
    void ShowEnemyTeamInfo(const std::string& id);

private:
    const GameProgress& Progress();
    void PrepareFor(Mode mode, const std::optional<LevelId>& levelId, std::string opponentName);
    std::function<void(const OpponentDataResponse&)> GetRequestHandler(bool reroll);
    void OnOpponentFound(const OpponentDataResponse& response, bool reroll);
    void ShowNoOpponentDialog(bool reroll);
    void ShowCannotAttackDialog(const std::string& trackingId, const std::string& messageId, bool reroll);
    bool AskToDisableShield(std::function<void()> goOn);  // false without one
    bool CanStartBattle();                                // tells the player why not
    void ShowOutOfEnergyDialog();
    void OnWarmedUp();

    engine::Handle<RaidOpponentViewController> _view;
    Mode _mode = Mode::Raid;
    std::optional<LevelId> _levelId;  // of an outpost
    int32_t _revengeIndex = 0;
    std::string _currentOpponentName;  // of one whom the server may refuse
    TeamData _opponentTeam;
    int32_t _requestId = 0;                // only the latest request is listened to
    std::function<void()> _waitingAnswer;  // that came while the screen was covered
    TaskTag _warmupTag{"pvp_warmup"};
    Subscription _energyChanges;
    COMPONENT(RaidOpponentActivity, Activity)
};

void ShowPvpEventOverDialog(ActivityManager& manager);
void ShowNotEnoughPvpEventEnergyDialog(ActivityManager& manager);

}  // namespace morvik
