/*
 * Names the members of both team models to the JSON layer; those marked Optional may be absent
 * from a team's description, and the others are expected in it.
 */
#include "devtools/runner/test_team_configuration.h"

namespace morvik {

MODEL_MEMBERS(TestTeamMemberConfiguration) = {
    MEMBER(HeroId),
    MEMBER(HeroLevel),
    MEMBER(HeroAscension),
    MEMBER(SpecialLevel),
    MEMBER(WeaponId),
    MEMBER(WeaponLevel),
    MEMBER(WeaponAscension),
    MEMBER(UnlockedTalentNodeIds, Optional),
    MEMBER(UnlockedTalentNodesCount, Optional),
};
MODEL_MEMBERS(TestTeamConfiguration) = {MEMBER(TeamId), MEMBER(RequirementsId, Optional), MEMBER(TeamMembers),
                                        MEMBER(Items, Optional)};

}  // namespace morvik
