/*
 * Holds the chat's dialogs, each a component whose handles and templates are filled in by the
 * engine and whose content comes from ConfigureContent. That call has to precede showing, as the
 * callbacks, the selection and the pooled list are set up there; the hint dialog has fixed content
 * and needs none. The dialogs keep what they need as copies or handles, so they do not depend on
 * the caller's locals. Results leave through callbacks or, for the room picker, through the stored
 * settings at destruction.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/chat_room.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class ActivityManager;
class BlockedPlayer;
class ChatManager;
class ChatRoomConfiguration;
class CustomButton;
class GameProgressManager;
class GenericButton;
class ServerConnector;
class StyledText;
class ToggleButton;

// The fixed underlying type lets the enum be passed by value here without its full definition.
enum class MuteReason : int32_t;

// The rules of the house, in three pictures.
class ChatHintDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ChatHint"; }

    COMPONENT(ChatHintDialog, AbstractDialog)
};

// Tells a muted player how far the mute reaches, with globalOnly choosing between the global chat
// and all chat, and gives the reason if there is one.
class ChatMutedDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ChatMutedDialog"; }
    void ConfigureContent(MuteReason reason, bool globalOnly);

private:
    engine::Handle<StyledText> _message;

    COMPONENT(ChatMutedDialog, AbstractDialog)
};

// The language and the kind of the global room. However it is closed, the choice holds.
class ChatRoomPickerDialog : public AbstractDialog {
public:
    // The centring of the selected language computes positions from this number, so it has to
    // match the real height of the button template.
    static constexpr int32_t ButtonHeight = 90;

    static TextKey NameOf(const ChatRoomConfiguration& rooms);
    static TextKey NameOf(ChatRoomType type, const ChatConfiguration& config);

    std::string TrackingId() const override { return "ChatRoomPicker"; }
    void ConfigureContent(const ChatConfiguration& config, int32_t playerLevel);

protected:
    // Enabling scrolls to the selected language, and destruction is the moment the choice is
    // saved.
    void OnEnabled() override;
    void OnDestroyed() override;

private:
    GenericButton& AddChoice(engine::Object& list, const std::string& name, const TextKey& caption,
                             std::function<void()> choose);
    void InitCurrentLanguageRooms();
    void RefreshHighlights();
    void CentreSelectedLanguage();

    engine::Handle<engine::ScrollView> _languageScroll;
    engine::Handle<engine::Object> _rooms;
    TemplateRef _buttonTemplate;
    engine::Handle<ServerConnector> _serverConnector;
    // A full copy, so the buttons can rebuild the rooms at any time without the caller's
    // configuration.
    ChatConfiguration _config;
    // Compared with the level requirement of the experienced room. It is fixed at opening, so a
    // level gained meanwhile does not add the button.
    int32_t _playerLevel = 0;
    // The choice in progress, empty until ConfigureContent has run. The other methods that read it
    // rely on that, and only OnDestroyed tests for it.
    std::optional<ChatRoomDefinition> _selected;

    COMPONENT(ChatRoomPickerDialog, AbstractDialog)
};

class ReportPlayerDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ReportPlayer"; }

    // The message is as the chat has shown it.
    void ConfigureContent(const std::string& playerName, const std::string& message,
                          std::function<void(ReportCategory)> onReport);

private:
    // Stores the category, unlocks the report button and hides the request to choose one.
    void SelectCategory(ReportCategory category);

    std::vector<engine::Handle<ToggleButton>> _toggles;  // in the order of the categories
    engine::Handle<StyledText> _message, _playerName;
    engine::Handle<engine::Object> _chooseCategoryLabel;
    engine::Handle<CustomButton> _reportButton, _infoButton;
    engine::Handle<ActivityManager> _activityManager;
    // The value only matters after a toggle has been clicked, since the report button is locked
    // until then.
    ReportCategory _category = ReportCategory::Spam;

    COMPONENT(ReportPlayerDialog, AbstractDialog)
};

// What one row needs: the raw name, whose markup is disabled on display, and the action of its
// button.
struct BlockedPlayerConfig {
    std::string PlayerName;
    std::function<void()> OnUnblock;
};

class BlockedPlayerEntry : public engine::Component, public IScrollListItem<BlockedPlayerConfig> {
public:
    int32_t Spacing() const override { return 10; }
    // The height is the same for every player, so a long name has to fit into the fixed row.
    int32_t Height(const BlockedPlayerConfig&) override { return 100; }
    void SetConfiguration(const BlockedPlayerConfig& config) override;

private:
    engine::Handle<StyledText> _name;
    engine::Handle<CustomButton> _unblockButton;

    COMPONENT(BlockedPlayerEntry, engine::Component)
};

// The one who was blocked last comes first.
class BlockedPlayersDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "BlockedPlayers"; }

    // May be called again while the dialog is open; after an unblock it refreshes the rows and
    // switches between the list and the empty notice.
    void ConfigureContent();
    // The list is used without a test, so ConfigureContent must have run before the first frame.
    void OnFrame() override { _list->Update(); }

private:
    using List = PooledScroll<BlockedPlayerConfig, BlockedPlayerEntry>;

    void AskToUnblock(const BlockedPlayer& player);

    engine::Handle<engine::Object> _emptyNotice;
    engine::Handle<engine::ScrollView> _scroll;
    TemplateRef _rowTemplate;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ChatManager> _chatManager;
    // Null until the first ConfigureContent and then kept for the life of the dialog, with later
    // calls replacing only its rows.
    std::unique_ptr<List> _list;

    COMPONENT(BlockedPlayersDialog, AbstractDialog)
};

}  // namespace morvik
