#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "rules/social/alliance/alliance_event.h"
#include "screens/battle/background/battle_background_controller.h"
#include "screens/social/titans/titan_widgets.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceManager;
class EnemyConfiguration;
class GameProgress;
class TitanBattleResult;
class TitanInfoActivity;

class TitanInfoViewController : public TitanView {
public:
    void Prepare(TitanInfoActivity& activity);
    void UpdateTitanInfo();
    void CleanupReferences();
    void OnFrame() override;

private:
    void ShowTraits(const EnemyConfiguration& enemy);
    void LoadPictures(const EnemyConfiguration& enemy);
    void UpdateEventLog();
    void UpdateButtons();

    TemplateRef _logLineTemplate;
    engine::Handle<TitanInfoActivity> _activity;
    BattleBackgroundTemplateController _backgroundController;
    std::string _backgroundId;  // whose pictures are wanted
    bool _canFightTitan = false;
    ArmorRepair _shownRepair = ArmorRepair::None;
    int32_t _shownArmor = 0;
    int64_t _lastSecondsToEscape = -1;
    TaskTag _loadTag{"load_titan_info"};

    COMPONENT(TitanInfoViewController, TitanView)
};

// The alliance's titan, and the only way into a battle against it. After one it also shows the damage done.
class TitanInfoActivity : public Activity {
public:
    bool WaitingForResults = false;  // the server has not yet answered the battle's finish

    std::string Name() const override { return "TitanInfo"; }
    bool IsFullScreen() const override { return true; }

    void PrepareInfoView(const TitanState& titan) { PrepareResultsView(titan, nullptr); }
    void PrepareResultsView(const TitanState& titan, std::shared_ptr<const TitanBattleResult> battleResult);
    void Enter() override;
    void Resume() override { Refresh(); }
    void Leave() override;
    bool HandleBackAction() override;
    void OnResultsProcessed();

    // ---- for the view ----

    const TitanState& Titan() const { return *_titan; }  // as it was last seen, once it is gone
    bool IsLatest() const;                               // no other has come while the screen was open
    const TitanBattleResult* BattleResult() const { return _battleResult.get(); }  // none before a battle
    AllianceManager& Alliances() const;
    const GameProgress& Progress();
    int64_t SecondsToTitanEscape();
    bool CanAttackTitan() const;
    bool HasEnergyOrRefill();
    // The attacks since the latest titan has appeared, the oldest first.
    static std::vector<AllianceEvent> TitanAttackedEvents(const std::vector<AllianceEvent>& feed);

    void Continue();
    void ForwardToBattle();
    void Exit();

private:
    void Refresh();
    void CheckTutorial();
    void BackToMap(std::function<void()> onArrival = {});

    engine::Handle<TitanInfoViewController> _view;
    engine::Handle<AllianceManager> _allianceManager;
    std::shared_ptr<const TitanState> _titan;
    std::shared_ptr<const TitanBattleResult> _battleResult;
    Subscription _allianceChange;

    COMPONENT(TitanInfoActivity, Activity)
};

}  // namespace morvik
