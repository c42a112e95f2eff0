#pragma once

#include <functional>
#include <vector>

#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "client/services/feature_status.h"
#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "screens/hud/overlay_parts.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine
class AllianceManager;
class ChatManager;
class CountIndicator;
class CustomButton;
class ServerConnector;
class StyledText;
struct ChatMessage;

class RecentChatHistoryEntry : public engine::Component {
public:
    void SetMessage(const ChatMessage& message);
    void SetEmpty();

private:
    engine::Handle<engine::Image> _icon;
    engine::Handle<StyledText> _text;

    COMPONENT(RecentChatHistoryEntry, engine::Component)
};

// The newest lines of a channel, on other screens: "templates/chat/strip". Its child "Open" takes taps, for whoever
// holds it to bind; the close button shows when there is something for it to do.
class RecentChatHistory : public ZorBehaviour, public IRecentChatHistory {
public:
    void Prepare(std::function<void()> closeAction, ChatChannel channel) override;
    void ChangeChannel(ChatChannel channel) override;

    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }

private:
    void UpdateChatHistory();
    void ShowNoMessagesLabel(bool show);

    engine::Handle<CustomButton> _closeButton;
    engine::Handle<engine::Object> _loadingIndicator;
    engine::Handle<engine::CanvasGroup> _noMessages;
    std::vector<engine::Handle<RecentChatHistoryEntry>> _rows;  // the first shows the newest line
    engine::Handle<CountIndicator> _badge;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<ChatManager> _chatManager;
    engine::Handle<AllianceManager> _allianceManager;
    ChatChannel _channel = ChatChannel::Global;
    bool _outdated = true;
    std::vector<Subscription> _subscriptions;

    COMPONENT(RecentChatHistory, ZorBehaviour)
};

// Brings such a strip in for each line that somebody else writes into its channel, and takes it away once the line can
// have been read. One that is closed stays away for as long as the screen is up.
class NewChatLine : public ZorBehaviour, public IRecentChatHistory {
public:
    static constexpr float ReadingSeconds = 6;

    void Prepare(std::function<void()> closeAction, ChatChannel channel) override;
    void ChangeChannel(ChatChannel channel) override;
    void ShowLatest();  // the newest line once more

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Routine ShowStrip();

    engine::Handle<RecentChatHistory> _strip;
    engine::Handle<ChatManager> _chatManager;
    ChatChannel _channel = ChatChannel::Global;
    Subscription _lines;
    const TaskTag _showTag{"new_chat_line"};

    COMPONENT(NewChatLine, ZorBehaviour)
};

}  // namespace morvik
