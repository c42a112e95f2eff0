#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "client/chat/chat_message.h"
#include "client/runtime/cached_pref.h"
#include "client/runtime/zor_behaviour.h"
#include "client/services/feature_status.h"
#include "core/support/event.h"
#include "engine/scene/handle.h"
#include "net/messages/chat_messages.h"
#include "rules/social/alliance/alliance_event.h"

namespace morvik {

class AllianceManager;
class ConfigurationManager;
class GameProgress;
class GameProgressManager;
class ServerConnector;
struct ChatMessage;

enum class MuteReason : int32_t;
namespace chat {
class ServerChatRequest;
}

// The lines of the global room and of the player's alliance, with the alliance's events among them. Nothing of it is
// saved: the lists are emptied whenever the chat's connection opens or closes, and the server fills them again.
class ChatManager : public ZorBehaviour {
public:
    using Lines = std::deque<std::shared_ptr<ChatMessage>>;  // by time, then by name

    static constexpr size_t HistoryCapacity = 200;
    static constexpr int64_t AllianceOpsNotificationTime = 86400;
    static constexpr int64_t MonsterIslandStartNotificationOffset = 86400, MonsterIslandDuration = 172800;

    Lines GlobalChatMessages, AllianceChatMessages;
    Lines AllChatMessages;  // without the notices and the guidelines

    Event<> OnGlobalChatChange, OnAllianceChatChange, OnAnyChatChange;
    Event<const ChatMessage&> OnLineFromOthers;  // as it is written: not for those that a login brings
    Event<bool> OnMuteStatusChange;
    bool OnlyOneLineIsNew = false;  // while they tell of a player's line

    morvik::MuteReason MuteReason{};
    bool MutedGlobalOnly = false;
    int64_t MuteSecondsLeft() const;
    bool IsMuted() const { return MuteSecondsLeft() > 0; }

    bool GlobalChatEnabled() const;
    ChatChannel LastChatChannel() const;
    void SetLastChatChannel(ChatChannel channel) { _lastChatChannelPref.SetValue(NameOf(channel)); }

    bool IsMessageBlocked(const ChatMessage& message) const;
    int32_t GetPendingAllianceMessagesCounter() const;  // unread lines and unanswered requests
    int64_t GetLastAllianceMessageTime() const;         // of the others' lines, or of the last that was seen
    bool PendingFeaturedAllianceMessage() const;
    int64_t GetLatestFeaturedAllianceMessageTime() const;

    // The line joins its list when it comes back from the server.
    void SendChatMessage(ChatChannel channel, const std::string& text);

    void AddGuidelinesMessageIfNeeded();
    void AddAllianceMessagesIfNeeded();  // the notices of the two events that alliances play
    void TriggerAllChatChangeEvents();

    // ---- what arrives ----

    void OnChatLine(const chat::ServerChatRequest& request);
    void OnAllianceEvents(const std::vector<AllianceEvent>& events, bool replaceExisting);

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    void Subscribe();
    const GameProgress& Progress() const;
    bool IsFromOthers(const ChatMessage& message) const;
    void TakeMute(const chat::MuteStatusChangedNotification& mute);
    void OnChatConnectionChanged(bool connected);
    void OnAllianceChanged();
    void LeaveRoomIfNeeded();
    bool AnswerJoinRequest(const AllianceEvent& event, Lines& newLines);  // false: it is no such event
    void RemoveOldAllianceSystemMessages();
    void AddAllianceOpsMessageIfNeeded();
    void AddMonsterIslandMessageIfNeeded();
    void AddNotice(std::shared_ptr<ChatMessage>& remembered, const std::string& eventType, int64_t time);

    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<AllianceManager> _allianceManager;
    std::vector<Subscription> _subscriptions;
    int64_t _mutedUntil = 0;
    CachedPrefString _lastChatChannelPref{"lastchatroom", "Global"};
    // The game's connection, which tells of the alliance, may be slower than the chat's.
    std::vector<chat::ServerChatRequest> _linesBeforeAlliance;
    std::shared_ptr<ChatMessage> _guidelinesMessage, _allianceOpsMessage, _monsterIslandMessage;

    COMPONENT(ChatManager, ZorBehaviour)
};

}  // namespace morvik
