/*
 * Names the model members of an entry, of which only Id may be absent, and writes the entry as
 * text.
 */
#include "rules/common/entity.h"

namespace morvik {

MODEL_MEMBERS(EntityIdWithAmount) = {
    MEMBER(Type),
    MEMBER(Id, Optional),
    MEMBER(Amount),
};

std::string EntityIdWithAmount::ToString() const {
    // Without an Id the text ends in a space.
    return NameOf(Type) + " " + std::to_string(Amount) + " " + Id.value_or("");
}

}  // namespace morvik
