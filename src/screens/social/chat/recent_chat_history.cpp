/*
 * Shows the latest chat lines in a small fixed set of rows, and pops up a strip when somebody else
 * writes. In RecentChatHistory, events and channel changes merely set _outdated, and OnFrame()
 * rebuilds the rows once from the chat manager. Each RecentChatHistoryEntry turns one message into
 * an icon and a single line of coloured text. NewChatLine listens for lines from others in its
 * channel and runs a task that grows its strip, waits and shrinks it again.
 */
#include "screens/social/chat/recent_chat_history.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/chat/chat_manager.h"
#include "client/chat/chat_message.h"
#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/ui_tools.h"
#include "client/services/common_utils.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "core/support/text.h"
#include "core/support/vectors.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/layout/canvas.h"
#include "engine/scene/object.h"
#include "rules/common/formatting_tags.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

COMPONENT_FIELDS(RecentChatHistoryEntry) = {FIELD(_icon), FIELD(_text)};
COMPONENT_FIELDS(RecentChatHistory) = {FIELD(_closeButton),  FIELD(_loadingIndicator), FIELD(_noMessages),
                                       FIELD(_rows),         OPTIONAL_FIELD(_badge),   INJECT(_serverConnector),
                                       INJECT(_chatManager), INJECT(_allianceManager)};
COMPONENT_FIELDS(NewChatLine) = {FIELD(_strip), INJECT(_chatManager)};

void RecentChatHistory::Prepare(std::function<void()> closeAction, ChatChannel channel) {
    // Without a close action there is no button. The test has to come before the action is moved
    // away on the next line.
    _closeButton->Owner().SetActive(bool(closeAction));
    _closeButton->OnClick = std::move(closeAction);
    ChangeChannel(channel);
}

void RecentChatHistory::ChangeChannel(ChatChannel channel) {
    _channel = channel;
    _outdated = true;
}

void RecentChatHistory::OnEnabled() {
    // Has the rows filled on the next frame, without waiting for an event.
    _outdated = true;
    _subscriptions.push_back(
        _serverConnector->Chat().OnChatServiceConnectionChanged.Subscribe([this](bool) { _outdated = true; }));
    _subscriptions.push_back(_chatManager->OnAnyChatChange.Subscribe([this] { _outdated = true; }));
    _subscriptions.push_back(_allianceManager->OnCurrentAllianceChange.Subscribe([this](bool isDifferent) {
        // Applies when the player is left without an alliance. A change to another alliance keeps
        // the channel.
        if (isDifferent && !_allianceManager->AllianceJoined()) ChangeChannel(ChatChannel::Global);
    }));
}

// Once for all the lines that a login brings.
void RecentChatHistory::OnFrame() {
    // The flag is cleared before the update runs, so a change reported during it leads to another
    // update on the next frame.
    if (std::exchange(_outdated, false)) UpdateChatHistory();
}

void RecentChatHistory::UpdateChatHistory() {
    // With global chat switched off, the alliance lines are shown even if the channel says global.
    const bool onlyAlliance = _channel == ChatChannel::Alliance || !_chatManager->GlobalChatEnabled();
    if (onlyAlliance) _chatManager->AddAllianceMessagesIfNeeded();
    const ChatManager::Lines& lines =
        onlyAlliance ? _chatManager->AllianceChatMessages : _chatManager->GlobalChatMessages;
    const bool connected = _serverConnector->Chat().ChatServiceConnected();
    size_t filled = 0;
    // Goes from the newest line back, so the first row holds the newest. Without a connection no
    // row is filled.
    for (auto line = lines.rbegin(); connected && line != lines.rend() && filled < _rows.size(); line++) {
        // Skipped lines use up no row: with four rows and five lines, two of them blocked, three
        // rows are filled and the fourth is emptied below.
        if ((*line)->MessageType != ChatMessageType::Guidelines && !_chatManager->IsMessageBlocked(**line))
            _rows[filled++]->SetMessage(**line);
    }
    for (size_t i = filled; i < _rows.size(); i++) _rows[i]->SetEmpty();
    _loadingIndicator->SetActive(!connected);
    ShowNoMessagesLabel(connected && filled == 0);
    if (_badge) _badge->SetCount(_chatManager->GetPendingAllianceMessagesCounter());
}

void RecentChatHistory::ShowNoMessagesLabel(bool show) {
    // Ends a fade that is still running; otherwise it would go on setting the alpha chosen below.
    StopAllRoutines();
    // Has to be read before the label is switched on. The fade then runs when the label appears
    // and not on each refresh while it is in view.
    const bool appears = show && !_noMessages->Owner().Active();
    _noMessages->Owner().SetActive(show);
    _noMessages->SetAlpha(1);
    if (appears) UiTools::GenericTween(*this, 0.4f, [this](float phase) { _noMessages->SetAlpha(phase); });
}

void RecentChatHistoryEntry::SetMessage(const ChatMessage& message) {
    constexpr size_t LongestName = 13;
    const bool system = message.ShownAsSystemMessage(), alliance = message.ChatChannel == ChatChannel::Alliance;
    const Color brackets = engine::Palette::Get(system ? "yellow" : alliance ? "teal-light" : "olive-light");
    const TextColor nameColor = system     ? TextColor::BrightYellow
                                : alliance ? TextColor::AllianceCyan
                                           : TextColor::LightGreen;
    // The length is counted in UTF-16 units. A name of 13 stays whole, and one of 14 is cut to 12
    // with three dots added.
    const std::string name = ToUtf16(message.PlayerName).size() > LongestName
                                 ? CommonUtils::Truncate(message.PlayerName, LongestName - 1) + "..."
                                 : message.PlayerName;
    std::string text = Language::GetText(message.Text);
    // Line breaks become spaces, so that the message stays on one line of the row.
    std::ranges::replace_if(
        text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    // The opening bracket goes through DisableMarkup() like the name, so that it is shown as a
    // character and not read as the start of a tag.
    _text->SetText(Language::ColoredText(DisableMarkup("["), brackets) +
                   Language::ColoredText(DisableMarkup(name), UiStyles::GetTextColor(nameColor)) +
                   Language::ColoredText("]", brackets) + " " + text);
    _icon->SetSprite(CommonIcons::GetIcon(alliance ? IconType::ChatAlliance : IconType::ChatGlobal));
    // SetEmpty() may have hidden the icon when the row was last used.
    _icon->Owner().SetActive(true);
}

void RecentChatHistoryEntry::SetEmpty() {
    _icon->Owner().SetActive(false);
    _text->SetText("");
}

// ---- a new line ----

void NewChatLine::Prepare(std::function<void()> closeAction, ChatChannel channel) {
    EnsureInjection();
    _channel = channel;
    // Closing also ends the subscription, so no new line brings the strip back until OnEnabled()
    // subscribes again. The caller's action runs last, after the strip is hidden. As this is
    // passed on even when closeAction is empty, the strip gets a close action in either case.
    const auto close = [this, closeAction = std::move(closeAction)] {
        _lines.Cancel();
        TaskManager::KillAllWithTag(_showTag);
        _strip->Owner().SetActive(false);
        Fire(closeAction);
    };
    _strip->Prepare(close, channel);
}

void NewChatLine::ChangeChannel(ChatChannel channel) {
    _channel = channel;
    _strip->ChangeChannel(channel);
}

void NewChatLine::OnEnabled() {
    _lines = _chatManager->OnLineFromOthers.Subscribe([this](const ChatMessage& line) {
        if (line.ChatChannel == _channel) ShowLatest();
    });
}

void NewChatLine::ShowLatest() {
    // A line that comes while the strip is up ends the running task and starts a new one, which
    // gives the reader the full time again.
    TaskManager::KillAllWithTag(_showTag);
    BehaviourExtension::StartTask(*this, ShowStrip(), {_showTag});
}

// Stops the task as well as the subscription and hides the strip, so that it is not left half
// grown for the next time.
void NewChatLine::OnDisabled() {
    _lines.Cancel();
    TaskManager::KillAllWithTag(_showTag);
    if (_strip) _strip->Owner().SetActive(false);
}

Routine NewChatLine::ShowStrip() {
    constexpr float PopSeconds = 0.2f;
    engine::Object& strip = _strip->Owner();
    // Starts from the size the strip has now: if interrupted at 0.6, it grows from 0.6 to 1
    // instead of jumping back to 0.
    const float from = strip.Active() ? strip.Transform().LocalScale().x : 0;
    const std::function<void(float)> grow = [&strip, from](float phase) {
        strip.Transform().SetLocalScale(Lerp(from, 1.0f, phase));
    };
    const std::function<void(float)> shrink = [&strip](float phase) { strip.Transform().SetLocalScale(1 - phase); };
    strip.SetActive(true);
    co_yield Task::GenericTween(PopSeconds, grow);
    // Waits in unscaled time, so the game's time scale does not change how long the line can be
    // read.
    co_yield WaitForUnscaledSeconds(ReadingSeconds);
    co_yield Task::GenericTween(PopSeconds, shrink);
    // Once it is inactive, the next run starts growing from 0.
    strip.SetActive(false);
}

}  // namespace morvik
