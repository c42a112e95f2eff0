#pragma once

#include <cstdint>
#include <vector>

#include "rules/model/base/building_state.h"

namespace morvik {

class BankDeposit {
public:
    int32_t Amount = 0;  // gems
    int32_t ReturnPeriodSeconds = 0;

    MODEL(BankDeposit)
};

class BankConfiguration {
public:
    bool Enabled = false;
    std::vector<BankDeposit> Deposits;
    std::vector<int32_t> InterestRatePerLevel;  // percent, from level 1

    static int32_t GetPaybackAmount(int32_t gems, int32_t interest) { return gems * (interest + 100) / 100; }

    MODEL(BankConfiguration)
};

// Holds one deposit of gems, and pays interest on it when it is withdrawn after its period.
class BankState : public BuildingState {
public:
    BankState() : BuildingState(BuildingType::Bank) {}

    const GameTimer& PaybackTimer() const { return _timer; }
    BankDeposit CurrentDeposit() const;  // with what was paid in
    int32_t InterestRate() const;
    bool HasDeposit() const { return _timer.Active(); }
    bool PaybackPeriodActive() const { return _timer.Ticking(); }
    int32_t CollectableGems() const;  // what a withdrawal would give now
    int32_t PaybackAmount() const;
    int32_t GetPaybackAmount(int32_t depositIndex) const;
    OperationResult CanDeposit(int32_t depositIndex) const;

    bool IsBusy() const override { return HasDeposit() || ConstructionOngoing(); }
    bool IsReadyToCollect() const override { return _timer.Finished(); }
    OperationResult CanBeUpgraded() const override;
    OperationResult CanBeConverted(bool convertToAdvanced) const override;

    void MakeDeposit(int32_t depositIndex);
    void WithdrawDeposit();

private:
    void Init(bool firstTime) override;
    const BankDeposit& DepositAt(int32_t index) const;
    OperationResult UnlessDeposit(OperationResult common) const;

    GameTimer _timer;
    int32_t _currentDepositIndex = 0;
    // What was paid in, whatever deposits new rules know. None in a state of an earlier build or another server.
    int32_t _depositedGems = 0;

    POLYMORPHIC_MODEL(BankState, BuildingState)
};

}  // namespace morvik
