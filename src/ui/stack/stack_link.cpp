#include "ui/stack/stack_link.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/debug_manager.h"
#include "engine/scene/field_types.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

COMPONENT_FIELDS(StackLink) = {};

ActivityManager& StackLink::Manager() const { return *Get<ActivityManager>(); }

bool StackLink::PauseGameTime() const { return Manager().PauseGameTime(); }

int32_t StackLink::CurrentActivity() const {
    const Activity* top = Manager().CurrentActivity();
    return top ? top->InstanceId() : 0;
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

bool StackLink::ArePopupsAllowed() const {
    return Manager().ArePopupsAllowed() && Manager().CurrentActivity()->Status == ActivityStatus::Active;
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
