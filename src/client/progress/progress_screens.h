#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace morvik {

class LevelUpEvent;
class PendingOperation;
class PveBattleResult;
struct ResourceValues;

// What the manager asks of the screens. The stack of screens answers; a run without screens has a plain stand-in.
class ProgressScreens {
public:
    virtual ~ProgressScreens() = default;

    // A screen of the stack stops the game's time; not only the top one can.
    virtual bool PauseGameTime() const = 0;
    // Changes with the screen on top.
    virtual int32_t CurrentActivity() const = 0;
    // The same, but a dialog counts as the screen that it lies on.
    virtual int32_t CurrentScreen() const { return CurrentActivity(); }

    // Calls the action when it is its turn. Only one such popup waits at a time: another is ignored.
    virtual void QueuePendingOperationPopup(std::function<void()> apply) = 0;
    virtual void ShowPopupsIfNeeded() = 0;

    // The server has not answered what was asked before.
    virtual void TellToWait() {}
    // Of an operation whose screen did not wait for it. As below, but never over a screen that it would disturb.
    virtual void ShowLateOutcome(std::shared_ptr<const PendingOperation>) {}

    // The dialog or screen that belongs to a batch that was just applied, chosen by its first entry.
    virtual void ShowPendingOperation(const PendingOperation& first) = 0;
    // The level-up may be none.
    virtual void ShowLootTicketResults(std::shared_ptr<PveBattleResult> /*results*/, std::shared_ptr<LevelUpEvent>,
                                       const ResourceValues& /*before*/) {}
};

}  // namespace morvik
