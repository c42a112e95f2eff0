/*
 * Keeps three lists of chat lines in step with the server: the global ones, the alliance's, and
 * both together. Players' lines come in through OnChatLine, alliance events through
 * OnAllianceEvents, and the notices made here through AddNotice. They all end in AddLine or
 * AddLines, which keep a list sorted and capped and then fire its change event. The lists share
 * the same line objects, so a join request that is answered in one shows the answer in the other.
 * Alliance lines that arrive before the alliance is known wait in _linesBeforeAlliance.
 */
#include "client/chat/chat_manager.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/chat/chat_message.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/zor_behaviour.h"
#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "client/session/chat_connection.h"
#include "client/session/server_connector.h"
#include "core/support/event.h"
#include "core/support/string_utils.h"
#include "core/time/game_time.h"
#include "engine/scene/handle.h"
#include "net/messages/chat_messages.h"
#include "net/messages/progress_messages.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/alliance/alliance_event.h"
#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/chat_room.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(ChatManager) = {INJECT(_serverConnector), INJECT(_progressManager), INJECT(_configurationManager),
                                 INJECT(_allianceManager)};

namespace {

using ChatLine = std::shared_ptr<ChatMessage>;

// The insertion and the sort below rely on this one order, and so do the backward searches for the
// latest line. With equal time and name neither comes earlier, so such lines keep the order in
// which they arrived.
bool ComesEarlier(const ChatLine& a, const ChatLine& b) {
    if (a->ServerTime != b->ServerTime) return a->ServerTime < b->ServerTime;
    return StringUtils::Compare(a->PlayerName, b->PlayerName) < 0;
}

// At 200 lines the front one goes before the new one comes, so the list ends at 200 at most.
// upper_bound puts the line behind its equals: among times 10, 20 and 30 of the same name, a new
// 20 lands between the old 20 and the 30. A late line thus takes its place by time and not at the
// end.
void AddLine(ChatManager::Lines& lines, const ChatLine& line, Event<>& changed) {
    if (lines.size() >= ChatManager::HistoryCapacity) lines.pop_front();
    lines.insert(std::ranges::upper_bound(lines, line, ComesEarlier), line);
    changed.Fire();
}

// A batch leaves room for one more.
void AddLines(ChatManager::Lines& lines, const ChatManager::Lines& batch, Event<>& changed) {
    // The cut goes by position and comes before the sort, so the lines already held are the first
    // to go. With 150 held and a batch of 60 there are 210: the first 11 are erased and 199 stay.
    lines.insert(lines.end(), batch.begin(), batch.end());
    if (lines.size() >= ChatManager::HistoryCapacity)
        lines.erase(lines.begin(), lines.end() - (ChatManager::HistoryCapacity - 1));
    std::ranges::stable_sort(lines, ComesEarlier);
    // Fires for an empty batch too. OnAllianceEvents counts on that, since it may have answered or
    // removed lines without adding one.
    changed.Fire();
}

}  // namespace

// ---- life ----

void ChatManager::Initialize() {
    // The two message handlers are not among _subscriptions, so OnDestroyed does not end them.
    // They hold a handle and test it at each call, because the manager may be gone by then.
    const engine::Handle self(*this);
    ChatConnection& connection = _serverConnector->Chat();
    connection.HandleChatServiceMessage<chat::ServerChatRequest>([self](const chat::ServerChatRequest& request) {
        if (self) self->OnChatLine(request);
    });
    connection.HandleChatServiceMessage<chat::MuteStatusChangedNotification>(
        [self](const chat::MuteStatusChangedNotification& mute) {
            if (!self) return;
            // The state is set before the event fires, so a listener that asks for MuteSecondsLeft
            // gets the new end.
            self->TakeMute(mute);
            self->OnMuteStatusChange.Fire(self->IsMuted());
        });
    Subscribe();
    // This holds a bare `this`, so OnDestroyed has to take it back. The status is worked out at
    // each question and not stored.
    FeatureStatus::Chat.Answer = [this] {
        return ChatStatus{GlobalChatEnabled(), LastChatChannel(), GetPendingAllianceMessagesCounter(),
                          GetLastAllianceMessageTime()};
    };
    OnAllianceChatChange.SubscribeForever([] { FeatureStatus::AllianceChatChanged.Fire(); });
    ZorBehaviour::Initialize();
}

void ChatManager::Subscribe() {
    // The lambdas below hold a bare `this`. Keeping each Subscription lets OnDestroyed drop them
    // all together.
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    // Each notice leaves its member as well as its list. If the pointer stayed, the methods that
    // add the notices would take it as already shown and return early.
    keep(_serverConnector->OnNewSessionStarted.Subscribe([this] {
        // The connection may outlive the session: its lines would be there twice when they are built again.
        std::erase(GlobalChatMessages, std::exchange(_guidelinesMessage, nullptr));
        std::erase(AllianceChatMessages, std::exchange(_allianceOpsMessage, nullptr));
        std::erase(AllianceChatMessages, std::exchange(_monsterIslandMessage, nullptr));
    }));
    keep(_progressManager->OnProgressSet.Subscribe([this](const GameProgress&, UpdateProgressReason reason) {
        if (reason == UpdateProgressReason::FastForward) LeaveRoomIfNeeded();
    }));
    keep(UserSettings::OnChatRoomChanged.Subscribe([this] { LeaveRoomIfNeeded(); }));
    keep(_serverConnector->Chat().OnChatServiceConnectionChanged.Subscribe(
        [this](bool connected) { OnChatConnectionChanged(connected); }));
    keep(_allianceManager->OnCurrentAllianceChange.Subscribe([this](bool isDifferent) {
        if (isDifferent) OnAllianceChanged();
    }));
    keep(_allianceManager->OnCurrentAllianceEvents.Subscribe(
        [this](const std::vector<AllianceEvent>& events, bool justConnected) {
            OnAllianceEvents(events, justConnected);
        }));
    // MakeSystemLine fetches the system's name in the language of the moment, so the event lines
    // have to be made anew and replace the old ones.
    keep(Language::LanguageChanged.Subscribe(
        [this] { OnAllianceEvents(_allianceManager->CurrentAllianceEvents, true); }));
}

void ChatManager::OnDestroyed() {
    FeatureStatus::Chat.Answer = {};
    _subscriptions.clear();
}

// The language that was chosen may lack the room, or it is for higher levels: the server then puts the player into the
// general one.
void ChatManager::LeaveRoomIfNeeded() {
    const ChatRoomDefinition room = UserSettings::CurrentChatRoom();
    // General is where this method leads, so nothing is left to do if OnChatRoomChanged brings the
    // call back here after the change below.
    if (room.RoomType == ChatRoomType::General || !_progressManager->HasValidGameProgress()) return;
    const ChatConfiguration& config = *Progress().Config->Chat;
    const auto rooms = std::ranges::find(config.ChatRooms, room.Language, &ChatRoomConfiguration::Language);
    // A language that the configuration does not list counts as not missing, and the iterator test
    // keeps its end from being read. The level can still decide: with a requirement of 20, a
    // player of level 19 leaves the Experienced room and one of level 20 stays.
    const bool missing = rooms != config.ChatRooms.end() &&
                         std::ranges::count(rooms->RoomTypes, room.RoomType, &ChatRoomTypeEntry::RoomType) == 0;
    const bool tooGreen = room.RoomType == ChatRoomType::Experienced &&
                          Progress().Progression->XpLevel < config.ExperiencedRoomLevelRequirement;
    if (missing || tooGreen) UserSettings::SetChatRoomType(ChatRoomType::General);
}

void ChatManager::TakeMute(const chat::MuteStatusChangedNotification& mute) {
    _mutedUntil = mute.MutedUntil;
    MuteReason = mute.Reason;
    MutedGlobalOnly = mute.GlobalOnly;
}

void ChatManager::OnChatConnectionChanged(bool connected) {
    for (Lines* lines : {&GlobalChatMessages, &AllianceChatMessages, &AllChatMessages}) lines->clear();
    _linesBeforeAlliance.clear();
    if (connected) TakeMute({});  // whoever still is muted hears it anew
    _allianceOpsMessage.reset();
    // Taken before the events fire, since a listener may call AddAllianceMessagesIfNeeded. If the
    // island has reached a new stage by then, AddNotice has replaced the member and added its
    // line, so the pointers differ and nothing more is added. If not, AddNotice has returned early
    // and the old line is put back below.
    const ChatLine islandNotice = _monsterIslandMessage;
    TriggerAllChatChangeEvents();
    if (!connected) return;
    // The lists have just been emptied, so there are no event lines to replace.
    OnAllianceEvents(_allianceManager->CurrentAllianceEvents, false);
    if (_guidelinesMessage) AddLine(GlobalChatMessages, _guidelinesMessage, OnGlobalChatChange);
    // Unless a listener has just brought a newer one.
    if (islandNotice && islandNotice == _monsterIslandMessage)
        AddLine(AllianceChatMessages, islandNotice, OnAllianceChatChange);
}

void ChatManager::OnAllianceChanged() {
    // The combined list loses its alliance lines here and keeps the global ones.
    std::erase_if(AllChatMessages, [](const ChatLine& line) { return line->ChatChannel == ChatChannel::Alliance; });
    AllianceChatMessages.clear();
    _allianceOpsMessage.reset();
    _monsterIslandMessage.reset();
    OnAllianceChatChange.Fire();
    OnAnyChatChange.Fire();
    SetLastChatChannel(_allianceManager->AllianceJoined() ? ChatChannel::Alliance : ChatChannel::Global);
    // The waiting lines are moved out before the loop, because OnChatLine puts them back into
    // _linesBeforeAlliance as long as there is no alliance. Once there is one, lines that belong
    // to another are dropped there.
    for (const chat::ServerChatRequest& line : std::exchange(_linesBeforeAlliance, {})) OnChatLine(line);
}

void ChatManager::TriggerAllChatChangeEvents() {
    OnGlobalChatChange.Fire();
    OnAllianceChatChange.Fire();
    OnAnyChatChange.Fire();
}

// ---- questions ----

const GameProgress& ChatManager::Progress() const { return _progressManager->CurrentProgress(); }

int64_t ChatManager::MuteSecondsLeft() const {
    // Until the game's progress is there, the server's clock stands in for its time. A mute that
    // has run out gives 0 and not a negative number: one until 500, asked at 560, is -60 and is
    // raised to 0.
    const int64_t now = _progressManager->HasValidGameProgress() ? Progress().Time : GameTime::ServerTimeSeconds();
    return std::max<int64_t>(_mutedUntil - now, 0);
}

bool ChatManager::GlobalChatEnabled() const {
    return _configurationManager->LogicConfiguration()->Chat->GlobalEnabled &&
           !_serverConnector->ConnectionBasedConfig().GlobalChatDisabled;
}

ChatChannel ChatManager::LastChatChannel() const {
    // With global chat off the answer is Alliance, whatever is stored. The stored choice is left
    // as it is and counts again once global chat is on.
    const bool alliance = _lastChatChannelPref.Value() == NameOf(ChatChannel::Alliance) || !GlobalChatEnabled();
    return alliance ? ChatChannel::Alliance : ChatChannel::Global;
}

bool ChatManager::IsMessageBlocked(const ChatMessage& message) const {
    // Event lines carry the id of the player who caused them, so the System type is let through
    // before the block list is asked. Without valid progress there is no profile to ask, and
    // nothing counts as blocked.
    return message.MessageType != ChatMessageType::System && _progressManager->HasValidGameProgress() &&
           Progress().Profile->IsBlocked(message.PlayerId);
}

bool ChatManager::IsFromOthers(const ChatMessage& message) const {
    return message.PlayerId != _serverConnector->PlayerId() && !IsMessageBlocked(message);
}

int32_t ChatManager::GetPendingAllianceMessagesCounter() const {
    const int64_t seenUntil = UserSettings::Settings().LastAllianceChatSeenTime;
    // If chat was last seen at 100, the others' lines at 90 and 100 are read and one at 110
    // counts. A pending request at 50 counts as well, because it waits for an answer and not for
    // being read.
    return static_cast<int32_t>(std::ranges::count_if(AllianceChatMessages, [&](const ChatLine& line) {
        const bool unread = line->IsUserMessage() && line->ServerTime > seenUntil;
        return (unread || line->MessageType == ChatMessageType::PendingJoinRequest) && IsFromOthers(*line);
    }));
}

int64_t ChatManager::GetLastAllianceMessageTime() const {
    // The list is sorted by time, so the first match from the back is the latest.
    const auto last = std::find_if(AllianceChatMessages.rbegin(), AllianceChatMessages.rend(),
                                   [this](const ChatLine& line) { return IsFromOthers(*line); });
    // What was read stays read while the lines are on their way.
    return std::max(last == AllianceChatMessages.rend() ? 0 : (*last)->ServerTime,
                    UserSettings::Settings().LastAllianceChatSeenTime);
}

bool ChatManager::PendingFeaturedAllianceMessage() const {
    const auto& alliance = _allianceManager->CurrentAlliance;
    if (!alliance || !_allianceManager->Config().FeaturedAllianceMessageEnabled ||
        alliance->FeaturedMessage.value_or("").empty())
        return false;
    const int64_t seenAt = UserSettings::GetLastFeaturedAllianceMessageSeenTime(alliance->Id);
    // With a seen time of 0 the message is pending even when the list holds no update line.
    // Otherwise it takes an update that is later than the seen time.
    return seenAt == 0 || std::ranges::any_of(AllianceChatMessages, [seenAt](const ChatLine& line) {
               return line->MessageType == ChatMessageType::FeaturedMessageUpdated && line->ServerTime > seenAt;
           });
}

int64_t ChatManager::GetLatestFeaturedAllianceMessageTime() const {
    const auto last =
        std::find_if(AllianceChatMessages.rbegin(), AllianceChatMessages.rend(),
                     [](const ChatLine& line) { return line->MessageType == ChatMessageType::FeaturedMessageUpdated; });
    return last == AllianceChatMessages.rend() ? Progress().Time : (*last)->ServerTime;
}

// ---- players' lines ----

void ChatManager::SendChatMessage(ChatChannel channel, const std::string& text) {
    chat::ClientChatRequest request;
    request.Text = text;
    request.IsAlliance = channel == ChatChannel::Alliance;
    _serverConnector->Chat().SendChatServiceMessage(request, true);
}

void ChatManager::OnChatLine(const chat::ServerChatRequest& request) {
    // An alliance id of 0 marks a line of the global room.
    const bool isGlobal = request.AllianceId == 0;
    const auto& alliance = _allianceManager->CurrentAlliance;
    // These wait for OnAllianceChanged to replay them, up to 200 of them; what comes after that is
    // dropped. The next test then ends the call, as there is no alliance to match.
    if (!isGlobal && !alliance && _linesBeforeAlliance.size() < HistoryCapacity)
        _linesBeforeAlliance.push_back(request);
    if (!isGlobal && !(alliance && alliance->Id == request.AllianceId)) return;
    const auto line = std::make_shared<ChatMessage>();
    line->ChatChannel = isGlobal ? ChatChannel::Global : ChatChannel::Alliance;
    line->MessageType = ChatMessageType::User;
    line->ServerTime = request.Time;
    line->PlayerId = request.PlayerId;
    line->PlayerName = request.Name;
    if (isGlobal && request.Alliance) line->AllianceName = request.Alliance->Name;
    line->AvatarId = request.AvatarId;
    line->AvatarBackgroundId = request.AvatarBackgroundId.value_or("");
    line->AvatarPinId = request.AvatarPinId.value_or("");
    line->SeasonBundleFrameActive = request.SeasonBundleFrameActive;
    line->Trophies = request.Trophies;
    line->Developer = request.Developer;
    line->XpLevel = request.XpLevel;
    line->Text =
        ChatMessage::TypedText(request.Text, _configurationManager->LogicConfiguration()->Chat->ChatMessageLength);
    // Raised around both AddLine calls because each of them fires its event inside. It is lowered
    // right after, so that listeners do not take a batch or a notice for a single new line.
    OnlyOneLineIsNew = true;
    AddLine(isGlobal ? GlobalChatMessages : AllianceChatMessages, line,
            isGlobal ? OnGlobalChatChange : OnAllianceChatChange);
    AddLine(AllChatMessages, line, OnAnyChatChange);
    OnlyOneLineIsNew = false;
    constexpr int64_t SecondsOnItsWay = 20;
    // At server time 1000 a line of 980 is still announced and one of 979 is not. The player's own
    // lines and those of blocked players stay unannounced at any age.
    if (IsFromOthers(*line) && line->ServerTime >= GameTime::ServerTimeSeconds() - SecondsOnItsWay)
        OnLineFromOthers.Fire(*line);
}

// ---- the alliance's events ----

void ChatManager::OnAllianceEvents(const std::vector<AllianceEvent>& events, bool replaceExisting) {
    if (replaceExisting) {
        // The notices are alliance lines that no player wrote, so they go along with the events.
        // Those that were shown are built again, and exchange empties the member first, or else
        // AddNotice would find the same key and return.
        const auto isFromEvent = [](const ChatLine& line) {
            return line->ChatChannel == ChatChannel::Alliance && !line->IsUserMessage();
        };
        std::erase_if(AllianceChatMessages, isFromEvent);
        std::erase_if(AllChatMessages, isFromEvent);
        if (std::exchange(_allianceOpsMessage, nullptr)) AddAllianceOpsMessageIfNeeded();
        if (std::exchange(_monsterIslandMessage, nullptr)) AddMonsterIslandMessageIfNeeded();
    }
    // Events are taken in their order, so an answer can still find a request that came earlier in
    // the same batch and waits in here.
    Lines newLines;
    for (const AllianceEvent& event : events) {
        if (AnswerJoinRequest(event, newLines)) continue;
        if (ChatLine line = ChatMessage::FromAllianceEvent(event)) newLines.push_back(std::move(line));
    }
    RemoveOldAllianceSystemMessages();
    AddLines(AllianceChatMessages, newLines, OnAllianceChatChange);
    AddLines(AllChatMessages, newLines, OnAnyChatChange);
}

bool ChatManager::AnswerJoinRequest(const AllianceEvent& event, Lines& newLines) {
    using enum ChatMessageType;
    // System serves as the mark of an event that answers no request, and the caller then makes a
    // line of it. The other outcomes return true even when no request is found, so an answer gets
    // no line of its own.
    const ChatMessageType outcome = event.Type == AllianceEventType::JoinRequestAccepted      ? AcceptedJoinRequest
                                    : event.Type == AllianceEventType::JoinRequestRejected    ? RejectedJoinRequest
                                    : event.Type == AllianceEventType::JoinRequestInvalidated ? Invalid
                                                                                              : System;
    if (outcome == System) return false;
    for (Lines* lines : {&AllianceChatMessages, &newLines}) {
        // SetSender gave the request the id of the player who asked, and the answer names that
        // player as its target.
        const auto request = std::ranges::find_if(*lines, [&](const ChatLine& line) {
            return line->MessageType == PendingJoinRequest && event.TargetPlayer &&
                   line->PlayerId == event.TargetPlayer->Id;
        });
        if (request == lines->end()) continue;
        (*request)->MessageType = outcome;
        if (event.SourcePlayer) (*request)->NameOfPlayerWhoReplied = event.SourcePlayer->Name;
        if (outcome != Invalid) break;
        // This has to come before lines->erase, which makes the iterator invalid. A request found
        // in newLines is not in AllChatMessages yet, so nothing is removed there.
        std::erase(AllChatMessages, *request);
        lines->erase(request);
        break;
    }
    return true;
}

// Events that are older than the oldest lines that the server still sends go too. But whoever has asked to join waits
// for an answer, and cannot ask again: that stays for those who may give it. The two markers outlast the session.
void ChatManager::RemoveOldAllianceSystemMessages() {
    // The list is sorted, so these become the times of its two oldest player lines. With fewer
    // than two the method returns, and the stored markers stay as they are.
    std::vector<int64_t> times;
    for (const ChatLine& line : AllianceChatMessages) {
        if (line->IsUserMessage() && times.size() < 2) times.push_back(line->ServerTime);
    }
    if (times.size() < 2) return;
    // References into the settings, so the assignments below change what is remembered.
    int64_t &first = UserSettings::Settings().OldAllianceMessage1,
            &second = UserSettings::Settings().OldAllianceMessage2;
    if (times[0] != first && times[0] != second) {
        first = times[0];
        second = times[1];
    } else if (times[0] != second) {
        first = std::exchange(second, times[0]);
    }
    const auto& own = _allianceManager->CurrentAlliance;
    const bool mayAnswer = own && AllianceRankHelper::CanReplyJoinRequests(own->Rank);
    std::erase_if(AllianceChatMessages, [&](const ChatLine& line) {
        // For a player who may not reply, an unanswered request goes by its age like the other
        // events.
        const bool awaitsAnswer = mayAnswer && line->MessageType == ChatMessageType::PendingJoinRequest;
        return !line->IsUserMessage() && !awaitsAnswer && line->ServerTime < first;
    });
}

// ---- notices ----

void ChatManager::AddGuidelinesMessageIfNeeded() {
    // One line per session: a new session clears the pointer, while a reconnect puts the same line
    // back into the list.
    if (_guidelinesMessage) return;
    _guidelinesMessage = std::make_shared<ChatMessage>();
    _guidelinesMessage->MessageType = ChatMessageType::Guidelines;
    _guidelinesMessage->ServerTime = GameTime::ServerTimeSeconds();
    _guidelinesMessage->Text = "chat.guidelines.short";
    AddLine(GlobalChatMessages, _guidelinesMessage, OnGlobalChatChange);
}

void ChatManager::AddAllianceMessagesIfNeeded() {
    // Both calls below read the events' configuration out of the progress.
    if (!_progressManager->HasValidGameProgress()) return;
    AddAllianceOpsMessageIfNeeded();
    AddMonsterIslandMessageIfNeeded();
}

void ChatManager::AddAllianceOpsMessageIfNeeded() {
    const EventsConfiguration& events = *Progress().Config->Events;
    if (!events.RecurringAllianceOpsEnabled) return;
    const int64_t now = GameTime::ServerTimeSeconds();
    if (const auto* ops = events.GetOngoingEvent(EventType::AllianceOps, Progress().Time)) {
        // For an event from 1000000 to 1259200 the last day begins at 1172800. The notice is
        // ops_started before that, ops_ending from then on and ops_ended from 1259200. The event
        // is looked up by the game's time and its stage by the server's, so the end can be past
        // although the event was found.
        const int64_t lastDay = ops->EndTime() - AllianceOpsNotificationTime;
        if (now < lastDay) return AddNotice(_allianceOpsMessage, "ops_started", ops->StartTime());
        if (now < ops->EndTime()) return AddNotice(_allianceOpsMessage, "ops_ending", lastDay);
        return AddNotice(_allianceOpsMessage, "ops_ended", ops->EndTime());
    }
    // Asks which event will be running a day from now. One that starts at 500000 is found from
    // 413600 on, and that is also the time the notice bears.
    if (const auto* next =
            events.GetOngoingEvent(EventType::AllianceOps, Progress().Time + AllianceOpsNotificationTime))
        AddNotice(_allianceOpsMessage, "ops_starting", next->StartTime() - AllianceOpsNotificationTime);
}

void ChatManager::AddMonsterIslandMessageIfNeeded() {
    const EventsConfiguration& events = *Progress().Config->Events;
    const auto* island =
        events.HexMapEnabled() ? events.GetOngoingEvent(EventType::MonsterIsland, Progress().Time) : nullptr;
    if (!island) return;
    // Counted from a start of 0, the island opens at 86400, its last day begins at 172800 and it
    // closes at 259200. The last stage is as long as the start offset, so a change to that
    // constant moves both ends of it.
    const int64_t opens = island->StartTime() + MonsterIslandStartNotificationOffset,
                  closes = opens + MonsterIslandDuration;
    const int64_t lastDay = island->StartTime() + MonsterIslandDuration, now = GameTime::ServerTimeSeconds();
    if (now < opens) return AddNotice(_monsterIslandMessage, "monsterisland_starting", island->StartTime());
    if (now < lastDay) return AddNotice(_monsterIslandMessage, "monsterisland_started", opens);
    if (now < closes) return AddNotice(_monsterIslandMessage, "monsterisland_ending", lastDay);
    AddNotice(_monsterIslandMessage, "monsterisland_ended", closes);
}

void ChatManager::AddNotice(std::shared_ptr<ChatMessage>& remembered, const std::string& eventType, int64_t time) {
    const std::string key = Language::GetAllianceEventKey(eventType);
    // The key names the stage, so repeated calls during one stage add one line. A new stage gets a
    // new line, and the earlier one stays in the list. The time passed in is when the stage began,
    // so the notice sorts in among the lines of that moment.
    if (remembered && remembered->Text.Id == key) return;
    remembered = ChatMessage::MakeSystemLine(time, key);
    AddLine(AllianceChatMessages, remembered, OnAllianceChatChange);
}

}  // namespace morvik
