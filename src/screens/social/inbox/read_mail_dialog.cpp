/*
 * Shows one mail with its text, sender and age, the rewards of a donation mail, and two buttons
 * whose meaning depends on the mail's type and state. ShowReadMailDialog makes the dialog, fills
 * it through ConfigureContent, marks the mail as read where that is allowed, and only then
 * displays it. The button callbacks keep copies of ids and links, so a later click does not need
 * the Mail reference. Claiming and deleting go through the progress manager.
 */
#include "screens/social/inbox/read_mail_dialog.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/common_utils.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/scene/object.h"
#include "rules/common/entity.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/inbox/mail.h"
#include "rules/state/game_progress.h"
#include "screens/social/inbox/openers.h"
#include "screens/social/profile/reward_tiles.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ReadMailDialog) = {
    FIELD(_sender),          FIELD(_body),           FIELD(_title),           FIELD(_time),
    FIELD(_leftButton),      FIELD(_rightButton),    FIELD(_messageBox),      FIELD(_attachments),
    FIELD(_attachmentItems), FIELD(_claimedOverlay), INJECT(_activityManager)};

// Reading alone changes nothing: one who may not play sends no operation.
void ShowReadMailDialog(ActivityManager& screens, const Mail& mail, bool readOnlyMode) {
    ReadMailDialog& dialog = screens.MakeDialog<ReadMailDialog>();
    dialog.ConfigureContent(mail, readOnlyMode);
    // A mail that is already read is skipped, so opening it again sends no second ReadMail.
    if (!readOnlyMode && !mail.Read && screens.ProgressManager().CanModifyProgress())
        screens.ProgressManager().ReadMail(mail.Id);
    screens.ShowDialogWithoutButtons("inbox.entry", dialog, DialogType::Normal);
}

TextKey ReadMailDialog::TextOf(const std::string& titleOrBody) {
    return Language::HasSimpleText(titleOrBody) ? TextKey(titleOrBody) : TextKey::Literal(titleOrBody);
}

TextKey ReadMailDialog::SenderOf(const Mail& mail) {
    // Names taken from the mail pass through DisableMarkup, so that tags in them do not act as
    // formatting. A mail of neither type is signed by the system.
    if (const auto* gift = dynamic_cast<const AllianceGiftMail*>(&mail))
        return TextKey::Literal(DisableMarkup(gift->SenderName));
    if (const auto* note = dynamic_cast<const AlliancePrivateTemplateMessage*>(&mail)) {
        return TextKey::Lines({TextKey::Format("inbox.sender", L(DisableMarkup(note->SenderName))),
                               TextKey::Format("inbox.alliance", L(DisableMarkup(note->AllianceName)))});
    }
    return {"inbox.sender", TextKey("inbox.sender.system")};
}

void ReadMailDialog::ConfigureContent(const Mail& mail, bool readOnlyMode) {
    _readOnly = readOnlyMode;
    _title->SetKey(TextOf(mail.Title));
    _body->SetKey(TextOf(mail.Body));
    _time->SetKey(Language::GetFriendlyTimeAgo(mail.ServerTime));
    _sender->SetKey(SenderOf(mail));
    // The cast gives null for anything but a DonationMail, and ShowRewards then hides the
    // attachments.
    ShowRewards(dynamic_cast<const DonationMail*>(&mail));
    ConfigureLeftButton(mail);
    ConfigureRightButton(mail);
}

void ReadMailDialog::ShowRewards(const DonationMail* mail) {
    _attachments->SetActive(mail != nullptr);
    // The text box gives up 300 units of height, from 640 to 340, when there are attachments to
    // show.
    _messageBox->Transform().SetSize({920, mail ? 340.0f : 640.0f});
    if (!mail) return;
    // Entries that Fill hands back are logged with the mail's id and do not stop the dialog from
    // opening.
    for (const EntityIdWithAmount& unknown :
         RewardTiles::Fill(*_attachmentItems, mail->Donations, mail->FullyUpgradedHeroes)) {
        engine::EngineLog::Write(LogKind::Error, "Invalid item found in mail donation: " + unknown.Id.value_or("") +
                                                     " Mail id; " + mail->Id);
    }
    _claimedOverlay->SetActive(mail->Applied());
}

void ReadMailDialog::ConfigureLeftButton(const Mail& mail) {
    const auto* gift = dynamic_cast<const DonationMail*>(&mail);
    // Only a donation that is not yet applied can be claimed. Other mails, claimed donations
    // included, get the delete button, so this dialog never offers to delete unclaimed rewards.
    const bool toClaim = gift && !gift->Applied();
    _leftButton->Owner().SetActive(!_readOnly);
    _leftButton->SetStyle(toClaim ? ButtonStyle::Claim : ButtonStyle::Red);
    _leftButton->SetContents({toClaim ? "common.claim" : "button.delete"});
    if (toClaim) {
        // One sum over all donated entities, used just for the notification: amounts of 5 and 20
        // announce 25.
        int32_t amount = 0;
        for (const EntityIdWithAmount& donation : gift->Donations) amount += donation.Amount;
        _leftButton->OnClick = [this, id = mail.Id, amount] { ClaimDonationMail(id, amount); };
        return;
    }
    _leftButton->OnClick = [this, id = mail.Id] {
        _activityManager->ProgressManager().DeleteMail(id);
        Close();
    };
}

void ReadMailDialog::ConfigureRightButton(const Mail& mail) {
    const auto* gift = dynamic_cast<const DonationMail*>(&mail);
    const auto* letter = dynamic_cast<const TextMail*>(&mail);
    // Only donation and text mails supply a link here. A missing one becomes an empty string,
    // which the label, the visibility and the click below all read as "no link".
    const std::string link = (gift ? gift->Link : letter ? letter->Link : std::nullopt).value_or("");
    const std::string replyTo = letter ? letter->ReplyTo.value_or("") : "";
    const std::string subject = "Re: " + mail.Title + " (#" + _activityManager->Connector().DeviceId() + ")";
    // An unclaimed donation without a link shows the claim button alone. In read-only mode the
    // left button is hidden, so this one always stays.
    _rightButton->Owner().SetActive(_readOnly || mail.Applied() || !link.empty());
    _rightButton->SetContents({!link.empty() ? "button.more_info" : !replyTo.empty() ? "button.reply" : "common.ok"});
    // A link goes before a reply address, in the same order as the label. With neither, the button
    // just closes the dialog. The callback given to Close captures strings and not the dialog.
    _rightButton->OnClick = [this, link, replyTo, subject] {
        Close([link, replyTo, subject] {
            if (!link.empty()) {
                HandleLink(link);
            } else if (!replyTo.empty()) {
                CommonUtils::SendEmail(replyTo, subject);
            }
        });
    };
}

void ReadMailDialog::HandleLink(const std::string& link) {
    if (link.starts_with(HelpshiftFaqSingle))
        return Fire(AppFlow::OpenSupportPage, link.substr(HelpshiftFaqSingle.size()));
    if (link.starts_with(HelpshiftFaqSection))
        return Fire(AppFlow::OpenSupportSection, link.substr(HelpshiftFaqSection.size()));
    CommonUtils::OpenURL(link);
}

void ReadMailDialog::ClaimDonationMail(const std::string& mailId, int32_t amount) {
    // Taken before any Close, so that the notifications do not have to reach through a dialog that
    // is closing.
    ActivityManager& screens = *_activityManager;
    // It may have expired while it was open.
    const auto mails = screens.ProgressManager().CurrentProgress().Inbox->GetMails();
    // The inbox is searched by id at the moment of the click; if the mail is gone, nothing is
    // applied and no sound plays.
    if (std::ranges::count(mails, mailId, &Mail::Id) == 0) {
        return Close([&screens] { screens.ShowLightweightNotification("common.expired"); });
    }
    ZorAudio::PlaySound("ui_collect_valuable");
    screens.ProgressManager().ApplyMail(mailId);
    Close();
    screens.ShowLightweightNotification({"inbox.mailcollected", amount}, -300, true);
}

}  // namespace morvik
