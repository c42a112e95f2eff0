/*
 * Extends the alliance models with event points: a member row carries its own score and the
 * alliance row a combined one, both 0 until something sets them.
 */
#pragma once

#include <cstdint>

#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_member.h"

namespace morvik {

class EventLeaderboardAllianceMember : public AllianceMember {
public:
    int32_t Score = 0;

    static EventLeaderboardAllianceMember AsExMember(int32_t score);  // a row without a name

    POLYMORPHIC_MODEL(EventLeaderboardAllianceMember, AllianceMember)
};

class EventLeaderboardAllianceData : public AllianceData {
public:
    int32_t CombinedScore = 0;

    MODEL(EventLeaderboardAllianceData, AllianceData)
};

}  // namespace morvik
