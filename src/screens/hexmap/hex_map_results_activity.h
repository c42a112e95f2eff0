/*
 * Declares a results screen in two halves: the activity takes part in the screen stack and handles
 * leaving, while the view fills the labels and reward lists, runs the reveal and calls back to
 * close.
 */
#pragma once

#include "ui/stack/activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class AllianceManager;
class HexMapResultsViewController;
class HexMapRewardsPendingOperation;

// How the expedition went, and what it has brought. The rewards are in the state already.
class HexMapResultsActivity : public Activity {
public:
    std::string Name() const override { return "HexMapResults"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const HexMapRewardsPendingOperation& operation);
    void Enter() override;
    bool HandleBackAction() override;
    void Continue();

private:
    // Set in Prepare and used unchecked in Enter, so Prepare must come first.
    engine::Handle<HexMapResultsViewController> _view;
    engine::Handle<AllianceManager> _allianceManager;

    COMPONENT(HexMapResultsActivity, Activity)
};

class HexMapResultsViewController : public CompositeView {
public:
    // Seconds for which Continue stays disabled once the reveal begins.
    static constexpr float ActivityLeaveDelay = 1;

    void Prepare(HexMapResultsActivity& activity, const HexMapRewardsPendingOperation& operation);
    void RevealRewards();

private:
    void FinalizeAnimations();

    std::string _winSound;

    COMPONENT(HexMapResultsViewController, CompositeView)
};

}  // namespace morvik
