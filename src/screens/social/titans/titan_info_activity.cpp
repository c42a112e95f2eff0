/*
 * Finds the alliance's current titan by id, opens its screen for a look or for a battle's outcome,
 * and decides where the player goes from there. The openers hand the titan to PrepareInfoView or
 * PrepareResultsView; Enter then prepares the view, draws it and listens for alliance changes
 * until Leave. Refresh is the common path for new state: it takes over the latest titan and has
 * the view redraw. Whether _battleResult is set steers Continue, Exit and the back action.
 */
#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/user_settings.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/glh.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_types.h"
#include "screens/map/openers.h"
#include "screens/social/titans/openers.h"
#include "screens/social/titans/titan_info.h"
#include "screens/teams/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(TitanInfoActivity) = {INJECT(_allianceManager)};

// ---- the ways in ----

bool GetTitan(ActivityManager& screens, const std::string& titanId, bool requireAlive,
              std::function<void(const TitanState&)> onSuccess, bool goToMapIfNotFound) {
    const std::shared_ptr<const TitanState> titan = screens.Screen<TitanInfoActivity>().Alliances().CurrentTitan();
    // An id that no longer belongs to the current titan fails here, even when the alliance has
    // another one. With requireAlive the titan must also still be hunted by server time.
    if (titan && titan->Id == titanId && (!requireAlive || titan->IsHunted(GLH::ServerTimeSeconds()))) {
        if (onSuccess) onSuccess(*titan);
        return true;
    }
    // Without goToMapIfNotFound the caller gets a bare false and the screen stays as it is.
    if (!goToMapIfNotFound) return false;
    StartMapActivity(screens, MapSeasons::Season1, LevelDifficultyMode::Normal);
    screens.ShowPriorityDialog("TitanNotFound", "titan.notfound.title", {}, "titan.notfound.message", 0, false,
                               TextSize::Size45, engine::Alignment::MiddleCenter, DialogType::Normal,
                               DialogSize::Default);
    return false;
}

void StartTitanInfoActivity(ActivityManager& screens, const std::string& titanId) {
    TitanInfoActivity& screen = screens.Screen<TitanInfoActivity>();
    // requireAlive is false, so a dead or escaped titan can still be looked at while it is the
    // alliance's current one.
    GetTitan(
        screens, titanId, false,
        [&](const TitanState& titan) { screens.PushActivity(screen, [&] { screen.PrepareInfoView(titan); }); }, true);
}

void StartTitanResultsActivity(ActivityManager& screens, std::shared_ptr<const TitanBattleResult> battleResult) {
    TitanInfoActivity& screen = screens.Screen<TitanInfoActivity>();
    // The hit being shown may have killed the titan, so it need not be alive here either.
    GetTitan(
        screens, battleResult->TitanId, false,
        [&](const TitanState& titan) {
            screens.SwitchToActivity(screen, [&] { screen.PrepareResultsView(titan, battleResult); });
        },
        true);
}

// The rule works the result out anew.
void StartProcessingTitanResults(ActivityManager& screens, std::shared_ptr<const TitanBattleResult>) {
    TitanInfoActivity& screen = screens.Screen<TitanInfoActivity>();
    // Raised before the request goes out, so that OnResultsProcessed has the last word even if the
    // answer comes at once.
    screen.WaitingForResults = true;
    screens.ProgressManager().FinishBattle([&screen](const auto&) { screen.OnResultsProcessed(); }, -1, false);
}

// ---- coming and going ----

void TitanInfoActivity::PrepareResultsView(const TitanState& titan,
                                           std::shared_ptr<const TitanBattleResult> battleResult) {
    InstantiateView(_view);
    // A copy, so that the screen has a titan to show even after the alliance manager has moved on
    // to another.
    _titan = std::make_shared<TitanState>(titan);
    _battleResult = std::move(battleResult);
}

void TitanInfoActivity::Enter() {
    // Has to come before Refresh, since UpdateTitanInfo reads the activity handle that Prepare
    // stores.
    _view->Prepare(*this);
    Activity::Enter();
    Refresh();
    _allianceChange =
        Alliances().OnCurrentAllianceChange.Subscribe([this](bool isDifferent) { isDifferent ? Exit() : Refresh(); });
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { CheckTutorial(); });  // a change of screen hides messages
}

void TitanInfoActivity::Leave() {
    // Cancelled first, so that no alliance change can redraw a view that has already been cleaned
    // up.
    _allianceChange.Cancel();
    _view->CleanupReferences();
    Activity::Leave();
}

void TitanInfoActivity::Refresh() {
    // When another titan has come, the old one is kept: if "a" is on show and "b" appears, the
    // screen goes on showing the last known state of "a".
    if (IsLatest()) _titan = Alliances().CurrentTitan();
    _view->UpdateTitanInfo();
}

bool TitanInfoActivity::IsLatest() const {
    const auto current = Alliances().CurrentTitan();
    // Also false while the alliance has no titan at all.
    return current && current->Id == _titan->Id;
}

void TitanInfoActivity::OnResultsProcessed() {
    WaitingForResults = false;
    // If the screen is not active, nothing is lost: Enter and Resume both call Refresh and will
    // find the flag cleared.
    if (Status == ActivityStatus::Active) Refresh();
}

void TitanInfoActivity::CheckTutorial() {
    // This runs some time after Enter, so the player may have left the screen by now.
    if (Status != ActivityStatus::Active || !TutorialTracker::Get().IsDue(SimpleTutorialType::FirstTitanInfo)) return;
    const auto tell = [this](const char* id, std::function<void()> then) {
        Manager().ShowMessageBox(std::move(then), Language::GetTutorialText(id), engine::Alignment::MiddleCenter, {},
                                 engine::Alignment::MiddleCenter, true);
    };
    const auto finish = [this] {
        Manager().ProgressManager().CompleteSimpleTutorial(SimpleTutorialType::FirstTitanInfo);
        Manager().AllowUserInput();
    };
    // The second message opens from the continuation of the first, and the tutorial counts as
    // completed only after both. The lambda copies tell and finish because it runs after this
    // method has returned.
    tell("titan.info_1", [=] { tell("titan.info_2", finish); });
}

// ---- for the view ----

AllianceManager& TitanInfoActivity::Alliances() const { return *_allianceManager; }
const GameProgress& TitanInfoActivity::Progress() { return Manager().ProgressManager().CurrentProgress(); }
// Clamped at zero: an EscapeTime of 1000 at time 1030 gives 0, not -30. The view relies on this
// when it uses -1 for "no time shown yet".
int64_t TitanInfoActivity::SecondsToTitanEscape() { return std::max<int64_t>(0, _titan->EscapeTime - Progress().Time); }
bool TitanInfoActivity::CanAttackTitan() const {
    return Alliances().CurrentAlliance && Alliances().CurrentAlliance->CanAttackTitan;
}

bool TitanInfoActivity::HasEnergyOrRefill() {
    // Either is enough, so a player without energy can still retry when the inventory holds a
    // refill.
    return Progress().TitanEnergy.GetCurrentAmount() > 0 || Progress().Inventory->GetRefill(RefillType::AllianceEnergy);
}

std::vector<AllianceEvent> TitanInfoActivity::TitanAttackedEvents(const std::vector<AllianceEvent>& feed) {
    std::vector<AllianceEvent> attacks;
    for (const AllianceEvent& event : feed) {
        // Relies on the feed being oldest first. Attacked, appeared, attacked, attacked yields the
        // last two; a feed without an appearance keeps all its attacks.
        if (event.Type == AllianceEventType::TitanAppeared) attacks.clear();
        if (event.Type == AllianceEventType::TitanAttacked) attacks.push_back(event);
    }
    return attacks;
}

void TitanInfoActivity::Continue() { _battleResult ? BackToMap() : ForwardToBattle(); }

// After a battle nothing lies below it.
void TitanInfoActivity::Exit() { _battleResult ? BackToMap() : Close(); }

bool TitanInfoActivity::HandleBackAction() {
    // Before a battle the back action is not handled here; after one it takes the same way as
    // Exit.
    if (!_battleResult) return false;
    BackToMap();
    return true;
}

void TitanInfoActivity::ForwardToBattle() {
    if (CanAttackTitan()) return StartTeamEditingForTitanActivity(Manager(), _titan->Id);
    // Two reasons for not attacking get two answers: a player without an alliance is taken to the
    // map and sees the error on arrival, while a member stays here and gets a dialog.
    if (!Alliances().AllianceJoined())
        return BackToMap([this] { Manager().ShowAllianceLightweightError("common.error.generic"); });
    Manager().ShowSimpleDialog("CantAttackTitan", "alliance.error.cant_attack_titan.title",
                               "alliance.error.cant_attack_titan.message");
}

void TitanInfoActivity::BackToMap(std::function<void()> onArrival) {
    StartMapActivity(Manager(), MapSeasons::Season1, UserSettings::Settings().ActiveLevelDifficultyMode, {}, false,
                     std::move(onArrival));
}

}  // namespace morvik
