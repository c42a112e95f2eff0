/*
 * Declares what can happen to the inbox. The player's operations name a mail by its id, while a
 * pending operation brings a whole new mail and an event reports one that has expired.
 * AddInboxOperations must register them before they are used.
 */
#pragma once

#include <memory>
#include <string>

#include "rules/social/inbox/mail.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class OperationRules;

class MailOperation : public Operation {
public:
    std::string MailId;

    POLYMORPHIC_MODEL(MailOperation, Operation)
};

// Gives the type twice: as a constant for code that knows the class, and as a virtual method for
// code that holds only an Operation.
template <OperationType TheType>
class MailOperationOf : public MailOperation {
public:
    static constexpr morvik::OperationType Type = TheType;
    morvik::OperationType OperationType() const final { return TheType; }
};

class ReadMailOperation : public MailOperationOf<OperationType::ReadMail> {
    // The model's parent is MailOperation and not the template in between, which has no members of
    // its own to list.
    POLYMORPHIC_MODEL(ReadMailOperation, MailOperation)
};

// Claims what the mail carries.
class ApplyMailOperation : public MailOperationOf<OperationType::ApplyMail> {
    POLYMORPHIC_MODEL(ApplyMailOperation, MailOperation)
};

class DeleteMailOperation : public MailOperationOf<OperationType::DeleteMail> {
    POLYMORPHIC_MODEL(DeleteMailOperation, MailOperation)
};

class IncomingMailPendingOperation : public PendingOperationOf<PendingOperationType::IncomingMail, false> {
public:
    IncomingMailPendingOperation() = default;
    IncomingMailPendingOperation(std::string id, std::shared_ptr<Mail> newMail)
        : PendingOperationOf(std::move(id)), NewMail(std::move(newMail)) {}

    std::shared_ptr<Mail> NewMail;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(IncomingMailPendingOperation, PendingOperation)
};

// Shares ownership of the mail, which therefore outlives its removal from the inbox.
class InboxMailExpiredEvent : public GameProgressEventOf<GameProgressEventType::InboxMailExpired> {
public:
    explicit InboxMailExpiredEvent(std::shared_ptr<const morvik::Mail> mail) : Mail(std::move(mail)) {}
    std::shared_ptr<const morvik::Mail> Mail;
};

void AddInboxOperations(OperationRules& rules);

}  // namespace morvik
