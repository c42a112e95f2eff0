#include "rules/model/base/bank_state.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(BankDeposit) = {MEMBER(Amount), MEMBER(ReturnPeriodSeconds)};
MODEL_MEMBERS(BankConfiguration) = {MEMBER(Enabled), MEMBER(Deposits), MEMBER(InterestRatePerLevel)};
MODEL_MEMBERS(BankState) = {MEMBER(_timer), MEMBER(_currentDepositIndex)};

void BankState::Init(bool) { _timer.Init(Progress()); }

const BankDeposit& BankState::DepositAt(int32_t index) const {
    const std::vector<BankDeposit>& deposits = Progress().Config->Bank->Deposits;
    GLH::AssertWithContext(index >= 0 && index < std::ssize(deposits), index);
    return At(deposits, index);
}

const BankDeposit& BankState::CurrentDeposit() const { return DepositAt(_currentDepositIndex); }

int32_t BankState::InterestRate() const {
    return Level == ConstructionSiteLevel ? 0 : At(Progress().Config->Bank->InterestRatePerLevel, Level - 1);
}

int32_t BankState::GetPaybackAmount(int32_t depositIndex) const {
    return BankConfiguration::GetPaybackAmount(DepositAt(depositIndex).Amount, InterestRate());
}

int32_t BankState::CollectableGems() const {
    if (!HasDeposit()) return 0;
    return PaybackPeriodActive() ? CurrentDeposit().Amount : PaybackAmount();
}

OperationResult BankState::CanDeposit(int32_t depositIndex) const {
    if (HasDeposit()) return OperationResult::AlreadyHasDeposit;
    return Progress().Gold < DepositAt(depositIndex).Amount ? OperationResult::NotEnoughGems : OperationResult::Ok;
}

OperationResult BankState::UnlessDeposit(OperationResult common) const {
    return common == OperationResult::Ok && HasDeposit() ? OperationResult::InvalidBuildingState : common;
}

OperationResult BankState::CanBeUpgraded() const { return UnlessDeposit(BuildingState::CanBeUpgraded()); }

OperationResult BankState::CanBeConverted(bool convertToAdvanced) const {
    return UnlessDeposit(BuildingState::CanBeConverted(convertToAdvanced));
}

void BankState::MakeDeposit(int32_t depositIndex) {
    GLH::AssertEqual(CanDeposit(depositIndex), OperationResult::Ok);
    _currentDepositIndex = depositIndex;
    _timer.Start(CurrentDeposit().ReturnPeriodSeconds, 0, 0, false);
    Progress().AddGold(-CurrentDeposit().Amount);
}

void BankState::WithdrawDeposit() {
    GLH::Assert(HasDeposit());
    Progress().AddGold(CollectableGems());
    _currentDepositIndex = 0;
    _timer.Stop();
}

}  // namespace morvik
