/*
 * Builds and runs the dialogs with which officers edit the alliance's settings and pinned message,
 * confirm steps such as a kick or promotion, and pick a message for a member. A free function
 * makes the dialog, configures it and then shows it, in that order. The two editing dialogs
 * remember the alliance as it was when they opened and compare it with the manager's current one
 * before sending, so an untouched field does not undo another officer's change. Results leave
 * through callbacks or the alliance manager, and what a callback needs is copied out before its
 * dialog closes.
 */
#include "screens/social/alliance/dialogs/officer_dialogs.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "engine/layout/layout.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/social/profile/player_info.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/dialogs/special_info_dialog.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

COMPONENT_FIELDS(AllianceSettingsDialog) = {FIELD(_allianceName),
                                            FIELD(_descriptionBox),
                                            FIELD(_featuredMessage),
                                            FIELD(_choices),
                                            FIELD(_warsEnabled),
                                            FIELD(_settingsLayout),
                                            FIELD(_saveButton),
                                            FIELD(_featuredMessageInfoButton),
                                            FIELD(_featuredMessageContainer),
                                            INJECT(_activityManager),
                                            INJECT(_allianceManager)};
COMPONENT_FIELDS(FeaturedAllianceMessageDialog) = {FIELD(_body),
                                                   FIELD(_allianceName),
                                                   FIELD(_closeButton),
                                                   FIELD(_featuredMessageInfo),
                                                   FIELD(_featuredMessageEdit),
                                                   FIELD(_featuredMessageSave),
                                                   FIELD(_viewingObjects),
                                                   FIELD(_editingObjects),
                                                   FIELD(_processingIndicator),
                                                   FIELD(_featuredMessageInputField),
                                                   FIELD(_allianceBanner),
                                                   INJECT(_activityManager),
                                                   INJECT(_allianceManager)};
COMPONENT_FIELDS(AlliancePrivateMessageTemplateEntry) = {FIELD(_button), FIELD(_text), FIELD(_selectedFrame)};
COMPONENT_FIELDS(AllianceSendPrivateMessageDialog) = {FIELD(_playerName), FIELD(_templatesParent), FIELD(_infoButton),
                                                      FIELD(_entryTemplate)};

namespace {

// The handler is stored in the button it refers to, so that reference lasts as long as the
// handler; `screens` has to outlive the button's clicks. An earlier click handler is replaced.
void ExplainFeaturedMessageAt(CustomButton& button, ActivityManager& screens) {
    button.OnClick = [&button, &screens] {
        screens.ShowInformationBox("chat.alliance.featured_message.title",
                                   "chat.alliance.featured_message.setup_instructions", button.Transform());
    };
}

// Gives the confirming button the verb of the deed. The three ways of leaving share one, and a
// type without its own verb falls back to "yes".
const char* ConfirmButtonKey(AllianceInfoType type) {
    switch (type) {
        case AllianceInfoType::ConfirmKick: return "button.kick";
        case AllianceInfoType::ConfirmDemote: return "alliance.demote";
        case AllianceInfoType::ConfirmPromote: return "alliance.promote";
        case AllianceInfoType::ConfirmLeave:
        case AllianceInfoType::ConfirmLeaveAndDisband:
        case AllianceInfoType::ConfirmLeaveDuringAllianceOps: return "common.leave";
        default: return "common.yes";
    }
}

}  // namespace

// `rank` is the member's new one. The argument is the member's name, or the alliance's for leaving.
void ShowAllianceConfirmationDialog(ActivityManager& screens, AllianceInfoType confirmType, AllianceRank rank,
                                    std::function<void()> onConfirmed, std::vector<TextArgument> arguments) {
    const bool promotes = confirmType == AllianceInfoType::ConfirmPromote;
    // Rank changes need a text that depends on the new rank as well as on the type. For the other
    // types `rank` plays no part in the choice of text.
    const bool changesRank = promotes || confirmType == AllianceInfoType::ConfirmDemote;
    const std::string key = changesRank ? Language::GetAllianceRankConfirmationKey(confirmType, rank)
                                        : Language::GetAllianceInfoKey(confirmType);
    SpecialInfoDialog& dialog = screens.MakeDialog<SpecialInfoDialog>();
    dialog.ConfigureContent("AllianceInfo" + morvik::NameOf(confirmType), IconType::ButtonAlliances,
                            TextKey::FormatList(key, std::move(arguments)));
    // Red is the rule and promotion the exception, but not promotion to leader. Promoting to a
    // lower rank gives the normal style, while promoting to Leader, demoting, kicking and leaving
    // give red.
    const ButtonStyle style = promotes && rank != AllianceRank::Leader ? ButtonStyle::Normal : ButtonStyle::Red;
    screens.ShowDialog("alliance.title", dialog, DialogType::Normal,
                       {ButtonInfo("common.cancel"),
                        {ConfirmButtonKey(confirmType), screens.CloseThen(std::move(onConfirmed)), style}});
}

// ---- settings ----

void ShowAllianceSettingsDialog(ActivityManager& screens, const AllianceData& alliance,
                                std::function<void(const AllianceData&)> onSave, const AllianceData* refused) {
    AllianceSettingsDialog& dialog = screens.MakeDialog<AllianceSettingsDialog>();
    // The inner capture calls EditedAlliance() before Close() runs, so the form is read while its
    // widgets still stand. The closing callback then works on that copy and needs nothing from the
    // dialog.
    dialog.ConfigureContent(
        alliance, [&dialog, onSave] { dialog.Close([onSave, edited = dialog.EditedAlliance()] { onSave(edited); }); });
    // This has to follow ConfigureContent(), which records the untouched form from `alliance`. If
    // the name was "A" and the refused form says "B", the form still differs from its baseline, so
    // "B" counts as an edit when it is sent again.
    if (refused) dialog.Fill(*refused);
    screens.ShowDialogWithoutButtons("alliance.settings", dialog, DialogType::Normal);
}

void AllianceSettingsDialog::ConfigureContent(const AllianceData& alliance, std::function<void()> onSave) {
    // The baseline for other officers' changes: EditedAlliance() compares the manager's latest
    // alliance with it.
    _shownAlliance = alliance;
    _featuredMessageContainer->SetActive(_allianceManager->Config().FeaturedAllianceMessageEnabled);
    _saveButton->OnClick = std::move(onSave);
    ExplainFeaturedMessageAt(*_featuredMessageInfoButton, *_activityManager);
    Fill(alliance);
    // Read back through the widgets after filling them, so that whatever FormContent() alters on
    // the way, such as formatting tags removed from the name, is in both sides of the comparison
    // and does not look like an edit.
    _untouchedForm = FormContent();
}

void AllianceSettingsDialog::Fill(const AllianceData& alliance) {
    // Stored first, since the two configuring steps below read from this member and not from the
    // argument.
    _editedAlliance = alliance;
    ConfigureTexts();
    _choices->Show(alliance);
    ConfigureWarParticipation();
}

void AllianceSettingsDialog::ConfigureTexts() {
    const bool editable = _editedAlliance.InfoEditingEnabled;
    // A locked field shows the reason as its placeholder instead of the text. Its content is
    // therefore not the alliance's, which is why FormContent() skips these fields when editing is
    // disabled.
    const auto fill = [editable](ZorInputField& input, const std::string& text, const char* restrictedKey) {
        input.SetEditingEnabled(editable);
        if (editable) return input.SetText(text);
        input.SetPlaceholderKeyOverride(restrictedKey);
    };
    _allianceName->SetIgnoreEmoji(true);
    fill(*_allianceName, _editedAlliance.Name, "alliance.settings.name.restricted");
    fill(*_descriptionBox, _editedAlliance.Description, "alliance.settings.name.restricted");
    fill(*_featuredMessage, _editedAlliance.FeaturedMessage.value_or(""), "alliance.settings.description.restricted");
}

void AllianceSettingsDialog::ConfigureWarParticipation() {
    const bool canOptOut = _allianceManager->Config().WarsOptOutEnabled;
    // With the row for wars hidden, the remaining rows get twice the gap: 20 instead of 10.
    _settingsLayout->Spacing = canOptOut ? SettingsItemSpacing : 2 * SettingsItemSpacing;
    // Switches off the parent, so that what stands beside the toggle disappears with it.
    _warsEnabled->Owner().Parent()->SetActive(canOptOut);
    _warsEnabled->SetToggle(_editedAlliance.WarsEnabled);
    _warsEnabled->OnClick = [this] {
        // The assignment flips the stored value and passes on the new one, so toggle and data stay
        // in step. FormContent() takes this setting from `_editedAlliance` and does not ask the
        // toggle.
        _warsEnabled->SetToggle(_editedAlliance.WarsEnabled = !_editedAlliance.WarsEnabled);
    };
}

AllianceData AllianceSettingsDialog::EditedAlliance() const {
    AllianceData edited = FormContent();
    const std::shared_ptr<const AllianceData> current = _allianceManager->CurrentAlliance;
    // Without a current alliance, or with a different one, there is nothing to merge with, and the
    // form goes out as it stands.
    if (!current || current->Id != edited.Id) return edited;
    // Merges one setting from three sides. If the trophy requirement was 400 on opening and is 600
    // now, an untouched form takes over 600, while a form changed to 500 keeps 500. If the latest
    // value still equals the one shown, the form's own value stays.
    const auto takeOver = [&](auto setting) {
        const bool isEdited = edited.*setting != _untouchedForm.*setting;
        const auto& latest = (*current).*setting;
        if (!isEdited && latest != _shownAlliance.*setting) edited.*setting = latest;
    };
    const auto takeOverAll = [&](auto... settings) { (takeOver(settings), ...); };
    // The merge covers just the settings named here. A setting that becomes editable has to be
    // added, or an untouched form would send back its old value over a newer one.
    takeOverAll(&AllianceData::Name, &AllianceData::Description, &AllianceData::SymbolId, &AllianceData::FlagId,
                &AllianceData::ColorPrimaryIndex, &AllianceData::ColorSecondaryIndex, &AllianceData::TrophyRequirement,
                &AllianceData::Type, &AllianceData::Language, &AllianceData::WarsEnabled,
                &AllianceData::FeaturedMessage);
    return edited;
}

AllianceData AllianceSettingsDialog::FormContent() const {
    // Starts from the stored copy, so the id and whatever has no widget here pass through
    // unchanged.
    AllianceData edited = _editedAlliance;
    if (edited.InfoEditingEnabled) {
        edited.Name = RemoveFormattingTags(_allianceName->Text());
        edited.Description = _descriptionBox->Text();
        edited.FeaturedMessage = _featuredMessage->Text();
    }
    // Outside the condition above: the choices are read even when the texts are locked.
    _choices->CopyInto(edited);
    return edited;
}

// ---- the featured message ----

void ShowFeaturedMessageDialog(ActivityManager& screens, const AllianceData& alliance) {
    FeaturedAllianceMessageDialog& dialog = screens.MakeDialog<FeaturedAllianceMessageDialog>();
    dialog.ConfigureContent(alliance);
    screens.ShowDialogWithoutButtons("chat.alliance.featured_message.title", dialog, DialogType::Normal);
}

void FeaturedAllianceMessageDialog::ConfigureContent(const AllianceData& alliance) {
    // Kept for two later questions: whether the rank allows editing, and whether the typed message
    // differs from the one first shown.
    _shownAlliance = alliance;
    const std::string message = alliance.FeaturedMessage.value_or("");
    // The shown text has its markup disabled, so a message cannot format itself. The input field
    // below gets the raw message instead; otherwise saving would store the altered form.
    _body->SetKey(Language::GetFeaturedAllianceMessageInstructionsOrLiteralMessage(DisableMarkup(message)), true);
    _featuredMessageInputField->SetText(message);
    _allianceName->SetText(DisableMarkup(alliance.Name));
    _allianceBanner->Initialize(alliance);
    _featuredMessageEdit->OnClick = [this] {
        ToggleEditMode(true);
        ActivityManager::LetPlayerLook();  // "Save" has come where it was
    };
    _featuredMessageSave->OnClick = [this] { UpdateMessage(); };
    _closeButton->OnClick = [this] { Close(); };
    ExplainFeaturedMessageAt(*_featuredMessageInfo, *_activityManager);
    // Comes after `_shownAlliance` is set, because the edit button's visibility depends on the
    // rank in it.
    ToggleEditMode(false);
}

void FeaturedAllianceMessageDialog::ToggleEditMode(bool entering) {
    _viewingObjects->SetActive(!entering);
    _editingObjects->SetActive(entering);
    // The edit button is switched apart from the viewing objects, since it also needs a rank that
    // may edit. Other members see the message without it.
    _featuredMessageEdit->Owner().SetActive(!entering && AllianceRankHelper::CanEditSettings(_shownAlliance.Rank));
}

// From the alliance as it is now: another officer may have changed it since the dialog opened.
void FeaturedAllianceMessageDialog::UpdateMessage() {
    const std::shared_ptr<AllianceData> current = _allianceManager->CurrentAlliance;
    // The player may have left or changed alliance while the dialog was open; the message must not
    // land in a different one.
    if (!current || current->Id != _shownAlliance.Id) return OnUpdateFailed("not_in_alliance");
    // Asks the current rank and not the shown one, because the player may have been demoted in the
    // meantime.
    if (!AllianceRankHelper::CanEditSettings(current->Rank)) return OnUpdateFailed("rank_too_low");
    AllianceData edited = *current;
    const std::string message = _featuredMessageInputField->Text();
    // An untouched field leaves the current message alone. If "A" was shown and another officer
    // has since set "B", saving "A" sends "B", while saving "C" sends "C". The other settings come
    // from the current alliance in either case.
    if (message != _shownAlliance.FeaturedMessage.value_or("")) edited.FeaturedMessage = message;
    _processingIndicator->SetActive(true);
    // The answer can come after the dialog is gone, so the callbacks hold a handle and test it
    // before use.
    const engine::Handle self(*this);
    _allianceManager->UpdateAllianceSettings(
        edited,
        [self](const AllianceData&) {
            if (self) self->Close();
        },
        [self](const std::string& error) {
            if (self) self->OnUpdateFailed(error);
        });
}

void FeaturedAllianceMessageDialog::OnUpdateFailed(const std::string& error) {
    // Gives the form back for another try: the dialog stays open with the typed text. The two
    // early refusals also come through here, before the indicator was ever switched on.
    _processingIndicator->SetActive(false);
    ShowAllianceSimpleDialog(*_activityManager, Language::GetAllianceErrorKey(error));
}

// ---- a message to one member ----

void ShowSendPrivateMessageDialog(ActivityManager& screens, const PlayerInfo& playerInfo,
                                  std::function<void(const std::string&)> onSendRequest) {
    AllianceSendPrivateMessageDialog& dialog = screens.MakeDialog<AllianceSendPrivateMessageDialog>();
    // A free function has no injected fields, so the manager is looked up here. The key list
    // becomes the dialog's own copy.
    dialog.ConfigureContent(Registry::GetOnlyIfNoOtherWay<AllianceManager>().Config().PrivateTemplateMessageTextKeys,
                            playerInfo.Name, [&screens](engine::Transform& button) {
                                screens.ShowInformationBox("alliance.sendprivatemessage.title",
                                                           "alliance.private_message.info", button);
                            });
    // The chosen key is copied into the callback before the dialog closes. With no templates the
    // key is empty, and "send" then just closes the dialog without calling `onSendRequest`.
    const auto send = [&dialog, onSendRequest] {
        dialog.Close([onSendRequest, chosen = dialog.TemplateMessageId] {
            if (!chosen.empty()) onSendRequest(chosen);
        });
    };
    screens.ShowDialog("alliance.sendprivatemessage.title", dialog, DialogType::Normal,
                       {{"common.cancel", {}, ButtonStyle::Darkened}, {"common.send", send}});
}

void AlliancePrivateMessageTemplateEntry::Configure(const std::string& textKey, std::function<void()> onClick) {
    _text->SetKey(textKey);
    _button->OnClick = std::move(onClick);
    // Entries start without a frame; ChangeTemplateSelection() puts one on the chosen entry once
    // the list is complete.
    SetSelected(false);
}

void AllianceSendPrivateMessageDialog::ConfigureContent(std::vector<std::string> textKeys,
                                                        const std::string& playerName,
                                                        std::function<void(engine::Transform&)> onInfoButtonClick) {
    // Moved into the member first. From here on the parameter is spent, and the loop below has to
    // read the member.
    _privateTemplateMessageTextKeys = std::move(textKeys);
    _playerName->SetText(DisableMarkup(playerName));
    _infoButton->OnClick = [this, onInfoButtonClick] { onInfoButtonClick(_infoButton->Transform()); };
    for (const std::string& key : _privateTemplateMessageTextKeys) {
        auto& entry = _entryTemplate->Instantiate<AlliancePrivateMessageTemplateEntry>(_templatesParent.Get());
        // The index is taken before the entry is appended, so the first entry gets 0, the second
        // 1, each matching its key. Entries are appended and not replaced, so this match holds for
        // one call per dialog.
        entry.Configure(key, [this, index = _templates.size()] { ChangeTemplateSelection(index); });
        _templates.emplace_back(entry);
    }
    // Preselects the first text, so that "send" has something to send right away. An empty list
    // must skip this, because the lookup for index 0 would throw.
    if (!_templates.empty()) ChangeTemplateSelection(0);
}

void AllianceSendPrivateMessageDialog::ChangeTemplateSelection(size_t index) {
    // at() throws on an index outside the keys, and does so before a frame has changed.
    TemplateMessageId = _privateTemplateMessageTextKeys.at(index);
    // Goes through the whole list, so the earlier choice loses its frame in the same pass that
    // marks the new one.
    for (size_t i = 0; i < _templates.size(); i++) _templates[i]->SetSelected(i == index);
}

}  // namespace morvik
