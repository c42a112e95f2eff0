/*
 * Holds the player's mails by id and applies the operations to them. Init must come first, because
 * expiry and claiming both go through the player's progress. CatchUp then removes what has expired
 * by the progress's own time and records an event for each.
 */
#include "rules/social/inbox/inbox_state.h"

#include "core/json/json_handler.h"
#include "core/support/logging.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(InboxState) = {MEMBER(_inbox)};

// The pointer is not among the model's members, so it has to be set again after loading.
void InboxState::Init(GameProgress& progress, bool) { _progress = &progress; }

void InboxState::CatchUp() {
    const auto isExpired = [&](const std::shared_ptr<Mail>& mail) { return GetMailExpirationTime(*mail) <= 0; };
    for (const auto& mail : GLH::Where(_inbox.Values(), isExpired)) {
        // The mail leaves the inbox before the event is recorded, so the event never describes a
        // mail that is still there.
        _inbox.Remove(mail->Id);
        _progress->RecordChange(InboxMailExpiredEvent(mail));
    }
}

int32_t InboxState::UnreadMails() const {
    return GLH::Count(_inbox.Values(), [](const auto& mail) { return !mail->Read; });
}

std::vector<std::shared_ptr<const Mail>> InboxState::GetMails() const {
    std::vector<std::shared_ptr<const Mail>> mails;
    for (const auto& mail : _inbox.Values()) mails.push_back(mail);
    return mails;
}

// A mail sent at 1000 with a lifetime of 600 has 100 seconds left at 1500; at 1600 it has 0 and
// counts as expired.
int64_t InboxState::GetMailExpirationTime(const Mail& mail) const {
    const LogicConfiguration& config = *Present(_progress).Config;
    const int32_t lifetime = mail.MailType() == MailType::AlliancePrivateTemplateMessage
                                 ? config.Alliance->PrivateTemplateMessageExpirationTime
                                 : config.MailExpirationTime;
    return mail.ServerTime + lifetime - _progress->Time;
}

void InboxState::AddMail(const Mail& mail) {
    const std::shared_ptr<Mail> stored = GLH::Lookup(_inbox, mail.Id);
    if (!stored) {
        // Going through JSON copies the mail with its concrete class, which is not known here.
        _inbox.Add(mail.Id, JsonHandler::Read<std::shared_ptr<Mail>>(JsonHandler::Write(mail)));
    } else if (stored->ServerTime != mail.ServerTime || stored->Title != mail.Title || stored->Body != mail.Body) {
        // The stored mail stays, with its read and claimed marks, so a repeated delivery does not
        // make its rewards claimable again.
        Logging::LogWarning("Mail already exists in the inbox but the contents are different");
    }
}

void InboxState::ReadMail(const ReadMailOperation& operation) {
    if (const auto mail = GLH::Lookup(_inbox, operation.MailId)) mail->Read = true;
}

// Claiming neither marks the mail as read nor removes it.
void InboxState::ApplyMail(const ApplyMailOperation& operation) {
    if (const auto mail = GLH::Lookup(_inbox, operation.MailId)) mail->Apply(*_progress);
}

void InboxState::DeleteMail(const DeleteMailOperation& operation) { _inbox.Remove(operation.MailId); }

}  // namespace morvik
