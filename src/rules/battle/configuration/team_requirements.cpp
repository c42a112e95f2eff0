/*
 * Lists the members of both requirement records that make up their JSON form.
 */
#include "rules/battle/configuration/team_requirements.h"

namespace morvik {

MODEL_MEMBERS(TeamRarityRequirements) = {
    MEMBER(Id),
    MEMBER(MaxHeroRarity),
    MEMBER(MaxWeaponRarity),
    MEMBER(MaxItemRarity),
};
MODEL_MEMBERS(TeamElementRequirements) = {MEMBER(Id), MEMBER(BannedElements)};

}  // namespace morvik
