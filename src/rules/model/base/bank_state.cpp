/*
 * Lets a player lock up gems for a set period and get them back with interest that depends on the
 * building's level. The timer is the record of the deposit: it is active from MakeDeposit to
 * WithdrawDeposit, and whether it still ticks decides if interest is paid. While it is active, a
 * second deposit, an upgrade and a conversion are refused.
 */
#include "rules/model/base/bank_state.h"

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(BankDeposit) = {MEMBER(Amount), MEMBER(ReturnPeriodSeconds)};
MODEL_MEMBERS(BankConfiguration) = {MEMBER(Enabled), MEMBER(Deposits), MEMBER(InterestRatePerLevel)};
MODEL_MEMBERS(BankState) = {MEMBER(_timer), MEMBER(_currentDepositIndex),
                            MEMBER(_depositedGems, Optional, IgnoreInHash)};

void BankState::Init(bool) { _timer.Init(Progress()); }

const BankDeposit& BankState::DepositAt(int32_t index) const {
    const std::vector<BankDeposit>& deposits = Progress().Config->Bank->Deposits;
    GLH::AssertWithContext(index >= 0 && index < std::ssize(deposits), index);
    return At(deposits, index);
}

BankDeposit BankState::CurrentDeposit() const {
    BankDeposit deposit = RowOrLast(Progress().Config->Bank->Deposits, _currentDepositIndex);
    // Only the amount is replaced by what was paid in; the period still comes from the configured
    // row.
    if (_depositedGems > 0) deposit.Amount = _depositedGems;
    return deposit;
}

int32_t BankState::InterestRate() const {
    return ValueAtBuildingLevel(Progress().Config->Bank->InterestRatePerLevel, Level);
}

int32_t BankState::PaybackAmount() const {
    // The division drops fractions: 55 gems at 5 percent give 55 * 105 / 100 = 57.
    return BankConfiguration::GetPaybackAmount(CurrentDeposit().Amount, InterestRate());
}

int32_t BankState::GetPaybackAmount(int32_t depositIndex) const {
    return BankConfiguration::GetPaybackAmount(DepositAt(depositIndex).Amount, InterestRate());
}

int32_t BankState::CollectableGems() const {
    if (!HasDeposit()) return 0;
    // An early withdrawal returns the stake without interest.
    return PaybackPeriodActive() ? CurrentDeposit().Amount : PaybackAmount();
}

OperationResult BankState::CanDeposit(int32_t depositIndex) const {
    // Tested before DepositAt, which asserts that the index is in range.
    if (HasDeposit()) return OperationResult::AlreadyHasDeposit;
    return Progress().Gold < DepositAt(depositIndex).Amount ? OperationResult::NotEnoughGems : OperationResult::Ok;
}

OperationResult BankState::UnlessDeposit(OperationResult common) const {
    // A refusal by the common building rules keeps its own reason; only an Ok is turned down for
    // the deposit.
    return common == OperationResult::Ok && HasDeposit() ? OperationResult::InvalidBuildingState : common;
}

OperationResult BankState::CanBeUpgraded() const { return UnlessDeposit(BuildingState::CanBeUpgraded()); }

OperationResult BankState::CanBeConverted(bool convertToAdvanced) const {
    return UnlessDeposit(BuildingState::CanBeConverted(convertToAdvanced));
}

void BankState::MakeDeposit(int32_t depositIndex) {
    GLH::AssertEqual(CanDeposit(depositIndex), OperationResult::Ok);
    const BankDeposit& deposit = DepositAt(depositIndex);
    _currentDepositIndex = depositIndex;
    // Without HouseRules this stays 0, and CurrentDeposit falls back to the configured amount.
    if (Progress().Config->HouseRules) _depositedGems = deposit.Amount;
    _timer.Start(deposit.ReturnPeriodSeconds, 0, 0, false);
    Progress().AddGold(-deposit.Amount);
}

void BankState::WithdrawDeposit() {
    GLH::Assert(HasDeposit());
    // Must run before the fields are cleared and the timer stopped, because CollectableGems reads
    // them all; after Stop there would be no deposit to pay out.
    Progress().AddGold(CollectableGems());
    _currentDepositIndex = _depositedGems = 0;
    _timer.Stop();
}

}  // namespace morvik
