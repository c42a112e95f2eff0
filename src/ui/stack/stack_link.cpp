#include "ui/stack/stack_link.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/debug_manager.h"
#include "engine/scene/field_types.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_activity.h"
#include "ui/stack/screen_table.h"

namespace morvik {

COMPONENT_FIELDS(StackLink) = {};

ActivityManager& StackLink::Manager() const { return *Get<ActivityManager>(); }

bool StackLink::PauseGameTime() const { return Manager().PauseGameTime(); }

int32_t StackLink::CurrentActivity() const {
    const Activity* top = Manager().CurrentActivity();
    return top ? top->InstanceId() : 0;
}

int32_t StackLink::CurrentScreen() const {
    const auto& stack = Manager().ActivityStack();
    const auto isDialog = [](const auto& activity) { return dynamic_cast<const DialogActivity*>(activity.Get()); };
    const auto top = std::find_if_not(stack.rbegin(), stack.rend(), isDialog);
    return top == stack.rend() ? 0 : (*top)->InstanceId();
}

void StackLink::TellToWait() { Manager().ShowLightweightNotification("common.still_on_its_way"); }

// Full screens do not mind a dialog. A card or another dialog may be about to be closed, or be the very one that would
// show the outcome: then it waits as a popup.
void StackLink::ShowLateOutcome(std::shared_ptr<const PendingOperation> outcome) {
    const auto show = [this, outcome] { ShowPendingOperation(*outcome); };
    const auto isFull = [](const auto& activity) { return activity->IsFullScreen(); };
    if (Manager().AreDialogsAllowed() && std::ranges::all_of(Manager().ActivityStack(), isFull)) return show();
    Manager().PopupManager().TryEnqueue(PopupType::InstantPopup, show);
}

void StackLink::QueuePendingOperationPopup(std::function<void()> apply) {
    PopupManager& popups = Manager().PopupManager();
    if (popups.HasPopupTypeInQueue(PopupType::PendingOperationUI)) return;
    popups.TryEnqueue(PopupType::PendingOperationUI, std::move(apply));
}

void StackLink::ShowPopupsIfNeeded() { Manager().ShowPopupsIfNeeded(); }

void StackLink::ShowPendingOperation(const PendingOperation& first) {
    for (const auto& [type, show] : ScreenTable::Current().Presenters) {
        if (type == first.OperationType()) show(Manager(), first);
    }
}

void StackLink::ShowLootTicketResults(std::shared_ptr<PveBattleResult> results, std::shared_ptr<LevelUpEvent> levelUp,
                                      const ResourceValues& before) {
    Manager().StartPveBattleResultsLootTicket(std::move(results), std::move(levelUp), before);
}

// While the server's answer is awaited the state must stay as it is, and some popups change it.
bool StackLink::ArePopupsAllowed() const {
    return Manager().ArePopupsAllowed() && Manager().CurrentActivity()->Status == ActivityStatus::Active &&
           Manager().ProgressManager().CanModifyProgress();
}

bool StackLink::TriggersPopups() const { return Manager().CurrentActivity()->TriggersPopups(); }

int32_t StackLink::CurrentXpLevel() const { return Manager().ProgressManager().CurrentProgress().Progression->XpLevel; }

const PopupOverrideConfiguration* StackLink::FindOverride(PopupType type) const {
    // The configuration spreads the adverts over a session's first half hour; a tour that names one wants it now.
    if (std::ranges::count(DebugManager::BasePopupsNotSkipped, NameOf(type)) > 0) return nullptr;
    const auto& overrides = Manager().Configurations().ClientConfiguration()->PopupOverrides;
    return overrides ? overrides->TryGetValue(type) : nullptr;
}

}  // namespace morvik
