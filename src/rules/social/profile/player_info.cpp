/*
 * Lists the model fields of PlayerInfo; all but the ranking position are optional.
 */
#include "rules/social/profile/player_info.h"

namespace morvik {

MODEL_MEMBERS(PlayerInfo) = {
    MEMBER(RankingPosition),
    MEMBER(Team, Optional),
    MEMBER(LastActiveTime, Optional),
    MEMBER(RaidSeasonStartTime, Optional),
    MEMBER(AllianceMembership, Optional),
};

}  // namespace morvik
