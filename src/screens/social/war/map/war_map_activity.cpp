/*
 * Runs the screen of the war map: it passes the alliance manager's news to the view and opens the
 * screens and dialogs reached from here. StartAllianceWarMapActivity() pushes the screen,
 * Prepare() builds the view, Enter() subscribes and Leave() undoes that. Only the result of a
 * battle is heard from Initialize() on, and it waits in _pendingBattleResponse until the screen
 * can show it. InputDisabled is the lock shared with the attack code, which sets it for requests
 * and the walk; Enter() sets it while a battle just fought is unsettled.
 */
#include "screens/social/war/map/war_map_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/heroes.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/social/chat/openers.h"
#include "screens/social/war/map/war_map_view.h"
#include "screens/social/war/openers.h"
#include "screens/social/war/war_widgets.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarMapActivity) = {INJECT(_allianceManager)};

// The pointer is borrowed from the alliance manager and may be null the next time, so ask again
// after a wait instead of keeping it.
const AllianceWarClientState* AllianceWarMapActivity::WarState() const {
    return Alliances().WarCreated() ? Alliances().WarState.get() : nullptr;
}
const GameProgress& AllianceWarMapActivity::Progress() const {
    return _activityManager->ProgressManager().CurrentProgress();
}
const std::string& AllianceWarMapActivity::PlayerId() const { return _activityManager->Connector().PlayerId(); }
int32_t AllianceWarMapActivity::PowerOf(const AllianceWarPlayer& player) const {
    return Progress().Heroes->GetTeamPower(player.TeamData.ToTeamData());
}
bool AllianceWarMapActivity::WarActive() const {
    return Alliances().TimeOfWarActive() && !Alliances().IsWarSpectator();
}

// ---- moves ----

void StartAllianceWarMapActivity(ActivityManager& screens, bool fromBattle) {
    AllianceWarMapActivity& screen = screens.Screen<AllianceWarMapActivity>();
    // Without a war there is nothing to draw, and the call does nothing.
    if (screen.WarState()) screens.PushActivity(screen, [&] { screen.Prepare(fromBattle); });
}

// The result of a battle comes while the battle is still on the screen.
void AllianceWarMapActivity::Initialize() {
    // Given to the manager and not to _subscriptions, which Leave() clears; a result that comes
    // after that would otherwise be lost.
    Manager().Keep(Alliances().OnWarBattleResponseReceived.Subscribe(
        [this](const auto& response) { OnWarBattleResponseReceived(response); }));
    Activity::Initialize();
}

void AllianceWarMapActivity::Prepare(bool fromBattle) {
    InstantiateView(_view);
    _fromBattle = fromBattle;
    _simpleTutorialActive = false;
    // A result left from an earlier battle must not show up on an ordinary visit. After a battle
    // it is the very one that Enter() has to show.
    if (!fromBattle) _pendingBattleResponse.reset();
    _view->Prepare(*this);
}

void AllianceWarMapActivity::Enter() {
    Activity::Enter();
    Subscribe();
    // Waits only if the player comes from a battle, no result has come yet and the war still has
    // him attacking somebody. A result that is already here is shown further down without a wait.
    InputDisabled = _awaitsBattleResponse = _fromBattle && !_pendingBattleResponse && IsOwnBattleUnsettled();
    _view->ShowWaiting(_awaitsBattleResponse);
    _view->Enter(_fromBattle);
    ShowPendingBattleResult();
    StartWarStartedTutorialIfNeeded();
}

void AllianceWarMapActivity::Resume() {
    // _begunBattle is set from the start of the battle until StartBattle(), so a screen that is
    // uncovered during the walk stays locked.
    InputDisabled = _begunBattle != nullptr;
    _view->ShowWaiting(false);
    _view->UpdateDefenseSetupMessage();
    _view->UpdateNextActionButton();
    ShowPendingBattleResult();
    StartWarStartedTutorialIfNeeded();
}

void AllianceWarMapActivity::Leave() {
    // The handlers hold a plain pointer to the view and must not outlive the visit.
    _subscriptions.clear();
    _view->UnselectButtons();
    Activity::Leave();
    // Both tags have to go: the first stops walks and delayed notices, the second a warm-up that
    // would otherwise still start the attack when it is done.
    TaskManager::KillAllWithTag(_warAnimationTag);
    TaskManager::KillAllWithTag(_warmupTag);
    // Called away on the way to the battle: it must not stay open behind the player's back.
    const bool abandoned = std::exchange(_begunBattle, nullptr) && !Alliances().TimeOfWarActive();
    if (abandoned && Manager().ProgressManager().CanModifyProgress()) Alliances().FinishWarAttack();
}

bool AllianceWarMapActivity::HandleBackAction() {
    GoBack();
    // True even when the lock keeps the screen open, so a back press during a request counts as
    // handled.
    return true;
}

void AllianceWarMapActivity::GoBack() {
    if (!InputDisabled) Close();
}

// ---- what the server tells ----

void AllianceWarMapActivity::Subscribe() {
    using Id = const std::string&;
    AllianceManager& alliances = Alliances();
    AllianceWarMapViewController* view = _view.Get();
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    // Subscribing again must not leave two handlers for one event.
    _subscriptions.clear();
    keep(alliances.OnCurrentAllianceChange.Subscribe(
        [this](bool isDifferent) { OnCurrentAllianceChange(isDifferent); }));
    keep(alliances.OnWarChanged.Subscribe([this] { OnWarChanged(); }));
    keep(alliances.OnWarStarted.Subscribe([this] { OnWarStarted(); }));
    keep(alliances.OnWarFinished.Subscribe([view] { view->OnWarFinished(); }));
    keep(alliances.OnWarLivesChanged.Subscribe([view] { view->UpdateWarLives(); }));
    keep(alliances.OnWarEnemyAllianceChanged.Subscribe([view] { view->UpdateEnemyAllianceInfo(); }));
    keep(alliances.OnWarPlayerOnlineStatusChanged.Subscribe(
        [view](Id player, bool online) { view->OnWarPlayerOnlineStatusChanged(player, online); }));
    keep(alliances.OnWarPlayerRemoved.Subscribe([view](Id player) { view->OnWarPlayerRemoved(player); }));
    keep(alliances.OnWarPlayerUpdated.Subscribe(
        [view](Id player, bool revived) { view->OnWarPlayerUpdated(player, revived); }));
    keep(alliances.OnWarPlayerAdded.Subscribe([view](int32_t allianceId, Id) { view->OnWarPlayerAdded(allianceId); }));
    keep(alliances.OnWarPlayerAttackReserved.Subscribe(
        [view](Id attacker, Id defender) { view->OnWarPlayerAttackReserved(attacker, defender); }));
    keep(alliances.OnWarPlayerAttackReservationRemoved.Subscribe(
        [view](Id defender) { view->OnWarPlayerAttackReservationRemoved(defender); }));
    keep(alliances.OnWarPlayerAttackStarts.Subscribe(
        [view](Id attacker, Id defender) { view->OnWarPlayerAttackStarts(attacker, defender); }));
    keep(alliances.OnWarPlayerAttackFinishes.Subscribe(
        [view](Id defender, Id) { view->OnWarPlayerAttackFinishes(defender); }));
    // Asked on each tick, since a battle that the server ended by itself brings no response that
    // could end the wait.
    keep(Manager().ProgressManager().OnTick.Subscribe([this] {
        _view->OnTick();
        EndWaitIfSettled();
    }));
}

void AllianceWarMapActivity::OnWarChanged() {
    // The war may be gone altogether, and then the view has nothing left to update from.
    if (!WarState()) return Close();
    _view->UpdateUi();
    // The step belongs to the preparation and has lost its point once the war runs.
    if (Alliances().WarStarted() && TutorialTracker::Get().IsAt(TutorialSteps::WarPreparationStart2)) AbortTutorial();
}

void AllianceWarMapActivity::OnWarStarted() {
    OnWarChanged();
    StartWarStartedTutorialIfNeeded();
    _view->ShowPhaseNotification();  // not over the tutorial's words
}

void AllianceWarMapActivity::OnCurrentAllianceChange(bool isDifferent) {
    if (!isDifferent) return;
    // The tutorial ends first, because the player is then led away from this screen to the members
    // of the new alliance.
    if (TutorialActive()) AbortTutorial();
    StartBaseActivityIfNeededAndPerformAction(
        Manager(), [&screens = Manager()](BaseActivity&) { screens.StartAllianceActivity(TabType::AllianceMembers); });
}

// ---- the ways on ----

void AllianceWarMapActivity::SelectDefenseTeam() {
    if (Status == ActivityStatus::Active)
        StartTeamEditingActivity(Manager(), TeamEditType::AllianceWarDefenseTeam, std::nullopt, 0, -1);
}

void AllianceWarMapActivity::StartChatActivity() {
    if (!InputDisabled) morvik::StartChatActivity(Manager(), ChatChannel::Alliance);
}

void AllianceWarMapActivity::ShowSettingsDropdown(engine::Transform& anchor) {
    // The entries run after this method has returned, so each copies its action. Each hides the
    // box before it acts, so that what it opens does not lie under the box.
    const auto entry = [this](const char* key, Action action) {
        return ButtonInfo(key, [this, action] {
            Manager().HideInformationBox();
            action();
        });
    };
    const auto showAttackTeam = [this] {
        StartTeamEditingActivity(Manager(), TeamEditType::AllianceWarAttackTeam, std::nullopt, 0, -1);
    };
    Manager().ShowInformationBox({}, anchor, VerticalPosition::Bottom,
                                 {entry("alliance.war.chat_toggle", [this] { _view->ToggleChatHistory(); }),
                                  entry("alliance.war.info_button", [this] { ShowWarInfo(); }),
                                  entry("alliance.war.attack_team_short", showAttackTeam)});
}

void AllianceWarMapActivity::ShowWarInfo() {
    if (WarState()) ShowAllianceWarInfoDialog(Manager(), WarRuleDescription(Alliances().WarRuleConfig()));
}

void AllianceWarMapActivity::ShowFullAttackHistory() {
    const AllianceWarClientState* war = WarState();
    // Before the first battle there is nothing to list, and no dialog opens.
    if (war && !war->BattleHistory.empty()) ShowAllianceWarAttackHistoryDialog(Manager(), war->GetLeaderboard(), *war);
}

void AllianceWarMapActivity::ShowPlayerInfo(const AllianceWarPlayer& player, bool isAlly) {
    // The war is asked for before an enemy's alliance is read from it; for an ally the player's
    // own alliance must be there.
    if (InputDisabled || !WarState()) return;
    const AllianceSummary& alliance = isAlly ? *Alliances().CurrentAlliance : WarState()->EnemyAlliance;
    StartWarPlayerInfoActivity(Manager(), player, {alliance, player.Rank, player.JoinedAt}, isAlly, alliance.FlagId,
                               alliance.SymbolId, alliance.ColorPrimaryIndex, alliance.ColorSecondaryIndex);
}

void AllianceWarMapActivity::ShowLightweightNotification(const TextKey& text) {
    // Dropped, not delayed, while the screen is covered or a tutorial is running.
    if (Status == ActivityStatus::Active && !TutorialActive()) Manager().ShowLightweightNotification(text);
}

void AllianceWarMapActivity::ShowAllianceLightweightError(const std::string& code) {
    if (Status == ActivityStatus::Active) Manager().ShowAllianceLightweightError(code);
}

void AllianceWarMapActivity::RunTask(Routine routine) {
    // The tag ties the task to the visit: Leave() kills it, so a routine must not count on
    // reaching its end.
    BehaviourExtension::StartTask(*this, std::move(routine), {_warAnimationTag});
}

}  // namespace morvik
