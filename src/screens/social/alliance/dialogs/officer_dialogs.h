/*
 * Declares the dialogs for the alliance's settings, its pinned message and a templated message to
 * one member. They are configured once by their openers and then driven by button clicks. The
 * settings and pinned message dialogs hold whole copies of the alliance, one as it was shown and,
 * for the settings, one being edited, so that saving can tell the officer's own changes from those
 * made elsewhere. The template dialog keeps its entries and their text keys in two lists that run
 * side by side.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/social/alliance/alliance_data.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

// The dialogs through which leaders and co-leaders shape what the alliance says.

namespace morvik {

namespace engine {
class VerticalGroup;
}
class ActivityManager;
class AllianceBanner;
class AllianceChoicesForm;
class AllianceManager;
class CustomButton;
class StyledText;
class ToggleButton;
class ZorInputField;

// Edits a copy of the alliance; its opener sends that. What other officers change meanwhile stays, unless this one has
// changed the same.
class AllianceSettingsDialog : public AbstractDialog {
public:
    static constexpr float SettingsItemSpacing = 10;

    std::string TrackingId() const override { return "AllianceSettings"; }

    // Call this before Fill(): it fills the form itself and then records what an untouched one
    // looks like. A later Fill() leaves that baseline alone, so what it brings in counts as
    // edited.
    void ConfigureContent(const AllianceData& alliance, std::function<void()> onSave);
    void Fill(const AllianceData& alliance);
    // Reads the widgets and merges in the manager's current alliance, so the result depends on the
    // moment of the call. Take it while the dialog is still open.
    AllianceData EditedAlliance() const;

private:
    void ConfigureTexts();
    void ConfigureWarParticipation();
    AllianceData FormContent() const;

    engine::Handle<ZorInputField> _allianceName, _descriptionBox, _featuredMessage;
    engine::Handle<AllianceChoicesForm> _choices;
    engine::Handle<ToggleButton> _warsEnabled;
    engine::Handle<engine::VerticalGroup> _settingsLayout;
    engine::Handle<CustomButton> _saveButton, _featuredMessageInfoButton;
    engine::Handle<engine::Object> _featuredMessageContainer;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;
    // The base under the form. It carries the settings that have no widget of their own and the
    // state of the wars toggle, and FormContent() lays the texts and choices over a copy of it.
    AllianceData _editedAlliance;
    // Two baselines, because reading the form can alter a value. The first is compared with the
    // manager's latest alliance, the second with the form read again.
    AllianceData _shownAlliance, _untouchedForm;  // as the dialog opened

    COMPONENT(AllianceSettingsDialog, AbstractDialog)
};

// The message that is pinned to the alliance's chat.
class FeaturedAllianceMessageDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "FeaturedAllianceMessage"; }

    void ConfigureContent(const AllianceData& alliance);
    // Switches between reading and writing; the edit button appears just in reading mode and for a
    // rank that may edit.
    void ToggleEditMode(bool entering);
    void UpdateMessage();

private:
    void OnUpdateFailed(const std::string& error);

    engine::Handle<StyledText> _body, _allianceName;
    engine::Handle<CustomButton> _closeButton, _featuredMessageInfo, _featuredMessageEdit, _featuredMessageSave;
    engine::Handle<engine::Object> _viewingObjects, _editingObjects, _processingIndicator;
    engine::Handle<ZorInputField> _featuredMessageInputField;
    engine::Handle<AllianceBanner> _allianceBanner;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;
    // A copy from the time of opening. Saving starts from the current alliance and uses this one
    // for its id and its message.
    AllianceData _shownAlliance;

    COMPONENT(FeaturedAllianceMessageDialog, AbstractDialog)
};

class AlliancePrivateMessageTemplateEntry : public engine::Component {
public:
    void Configure(const std::string& textKey, std::function<void()> onClick);
    void SetSelected(bool selected) { _selectedFrame->SetActive(selected); }

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<StyledText> _text;
    engine::Handle<engine::Object> _selectedFrame;

    COMPONENT(AlliancePrivateMessageTemplateEntry, engine::Component)
};

// A message to one member is not typed, but picked.
class AllianceSendPrivateMessageDialog : public AbstractDialog {
public:
    std::string TemplateMessageId;  // the chosen text's key; empty when there is none to choose

    std::string TrackingId() const override { return "AllianceSendPrivateMessage"; }

    void ConfigureContent(std::vector<std::string> textKeys, const std::string& playerName,
                          std::function<void(engine::Transform&)> onInfoButtonClick);
    // `index` counts within the configured keys; one beyond them throws.
    void ChangeTemplateSelection(size_t index);

private:
    engine::Handle<StyledText> _playerName;
    engine::Handle<engine::Object> _templatesParent;
    engine::Handle<CustomButton> _infoButton;
    TemplateRef _entryTemplate;
    // Entry i shows key i of the list below, and its click passes that i on. Keep both lists in
    // the same order and length.
    std::vector<engine::Handle<AlliancePrivateMessageTemplateEntry>> _templates;
    std::vector<std::string> _privateTemplateMessageTextKeys;

    COMPONENT(AllianceSendPrivateMessageDialog, AbstractDialog)
};

}  // namespace morvik
