/*
 * Lists the model members that AllianceData adds to those of its base, AllianceSummary; the titan
 * and the featured message are optional, as an alliance may have neither.
 */
#include "rules/social/alliance/alliance_data.h"

namespace morvik {

MODEL_MEMBERS(AllianceData) = {
    MEMBER(Description),
    MEMBER(LeaderName),
    MEMBER(Language),
    MEMBER(Score),
    MEMBER(Trophies),
    MEMBER(TitanScore),
    MEMBER(MembersCount),
    MEMBER(TrophyRequirement),
    MEMBER(Rank),
    MEMBER(Type),
    MEMBER(TitanState, Optional),
    MEMBER(CanAttackTitan),
    MEMBER(WarsEnabled),
    MEMBER(InfoEditingEnabled),
    MEMBER(WarScore),
    MEMBER(WarChestPoints),
    MEMBER(FeaturedMessage, Optional),
};

}  // namespace morvik
