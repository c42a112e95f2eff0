/*
 * Runs the home screen's life cycle and the checks that fall due when it is entered or resumed.
 * Enter creates the view, subscribes to the progress manager's events and starts the updates;
 * Leave drops the subscriptions, so the handlers can use _view without testing it. The handlers
 * pass slots on to the view or try tutorials, events and offers. The free functions at the end
 * reach this screen from elsewhere; with a follow-up action they raise
 * PendingActivitySwitchAction, which keeps TriggerUpdatesIfNeeded from doing anything.
 */
#include "screens/base/base_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/user_settings.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "net/messages/progress_messages.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/map_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_events.h"
#include "rules/model/base/building_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/loot/lottery_schedules.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/invites/virality_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/hud/overlay_controller.h"
#include "screens/shop/offers/offers_manager.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {

// _view is not listed here, since Enter creates it through InstantiateView.
COMPONENT_FIELDS(BaseActivity) = {INJECT(_allianceManager), INJECT(_inAppPurchasesManager), INJECT(_offersManager),
                                  INJECT(_questManager)};

// These accessors go through the activity manager at each call and keep nothing, because the
// progress can be replaced while the screen is open. A reference taken from them must not be
// stored or captured by a waiting callback.
GameProgressManager& BaseActivity::GameProgressManager() const { return _activityManager->ProgressManager(); }
const GameProgress& BaseActivity::Progress() const { return GameProgressManager().CurrentProgress(); }
const BaseState& BaseActivity::CurrentBase() const { return *Progress().Base; }
const BaseConfiguration& BaseActivity::BaseConfiguration() const { return *Progress().Config->Base; }
bool BaseActivity::TutorialInProgress() const { return _activityManager->IsTutorialRunning(); }
bool BaseActivity::OnboardingCompleted() const {
    return Progress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}
// False as long as there is no view, so it can be asked before the first Enter.
bool BaseActivity::BuildingSlotSelectionShowing() const {
    return _view && (_view->DropdownMenuShowing() || _view->HasHighlightedSlots());
}

const BaseClientConfiguration& BaseActivity::Looks() const {
    // Loaded at the first call and kept, so later calls cost only the null test. The assert below
    // stops a missing asset before it is dereferenced.
    if (!_looks) _looks = engine::Assets::Load<BaseClientConfiguration>("Configuration/BaseConfig");
    GLH::Assert(_looks != nullptr);
    return *_looks;
}

// Time stands still only while input is forced, and even then it runs on in the two war tutorials.
bool BaseActivity::PauseGameTime() const {
    if (!_activityManager->IsForcedInputActive()) return false;
    const TutorialType tutorial = Progress().Tutorials->CurrentTutorialType;
    return tutorial != TutorialType::WarPreparation && tutorial != TutorialType::WarStarted;
}

// This gate also decides about recurring events, not just adverts. Outside a tutorial one of the
// two conditions is enough: with a minimum level of 10, a player at level 7 passes if the level of
// province_3 is unlocked.
bool BaseActivity::AdvertsAllowed() const {
    if (TutorialInProgress()) return false;
    return Progress().Map->IsLevelUnlocked(LevelId("province_3", 0)) ||
           Progress().Progression->XpLevel >= Progress().Config->Profile->ShowAdvertsMinLevel;
}

// Derived by negation: whatever makes the tracker say that the tip is not due counts as completed
// here.
bool BaseActivity::PiggyBankStartTutorialCompleted() const {
    return !TutorialTracker::Get().IsDue(SimpleTutorialType::PiggyBankStart);
}

void BaseActivity::ShowFortuneAirshipLeaving() {
    // Only the fade needs a view; the notification goes out either way.
    if (_view) _view->FadePiggyBankButton();
    Manager().ShowLightweightNotification("piggybank.airship_leaving", 300);
}

// ---- moves ----

void BaseActivity::Enter() {
    // The order matters. The view must exist before Subscribe, whose handlers dereference it, and
    // it is prepared before the base class enters. The updates come last because they may start
    // tutorials or queue popups on top of the screen.
    InstantiateView(_view);
    PreventCollectButtonClicks = false;  // a restart drops the answer that would have cleared it
    Subscribe();
    _view->Prepare(*this);
    Activity::Enter();
    _view->SetScrollEnabled(true);
    TriggerUpdatesIfNeeded();
}

void BaseActivity::Subscribe() {
    morvik::GameProgressManager& manager = GameProgressManager();
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    // Drops what an earlier Enter left behind; otherwise entering again without a Leave would
    // handle each event twice.
    _subscriptions.clear();
    keep(manager.OnBuildingUpgradeStarted.Subscribe(
        [this](const BuildingUpgradeStartedEvent& event) { _view->OnConstructionStarted(event.Slot); }));
    keep(manager.OnBuildingConversionStarted.Subscribe(
        [this](const BuildingConversionStartedEvent& event) { _view->OnConstructionStarted(event.Slot); }));
    keep(manager.OnBuildingUpgradeFinished.Subscribe([this](const BuildingUpgradeFinishedEvent& event) {
        _view->OnConstructionFinished(event.Slot);
        // A building can finish while the player stays on the island, with no Enter or Resume to
        // follow, so the tutorials it may unlock are tried here.
        if (event.Slot == "watchtower") TriggerCanNowRaidTutorialIfNeeded();
        if (event.Slot == BaseConfiguration::StrongholdSlot) TriggerAdvancedBuildingsTutorialIfNeeded();
    }));
    keep(manager.OnBuildingConversionFinished.Subscribe(
        [this](const BuildingConversionFinishedEvent& event) { _view->OnConstructionFinished(event.Slot); }));
    keep(manager.OnBuildingUpdated.Subscribe(
        [this](const BuildingUpdatedEvent& event) { _view->OnBuildingUpdated(event.Slot, event.Relocated); }));
    // Iron and food are shared by all buildings, so a change can affect the indicator of more than
    // one slot.
    keep(manager.OnIronChanged.Subscribe([this](const IronChangedEvent&) { _view->UpdateAllUpgradeIndicators(); }));
    keep(manager.OnFoodChanged.Subscribe([this](const FoodChangedEvent&) { _view->UpdateAllUpgradeIndicators(); }));
    keep(manager.OnRenewed.Subscribe([this] { _view->UpdateAllUpgradeIndicators(); }));
    keep(manager.OnContinuationEnded.Subscribe([this] { PreventCollectButtonClicks = false; }));
    keep(manager.OnProgressSet.Subscribe([this](const GameProgress&, UpdateProgressReason reason) {
        // A set that changed nothing leaves the view alone. For other reasons the view must let go
        // of what it took from the old state.
        if (reason != UpdateProgressReason::NotChanged) _view->OnProgressReplaced();
    }));
    keep(manager.OnPreviousMajorEventFinished.Subscribe([this](const auto&) { StartNewRecurringEventIfNeeded(); }));
    keep(manager.OnInviteCodeValidation.Subscribe([this] {
        // The code kept by ValidateInviteCodeIfNeeded is let go here, whatever the outcome. The
        // popup check below reads the result from the Virality state, not from this setting.
        UserSettings::Settings().InviteCode.reset();
        ShowValidInviteDetectedPopupIfNeeded();
    }));
    // AddActiveOfferPopupsIfNeeded gives up while purchases are impossible, so the popups are
    // tried again when the products arrive.
    keep(_inAppPurchasesManager->OnInAppPurchasesReceived.Subscribe([this] {
        _offersManager->PrepareOffersIfNeeded([this] { OnOfferReady(); });
        AddPopups(true);
    }));
    _offersManager->InitActiveOffers();
    // Checked on each tick, so an offer that begins while the player stays on the island is
    // noticed without a new visit.
    keep(manager.OnTick.Subscribe([this] { _offersManager->RefreshOffersIfNeeded([this] { OnOfferReady(); }); }));
}

void BaseActivity::Suspend(bool isVisible) {
    Activity::Suspend(isVisible);
    _view->SetScrollEnabled(false);
}

void BaseActivity::Resume() {
    _view->SetScrollEnabled(true);
    _view->RefreshDropDownIfNeeded();
    _view->RefreshVipButton();
    _view->RefreshPiggyBankButton(!PiggyBankStartTutorialCompleted());
    TriggerUpdatesIfNeeded();
    // Comes after the updates, so they still queue their popups under the behaviour that was set
    // before.
    Manager().PopupManager().RestoreDefaultBehaviour();
}

void BaseActivity::Leave() {
    // Relocation ends first, while the view and the subscriptions are still in place.
    if (RelocatingBuilding()) ExitRelocateMode(false);
    Manager().PopupManager().RestoreDefaultBehaviour();  // what a link asks for holds for one visit
    Activity::Leave();
    _subscriptions.clear();
    _view->HideDropdownMenu();
    _view->ResetHighlights();
}

// True means that the back press was used up: the first press ends the move, the next one is left
// to the caller.
bool BaseActivity::HandleBackAction() {
    if (!RelocatingBuilding()) return false;
    ExitRelocateMode(true);
    return true;
}

void BaseActivity::UpdateOverlay() {
    Activity::UpdateOverlay();
    // Must follow the base class call, which could otherwise bring the UI back during a move.
    if (RelocatingBuilding()) Manager().OverlayController().HideUi();
}

// What falls due whenever the player comes home.
void BaseActivity::TriggerUpdatesIfNeeded() {
    morvik::GameProgressManager& manager = GameProgressManager();
    // The steps below start events, seasons and lotteries, so they need a progress that may be
    // changed.
    if (PendingActivitySwitchAction || !manager.CanModifyProgress()) return;
    ValidateInviteCodeIfNeeded();
    StartNewRecurringEventIfNeeded();
    if (!TutorialInProgress() && Progress().ChallengeSeason->CanStartNewChallengeSeason())
        manager.StartNewChallengeSeason();
    ShowValidInviteDetectedPopupIfNeeded();
    if (OnboardingCompleted() && Progress().Virality->CanClaimInviteReceiverReward())
        manager.ClaimInviteReceiverReward();
    // Tutorials come before popups: AddPopups asks TriggersPopups, which is false while a tutorial
    // runs, so one started here holds the adverts back.
    TriggerTutorialsIfNeeded();
    StartScheduledLotteryIfNeeded();
    AddVipExpiredDialogsIfNeeded();
    _offersManager->PrepareOffersIfNeeded([this] { OnOfferReady(); });
    AddPopups(false);
}

// A frame later: another screen may be half-way open, and offers that start together come by their priority.
void BaseActivity::OnOfferReady() {
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { AddPopups(true); });
}

void BaseActivity::StartNewRecurringEventIfNeeded() {
    if (AdvertsAllowed()) GameProgressManager().StartChallengeEventsIfNeeded(_allianceManager->AllianceJoined());
}

void BaseActivity::StartScheduledLotteryIfNeeded() {
    if (TutorialInProgress()) return;
    using enum ScheduledLotteryType;
    // A type missing from this list is not started here, so a new one has to be added. The
    // progress is fetched anew in each round, as starting a lottery may change it.
    for (const ScheduledLotteryType type : {Normal, Mercenary, Masterwork, AllianceOps, Zombie, Season2, Legends,
                                            MonsterIsland, Music, Challenge, Costume}) {
        if (Progress().Shop->CanStartScheduledLottery(type)) GameProgressManager().StartScheduledLottery(type);
    }
}

// ---- openers ----

void StartBaseActivity(ActivityManager& screens, std::function<void(BaseActivity&)> conclude) {
    BaseActivity& base = screens.Screen<BaseActivity>();
    // Raised before the switch, because Enter runs the updates and they could open something over
    // the follow-up action. It is lowered as soon as SwitchToActivity returns, so a later Resume
    // updates as usual.
    base.PendingActivitySwitchAction = conclude != nullptr;
    screens.SwitchToActivity(base, {}, [&base, conclude] { Fire(conclude, base); });
    base.PendingActivitySwitchAction = false;
}

void StartBaseActivityIfNeededAndPerformAction(ActivityManager& screens, std::function<void(BaseActivity&)> action) {
    BaseActivity& base = screens.Screen<BaseActivity>();
    // On the island already, the action runs at once, with no Enter and no updates.
    screens.CurrentActivity() == &base ? Fire(action, base) : StartBaseActivity(screens, std::move(action));
}

void StartBaseActivityAndGoToWatchtower(ActivityManager& screens, bool openWatchtower) {
    StartBaseActivityIfNeededAndPerformAction(
        screens, [openWatchtower](BaseActivity& base) { base.GoToWatchtower(openWatchtower); });
}

// Returns whether a switch was made. PendingActivitySwitchAction stays down, so the updates on
// entry do run.
bool StartBaseActivityForTutorial(ActivityManager& screens) {
    BaseActivity& base = screens.Screen<BaseActivity>();
    if (screens.CurrentActivity() == &base) return false;
    screens.SwitchToActivity(base);
    return true;
}

OperationResult CollectFromBuilding(ActivityManager& screens, const BuildingState& buildingState,
                                    std::function<void()> onUpdate, bool cancelAfterCollecting) {
    // Collects through the base screen's object without switching to it.
    return screens.Screen<BaseActivity>().Collect(buildingState, std::move(onUpdate), cancelAfterCollecting);
}

}  // namespace morvik
