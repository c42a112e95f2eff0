/*
 * Declares the chat row, the data it shows and the interface through which it reports taps. The
 * list hands a ChatEntryConfig to Height() and SetConfiguration(), and the row passes clicks to
 * the handler named in that config. Configs are shared by pointer, so a height measured through
 * one holder is seen by the others.
 */
#pragma once

#include <memory>
#include <string>

#include "client/chat/chat_message.h"
#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/transform.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

class CustomButton;
class ProfileAvatar;
class StyledText;

// What a row asks of whoever made its config. The arguments are references into that config, so an
// implementation that needs them later must copy them.
class IChatMessageActionsHandler {
public:
    virtual ~IChatMessageActionsHandler() = default;
    virtual void OnAcceptJoinRequest(const std::string& playerId) = 0;
    virtual void OnRejectJoinRequest(const std::string& playerId) = 0;
    virtual void OnMessageClicked(const ChatMessage& message, engine::Transform& optionsAnchor) = 0;
    virtual void OnHintButtonClicked() = 0;
};

// A line as it was when it was listed. It is made once, so that a new line measures and fills no row but its own.
struct ChatEntryConfig {
    // Held by value, so the row does not change when the message behind Source does.
    ChatMessage Line;
    std::shared_ptr<const ChatMessage> Source;  // the manager's; none for the player's own line that was just sent
    std::string RaidTierId;
    // Not owned, and called without a null check: it must be set before the row can be clicked and
    // must outlive the config.
    IChatMessageActionsHandler* ChatMessageActionsHandler = nullptr;
    int32_t Height = 0;  // 0 until it is measured
};

// A row is reused for many lines. Height() works from its argument and not from _config, so it can
// measure a line that the row is not showing.
class ChatEntry : public engine::Component, public IScrollListItem<std::shared_ptr<ChatEntryConfig>> {
public:
    // Heights without the message text, which Height() adds: a system line with 40 of text takes
    // 65 + 40 = 105.
    static constexpr int32_t BaseHeight = 120, BaseHeightSystem = 65, BaseHeightRequestJoin = 300;
    static constexpr int32_t BaseHeightRequestAnswered = 240, BaseHeightGuidelines = 120;

    int32_t Spacing() const override { return 31; }
    int32_t Height(const std::shared_ptr<ChatEntryConfig>& config) override;
    void SetConfiguration(const std::shared_ptr<ChatEntryConfig>& config) override;
    // Forgetting the config makes the next SetConfiguration() fill the row in full, even if the
    // same line comes back.
    void ReturnedToPool() override { _config.reset(); }

private:
    StyledText& TextFor(const ChatMessage& line) const;
    void ShowPlayer(const ChatEntryConfig& config);
    void ShowJoinRequest(const ChatMessage& line);
    void AnswerJoinRequest(bool accept);

    engine::Handle<engine::Object> _playerInfo, _systemInfo, _guidelines, _joinRequest, _joinRequestButtons;
    engine::Handle<engine::Object> _developerBadge, _optionsAnchor;
    engine::Handle<CustomButton> _button, _hintButton, _acceptButton, _rejectButton;
    engine::Handle<ProfileAvatar> _avatar;
    engine::Handle<StyledText> _playerName, _allianceName, _level, _timeStamp, _message, _joinRequestCaption;
    engine::Handle<StyledText> _systemMessage, _systemTimeStamp, _guidelinesText;
    // The line on show, or null while the row lies in the pool.
    std::shared_ptr<ChatEntryConfig> _config;

    COMPONENT(ChatEntry, engine::Component)
};

}  // namespace morvik
