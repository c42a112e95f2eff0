#pragma once

#include <string>

#include "ui/stack/activity.h"

namespace morvik {

class CustomButton;
class DialogFrame;
class RateUsActivity;

class RateUsView : public engine::Component {
public:
    void Prepare(RateUsActivity& activity) { _activity = &activity; }

protected:
    void OnEnabled() override;

private:
    engine::Handle<CustomButton> _closeButton, _lowRatingButton, _highRatingButton;
    engine::Handle<DialogFrame> _frame;
    engine::Handle<RateUsActivity> _activity;

    COMPONENT(RateUsView, engine::Component)
};

// Asks a new player who has just won how he likes the game: a happy one goes on to the store, another may write to us.
// The platform's rating service decides when, and remembers the answer.
class RateUsActivity : public Activity {
public:
    static constexpr int64_t LastSecondToAsk = 1209599;  // of the first two weeks
    static constexpr const char* FeedbackAddress = "feedback@morvik.example";

    // For the map after a victory. While the subscription lasts, the service's prompt opens this screen.
    static Subscription ListenForPrompt(ActivityManager& manager);
    static void PromptIfDue(ActivityManager& manager);

    std::string Name() const override { return "RateUsActivity"; }
    bool IsFullScreen() const override { return false; }
    bool HandleBackAction() override;

    void Prepare();
    void Dismiss();
    void RateHigh();
    void RateLow();

private:
    engine::Handle<RateUsView> _view;

    COMPONENT(RateUsActivity, Activity)
};

void RegisterRatingTypes();

}  // namespace morvik
