/*
 * Runs the bank screen, where the player picks a deposit, waits for its payback period and takes
 * the gems back. SetLayout is the centre: it reads the bank's state and shows either the choice of
 * deposits or the one that is running or ready. Taps lead to TryMakeDeposit or Withdraw, which
 * change the progress and then bring the layout up to date, at once or after the gems have flown.
 * A tick subscription, held between Enter and Leave, drives the countdown and notices its end.
 */
#include "screens/base/buildings/bank_activity.h"

#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/shop/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

// Names the same handles that the class declares in the header, so a handle added there belongs
// here too.
COMPONENT_FIELDS(BankViewController) = {
    FIELD(Layout),
    FIELD(Picture),
    FIELD(Minus),
    FIELD(Plus),
    FIELD(Deposit),
    FIELD(CollectButton),
    FIELD(CurrentDepositAmount),
    FIELD(CurrentDepositLabel),
    FIELD(TimerText),
    FIELD(Interest),
    FIELD(PotentialReturn),
    FIELD(ReturnPeriod),
    FIELD(CurrentDepositIcon),
    FIELD(PotentialReturnIcon),
};
COMPONENT_FIELDS(BankActivity) = {};

void StartBankActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<BankActivity>()); }

// Looks the bank up on every call rather than keeping a reference, so each caller sees the current
// state. The screen needs a bank to exist; without one the assertion fails.
const BankState& BankActivity::Bank() {
    const BuildingState* const bank =
        Manager().ProgressManager().CurrentProgress().Base->GetUniqueBuilding(BuildingType::Bank, false);
    GLH::Assert(bank != nullptr);
    return *bank->As<BankState>();
}

void BankActivity::Enter() {
    InstantiateView(_view);
    _view->Layout->SetCloseButtonAction([this] { Close(); });
    _view->Layout->SetShopButtonAction([this] { Manager().StartShopActivity(TabType::ShopGems); });
    _view->Picture->SetSprite(Manager().Screen<BaseActivity>().GetBuildingSprite(BuildingType::Bank, Bank().Level));
    // Minus and Plus don't check the ends of the list; Select ignores an index outside it.
    _view->Minus->OnClick = [this] { Select(_selectedDepositIndex - 1); };
    _view->Plus->OnClick = [this] { Select(_selectedDepositIndex + 1); };
    _view->Deposit->OnClick = [this] { TryMakeDeposit(_selectedDepositIndex, false); };
    _view->CollectButton->OnClick = [this] { CollectGems(); };
    // Needs the view created above, and sets the flag that the tick handler below relies on.
    SetLayout();
    Activity::Enter();
    _tick = Manager().ProgressManager().OnTick.Subscribe([this] {
        // When the period ends, the flag is still set while the bank says otherwise. SetLayout
        // then runs once and clears the flag, so later ticks do nothing.
        if (_showingActivePaybackPeriod) Bank().PaybackPeriodActive() ? UpdateTimer() : SetLayout();
    });
}

void BankActivity::Leave() {
    Activity::Leave();
    _tick.Cancel();
}

// Covers three states: no deposit, a deposit still in its payback period, and one that is ready.
// The first shows the choice, the others the collect button, red for an early withdrawal and green
// for a finished one.
void BankActivity::SetLayout() {
    const BankState& bank = Bank();
    const bool choosing = !bank.HasDeposit();
    _showingActivePaybackPeriod = bank.PaybackPeriodActive();
    _view->TimerText->Owner().SetActive(_showingActivePaybackPeriod);
    if (_showingActivePaybackPeriod) UpdateTimer();
    _view->Interest->SetKey("bank.interest", bank.InterestRate());
    for (const auto& button : {_view->Minus, _view->Plus, _view->Deposit}) button->Owner().SetActive(choosing);
    _view->ReturnPeriod->Owner().SetActive(choosing);
    _view->CollectButton->Owner().SetActive(!choosing);
    _view->CurrentDepositLabel->SetKey(choosing ? "bank.select_deposit" : "bank.selected_deposit");
    // Without a deposit there is no amount or payback to show, so the first offer fills those
    // texts. This also resets an earlier choice.
    if (choosing) return Select(0);

    _view->CollectButton->SetStyle(_showingActivePaybackPeriod ? ButtonStyle::Red : ButtonStyle::Green);
    _view->CollectButton->SetContents({_showingActivePaybackPeriod ? "bank.withdraw" : "base.collect"});
    _view->CurrentDepositAmount->SetText(std::to_string(bank.CurrentDeposit().Amount));
    _view->PotentialReturn->SetKey("bank.payback", bank.PaybackAmount());
}

void BankActivity::UpdateTimer() {
    _view->TimerText->SetFriendlyTimeWithText("bank.payback.timer", Bank().PaybackTimer().SecondsLeft(), 2);
}

void BankActivity::Select(int32_t depositIndex) {
    const auto& deposits = Manager().ProgressManager().CurrentProgress().Config->Bank->Deposits;
    // With three deposits the valid indexes are 0 to 2, so Plus on the last one asks for 3 and
    // changes nothing.
    if (depositIndex < 0 || depositIndex >= std::ssize(deposits)) return;
    _selectedDepositIndex = depositIndex;
    _view->CurrentDepositAmount->SetText(std::to_string(deposits[depositIndex].Amount));
    _view->PotentialReturn->SetKey("bank.payback", Bank().GetPaybackAmount(depositIndex));
    _view->ReturnPeriod->SetFriendlyTimeWithText("bank.payback_period", deposits[depositIndex].ReturnPeriodSeconds, 1);
}

void BankActivity::TryMakeDeposit(int32_t depositIndex, bool confirmed) {
    GameProgressManager& game = Manager().ProgressManager();
    // Checked on both passes, before the question and again after the player confirms, as the gems
    // or the rules may have changed in between.
    const OperationResult verdict = Bank().CanDeposit(depositIndex);
    if (verdict == OperationResult::NotEnoughGems) return ShowOutOfGoldDialog(Manager());
    if (verdict != OperationResult::Ok)
        return Manager().ShowSimpleDialog("BankClosed", "dialog.advancedbuilding.disabled.title",
                                          "dialog.advancedbuilding.disabled.message");
    if (!confirmed) {
        return ShowConsumeGoldConfirmationDialog(Manager(),
                                                 game.CurrentProgress().Config->Bank->Deposits.at(depositIndex).Amount,
                                                 [=, this] { TryMakeDeposit(depositIndex, true); });
    }
    game.MakeDepositToBank(depositIndex);
    SetLayout();
}

void BankActivity::CollectGems() {
    // Only an early withdrawal asks first; a finished deposit is paid out at once.
    if (!Bank().PaybackPeriodActive()) return Withdraw();
    Manager().ShowSimpleDialog("ConfirmDepositWithdrawal", "bank.cancel_dialog.title", "bank.cancel_dialog.message",
                               DialogType::Normal,
                               {ButtonInfo("common.cancel"),
                                {"bank.withdraw", Manager().CloseThen([this] { Withdraw(); }), ButtonStyle::Red}});
}

void BankActivity::Withdraw() {
    if (!Bank().HasDeposit()) return;  // tapped again while the gems fly
    // Read afresh, so a period that ended while the confirmation was open no longer counts as
    // early. This and the gem count must be taken before collecting, which empties the bank.
    const bool early = Bank().PaybackPeriodActive();
    const int32_t gems = Bank().CollectableGems();
    Manager().ProgressManager().CollectGemsFromBank();
    // Keeps the tick from rebuilding the layout while the gems are still flying from its labels.
    _showingActivePaybackPeriod = false;
    Manager().ProgressManager().VisibleProgress().ReleaseAll();

    const auto& label = early ? _view->CurrentDepositAmount : _view->PotentialReturn;
    const auto& icon = early ? _view->CurrentDepositIcon : _view->PotentialReturnIcon;
    // The layout changes only when the animation is done. By then the screen may be gone or left,
    // so the handle and the status are tested first.
    Manager().AnimateResource(ResourceType::Gold, gems, label.Get(), &icon->Transform(), 1, 2.4f,
                              [self = engine::Handle(this)] {
                                  if (self && self->Status != ActivityStatus::Inactive) self->SetLayout();
                              });
}

}  // namespace morvik
