/*
 * Runs the dialog that offers to fight on for a price after a defeat. ConfigureContent stores the
 * price and the two callbacks, and Resume draws the price. SetProgressIndicatorActive freezes both
 * buttons while a request runs, and whether the indicator is active is what Resume and OnBackKey
 * go by.
 */
#include "screens/battle/activity/continue_with_gems_dialog.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/input/pointer.h"
#include "rules/state/game_progress.h"
#include "screens/battle/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

void ShowRevivePrice(GenericButton& button, int32_t price, int32_t gold) {
    // Exactly enough is enough: with 75 gold a price of 75 keeps the default colour. Only the
    // colour changes here; the button is not frozen.
    const TextColor color = gold < price ? TextColor::ResourceUnavailable : TextColor::Default;
    button.SetContents({"battleresults.defeat.fight", CommonIcons::GetIcon(IconType::Gold), color, L(price)});
}

COMPONENT_FIELDS(ContinueWithGemsDialog) = {
    FIELD(_giveUpButton), FIELD(_continueButton),       FIELD(_progressIndicator),
    FIELD(_message),      INJECT(_gameProgressManager),
};

void ContinueWithGemsDialog::ConfigureContent(const std::string& messageKey, std::function<void()> onGiveUp,
                                              std::function<void(ContinueWithGemsDialog&)> onContinue, int32_t price) {
    // Comes first, since SetProgressIndicatorActive(false) below ends in Resume, which needs the
    // injected progress manager and the price.
    EnsureInjection();
    _price = price;
    _message->SetKey(messageKey);
    _giveUpButton->OnClick = std::move(onGiveUp);
    _continueButton->OnClick = [this, onContinue] { onContinue(*this); };
    SetProgressIndicatorActive(false);
}

void ContinueWithGemsDialog::SetProgressIndicatorActive(bool active) {
    _progressIndicator->SetActive(active);
    // The revive has been made by now: it can neither be bought again nor given up.
    _continueButton->SetFrozen(active);
    _giveUpButton->SetFrozen(active);
    // The label is blanked during the request, and Resume puts the price back afterwards.
    active ? _continueButton->SetContents({L("")}) : Resume();
}

void ContinueWithGemsDialog::Resume() {
    // The gold is read anew each time, as it may have changed while the dialog was covered.
    ActivityManager::LetPlayerLook();
    if (!_progressIndicator->Active())
        ShowRevivePrice(*_continueButton, _price, _gameProgressManager->CurrentProgress().Gold);
}

// A second press after the one that has closed a question must not give the battle up.
void ContinueWithGemsDialog::OnBackKey() {
    // Copied, so that the function outlives the button if closing destroys it.
    const auto giveUp = _giveUpButton->OnClick;  // it closes this dialog
    if (!_progressIndicator->Active() && !engine::Input::Current().IsDeaf()) giveUp();
}

void ShowContinueWithGemsDialog(ActivityManager& screens, const std::string& messageKey, std::function<void()> onGiveUp,
                                std::function<void(ContinueWithGemsDialog&)> onContinue, int32_t price) {
    auto& dialog = screens.MakeDialog<ContinueWithGemsDialog>();
    dialog.ConfigureContent(messageKey, std::move(onGiveUp), std::move(onContinue), price);
    screens.ShowDialogWithoutButtons("battleresults.defeat.title", dialog, DialogType::MultiAction);
}

}  // namespace morvik
