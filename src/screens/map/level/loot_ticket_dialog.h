#pragma once

#include "rules/map/level_id.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class GameProgress;
class StyledText;

// Wins a completed level again without a battle: once for each ticket, and each time for the level's energy.
class LootTicketDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "LootTicket"; }
    void ConfigureContent(const LevelId& levelId);
    void Resume() override;

private:
    const GameProgress& Progress() const;
    void UpdateUi();
    void ChangeAmount(int32_t step);
    void UseTickets();
    void Start();

    engine::Handle<StyledText> _ticketAmount, _description, _counterCount;
    engine::Handle<GenericButton> _lootTicketButton, _counterMinus, _counterPlus;
    engine::Handle<engine::Object> _loadingIndicator;
    engine::Handle<ActivityManager> _activityManager;

    LevelId _levelId;
    int32_t _ticketUseAmount = 1;
    int32_t _energyCostSingle = 0;
    int32_t _maxEnergyTicketLimit = 0;  // what a full bar pays for
    bool _awaitingReply = false;
    Subscription _energyChanges;

    COMPONENT(LootTicketDialog, AbstractDialog)
};

}  // namespace morvik
