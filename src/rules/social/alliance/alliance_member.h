#pragma once

#include <cstdint>

#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/alliance/alliance_summary.h"
#include "rules/state/player_data.h"

namespace morvik {

class AllianceMember : public PlayerData {
public:
    AllianceMember() = default;
    AllianceMember(const PlayerData& player, AllianceRank rank, int64_t joinedAt, bool isOnline)
        : PlayerData(player), Rank(rank), JoinedAt(joinedAt), IsOnline(isOnline) {}

    AllianceRank Rank = AllianceRank::Member;
    int64_t JoinedAt = 0;  // who joined after an event's start takes no part in it
    bool IsOnline = false;

    void UpdateFrom(const AllianceMember& other);

    POLYMORPHIC_MODEL(AllianceMember, PlayerData)
};

// As a player's profile shows it.
class AllianceMembershipSummary {
public:
    AllianceSummary Alliance;
    AllianceRank Rank = AllianceRank::Member;
    int64_t JoinedAt = 0;

    MODEL(AllianceMembershipSummary)
};

}  // namespace morvik
