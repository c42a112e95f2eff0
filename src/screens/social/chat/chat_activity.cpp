/*
 * Runs the chat screen: it picks the channel, turns the chat manager's messages into entries for
 * the view, and handles sending, mutes, the pinned message, and blocking or reporting a player.
 * Prepare() builds the view, Enter() subscribes to the managers and then sets up the channel, and
 * Leave() drops the subscriptions and entries. Change events lead back to
 * UpdateCurrentChatHistory(), which appends one entry or rebuilds the list. `_channelSetUp` holds
 * such updates back until a channel is ready, and `_lineOnItsWay` remembers a sent text until the
 * server's copy appears.
 */
#include "screens/social/chat/chat_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/chat/chat_manager.h"
#include "client/chat/chat_message.h"
#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/scene/fields.h"
#include "engine/scene/template.h"
#include "engine/scene/transform.h"
#include "net/messages/player_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/chat_room.h"
#include "rules/state/game_progress.h"
#include "rules/state/language_type.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/chat/chat_dialogs.h"
#include "screens/social/chat/chat_entry.h"
#include "screens/social/chat/chat_view_controller.h"
#include "screens/social/chat/openers.h"
#include "screens/social/chat/recent_chat_history.h"
#include "screens/social/profile/openers.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/screen_table.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(ChatActivity) = {INJECT(_serverConnector), INJECT(_progressManager), INJECT(_chatManager),
                                  INJECT(_allianceManager)};

void RegisterChatTypes() {
    using engine::ComponentType;
    ComponentType::Register<BlockedPlayerEntry>();
    ComponentType::Register<ChatEntry>();
    ComponentType::Register<ChatManager>();
    ComponentType::Register<ChatViewController>();
    ComponentType::Register<RecentChatHistory>();
    ComponentType::Register<RecentChatHistoryEntry>();
    ComponentType::Register<NewChatLine>();
    ScreenTable::AddScreen<ChatActivity>();
    ScreenTable::AddDialog<BlockedPlayersDialog>();
    ScreenTable::AddDialog<ChatHintDialog>();
    ScreenTable::AddDialog<ChatMutedDialog>();
    ScreenTable::AddDialog<ChatRoomPickerDialog>();
    ScreenTable::AddDialog<ReportPlayerDialog>();
}

ChatManager& ChatActivity::Chat() const { return *_chatManager; }
AllianceManager& ChatActivity::Alliances() const { return *_allianceManager; }
const ChatConfiguration& ChatActivity::Config() const { return *_progressManager->CurrentProgress().Config->Chat; }
bool ChatActivity::HasAllianceChat() const { return Alliances().Config().Enabled && Alliances().AllianceJoined(); }

bool ChatActivity::GlobalChatUnlocked() const {
    // The required level itself is enough: with a requirement of 10, a player at level 10 is in.
    return _progressManager->CurrentProgress().Progression->XpLevel >= Config().GlobalLevelRequirement;
}

TextKey ChatActivity::GetChatRoomName(LanguageType language) const {
    // Searches by the rooms' language. A language without a room gives an empty key, so callers
    // need no check of their own before asking.
    const auto room = std::ranges::find(Config().ChatRooms, language, &ChatRoomConfiguration::Language);
    return room == Config().ChatRooms.end() ? TextKey() : ChatRoomPickerDialog::NameOf(*room);
}

// ---- moves ----

void StartChatActivity(ActivityManager& screens, ChatChannel chatChannel) {
    ChatActivity& screen = screens.Screen<ChatActivity>();
    // The callback borrows the channel by reference, so it has to run before this function
    // returns.
    screens.PushActivity(screen, [&] { screen.Prepare(chatChannel); });
}

void ChatActivity::Prepare(ChatChannel chatChannel) {
    InstantiateView(_view);
    _channel = chatChannel;
    // Makes the first ChangeCurrentChannel() do its full work although `_channel` already has the
    // requested value.
    _channelSetUp = false;
    _view->Prepare(*this);
}

void ChatActivity::Enter() {
    Activity::Enter();
    _view->OnChatConnectionChanged(_serverConnector->Chat().ChatServiceConnected());
    // Subscribing comes before the channel is set up. A chat event that arrives in between finds
    // `_channelSetUp` false and leaves the history alone.
    Subscribe();
    UpdateAllianceBadge();
    NextFrameIfOnTop([this] { ShowMuteReasonIfNeeded(); });
    _view->SwitchTo(_channel);
}

void ChatActivity::Subscribe() {
    // The callbacks capture this screen, so their subscriptions are collected here for Leave() to
    // end together.
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    keep(_serverConnector->Chat().OnChatServiceConnectionChanged.Subscribe([this](bool connected) {
        _view->OnChatConnectionChanged(connected);
        if (!connected) _view->OfferAgain(_lineOnItsWay);  // it may be lost
    }));
    keep(Chat().OnGlobalChatChange.Subscribe([this] {
        // A change in the global chat can be ignored while the alliance's is open, because
        // changing channel reads the lines afresh.
        if (_channel == ChatChannel::Global) UpdateCurrentChatHistory();
    }));
    keep(Chat().OnAllianceChatChange.Subscribe([this] { UpdateAllianceChat(); }));
    keep(Chat().OnMuteStatusChange.Subscribe([this](bool) { ShowMuteReasonIfNeeded(); }));
    // The time left on a mute runs down without an event of its own, so it is refreshed on each
    // tick.
    keep(_progressManager->OnTick.Subscribe([this] { UpdateMuteUI(); }));
    keep(UserSettings::OnChatRoomChanged.Subscribe([this] { _view->RefreshChatRoomInfo(); }));
    // A new pinned message comes with the alliance, which may be told after its event.
    keep(Alliances().OnCurrentAllianceChange.Subscribe([this](bool) { _view->RefreshFeaturedMessagePreview(); }));
}

void ChatActivity::Resume() {
    _view->RefreshFeaturedMessagePreview();
    ShowFeaturedMessageIfPending();
}

void ChatActivity::Leave() {
    // Subscriptions end first, so that no event refills the entries afterwards.
    _subscriptions.clear();
    _entries.clear();
    Activity::Leave();
}

void ChatActivity::NextFrameIfOnTop(std::function<void()> action) {
    BehaviourExtension::ExecuteDelayedAction(*this, [this, action = std::move(action)] {
        // The status is asked when the action runs, not when it was scheduled. If the player has
        // left or opened something on top by then, the action is dropped.
        if (Status == ActivityStatus::Active) action();
    });
}

// ---- channels and their lines ----

void ChatActivity::ChangeCurrentChannel(ChatChannel chatChannel) {
    // Stored before the early return, so choosing the channel that is already open is remembered
    // too.
    Chat().SetLastChatChannel(chatChannel);
    if (_channelSetUp && chatChannel == _channel) return;
    _channel = chatChannel;
    _channelSetUp = false;
    // The waiting line belongs to the old channel; kept, it would be looked for among the new
    // channel's lines.
    _lineOnItsWay.clear();
    _view->ClearHistory();
    if (chatChannel == ChatChannel::Alliance) {
        // `_channelSetUp` is still false here. Should adding these lines raise a change event, the
        // history is not built halfway; it is built once below.
        Chat().AddAllianceMessagesIfNeeded();
        ShowFeaturedMessageIfPending();
    } else {
        Chat().AddGuidelinesMessageIfNeeded();
        NextFrameIfOnTop([this] {
            // The exchange marks the hint as shown and returns the old value, so it opens once.
            // The mark is set inside the delayed action, so a player who leaves before that frame
            // still gets the hint next time.
            if (!std::exchange(UserSettings::Settings().ChatHintShown, true)) ShowChatHintDialog(Manager());
        });
    }
    _channelSetUp = true;
    UpdateCurrentChatHistory();
    _view->RefreshFeaturedMessagePreview();
    UpdateMuteUI();
}

void ChatActivity::UpdateCurrentChatHistory() {
    if (!_channelSetUp) return;
    const bool alliance = _channel == ChatChannel::Alliance;
    const ChatManager::Lines& lines = alliance ? Chat().AllianceChatMessages : Chat().GlobalChatMessages;
    // The sent text is shaped by TypedText() just as it was for the line on display, so the
    // comparison is not made with the raw input. The sender is compared as well, since another
    // player may write the same words.
    const auto isItsCopy = [&, text = TypedText(_lineOnItsWay).Param](const auto& line) {
        return line->PlayerId == _serverConnector->PlayerId() && line->Text.Param == text;
    };
    if (!_lineOnItsWay.empty() && std::ranges::any_of(lines, isItsCopy)) {
        _lineOnItsWay.clear();
        // The server's copy has arrived, so there is no longer a reason to offer the text for
        // sending again.
        _view->WithdrawOffer();
    }
    // Appending is right when the last entry belongs to the line before the newest. With entries
    // a, b and lines a, b, c, the last entry matches b, and c can be added. If b was blocked, the
    // entries end with a and the list is rebuilt. The size test keeps the index from wrapping
    // below zero.
    const bool followsTheLast = Chat().OnlyOneLineIsNew && lines.size() > 1 && !_entries.empty() &&
                                _entries.back()->Source == lines[lines.size() - 2];
    if (followsTheLast && !Chat().IsMessageBlocked(*lines.back()) && _view->CanAppendTo(_entries.back())) {
        _view->AppendMessage(_entries.emplace_back(MakeEntry(lines.back())));
    } else {
        RebuildEntries();
    }
    if (!alliance) return;
    // Showing the lines counts as having seen them. The time is stored before the badge is
    // updated, so that the counter is asked with the new time in place.
    UserSettings::Settings().LastAllianceChatSeenTime = Chat().GetLastAllianceMessageTime();
    UpdateAllianceBadge();
}

void ChatActivity::RebuildEntries() {
    const bool alliance = _channel == ChatChannel::Alliance;
    // Leaves `_entries` empty for the new list while the old entries stay at hand for reuse.
    Entries before = std::exchange(_entries, {});
    _entries.reserve(ChatManager::HistoryCapacity);
    auto next = before.begin();  // lines keep their order, so each is looked for behind the last that was found
    for (const auto& line : alliance ? Chat().AllianceChatMessages : Chat().GlobalChatMessages) {
        if (Chat().IsMessageBlocked(*line)) continue;
        // An entry is reused if it was made from the same message object and still has the same
        // type. Its Line is a copy from when it was made, so a message whose type has since
        // changed gets a new entry.
        const auto known = std::find_if(next, before.end(), [&](const auto& entry) {
            return entry->Source == line && entry->Line.MessageType == line->MessageType;
        });
        // With old entries a, b, c and lines b, c, d, the search finds b, goes on behind it to c,
        // and makes an entry for d. A line that is not found leaves `next` in place, so those
        // after it can still be matched.
        if (known != before.end()) next = known + 1;
        // Moving the old entry out is fine because the search does not return to it.
        _entries.push_back(known != before.end() ? std::move(*known) : MakeEntry(line));
    }
    _view->UpdateMessageHistory(_entries);
}

std::shared_ptr<ChatEntryConfig> ChatActivity::MakeEntry(const std::shared_ptr<ChatMessage>& message) {
    const GameProgress& progress = _progressManager->CurrentProgress();
    // Line is a copy that may be adjusted for display, while Source points to the message itself
    // and is what later updates compare.
    auto entry = std::make_shared<ChatEntryConfig>(ChatEntryConfig{*message, message, {}, this});
    // The player's own tier comes from current progress, since the trophies in an older message
    // may be out of date. For others the message is the source, and negative trophies count as
    // zero.
    entry->RaidTierId = message->PlayerId == _serverConnector->PlayerId()
                            ? progress.RaidTier()
                            : progress.Config->Raids->GetRaidTier(std::max(0, message->Trophies));
    // Shows at least the level that global chat requires: with a requirement of 8, a sender
    // recorded at level 3 appears as 8.
    entry->Line.XpLevel = std::max(message->XpLevel, Config().GlobalLevelRequirement);
    return entry;
}

void ChatActivity::UpdateAllianceChat() {
    _view->ChangeTabsIfNecessary();
    // While another channel is open, the alliance's lines are not on display, so the badge is
    // updated and they remain unseen.
    if (_channel != ChatChannel::Alliance) return UpdateAllianceBadge();
    UpdateCurrentChatHistory();
    _view->RefreshFeaturedMessagePreview();
    ShowFeaturedMessageIfPending();
}

void ChatActivity::UpdateAllianceBadge() {
    _view->SetPendingAllianceMessagesCounter(Chat().GetPendingAllianceMessagesCounter());
}

TextKey ChatActivity::TypedText(const std::string& message) const {
    return ChatMessage::TypedText(message, Config().ChatMessageLength);
}

// The line is shown at once; the server's copy takes its place.
void ChatActivity::SendChatMessage(const std::string& message) {
    Chat().SendChatMessage(_channel, message);
    // Kept as it was typed, so that it can be offered again if the connection drops; it is shaped
    // when compared.
    _lineOnItsWay = message;
    const auto own = std::make_shared<ChatMessage>();
    own->MessageType = ChatMessageType::User;
    own->SetSender(_progressManager->GetOwnPlayerData());
    own->ServerTime = GameTime::ServerTimeSeconds();
    own->Text = TypedText(message);
    const std::shared_ptr<ChatEntryConfig> entry = MakeEntry(own);
    // This entry has no message in the chat manager behind it and is not added to `_entries`. A
    // rebuild therefore leaves it out, and the server's copy does not stand beside it.
    entry->Source = nullptr;
    _view->AppendMessage(entry);
}

// ---- mutes and the pinned message ----

void ChatActivity::UpdateMuteUI() {
    // A mute for global chat alone leaves the alliance channel open for writing.
    const bool spared = _channel == ChatChannel::Alliance && Chat().MutedGlobalOnly;
    _view->UpdateMuteUI(Chat().IsMuted() && !spared, Chat().MuteSecondsLeft());
    // With the mute over, a later one may show its dialog again.
    if (!Chat().IsMuted()) _muteDialogShown = false;
}

void ChatActivity::ShowMuteReasonIfNeeded() {
    UpdateMuteUI();
    // The exchange is reached just while muted, and it lets one dialog through per mute, however
    // often the status event comes.
    if (Chat().IsMuted() && !std::exchange(_muteDialogShown, true))
        ShowChatMutedDialog(Manager(), Chat().MuteReason, Chat().MutedGlobalOnly);
}

void ChatActivity::ShowFeaturedMessageIfPending() {
    if (!Chat().PendingFeaturedAllianceMessage()) return;
    NextFrameIfOnTop([this] {
        // Asked again a frame later, because the message may have been seen or withdrawn in
        // between.
        if (Chat().PendingFeaturedAllianceMessage()) ShowFeaturedMessageDialog(true);
    });
}

void ChatActivity::ShowFeaturedMessageDialog(bool resetPreviewVisibilitySetting) {
    // The shared pointer keeps this alliance alive to the end of the call, even if the manager
    // replaces its own.
    const std::shared_ptr<AllianceData> alliance = Alliances().CurrentAlliance;
    if (_channel != ChatChannel::Alliance || !alliance || Status != ActivityStatus::Active) return;
    _view->HideFeaturedMessageButton();
    // A newly pending message brings back a preview that the player had hidden; opening the dialog
    // in another way leaves that choice as it is.
    if (resetPreviewVisibilitySetting) UserSettings::Settings().FeaturedAlliancePreviewHidden = false;
    UserSettings::SetLastFeaturedAllianceMessageSeenTime(alliance->Id, Chat().GetLatestFeaturedAllianceMessageTime());
    // The namespace is needed here, since this method hides the free function of the same name.
    morvik::ShowFeaturedMessageDialog(Manager(), *alliance);
}

// ---- boxes and dialogs ----

void ChatActivity::ShowSettingsDropdown(engine::Transform& target, bool showChatRooms) {
    ActivityManager::Buttons buttons;
    // Rooms belong to global chat, so their entry is left out when that is disabled or the caller
    // does not want it.
    if (Chat().GlobalChatEnabled() && showChatRooms)
        buttons.emplace_back("chat.rooms", [this] { ShowChatRoomPickerDialog(Manager()); });
    buttons.emplace_back("blockedplayers.title", [this] { ShowBlockedPlayersDialog(Manager()); });
    Manager().ShowInformationBox({}, target, VerticalPosition::Bottom, buttons);
}

void ChatActivity::ShowAllianceNotJoinedDialog() {
    if (!Alliances().Config().Enabled)
        return ShowAllianceInfoDialog(Manager(), AllianceInfoType::TemporarilyUnavailable);
    // The chat closes first, and the alliance screen starts from the closing callback.
    const auto findOne = [this] { Close([this] { Manager().StartAllianceActivity(TabType::AllianceMembers); }); };
    ShowAllianceSimpleDialog(Manager(), "alliance.info.notjoined", {{"alliance.join", Manager().CloseThen(findOne)}});
}

void ChatActivity::OnHintButtonClicked() { ShowChatHintDialog(Manager()); }

void ChatActivity::OnMessageClicked(const ChatMessage& message, engine::Transform& optionsAnchor) {
    // There is no menu on the player's own lines, so nobody can block or report themselves here.
    if (message.PlayerId == _serverConnector->PlayerId()) return;
    // The message is captured by value, because its line may drop out of the history while the
    // menu or the question is open.
    const auto block = [this, message] {
        const auto confirmed = [this, message] {
            BlockPlayer(message.PlayerId, message.PlayerName, message.ServerTime);
        };
        Manager().ShowSimpleDialog(
            "BlockPlayer", "blockplayer.title", {"blockplayer.message", DisableMarkup(message.PlayerName)},
            DialogType::Normal,
            {{"common.cancel", {}, ButtonStyle::Darkened}, {"chat.block", confirmed, ButtonStyle::Red}});
    };
    const auto report = [this, message] {
        ShowReportPlayerDialog(Manager(), *this, message.PlayerId, message.PlayerName, Language::GetText(message.Text),
                               message.ServerTime);
    };
    Manager().ShowInformationBox(
        {}, optionsAnchor, VerticalPosition::Bottom,
        {{"chat.viewprofile", [this, id = message.PlayerId] { StartPlayerInfoActivity(Manager(), id); }},
         {"chat.block", block},
         {"chat.report", report}});
}

// ---- deeds ----

std::optional<ChatRoomDefinition> ChatActivity::CurrentRoom() const {
    // Of the room and the alliance id at most one is set: on the global channel the id is 0,
    // elsewhere the room is empty. Blocking and reporting pass on both to say where the message
    // stood.
    return _channel == ChatChannel::Global ? std::optional(UserSettings::CurrentChatRoom()) : std::nullopt;
}

int32_t ChatActivity::CurrentAllianceId() const {
    return _channel == ChatChannel::Alliance && Alliances().CurrentAlliance ? Alliances().CurrentAlliance->Id : 0;
}

// From a dialog over this screen, which it closes.
void ChatActivity::BlockPlayer(const std::string& playerId, const std::string& playerName, int64_t messageTime) {
    const std::optional<ChatRoomDefinition> room = CurrentRoom();
    // The pointer leads into the local optional above and is good for the length of this call;
    // null stands for no room.
    _progressManager->BlockPlayer(playerId, playerName, messageTime, room ? &*room : nullptr, CurrentAllianceId());
    // Blocking alone does not touch the displayed list. The events make the open channel go
    // through its lines again, and the blocked player's are then skipped.
    Chat().TriggerAllChatChangeEvents();
    Manager().ResumeParentActivity();
}

void ChatActivity::ReportPlayer(const std::string& playerId, const std::string& playerName, int64_t messageTime,
                                ReportCategory category) {
    ReportPlayerRequest request;
    request.PlayerId = playerId;
    request.MessageTime = messageTime;
    request.Category = category;
    request.ChatRoom = CurrentRoom();
    request.AllianceId = CurrentAllianceId();
    _serverConnector->SendMainServiceRequest<ReportPlayerResponse>(
        request,
        [screens = _activityManager](const ReportPlayerResponse&) {
            if (screens) screens->ShowLightweightNotification("chat.reportsent");
        },
        [screens = _activityManager](const std::string& error) {
            if (screens) screens->ShowLightweightError(error);
        });
    // Blocks at once without waiting for the answer, so a report that fails still leaves the
    // player blocked.
    BlockPlayer(playerId, playerName, messageTime);
}

std::function<void(const std::string&)> ChatActivity::AllianceErrorHandler() {
    // The two handles are tested apart: the error is shown even when the chat is gone, and the
    // history is refreshed just while its view exists.
    return [chat = engine::Handle(*this), screens = _activityManager](const std::string& error) {
        if (screens) screens->ShowAllianceLightweightError(error);
        if (chat && chat->_view) chat->UpdateCurrentChatHistory();  // the request can still be answered
    };
}

// Every member sees the buttons; the lowest rank is told that it may not.
void ChatActivity::OnAcceptJoinRequest(const std::string& playerId) {
    // The refusal is put through the same handler as a server error, so it shows a message and
    // refreshes the entries in the same way.
    if (!MayAnswerJoinRequests()) return AllianceErrorHandler()("rank_too_low");
    Alliances().AcceptJoinAlliance(playerId, {}, AllianceErrorHandler());
}

void ChatActivity::OnRejectJoinRequest(const std::string& playerId) {
    if (!MayAnswerJoinRequests()) return AllianceErrorHandler()("rank_too_low");
    Alliances().RejectJoinAllianceRequest(playerId, {}, AllianceErrorHandler());
}

bool ChatActivity::MayAnswerJoinRequests() const {
    // Without an alliance the answer is no, and the rank is not read.
    return Alliances().CurrentAlliance && AllianceRankHelper::CanReplyJoinRequests(Alliances().CurrentAlliance->Rank);
}

}  // namespace morvik
