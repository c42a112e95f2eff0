/*
 * Runs the inventory screen: it creates the view, answers its taps and leads the player through
 * the tutorial steps on trading badges. Enter must come first, since the other methods use the
 * view it creates. Taps on items end in tooltips or dialogs, chosen by the kind of the item's
 * configuration. Progress is read from the manager on each call and not kept here.
 */
#include "screens/inventory/inventory_activity.h"

#include "client/progress/game_progress_manager.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/inventory/inventory_pages.h"
#include "screens/inventory/inventory_view_controller.h"
#include "screens/inventory/openers.h"
#include "screens/shop/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/resources/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

COMPONENT_FIELDS(InventoryActivity) = {};

void RegisterInventoryTypes() {
    engine::ComponentType::Register<InventoryViewController>();
    engine::ComponentType::Register<InventoryItemView>();
    ScreenTable::AddScreen<InventoryActivity>();
}

void StartInventoryActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<InventoryActivity>()); }

void StartInventoryActivityFromTab(ActivityManager& screens, TabType tabType) {
    InventoryActivity& screen = screens.Screen<InventoryActivity>();
    // The tab is switched in a callback because SwitchTab needs the view, which does not exist
    // before Enter has run.
    screens.PushActivity(screen, {}, [&] { screen.SwitchTab(tabType); });
}

void InventoryActivity::Enter() {
    InstantiateView(_view);
    _view->Prepare(*this);
    // The view has just been prepared, so a refresh asked for earlier would repeat that work in
    // Resume.
    RefreshViewOnResume = false;
    Activity::Enter();
}

void InventoryActivity::Resume() {
    // The exchange clears the flag as it reads it, so one request leads to one refresh.
    if (std::exchange(RefreshViewOnResume, false)) _view->Refresh();
}

void InventoryActivity::SwitchTab(TabType tab) { _view->SwitchTab(tab); }

const GameProgress& InventoryActivity::Progress() const {
    return _activityManager->ProgressManager().CurrentProgress();
}

// Busy forges are passed over. Among equal levels the first one found stays, as only a higher
// level replaces it; the result is null when no forge is idle.
const BuildingState* InventoryActivity::GetHighestIdleForge() const {
    const BuildingState* highest = nullptr;
    for (const BuildingState* forge : Progress().Base->GetBuildings(BuildingType::Forge, false)) {
        if (!forge->IsBusy() && (!highest || forge->Level > highest->Level)) highest = forge;
    }
    return highest;
}

// ---- taps ----

void InventoryActivity::ExplainItem(const std::string& itemId, engine::Transform& target) {
    // Whether hard mode is open is judged by the map of season 1 and handed on to the tooltip.
    const bool hardMode =
        Progress().Config->Map->IsProgressEnoughToAccessHardMode(*Progress().Map, MapSeasons::Season1);
    CommonUtils::ShowItemTooltip(itemId, Manager().Configurations(), Manager(), hardMode, target);
}

void InventoryActivity::UseItem(const ItemData& item) {
    // Taps that arrive while the screen is not the active one are ignored, so no dialog opens over
    // another screen.
    if (Status != ActivityStatus::Active) return;
    // Summon tokens go to their confirmation with the whole amount held, and the new labels are
    // updated through the callback. A refill opens its dialog only if something can be gained from
    // it; otherwise the player is told that it is full. Other items do nothing.
    if (const auto* token = item.Config->As<LotteryTokenItemConfiguration>())
        return ShowLotteryTokenConfirmationDialog(Manager(), *token, item.Amount,
                                                  [this] { _view->UpdateNewLabelIndicators(); });
    const auto* const refill = item.Config->As<RefillItemConfiguration>();
    if (!refill) return;
    InventoryPages::CanBeUsed(item, Progress()) ? ShowRefillItemDialog(Manager(), *refill)
                                                : TellFull(Manager(), *refill);
}

// ---- how badges are traded ----

void InventoryActivity::CheckTutorials() {
    constexpr auto Middle = engine::Alignment::MiddleCenter;
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tutorial = TutorialTracker::Get();
    // With no step active, input that an earlier step may have restricted is given back.
    if (!tutorial.ActiveStep()) return Manager().AllowUserInput();

    if (tutorial.IsAt(TutorialSteps::ZombieBadgeInventoryTab) ||
        tutorial.IsAt(TutorialSteps::AssassinBadgeInventoryTab)) {
        // The completer is fetched now, for the step that is active at this moment, and called
        // after the tab has changed, so the next step finds the badges' page open.
        const auto showBadges = [this, complete = tutorial.StepCompleter()] {
            SwitchTab(TabType::InventoryUtility);
            complete();
        };
        // On the general tab there is nothing to tap first, so the page is opened directly; from
        // elsewhere the player is made to tap that tab, which runs the same function.
        if (_view->CurrentTab() == TabType::InventoryGeneral) return showBadges();
        Manager().ForceUserInput(_view->GeneralTab(), showBadges, ArrowPosition::Down, {}, Middle, true, true);
    } else if (tutorial.IsAt(TutorialSteps::ZombieBadgeUse) || tutorial.IsAt(TutorialSteps::AssassinBadgeUse)) {
        Manager().ShowMessageBox(tutorial.StepCompleter(), tutorial.ActiveStepText(), Middle, {}, Middle, false);
    }
}

}  // namespace morvik
