/*
 * Asks the player for a rating and passes the answer to the platform's rating service. PromptIfDue
 * asks the service for a prompt, the subscription from ListenForPrompt turns that prompt into this
 * screen, and the view's buttons lead to one of three outcomes: later, rate now, or decline and
 * write feedback.
 */
#include "screens/options/rating/rate_us_activity.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/common_utils.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/scene/field_types.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/options/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(RateUsView) = {FIELD(_closeButton), FIELD(_lowRatingButton), FIELD(_highRatingButton), FIELD(_frame)};
COMPONENT_FIELDS(RateUsActivity) = {};

namespace {
engine::RatingService& Rating() { return *engine::Services::Current().Rating; }
}  // namespace

void RegisterRatingTypes() {
    engine::ComponentType::Register<RateUsView>();
    ScreenTable::AddScreen<RateUsActivity>();
}

void StartRateUsActivity(ActivityManager& screens) {
    RateUsActivity& screen = screens.Screen<RateUsActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(); });
}

// The caller has to keep the returned subscription, as the prompt opens the screen only while it
// lasts. The manager is captured by reference and must outlive it.
Subscription RateUsActivity::ListenForPrompt(ActivityManager& manager) {
    return Rating().PromptWanted.Subscribe([&manager] {
        // A prompt that arrives while the screen is already in use is dropped, so it is not pushed
        // twice.
        if (manager.Screen<RateUsActivity>().Status == ActivityStatus::Inactive) StartRateUsActivity(manager);
    });
}

void RateUsActivity::PromptIfDue(ActivityManager& manager) {
    if (FeatureStatus::Tutorial().StepActive) return;
    const int64_t played = GameTime::ServerTimeSeconds() - manager.ProgressManager().CurrentProgress().StartTime;
    // Both sides are in seconds. At 1209599 played seconds the question is still allowed; at
    // 1209600, which is 14 times 86400, it is not. The service is asked second, so its own
    // schedule applies within that window.
    if (played <= LastSecondToAsk && Rating().PromptDue()) Rating().PromptWhenOnline();
}

void RateUsActivity::Prepare() {
    InstantiateView(_view);
    _view->Prepare(*this);
}

// Going back counts as postponing, the same as the close button. Returning true marks the action
// as handled.
bool RateUsActivity::HandleBackAction() {
    Dismiss();
    return true;
}

void RateUsActivity::Dismiss() {
    Close([] { Rating().RemindLater(); });
}

void RateUsActivity::RateHigh() {
    Close([] { Rating().RateNow(); });
}

void RateUsActivity::RateLow() {
    // One recorded transaction is enough to change the subject line.
    const bool hasPaid = Manager().ProgressManager().CurrentProgress().Shop->Transactions.Count() > 0;
    // With device id 42 the subject reads "Active player feedback (#42)" for a paying player.
    const std::string subject =
        (hasPaid ? "Active player feedback (#" : "Feedback to developers (#") + Manager().Connector().DeviceId() + ")";
    // Closing is chained: first the dialog, then this screen, then the mail. The subject is copied
    // into each lambda because this method has returned by then.
    const auto closeBothAndWrite = Manager().CloseThen(
        [this, subject] { Close([subject] { CommonUtils::SendEmail(FeedbackAddress, subject); }); });
    const auto giveFeedback = [closeBothAndWrite] {
        // The refusal is recorded when the feedback button is pressed, not when the low rating is
        // tapped.
        Rating().Decline();
        closeBothAndWrite();
    };
    Manager().ShowSimpleDialog("RatingFeedback", "dialog.feedback.title", "dialog.feedback.message", DialogType::Normal,
                               {{"button.feedback", giveFeedback}});
}

// The handlers read _activity at the moment of the tap, so they may be wired before Prepare has
// set it.
void RateUsView::OnEnabled() {
    _closeButton->OnClick = [this] { _activity->Dismiss(); };
    _lowRatingButton->OnClick = [this] { _activity->RateLow(); };
    _highRatingButton->OnClick = [this] { _activity->RateHigh(); };
    CommonUtils::RevealFrame(*this, *_frame);
}

}  // namespace morvik
