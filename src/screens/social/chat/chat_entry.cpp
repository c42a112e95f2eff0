/*
 * Fills one pooled row of the chat list and tells the list how tall that row will be. Height()
 * adds the measured text to a fixed base for the kind of message and keeps the sum in the shared
 * config. SetConfiguration() chooses between the system, guidelines and player parts of the row,
 * then lets ShowPlayer() and ShowJoinRequest() fill the rest. The button callbacks read _config at
 * the time of the click, so they act on the line the row shows then.
 */
#include "screens/social/chat/chat_entry.h"

#include "client/chat/chat_message.h"
#include "client/content/localisation/language.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"
#include "rules/common/formatting_tags.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_builder.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(ChatEntry) = {
    FIELD(_playerInfo),
    FIELD(_systemInfo),
    FIELD(_guidelines),
    FIELD(_joinRequest),
    FIELD(_joinRequestButtons),
    FIELD(_developerBadge),
    FIELD(_optionsAnchor),
    FIELD(_button),
    FIELD(_hintButton),
    FIELD(_acceptButton),
    FIELD(_rejectButton),
    FIELD(_avatar),
    FIELD(_playerName),
    FIELD(_allianceName),
    FIELD(_level),
    FIELD(_timeStamp),
    FIELD(_message),
    FIELD(_joinRequestCaption),
    FIELD(_systemMessage),
    FIELD(_systemTimeStamp),
    FIELD(_guidelinesText),
};

namespace {

// Gives the height of a row without its message text. A pending join request starts at 300 because
// it carries two buttons, an answered one at 240. Types not named here fall to the system height.
int32_t BaseHeightOf(ChatMessageType type) {
    switch (type) {
        case ChatMessageType::User: return ChatEntry::BaseHeight;
        case ChatMessageType::PendingJoinRequest: return ChatEntry::BaseHeightRequestJoin;
        case ChatMessageType::AcceptedJoinRequest:
        case ChatMessageType::RejectedJoinRequest: return ChatEntry::BaseHeightRequestAnswered;
        case ChatMessageType::Guidelines: return ChatEntry::BaseHeightGuidelines;
        default: return ChatEntry::BaseHeightSystem;
    }
}

}  // namespace

// Height() measures with this label and SetConfiguration() fills it, so both must pick it by the
// same test. The system test comes first and wins over the message type.
StyledText& ChatEntry::TextFor(const ChatMessage& line) const {
    if (line.ShownAsSystemMessage()) return *_systemMessage;
    return line.MessageType == ChatMessageType::Guidelines ? *_guidelinesText : *_message;
}

int32_t ChatEntry::Height(const std::shared_ptr<ChatEntryConfig>& config) {
    // Zero means not measured yet. Any other value is reused, so a line is measured once until
    // something sets its height back to 0.
    if (config->Height > 0) return config->Height;
    const int32_t base = BaseHeightOf(config->Line.MessageType);
    // An inactive row answers with the base alone and leaves the config at 0, so that a later
    // call, made when it is active, still measures the text.
    if (!Owner().ActiveInTree()) return base;
    TextBuilder text;
    text.Append(Language::GetText(config->Line.Text), {}, false, false);
    text.FinaliseForDisplay();
    // The fraction of the text height is cut off: a User line whose text needs 41.7 gets 120 + 41
    // = 161.
    return config->Height = base + static_cast<int32_t>(TextFor(config->Line).GetPreferredHeight(text));
}

void ChatEntry::SetConfiguration(const std::shared_ptr<ChatEntryConfig>& config) {
    const ChatMessage& line = config->Line;
    const bool isSystem = line.ShownAsSystemMessage(), isGuidelines = line.MessageType == ChatMessageType::Guidelines;
    // The row already shows this config if the old value equals the new one. Names, text and the
    // time label then stay as they were filled.
    if (std::exchange(_config, config) == config) return ShowJoinRequest(line);  // whose buttons work again

    (isSystem ? _systemTimeStamp : _timeStamp)->SetKey(Language::GetFriendlyTimeAgo(line.ServerTime));
    _systemInfo->SetActive(isSystem);
    _guidelines->SetActive(isGuidelines);
    _playerInfo->SetActive(!isSystem && !isGuidelines);
    // Must go to the same label that Height() measured, or the text would not fit the row.
    TextFor(line).SetKey(line.Text);
    _hintButton->OnClick = [this] { _config->ChatMessageActionsHandler->OnHintButtonClicked(); };
    // Relies on the SetActive() calls above. For system and guidelines lines the player labels
    // keep old values, which stay hidden with their parent.
    if (_playerInfo->Active()) ShowPlayer(*config);
    ShowJoinRequest(line);
}

void ChatEntry::ShowPlayer(const ChatEntryConfig& config) {
    const ChatMessage& line = config.Line;
    _playerName->SetText(DisableMarkup(line.PlayerName));
    _allianceName->SetText(DisableMarkup(line.AllianceName));
    // The object that holds the label is switched off for a player without an alliance.
    _allianceName->Owner().SetActive(!line.AllianceName.empty());
    _avatar->Configure(line.AvatarId, line.AvatarBackgroundId, line.AvatarPinId, config.RaidTierId,
                       line.SeasonBundleFrameActive, {});
    _level->SetText(std::to_string(line.XpLevel));
    _developerBadge->SetActive(line.Developer);
    _button->OnClick = [this] {
        // A line without a player id has nobody to act on, so a click on it does nothing.
        if (_config->Line.PlayerId.empty()) return;
        _config->ChatMessageActionsHandler->OnMessageClicked(_config->Line, _optionsAnchor->Transform());
    };
}

void ChatEntry::ShowJoinRequest(const ChatMessage& line) {
    using enum ChatMessageType;
    const bool pending = line.MessageType == PendingJoinRequest, accepted = line.MessageType == AcceptedJoinRequest;
    // This block belongs to three message types, and a reused row may still show it from its last
    // line, so it is switched on or off on each call.
    _joinRequest->SetActive(pending || accepted || line.MessageType == RejectedJoinRequest);
    if (!_joinRequest->Active()) return;
    _joinRequestButtons->SetActive(pending);
    _joinRequestCaption->SetFormatKey(pending    ? "alliance.chat.joinrequest"
                                      : accepted ? "alliance.chat.joinrequest.accepted"
                                                 : "alliance.chat.joinrequest.rejected",
                                      L(DisableMarkup(line.NameOfPlayerWhoReplied)));
    // AnswerJoinRequest() switches both buttons off. They are switched on again here, since the
    // row may now show another request or the same one anew.
    _acceptButton->SetInteractable(true);
    _rejectButton->SetInteractable(true);
    _acceptButton->OnClick = [this] { AnswerJoinRequest(true); };
    _rejectButton->OnClick = [this] { AnswerJoinRequest(false); };
}

void ChatEntry::AnswerJoinRequest(bool accept) {
    // Both go dead before the handler runs, so a second tap cannot send a second or opposite
    // answer.
    _acceptButton->SetInteractable(false);
    _rejectButton->SetInteractable(false);
    // The handler may change the list and so return this row to the pool, which resets _config.
    // The local copy keeps the line, and the id passed by reference, alive until the call is over.
    const std::shared_ptr<ChatEntryConfig> config = _config;
    if (accept) return config->ChatMessageActionsHandler->OnAcceptJoinRequest(config->Line.PlayerId);
    config->ChatMessageActionsHandler->OnRejectJoinRequest(config->Line.PlayerId);
}

}  // namespace morvik
