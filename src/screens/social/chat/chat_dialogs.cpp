/*
 * Builds the chat's side dialogs: hint, mute notice, room picker, player report and blocked
 * players. An opener makes the dialog through the activity manager, fills it with ConfigureContent
 * where it has one, and only then shows it, because the content must exist before the dialog runs.
 * Button callbacks carry the later work back to the chat activity, the progress manager or the
 * stored settings. The room picker is the exception in timing: it collects the choice in memory
 * and writes it out when it is destroyed, whichever way it was closed.
 */
#include "screens/social/chat/chat_dialogs.h"

#include <algorithm>

#include "client/chat/chat_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/common_utils.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "net/messages/chat_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/chat_room.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/language_type.h"
#include "screens/social/chat/chat_activity.h"
#include "screens/social/chat/openers.h"
#include "ui/presentation/overlay/screen_utilities.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ChatHintDialog) = {};
COMPONENT_FIELDS(ChatMutedDialog) = {FIELD(_message)};
COMPONENT_FIELDS(ChatRoomPickerDialog) = {FIELD(_languageScroll), FIELD(_rooms), FIELD(_buttonTemplate),
                                          INJECT(_serverConnector)};
COMPONENT_FIELDS(ReportPlayerDialog) = {
    FIELD(_toggles),      FIELD(_message),    FIELD(_playerName),      FIELD(_chooseCategoryLabel),
    FIELD(_reportButton), FIELD(_infoButton), INJECT(_activityManager)};
COMPONENT_FIELDS(BlockedPlayerEntry) = {FIELD(_name), FIELD(_unblockButton)};
COMPONENT_FIELDS(BlockedPlayersDialog) = {FIELD(_emptyNotice),      FIELD(_scroll),           FIELD(_rowTemplate),
                                          INJECT(_activityManager), INJECT(_progressManager), INJECT(_chatManager)};

void ShowChatHintDialog(ActivityManager& screens) {
    screens.ShowDialog("chat.hint.title", screens.MakeDialog<ChatHintDialog>(), DialogType::DecisionNeeded,
                       {ButtonInfo("button.ok")});
}

// ---- a mute ----

void ShowChatMutedDialog(ActivityManager& screens, MuteReason muteReason, bool globalOnly) {
    ChatMutedDialog& dialog = screens.MakeDialog<ChatMutedDialog>();
    dialog.ConfigureContent(muteReason, globalOnly);
    // The manager is captured by reference and the address is read at the click, so the
    // configuration in force at that moment is used. The manager must therefore outlive the
    // dialog.
    const auto openRules = [&screens] {
        CommonUtils::OpenURL(screens.Configurations().LogicConfiguration()->ChatRulesUrl.value_or(""));
    };
    screens.ShowDialog("chat.mutedialog.title", dialog, DialogType::DecisionNeeded,
                       {{"button.more_info", screens.CloseThen(openRules)}, ButtonInfo("button.ok")});
}

// The text is built as a list of paragraphs: scope, intro, an optional reason and outro.
// MuteReason::None gives three of them, and any other reason gives four.
void ChatMutedDialog::ConfigureContent(MuteReason reason, bool globalOnly) {
    std::vector<TextKey> paragraphs{globalOnly ? "chat.mutedialog.message.global" : "chat.mutedialog.message.all",
                                    "chat.mutedialog.message.intro"};
    // The reason is itself a translated key, nested as the argument of the paragraph. A new
    // MuteReason therefore needs a text under "chat.muted.reason." with its lowered name.
    if (reason != MuteReason::None)
        paragraphs.emplace_back("chat.mutedialog.message.reason",
                                TextKey("chat.muted.reason." + Language::Lower(reason)));
    paragraphs.emplace_back("chat.mutedialog.message.outro");
    _message->SetKey(TextKey::Paragraphs(paragraphs));
}

// ---- rooms ----

void ShowChatRoomPickerDialog(ActivityManager& screens) {
    // Config, its Chat part and Progression are dereferenced without a test, so the progress has
    // to be loaded before this is called.
    const GameProgress& progress = screens.ProgressManager().CurrentProgress();
    ChatRoomPickerDialog& dialog = screens.MakeDialog<ChatRoomPickerDialog>();
    dialog.ConfigureContent(*progress.Config->Chat, progress.Progression->XpLevel);
    screens.ShowDialog("chat.rooms", dialog, DialogType::Normal, {ButtonInfo("button.ok")});
}

// Only the international entry has a translated caption. The others show the name from the
// configuration literally, so it is not looked up as a key.
TextKey ChatRoomPickerDialog::NameOf(const ChatRoomConfiguration& rooms) {
    return rooms.Language == LanguageType::International ? "chat.rooms.language.international"
                                                         : TextKey::Literal(rooms.Name);
}

// The level is filled in for the experienced type alone: with a requirement of 20 the argument is
// "20", and for the other types it is empty.
TextKey ChatRoomPickerDialog::NameOf(ChatRoomType type, const ChatConfiguration& config) {
    return {Language::GetChatRoomTypeKey(type),
            type == ChatRoomType::Experienced ? std::to_string(config.ExperiencedRoomLevelRequirement) : ""};
}

void ChatRoomPickerDialog::ConfigureContent(const ChatConfiguration& config, int32_t playerLevel) {
    // The dialog works on its own copy, since later clicks and the centring still read the
    // configuration after this call has returned.
    _config = config;
    _playerLevel = playerLevel;
    // This is a working copy of the stored room. Clicks change it freely, and nothing is saved
    // before OnDestroyed.
    _selected = UserSettings::CurrentChatRoom();
    for (const ChatRoomConfiguration& rooms : _config.ChatRooms) {
        // The morvik:: prefix is needed because the static NameOf members hide the free function
        // of the same name. The free one gives the object name that RefreshHighlights matches on,
        // the member gives the visible caption.
        AddChoice(*_languageScroll->Content, morvik::NameOf(rooms.Language), NameOf(rooms),
                  [this, language = rooms.Language] {
                      // The exchange stores the new language and returns the old one, so the rooms
                      // are rebuilt only on a real change. Clicking the selected language again
                      // leaves them alone.
                      if (std::exchange(_selected->Language, language) != language) InitCurrentLanguageRooms();
                  });
    }
    // The rooms have to exist before the highlights are refreshed, since the refresh walks the
    // buttons of both lists.
    InitCurrentLanguageRooms();
    RefreshHighlights();
}

// Languages and rooms share this one button template. The name identifies the choice within its
// list and must equal what RefreshHighlights compares with, or the button would never light up.
GenericButton& ChatRoomPickerDialog::AddChoice(engine::Object& list, const std::string& name, const TextKey& caption,
                                               std::function<void()> choose) {
    GenericButton& button = _buttonTemplate->Instantiate<GenericButton>(&list);
    button.Owner().SetName(name);
    button.SetContents({caption});
    button.OnClick = [this, choose = std::move(choose)] {
        // The choice is made first, so that the refresh sees the new selection and also styles any
        // room buttons the choice has just created.
        choose();
        RefreshHighlights();
    };
    return button;
}

// Rebuilds the room buttons for the selected language and keeps the selected type valid. Only the
// language buttons lead here after opening, and they sit in the other list, so no room button
// destroys itself from within its own click.
void ChatRoomPickerDialog::InitCurrentLanguageRooms() {
    const auto rooms = std::ranges::find(_config.ChatRooms, _selected->Language, &ChatRoomConfiguration::Language);
    // A language missing from the configuration leaves the room list and the selected type as they
    // were.
    if (rooms == _config.ChatRooms.end()) return;
    _rooms->DestroyChildren();
    bool stillOffered = false;
    for (const ChatRoomTypeEntry& entry : rooms->RoomTypes) {
        const ChatRoomType type = entry.RoomType;
        // The requirement is inclusive: at 20, a level 19 player does not get the button and a
        // level 20 player does. The skip comes before the stillOffered test, so a hidden
        // experienced room also counts as not offered.
        if (type == ChatRoomType::Experienced && _playerLevel < _config.ExperiencedRoomLevelRequirement) continue;
        AddChoice(*_rooms, morvik::NameOf(type), NameOf(type, _config), [this, type] { _selected->RoomType = type; });
        stillOffered |= type == _selected->RoomType;
    }
    // A type the new language lacks falls back to General. The earlier type is not remembered, so
    // going back to the previous language does not bring it back.
    if (!stillOffered) _selected->RoomType = ChatRoomType::General;
}

// Restyles every button in both lists instead of tracking the previous one, so it is correct after
// a rebuild as well. It expects each child to carry a GenericButton, so nothing else may be placed
// in these lists.
void ChatRoomPickerDialog::RefreshHighlights() {
    const auto highlight = [](engine::Object& list, const std::string& selected) {
        for (engine::Object* choice : list.Children())
            choice->Get<GenericButton>()->SetStyle(choice->Name() == selected ? ButtonStyle::Highlighted
                                                                              : ButtonStyle::Darkened);
    };
    highlight(*_languageScroll->Content, morvik::NameOf(_selected->Language));
    highlight(*_rooms, morvik::NameOf(_selected->RoomType));
}

void ChatRoomPickerDialog::OnEnabled() {
    // The centring reads the sizes of the viewport and the list, so it is put off instead of
    // running within the enabling itself.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { CentreSelectedLanguage(); });
}

// Finds the selected language by its index in the configuration, which equals its place in the
// list because ConfigureContent adds the buttons in that order.
void ChatRoomPickerDialog::CentreSelectedLanguage() {
    const auto rooms = std::ranges::find(_config.ChatRooms, _selected->Language, &ChatRoomConfiguration::Language);
    if (rooms == _config.ChatRooms.end()) return;
    engine::Object& list = *_languageScroll->Content;
    // The step from one item to the next is the button height plus the group's spacing. With a
    // spacing of 10 it is 100, so the third language, index 2, begins 200 below the first.
    _languageScroll->SetVerticalPosition(
        CommonUtils::GetScrollItemNormalizedPosition(static_cast<int32_t>(rooms - _config.ChatRooms.begin()),
                                                     ButtonHeight + list.Get<engine::VerticalGroup>()->Spacing,
                                                     _languageScroll->Transform().Size().y, list.Transform().Size().y));
}

// Saves the choice and reconnects, but only if it differs from what is stored; trying another room
// and returning to the first costs nothing. The fallback to General counts as a difference too,
// even if the player has clicked nothing.
void ChatRoomPickerDialog::OnDestroyed() {
    const ChatRoomDefinition stored = UserSettings::CurrentChatRoom();
    // The selection is empty if the dialog is destroyed without ever having been configured.
    if (!_selected || (_selected->Language == stored.Language && _selected->RoomType == stored.RoomType)) return;
    UserSettings::SetChatLanguage(_selected->Language);
    UserSettings::SetChatRoomType(_selected->RoomType);
    // The settings are written before the reconnect, so the new room is already stored when the
    // connection is renewed. The connector is tested because it may be gone by the time the dialog
    // is torn down.
    if (_serverConnector) _serverConnector->Chat().ReconnectChatService("room_changed", true);
}

// ---- a report ----

void ShowReportPlayerDialog(ActivityManager& screens, ChatActivity& chatActivity, const std::string& playerId,
                            const std::string& playerName, const std::string& message, int64_t messageTime) {
    ReportPlayerDialog& dialog = screens.MakeDialog<ReportPlayerDialog>();
    // The strings are captured by value since the caller's may be gone by the time of the click,
    // while the activity is held by reference and must still exist then.
    dialog.ConfigureContent(playerName, message,
                            [&chatActivity, playerId, playerName, messageTime](ReportCategory category) {
                                chatActivity.ReportPlayer(playerId, playerName, messageTime, category);
                            });
    screens.ShowDialog("reportplayer.title", dialog, DialogType::Normal,
                       {{"common.cancel", {}, ButtonStyle::Darkened}});
}

void ReportPlayerDialog::ConfigureContent(const std::string& playerName, const std::string& message,
                                          std::function<void(ReportCategory)> onReport) {
    _message->SetText(message);
    // Markup is disabled in the name so that tags a player has put into it show as plain text. The
    // message above is set as it comes.
    _playerName->SetText(DisableMarkup(playerName));
    std::vector<TextKey> explanations;
    // A toggle's position is its category: toggle 0 stands for the category with value 0.
    // Reordering the toggles or the enum alone would report the wrong category.
    for (size_t i = 0; i < _toggles.size(); i++) {
        const auto category = static_cast<ReportCategory>(i);
        const std::string key = "chat.reportcategory." + Language::Lower(category);
        // Each category gives two lines, its highlighted name and the text under the same key with
        // ".info" added.
        explanations.push_back(TextKey::Lines({TextKey::Highlight(key), key + ".info"}));
        _toggles[i]->OnClick = [this, category] { SelectCategory(category); };
    }
    _infoButton->OnClick = [this, explanations] {
        _activityManager->ShowInformationBox("chat.reportcategory", TextKey::Paragraphs(explanations),
                                             _infoButton->Transform());
    };
    // Reporting stays locked until a category is picked, so the initial value of _category is
    // never sent unchosen.
    _reportButton->SetInteractable(false);
    _reportButton->OnClick = [this, onReport] { onReport(_category); };
}

// Makes the toggles act as one group: every toggle is set anew, on for the chosen category and off
// for the others. Picking the same one twice keeps it on.
void ReportPlayerDialog::SelectCategory(ReportCategory category) {
    _category = category;
    _reportButton->SetInteractable(true);
    _chooseCategoryLabel->SetActive(false);
    for (size_t i = 0; i < _toggles.size(); i++) _toggles[i]->SetToggle(static_cast<ReportCategory>(i) == category);
}

// ---- blocked players ----

void ShowBlockedPlayersDialog(ActivityManager& screens) {
    BlockedPlayersDialog& dialog = screens.MakeDialog<BlockedPlayersDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons("blockedplayers.title", dialog, DialogType::Normal);
}

// Serves both the first filling and every refresh after an unblock, and reads the blocked players
// from the current progress each time.
void BlockedPlayersDialog::ConfigureContent() {
    List::Configurations rows;
    // Inserting at the front reverses the stored order: A, B, C becomes C, B, A. The player is
    // copied into the callback because the loop's reference does not last until the click.
    for (const BlockedPlayer& player : _progressManager->CurrentProgress().Profile->BlockedPlayers.VisibleItems())
        rows.emplace(rows.begin(), "Player",
                     BlockedPlayerConfig{player.Name, [this, player] { AskToUnblock(player); }});
    _emptyNotice->SetActive(rows.empty());
    _scroll->Owner().SetActive(!rows.empty());
    // Later calls only hand new rows to the existing list. The first call creates it even when
    // there are no rows, because OnFrame uses it regardless.
    if (_list) return _list->UpdateConfigurations(rows);
    _list = std::make_unique<List>(rows, _rowTemplate->Root(), *_scroll, *_scroll->Content);
}

// Asks for confirmation before unblocking. The callback keeps a handle to this dialog and a copy
// of the id, as it runs later, when the dialog or the row's player may no longer exist.
void BlockedPlayersDialog::AskToUnblock(const BlockedPlayer& player) {
    const auto unblock = [self = engine::Handle(*this), id = player.Id] {
        if (!self) return;
        // The order matters: the rows are read from the progress, so the player is unblocked
        // before they are rebuilt, and the chat is told last.
        self->_progressManager->UnblockPlayer(id);
        self->ConfigureContent();
        self->_chatManager->TriggerAllChatChangeEvents();
    };
    _activityManager->ShowSimpleDialog("UnblockPlayer", "unblockplayer.title",
                                       {"unblockplayer.message", DisableMarkup(player.Name)}, DialogType::Normal,
                                       {{"common.cancel", {}, ButtonStyle::Darkened},
                                        {"blockedplayers.unblock", _activityManager->CloseThen(unblock)}});
}

// Both fields are overwritten on each call, so a row that is given another player keeps neither
// the old name nor the old callback.
void BlockedPlayerEntry::SetConfiguration(const BlockedPlayerConfig& config) {
    _name->SetText(DisableMarkup(config.PlayerName));
    _unblockButton->OnClick = config.OnUnblock;
}

}  // namespace morvik
