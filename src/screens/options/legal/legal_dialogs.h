#pragma once

#include <functional>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class CustomButton;
class StyledText;
class TextKey;
class ToggleButton;

// Tells that the privacy policy has changed.
class LegalMigrationDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "LegalMigrationDialog"; }
    void OpenLegalMigrationLink();

protected:
    void OnEnabled() override;

private:
    engine::Handle<CustomButton> _closeButton, _linkButton;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(LegalMigrationDialog, AbstractDialog)
};

// The terms or the privacy policy. Their web pages are made up, like the whole site of the game.
class LegalPageDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "LegalPage"; }
    void ConfigureContent(const TextKey& text);

private:
    engine::Handle<StyledText> _text;

    COMPONENT(LegalPageDialog, AbstractDialog)
};

// Asks whether adverts may be personalised. It ends only with an answer.
class GdprConsentDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "GdprConsent"; }
    void ConfigureContent(std::function<void()> onConcluded);

private:
    void AskToConfirmDecline();
    void StoreAnswer(bool agreed);

    engine::Handle<CustomButton> _moreInfoButton, _acceptButton, _declineButton;
    engine::Handle<ActivityManager> _activityManager;
    std::function<void()> _onConcluded;

    COMPONENT(GdprConsentDialog, AbstractDialog)
};

// California's switch for sharing personal information. A second page confirms each change.
class CCPADialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "CCPA"; }
    void ConfigureContent();
    void RefreshUI(bool showConfirmationPage);
    void UpdateSaleOfPersonalInformation(bool declined);

private:
    bool Declined() const;

    engine::Handle<engine::Object> _genericContents, _confirmationContents;
    engine::Handle<ToggleButton> _dataSharingButton;
    engine::Handle<GenericButton> _dataSharingOnButton, _dataSharingOffButton;
    engine::Handle<StyledText> _titleText, _messageText, _confirmationText, _dataSharingText;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(CCPADialog, AbstractDialog)
};

// The legal dialogs, and the steps of the start-up sequence that open them.
void RegisterLegalTypes();

}  // namespace morvik
