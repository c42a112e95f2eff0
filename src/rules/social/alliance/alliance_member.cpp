/*
 * Lists the model members of both member types and copies fresh data into an existing member.
 */
#include "rules/social/alliance/alliance_member.h"

namespace morvik {

MODEL_MEMBERS(AllianceMember) = {
    MEMBER(Rank),
    MEMBER(JoinedAt),
    MEMBER(IsOnline),
};
MODEL_MEMBERS(AllianceMembershipSummary) = {
    MEMBER(Alliance),
    MEMBER(Rank),
    MEMBER(JoinedAt),
};

void AllianceMember::UpdateFrom(const AllianceMember& other) {
    // The base copies the player's part; a new field of this class needs its own line here.
    PlayerData::UpdateFrom(other);
    Rank = other.Rank;
    JoinedAt = other.JoinedAt;
    IsOnline = other.IsOnline;
}

}  // namespace morvik
