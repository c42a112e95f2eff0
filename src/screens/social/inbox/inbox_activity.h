/*
 * Declares the inbox screen as an activity that answers questions about mail and invites, and a
 * view controller that lays the answers out. The view holds a handle to the activity and calls it
 * for data and on taps, while the activity tells the view when to refresh. Both scroll lists work
 * alike: a plain configuration struct describes a row, and a pooled entry component is filled from
 * it. The activity's Prepare must run before Enter, because it creates the view that Enter uses.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/transform.h"
#include "rules/social/inbox/mail.h"
#include "rules/social/invites/virality_configuration.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace engine {
class Image;
class ScrollView;
}  // namespace engine
class ActivityLayout;
class ActivityManager;
class CustomButton;
class GameProgressManager;
class GenericButton;
class ServerConnector;
class StyledText;
class TabButton;
class Tabs;
class ViralityConfiguration;
class ViralityState;
class ZorInputField;

class InboxViewController;

// The status also becomes part of a text key in UpdateInviteReceiverStatus, so a new or renamed
// value needs matching status and description texts.
MORVIK_ENUM(InvitationStatus, NoInvite, WrongInvite, LevelTooHigh, AwaitingValidation, ValidationSuccess,
            RewardsCollected)

// Mail, invites, and where else the game is at home.
class InboxActivity : public Activity, public ITutorialHandler {
public:
    using Mails = std::vector<std::shared_ptr<const Mail>>;

    bool ReadOnlyMode = false;  // for one who cannot play: there may be no state at all then
    // Mail that is not in the stored inbox. It is merged into the list by time, and each one adds
    // to the unread count.
    Mails AdditionalMails;
    // Raised by ValidateInviteCode and lowered once RequestInviteSenderIfNeeded has its outcome,
    // including a failed name request. While it is set the code cannot be submitted.
    bool ValidationInProgress = false;

    std::string Name() const override { return "Inbox"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }

    void Prepare(TabType initialTab, bool readOnlyMode, Mails additionalMails);
    void Enter() override;
    void Resume() override;
    void Leave() override;

    // ---- mail (inbox_activity.cpp) ----

    static bool MailSupported(const Mail& mail);
    Mails SortedMails() const;  // the newest first, below the support desk's entry
    int32_t UnreadCount() const;
    // The result is treated as seconds left, not as a point in time.
    int64_t GetMailExpirationTime(const Mail& mail) const;
    void OpenMessage(const Mail& mail);

    // ---- invites (inbox_invites.cpp) ----

    const ViralityState& Invites() const;
    // Reads through the current progress, so call it only when there is a valid one; Invites has
    // the same need.
    const ViralityConfiguration& InviteRules() const;
    InvitationStatus GetCurrentInvitationStatus() const;
    void ValidateInviteCode(std::string inviteCode);
    void ShareInviteLink();
    void ClaimInviteSenderReward();
    void CheckTutorials() override;

private:
    void RequestInviteSenderIfNeeded();

    engine::Handle<InboxViewController> _view;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ServerConnector> _serverConnector;
    // Unset means that no answer has arrived yet, so the server may still be asked. Any answer,
    // even an empty name, stops further requests.
    std::optional<std::string> _inviteSenderUserNameThisSession;
    // Filled in Enter and cleared in Leave; the handlers in it capture this.
    std::vector<Subscription> _subscriptions;

    COMPONENT(InboxActivity, Activity)
};

// Copied into the row's tap handler. The shared pointer keeps the mail alive there, even after the
// inbox has dropped it.
struct InboxEntryConfiguration {
    std::shared_ptr<const morvik::Mail> Mail;
    engine::Handle<InboxActivity> Activity;
};

class InboxEntry : public engine::Component, public IScrollListItem<InboxEntryConfiguration> {
public:
    // One day in seconds; less than this colours the remaining time as urgent.
    static constexpr int64_t ShortExpirationTime = 86400;

    int32_t Spacing() const override { return 50; }
    int32_t Height(const InboxEntryConfiguration&) override { return 270; }
    void SetConfiguration(const InboxEntryConfiguration& config) override;

private:
    engine::Handle<engine::Image> _icon;
    engine::Handle<StyledText> _title, _body, _timeStamp, _sender;
    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Object> _newLabel;

    COMPONENT(InboxEntry, engine::Component)
};

// Holds a copy of the reward, so a row does not depend on the configuration staying in place.
struct ViralityMilestoneRow {
    ViralityRewardConfiguration Reward;
    bool Claimed = false;
    // An empty function also steers the layout: the row then shows its title in place of the claim
    // button.
    std::function<void()> OnClaim;  // of the one row that offers it
};

class ViralityMilestoneEntry : public ZorBehaviour, public IScrollListItem<ViralityMilestoneRow> {
public:
    int32_t Spacing() const override { return 30; }
    int32_t Height(const ViralityMilestoneRow&) override { return 210; }
    // Must set every part of the row both ways, since a pooled entry may have shown another
    // milestone before.
    void SetConfiguration(const ViralityMilestoneRow& row) override;

private:
    engine::Handle<CustomButton> _claimButton;
    engine::Handle<StyledText> _title;
    engine::Handle<engine::Object> _itemsGrid, _claimedOverlay;
    TemplateRef _dronePaintButton;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(ViralityMilestoneEntry, ZorBehaviour)
};

class InboxViewController : public engine::Component {
public:
    void Prepare(InboxActivity& activity, TabType initialTab, bool socialTabEnabled);
    // Call after Prepare, which chooses the tab that this selects.
    void Show();
    void UpdateMessageHistory();

    // These do nothing while there is no tab for invites.
    void UpdateInviteMilestones();
    void UpdateInviteReceiverStatus(const std::string& inviteSenderUserName);
    void UpdateManualInviteValidationObjects();
    // The active state of the tab button is the single record of whether invites are offered;
    // Prepare sets it and the invite methods test it.
    bool HasInvitesTab() const;
    engine::Transform& InvitesTab() const;

    void OnFrame() override;

private:
    using MailList = PooledScroll<InboxEntryConfiguration, InboxEntry>;
    using MilestoneList = PooledScroll<ViralityMilestoneRow, ViralityMilestoneEntry>;

    void OnTabSwitched(TabType tab);
    void PrepareInvitePanel();

    engine::Handle<InboxActivity> _activity;
    engine::Handle<ActivityLayout> _layout;
    engine::Handle<Tabs> _tabs;
    engine::Handle<TabButton> _messagesTab, _invitesTab, _socialTab;
    engine::Handle<engine::Object> _messagesContent, _invitesContent, _socialContent, _noMail;
    engine::Handle<engine::ScrollView> _messagesScroll, _milestonesScroll;
    TemplateRef _entryTemplate, _milestoneTemplate;
    std::vector<engine::Handle<CustomButton>> _socialButtons;

    engine::Handle<engine::Object> _invitee, _inviter, _inviteeReward, _inviteeRewardItems, _collectedOverlay;
    engine::Handle<engine::Object> _codeArea, _validating;
    engine::Handle<GenericButton> _inviteButton, _submitButton;
    std::vector<engine::Handle<CustomButton>> _infoButtons;
    engine::Handle<StyledText> _levelRequirement, _totalInvites, _totalInvitesDisclaimer, _status, _statusDescription;
    engine::Handle<StyledText> _levelToCollect, _levelToUnlock;
    engine::Handle<ZorInputField> _codeInput;

    // Both lists are created by their first update call and then reused; _milestones stays null
    // without an invites tab.
    std::unique_ptr<MailList> _messages;
    std::unique_ptr<MilestoneList> _milestones;
    TabType _initialTab = TabType::InboxMessages;
    // Holding this keeps the tab listener connected; assigning a new one in Prepare replaces the
    // old.
    Subscription _tabSwitches;

    COMPONENT(InboxViewController, engine::Component)
};

void RegisterInboxTypes();

}  // namespace morvik
