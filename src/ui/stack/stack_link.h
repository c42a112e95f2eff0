/*
 * Lets the progress manager and the popup queue reach the screens through two interfaces, without
 * any state of its own: what it answers is looked up at the moment of the call.
 */
#pragma once

#include "client/progress/progress_screens.h"
#include "engine/scene/component.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {

class ActivityManager;

// Answers for the ActivityManager of its object what the progress manager and the popup queue ask of the screens.
class StackLink : public engine::Component, public ProgressScreens, public PopupSurroundings {
public:
    bool PauseGameTime() const override;
    int32_t CurrentActivity() const override;
    // The topmost entry that is not a dialog; like CurrentActivity() it answers 0 when there is
    // none.
    int32_t CurrentScreen() const override;
    void QueuePendingOperationPopup(std::function<void()> apply) override;
    void ShowPopupsIfNeeded() override;
    void TellToWait() override;
    void ShowLateOutcome(std::shared_ptr<const PendingOperation> outcome) override;
    void ShowPendingOperation(const PendingOperation& first) override;
    void ShowLootTicketResults(std::shared_ptr<PveBattleResult> results, std::shared_ptr<LevelUpEvent> levelUp,
                               const ResourceValues& before) override;

    bool ArePopupsAllowed() const override;
    bool TriggersPopups() const override;
    int32_t CurrentXpLevel() const override;
    const PopupOverrideConfiguration* FindOverride(PopupType type) const override;

private:
    // The ActivityManager must be a component of the same object, as the result of the lookup is
    // dereferenced at once.
    ActivityManager& Manager() const;

    COMPONENT(StackLink, engine::Component)
};

}  // namespace morvik
