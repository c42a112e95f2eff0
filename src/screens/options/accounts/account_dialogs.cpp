/*
 * Sets two accounts side by side so that the player can pick one, and advises linking an account.
 * For the two comparing dialogs a free function makes the dialog, fills it and then shows it; the
 * current side is read from the game progress, the other side is handed in as an AccountOverview.
 * Both sides are drawn by the same card, and what a choice leads to is a callback from the caller.
 * The decision to keep the current game is stored in the device preferences as a pair of player
 * ids.
 */
#include "screens/options/accounts/account_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "client/session/server_settings.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "net/messages/account_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/options/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(AccountInfo) = {FIELD(_gems), FIELD(_strongholdLevel), FIELD(_xpLevel), FIELD(_trophies),
                                 FIELD(_name), FIELD(_avatar)};

COMPONENT_FIELDS(SwitchAccountsDialog) = {
    FIELD(_currentAccountInfo),
    FIELD(_cloudAccountInfo),
    FIELD(_chooseCurrentButton),
    FIELD(_chooseCloudButton),
};

// ConfigureContent reads through the widgets and the injected manager alike, so both kinds of
// handle must be bound before it is called.
COMPONENT_FIELDS(AccountCompareDialog) = {
    FIELD(_accountToRemoveInfo), FIELD(_accountToKeepInfo), FIELD(_message),
    FIELD(_cancelButton),        FIELD(_confirmButton),     INJECT(_activityManager),
};

COMPONENT_FIELDS(LinkAccountDialog) = {FIELD(_goButton), FIELD(_message), INJECT(_activityManager)};

namespace {

// Copies the values out of the running progress, so the result stays as it was when later updates
// arrive. It needs loaded progress, as profile, progression and base are read without a test. Id
// is not filled in: whoever needs the player's own id takes it from the connector.
AccountOverview CurrentAccountOverview(ActivityManager& manager) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    AccountOverview overview;
    overview.Name = progress.Profile->Name;
    overview.AvatarId = progress.Profile->AvatarId;
    overview.AvatarBackgroundId = progress.Profile->AvatarBackgroundId;
    overview.AvatarPinId = progress.Profile->AvatarPinId;
    overview.SeasonBundleFrameActive = progress.ValorFrameEnabledAndShown();
    overview.Gems = progress.Gold;
    overview.XpLevel = progress.Progression->XpLevel;
    overview.StrongholdLevel = progress.Base->Stronghold().Level;
    overview.Trophies = progress.SeasonTrophies();
    return overview;
}

// One slot for the whole device: a new choice replaces the one before.
constexpr const char* ChosenGameKey = "ChosenGame";

}  // namespace

TextKey WayToAnotherDevice(const TextKey& elsewhere) {
    if (!ServerSettings::Current().IsOwn) return elsewhere;
    // The path becomes part of a translated sentence. Its markup is disabled first, or a folder
    // name could be read as formatting tags, and the result is then guarded for text that runs
    // from right to left.
    return TextKey::Format("options.linkaccount.info.own_server",
                           L(Language::PreventBidiMangling(DisableMarkup(engine::Folders::Private()))));
}

void AccountInfo::SetInfo(const AccountOverview& overview) {
    _gems->SetText(std::to_string(overview.Gems));
    _strongholdLevel->SetText(std::to_string(overview.StrongholdLevel));
    _xpLevel->SetText(std::to_string(overview.XpLevel));
    // Trophies below zero are shown as none: -1 gives "0", 250 stays "250".
    _trophies->SetText(std::to_string(std::max(overview.Trophies, 0)));
    // A player's name is free text: Literal keeps it from being looked up as a translation key,
    // and DisableMarkup keeps tags typed into it from formatting the card.
    _name->SetKey(TextKey::Literal(DisableMarkup(overview.Name)));
    _avatar->Configure(overview);
}

// ---- after a sign-in ----

void RememberChosenGame(const std::string& playerId, const std::string& otherPlayerId) {
    // The order of the ids counts. Keeping "A" against "B" stores "A/B"; a later question about
    // "B" against "A" compares with "B/A" and finds no match, so the choice holds for this
    // device's game and not for the pair as such.
    engine::Preferences::Current().SetString(ChosenGameKey, playerId + "/" + otherPlayerId);
}

bool HasChosenGame(const std::string& playerId, const std::string& otherPlayerId) {
    return engine::Preferences::Current().GetString(ChosenGameKey, "") == playerId + "/" + otherPlayerId;
}

void ShowSwitchAccountsDialog(ActivityManager& screens, const AccountOverview& otherAccount,
                              std::function<void()> onConfirmed) {
    // Keeping the current game takes one tap, switching takes two: the other account's button
    // opens a second question, and onConfirmed hangs on the red button there.
    SwitchAccountsDialog& dialog = screens.MakeDialog<SwitchAccountsDialog>();
    const AccountOverview current = CurrentAccountOverview(screens);
    // Both ids are copied when the dialog is built, so the stored pair is the one the player was
    // shown. The reference to the dialog is held by a button of that same dialog.
    const auto keep = [&dialog, own = screens.Connector().PlayerId(), other = otherAccount.Id] {
        RememberChosenGame(own, other);
        dialog.Close();
    };
    // The callback is copied into the button list, not moved, so the question can be asked again
    // after a "no". It names the current account with its level, because that is the one the
    // player would leave.
    const auto askAgain = [&screens, current, onConfirmed = std::move(onConfirmed)] {
        screens.ShowSimpleDialog(
            "SwitchAccountsConfirmation", "accountswitch.title",
            TextKey::Format("accountswitch.confirmation", L(DisableMarkup(current.Name)), current.XpLevel),
            DialogType::Normal,
            {{"common.no", {}, ButtonStyle::Normal}, {"common.yes", onConfirmed, ButtonStyle::Red}});
    };
    dialog.ConfigureContent(current, otherAccount, keep, askAgain);
    screens.ShowDialogWithoutButtons("accountswitch.title", dialog, DialogType::DecisionNeeded);
}

void SwitchAccountsDialog::ConfigureContent(const AccountOverview& currentAccount, const AccountOverview& otherAccount,
                                            std::function<void()> onCanceled, std::function<void()> onConfirmed) {
    _currentAccountInfo->SetInfo(currentAccount);
    _cloudAccountInfo->SetInfo(otherAccount);
    _chooseCurrentButton->OnClick = std::move(onCanceled);
    _chooseCloudButton->OnClick = std::move(onConfirmed);
}

// ---- after a transfer code ----

void ShowLinkBetweenOSCompareDialog(ActivityManager& screens, const AccountOverview& otherAccount,
                                    std::function<void()> onConfirmed) {
    AccountCompareDialog& dialog = screens.MakeDialog<AccountCompareDialog>();
    // With true, the current account appears as the one to remove and the account from the
    // transfer as the one to keep.
    dialog.ConfigureContent(otherAccount, true, std::move(onConfirmed), "linkbetweenos.compare.info");
    screens.ShowDialogWithoutButtons("linkbetweenos.title", dialog, DialogType::Normal);
}

void AccountCompareDialog::ConfigureContent(const AccountOverview& otherAccount, bool removeCurrent,
                                            std::function<void()> onConfirmed, const TextKey& message) {
    const AccountOverview current = CurrentAccountOverview(*_activityManager);
    _message->SetKey(message);
    // The flag decides which card gets which account: with false, the other account is the one to
    // remove and the current one stays.
    _accountToRemoveInfo->SetInfo(removeCurrent ? current : otherAccount);
    _accountToKeepInfo->SetInfo(removeCurrent ? otherAccount : current);
    _cancelButton->OnClick = [this] { Close(); };
    _confirmButton->OnClick = [this, onConfirmed = std::move(onConfirmed)] {
        // Locked before the callback runs, so a second tap cannot confirm twice. The dialog does
        // not close itself here; Resume unlocks the buttons when it is used again.
        SetButtonsInteractable(false);
        Fire(onConfirmed);
    };
}

void AccountCompareDialog::SetButtonsInteractable(bool interactable) {
    // Both change together: while a confirmed action runs, it can be neither repeated nor
    // cancelled from here.
    _cancelButton->SetInteractable(interactable);
    _confirmButton->SetInteractable(interactable);
}

// ---- the advice to sign in ----

void ShowLinkAccountDialog(ActivityManager& screens) {
    // Nothing is configured before showing, since this dialog fills itself in OnEnabled.
    screens.ShowDialogWithoutButtons({}, screens.MakeDialog<LinkAccountDialog>(), DialogType::Normal);
}

void LinkAccountDialog::OnEnabled() {
    _message->SetKey(WayToAnotherDevice("linkaccount.dialog.googleplay"));
    // The options open from the callback given to Close. It holds its own copy of the manager's
    // handle, so it needs nothing from the dialog that is going away.
    _goButton->OnClick = [this] { Close([manager = _activityManager] { StartOptionsActivity(*manager); }); };
}

}  // namespace morvik
