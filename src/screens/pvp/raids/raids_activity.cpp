/*
 * Runs the raids screen: it carries out what the view's buttons ask for and moves seasons and
 * tournaments on while it is open. StartRaidsActivity pushes it with a tab, Prepare builds the
 * view, and Enter subscribes to the progress tick, which serves the tournament page, the stock and
 * FollowSeasons until Leave cancels it. Registering and continuing go through checks and, where
 * there is a price to pay, a confirmation, and the phase is tested again before the progress
 * changes. The view is then refreshed from here.
 */
#include "screens/pvp/raids/raids_activity.h"

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_result.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/pvp/battle/raid_opponent.h"
#include "screens/pvp/openers.h"
#include "screens/pvp/raids/raids_view.h"
#include "screens/pvp/raids/tournament_page.h"
#include "screens/shop/openers.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(RaidsActivity) = {};

const GameProgress& RaidsActivity::Progress() { return Manager().ProgressManager().CurrentProgress(); }

// ---- moves ----

void RaidsActivity::Prepare(TabType initialTab) {
    // The view has to exist before it is prepared, and Prepare passes it this activity so that its
    // buttons can call back.
    InstantiateView(_view);
    _view->Prepare(*this, initialTab);
}

void RaidsActivity::Enter() {
    Activity::Enter();
    _tick = Manager().ProgressManager().OnTick.Subscribe([this] {
        _view->Tournament().OnTick();
        _view->RefreshStock();
        FollowSeasons();
    });
    // FollowSeasons may have put a dialog on top, so the status is read again after it. Defence
    // results are shown just when this page is still the active one and there is valid progress to
    // read them from.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        FollowSeasons();
        if (Status == ActivityStatus::Active && Manager().ProgressManager().HasValidGameProgress())
            ShowDefenseResultsIfNeeded(Manager());
    });
}

// A season or a tournament may end, and the next begin, while the page is open. One dialog comes after the other. Raids
// come first: the trophies shown here, a season's prize and what an opponent is worth are reckoned with them.
void RaidsActivity::FollowSeasons() {
    GameProgressManager& game = Manager().ProgressManager();
    using enum PendingOperationType;
    // The conditions are tested anew before each type, because applying one may open a dialog and
    // so end the active status. What is left over is not lost: the next tick starts again from the
    // first type.
    for (const auto type : {ApplyPvpBattleResult, PvpEventRewards, ApplyPvpSeasonRewards}) {
        if (Status != ActivityStatus::Active || !game.CanModifyProgress()) return;
        const auto taken = game.ApplyMatchingPendingOperations(
            [type](const PendingOperation& pending) { return pending.OperationType() == type; });
        // An empty list means nothing of this type was pending, and the trophies are not redrawn
        // on each tick for nothing.
        if (!taken.empty()) _view->RefreshTrophies();
    }
    // Reached when the loop ran through without an early return. Status is tested once more, since
    // the last type applied may also have opened a dialog.
    if (Status != ActivityStatus::Active || !CanStartRaidSeason(Manager())) return;
    ShowRaidSeasonStartedDialog(Manager());
    _view->RefreshTrophies();
}

// Whether or not heroes were marked as changed: the teams are cheap to draw.
void RaidsActivity::Resume() {
    // The full refresh below covers whatever the flag would have asked for, so it is cleared
    // first.
    RefreshViewOnResume = false;
    _view->Refresh();
    _view->RequestGlobalRanking();
}

void RaidsActivity::Leave() {
    _tick.Cancel();
    Activity::Leave();
}

// ---- raids ----

bool RaidsActivity::CanStartRaidSeason(ActivityManager& manager) {
    GameProgressManager& game = manager.ProgressManager();
    // The order matters: validity is tested first, and the && chain keeps CurrentProgress from
    // being read without valid progress. Pending raids and rewards still change the trophies, so a
    // new season has to wait for them.
    return game.HasValidGameProgress() &&
           !game.HasPendingOperationsOfType(PendingOperationType::ApplyPvpSeasonRewards) &&
           !game.HasPendingOperationsOfType(PendingOperationType::ApplyPvpBattleResult) &&
           game.CurrentProgress().RaidSeasonState->AllowedToParticipate();
}

void RaidsActivity::FindOpponent() { StartRaidOpponentActivity(Manager(), {}, false); }

void RaidsActivity::ConfirmDisablePvpShield() {
    // The shield is dropped in the callback, after the player has agreed. Declining leaves it up
    // and starts no search.
    ShowConfirmDisableShieldDialog(Manager(), [this] {
        Manager().ProgressManager().DisablePvpShield();
        FindOpponent();
    });
}

void RaidsActivity::EditTeam(int32_t initialMemberIndex) {
    // The view's edit button passes -1 as the member, a tap on the team strip passes the index it
    // was given. The team is the one DefenseTeamIndex points to at this moment.
    StartTeamEditingActivity(Manager(), TeamEditType::EditRaidsDefenseTeam, {}, Progress().Heroes->DefenseTeamIndex,
                             initialMemberIndex);
}

// ---- the tournament ----

int64_t RaidsActivity::SecondsToNextPvpEventPhase() {
    // During registration this counts to its end: with an end at 5000 and the time at 4400 the
    // result is 600. On battle days it counts to the next day of the schedule, and otherwise to
    // the start of the next event, so -1 is possible there.
    const PvpEventState& tournament = *Progress().PvpEvents;
    if (tournament.IsRegistrationPhase()) return tournament.ActiveEvent()->RegistrationEndTime - Progress().Time;
    if (tournament.IsBattlePhase())
        return tournament.ActiveEvent()->TimeToNextBattleDay(Progress().Time,
                                                             Progress().Config->PvpEvents->PvpEventSchedule);
    return SecondsToNextPvpEventRegistrationPhase();
}

int64_t RaidsActivity::SecondsToNextPvpEventRegistrationPhase() {
    const PvpEventDefinition* next = Progress().Config->PvpEvents->GetNextEvent(Progress().Time);
    // -1 stands for no further event, which callers must tell apart from a countdown that has
    // reached 0.
    return next ? next->StartTime() - Progress().Time : -1;
}

void RaidsActivity::FindPvpEventOpponent() {
    Progress().PvpEvents->AvailableAttacks > 0 ? StartPvpEventRaidOpponentActivity(Manager())
                                               : ShowNotEnoughPvpEventEnergyDialog(Manager());
}

void RaidsActivity::EditTeamTournament(int32_t initialMemberIndex) {
    // The defence is checked before the editor opens, so that a locked team gives a notification
    // instead of an editor.
    if (!Progress().PvpEvents->CanChangeDefense())
        return Manager().ShowLightweightNotification("raids.tournament.cannot_edit.battle_days");
    StartTeamEditingActivity(Manager(), TeamEditType::EditPvpEventDefenseTeam, {}, 0, initialMemberIndex);
}

void RaidsActivity::RegisterToRaidTournament() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    // The team is picked under the rarity and element rules of this tournament. It is a local
    // copy, because the confirmation below may be answered long after this method has returned.
    const TeamDefinition team = Progress().Heroes->GetBestPvpEventDefenseTeam(tournament.RarityRequirementsId(),
                                                                              tournament.ElementRequirementsId());
    if (!team.IsFull()) {
        return Manager().ShowSimpleDialog("NotEnoughHeroesForTournament",
                                          "raids.tournament.cannot_join.team_not_full.title",
                                          "raids.tournament.cannot_join.team_not_full.description");
    }
    if (RefusesRegistration()) return;
    const int32_t price = Progress().Config->PvpEvents->RegistrationCost.Amount;
    // A free registration skips both the gold check and the confirmation.
    // SendRaidTournamentRegistration still asks CanRegister itself.
    if (price == 0) return SendRaidTournamentRegistration(team);
    // The phase has been tested above, so a refusal at this point is put down to the price and
    // leads to the gold dialog.
    if (!tournament.CanRegister()) return ShowOutOfGoldDialog(Manager());
    ShowConsumeGoldConfirmationDialog(Manager(), price, [this, team] { SendRaidTournamentRegistration(team); });
}

bool RaidsActivity::RefusesRegistration() {
    if (Progress().PvpEvents->IsBattlePhase()) {
        Manager().ShowSimpleDialog("RegistrationPhaseOver", "raids.tournament.registration.over.title",
                                   "raids.tournament.registration.over.message");
    } else if (Progress().PvpEvents->IsFinished()) {
        Manager().ShowSimpleDialog("RegistrationStartsSoon", "raids.tournament.registration.soon.title",
                                   "raids.tournament.registration.soon.message");
    }
    return !Progress().PvpEvents->IsRegistrationPhase();
}

void RaidsActivity::SendRaidTournamentRegistration(const TeamDefinition& bestTeam) {
    // The confirmation may have stood open while the phase ended or the gold was spent, so both
    // are tested again just before the progress changes.
    if (RefusesRegistration() || !Progress().PvpEvents->CanRegister()) return;
    Manager().ProgressManager().RegisterToPvpEvent(bestTeam);
    _view->Tournament().Refresh();
    // The time is read after registering, while the registration phase still runs, so the message
    // counts down to the end of registration.
    const TextKey message("raids.tournament.registration.ongoing.message",
                          Language::GetFriendlyTime(SecondsToNextPvpEventPhase(), 2));
    Manager().ShowSimpleDialog("RegisteredConfirmation", "raids.tournament.registration.registered.title", message);
}

void RaidsActivity::ContinueRaidTournament() {
    if (!Progress().PvpEvents->IsBattlePhase()) return ShowPvpEventOverDialog(Manager());
    const SimpleCost& cost = Progress().Config->PvpEvents->ContinueCost;
    if (cost.CanApply(Progress()) != OperationResult::Ok) return ShowOutOfGoldDialog(Manager());
    ShowConsumeGoldConfirmationDialog(Manager(), cost.Amount, [this] {
        // The same phase test as above, repeated because the battle days may end while the
        // confirmation is open. The sound and the refresh follow only if it passes.
        if (!Progress().PvpEvents->IsBattlePhase()) return ShowPvpEventOverDialog(Manager());
        ZorAudio::PlaySound("ui_collect_valuable");
        Manager().ProgressManager().ContinuePvpEvent();
        _view->Tournament().Refresh();
    });
}

void StartRaidsActivity(ActivityManager& screens, TabType initialTab) {
    auto& screen = screens.Screen<RaidsActivity>();
    // The callback refers to this function's own parameter, which exists only during this call.
    screens.PushActivity(screen, [&] { screen.Prepare(initialTab); });
}

}  // namespace morvik
