/*
 * Runs the chat view: its tabs, the scrolled list, the input field and the pinned alliance
 * message. Prepare() has to come first, as it sets the activity and creates the list that the
 * other methods use. A tab switch passes through OnTabSwitched(), which either shows the channel
 * or refuses it. Lines arrive through UpdateMessageHistory() or AppendMessage(), and OnFrame()
 * then lays them out, follows the keyboard and asks again for an update that was held back.
 * Whether the reader has scrolled back is read from the scroll-down button being active.
 */
#include "screens/social/chat/chat_view_controller.h"

#include <algorithm>
#include <cmath>

#include "client/alliance/alliance_manager.h"
#include "client/chat/chat_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "core/support/clock.h"
#include "core/support/vectors.h"
#include "core/support/white_space.h"
#include "engine/input/keyboard.h"
#include "engine/input/pointer.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "engine/scene/transform.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/chat_room.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/chat/chat_activity.h"
#include "screens/social/chat/chat_dialogs.h"
#include "screens/social/chat/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(ChatViewController) = {
    FIELD(_activityLayout),   FIELD(_tabs),
    FIELD(_allianceTab),      FIELD(_scroll),
    FIELD(_entryTemplate),    FIELD(_input),
    FIELD(_layout),           FIELD(_sendBox),
    FIELD(_loadingIndicator), FIELD(_noMessages),
    FIELD(_topShadow),        FIELD(_roomCaption),
    FIELD(_sendButton),       FIELD(_dismissKeyboardButton),
    FIELD(_settingsButton),   FIELD(_scrollDownButton),
    FIELD(_roomInfoButton),   FIELD(_showPreviewButton),
    FIELD(_previewButton),    FIELD(_closePreviewButton),
    FIELD(_roomLanguage),     FIELD(_roomType),
    FIELD(_previewText),      FIELD(_banner),
};

void ChatViewController::Prepare(ChatActivity& activity) {
    _activity = activity;
    _tabs->Prepare({TabType::ChatGlobal, TabType::ChatAlliance});
    _tabSwitches = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); });
    _allianceTab->SetActive(activity.HasAllianceChat());
    _input->Reset();
    _input->SetCharacterLimit(activity.Config().ChatMessageLength);
    // With a single room there is nothing to choose, so neither the caption nor the picker is
    // offered.
    _roomCaption->SetActive(HasManyLanguages());
    _roomInfoButton->SetInteractable(HasManyLanguages());
    // The list outlives a Prepare(), so a second call reuses it. ClearHistory() below needs it to
    // exist and removes what an earlier use left in it.
    if (!_list)
        _list = std::make_unique<List>(List::Configurations(), _entryTemplate->Root(), *_scroll, *_scroll->Content);
    ClearHistory();
    RefreshChatRoomInfo();
    RefreshFeaturedMessagePreview();
    BindButtons();
}

void ChatViewController::BindButtons() {
    _activityLayout->SetCloseButtonAction([this] { _activity->Close(); });
    _sendButton->OnClick = [this] { SendChatMessage(_input->Text()); };
    _input->OnSubmit = [this](const std::string& text) {
        SendChatMessage(text);
        // A phone's return key puts the keyboard away; at a desktop's the next line follows.
        if (!text.empty() && _input->EditingEnabled() && engine::Keyboard::Height() <= 0) _input->StartEdit();
    };
    _dismissKeyboardButton->OnClick = [this] { _input->StopEdit(); };
    _scrollDownButton->OnClick = [this] { ScrollToNewest(); };
    _settingsButton->OnClick = [this] {
        _activity->ShowSettingsDropdown(_settingsButton->Transform(),
                                        _tabs->CurrentTab == TabType::ChatGlobal && HasManyLanguages());
    };
    _roomInfoButton->OnClick = [this] { ShowChatRoomPickerDialog(_activity->Manager()); };
    _previewButton->OnClick = [this] { _activity->ShowFeaturedMessageDialog(false); };
    // Both buttons flip the same setting. Which of them can be seen depends on its value.
    _showPreviewButton->OnClick = _closePreviewButton->OnClick = [this] { ToggleFeaturedMessagePreview(); };
}

// The send box height drives the other two positions: with a notch it is 264, which puts the
// scroll-down button at 344 and the lower edge of the list at 264.
void ChatViewController::SetScreenSizeDependantElements() {
    const bool notch = DeviceInfo::HasNotch();
    const float sendBoxHeight = notch ? 264 : 200;
    _sendBox->Transform().SetInset(engine::Edge::Bottom, 0, sendBoxHeight);
    _scrollDownButton->Transform().SetAnchoredPosition({-90, sendBoxHeight + 80});
    _scroll->Transform().SetOffsetMin({40, sendBoxHeight});
    // The screen size can be reported before Prepare() has made the list.
    if (!_list) return;
    for (const List::Item& item : _list->Items()) item.Configuration->Height = 0;  // texts break elsewhere now
}

// Counts the configured chat rooms; more than one is taken to mean a choice of languages.
bool ChatViewController::HasManyLanguages() const { return _activity->Config().ChatRooms.size() > 1; }

void ChatViewController::RefreshChatRoomInfo() {
    const ChatRoomDefinition room = UserSettings::CurrentChatRoom();
    _roomType->SetKey(ChatRoomPickerDialog::NameOf(room.RoomType, _activity->Config()));
    _roomLanguage->SetKey(_activity->GetChatRoomName(room.Language));
}

// ---- tabs ----

void ChatViewController::SwitchTo(ChatChannel channel) {
    _tabs->SwitchTab(channel == ChatChannel::Alliance ? TabType::ChatAlliance : TabType::ChatGlobal);
}

// Brings the tabs into line after the alliance chat has come or gone. Nothing more is needed while
// it exists or while the global tab is open.
void ChatViewController::ChangeTabsIfNecessary() {
    _allianceTab->SetActive(_activity->HasAllianceChat());
    if (_activity->HasAllianceChat() || _tabs->CurrentTab == TabType::ChatGlobal) return;
    // With the alliance chat gone and global chat switched off, no channel is left to show.
    if (!_activity->Chat().GlobalChatEnabled()) return _activity->Close();
    _input->StopEdit();
    _input->Reset();  // what was meant for the alliance is not for everybody
    SwitchTo(ChatChannel::Global);
}

// Lets a tab open or tells the player why it may not. Each refusal shows its reason first and then
// goes to RefuseTab().
void ChatViewController::OnTabSwitched(TabType tab) {
    ActivityManager& screens = _activity->Manager();
    engine::Transform& button = _tabs->GetTabRectTransform(tab);
    if (tab == TabType::ChatGlobal) {
        if (_activity->GlobalChatUnlocked()) return ShowChannel(ChatChannel::Global);
        screens.ShowInformationBox("chat.global",
                                   {"chat.info.level_requirement", _activity->Config().GlobalLevelRequirement}, button);
        return RefuseTab(ChatChannel::Global);
    }
    if (_activity->HasAllianceChat()) return ShowChannel(ChatChannel::Alliance);
    // An enabled alliance feature means the player has just not joined one; otherwise the feature
    // itself is unavailable.
    if (_activity->Alliances().Config().Enabled) {
        _activity->ShowAllianceNotJoinedDialog();
    } else {
        screens.ShowInformationBox("chat.alliance", "alliance.info.temporarilyunavailable", button);
    }
    RefuseTab(ChatChannel::Alliance);
}

// Back to the other tab, unless that would refuse too.
void ChatViewController::RefuseTab(ChatChannel refused) {
    const bool toGlobal = refused == ChatChannel::Alliance;
    // If both tabs refuse, switching back would bounce between them without end. The view stays
    // where it is and the field is closed for writing.
    if (toGlobal ? !_activity->GlobalChatUnlocked() : !_activity->HasAllianceChat())
        return _input->SetEditingEnabled(false);
    // The switch is put off a little, so that it does not run inside the tab event that is still
    // being handled.
    BehaviourExtension::ExecuteDelayedAction(
        *this, 0.1f, [this, toGlobal] { SwitchTo(toGlobal ? ChatChannel::Global : ChatChannel::Alliance); });
}

void ChatViewController::ShowChannel(ChatChannel channel) {
    const bool global = channel == ChatChannel::Global, hasTabs = _activity->Chat().GlobalChatEnabled();
    // The tabs are hidden in one case: the alliance channel while global chat is switched off.
    _tabs->Owner().SetActive(hasTabs || global);
    _roomInfoButton->Owner().SetActive(global);
    // PlaceList() asks the activity for the current channel, so the change must be made before it.
    _activity->ChangeCurrentChannel(channel);
    PlaceList();
    ScrollToNewest();
}

// Below the tabs and what hangs on them, so that the oldest line can be read.
void ChatViewController::PlaceList() {
    const bool global = _activity->CurrentChatChannel() == ChatChannel::Global;
    // The starting edge is 0 without tabs, -200 for global and -140 for the alliance.
    float top = !_activity->Chat().GlobalChatEnabled() ? 0 : global ? -200 : -140;
    const engine::Transform& pinned = _previewButton->Transform();
    // An active pinned message overrides that edge with its own lower one: anchored at -140 and 90
    // high, it gives -230. Callers therefore show or hide the message before they call this.
    if (_previewButton->Owner().Active()) top = pinned.AnchoredPosition().y - pinned.Size().y;
    _topShadow->Transform().SetAnchoredPosition({0, top});
    _scroll->Transform().SetOffsetMax({-40, top});
}

void ChatViewController::SetPendingAllianceMessagesCounter(int32_t count) { _allianceTab->Indicator().SetCount(count); }

// ---- the list ----

bool ChatViewController::ScrollLocked() const {
    const engine::Input& input = engine::Input::Current();
    // The reader holds the list while it still glides faster than 2, or while a finger or the
    // primary button is down anywhere on the screen, not just on the list.
    return std::abs(_scroll->Velocity().y) > 2 || !input.Touches().empty() || input.PrimaryButton();
}

void ChatViewController::ClearHistory() {
    _list->UpdateConfigurations({});
    // With the button hidden, the next UpdateMessageHistory() takes the reader to be at the newest
    // line and scrolls there.
    _scrollDownButton->Owner().SetActive(false);
    _updateHeldBack = false;
}

void ChatViewController::UpdateMessageHistory(const std::vector<Entry>& entries) {
    // An empty history has no place to keep, so it is applied at once, even for a reader who has
    // scrolled back.
    const bool scrolledBack = _scrollDownButton->Owner().Active() && !entries.empty();
    // OnFrame() sees this flag and asks the activity for the history again once the list is let
    // go.
    _updateHeldBack = scrolledBack && ScrollLocked();
    // Keeps an earlier true. UpdateScrollDownButton() clears it when the reader is back at the
    // newest lines.
    _unseenLinesBelow |= scrolledBack;
    if (_updateHeldBack) return;
    if (!scrolledBack) {
        ReplaceEntries(entries);
        return ScrollToNewest();
    }
    // The lowest line in sight that stays is the reader's place, whatever has come or gone below it.
    const auto& items = _list->Items();
    const auto place = std::find_if(items.rbegin(), items.rend(), [&](const List::Item& item) {
        // Entries are compared by pointer: a line counts as staying if the caller passes the same
        // config object again, not an equal copy.
        return item.IsVisible() && std::ranges::count(entries, item.Configuration) > 0;
    });
    // Line and position are copied out, because ReplaceEntries() changes the items that the
    // iterator points into. With no such line, the null entry leads to the early return below.
    const auto [line, position] =
        place == items.rend() ? std::pair(Entry(), 0.0f) : std::pair(place->Configuration, place->Position);
    ReplaceEntries(entries);
    // The rows must be laid out before their new positions can be read.
    _list->Update();
    const auto moved = std::ranges::find(items, line, &List::Item::Configuration);
    if (moved == items.end()) return;
    engine::Transform& content = _scroll->Content->Transform();
    // Moves the content by as much as the line has moved, the other way. If the line went from 500
    // to 620 because 120 came in below it, the content goes from -300 to -420 and the line stays
    // put on the screen.
    content.SetAnchoredPosition(content.AnchoredPosition() + Vector2{0, position - moved->Position});
    // The content has shifted, so the list is brought up to date for the part now in view.
    _list->Update();
}

// A full history loses its oldest line for each new one: the others keep their views.
void ChatViewController::ReplaceEntries(const std::vector<Entry>& entries) {
    const auto& items = _list->Items();
    // Rows ahead of the new first entry are the ones that dropped out. With A B C listed and B C D
    // coming, B is found at index 1, A is removed, and B and C then have the same indexes in both
    // lists. If the first entry is not found, nothing is removed beforehand.
    const auto first =
        entries.empty() ? items.end() : std::ranges::find(items, entries.front(), &List::Item::Configuration);
    if (first != items.end()) _list->RemoveFirst(static_cast<int32_t>(first - items.begin()));
    List::Configurations rows;
    rows.reserve(entries.size());
    for (const Entry& entry : entries) rows.emplace_back("Line", entry);
    _list->UpdateConfigurations(rows);
    UpdateNoMessagesLabel();
}

bool ChatViewController::CanAppendTo(const Entry& last) const {
    // Appending does not drop old lines, so the list may outgrow the history by this much. After
    // that the answer is no, and a full update has to trim it.
    constexpr size_t SpareLines = 10;
    const auto& items = _list->Items();
    return !items.empty() && items.back().Configuration == last && !_scrollDownButton->Owner().Active() &&
           items.size() < ChatManager::HistoryCapacity + SpareLines;
}

// Adds the row without looking at what is already listed. CanAppendTo() is the check to make
// first.
void ChatViewController::AppendMessage(const Entry& entry) {
    _list->AddItem("Line", entry);
    UpdateNoMessagesLabel();
    ScrollToNewest();
}

// The list grows upwards from its newest line. Many lines that come in one frame are laid out once, by OnFrame().
void ChatViewController::ScrollToNewest() {
    // Movement left over from a swipe would carry the list away from the newest line again.
    _scroll->StopMovement();
    _scroll->Content->Transform().SetAnchoredPosition({0, 0});
}

// An empty list says nothing about the room while there is no connection, so the label waits for
// one.
void ChatViewController::UpdateNoMessagesLabel() { _noMessages->SetActive(_connected && _list->Items().empty()); }

void ChatViewController::OnFrame() {
    // Comes before the layout, so that lines released here can be placed in the same frame.
    if (_updateHeldBack && !ScrollLocked()) _activity->UpdateCurrentChatHistory();
    FollowKeyboard();
    _list->Update();
    _sendButton->SetInteractable(_connected && _input->EditingEnabled() && !_input->Text().empty());
    // Reads the content position, so it follows the list update that may have changed it.
    UpdateScrollDownButton();
}

void ChatViewController::UpdateScrollDownButton() {
    // Older lines lie at negative positions. The first 50 units still count as being at the newest
    // line, so a small nudge does not bring up the button.
    constexpr float ScrolledBack = -50;
    const bool show = _scroll->Content->Transform().AnchoredPosition().y < ScrolledBack;
    if (!show) _unseenLinesBelow = false;
    _scrollDownButton->Owner().SetActive(show);
    if (!show) return;
    // Unscaled time keeps the pulse going at the same pace whatever the game's time scale; one
    // cycle takes about 1.26 seconds.
    const auto wave = static_cast<float>(std::sin(5 * Clock::Current().UnscaledTime()));
    // The formula comes to wave / 2 + 0.125, cut off at 0. The alpha peaks at 0.625 for a wave of
    // 1 and is 0 for waves of -0.25 and below. Without unseen lines it rests at 0.5.
    _scrollDownButton->Owner().Get<engine::CanvasGroup>()->SetAlpha(
        _unseenLinesBelow ? std::max(0.0f, wave + (0.25f - wave) / 2) : 0.5f);
}

// ---- writing ----

void ChatViewController::FollowKeyboard() {
    // Where no keyboard covers the screen, an empty field, as each sent line leaves it, is in nobody's way.
    const bool yields = _input->Text().empty() && engine::Keyboard::Height() <= 0;
    // A press anywhere then ends the editing, which is why the dismiss button below is not needed
    // in that case.
    if (yields && _input->KeyboardOpen() && engine::Input::Current().PrimaryButton()) _input->StopEdit();
    _dismissKeyboardButton->Owner().SetActive(_input->KeyboardOpen() && !yields);
    // The layout rises by what the keyboard covers beyond the send box: a keyboard of 900 over a
    // box of 264 gives 636, and one lower than the box gives 0.
    const float inset = std::max(0.0f, _input->GetKeyboardHeight() - _sendBox->Transform().Size().y);
    // Spares the layout a change on each frame. The inset starts at -1, so the first frame gets
    // past this check even without a keyboard.
    if (std::abs(inset - _keyboardInset) <= 0.1f) return;
    _keyboardInset = inset;
    _layout->Transform().SetOffsetMin({_layout->Transform().OffsetMin().x, inset});
}

void ChatViewController::SendChatMessage(const std::string& text) {
    // Returns before the field is reset, so what was typed is kept while the connection is down.
    if (!_connected) return;
    if (text.empty()) return _input->Reset();
    // The cleaned line is a string of its own, made before the reset below empties the field.
    const std::string line(WithoutOuterWhiteSpace(FreetypeText::RemoveInvisibleCharacters(text)));
    _input->Reset();
    // Something was typed, but nothing is left after cleaning, as with a text of spaces. The
    // player is told instead of an empty line being sent.
    if (line.empty()) return _activity->Manager().ShowLightweightNotification("common.error.unsupported_language");
    _activity->SendChatMessage(line);
}

void ChatViewController::OnChatConnectionChanged(bool connected) {
    _connected = connected;
    _loadingIndicator->SetActive(!connected);
    UpdateNoMessagesLabel();
}

void ChatViewController::OfferAgain(const std::string& line) {
    // Text already in the field takes precedence over the line offered.
    if (line.empty() || !_input->Text().empty()) return;
    _input->StopEdit();
    _input->SetText(line);
    // Remembered so that WithdrawOffer() can tell whether the field still holds just this line.
    _offered = line;
}

// Empties the field if the offered line stands there unchanged. Once the player has edited it, the
// text stays. The offer is forgotten either way.
void ChatViewController::WithdrawOffer() {
    const std::string offered = std::exchange(_offered, {});
    if (!offered.empty() && _input->Text() == offered) _input->Reset();
}

void ChatViewController::UpdateMuteUI(bool muted, int64_t mutedFor) {
    // The end of a mute does not open the field if neither channel is available, which agrees with
    // RefuseTab().
    _input->SetEditingEnabled(!muted && (_activity->GlobalChatUnlocked() || _activity->HasAllianceChat()));
    _input->SetPlaceholderKeyOverride(
        muted ? std::optional(TextKey("chat.muted", Language::GetFriendlyTime(mutedFor, 2))) : std::nullopt);
}

// ---- the pinned message ----

void ChatViewController::RefreshFeaturedMessagePreview() {
    const std::shared_ptr<AllianceData> alliance = _activity->Alliances().CurrentAlliance;
    const std::string message = alliance ? alliance->FeaturedMessage.value_or("") : "";
    // A message that is not empty implies an alliance, so the alliance can be dereferenced further
    // down once this holds.
    const bool applies = !message.empty() && _activity->Alliances().Config().FeaturedAllianceMessageEnabled &&
                         _activity->CurrentChatChannel() == ChatChannel::Alliance &&
                         _activity->Status == ActivityStatus::Active &&
                         !_activity->Chat().PendingFeaturedAllianceMessage();
    const bool hidden = UserSettings::Settings().FeaturedAlliancePreviewHidden;
    // At most one of the two is visible: the message itself, or the button that brings it back
    // after the player has hidden it.
    _previewButton->Owner().SetActive(applies && !hidden);
    _showPreviewButton->Owner().SetActive(applies && hidden);
    // Done before the early return, because the list must also move back up when the message goes
    // away.
    PlaceList();
    if (!applies) return;
    _banner->Initialize(*alliance);
    _previewText->SetKey(Language::GetFeaturedAllianceMessageInstructionsOrLiteralMessage(DisableMarkup(message)),
                         true);
}

// Leaves the player's setting alone, so the next RefreshFeaturedMessagePreview() may show the
// message again.
void ChatViewController::HideFeaturedMessageButton() {
    _previewButton->Owner().SetActive(false);
    PlaceList();
}

void ChatViewController::ToggleFeaturedMessagePreview() {
    // A reference into the settings, so flipping it changes the setting that the refresh then
    // reads.
    bool& hidden = UserSettings::Settings().FeaturedAlliancePreviewHidden;
    hidden = !hidden;
    RefreshFeaturedMessagePreview();
}

}  // namespace morvik
