/*
 * Carries the player's attack through its steps and shows those of everybody else. AttackEnemy()
 * reserves the target, the team screen returns to OnAttackingTeamSelected(), SendAttackingTeam()
 * warms up and begins the battle, and StartPlayerAttack() lets the attacker walk and then opens
 * it. The view shows the waiting while the activity talks to the alliance manager, and each
 * request comes back through a success or an error callback. The war goes on between the steps, so
 * the target is passed on by its id and tested anew with RefusalOf(). The attacks of others arrive
 * as events and share AnimateAttack().
 */
#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/collections/list_utils.h"
#include "engine/scene/template.h"
#include "net/messages/war_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/openers.h"
#include "screens/social/war/map/war_map_activity.h"
#include "screens/social/war/map/war_map_view.h"
#include "screens/social/war/map/war_player_button.h"
#include "screens/teams/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

// An attack: a target is reserved, a team is chosen, the battle is begun, and the attacker walks to it.

namespace morvik {

namespace {

constexpr const char* UnknownTarget = "war.target.unknown";

// Null means that the attack may go on. The target is looked for first because the other tests
// need both it and the war. A reservation by the player himself is no hindrance.
const char* RefusalOf(const AllianceWarClientState* war, const std::string& enemyId, const std::string& ownId) {
    const auto enemy = war ? war->GetPlayer(enemyId) : nullptr;
    if (!enemy) return UnknownTarget;
    if (war->Finished || war->TimeOut()) return "war.already_finished";
    if (enemy->IsDead()) return "war.target.dead";
    if (enemy->IsUnderAttack) return "war.target.under_attack";
    return enemy->IsReserved() && enemy->AttackerId != ownId ? "war.target.reserved" : nullptr;
}

}  // namespace

// ---- the screen: what is asked of the server ----

std::function<void(const std::string&)> AllianceWarMapActivity::FailureOfAttack(Action onError) {
    // The common end of a failed step: it unlocks the screen, shows the error and lets the view
    // end its waiting through onError.
    return [this, onError](const std::string& error) {
        InputDisabled = false;
        ShowAllianceLightweightError(error);
        onError();
    };
}

// Without energy the player may still look at the teams.
void AllianceWarMapActivity::ReserveTarget(const std::string& targetId, Action onSuccess, Action onError) {
    // onSuccess runs at once here and nothing has been reserved, so it must not take a reservation
    // for granted.
    if (Alliances().WarEnergyLeft() < 1) return onSuccess();
    InputDisabled = true;
    Alliances().ReserveAttack(
        targetId,
        [this, onSuccess] {
            // Unlocks before onSuccess, which may go straight on to SendAttackingTeam() and lock
            // again; the other way round that lock would be lost.
            InputDisabled = false;
            onSuccess();
        },
        FailureOfAttack(std::move(onError)));
}

void AllianceWarMapActivity::SelectAttackingTeam(const AllianceWarPlayer& enemy,
                                                 std::function<void(const Team&)> onAttackingTeamSelected) {
    if (Status != ActivityStatus::Active) return;
    StartTeamEditingForAllianceWarAttackActivity(Manager(), enemy, [this, onAttackingTeamSelected](const Team& team) {
        // A choice that arrives while this screen is not on top is dropped.
        if (Status == ActivityStatus::Active) onAttackingTeamSelected(team);
    });
}

void AllianceWarMapActivity::SendAttackingTeam(const std::string& targetId, const Team& attackTeam, Action onSuccess,
                                               Action onError) {
    const auto fail = FailureOfAttack(std::move(onError));
    // No refusal also proves that the war and the target exist, which the next line relies on.
    if (const char* refusal = RefusalOf(WarState(), targetId, PlayerId())) return fail(refusal);
    const auto target = WarState()->GetPlayer(targetId);
    InputDisabled = true;
    const auto begun = [this, onSuccess](const AllianceWarBattleData&) {
        // The screen was left while the request was under way. Nobody will walk to this battle any
        // more, so it is finished at once.
        if (Status == ActivityStatus::Inactive) return Alliances().FinishWarAttack();
        // Marks the walk as under way until StartBattle() takes it. InputDisabled stays set for
        // that time, so no second attack can begin.
        _begunBattle = std::dynamic_pointer_cast<const AllianceWarBattleData>(Progress().Battling->BattleData);
        onSuccess();
    };
    // Runs when the warm-up is done, after this method has returned, and therefore copies what it
    // needs.
    const auto start = [=, this] {
        const char* const refusal = RefusalOf(WarState(), targetId, PlayerId());  // while the pictures were loaded
        refusal ? fail(refusal) : Alliances().StartAttack(attackTeam, begun, fail);
    };
    const LogicConfiguration& config = *Progress().Config;
    const TeamData ownTeam = TeamData::ExtractFromProgress(Progress(), config, attackTeam);
    BehaviourExtension::StartTask(
        *this,
        BattleWarmUp::WarmUpPvpBattle(_activityManager, ownTeam, target->TeamData.ToTeamData(),
                                      config.Battle->AllianceWarBackgroundId, start),
        {_warmupTag});
}

void AllianceWarMapActivity::StartBattle() {
    // Emptied in passing, so that Leave() does not find a battle that is still to be walked to.
    StartAllianceWarBattleActivity(Manager(), std::exchange(_begunBattle, nullptr));
}

// ---- the screen: back from the battle ----

bool AllianceWarMapActivity::IsOwnBattleUnsettled() const {
    // Without a war there is nothing to wait for. Otherwise an enemy still under attack by this
    // player shows that his battle has not been closed.
    if (!WarState()) return false;
    for (const auto& enemy : WarState()->Enemies().Values()) {
        if (enemy->IsUnderAttack && enemy->AttackerId == PlayerId()) return true;
    }
    return false;
}

void AllianceWarMapActivity::OnWarBattleResponseReceived(const FinishAllianceWarBattleResponse& response) {
    // Copied because it may have to wait: if the screen is not on top, Enter() or Resume() shows
    // it later.
    _pendingBattleResponse = std::make_shared<FinishAllianceWarBattleResponse>(response);
    if (Status == ActivityStatus::Active) ShowPendingBattleResult();
}

void AllianceWarMapActivity::ShowPendingBattleResult() {
    // Taken out before it is shown, so a result appears once although three methods call this.
    const auto response = std::exchange(_pendingBattleResponse, nullptr);
    if (!response) return;
    InputDisabled = _awaitsBattleResponse = false;
    _view->OnWarBattleResultsReceived(response->DefenderId, response->PointsWon);
}

// A battle that took too long was ended by the server, which then has no answer for it.
void AllianceWarMapActivity::EndWaitIfSettled() {
    // After an ordinary result _awaitsBattleResponse is already false, and this does nothing.
    if (!_awaitsBattleResponse || IsOwnBattleUnsettled()) return;
    InputDisabled = _awaitsBattleResponse = false;
    _view->ShowWaiting(false);
}

// ---- the view: the player's attack ----

void AllianceWarMapViewController::AutoSelectTarget() {
    if (_activity->InputDisabled || !War()) return;
    UnselectButtons();
    std::vector<AllianceWarPlayerButton*> targets;
    for (const auto& [id, enemy] : War()->Enemies()) {
        // The choice is carried out as a click, so an enemy without a button is no candidate.
        if (enemy->CanBeAttacked() && GetPlayerButton(id)) targets.push_back(GetPlayerButton(id));
    }
    if (targets.empty()) return _activity->ShowAllianceLightweightError("war.target.not_found");
    ListUtils::PickRandom(targets)->TriggerClick();
}

// Shows the refusal itself, so a caller only has to stop on null. The pointer belongs to the war:
// keep the id over a request, not the pointer.
const AllianceWarPlayer* AllianceWarMapViewController::AttackableEnemy(Id enemyId) {
    const char* refusal = RefusalOf(War(), enemyId, _activity->PlayerId());
    if (refusal) _activity->ShowAllianceLightweightError(refusal);
    return refusal ? nullptr : War()->GetPlayer(enemyId).get();
}

// A request that fails must come to EndRequest(), or the next-action button stays off.
void AllianceWarMapViewController::BeginRequest() {
    ShowWaiting(true);
    _nextActionButton->SetInteractable(false);
    Show("Ui/Dock/Next/Gleam", false);
}

void AllianceWarMapViewController::EndRequest() {
    ShowWaiting(false);
    UpdateNextActionButton();
}

void AllianceWarMapViewController::AttackEnemy(std::string enemyId) {
    if (_activity->InputDisabled || !AttackableEnemy(enemyId)) return;
    BeginRequest();
    const auto reserved = [this, enemyId] {
        EndRequest();
        // The war may have changed while the reservation was made, so the enemy is looked up anew.
        const auto enemy = War() ? War()->GetPlayer(enemyId) : nullptr;
        if (!enemy) return _activity->ShowAllianceLightweightError(UnknownTarget);
        _activity->SelectAttackingTeam(*enemy,
                                       [this, enemyId](const auto& team) { OnAttackingTeamSelected(enemyId, team); });
    };
    _activity->ReserveTarget(enemyId, reserved, [this] { EndRequest(); });
}

void AllianceWarMapViewController::OnAttackingTeamSelected(Id enemyId, const std::vector<TeamMemberDefinition>& team) {
    // Choosing a team takes time, in which the target may have died or gone to another attacker.
    const AllianceWarPlayer* enemy = AttackableEnemy(enemyId);
    if (!enemy) return;
    UnselectButtons();
    BeginRequest();
    if (AllianceWarPlayerButton* own = GetPlayerButton(_activity->PlayerId())) RepositionToPlayer(*own, 0);
    // Does not call EndRequest(), so the next-action button is not turned on again for the walk.
    const auto begun = [this, enemyId] {
        ShowWaiting(false);
        UpdateWarLives();
        _activity->RunTask(StartPlayerAttack(enemyId));
    };
    const auto attack = [this, enemyId, team, begun] {
        _activity->SendAttackingTeam(enemyId, team, begun, [this] { EndRequest(); });
    };
    // Whoever took long to choose has lost the target, but not his team.
    enemy->IsReserved() ? attack() : _activity->ReserveTarget(enemyId, attack, [this] { EndRequest(); });
}

// Takes the id by value, since the routine lives on after the call that made it. The battle opens
// when the walk is done; if Leave() kills the routine before that, it does not open here.
Routine AllianceWarMapViewController::StartPlayerAttack(std::string enemyId) {
    co_yield AnimateAttack(_activity->PlayerId(), enemyId);
    _lastEnemyAttackedId = enemyId;
    _activity->StartBattle();
}

void AllianceWarMapViewController::OnWarBattleResultsReceived(Id defenderId, int32_t pointsWon) {
    ShowWaiting(false);
    // The notice is a task of the screen, so leaving within the half second drops it.
    _activity->RunTask(Task::ExecuteDelayedAction(0.5f, [this, pointsWon] {
        _activity->ShowLightweightNotification({"alliance.war.battle_result", pointsWon});
    }));
    if (AllianceWarPlayerButton* button = GetPlayerButton(defenderId)) button->UpdateInfo();
}

// ---- the view: everybody's attacks ----

void AllianceWarMapViewController::OnWarPlayerAttackReserved(Id attackerId, Id defenderId) {
    AllianceWarPlayerButton* button = GetPlayerButton(defenderId);
    // Only the reservations of others are marked, as the player's own does not keep him from
    // attacking.
    if (button && attackerId != _activity->PlayerId()) button->MarkAsAttackReserved(true, NameOfAttacker(attackerId));
}

void AllianceWarMapViewController::OnWarPlayerAttackReservationRemoved(Id defenderId) {
    if (AllianceWarPlayerButton* button = GetPlayerButton(defenderId)) button->MarkAsAttackReserved(false, "");
}

void AllianceWarMapViewController::OnWarPlayerAttackStarts(Id attackerId, Id defenderId) {
    // StartPlayerAttack() already runs the player's own walk; a second one here would double it.
    if (attackerId != _activity->PlayerId()) _activity->RunTask(AnimateAttack(attackerId, defenderId));
}

void AllianceWarMapViewController::OnWarPlayerAttackFinishes(Id defenderId) {
    // These concern the whole war, so they come before the search for a button, which may find
    // none.
    UpdateAttacksHistory();
    UpdateAlliancesPoints();
    UpdateWarLives();
    AllianceWarPlayerButton* button = GetPlayerButton(defenderId);
    if (!button) return;
    button->MarkAsAttackReserved(false, "");
    button->MarkAsInCombat(false, "", true);
    button->MarkAsDead(ShowsAsDead(button->GetPlayer()), false);
    button->UpdateInfo();
    // A selected enemy who survived stays selected. A dead one is forgotten, and the next-action
    // button must follow.
    if (defenderId != _lastEnemySelectedId || !button->ShowingAsDead()) return;
    _lastEnemySelectedId.clear();
    if (button->ShowingAsSelected()) button->MarkAsSelected(true, false, false);
    UpdateNextActionButton();
}

std::vector<WarField::Lane> AllianceWarMapViewController::Lanes() const {
    std::vector<WarField::Lane> lanes;
    for (const engine::Object* bridge : _bridges->Children()) {
        // Enemies lie at the larger y: a bridge at (200, 0) of length 620 has its ends at (200,
        // 310) and (200, -310). These are positions within _bridges, which AnimateAttack() joins
        // to positions within _unitsContainer, so both must share their origin and scale.
        const Vector2 middle = bridge->Transform().LocalPosition().XY(), half{0, bridge->Transform().Size().y / 2};
        lanes.push_back({middle + half, middle - half});
    }
    return lanes;
}

Routine AllianceWarMapViewController::AnimateAttack(std::string attackerId, std::string defenderId) {
    AllianceWarPlayerButton *attacker = GetPlayerButton(attackerId), *defender = GetPlayerButton(defenderId);
    // Without both camps there is no walk, and StartPlayerAttack() then goes straight on to the
    // battle.
    if (!attacker || !defender || !War()) co_return;
    const Vector2 from = _unitsContainer->Transform().ToLocal(attacker->Transform().Position()).XY();
    const Vector2 to = _unitsContainer->Transform().ToLocal(defender->Transform().Position()).XY();
    const bool isAllyAttack = War()->IsAlly(attackerId);
    const std::array<Vector2, 4> path =
        WarField::PathOver(WarField::ChooseLane(Lanes(), from.x, to.x), _bridgeWidth, from, to, isAllyAttack);

    const engine::Handle<engine::Object> unit = _attackerTemplate->Instantiate(_unitsContainer.Get());
    unit->Get<AllianceWarAttacker>()->Init(attacker->GetPlayer(), isAllyAttack);
    unit->Transform().SetLocalPosition(from);
    co_yield NextFrame{};
    // Four points make three legs: to the bridge, over it and on to the defender. Each is waited
    // for before the next begins.
    for (size_t leg = 1; leg < path.size(); leg++)
        co_yield MoveUnit(unit, attackerId == _activity->PlayerId(), path[leg - 1], path[leg]);
    unit->Destroy();

    // A short battle is over before its attacker has arrived.
    defender = GetPlayerButton(defenderId);
    // The button was fetched anew because the camps may have changed during the walk. The attacker
    // is compared too, as somebody else may be fighting there by now.
    if (defender && defender->GetPlayer().IsUnderAttack && defender->GetPlayer().AttackerId == attackerId)
        defender->MarkAsInCombat(true, NameOfAttacker(attackerId), false);
}

Routine AllianceWarMapViewController::MoveUnit(engine::Handle<engine::Object> unit, bool isMainPlayer, Vector2 from,
                                               Vector2 to) {
    // The speed is the same on each leg, so one twice as long takes twice the time.
    return Task::GenericTween(Distance(from, to) / WalkingSpeed, [=, this](float phase) {
        unit->Transform().SetLocalPosition(Lerp(from, to, phase));
        // The map follows only the player's own attacker, and not while the view is hidden.
        if (isMainPlayer && Owner().ActiveInTree()) RepositionView(unit->Transform().Position(), _zoomCloseScale.y, 0);
    });
}

}  // namespace morvik
