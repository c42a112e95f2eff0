/*
 * Lets a dialog's body lie on the stack like a screen. Configure() ties body and activity
 * together, fills the frame and makes the buttons; Enter() shows the body with its sound and
 * reveal. The frame's `Dismissed` is the way out that the back key and new rules take, and it is
 * empty while a button's action runs. Callbacks may close the dialog under way, which is why its
 * handle is tested again after calls into the body. Leave() destroys body and activity together.
 */
#include "ui/stack/dialogs/dialog_activity.h"

#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/stack/popups/told_again.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

COMPONENT_FIELDS(DialogActivity) = {
    FIELD(_dialogButtonTemplate),
};

namespace {

// What a dialog has to say can be heard before it is read.
std::string OpeningSound(const std::string& trackingId) {
    static constexpr std::pair<const char*, const char*> Sounds[] = {
        {"EventStarted", "ui_fanfare"},
        {"RaidSeasonStarted", "ui_fanfare"},
        {"PathOfValorPopup", "ui_fanfare"},
        {"PiggyBankItemReveal", "piggy_bank_open"},
    };
    // These go first: an id "EventStartedLimit" would get the fanfare, though it contains a
    // refusal.
    for (const auto& [start, sound] : Sounds) {
        if (trackingId.starts_with(start)) return sound;
    }
    // How a wish that cannot be granted is called, wherever in the id.
    static constexpr const char* Refusals[] = {
        "AlreadyUsed",
        "BankClosed",
        "Cannot",
        "CantAttack",
        "Disabled",
        "EmptyTeam",
        "GetMaterials",
        "Invalid",
        "Limit",
        "Locked",
        "MaxAscension",
        "NeedsStronghold",
        "NonFullTeam",
        "NonVersionSafe",
        "NoOpponent",
        "NotEnough",
        "OtherConstruction",
        "OutOf",
        "Over Resource Cap",
        "Prohibited",
        "RegistrationPhaseOver",
        "SelectAtLeastOne",
        "Soldout",
        "TrainingCap",
        "Unavailable",
        "UpgradeStronghold",
        "ZeroHeroes",
    };
    // Upper and lower case count: "TeamLimitReached" is a refusal, "Unlimited" is not and gets the
    // plain sound.
    for (const char* refusal : Refusals) {
        if (trackingId.find(refusal) != trackingId.npos) return "ui_refused";
    }
    return "ui_open";
}

}  // namespace

void DialogActivity::Configure(engine::Object& parent, AbstractDialog& dialog, const TextKey& title,
                               const TextKey& subtitle, DialogType dialogType, const std::vector<ButtonInfo>& buttons) {
    _dialog = dialog;
    // From here on AbstractDialog::Close() works; before, it has no host to ask.
    dialog._host = this;
    dialog.Owner().SetParent(&parent);
    dialog.Transform().SetLocalScale(1);
    _currentDialogType = dialog.TrackingId();

    DialogFrame& frame = dialog.Frame();
    frame.SetTitleKey(title);
    frame.SetSubtitleKey(subtitle);
    LetDismiss();
    // `Dismissed` is set for every type of dialog, so those who fire it on the player's behalf
    // must ask Dismissable() first.
    frame.SetDismissable(dialogType == DialogType::Normal);

    const auto width = static_cast<int32_t>(frame.ButtonContainer().Transform().Size().x);
    // Equal shares less 10 each: a container 640 wide gives three buttons 640 / 3 - 10 = 203 each.
    // Without buttons the loop does not run, so nothing is divided by zero.
    for (const ButtonInfo& info : buttons) AddButton(info, width / std::ssize(buttons) - 10, dialogType);
}

void DialogActivity::LetDismiss() {
    _dialog->Frame().Dismissed = [this] {
        // Buttons and `Dismissed` are emptied before the closing begins, so a second tap meanwhile
        // neither acts nor closes again.
        _dialog->ClearAllButtonActions();
        _dialog->Frame().Dismissed = nullptr;
        Dismiss();
    };
}

void DialogActivity::AddButton(const ButtonInfo& info, int32_t widthShare, DialogType dialogType) {
    GenericButton& button = _dialogButtonTemplate->Instantiate<GenericButton>(&_dialog->Frame().ButtonContainer());
    button.SetForceUppercase(!info.Lowercase);
    button.SetMaximumWidth(widthShare);
    // The minimum gives way to the share: with a share of 203 and a minimum of 250 both limits
    // become 203. A smaller minimum stays.
    if (widthShare < button.MinimumWidth()) button.SetMinimumWidth(widthShare);
    button.SetContents(info.Contents);
    button.SetStyle(info.ButtonStyle);
    button.SetActive(!info.Disabled);
    _dialog->AddButton(button, true);

    // A greyed button decides nothing: the others must go on working.
    if (info.Disabled) {
        button.OnClick = info.DisabledAction;
        return;
    }
    button.OnClick = [this, dialogType, action = info.OnClick] {
        // The first tap disarms all buttons, this one included, so that nothing is done twice.
        // With MultiAction they stay armed and can be tapped again.
        if (dialogType != DialogType::MultiAction) _dialog->ClearAllButtonActions();
        _dialog->Frame().Dismissed = nullptr;
        // The action may close the dialog and destroy this activity with it, so `this` is used
        // afterwards only if the handle still holds. LetDismiss() then gives back the way out, but
        // not the cleared button actions.
        const engine::Handle<DialogActivity> self = this;
        if (!action) return Dismiss();
        action();
        if (self && self->_dialog) self->LetDismiss();  // it stays, perhaps to wait for the server
    };
}

AbstractDialog* DialogActivity::Dialog() const { return _dialog.Get(); }
bool DialogActivity::AllowsPopups() const { return _dialog && _dialog->AllowsPopups(); }
// Null unless the body's class implements ITutorialHandler itself.
ITutorialHandler* DialogActivity::TutorialHandler() { return dynamic_cast<ITutorialHandler*>(_dialog.Get()); }

// It closes as if its cross had been tapped: with that some dialogs give what they hold.
bool DialogActivity::HandleBackAction() {
    auto* const answering = dynamic_cast<IBackKeyHandler*>(_dialog.Get());
    if (answering) answering->OnBackKey();
    // True means that the key is used up. A dialog that must be answered swallows it, so the key
    // does not reach what lies below.
    if (answering || (_dialog && !_dialog->Frame().Dismissable())) return true;
    // Copied, because the function empties `Dismissed` while it runs. It is empty already during a
    // button's action; the key is then reported as not taken.
    const std::function<void()> dismiss = _dialog ? _dialog->Frame().Dismissed : nullptr;
    Fire(dismiss);
    return dismiss != nullptr;
}

void DialogActivity::Enter() {
    if (!_dialog) return;
    _dialog->Enter();
    if (!_dialog || Status != ActivityStatus::Active) return;  // it has closed itself, or opened another
    _dialog->Owner().SetActive(true);
    // During a tutorial the dialog simply stands there, without sound or reveal.
    if (!_dialog || !_dialog->Owner().Active() || Manager().IsTutorialRunning()) return;

    ZorAudio::PlaySound(OpeningSound(_dialog->TrackingId()));
    // Over another dialog the dimmer is there already.
    const bool fadeIn = !dynamic_cast<DialogActivity*>(Manager().PreviousActivity());
    DialogFrame& frame = _dialog->Frame();
    // The reveal goes on over several frames, in which the dialog may be destroyed; hence a handle
    // and not a pointer.
    const auto tellBody = [dialog = _dialog] {
        if (dialog) dialog->OnRevealAnimationFrameFinish();
    };
    BehaviourExtension::StartTask(
        frame, CommonUtils::RevealAnimationTask(frame.Transform(), UiAnimations::Instance().DialogRevealAnimation, 0,
                                                &frame, fadeIn, nullptr, nullptr, tellBody));
}

void DialogActivity::Suspend(bool) {
    // Only hidden: the body keeps its contents for Resume().
    if (_dialog) _dialog->Owner().SetActive(false);
}

void DialogActivity::Resume() {
    if (_dialog) _dialog->Resume();
    // The body's own Resume() comes first and may close the dialog or open another; it is shown
    // only if it is still the active one.
    if (_dialog && Status == ActivityStatus::Active) _dialog->Owner().SetActive(true);
}

void DialogActivity::ConcludeResume() {
    if (_dialog) _dialog->ConcludeResume();
}

// It may show an old price, which is not the one that would be paid. So it closes as if the player had closed it,
// unless he writes in it, must answer it, or reads what he has got.
void DialogActivity::TakeNewRules() {
    // The test for a missing dialog must stay in front, as the others dereference it.
    const bool stays = !_dialog || !_dialog->Frame().Dismissable() || dynamic_cast<const ToldAgain*>(_dialog.Get()) ||
                       _dialog->Owner().GetInDescendants<ZorInputField>();
    if (stays) return;
    const std::function<void()> dismiss = _dialog->Frame().Dismissed;
    Fire(dismiss);
}

void DialogActivity::Leave() {
    // The body hangs under the parent given to Configure(), not under this activity, and so has to
    // be destroyed separately.
    if (_dialog) _dialog->Owner().Destroy();
    Owner().Destroy();
}

}  // namespace morvik
