/*
 * Runs the full-size chat as one screen that shows a single channel at a time. The view reads its
 * managers, its configuration and the current channel from here and sends user input back through
 * the public methods, while actions on a single chat line arrive through the message handler
 * interface. The current channel is the state the rest hangs on: the entries, the line still being
 * sent and the room lookup all refer to it, so a channel change has to keep them in step.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/services/feature_status.h"
#include "engine/scene/handle.h"
#include "engine/scene/transform.h"
#include "rules/common/text_key.h"
#include "rules/social/chat_room.h"
#include "rules/state/language_type.h"
#include "screens/social/chat/chat_entry.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceManager;
class ChatConfiguration;
class ChatManager;
class ChatViewController;
class GameProgressManager;
class ServerConnector;
struct ChatEntryConfig;
struct ChatMessage;

// The chat at full size: the global room and the alliance's, with all that can be done about a line.
class ChatActivity : public Activity, public IChatMessageActionsHandler {
public:
    std::string Name() const override { return "Chat"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }

    void Prepare(ChatChannel chatChannel);
    void Enter() override;
    void Resume() override;
    void Leave() override;

    // ---- for the view ----

    ChatManager& Chat() const;
    // The const here covers only the activity: the managers are handed out mutable, while the
    // configuration is read-only.
    AllianceManager& Alliances() const;
    const ChatConfiguration& Config() const;
    bool GlobalChatUnlocked() const;
    bool HasAllianceChat() const;
    ChatChannel CurrentChatChannel() const { return _channel; }
    TextKey GetChatRoomName(LanguageType language) const;

    void ChangeCurrentChannel(ChatChannel chatChannel);
    void UpdateCurrentChatHistory();
    void SendChatMessage(const std::string& message);
    void ShowSettingsDropdown(engine::Transform& target, bool showChatRooms);
    void ShowFeaturedMessageDialog(bool resetPreviewVisibilitySetting);
    void ShowAllianceNotJoinedDialog();

    // ---- about a line ----

    void BlockPlayer(const std::string& playerId, const std::string& playerName, int64_t messageTime);
    // The report dialog calls this through a reference to the activity that it captured, so the
    // activity has to outlive that dialog.
    void ReportPlayer(const std::string& playerId, const std::string& playerName, int64_t messageTime,
                      ReportCategory category);
    // The overrides below let a chat entry act through IChatMessageActionsHandler without
    // depending on this class.
    void OnAcceptJoinRequest(const std::string& playerId) override;
    void OnRejectJoinRequest(const std::string& playerId) override;
    void OnMessageClicked(const ChatMessage& message, engine::Transform& optionsAnchor) override;
    void OnHintButtonClicked() override;

private:
    using Entries = std::vector<std::shared_ptr<ChatEntryConfig>>;

    void Subscribe();
    void NextFrameIfOnTop(std::function<void()> action);
    std::shared_ptr<ChatEntryConfig> MakeEntry(const std::shared_ptr<ChatMessage>& message);
    void RebuildEntries();
    TextKey TypedText(const std::string& message) const;
    void UpdateAllianceChat();
    void UpdateAllianceBadge();
    void ShowFeaturedMessageIfPending();
    void UpdateMuteUI();
    void ShowMuteReasonIfNeeded();
    std::optional<ChatRoomDefinition> CurrentRoom() const;  // none in the alliance's channel
    // The 0 is an ordinary number to the compiler, unlike the empty optional of CurrentRoom, so
    // callers must test for it before using it as an id.
    int32_t CurrentAllianceId() const;                      // 0 in the global one
    std::function<void(const std::string&)> AllianceErrorHandler();
    bool MayAnswerJoinRequests() const;

    engine::Handle<ChatViewController> _view;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ChatManager> _chatManager;
    engine::Handle<AllianceManager> _allianceManager;
    std::vector<Subscription> _subscriptions;
    Entries _entries;           // of the current channel
    std::string _lineOnItsWay;  // to that channel, until the server's copy is there
    // A new activity starts on the global channel with nothing set up and no mute dialog shown.
    ChatChannel _channel = ChatChannel::Global;
    bool _channelSetUp = false;
    bool _muteDialogShown = false;

    COMPONENT(ChatActivity, Activity)
};

void RegisterChatTypes();

}  // namespace morvik
