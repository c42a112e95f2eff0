/*
 * Connects mail operations to the inbox: reading, claiming and deleting are handed to the player's
 * InboxState, which does the work. New mail arrives by another way, as a pending operation that
 * adds it.
 */
#include "rules/social/inbox/inbox_operations.h"

#include "rules/social/inbox/inbox_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(MailOperation) = {MEMBER(MailId)};
MODEL_MEMBERS(ReadMailOperation) = {};
MODEL_MEMBERS(ApplyMailOperation) = {};
MODEL_MEMBERS(DeleteMailOperation) = {};
MODEL_MEMBERS(IncomingMailPendingOperation) = {MEMBER(NewMail)};

void AddInboxOperations(OperationRules& rules) {
    rules.Add<ReadMailOperation>([](GameProgress& state, auto& operation) { state.Inbox->ReadMail(operation); });
    rules.Add<ApplyMailOperation>([](GameProgress& state, auto& operation) { state.Inbox->ApplyMail(operation); });
    rules.Add<DeleteMailOperation>([](GameProgress& state, auto& operation) { state.Inbox->DeleteMail(operation); });
    ModelFamilyOf<PendingOperation>().Add<IncomingMailPendingOperation>();
    // A stored mail is read back through a pointer to its base, so the concrete classes must be
    // known here. The support desk's entry is not among them.
    ModelFamilyOf<Mail>()
        .Add<TextMail>()
        .Add<DonationMail>()
        .Add<AllianceGiftMail>()
        .Add<AlliancePrivateTemplateMessage>();
}

void IncomingMailPendingOperation::Apply(GameProgress& state) const { state.Inbox->AddMail(Present(NewMail)); }

}  // namespace morvik
