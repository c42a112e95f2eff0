#include "devtools/runner/test_team_configuration.h"

#include "rules/common/glh.h"
#include "rules/model/heroes/heroes.h"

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

void TestTeamMemberConfiguration::SetTalentNodes(bool talentsEnabled, const LogicConfiguration& config,
                                                 int32_t unlockedNodesCount) {
    if (!talentsEnabled) return;
    const HeroDefinition hero =
        Heroes::GetFullyUpgradedHeroDefinition(config, HeroId, GLH::ServerTimeSeconds(), true, false);
    UnlockedTalentNodeIds.emplace();
    for (const int32_t node : hero.UnlockedTalentNodeIds.value_or(OrderedSet<int32_t>())) {
        if (UnlockedTalentNodeIds->Count() < unlockedNodesCount) UnlockedTalentNodeIds->Add(node);
    }
}

}  // namespace morvik
