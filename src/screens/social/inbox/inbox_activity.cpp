/*
 * Shows the player's inbox and keeps it current while it is open. A start function pushes the
 * activity, whose Prepare stores the mode and extra mail before the view is built from them. Enter
 * subscribes to progress and support events, and their handlers ask the view to rebuild its rows
 * or invite figures; Leave drops those subscriptions. Mail flows from the stored inbox and
 * AdditionalMails through SortedMails into pooled rows, and a tapped row hands its mail back to
 * OpenMessage. The view pulls its data from the activity, so the activity's fields must be set
 * first.
 */
#include "screens/social/inbox/inbox_activity.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "client/services/app_flow.h"
#include "client/services/common_utils.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/fields.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/inbox/mail.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/options/accounts/social_client_configuration.h"
#include "screens/social/inbox/openers.h"
#include "screens/social/inbox/read_mail_dialog.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(InboxActivity) = {INJECT(_progressManager), INJECT(_serverConnector)};
COMPONENT_FIELDS(InboxEntry) = {FIELD(_icon),   FIELD(_title),  FIELD(_body),    FIELD(_timeStamp),
                                FIELD(_sender), FIELD(_button), FIELD(_newLabel)};
// _activity, _messages, _milestones, _initialTab and _tabSwitches are left out of this list
// because Prepare and the update methods set them in code.
COMPONENT_FIELDS(InboxViewController) = {
    FIELD(_layout),
    FIELD(_tabs),
    FIELD(_messagesTab),
    FIELD(_invitesTab),
    FIELD(_socialTab),
    FIELD(_messagesContent),
    FIELD(_invitesContent),
    FIELD(_socialContent),
    FIELD(_noMail),
    FIELD(_messagesScroll),
    FIELD(_milestonesScroll),
    FIELD(_entryTemplate),
    FIELD(_milestoneTemplate),
    FIELD(_socialButtons),
    FIELD(_invitee),
    FIELD(_inviter),
    FIELD(_inviteeReward),
    FIELD(_inviteeRewardItems),
    FIELD(_collectedOverlay),
    FIELD(_codeArea),
    FIELD(_validating),
    FIELD(_inviteButton),
    FIELD(_submitButton),
    FIELD(_infoButtons),
    FIELD(_levelRequirement),
    FIELD(_totalInvites),
    FIELD(_totalInvitesDisclaimer),
    FIELD(_status),
    FIELD(_statusDescription),
    FIELD(_levelToCollect),
    FIELD(_levelToUnlock),
    FIELD(_codeInput),
};

void RegisterInboxTypes() {
    engine::ComponentType::Register<InboxEntry>();
    engine::ComponentType::Register<InboxViewController>();
    engine::ComponentType::Register<ViralityMilestoneEntry>();
    ScreenTable::AddScreen<InboxActivity>();
    ScreenTable::AddDialog<ReadMailDialog>();
    // The ban flow reaches the inbox through this hook, so it opens in read-only mode, with no
    // extra mail, and does not depend on invite state.
    AppFlow::OpenInboxWhileBanned = [] {
        StartInboxActivityReadOnly(Registry::GetOnlyIfNoOtherWay<ActivityManager>(), {});
    };
}

// ---- moves ----

void StartInboxActivity(ActivityManager& screens, TabType initialTab) {
    InboxActivity& screen = screens.Screen<InboxActivity>();
    // The callback captures locals by reference, so it relies on PushActivity running it before
    // this function returns. A deferred call would need copies.
    screens.PushActivity(screen, [&] { screen.Prepare(initialTab, false, {}); });
}

void StartInboxActivityReadOnly(ActivityManager& screens,
                                const std::vector<std::shared_ptr<const Mail>>& additionalMails) {
    InboxActivity& screen = screens.Screen<InboxActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(TabType::InboxMessages, true, additionalMails); });
}

// The order matters: the view reads ReadOnlyMode and AdditionalMails while it prepares, and the
// invite request at the end first asks the view whether its invites tab is active, which the
// view's Prepare decides.
void InboxActivity::Prepare(TabType initialTab, bool readOnlyMode, Mails additionalMails) {
    ReadOnlyMode = readOnlyMode;
    AdditionalMails = std::move(additionalMails);
    InstantiateView(_view);
    _view->Prepare(*this, initialTab, Manager().Configurations().ClientConfiguration()->SocialMediaTabEnabled);
    RequestInviteSenderIfNeeded();
}

void InboxActivity::Enter() {
    // Each subscription is kept in one list, so that Leave can end them together; the handlers
    // capture this and use _view, so they must not be dropped into a temporary.
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    const auto listMail = [this] { _view->UpdateMessageHistory(); };
    keep(_progressManager->PendingOperationApplied.Subscribe([this](const PendingOperation& operation) {
        // An invite result changes only the milestone figures and an incoming mail only the
        // message list, so each operation refreshes just its own part.
        if (operation.OperationType() == PendingOperationType::SuccessfulInviteResult) _view->UpdateInviteMilestones();
        if (operation.OperationType() == PendingOperationType::IncomingMail) _view->UpdateMessageHistory();
    }));
    keep(_progressManager->OnInboxChanged.Subscribe(listMail));
    keep(FeatureStatus::UnreadSupportMessagesChanged.Subscribe(listMail));
    keep(_progressManager->OnInviteCodeValidation.Subscribe([this] { RequestInviteSenderIfNeeded(); }));
    Activity::Enter();
    _view->Show();
}

// Mail may have been read or applied while something else was on top, which changes icons, labels
// and the unread count.
void InboxActivity::Resume() { _view->UpdateMessageHistory(); }

void InboxActivity::Leave() {
    _subscriptions.clear();
    Activity::Leave();
}

// ---- mail ----

// Wholly a text, or wholly keys: anything else was written for another version of the game.
bool InboxActivity::MailSupported(const Mail& mail) {
    if (!Language::HasText(mail.Title) && !Language::HasText(mail.Body)) return true;
    return Language::HasSimpleText(mail.Title) && Language::HasSimpleText(mail.Body);
}

InboxActivity::Mails InboxActivity::SortedMails() const {
    Mails mails =
        _progressManager->HasValidGameProgress() ? _progressManager->CurrentProgress().Inbox->GetMails() : Mails();
    // Extra mail is appended before sorting so that both sources are merged by time. With stored
    // times 10 and 30 and an extra mail at 20, the result is 30, 20, 10. The sort is stable, so on
    // equal times stored mail stays ahead of extra mail.
    mails.insert(mails.end(), AdditionalMails.begin(), AdditionalMails.end());
    std::ranges::stable_sort(mails, std::greater(), &Mail::ServerTime);
    // This comes after the sort, so the support entry is on top whatever its time. However many
    // support messages are unread, they share one entry.
    if (FeatureStatus::UnreadSupportMessages() > 0)
        mails.insert(mails.begin(), std::make_shared<HelpshiftSupportMail>());
    return mails;
}

// Extra mail counts in full, whatever its Read flag says: 2 unread in the inbox, 1 from support
// and 3 extra give 6. Without valid progress the stored part is 0.
int32_t InboxActivity::UnreadCount() const {
    const int32_t stored =
        _progressManager->HasValidGameProgress() ? _progressManager->CurrentProgress().Inbox->UnreadMails() : 0;
    return stored + FeatureStatus::UnreadSupportMessages() + static_cast<int32_t>(AdditionalMails.size());
}

int64_t InboxActivity::GetMailExpirationTime(const Mail& mail) const {
    return _progressManager->CurrentProgress().Inbox->GetMailExpirationTime(mail);
}

void InboxActivity::OpenMessage(const Mail& mail) {
    if (mail.MailType() != MailType::Helpshift) return ShowReadMailDialog(Manager(), mail, ReadOnlyMode);
    // The support entry has no mail text to show, so it opens the conversation instead. The
    // rebuild afterwards matters because the unread support count decides whether that entry is
    // listed.
    Fire(AppFlow::OpenSupportConversation);
    _view->UpdateMessageHistory();
}

// ---- the view ----

void InboxViewController::Prepare(InboxActivity& activity, TabType initialTab, bool socialTabEnabled) {
    _activity = activity;
    // The read-only test must come first: InviteRules dereferences the current progress, which may
    // not exist in that mode.
    const bool hasInvites = !activity.ReadOnlyMode && activity.InviteRules().Enabled;
    _initialTab = initialTab == TabType::InboxInvites && !hasInvites ? TabType::InboxMessages : initialTab;
    _invitesTab->Owner().SetActive(hasInvites);
    _socialTab->Owner().SetActive(socialTabEnabled && !activity.ReadOnlyMode);
    _tabs->Prepare({TabType::InboxMessages, TabType::InboxInvites, TabType::InboxSocial});
    // The listener has to be in place before Show switches to the first tab, since OnTabSwitched
    // is what turns the three content areas on and off.
    _tabSwitches = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); });
    _layout->SetCloseButtonAction([this] { _activity->Close(); });
    const SocialClientConfiguration& pages = SocialClientConfiguration::Get();
    const std::vector<std::string> links = {pages.FacebookLink, pages.TwitterLink, pages.RedditLink};
    // Buttons and links are paired by position, so the template's button order must match this
    // list. More than three buttons would make at() throw. Each handler copies its link because
    // the list is local.
    for (size_t i = 0; i < _socialButtons.size(); i++)
        _socialButtons[i]->OnClick = [link = links.at(i)] { CommonUtils::OpenURL(link); };
    if (hasInvites) PrepareInvitePanel();
    UpdateMessageHistory();
    UpdateInviteMilestones();
}

void InboxViewController::Show() {
    _tabs->SwitchTab(_initialTab);
    _messagesScroll->SetVerticalPosition(1);
}

void InboxViewController::OnTabSwitched(TabType tab) {
    _messagesContent->SetActive(tab == TabType::InboxMessages);
    _invitesContent->SetActive(tab == TabType::InboxInvites);
    _socialContent->SetActive(tab == TabType::InboxSocial);
}

void InboxViewController::UpdateMessageHistory() {
    _messagesTab->Indicator().SetCount(_activity->UnreadCount());
    const InboxActivity::Mails mails = _activity->SortedMails();
    _noMail->SetActive(mails.empty());
    MailList::Configurations rows;
    for (const auto& mail : mails) {
        // The row shares ownership of its mail, so the mail outlives the sorted list, which is
        // gone when this method returns.
        if (InboxActivity::MailSupported(*mail)) rows.emplace_back("Mail", InboxEntryConfiguration{mail, _activity});
    }
    // The first call, made from Prepare, creates the list; later calls hand new rows to the same
    // one.
    if (_messages) return _messages->UpdateConfigurations(rows);
    _messages = std::make_unique<MailList>(rows, _entryTemplate->Root(), *_messagesScroll, *_messagesScroll->Content);
}

void InboxViewController::OnFrame() {
    // No null check is needed once Prepare has run, since it creates _messages. _milestones is
    // tested below because it exists only when there is an invites tab.
    if (_messagesContent->Active()) _messages->Update();
    if (!_invitesContent->Active()) return;
    if (_milestones && _inviter->Active()) _milestones->Update();
    // Checked every frame because typing in the field raises no call here: the button needs a
    // non-empty code and no validation under way.
    _submitButton->SetInteractable(!_codeInput->Text().empty() && !_activity->ValidationInProgress);
}

void InboxEntry::SetConfiguration(const InboxEntryConfiguration& config) {
    const Mail& mail = *config.Mail;
    // A donation counts as opened once applied, not once read. One that is read but not applied
    // keeps its unopened icon, although the new label below is already gone.
    const bool opened = mail.MailType() == MailType::Donation ? mail.Applied() : mail.Read;
    const bool fromSupport = Language::Lower(mail.Title).find("helpshift") != std::string::npos;
    _icon->SetSprite(CommonIcons::GetMailIcon(mail.MailType(), opened, fromSupport));
    const auto inOneLine = [](std::string text) {
        // Each break character becomes its own space, so "a\r\nb" turns into "a", two spaces and
        // "b". The text arrives by value, so the mail itself is unchanged.
        std::ranges::replace_if(
            text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
        return ReadMailDialog::TextOf(text);
    };
    _title->SetKey(inOneLine(mail.Title));
    _body->SetKey(inOneLine(mail.Body));
    _sender->SetKey(ReadMailDialog::SenderOf(mail));
    _newLabel->SetActive(!mail.Read);
    _button->OnClick = [config] { config.Activity->OpenMessage(*config.Mail); };

    const bool expires = mail.MailType() != MailType::Helpshift;
    // Rows are pooled, so the time stamp must be switched on as well as off, or a row that last
    // showed the support entry would keep it hidden.
    _timeStamp->Owner().SetActive(expires);
    if (!expires) return;
    const int64_t secondsLeft = config.Activity->GetMailExpirationTime(mail);
    _timeStamp->SetKey(Language::GetFriendlyTimeLeft(secondsLeft));
    // The limit itself is not short: 86399 seconds left gives orange, 86400 gives green.
    _timeStamp->SetColor(secondsLeft < ShortExpirationTime ? TextColor::SummonFreeOrange : TextColor::LightGreen);
}

}  // namespace morvik
