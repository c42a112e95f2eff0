#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/alliance/alliance_manager.h"
#include "client/runtime/task.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceManager;
class AllianceWarBattleData;
class AllianceWarClientState;
class AllianceWarMapViewController;
class AllianceWarPlayer;
class AllianceWarPlayerButton;
class FinishAllianceWarBattleResponse;
class GameProgress;
class TeamMemberDefinition;

// The battlefield of the alliance's war. It only reads the war, and follows what the server tells of it, also while
// it is covered. Its view calls what is public here.
class AllianceWarMapActivity : public Activity, public ITutorialHandler {
public:
    using Action = std::function<void()>;
    using Team = std::vector<TeamMemberDefinition>;

    bool InputDisabled = false;  // no closing, chatting, selecting or attacking

    std::string Name() const override { return "AllianceWarMap"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(bool fromBattle);
    void Enter() override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;
    void GoBack();

    AllianceManager& Alliances() const { return *_allianceManager; }
    const AllianceWarClientState* WarState() const;  // or none
    const GameProgress& Progress() const;
    const std::string& PlayerId() const;
    int32_t PowerOf(const AllianceWarPlayer& player) const;
    bool WarActive() const;  // the player may fight now

    void SelectDefenseTeam();
    void StartChatActivity();
    void ShowSettingsDropdown(engine::Transform& anchor);
    void ShowWarInfo();
    void ShowFullAttackHistory();
    void ShowPlayerInfo(const AllianceWarPlayer& player, bool isAlly);
    // Both only while the screen is on top.
    void ShowLightweightNotification(const TextKey& text);
    void ShowAllianceLightweightError(const std::string& code);
    void RunTask(Routine routine);  // until the screen is left

    // ---- the player's attack (war_map_attacks.cpp); a failure has been shown ----

    void ReserveTarget(const std::string& targetId, Action onSuccess, Action onError);
    void SelectAttackingTeam(const AllianceWarPlayer& enemy, std::function<void(const Team&)> onAttackingTeamSelected);
    void SendAttackingTeam(const std::string& targetId, const Team& attackTeam, Action onSuccess, Action onError);
    void StartBattle();  // that SendAttackingTeam() has begun

    // ---- tutorials (war_map_tutorials.cpp) ----

    void CheckTutorials() override;
    bool TutorialActive() const;

protected:
    void Initialize() override;

private:
    void Subscribe();
    void OnWarChanged();
    void OnWarStarted();
    void OnCurrentAllianceChange(bool isDifferent);

    std::function<void(const std::string&)> FailureOfAttack(Action onError);
    bool IsOwnBattleUnsettled() const;
    void OnWarBattleResponseReceived(const FinishAllianceWarBattleResponse& response);
    void ShowPendingBattleResult();
    void EndWaitIfSettled();

    void StartWarStartedTutorialIfNeeded();
    void StartSimpleTutorialIfNeeded();
    Action TutorialStepAction();  // none for a step of another screen
    void ShowStepMessage(engine::Alignment anchor, bool dimmed, Action afterwards = {});
    void ExecuteEditDefense();
    void ExecuteSelectOpponent();
    std::optional<std::string> GetWeakestAvailableTarget() const;
    void CompleteStep();
    void AbortTutorial();

    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<AllianceWarMapViewController> _view;
    std::vector<Subscription> _subscriptions;
    TaskTag _warAnimationTag{"war_animation"}, _warmupTag{"pvp_warmup"};
    std::shared_ptr<const AllianceWarBattleData> _begunBattle;  // while the player walks to it
    std::shared_ptr<const FinishAllianceWarBattleResponse> _pendingBattleResponse;
    bool _fromBattle = false;
    bool _awaitsBattleResponse = false;
    bool _simpleTutorialActive = false;

    COMPONENT(AllianceWarMapActivity, Activity)
};

}  // namespace morvik
