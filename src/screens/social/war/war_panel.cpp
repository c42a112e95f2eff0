/*
 * Keeps the alliance screen's war panel in step with the war: scores, countdowns, message, chest
 * and the toggle for taking part. Prepare stores the activity through which the other methods
 * reach alliance, war and progress, so it has to come first. UpdateWarTab puts the alliances into
 * the score slider and goes on to UpdateWarInfo, which chooses the visible parts and calls the
 * narrower updates. The chest is refreshed separately, and its tap either collects the reward or
 * explains how the chest works.
 */
#include "screens/social/war/war_panel.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/alliance/alliance_activity.h"
#include "screens/social/war/war_widgets.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarPanel) = {FIELD(_scoreSlider), FIELD(_warChest)};

AllianceManager& AllianceWarPanel::Alliances() const { return _activity->Alliances(); }

bool AllianceWarPanel::IsPrepared() const { return _activity->IsPreparedForWar(); }

void AllianceWarPanel::Prepare(AllianceActivity& activity) {
    _activity = activity;
    // Remembers where the scene places the time. UpdateWarInfo may move it to 0, so reading it
    // again at a second Prepare could store the moved position; 0 stands for not yet read.
    if (_timeLeftDefaultX == 0) _timeLeftDefaultX = Part("Next/TimeLeft").Transform().AnchoredPosition().x;
    OnTap("Current/Battlefield", [this] { _activity->OpenWarMap(); });
    OnTap("Next/Defense", [this] { _activity->SelectWarDefenseTeam(); });
    OnTap("Participation/Toggle", [this] { OnParticipationClicked(); });
    _warChest->Init(Alliances().Config().WarPointsNeededForChest, [this] { OnWarChestClicked(); });
}

void AllianceWarPanel::UpdateWarTab() {
    if (!_activity->CurrentAlliance()) return;
    _scoreSlider->InitAlliance(true, *_activity->CurrentAlliance());
    // The enemy is read from the war's state only once a war is created; without one, an enemy
    // left from before has to be cleared.
    Alliances().WarCreated() ? _scoreSlider->InitAlliance(false, Alliances().WarState->EnemyAlliance)
                             : _scoreSlider->ClearEnemyAlliance();
    UpdateWarInfo();
}

void AllianceWarPanel::UpdateWarInfo() {
    const AllianceManager& alliances = Alliances();
    const bool created = alliances.WarCreated(), started = alliances.WarStarted(), prepared = IsPrepared();
    Show("Next/Defense", prepared);
    engine::Transform& timeLeft = Part("Next/TimeLeft").Transform();
    // Without the defence button the time moves to x 0, and it returns to its remembered place
    // together with the button. The height is kept.
    timeLeft.SetAnchoredPosition({prepared ? _timeLeftDefaultX : 0, timeLeft.AnchoredPosition().y});
    Show("Current/Started", started);
    Show("Current/Finished", started && !alliances.WarCreatedButNotEnded());
    // A slider that still shows an unknown enemy gets the real one when the war starts, without
    // waiting for UpdateWarTab.
    if (started && _scoreSlider->ShowingUnknownEnemy())
        _scoreSlider->InitAlliance(false, alliances.WarState->EnemyAlliance);
    // Show returns what it was asked for, so exactly one of Current and Next is visible. A
    // prepared player sees Current as soon as a war is created; an unprepared one sees it only
    // before the start and if he is no spectator. Created, started and unprepared thus gives Next.
    Show("Next", !Show("Current", created && (prepared || (!started && !alliances.IsWarSpectator()))));
    UpdateNextWar();
    if (created) ShowWarRule(Part("Current/Rule"), alliances.WarRuleConfig(), _activity->Manager());
    Part<ToggleButton>("Participation/Toggle").SetToggle(_activity->Progress().WarsEnabled);
    UpdateWarAlliancesPoints();
    UpdateWarTimer();
    UpdateWarMessage();
}

// During the time of war this place counts down to its end and the method returns; the next start
// matters only outside it.
void AllianceWarPanel::UpdateNextWar() {
    // A newcomer watches one before he is shown around the next.
    if (Alliances().TimeOfWarActive()) {
        Label("Next/TimeLeft/Text").SetKey("alliance.war.endtime");
        Show("Next/TimeLeft/Timer", true);
        return Label("Next/TimeLeft/Timer").SetFriendlyTime(Alliances().WarState->TimeToFinish(), 2);
    }
    // Measured against server time, not the device's clock; negative once the start has passed.
    const int64_t left = _activity->Manager().Connector().NextWarStartTime() - GameTime::ServerTimeSeconds();
    // The window reaches to both sides of the start. If it were 600 seconds, 100 left would give
    // the timer and "matchmaking starts", 100 past would give "in progress" without a timer, and
    // 5000 either way would count as not near.
    const bool near = std::abs(left) <= Alliances().Config().WarMatchmakingCountdownDurationSeconds;
    if (Show("Next/TimeLeft/Timer", near && left >= 0)) Label("Next/TimeLeft/Timer").SetFriendlyTime(left, 2);
    Label("Next/TimeLeft/Text")
        .SetKey(!near       ? "alliance.war.next_starts"
                : left >= 0 ? "alliance.war.matchmaking_starts"
                            : "alliance.war.matchmaking_in_progress");
}

void AllianceWarPanel::UpdateWarAlliancesPoints() {
    // Before the start the state may not exist, so 0 to 0 is shown without reading it.
    if (!Alliances().WarStarted()) return _scoreSlider->UpdateScore(0, 0);
    _scoreSlider->UpdateScore(Alliances().WarState->AlliancePoints(true), Alliances().WarState->AlliancePoints(false));
}

void AllianceWarPanel::UpdateWarTimer() {
    StyledText &title = Label("Current/Phase/Title"), &timer = Label("Current/Phase/Timer");
    // When the time is used up but the state has not moved on, the due text stands in place of a
    // countdown: 90 seconds are shown as time, 0 or less as dueKey.
    const auto countDown = [&](const char* titleKey, int32_t seconds, const char* dueKey) {
        title.SetKey(titleKey);
        seconds > 0 ? timer.SetFriendlyTime(seconds, 2) : timer.SetKey(dueKey);
    };
    // Null when no war is created. The next test treats this like a war not yet started, with 0
    // seconds left, and so shows the "start soon" text.
    const AllianceWarClientState* war = Alliances().WarCreated() ? Alliances().WarState.get() : nullptr;
    if (!war || !war->Started)
        return countDown("alliance.war.starttime", war ? war->TimeToStart() : 0, "alliance.war.startsoon");
    if (!war->Finished) return countDown("alliance.war.endtime", war->TimeToFinish(), "common.processing");
    title.SetKey("alliance.war.finished");
    // After the end there is nothing to count, so the timer's label carries the result.
    timer.SetKey(Language::GetAllianceWarResultKey(war->WarResult()));
}

// A spectator's message goes before the warning about the defence team. The warning is for a
// created war or a prepared player, and stops once the war has started or the team is full.
void AllianceWarPanel::UpdateWarMessage() {
    const bool watches = Alliances().IsWarSpectator();
    // Before his first war a newcomer has no button for it.
    const bool lacksDefense = (Alliances().WarCreated() || IsPrepared()) && !Alliances().WarStarted() &&
                              !_activity->Progress().Heroes->GetAllianceWarDefenseTeam().IsFull();
    if (!Show("Message", watches || lacksDefense)) return;
    StyledText& message = Label("Message");
    message.SetKey(watches ? "alliance.war.spectator" : "alliance.war.defense_team.setup_warning");
    // Both messages share one label, so case and size are set each time; otherwise the spectator's
    // style would stay on the warning.
    message.SetForceUpperCase(watches);
    message.SetSize(watches ? TextSize::Size60 : TextSize::Size40);
}

// ---- the chest ----

void AllianceWarPanel::UpdateWarChest() {
    const auto alliance = _activity->CurrentAlliance();
    if (!alliance) return;
    const WarChestState& chest = _activity->Progress().Missions->WarChestState();
    // A reward that can still be collected keeps the chest visible even when chests are switched
    // off in the configuration.
    _warChest->Owner().SetActive(Alliances().Config().WarChestEnabled || chest.CanCollect);
    _warChest->UpdateProgressBar(chest, *alliance);
}

void AllianceWarPanel::OnTickUpdate(bool canCollectChest) { _warChest->OnTickUpdate(canCollectChest); }

// A tap collects only when the chest is ready and the progress manager need not wait; an unready
// chest explains itself instead.
void AllianceWarPanel::OnWarChestClicked() {
    if (!_activity->CurrentAlliance()) return;
    if (!_activity->Progress().Missions->WarChestState().CanCollect) return ExplainWarChest();
    if (_activity->ProgressManager().MustWait()) return;
    // The dialog opens before the request is made, and the rewards are revealed in it when the
    // operation comes back.
    const engine::Handle<CollectBundleItemsDialog> dialog = _activity->ShowWarWantedChestRewards();
    // Panel or dialog may be gone by the time of the answer, so the callback holds handles and
    // tests each separately: closing the dialog does not keep the chest from being refreshed.
    _activity->ProgressManager().CollectWarChest(
        [self = engine::Handle(*this), dialog](const CollectWarChestOperation& collected) {
            if (dialog) dialog->RevealRewards(collected.EntitiesReceived, "mission.nothing.wanted_war");
            if (self) self->UpdateWarChest();
        });
}

// Expects a current alliance, which OnWarChestClicked has checked before calling.
void AllianceWarPanel::ExplainWarChest() {
    const AllianceConfiguration& rules = Alliances().Config();
    const int64_t own = Alliances().WarChestPoints, all = _activity->CurrentAlliance()->WarChestPoints;
    TextKey contribution;
    // The share is in whole percent, rounded down: 1 point of 3 gives 33. If the alliance has no
    // points the contribution stays empty, which also avoids dividing by zero.
    if (all != 0)
        contribution = own < 1 ? TextKey("missions.description.noparticipation.wanted_war")
                               : TextKey::Format("missions.reward.wanted_war", own * 100 / all);
    const TextKey message = TextKey::Format("missions.description.wanted_war", rules.WarPointsForWarVictory,
                                            rules.WarPointsForWarDefeat, rules.WarPointsForWarDraw, contribution);
    _activity->Manager().ShowInformationBox("missions.name.wanted_war", message, _warChest->ButtonRectTransform());
}

// ---- taking part ----

void AllianceWarPanel::OnParticipationClicked() {
    const bool takesPart = _activity->Progress().WarsEnabled;
    // Keeps the setting as it was at the tap, so a confirmation given later still turns it off
    // rather than flipping whatever holds by then.
    const auto flip = [this, takesPart] {
        _activity->ProgressManager().UpdateWarParticipation(!takesPart);
        Part<ToggleButton>("Participation/Toggle").SetToggle(!takesPart);
    };
    // Joining is done at once. Leaving needs a confirmation, which is given flip to carry out; an
    // unprepared player is shown an explanation and nothing changes.
    if (!takesPart) return flip();
    IsPrepared() ? _activity->AskConfirmationForWarOptOut(flip) : _activity->ShowTutorialInfoForWarOptOut();
}

}  // namespace morvik
