#pragma once

#include <functional>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/dialogs/dialog_activity.h"

namespace morvik {

class CustomButton;
class GameProgressManager;
class StyledText;

// "Fight on" with the price of a revive, which is red when the player has fewer gems.
void ShowRevivePrice(GenericButton& button, int32_t price, int32_t gold);

// Offers to go on with a lost battle of an event.
class ContinueWithGemsDialog : public AbstractDialog, public IBackKeyHandler {
public:
    std::string TrackingId() const override { return "ContinueWithGems"; }
    void ConfigureContent(const std::string& messageKey, std::function<void()> onGiveUp,
                          std::function<void(ContinueWithGemsDialog&)> onContinue, int32_t price);
    void SetProgressIndicatorActive(bool active);  // while the server is being asked
    void Resume() override;
    void OnBackKey() override;  // gives up

private:
    engine::Handle<CustomButton> _giveUpButton;
    engine::Handle<GenericButton> _continueButton;
    engine::Handle<engine::Object> _progressIndicator;
    engine::Handle<StyledText> _message;
    engine::Handle<GameProgressManager> _gameProgressManager;
    int32_t _price = 0;

    COMPONENT(ContinueWithGemsDialog, AbstractDialog)
};

}  // namespace morvik
