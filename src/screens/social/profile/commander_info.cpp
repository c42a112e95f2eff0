/*
 * Runs the screen on which a player picks a name and an avatar: the activity keeps the state and
 * the view owns the widgets. Entering loads the saved avatar, then lets the view fill itself and
 * propose a name. An edit goes through UpdatePlayerName, which recognises the last valid name or
 * asks the server; the answer, a failure or a reconnect then moves the status on, and the view
 * shows it as icons. Confirm submits only text that equals the last valid name and otherwise waits
 * for a check. Submitting writes the profile, then completes the tutorial step or closes the
 * screen.
 */
#include "screens/social/profile/commander_info.h"

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/analytics/firebase_events.h"
#include "client/session/server_connector.h"
#include "core/collections/list_utils.h"
#include "core/support/white_space.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/services/game_service.h"
#include "engine/services/services.h"
#include "net/messages/player_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/client_config.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/tutorial/story/story_view_controller.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"

namespace morvik {

COMPONENT_FIELDS(CommanderInfoActivity) = {};
COMPONENT_FIELDS(CommanderInfoView) = {
    FIELD(_inputField),    FIELD(_currentAvatarButton), FIELD(_currentAvatar), FIELD(_invalidIcon),
    FIELD(_confirmButton), FIELD(_validating),          FIELD(_avatarTiles),
};

void StartCommanderInfo(ActivityManager& screens) { screens.PushActivity(screens.Screen<CommanderInfoActivity>()); }

// ---- the screen ----

void CommanderInfoActivity::Enter() {
    InstantiateView(_view);
    const ProfileState& profile = *Manager().ProgressManager().CurrentProgress().Profile;
    SelectedAvatar = profile.AvatarId;
    SelectedAvatarBackground = profile.AvatarBackgroundId;
    // These resets come before Prepare, which may accept a suggested name through SetValidName;
    // done later, they would wipe it.
    _lastValidName.reset();
    _firstValidSent = _pendingSubmission = false;
    AnalyticsManager::TrackRegistration(Manager().Connector().PlayerId(), Manager().Connector().DeviceId());
    // A check still open when the connection comes back is given up, so the input field does not
    // stay locked waiting for its answer.
    _connection = Manager().Connector().OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (connected && _status == NameValidationStatus::Validating) GiveUpValidation();
    });
    Manager().AllowUserInput();
    Activity::Enter();
    _view->Prepare(*this);
}

void CommanderInfoActivity::Leave() {
    Activity::Leave();
    _connection = {};
}

std::string CommanderInfoActivity::RandomCommanderName() {
    const auto& names = Manager().Configurations().ClientConfiguration()->CommanderNames;
    // With no list, or an empty one, the name already in the profile is used, so PickRandom never
    // gets an empty list.
    if (!names || names->empty()) return Manager().ProgressManager().CurrentProgress().Profile->Name;
    return ListUtils::PickRandom(*names);
}

// Both ids are stored first, because the two view calls read them back from here. The profile is
// not written until Submit.
void CommanderInfoActivity::OnAvatarClicked(const std::string& avatarId, const std::string& backgroundId) {
    SelectedAvatar = avatarId;
    SelectedAvatarBackground = backgroundId;
    _view->UpdateAvatar();
    _view->ConfigureAvatarSelection();
}

void CommanderInfoActivity::SetStatus(NameValidationStatus status) {
    _status = status;
    _view->UpdateValidationStatusIcons(status);
}

void CommanderInfoActivity::SetValidName(const std::string& name) {
    _lastValidName = name;
    SetStatus(NameValidationStatus::Valid);
}

// If "Ann" was approved and "Bob" then rejected, going back to "Ann" is valid at once, without a
// request. An unset _lastValidName equals no text, not even an empty one.
void CommanderInfoActivity::UpdatePlayerName(const std::string& name) {
    if (name == _lastValidName) return SetStatus(NameValidationStatus::Valid);
    SetStatus(NameValidationStatus::Validating);
    _view->EnableInputField(false);
    Manager().Connector().CheckName(
        name, [this](const CheckNameResponse& response) { OnValidationFinished(response); },
        [this](const std::string&) { GiveUpValidation(); });
}

// Ends a check that brought no usable verdict. The waiting confirm goes too, or a later approval
// would submit without a new press.
void CommanderInfoActivity::GiveUpValidation() {
    _pendingSubmission = false;
    SetStatus(NameValidationStatus::NotValidated);
    _view->EnableInputField(true);
}

void CommanderInfoActivity::OnValidationFinished(const CheckNameResponse& response) {
    // The request is not cancelled on leaving, so its answer can still arrive then.
    if (Status == ActivityStatus::Inactive) return;
    _view->EnableInputField(true);
    // A verdict counts only for the text now in the field. If a suggestion has replaced the text
    // meanwhile, the status is already Valid and stays so.
    if (response.Name != _view->CurrentInputText()) {
        if (_status == NameValidationStatus::Validating) GiveUpValidation();
        return;
    }

    _lastError = response.Error.value_or("");
    // An empty name fails even when the server reports no error; the dialog then falls back to
    // "invalid".
    if (!_lastError.empty() || WithoutOuterWhiteSpace(response.Name).empty()) {
        SetStatus(NameValidationStatus::Invalid);
        if (Status == ActivityStatus::Active) {
            ShowInvalidNameDialog();
            FirebaseEvents::LogTutorialNameValidation("Invalid");
        }
    } else {
        SetValidName(response.Name);
        FirebaseEvents::LogTutorialNameValidation("Valid");
        // The exchange returns the old flag and sets it, so this event goes out with the first
        // approved answer of a visit. Suggested names do not pass through here.
        if (!std::exchange(_firstValidSent, true)) FirebaseEvents::LogTutorialNameValidation("FirstValid");
    }
    // The flag is cleared whatever the verdict. After an approval the text equals _lastValidName,
    // so Confirm goes straight to Submit and does not ask again.
    if (std::exchange(_pendingSubmission, false) && _status == NameValidationStatus::Valid) Confirm();
}

void CommanderInfoActivity::Confirm() {
    if (_status == NameValidationStatus::Validating) {
        _pendingSubmission = true;
    } else if (_view->CurrentInputText() == _lastValidName) {
        Submit();
    } else {
        // Set before the request, so that even an immediate answer finds it.
        _pendingSubmission = true;
        UpdatePlayerName(_view->CurrentInputText());
    }
}

// Needs _lastValidName to be set, which Confirm ensures by comparing it with the text first.
void CommanderInfoActivity::Submit() {
    GameProgressManager& game = Manager().ProgressManager();
    game.UpdateProfileName(*_lastValidName);
    // An unchanged avatar keeps its saved background, pin and frame; a new one goes back to the
    // default pin with the frame off.
    if (SelectedAvatar != game.CurrentProgress().Profile->AvatarId) {
        game.UpdateProfileAvatar(SelectedAvatar, SelectedAvatarBackground,
                                 std::string(ProfileState::DefaultAvatarPinId), false);
    }
    TutorialTracker& tutorial = TutorialTracker::Get();
    tutorial.ActiveStep() ? tutorial.CompleteActiveStep(false) : Close();
}

void CommanderInfoActivity::ShowInvalidNameDialog() {
    morvik::ShowInvalidNameDialog(Manager(), _lastError.empty() ? "invalid" : _lastError,
                                  ButtonInfo("common.ok", Manager().CloseThen([this] { _view->ContinueEdit(); })));
}

void CommanderInfoActivity::ShowInvalidNameTooltip(engine::Transform& target) {
    Manager().ShowInformationBox("commanderinfo.invalidname.title", "commanderinfo.invalidname.message.invalid",
                                 target);
}

// ---- the view ----

void CommanderInfoView::Prepare(CommanderInfoActivity& activity) {
    _activity = activity;
    // Made on the first call and kept for later ones. The scaling below needs it to exist.
    if (!_storyBackground) {
        const TutorialFlowConfiguration& flows = activity.Manager().Configurations().TutorialFlowConfiguration();
        _storyBackground = flows.GetParallaxTemplate(StoryBackground::CarrierDeck)->Instantiate(&Owner());
        _storyBackground->SetAsFirstSibling();
    }
    SetScreenSizeDependantElements();
    UpdateAvatar();
    ConfigureAvatarSelection();
    SetUpInput();

    _currentAvatarButton->OnClick = [this] { CloseKeyboard(); };
    _invalidIcon->OnClick = [this] { _activity->ShowInvalidNameTooltip(_invalidIcon->Transform()); };
    _confirmButton->OnClick = [this] { _activity->Confirm(); };
}

void CommanderInfoView::SetScreenSizeDependantElements() {
    if (_storyBackground) _storyBackground->Transform().SetLocalScale(StoryViewController::CurrentParallaxScale());
}

void CommanderInfoView::SetUpInput() {
    const std::optional<engine::GameServicePlayer> account = engine::Services::Current().Game->Player();
    const bool signedIn = account.has_value();
    // A signed-in player without an account name gets a random one too, but it still takes the
    // signed-in path below and is checked.
    const std::string suggestion =
        signedIn && !account->Name.empty() ? account->Name : _activity->RandomCommanderName();

    EnableInputField(true);
    _inputField->AutoCorrectEnabled = false;
    _inputField->SetIgnoreEmoji(true);
    // The old verdict no longer fits the changed text. Only the icon goes; _status stays until the
    // next check.
    _inputField->OnInputModified = [this] { _invalidIcon->Owner().SetActive(false); };
    _inputField->OnSubmit = [this](const std::string&) { _activity->UpdatePlayerName(CurrentInputText()); };
    _inputField->OnKeyboardClosed = [this, signedIn, suggestion] {
        // On the screen's own routines, which go on while a dialog tells that the name is too short.
        if (!signedIn && CurrentInputText().empty())
            BehaviourExtension::ExecuteDelayedAction(*_activity, [this, suggestion] { SuggestName(suggestion); });
        _activity->UpdatePlayerName(CurrentInputText());
    };
    if (!signedIn) return SuggestName(suggestion);

    // A name from outside needs the server's approval.
    _inputField->SetText(suggestion);
    // Changes the icons alone. _lastValidName is still unset, so a confirm before the delayed
    // check cannot submit the name unchecked.
    UpdateValidationStatusIcons(NameValidationStatus::Valid);
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _activity->UpdatePlayerName(CurrentInputText()); });
}

// The name counts as valid without a request, and it disappears when the player starts to type.
void CommanderInfoView::SuggestName(const std::string& name) {
    _inputField->SetText(name);
    _inputField->ClearTextOnStartEdit = true;
    _activity->SetValidName(name);
}

// Names are sent and compared in this form, so the comparisons in Confirm and OnValidationFinished
// depend on it.
std::string CommanderInfoView::CurrentInputText() const {
    return RemoveFormattingTags(WithoutOuterWhiteSpace(_inputField->Text()));
}

// With the text as it stands, so that a suggestion that has come back can be kept.
void CommanderInfoView::ContinueEdit() {
    _inputField->ClearTextOnStartEdit = false;
    _inputField->StartEdit(CurrentInputText());
}

void CommanderInfoView::CloseKeyboard() {
    if (_inputField->KeyboardOpen()) _inputField->StopEdit();
}

// The button stays usable for an invalid name; pressing it then asks the server again.
void CommanderInfoView::UpdateValidationStatusIcons(NameValidationStatus status) {
    _invalidIcon->Owner().SetActive(status == NameValidationStatus::Invalid);
    _validating->SetActive(status == NameValidationStatus::Validating);
    _confirmButton->SetInteractable(status != NameValidationStatus::Validating);
}

void CommanderInfoView::UpdateAvatar() {
    const AvatarsClientConfiguration& looks = _activity->Manager().Configurations().AvatarsConfiguration();
    _currentAvatar->ConfigureAvatar(looks.GetAvatarCharacter(_activity->SelectedAvatar));
    _currentAvatar->ConfigureBackground(looks.GetAvatarBackground(_activity->SelectedAvatarBackground));
}

// Avatars, backgrounds and tiles are matched by index: avatar 2 takes background 2 and tile 2. A
// shorter background list or too few tiles makes at() throw. It runs again after each choice,
// because every tile holds the current selection.
void CommanderInfoView::ConfigureAvatarSelection() {
    ConfigurationManager& configurations = _activity->Manager().Configurations();
    const TutorialFlowConfiguration& flows = configurations.TutorialFlowConfiguration();
    const std::vector<AvatarSelectionButton*> tiles = _avatarTiles->GetAllInDescendants<AvatarSelectionButton>();
    for (size_t i = 0; i < flows.TutorialAvatars.size(); i++) {
        const std::string& backgroundId = flows.TutorialAvatarBackground.at(i);
        AvatarSelectionItemConfig config;
        config.Id = flows.TutorialAvatars[i];
        config.Sprite = configurations.AvatarsConfiguration().GetAvatarCharacter(config.Id);
        config.Background = configurations.AvatarsConfiguration().GetAvatarBackground(backgroundId);
        config.CurrentSelection = _activity->SelectedAvatar;
        // The tile reports only its avatar's id, so the handler carries its own copy of the
        // matching background's id.
        config.OnClick = [this, backgroundId](const std::string& avatarId) {
            CloseKeyboard();
            _activity->OnAvatarClicked(avatarId, backgroundId);
        };
        tiles.at(i)->SetConfiguration(config);
    }
}

}  // namespace morvik
