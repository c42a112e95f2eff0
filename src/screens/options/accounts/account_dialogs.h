#pragma once

#include <functional>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class AccountOverview;
class ActivityManager;
class ProfileAvatar;
class StyledText;
class TextKey;

// How to play on another device: `elsewhere`, but on the game's own server only a copy of the folder leads there.
TextKey WayToAnotherDevice(const TextKey& elsewhere);

// The card of one account: "templates/options/account".
class AccountInfo : public engine::Component {
public:
    void SetInfo(const AccountOverview& overview);

private:
    engine::Handle<StyledText> _gems;
    engine::Handle<StyledText> _strongholdLevel;
    engine::Handle<StyledText> _xpLevel;
    engine::Handle<StyledText> _trophies;
    engine::Handle<StyledText> _name;
    engine::Handle<ProfileAvatar> _avatar;

    COMPONENT(AccountInfo, engine::Component)
};

// Of two games, the player has chosen one for this device. The game service may know him under the other: he is not
// asked at each start then, only when he signs in by himself.
void RememberChosenGame(const std::string& playerId, const std::string& otherPlayerId);
bool HasChosenGame(const std::string& playerId, const std::string& otherPlayerId);

// The game service knows the player under another account: this one, or that?
class SwitchAccountsDialog : public AbstractDialog {
public:
    void ConfigureContent(const AccountOverview& currentAccount, const AccountOverview& otherAccount,
                          std::function<void()> onCanceled, std::function<void()> onConfirmed);

    std::string TrackingId() const override { return "SwitchAccounts"; }

private:
    engine::Handle<AccountInfo> _currentAccountInfo;
    engine::Handle<AccountInfo> _cloudAccountInfo;
    engine::Handle<GenericButton> _chooseCurrentButton;
    engine::Handle<GenericButton> _chooseCloudButton;

    COMPONENT(SwitchAccountsDialog, AbstractDialog)
};

// What a transfer takes off this device, beside what it brings.
class AccountCompareDialog : public AbstractDialog {
public:
    void ConfigureContent(const AccountOverview& otherAccount, bool removeCurrent, std::function<void()> onConfirmed,
                          const TextKey& message);

    std::string TrackingId() const override { return "AccountCompare"; }
    void Resume() override { SetButtonsInteractable(true); }

private:
    void SetButtonsInteractable(bool interactable);

    engine::Handle<AccountInfo> _accountToRemoveInfo;
    engine::Handle<AccountInfo> _accountToKeepInfo;
    engine::Handle<StyledText> _message;
    engine::Handle<GenericButton> _cancelButton;
    engine::Handle<GenericButton> _confirmButton;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(AccountCompareDialog, AbstractDialog)
};

// Advises to sign in, and leads to the options.
class LinkAccountDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "LinkAccount"; }

protected:
    void OnEnabled() override;

private:
    engine::Handle<GenericButton> _goButton;
    engine::Handle<StyledText> _message;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(LinkAccountDialog, AbstractDialog)
};

}  // namespace morvik
