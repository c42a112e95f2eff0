/*
 * Declares the dialog that shows one mail and lets the player claim, delete, follow a link or
 * reply. ConfigureContent fills the widgets and sets the button callbacks, so it must run before
 * the dialog is displayed.
 */
#pragma once

#include <string>

#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class DonationMail;
class GenericButton;
class Mail;
class StyledText;

class ReadMailDialog : public AbstractDialog {
public:
    // HandleLink cuts these prefixes off and passes on the rest; a link with neither goes to
    // OpenURL whole.
    static constexpr std::string_view HelpshiftFaqSingle = "faq://single/", HelpshiftFaqSection = "faq://section/";

    static TextKey TextOf(const std::string& titleOrBody);  // a key's text, or what stands there
    static TextKey SenderOf(const Mail& mail);

    std::string TrackingId() const override { return "ReadMailDialog"; }

    void ConfigureContent(const Mail& mail, bool readOnlyMode);

private:
    void ShowRewards(const DonationMail* mail);
    void ConfigureLeftButton(const Mail& mail);
    void ConfigureRightButton(const Mail& mail);
    static void HandleLink(const std::string& link);
    void ClaimDonationMail(const std::string& mailId, int32_t amount);

    engine::Handle<StyledText> _sender, _body, _title, _time;
    engine::Handle<GenericButton> _leftButton, _rightButton;
    engine::Handle<engine::Object> _messageBox, _attachments, _attachmentItems, _claimedOverlay;
    engine::Handle<ActivityManager> _activityManager;
    // ConfigureContent sets it first, because both button methods read it.
    bool _readOnly = false;

    COMPONENT(ReadMailDialog, AbstractDialog)
};

}  // namespace morvik
