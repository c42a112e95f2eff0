/*
 * Declares the view of the chat screen as its activity uses it. After Prepare(), the caller hands
 * over lines as shared entries and reports changes of connection, mute, room and pinned message,
 * while the view sends taps and written text back to the activity. Entries are told apart by
 * pointer, so a caller must keep and reuse the same object for the same line.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "client/services/feature_status.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "screens/social/chat/chat_entry.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class ActivityLayout;
class AllianceBanner;
class ChatActivity;
class CustomButton;
class StyledText;
class TabButton;
class Tabs;
class ZorInputField;
struct ChatEntryConfig;

class ChatViewController : public ZorBehaviour {
public:
    using Entry = std::shared_ptr<ChatEntryConfig>;

    // To be called before the other public methods, and again for a new activity; the list is kept
    // between calls.
    void Prepare(ChatActivity& activity);
    void SwitchTo(ChatChannel channel);
    void ChangeTabsIfNecessary();

    void ClearHistory();
    // A reader who has scrolled back keeps his place; while he holds the list, nothing changes.
    void UpdateMessageHistory(const std::vector<Entry>& entries);
    // Whether the list ends with that line, shows it, and has not grown far beyond the history.
    bool CanAppendTo(const Entry& last) const;
    // For use when CanAppendTo() has said yes; it scrolls to the newest line without asking where
    // the reader is.
    void AppendMessage(const Entry& entry);

    void OnChatConnectionChanged(bool connected);
    // Puts a line that was sent back into the field, unless another one has been begun.
    void OfferAgain(const std::string& line);
    // Takes back what OfferAgain() put in the field, provided it was not edited.
    void WithdrawOffer();
    void UpdateMuteUI(bool muted, int64_t mutedFor);
    void RefreshChatRoomInfo();
    void RefreshFeaturedMessagePreview();
    void HideFeaturedMessageButton();
    void SetPendingAllianceMessagesCounter(int32_t count);

    void OnFrame() override;

protected:
    void SetScreenSizeDependantElements() override;

private:
    using List = PooledScroll<Entry, ChatEntry>;

    void BindButtons();
    bool HasManyLanguages() const;
    void OnTabSwitched(TabType tab);
    // Takes the channel that was refused, not the one to go to.
    void RefuseTab(ChatChannel refused);
    void ShowChannel(ChatChannel channel);
    void PlaceList();
    bool ScrollLocked() const;
    void ReplaceEntries(const std::vector<Entry>& entries);
    void ScrollToNewest();
    void UpdateNoMessagesLabel();
    void UpdateScrollDownButton();
    void FollowKeyboard();
    void SendChatMessage(const std::string& text);
    void ToggleFeaturedMessagePreview();

    engine::Handle<ChatActivity> _activity;
    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<Tabs> _tabs;
    engine::Handle<TabButton> _allianceTab;
    engine::Handle<engine::ScrollView> _scroll;
    TemplateRef _entryTemplate;
    engine::Handle<ZorInputField> _input;
    engine::Handle<engine::Object> _layout, _sendBox, _loadingIndicator, _noMessages, _topShadow, _roomCaption;
    engine::Handle<CustomButton> _sendButton, _dismissKeyboardButton, _settingsButton, _scrollDownButton,
        _roomInfoButton;
    engine::Handle<CustomButton> _showPreviewButton, _previewButton, _closePreviewButton;
    engine::Handle<StyledText> _roomLanguage, _roomType, _previewText;
    engine::Handle<AllianceBanner> _banner;

    // Null until the first Prepare().
    std::unique_ptr<List> _list;
    Subscription _tabSwitches;
    // The line last put back by OfferAgain(), empty when there is none.
    std::string _offered;
    // The inset last applied; -1 cannot occur as a real one, so the first frame sets it.
    float _keyboardInset = -1;
    bool _connected = false;
    // Makes the scroll-down button pulse.
    bool _unseenLinesBelow = false;
    // An update came while the reader held the list; OnFrame() asks for it again.
    bool _updateHeldBack = false;

    COMPONENT(ChatViewController, ZorBehaviour)
};

}  // namespace morvik
