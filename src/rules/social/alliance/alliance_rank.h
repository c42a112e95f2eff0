#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// A lower number is a higher rank. None is outside the alliance.
MORVIK_ENUM(AllianceRank, Leader = 0, Coleader = 2, Elder = 6, Member = 10, None = 50)

// Who may do what. The actor acts upon the target.
class AllianceRankHelper {
public:
    static bool CanPromotePlayer(AllianceRank actor, AllianceRank target);
    static bool CanDemotePlayer(AllianceRank actor, AllianceRank target);
    static bool CanEditSettings(AllianceRank actor);
    static bool CanReplyJoinRequests(AllianceRank actor) { return actor != AllianceRank::Member; }
    static bool CanSendPrivateMessage(AllianceRank actor) { return CanEditSettings(actor); }

    // Promoting a co-leader hands the leadership over; demoting a member is a kick. Both fail at the ladder's end.
    static AllianceRank Promote(AllianceRank rank);
    static AllianceRank Demote(AllianceRank rank);
};

}  // namespace morvik
