/*
 * Maps the id, seed and type tag that pending operations share, and prints one as "7=IncomingMail"
 * for id 7.
 */
#include "rules/state/pending_operation.h"

#include "rules/state/operation_type.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

MODEL_MEMBERS(PendingOperation) = {
    MEMBER(Id),
    MEMBER(RandomSeed, Optional),
    TYPE_TAG(OperationType),
};

std::string PendingOperation::ToString() const { return Id + "=" + NameOf(OperationType()); }

}  // namespace morvik
