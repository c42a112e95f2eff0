/*
 * Decides who may open the war tab, leads to the war's map, defense team and chest, runs the two
 * war lessons and measures the alliance event's quests. MayEnterWarTab and OnWarChanged both end
 * in TeachWarSoon, which starts a lesson a moment later and has CheckTutorials point at the button
 * it needs. AbortTutorialsIfNeeded takes such a lesson back once the war has moved on. Much is put
 * off by ExecuteDelayedAction, so those actions test again whether the screen is active before
 * they touch it.
 */
#include "client/alliance/alliance_manager.h"
#include "client/content/story/tutorial_steps.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/debug_manager.h"
#include "core/time/game_time.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/events/openers.h"
#include "screens/map/openers.h"
#include "screens/social/alliance/alliance_activity.h"
#include "screens/social/alliance/alliance_panels.h"
#include "screens/social/alliance/alliance_view_controller.h"
#include "screens/social/war/openers.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

// ---- the war tab ----

bool AllianceActivity::MayEnterWarTab() {
    const AllianceConfiguration& rules = Alliances().Config();
    // Valid progress is tested first, so that Progress() is not read without it. A player who
    // already has a WarPlayer passes whatever his level: if the requirement is 12, someone at
    // level 11 is refused only without one.
    if (!_progressManager->HasValidGameProgress() ||
        (!Alliances().WarPlayer() && Progress().Progression->XpLevel < rules.PlayerLevelRequirementForWar)) {
        return Refuse({"alliance.war.level_requirement", rules.PlayerLevelRequirementForWar});
    }
    if (const std::shared_ptr<AllianceData> alliance = CurrentAlliance()) {
        // An existing war state or a chest ready to collect lets the player past the next two
        // checks, for opting out and for a low score. It does not help against the last one, when
        // wars are temporarily disabled.
        const bool hasReason = Alliances().WarState || _view->CanCollectWarChest();
        if (rules.WarsOptOutEnabled && !alliance->WarsEnabled && !hasReason) {
            // The result is false either way. Refuse is reached only from another tab, so a player
            // whose current tab is already the war gets no dialog.
            return CurrentTabType != TabType::AllianceWar && Refuse("alliance.war.opted_out");
        }
        if (alliance->Score < rules.WarsMinScore && !hasReason)
            return Refuse({"alliance.war.score_requirement", rules.WarsMinScore});
        if (alliance->WarsEnabled && Alliances().WarTemporarilyDisabled())
            return Refuse("alliance.war.temporarilyunavailable");
    }
    // Only queues the lesson. The action looks at the current tab again when it runs, so nothing
    // starts if the switch does not go through.
    TeachWarSoon();
    return true;
}

// Not in this frame: the screen may be in the middle of opening or resuming.
bool AllianceActivity::Refuse(const TextKey& reason) {
    // The reason is copied into the action, because the callers pass temporaries that are gone by
    // the time it runs. If the screen has been left by then, the dialog is dropped.
    BehaviourExtension::ExecuteDelayedAction(*this, [this, reason] {
        if (Status == ActivityStatus::Active) ShowAllianceSimpleDialog(Manager(), reason);
    });
    return false;
}

// A lesson that has lost its war is ended first, which also gives the input back before a dialog
// asks for a button to be pressed.
void AllianceActivity::OnWarChanged() {
    AbortTutorialsIfNeeded();
    if (Alliances().WarTemporarilyDisabled()) {
        // Goes by way of the base activity and opens the alliance on its members tab, so that the
        // player does not land on the disabled war again.
        const auto reopen = [this] {
            StartBaseActivityIfNeededAndPerformAction(
                Manager(), [this](BaseActivity&) { Manager().StartAllianceActivity(TabType::AllianceMembers); });
        };
        return ShowAllianceSimpleDialog(Manager(), "alliance.info.temporarilyunavailable", {{"common.ok", reopen}});
    }
    _view->UpdateWarTab();
    TeachWarSoon();
}

// Whoever has set his defense fights, also when he has left before the last word of the lesson.
bool AllianceActivity::IsPreparedForWar() const {
    // Either is enough: a completed lesson still counts when the defense team is no longer full.
    return Progress().Tutorials->IsTutorialCompleted(TutorialType::WarPreparation) ||
           Progress().Heroes->GetAllianceWarDefenseTeam().IsFull();
}

void AllianceActivity::OpenWarMap() {
    const TutorialTracker& tutorial = TutorialTracker::Get();
    // Holds the player back only while the preparation lesson could still be started. If another
    // step is active, lessons are skipped or this one cannot start, the map opens even with an
    // incomplete defense, so nobody is shut out for a lesson he cannot get.
    const bool mustPrepareFirst = !IsPreparedForWar() && !DebugManager::SkipTutorial.Value() &&
                                  !tutorial.ActiveStep() && tutorial.CanStart(TutorialType::WarPreparation);
    if (mustPrepareFirst) return Manager().ShowLightweightNotification("tutorial.war.preparation.abort");
    StartAllianceWarMapActivity(Manager(), false);
}

void AllianceActivity::SelectWarDefenseTeam() {
    StartTeamEditingActivity(Manager(), TeamEditType::AllianceWarDefenseTeam, std::nullopt, 0, -1);
}

// The action is tied to the red button and to the closing of the dialog; cancelling carries no
// action, so the player's participation stays as it was.
void AllianceActivity::AskConfirmationForWarOptOut(std::function<void()> onConfirm) {
    Manager().ShowSimpleDialogWide(
        "IndividualWarOptOutConfirm", "alliance.war.participate_title", "alliance.war.confirm_opt_out_message",
        DialogType::Normal,
        {ButtonInfo("common.cancel"),
         {"alliance.war.opt_out", Manager().CloseThen(std::move(onConfirm)), ButtonStyle::Red}});
}

void AllianceActivity::ShowTutorialInfoForWarOptOut() {
    Manager().ShowSimpleDialog("IndividualWarOptOutTutorialInfo", "alliance.war.participate_title",
                               "alliance.war.confirm_opt_out_message_tutorial");
}

CollectBundleItemsDialog& AllianceActivity::ShowWarWantedChestRewards() {
    const WarChestState& chest = Progress().Missions->WarChestState();
    // The share in whole percent, rounded down: 150 of 400 points give 37. The cast comes before
    // the multiplication, so the product is worked out in 64 bits, and an alliance without points
    // gives 0 instead of a division by zero.
    const int64_t share = chest.AlliancePoints == 0 ? 0 : int64_t{chest.PlayerPoints} * 100 / chest.AlliancePoints;
    // Not marked as a war chest: that would take the empty list for the loot, and not wait.
    return ShowCollectBundleItemsDialog(Manager(), "missions.name.wanted_war", {}, {},
                                        TextKey::Format("missions.reward.wanted_war", share), true, {}, false, false)
        .ComeFrom(IconType::TournamentChestRewardGold);
}

// ---- the war's tutorials ----

// Not below the war's map, which may be opening: the lesson would run unseen, keep that screen's own away, and have the
// back key leave the game.
void AllianceActivity::TeachWarSoon() {
    // The delay also lets a tab switch finish, since MayEnterWarTab queues this before the switch
    // has been accepted.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        const bool onWarTab = Status == ActivityStatus::Active && CurrentTabType == TabType::AllianceWar;
        if (onWarTab && StartWarPreparationTutorialIfNeeded()) CheckTutorials();
    });
}

bool AllianceActivity::StartWarPreparationTutorialIfNeeded() {
    TutorialTracker& tutorial = TutorialTracker::Get();
    // One lesson at a time, and none for a player who is not in the war.
    if (DebugManager::SkipTutorial.Value() || tutorial.ActiveStep() || !Alliances().WarPlayer()) return false;
    // Preparation goes first and is offered only until the war starts. Enemy support needs a
    // prepared player and a war that has not ended; if both could start, it waits for a later
    // call.
    if (tutorial.CanStart(TutorialType::WarPreparation) && !Alliances().WarStarted()) {
        tutorial.StartWarPreparationTutorial();
        return true;
    }
    if (tutorial.CanStart(TutorialType::WarEnemySupport) && IsPreparedForWar() && Alliances().WarCreatedButNotEnded()) {
        tutorial.StartWarEnemySupportTutorial();
        return true;
    }
    return false;
}

void AllianceActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    // Without an active step no button has to be forced, so the player simply gets his input back.
    if (!TutorialTracker::Get().ActiveStep()) return Manager().AllowUserInput();
    // Step, panel and screen are read afresh when the action runs, as they may have changed since
    // it was queued.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        TutorialTracker& tutorial = TutorialTracker::Get();
        IAllianceWarPanel* war = _view->WarPanel();
        if (!war || Status != ActivityStatus::Active) return;
        const auto pointAt = [&](engine::Transform& button) {
            tutorial.ForceStepTap(button, ArrowPosition::Down, tutorial.ActiveStepText(),
                                  engine::Alignment::UpperCenter);
        };
        if (tutorial.IsAt(TutorialSteps::WarPreparationStart)) pointAt(war->WarButton());
        if (tutorial.IsAt(TutorialSteps::WarEnemySupportStart)) pointAt(war->WarRuleInfoButton());
    });
}

// Whatever has taken the war away, or moved it on, has taken the button with it.
void AllianceActivity::AbortTutorialsIfNeeded() {
    TutorialTracker& tutorial = TutorialTracker::Get();
    // Only the two steps that point at a button of the war tab are handled; at other steps the
    // lesson goes on untouched.
    const bool isPreparation = tutorial.IsAt(TutorialSteps::WarPreparationStart);
    if (!isPreparation && !tutorial.IsAt(TutorialSteps::WarEnemySupportStart)) return;
    // Preparation is too late once the time of the war is active, enemy support once there is no
    // created war that is still going on.
    const bool tooLate = isPreparation ? Alliances().TimeOfWarActive() : !Alliances().WarCreatedButNotEnded();
    const bool warIsGone = Alliances().WarTemporarilyDisabled() || !Alliances().WarPlayer();
    if (!tooLate && !warIsGone) return;
    tutorial.AbortCurrentTutorial();
    Manager().AllowUserInput();
    // When the war itself is gone this notice stays away; if wars are temporarily disabled,
    // OnWarChanged follows with its own dialog.
    if (!warIsGone) Manager().ShowLightweightNotification("tutorial.war.preparation.abort");
}

// ---- the alliance's event ----

std::unique_ptr<ActiveQuestLine> AllianceActivity::GetCurrentAllianceOpEventQuest() const {
    // Server time decides, so that a wrong clock on the device neither opens nor closes the event.
    const GenericEventDefinition* event =
        _questManager->EventsConfig().GetActiveEvent(EventType::AllianceOps, GameTime::ServerTimeSeconds());
    if (!event) return nullptr;
    for (const ActiveQuestLine& line : _questManager->GetActiveQuestLines()) {
        // A quest line belongs to the event named as its origin; the first match is taken.
        if (_questManager->GetQuestLineConfiguration(line.QuestLineId)->EventOrigin == event->Id)
            return std::make_unique<ActiveQuestLine>(line);
    }
    return nullptr;
}

float AllianceActivity::AllianceOpsEventQuestProgress() const {
    // Quests are added up over the lines before dividing, so long lines weigh more: 2 of 5 and 3
    // of 10 give 5 / 15, about 0.33, not the average of 0.4 and 0.3.
    float won = 0, all = 0;
    for (const ActiveQuestLine& line : _questManager->GetActiveQuestLines()) {
        const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
        if (_questManager->EventsConfig().GetEventType(config.EventOrigin) != EventType::AllianceOps) continue;
        // The index of the next quest serves as the number won: 3 means that 0, 1 and 2 are done.
        // A line without progress adds only to the total.
        if (const QuestLineProgress* progress = Progress().Quests->GetProgress(line.Id))
            won += static_cast<float>(progress->NextQuestIndex);
        all += static_cast<float>(config.Quests.size());
    }
    // Without this test an empty total would give 0 / 0, which is not a number in floating point.
    return all > 0 ? won / all : 0;
}

void AllianceActivity::OnAllianceQuestButtonClick() {
    const ChallengeEventState* ops = Progress().Events->GetChallengeEventState(EventType::AllianceOps);
    // Before the event has started there is nothing further to open, so the quest screen comes
    // without a follow-up. Otherwise the event's id is copied into the callback, which then does
    // not depend on this state still being there.
    if (!ops || !ops->HasStarted) return StartQuestActivity(Manager());
    StartQuestActivity(Manager(), [this, eventId = ops->EventId] {
        StartEventActivity(Manager(), eventId, QuestLineDifficulty::None);
    });
}

}  // namespace morvik
