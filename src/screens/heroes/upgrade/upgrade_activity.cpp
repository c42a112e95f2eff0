/*
 * Gives the upgrade screens their shared services: access to the current progress, a chain of
 * confirmations before a sacrifice, the offer of missing food, and helpers for tutorial steps.
 * CheckTutorials is the way into the tutorials: it asks the tracker for the active step and passes
 * its id to ShowTutorialStep, where a derived screen points at something and later completes the
 * step. The components and screens of the upgrades are also registered here.
 */
#include "screens/heroes/upgrade/upgrade_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/upgrade/ascension_bar_graphic.h"
#include "screens/heroes/upgrade/hero_ascension_activity.h"
#include "screens/heroes/upgrade/hero_level_up_activity.h"
#include "screens/heroes/upgrade/hero_level_up_view_controller.h"
#include "screens/heroes/upgrade/hero_upgrade_animation.h"
#include "screens/heroes/upgrade/upgrade_results_activity.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

COMPONENT_FIELDS(UpgradeActivity) = {INJECT_OPTIONAL(_allianceManager)};

const GameProgress& UpgradeActivity::Progress() const { return _activityManager->ProgressManager().CurrentProgress(); }

bool UpgradeActivity::HasEnough(ResourceType resourceType, int32_t amount) const {
    return CommonUtils::HasEnough(resourceType, amount, Progress());
}

void UpgradeActivity::GoBack() { Close(); }

// Each "yes" calls this again with one warning fewer, and the empty list finally runs the action:
// two warnings mean two dialogs, then onConfirmed. The answer comes after this call has returned,
// so the lambda holds copies of its arguments.
void UpgradeActivity::ConfirmSacrifice(const std::string& titleKey, std::vector<TextKey> warnings, Action onConfirmed) {
    if (warnings.empty()) return onConfirmed();
    // A copy, because erasing the front would leave a reference to it pointing at the next
    // warning.
    const TextKey first = warnings.front();
    warnings.erase(warnings.begin());
    ShowSacrificeWarning(Manager(), titleKey, first, [=, this] { ConfirmSacrifice(titleKey, warnings, onConfirmed); });
}

void UpgradeActivity::OfferFood(int32_t price, Action tryAgain) {
    ShowGetResourceDialog(Manager(), SimpleCost(price, ResourceType::Food), ResourceType::Food, std::move(tryAgain));
}

const AllianceManager& UpgradeActivity::Alliance() const { return *_allianceManager; }

// ---- tutorials ----

void UpgradeActivity::CheckTutorials() {
    // The check may come late, for instance from a delayed action, when the screen is no longer
    // the active one. It then leaves the input alone.
    if (Status != ActivityStatus::Active) return;
    const std::string stepId = ActiveStepId();
    // Without a step the input is freed; with one, it is up to the derived screen, and the default
    // handler does nothing.
    stepId.empty() ? Manager().AllowUserInput() : ShowTutorialStep(stepId);
}

void UpgradeActivity::PointAt(engine::Transform& target, ArrowPosition arrow, Action onClick, bool dimmed) {
    Manager().ForceUserInput(target, std::move(onClick), arrow, {}, engine::Alignment::MiddleCenter, true, dimmed);
}

void UpgradeActivity::PointAndTell(engine::Transform& target, ArrowPosition arrow, const std::string& stepId,
                                   Action onClick) {
    Manager().ForceUserInput(target, std::move(onClick), arrow, Language::GetTutorialText(stepId),
                             engine::Alignment::UpperCenter, true, true);
}

std::string UpgradeActivity::ActiveStepId() const { return std::string(TutorialTracker::Get().ActiveStepId()); }

void UpgradeActivity::CompleteStep() { TutorialTracker::Get().StopInputAndCompleteExpectedStep(); }

// Input is stopped here by hand, whereas CompleteStep leaves both halves to a single call of the
// tracker.
void UpgradeActivity::CompleteAndSkipNext() {
    Manager().StopAllUserInput();
    TutorialTracker::Get().CompleteActiveStep(true);
}

void ShowSacrificeWarning(ActivityManager& screens, const TextKey& warningTitle, const TextKey& warningMessage,
                          std::function<void()> onConfirmed) {
    // "No" carries no action, so the red button is the one way to onConfirmed. That action may
    // open the next warning under the same dialog name, hence CloseThen around it.
    screens.ShowSimpleDialog(
        "ConfirmSacrifice", warningTitle, warningMessage, DialogType::Normal,
        {ButtonInfo("common.no"), {"common.yes", screens.CloseThen(std::move(onConfirmed)), ButtonStyle::Red}});
}

void RegisterHeroUpgradeTypes() {
    using engine::ComponentType;
    // Views and other components go to ComponentType, the screens themselves to ScreenTable. The
    // bases UpgradeActivity and OwnedHeroActivity are in neither list.
    ComponentType::Register<AscensionBarGraphic>();
    ComponentType::Register<HeroAscensionViewController>();
    ComponentType::Register<HeroLevelUpFlyingItem>();
    ComponentType::Register<HeroLevelUpSequence>();
    ComponentType::Register<HeroLevelUpViewController>();
    ComponentType::Register<HeroUpgradeAnimation>();
    ComponentType::Register<UpgradeResultsViewController>();
    ComponentType::Register<UpgradeShowcase>();

    ScreenTable::AddScreen<HeroAscensionActivity>();
    ScreenTable::AddScreen<HeroLevelUpActivity>();
    ScreenTable::AddScreen<UpgradeResultsActivity>();
}

}  // namespace morvik
