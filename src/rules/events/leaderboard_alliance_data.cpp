/*
 * Registers the scores that the leaderboard rows add to their alliance base classes, and builds an
 * ex-member's row from a score alone, with default pictures and no rank.
 */
#include "rules/events/leaderboard_alliance_data.h"

namespace morvik {

MODEL_MEMBERS(EventLeaderboardAllianceMember) = {MEMBER(Score)};
MODEL_MEMBERS(EventLeaderboardAllianceData) = {MEMBER(CombinedScore)};

EventLeaderboardAllianceMember EventLeaderboardAllianceMember::AsExMember(int32_t score) {
    EventLeaderboardAllianceMember member;
    member.AvatarId = "profile_icon_character_1";
    member.AvatarBackgroundId = member.AvatarPinId = "default";
    member.Rank = AllianceRank::None;
    member.Score = score;
    return member;
}

}  // namespace morvik
