/*
 * Declares the bank screen and the view whose widgets it drives. The activity holds only what the
 * screen itself needs, namely the chosen deposit and whether a countdown is shown; the deposit
 * itself is read from the player's progress.
 */
#pragma once

#include "ui/stack/activity.h"

namespace morvik {

namespace engine {
class Image;
}
class ActivityLayout;
class BankState;
class GenericButton;
class StyledText;

class BankViewController : public engine::Component {
public:
    engine::Handle<ActivityLayout> Layout;
    engine::Handle<engine::Image> Picture;
    engine::Handle<GenericButton> Minus, Plus, Deposit, CollectButton;
    engine::Handle<StyledText> CurrentDepositAmount, CurrentDepositLabel, TimerText, Interest, PotentialReturn,
        ReturnPeriod;
    engine::Handle<engine::Object> CurrentDepositIcon, PotentialReturnIcon;

    COMPONENT(BankViewController, engine::Component)
};

// Deposits gems for a while, and gives them back with interest; or sooner, without.
class BankActivity : public Activity {
public:
    std::string Name() const override { return "Bank"; }
    bool IsFullScreen() const override { return true; }
    void Enter() override;
    void Leave() override;
    // Rebuilds everything, so a choice in progress falls back to the first deposit.
    void TakeNewRules() override { SetLayout(); }

private:
    const BankState& Bank();
    void SetLayout();
    void UpdateTimer();
    void Select(int32_t depositIndex);
    void TryMakeDeposit(int32_t depositIndex, bool confirmed);
    void CollectGems();
    void Withdraw();

    engine::Handle<BankViewController> _view;
    int32_t _selectedDepositIndex = 0;
    // What the screen shows, not what the bank says; the tick compares the two to notice the end
    // of the period.
    bool _showingActivePaybackPeriod = false;
    Subscription _tick;

    COMPONENT(BankActivity, Activity)
};

}  // namespace morvik
