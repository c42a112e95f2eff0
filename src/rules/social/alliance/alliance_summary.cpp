/*
 * Lists what identifies an alliance and draws its banner; both colour indexes are optional.
 */
#include "rules/social/alliance/alliance_summary.h"

namespace morvik {

MODEL_MEMBERS(AllianceSummary) = {
    MEMBER(Id),
    MEMBER(Name),
    MEMBER(SymbolId),
    MEMBER(FlagId),
    MEMBER(ColorPrimaryIndex, Optional),
    MEMBER(ColorSecondaryIndex, Optional),
};

}  // namespace morvik
