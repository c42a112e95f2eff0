/*
 * Runs both sides of inviting: entering somebody's code, and sharing one's own and claiming the
 * milestone rewards. The activity's methods read the invite state and rules from the current
 * progress, send requests and then tell the view to redraw. A submitted code goes to the progress
 * manager, whose validation event leads back to RequestInviteSenderIfNeeded; that fetches the
 * inviter's name if needed and ends the waiting state. The view's update methods do nothing unless
 * the invites tab is active, which also keeps them from reading progress that may not exist.
 */
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/content/story/tutorial_steps.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "core/support/white_space.h"
#include "engine/assets/assets.h"
#include "engine/drawing/texture.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/handle.h"
#include "engine/scene/template.h"
#include "engine/scene/transform.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
#include "net/messages/player_messages.h"
#include "rules/common/entity.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/social/invites/virality_configuration.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/game_progress.h"
#include "screens/options/openers.h"
#include "screens/social/inbox/inbox_activity.h"
#include "screens/social/profile/reward_tiles.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(ViralityMilestoneEntry) = {FIELD(_claimButton),      FIELD(_title),
                                            FIELD(_itemsGrid),        FIELD(_claimedOverlay),
                                            FIELD(_dronePaintButton), INJECT(_activityManager)};

namespace {

// Replaces the first "{0}", which is three characters long: "join/{0}" with "AB12" gives
// "join/AB12". An address without the mark comes back unchanged. The address is taken by value, so
// the configuration is not altered.
std::string InviteLink(std::string url, const std::string& code) {
    const size_t place = url.find("{0}");
    return place == std::string::npos ? url : url.replace(place, 3, code);
}

}  // namespace

const ViralityState& InboxActivity::Invites() const { return *_progressManager->CurrentProgress().Virality; }

const ViralityConfiguration& InboxActivity::InviteRules() const {
    return *_progressManager->CurrentProgress().Config->Virality;
}

// ---- being invited ----

InvitationStatus InboxActivity::GetCurrentInvitationStatus() const {
    // The first match wins, so the order is the rule. Collected rewards hide every earlier stage,
    // and a valid invite outranks an attempt. A player who can no longer be invited gets
    // LevelTooHigh even if the last code was wrong; WrongInvite needs both a failed code and a
    // player who can still be invited.
    const ViralityState& invites = Invites();
    if (invites.InviteReceiverRewardsCollected()) return InvitationStatus::RewardsCollected;
    if (invites.HasValidInvite()) return InvitationStatus::ValidationSuccess;
    if (invites.InviteValidationState == InviteValidationState::Attempted) return InvitationStatus::AwaitingValidation;
    if (!invites.CanBeInvited()) return InvitationStatus::LevelTooHigh;
    return invites.InviteValidationState == InviteValidationState::InvalidCodeFailure ? InvitationStatus::WrongInvite
                                                                                      : InvitationStatus::NoInvite;
}

// Runs from Prepare and again after each code validation. Every path past the tab check ends in
// show, which is the one place that clears ValidationInProgress, so a new early return must call
// it too or the panel would keep waiting.
void InboxActivity::RequestInviteSenderIfNeeded() {
    if (!_view->HasInvitesTab()) return;
    // The handle is tested because this may run from a server reply that arrives after the screen
    // has gone.
    const auto show = [self = engine::Handle(*this)] {
        if (!self) return;
        self->ValidationInProgress = false;
        self->_view->UpdateInviteReceiverStatus(self->_inviteSenderUserNameThisSession.value_or(""));
    };
    // No request is needed when the name is already known or there is no valid invite to name; the
    // panel is then redrawn at once.
    if (_inviteSenderUserNameThisSession || !Invites().HasValidInvite()) return show();
    // Draws the panel without a name for the time until the reply comes.
    _view->UpdateInviteReceiverStatus("");
    _serverConnector->SendMainServiceRequest<GetInviteSenderUserNameResponse>(
        GetInviteSenderUserNameRequest(),
        [self = engine::Handle(*this), show](const GetInviteSenderUserNameResponse& response) {
            // The name must be stored before show reads it. The failure handler stores nothing, so
            // a later call asks again.
            if (self) self->_inviteSenderUserNameThisSession = response.UserName;
            show();
        },
        [show](const std::string&) { show(); });
}

void InboxActivity::ValidateInviteCode(std::string inviteCode) {
    // A pasted link works like its code, and so does the whole message, which ends with it.
    const std::string prefix = InviteLink(InviteRules().InviteUrl, "");
    // An empty prefix must be skipped: rfind would match it at the very end and the erase below
    // would remove the whole text. The last match is used because the link closes the message. In
    // "Play with me: join/AB12" the prefix "join/" is found at 14, so 19 characters go and "AB12"
    // is left.
    const size_t at = prefix.empty() ? std::string::npos : inviteCode.rfind(prefix);
    if (at != std::string::npos) inviteCode.erase(0, at + prefix.size());
    inviteCode = WithoutOuterWhiteSpace(inviteCode);
    // The flag is set and drawn before the code is handed over, so that an outcome reported during
    // the call would clear it rather than be overwritten.
    ValidationInProgress = true;
    _view->UpdateManualInviteValidationObjects();
    _progressManager->ValidateInviteCode(inviteCode, true);
    Logging::LogInfo("Submitting invite code: " + inviteCode);
}

// ---- inviting ----

void InboxActivity::ShareInviteLink() {
    // The invite button has its handler even when the player cannot invite yet, and this is where
    // such a tap is answered, with the level that is required.
    if (!Invites().CanInvite()) {
        return ShowInviteErrorDialog(
            Manager(), "virality.dialog.invite.locked", "virality.dialog.invite.locked.title",
            {"virality.dialog.invite.locked.requirement", InviteRules().PlayerCanInviteAtXpLevel}, {});
    }
    // The code comes from the server, so sharing starts only in the reply. The address is copied
    // into the handler because the reply comes later, and the error handler tests its handle to
    // the activity manager for the same reason.
    _serverConnector->SendMainServiceRequest<GenerateFriendCodeResponse>(
        GenerateFriendCodeRequest(),
        [url = InviteRules().InviteUrl](const GenerateFriendCodeResponse& response) {
            engine::Services::Current().Sharing->Share(Language::GetFormattedText(
                "virality.invite_friend.share.message", {L(response.Code), L(InviteLink(url, response.Code))}));
        },
        [screens = _activityManager](const std::string& error) {
            if (screens) screens->ShowLightweightError(error);
        });
}

void InboxActivity::ClaimInviteSenderReward() {
    // The claim names no milestone, which is why UpdateInviteMilestones offers it on one row at a
    // time. The refresh follows the claim so that it reads the state the claim left behind.
    _progressManager->ClaimInviteSenderReward();
    _view->UpdateInviteMilestones();
}

void InboxActivity::CheckTutorials() {
    // Does nothing unless this screen is the active one, so a tutorial step is not forced on a
    // screen that is not in use.
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tutorial = TutorialTracker::Get();
    // With no step running, input is given back. A step that is neither of the two below belongs
    // elsewhere and is left alone.
    if (!tutorial.ActiveStep()) return Manager().AllowUserInput();
    if (tutorial.IsAt(TutorialSteps::InviteAFriendUnlockedOpenInvites)) {
        tutorial.ForceStepTap(_view->InvitesTab(), ArrowPosition::Down);
    } else if (tutorial.IsAt(TutorialSteps::InviteAFriendUnlockedRewardsForYou)) {
        Manager().ShowMessageBox(tutorial.StepCompleter(), tutorial.ActiveStepText(), engine::Alignment::MiddleCenter,
                                 nullptr, engine::Alignment::MiddleCenter, false);
    }
}

// ---- the panel ----

bool InboxViewController::HasInvitesTab() const { return _invitesTab->Owner().Active(); }

engine::Transform& InboxViewController::InvitesTab() const { return _invitesTab->Transform(); }

void InboxViewController::PrepareInvitePanel() {
    const ViralityConfiguration& rules = _activity->InviteRules();
    // Read once per Prepare: the inviter and invitee halves exclude each other and do not swap
    // until the screen is prepared again.
    const bool canInvite = _activity->Invites().CanInvite();
    _invitee->SetActive(!canInvite);
    _inviter->SetActive(canInvite);
    _inviteButton->SetStyle(canInvite ? ButtonStyle::Highlighted : ButtonStyle::GreyedOut);
    _inviteButton->SetContents({"button.invite", engine::Assets::Load<engine::Sprite>("icon_friends")});
    _inviteButton->OnClick = [this] { _activity->ShareInviteLink(); };
    _submitButton->OnClick = [this] { _activity->ValidateInviteCode(_codeInput->Text()); };
    _levelRequirement->Owner().SetActive(!canInvite);
    _levelRequirement->SetKey("inbox.invites.level_requirement", rules.PlayerCanInviteAtXpLevel);
    const TextKey explanation = TextKey::Format("inbox.invites.info_text", rules.InviteSenderRewardClaimedAtXpLevel,
                                                rules.InviteReceiverRewardClaimedAtXpLevel);
    for (const auto& button : _infoButtons) {
        // Each handler keeps its own copy of the button handle, since the box is placed at that
        // button, and of the text, which is local to this method.
        button->OnClick = [this, button, explanation] {
            _activity->Manager().ShowInformationBox("inbox.invites.title", explanation, button->Transform());
        };
    }
}

void InboxViewController::UpdateInviteReceiverStatus(const std::string& inviteSenderUserName) {
    if (!HasInvitesTab()) return;
    using enum InvitationStatus;
    const ViralityConfiguration& rules = _activity->InviteRules();
    const InvitationStatus status = _activity->GetCurrentInvitationStatus();
    // A wrong code hides the reward only if it was typed in by hand, as ManualValidation records;
    // otherwise the reward stays visible beside the error.
    _inviteeReward->SetActive((status == WrongInvite && !_activity->Invites().ManualValidation) ||
                              status == ValidationSuccess || status == RewardsCollected);
    _collectedOverlay->SetActive(status == RewardsCollected);
    UpdateManualInviteValidationObjects();
    // Asks for the range 0 to 0, the entry for the invited player. The milestone list leaves out
    // entries below 1 for the same reason.
    RewardTiles::Fill(*_inviteeRewardItems, ViralityConfiguration::GetRewardsFromConfiguration(
                                                rules.GetFirstRewardConfigurationForRange(0, 0, true)));
    _levelToCollect->SetKey("inbox.invites.receiver.xp_to_collect_rewards", rules.InviteReceiverRewardClaimedAtXpLevel);
    _levelToUnlock->SetKey("inbox.invites.receiver.xp_to_unlock_invites_description", rules.PlayerCanInviteAtXpLevel);
    // Two texts hang on each status: this key, and the same key with ".description" added.
    const std::string key = "virality.invite_receiver.status." + Language::Lower(status);
    _status->SetKey(key);
    // The name was chosen by another player, so its markup is disabled before it goes into a
    // formatted text.
    _statusDescription->SetFormatKey(key + ".description", L(DisableMarkup(inviteSenderUserName)),
                                     rules.InviteReceiverRewardClaimedAtXpLevel,
                                     rules.InviteSenderRewardClaimedAtXpLevel, rules.PlayerCanInviteAtXpLevel);
}

void InboxViewController::UpdateManualInviteValidationObjects() {
    if (!HasInvitesTab()) return;
    const bool validating = _activity->ValidationInProgress;
    // The field is offered only to a player who can still be invited and has no valid invite yet,
    // so it goes away once a code is accepted.
    _codeArea->SetActive(_activity->Invites().CanBeInvited() && !_activity->Invites().HasValidInvite());
    _validating->SetActive(validating);
    // OnFrame sets this again while the invites content is active and also requires some text in
    // the field; a change to the condition belongs in both places.
    _submitButton->SetInteractable(!validating);
    _submitButton->SetContents({validating ? "" : "inbox.invites.submit"});
}

void InboxViewController::UpdateInviteMilestones() {
    if (!HasInvitesTab()) return;
    const ViralityState& invites = _activity->Invites();
    const ViralityConfiguration& rules = _activity->InviteRules();
    _totalInvites->SetKey("virality.milestone.total_successful_invites", invites.InviteSenderSuccessfulInvitesCount());
    _totalInvitesDisclaimer->SetKey("virality.milestone.total_successful_invites.disclaimer",
                                    rules.InviteSenderRewardClaimedAtXpLevel);
    _invitesTab->Indicator().SetCount(invites.UnclaimedInviteSenderRewardsCount());

    MilestoneList::Configurations rows;
    bool claimOffered = false;
    for (const ViralityRewardConfiguration& reward : rules.MilestoneRewards) {
        if (reward.InvitesRequired < 1) continue;
        ViralityMilestoneRow row{reward, invites.IsInviteSenderRewardAlreadyClaimed(reward.InvitesRequired), {}};
        // The exchange runs only for a claimable reward, so rows that cannot be claimed do not use
        // up the single offer. If milestones 3 and 5 are both claimable, 3 gets the handler and 5
        // stays without one until the next refresh.
        if (invites.CanClaimInviteSenderReward(reward.InvitesRequired) && !std::exchange(claimOffered, true))
            row.OnClaim = [this] { _activity->ClaimInviteSenderReward(); };
        rows.emplace_back(std::to_string(reward.InvitesRequired), std::move(row));
    }
    if (_milestones) return _milestones->UpdateConfigurations(rows);
    _milestones = std::make_unique<MilestoneList>(rows, _milestoneTemplate->Root(), *_milestonesScroll,
                                                  *_milestonesScroll->Content);
}

void ViralityMilestoneEntry::SetConfiguration(const ViralityMilestoneRow& row) {
    constexpr int32_t InvitesForDronePaint = 3;
    _title->SetKey("virality.milestone.title.friends", row.Reward.InvitesRequired);
    _title->Owner().SetActive(!row.OnClaim);
    _claimButton->Owner().SetActive(bool(row.OnClaim));
    // Assigned even when empty, so that a reused row does not keep the claim handler of the
    // milestone it showed before.
    _claimButton->OnClick = row.OnClaim;
    _claimedOverlay->SetActive(row.Claimed);

    std::vector<EntityIdWithAmount> rewards = row.Reward.Contents;
    // Works on a copy of the contents, so putting the currency first does not change the
    // configured reward.
    rewards.insert(rewards.begin(), {EntityType::Gold, {}, row.Reward.Gems});
    RewardTiles::Fill(*_itemsGrid, rewards);
    // Only the milestone at 3 invites gets the extra button, which goes into the grid after the
    // reward tiles. Its handler is stored in the button it refers to, so the captured reference
    // does not outlive it.
    if (row.Reward.InvitesRequired != InvitesForDronePaint) return;
    CustomButton& paint = _dronePaintButton->Instantiate<CustomButton>(_itemsGrid.Get());
    paint.OnClick = [this, &paint] {
        _activityManager->ShowInformationBox("items.custom_title.vip_drone", "items.custom_description.vip_drone",
                                             paint.Transform());
    };
}

}  // namespace morvik
