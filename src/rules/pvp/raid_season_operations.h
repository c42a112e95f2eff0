#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "rules/common/entity.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class OperationRules;

class StartRaidSeasonOperation : public OperationOf<OperationType::StartPvpSeason> {
    POLYMORPHIC_MODEL(StartRaidSeasonOperation, Operation)
};

class ApplyPvpBattleResultOperation : public PendingOperationOf<PendingOperationType::ApplyPvpBattleResult, true> {
public:
    int32_t Trophies = 0;  // the player's after the raid, as the server counts them
    std::optional<RaidResult> Result;
    std::optional<int64_t> CountedSeason;  // the start of the one that the player was in, as far as the server knew

    // Of a player who has so many now, and has joined that season since.
    int32_t TrophiesAfter(int32_t trophies, int64_t joinedSeason) const;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyPvpBattleResultOperation, PendingOperation)
};

class ApplyRaidSeasonRewardsPendingOperation
    : public PendingOperationOf<PendingOperationType::ApplyPvpSeasonRewards, true> {
public:
    int32_t PlayerTrophies = 0;
    int32_t Ranking = 0;  // below 1: unranked
    std::vector<LeaderboardPlayerData> SeasonTopPlayers;

    // Filled by applying it.
    mutable std::vector<EntityIdWithAmount> TierRewardsReceived;
    mutable std::vector<EntityIdWithAmount> RankingRewardsReceived;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyRaidSeasonRewardsPendingOperation, PendingOperation)
};

void AddRaidSeasonOperations(OperationRules& rules);

}  // namespace morvik
