/*
 * Lets the player choose how many loot tickets to spend on a level, shows the price in tickets and
 * PvE energy, and sends the request. ConfigureContent() has to come before the dialog is shown,
 * since it fills in the level, the energy cost and the button handlers. UpdateUi() redraws from
 * the current progress after an accepted step and on Resume(), which energy changes also call.
 * UseTickets() asks the rules and, on success, goes by way of the hero and weapon limit check to
 * Start(). Once Start() has set _awaitingReply, steps and redraws stop.
 */
#include "screens/map/level/loot_ticket_dialog.h"

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/scene/field_types.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/map/openers.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/resources/refill_item_dialog.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

constexpr const char* LootTicketId = "misc_loot_ticket";

TextColor ColorOfCost(int32_t cost, int32_t owned) {
    return owned < cost ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable;
}

}  // namespace

COMPONENT_FIELDS(LootTicketDialog) = {
    FIELD(_ticketAmount), FIELD(_description), FIELD(_counterCount),     FIELD(_lootTicketButton),
    FIELD(_counterMinus), FIELD(_counterPlus), FIELD(_loadingIndicator), INJECT(_activityManager),
};

void ShowLootTicketDialog(ActivityManager& screens, const LevelId& levelId) {
    LootTicketDialog& dialog = screens.MakeDialog<LootTicketDialog>();
    dialog.ConfigureContent(levelId);
    screens.ShowDialogWithoutButtons("teamedit.auto_win.title", dialog, DialogType::Normal);
}

const GameProgress& LootTicketDialog::Progress() const { return _activityManager->ProgressManager().CurrentProgress(); }

void LootTicketDialog::ConfigureContent(const LevelId& levelId) {
    // Has to come first: Progress() goes through _activityManager, which is an injected field.
    EnsureInjection();
    _levelId = levelId;
    _energyCostSingle = Progress().Config->Map->GetLevelConfiguration(levelId).EnergyCost;
    // Rounds down, so a capacity of 50 at 12 energy a run gives 4 tickets. A level that costs
    // nothing gets 0, which avoids the division and leaves the amount at its initial 1. The limit
    // comes from the capacity, not from the energy at hand, so the player can choose more than
    // they can pay for now; the cost then changes colour and UseTickets() offers a refill.
    _maxEnergyTicketLimit = _energyCostSingle == 0 ? 0 : Progress().PveEnergy.MaxCapacity() / _energyCostSingle;
    _description->SetFormatKey(Language::TwoParagraphsKey, TextKey("items.description.misc_loot_ticket"),
                               TextKey("dialog.out_of_loot_tickets.message"));
    _counterMinus->OnClick = [this] { ChangeAmount(-1); };
    _counterPlus->OnClick = [this] { ChangeAmount(1); };
    _lootTicketButton->OnClick = [this] { UseTickets(); };
    _lootTicketButton->SetCostly();
    _energyChanges =
        _activityManager->ProgressManager().OnPveEnergyChanged.Subscribe([this](const auto&...) { Resume(); });
    UpdateUi();
}

void LootTicketDialog::Resume() {
    // Start() has emptied the button and lowered the ticket count ahead of the reply; a redraw
    // now, say from an energy change, would undo both.
    if (!_awaitingReply) UpdateUi();
}

void LootTicketDialog::UpdateUi() {
    const int32_t tickets = Progress().Inventory->GetItemAmount(LootTicketId);
    const int32_t energyCost = _energyCostSingle * _ticketUseAmount;
    _ticketAmount->SetKey("common.amount", tickets);
    _counterCount->SetText(std::to_string(_ticketUseAmount));
    _counterPlus->SetActive(_ticketUseAmount < _maxEnergyTicketLimit);
    _counterMinus->SetInteractable(_ticketUseAmount > 1);
    _lootTicketButton->SetContents({_activityManager->Configurations().ItemsConfiguration().GetImage(LootTicketId),
                                    ColorOfCost(_ticketUseAmount, tickets), L(_ticketUseAmount),
                                    CommonIcons::GetResourceIcon(ResourceType::PveEnergy),
                                    ColorOfCost(energyCost, Progress().PveEnergy.GetCurrentAmount()), L(energyCost)});
}

void LootTicketDialog::ChangeAmount(int32_t step) {
    if (_awaitingReply) return;
    // Limits steps upwards alone, so the amount can still be lowered when it stands at the limit.
    if (step > 0 && _ticketUseAmount >= _maxEnergyTicketLimit)
        return _activityManager->ShowLightweightNotification("teamedit.auto_win.max_energy");
    _ticketUseAmount = std::max(1, _ticketUseAmount + step);
    UpdateUi();
}

void LootTicketDialog::UseTickets() {
    ActivityManager& manager = *_activityManager;
    switch (Progress().Battling->CanUseLootTickets(_levelId, _ticketUseAmount)) {
        case OperationResult::Ok: {
            // The warning may be answered after this dialog has gone, so the callback keeps a
            // handle and tests it instead of trusting a bare this.
            const auto start = [self = engine::Handle<LootTicketDialog>(this)] {
                if (self) self->Start();
            };
            return ShowWeaponOrHeroLimitReachedDialog(manager, start, "common.cap.notenough.fightanyway");
        }
        case OperationResult::NotEnoughEnergy: return PromptPveEnergyRefill(manager, "OutOfEnergyPVE", "LootTickets");
        case OperationResult::NotEnoughLootTickets:
            // The notice follows the closing of this dialog, so its callback captures the manager
            // and nothing of the dialog.
            return Close([&manager] {
                manager.ShowSimpleDialog("OutOfLootTickets", "dialog.out_of_loot_tickets.title",
                                         "dialog.out_of_loot_tickets.message");
            });
        default: return;
    }
}

void LootTicketDialog::Start() {
    // A warning may have stood between the check and now.
    if (_awaitingReply || Progress().Battling->CanUseLootTickets(_levelId, _ticketUseAmount) != OperationResult::Ok)
        return;
    // Set before the request goes out, so that a second Start() returns early and an energy change
    // caused by the request redraws nothing.
    _awaitingReply = true;
    Frame().SetDismissable(false);  // the results would close whatever the player had gone on to
    _lootTicketButton->SetContents({});
    _lootTicketButton->SetInteractable(false);
    _loadingIndicator->SetActive(true);
    // Shows the tickets as already spent: with 5 owned and 2 in use it reads 3. The inventory has
    // to be read before the request below, or the tickets might be subtracted twice.
    _ticketAmount->SetKey("common.amount", Progress().Inventory->GetItemAmount(LootTicketId) - _ticketUseAmount);
    _activityManager->ProgressManager().UseLootTicket(_levelId, _ticketUseAmount);
}

}  // namespace morvik
