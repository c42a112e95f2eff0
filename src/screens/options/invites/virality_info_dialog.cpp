/*
 * Shows the messages about invites in one dialog with several forms: an error, news with a level,
 * or a gift. Each opener makes the dialog, has a Configure method fill it and then shows it under
 * its title. The gift form is told apart by its items: when they are present, OnEnabled holds the
 * resources back from the visible progress and plays the rewards, and OnDisabled releases them.
 */
#include "screens/options/invites/virality_info_dialog.h"

#include "client/content/story/tutorial_steps.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/inject.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/social/invites/virality_configuration.h"
#include "screens/options/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ViralityInfoDialog) = {
    FIELD(_messageText),         FIELD(_button),      FIELD(_errorImage), FIELD(_rewardImages),
    FIELD(_rewardListContainer), FIELD(_rewardsList), FIELD(_winSound),   INJECT(_progressManager),
    INJECT(_activityManager),
};

// ---- its four forms ----

void ShowInviteErrorDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& titleKey,
                           const TextKey& messageKey, std::function<void()> onConfirmed) {
    ViralityInfoDialog& dialog = screens.MakeDialog<ViralityInfoDialog>();
    dialog.ConfigureError(trackingId, messageKey, std::move(onConfirmed));
    screens.ShowDialogWithoutButtons(titleKey, dialog, DialogType::DecisionNeeded);
}

// The error form for players below the level at which they can invite; the level goes into the
// message, and nothing follows the confirmation.
void ShowInviteErrorDialog(ActivityManager& screens) {
    const int32_t level = screens.Configurations().LogicConfiguration()->Virality->PlayerCanInviteAtXpLevel;
    ShowInviteErrorDialog(screens, "virality.dialog.invite.locked", "virality.dialog.invite.locked.title",
                          {"virality.dialog.invite.locked.requirement", level}, {});
}

void ShowValidInviteDetectedDialog(ActivityManager& screens, const std::string& inviteSenderUserName) {
    const int32_t level = screens.Configurations().LogicConfiguration()->Virality->InviteReceiverRewardClaimedAtXpLevel;
    ViralityInfoDialog& dialog = screens.MakeDialog<ViralityInfoDialog>();
    dialog.ConfigureNews(
        "ViralityFriendInviteDetected",
        TextKey::Format("virality.dialog.invited.message", L(DisableMarkup(inviteSenderUserName)), level),
        "virality.dialog.invited.confirm.button");
    screens.ShowDialogWithoutButtons("virality.dialog.invited.title", dialog, DialogType::DecisionNeeded);
}

void ShowInvitesUnlockedDialog(ActivityManager& screens) {
    // The level announced here is the one at which an invited friend's reward can be claimed, not
    // the one that unlocks inviting.
    const int32_t level = screens.Configurations().LogicConfiguration()->Virality->InviteReceiverRewardClaimedAtXpLevel;
    ViralityInfoDialog& dialog = screens.MakeDialog<ViralityInfoDialog>();
    dialog.ConfigureNews("ViralityAdvert", {"virality.dialog.unlocked.message", level}, "common.ok");
    screens.ShowDialogWithoutButtons("virality.dialog.unlocked.title", dialog, DialogType::DecisionNeeded);
}

void ShowInviteReceiverRewardDialog(ActivityManager& screens, const std::vector<EntityIdWithAmount>& entities) {
    ViralityInfoDialog& dialog = screens.MakeDialog<ViralityInfoDialog>();
    dialog.ConfigureReward(entities);
    screens.ShowDialogWithoutButtons("virality.claimed.invite_receiver.reward.title", dialog,
                                     DialogType::DecisionNeeded);
}

void ViralityInfoDialog::ConfigureError(std::string trackingId, const TextKey& message,
                                        std::function<void()> onConfirmed) {
    // The id is a member because this one class serves several messages, each tracked under its
    // own name.
    _trackingId = std::move(trackingId);
    _messageText->SetKey(message);
    _errorImage->SetActive(true);
    SetButton("common.ok", std::move(onConfirmed));
}

void ViralityInfoDialog::ConfigureNews(std::string trackingId, const TextKey& message, const char* buttonKey) {
    _trackingId = std::move(trackingId);
    _messageText->SetKey(message);
    _rewardImages->SetActive(true);
    SetButton(buttonKey, {});
}

void ViralityInfoDialog::ConfigureReward(std::vector<EntityIdWithAmount> items) {
    _trackingId = "InviteReceiverReward";
    // Must be set before OnEnabled runs, which does nothing while the list is empty.
    _items = std::move(items);
    _messageText->Owner().SetActive(false);
    _rewardListContainer->SetActive(true);
    _button->SetStyle(ButtonStyle::Claim);
    // The button closes the dialog and plays a sound; it sends no claim to the server.
    SetButton("common.claim", [] { ZorAudio::PlaySound("ui_collect_valuable"); });
}

void ViralityInfoDialog::SetButton(const char* key, std::function<void()> afterClosing) {
    _button->SetContents({key});
    // The action is handed to Close instead of being called here, so the dialog can be closed
    // first. Error forms pass the caller's action, news an empty one.
    _button->OnClick = [this, afterClosing = std::move(afterClosing)] { Close(afterClosing); };
}

// ---- the gift ----

void ViralityInfoDialog::OnEnabled() {
    // Error and news forms carry no items and need none of this.
    if (_items.empty()) return;
    // Done before the animation starts, so that the totals on display do not already contain the
    // gift.
    HoldBackResources();
    // Up to four rewards are centered; from five on they are not.
    _rewardsList->Centered = _items.size() < 5;
    _rewardsList->InitRewards(_items);
    _rewardsList->AnimateRewards();
    ZorAudio::PlaySound(_winSound);
}

void ViralityInfoDialog::HoldBackResources() {
    VisibleProgress& visible = _progressManager->VisibleProgress();
    for (const auto& [type, amount] : CommonUtils::ExtractResourceRewards(_items)) {
        // Gold is reserved through the gem slot. A gift of 100 gold and 50 food reserves 100 there
        // and 50 as food; types other than these three are not held back.
        if (type == ResourceType::Gold) visible.GetGemReserveSlot(amount);
        if (type == ResourceType::Food) visible.GetFoodReserveSlot(amount);
        if (type == ResourceType::Iron) visible.GetIronReserveSlot(amount);
    }
}

void ViralityInfoDialog::OnDisabled() {
    // The same test for items as in OnEnabled, so forms that held nothing back release nothing.
    // The manager is checked because its handle may be empty by the time the dialog goes.
    if (!_items.empty() && _progressManager) _progressManager->VisibleProgress().ReleaseAll();
}

void ViralityInfoDialog::CheckTutorials() {
    TutorialTracker& tutorial = TutorialTracker::Get();
    // Without an active step, input is simply allowed. At the start of the invite lesson the
    // player is led to this dialog's button; during other steps nothing is done here.
    if (!tutorial.ActiveStep()) return _activityManager->AllowUserInput();
    if (tutorial.IsAt(TutorialSteps::InviteAFriendUnlockedTutorialStart))
        tutorial.ForceStepTap(_button->Transform(), ArrowPosition::Down);
}

}  // namespace morvik
