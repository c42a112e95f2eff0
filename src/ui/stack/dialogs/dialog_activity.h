#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/stack/activity.h"

namespace morvik {

class AbstractDialog;

// A dialog for which the back key means one of its answers.
class IBackKeyHandler {
public:
    virtual ~IBackKeyHandler() = default;
    virtual void OnBackKey() = 0;
};

// The screen that holds one dialog on the stack. It is made for that dialog and destroyed with it.
class DialogActivity : public Activity {
public:
    void Configure(engine::Object& parent, AbstractDialog& dialog, const TextKey& title, const TextKey& subtitle,
                   DialogType dialogType, const std::vector<ButtonInfo>& buttons);
    void Dismiss() { Close(); }

    AbstractDialog* Dialog() const;
    bool IsOfferDialog() const { return _currentDialogType.ends_with("Offer"); }

    std::string Name() const override { return "Dialog" + _currentDialogType; }
    bool IsFullScreen() const override { return false; }
    bool AllowsPopups() const override;
    bool IsOffer() const override { return IsOfferDialog(); }
    ITutorialHandler* TutorialHandler() override;
    void Enter() override;
    void Suspend(bool isVisible) override;
    void Resume() override;
    void ConcludeResume() override;
    void Leave() override;
    void TakeNewRules() override;
    bool HandleBackAction() override;

private:
    void LetDismiss();
    void AddButton(const ButtonInfo& info, int32_t widthShare, DialogType dialogType);

    std::shared_ptr<engine::Template> _dialogButtonTemplate;
    std::string _currentDialogType;
    engine::Handle<AbstractDialog> _dialog;

    COMPONENT(DialogActivity, Activity)
};

}  // namespace morvik
